// Plays on in a running level step by step, and remembers what it did.
#pragma once

#include "app/play/play.h"
#include "app/play/reach.h"

class Player {
  public:
    enum class Tells { Nothing, EachStep };
    /// One that tells each step writes it to the standard error first, so that it is known when the game breaks down.
    explicit Player(Tells tells = Tells::Nothing) : tells(tells) {}
    /// The steps that were told, from what a copy of the game has left behind.
    static Steps Told(std::string_view lastWords);
    static bool IsTold(std::string_view line);

    /// Does these steps up to the first that is not possible. False when there was one.
    bool Do(const std::string& steps);
    /// Of the thing in hand, and of the call that came in.
    void LetGo();
    void Wait(double seconds);
    /// Until the level takes the next touch. False when it is over, does not go on, or sells no more time.
    bool AwaitTurn();

    Steps done;

  private:
    void Add(const std::string& step);
    void ClosePopup();
    /// When the clock has run out.
    void TakeMoreTime();

    const Tells tells;
    Play play{{}};
};

/// Waits that follow each other become one.
Steps Merged(const Steps& steps);
