// Touch, mouse and keyboard input.
//
// The window or a scripted play feeds raw movements; Deliver turns them into touches whose every phase lasts exactly
// one frame, and hands presses to the controls that they land on.
#pragma once

#include <deque>
#include <set>
#include <string>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/scene/component.h"

struct Touch {
    enum Phase { Began, Moved, Stationary, Ended, Canceled };
    int id = 0;
    Phase phase = Began;
    Vector2 position;  // screen pixels, y up
    Vector2 moved;     // since the last frame
};

/// Base of the interface elements that take presses: buttons, sliders, scroll views. Positions are in the world.
class Control : public Component {
  public:
    virtual bool Contains(Vector2 place) const = 0;
    /// An unusable control lets the press through.
    virtual bool IsUsable() const { return true; }
    /// False shares the press with whatever lies below.
    virtual bool TakesPress() const { return true; }
    /// Whether it also gets the presses that its child controls take, as a scroll view does.
    virtual bool SharesPressesInside() const { return false; }
    /// Whether the newest of several fingers has it alone: the others are no longer told of.
    virtual bool FollowsNewestFinger() const { return false; }
    virtual void OnPress(Vector2 /*place*/) {}
    /// Called every frame while held, wherever the finger is.
    virtual void OnHold(Vector2 /*place*/) {}
    virtual void OnRelease(Vector2 /*place*/) {}
    /// Called instead of OnRelease when another control claimed the touch, or it was lost.
    virtual void OnCancel() {}
    /// Called when another control was released over this one, after that one's OnRelease.
    virtual void OnDrop(Control& /*dragged*/, Vector2 /*place*/) {}

    void OnEnable() override;
    void OnDisable() override;
};

class Input {
  public:
    /// This frame's touches, without those that a control has taken.
    const std::vector<Touch>& Touches() const { return touches; }
    /// Follows the first touch, or the mouse; stays readable after the release.
    Vector2 Pointer() const { return pointer; }
    Vector2 PointerInWorld() const;
    bool IsPressed() const { return isPressed; }  // went down in this frame
    bool IsHeld() const { return isHeld; }
    bool IsReleased() const { return isReleased; }  // in this frame
    /// By name, such as "space" or "q": went down in this frame, or is held.
    bool IsKeyPressed(const std::string& key) const { return newKeys.contains(key); }
    bool IsKeyHeld(const std::string& key) const { return heldKeys.contains(key); }
    /// Notches that the mouse wheel has turned in this frame; away from the player is positive.
    float Wheel() const { return wheel; }

    /// The topmost control that would take a press here, ignoring those below `without`.
    Control* ControlAt(Vector2 world, const Object* without = nullptr) const;
    /// Gives this control its touches alone, and cancels them for the others.
    void Claim(const Control& control);

    // Fed from outside, in screen pixels, y up

    void Press(int finger, Vector2 position);
    void Move(int finger, Vector2 position);
    void Release(int finger, Vector2 position);
    void Key(const std::string& key, bool isDown);
    void TurnWheel(float notches) { nextWheel += notches; }
    /// Cancels all touches, as when the window loses focus.
    void Cancel();

    /// Once a frame, before anything else reads it.
    void Deliver();
    void Clear();

  private:
    friend class Control;

    struct Finger {
        int id;
        Vector2 position;
        std::deque<Touch> waiting;
        bool isDown = false;
        std::vector<Ref<Control>> pressed;
        bool isTaken = false, hasMoved = false;
    };
    Finger& Of(int finger);
    void Give(Finger& finger, const Touch& touch);
    std::vector<Control*> ControlsAt(Vector2 world) const;
    void Press(Finger& finger, Vector2 place);
    void LetGo(const std::vector<Ref<Control>>& pressed, Vector2 place, bool isDrop) const;

    std::vector<Finger> fingers;
    std::vector<Touch> touches;
    std::vector<Control*> controls;
    std::set<std::string> heldKeys, newKeys, justPressed;
    Vector2 pointer;
    float wheel = 0, nextWheel = 0;
    bool isPressed = false, isHeld = false, isReleased = false;
};
extern Input input;
