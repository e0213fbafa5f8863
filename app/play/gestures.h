// The steps of a play in which the player acts: touches, keys, and moving the device.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "app/play/script.h"
#include "engine/base/geometry.h"

class Gestures {
  public:
    /// `wait` runs the game's frames for so many seconds.
    explicit Gestures(std::function<void(double)> wait) : wait(std::move(wait)) {}

    using Verb = void (Gestures::*)(const PlayStep&);
    /// By the words that begin their steps.
    static const std::map<std::string, Verb>& Verbs();
    static bool IsGesture(const PlayStep& step) { return Verbs().contains(step.words[0]); }
    void Perform(const PlayStep& step);
    bool IsFingerDown() const { return finger.has_value(); }

  private:
    void Tap(const PlayStep& step);
    void Hold(const PlayStep& step);
    void Drag(const PlayStep& step);
    void Rub(const PlayStep& step);
    void Circle(const PlayStep& step);
    void Swipe(const PlayStep& step);
    void Pinch(const PlayStep& step);
    void Press(const PlayStep& step);
    void Move(const PlayStep& step);
    void Release(const PlayStep& step);
    void Shake(const PlayStep& step);
    void Tilt(const PlayStep& step);
    void Charge(const PlayStep& step);
    void Type(const PlayStep& step);

    // The first finger; positions are in screen pixels, y up
    void Down(Vector2 position, double seconds);
    void Glide(Vector2 to, double seconds);
    void Up();
    Vector2 Finger() const;
    /// Moves as "to PLACE", "by X Y" or "by X,Y" says, which begins at this word and may end with its seconds.
    void Travel(const PlayStep& step, size_t word);

    std::function<void(double)> wait;
    std::optional<Vector2> finger;  // while it is down
};
