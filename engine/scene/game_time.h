// The game's clock, who holds it still, and who runs it ahead.
#pragma once

#include <string>
#include <vector>

/// Everything on the game's clock stands still while anybody holds it.
class GameTime {
  public:
    float delta = 0;      // of this frame; 0 while the time stands still
    float realDelta = 0;  // of this frame, whether it does or not
    double now = 0;       // seconds since the start, without those in which it stood still

    bool IsStill() const { return !holders.empty(); }
    bool IsSkipping() const { return skips > 0; }
    /// Everybody who holds it, for messages.
    std::string Holders() const;

  private:
    friend class TimeHold;
    friend class TimeSkip;
    std::vector<const class TimeHold*> holders;
    int skips = 0;
};
extern GameTime gameTime;

/// Holds the game's time still until it ends, at the latest with its owner. The time goes on after the last hold.
class TimeHold {
  public:
    explicit TimeHold(const char* holder);
    ~TimeHold() { End(); }
    TimeHold(const TimeHold&) = delete;
    TimeHold& operator=(const TimeHold&) = delete;

    void End() { std::erase(gameTime.holders, this); }

  private:
    friend class GameTime;
    const char* holder;
};

/// Runs the game's time ahead between two pictures, in silence, for as long as it lives.
class TimeSkip {
  public:
    TimeSkip();
    ~TimeSkip();
    TimeSkip(const TimeSkip&) = delete;
    TimeSkip& operator=(const TimeSkip&) = delete;
};
