/*
 * Turns raw pointer and key events into at most one touch per finger for each Deliver(), and
 * passes it to controls. Press, Move, Release and Cancel only queue events on their finger.
 * Deliver() takes them from the queue, updates pointer and key state and calls Give(), which
 * chooses the controls when a touch begins and keeps sending them that finger's events until it
 * ends, wherever it moves.
 */
#include "engine/input.h"

#include <algorithm>

#include "engine/camera.h"
#include "engine/scene.h"

Input input;

void Control::OnEnable() { input.controls.push_back(this); }
void Control::OnDisable() { std::erase(input.controls, this); }

Vector2 Input::PointerInWorld() const { return Camera::Main() ? Camera::Main()->ToWorld(pointer) : pointer; }

// An unknown id adds a finger. It stays in the list after its release, until Clear(), and so
// remembers its last position.
Input::Finger& Input::Of(int id) {
    for (auto& finger : fingers)
        if (finger.id == id) return finger;
    return fingers.emplace_back(Finger{id, {}, {}, false, {}, false});
}

void Input::Press(int id, Vector2 position) { Of(id).waiting.push_back({id, Touch::Began, position, {}}); }
void Input::Move(int id, Vector2 position) { Of(id).waiting.push_back({id, Touch::Moved, position, {}}); }
void Input::Release(int id, Vector2 position) { Of(id).waiting.push_back({id, Touch::Ended, position, {}}); }
void Input::Cancel() {
    for (auto& finger : fingers)
        if (finger.isDown) finger.waiting.push_back({finger.id, Touch::Canceled, finger.position, {}});
}

void Input::Key(const std::string& key, bool isDown) {
    if (!isDown) {
        heldKeys.erase(key);
    } else if (heldKeys.insert(key).second) {
        // A repeat for a key already held inserts nothing, so it doesn't count as a new press.
        justPressed.insert(key);
    }
}

void Input::Clear() {
    fingers.clear();
    touches.clear();
    heldKeys.clear();
    newKeys.clear();
    justPressed.clear();
    isPressed = isHeld = isReleased = false;
}

void Input::Deliver() {
    touches.clear();
    isPressed = isReleased = false;
    // A key that went down and up again since the last call is still reported once.
    newKeys = std::exchange(justPressed, {});

    // The size is read anew each round, as handlers called through Give() may change the list.
    for (size_t i = 0; i < fingers.size(); ++i) {
        auto& finger = fingers[i];
        if (finger.waiting.empty() && !finger.isDown) continue;

        Touch touch{finger.id, Touch::Stationary, finger.position, {}};
        if (!finger.waiting.empty()) {
            touch = finger.waiting.front();
            // A finger held at (1, 1) and released at (5, 1) first gives a move to (5, 1) and
            // leaves the release in the queue. Next time the positions agree and the release goes
            // out.
            bool isLate = finger.isDown && touch.phase == Touch::Ended && !(touch.position == finger.position);
            if (isLate)  // a movement inside the release frame comes first, the release a frame later
                touch.phase = Touch::Moved;
            else
                finger.waiting.pop_front();
            // Waiting moves merge into the latest one, but not past another phase, so a press or
            // release keeps its place.
            while (touch.phase == Touch::Moved && !finger.waiting.empty() &&
                   finger.waiting.front().phase == Touch::Moved) {
                touch = finger.waiting.front();
                finger.waiting.pop_front();
            }
        }
        bool isHover = !finger.isDown && touch.phase != Touch::Began;  // a mouse that moves with no button held
        if (finger.id == 0) pointer = touch.position;
        // Measured from the last delivered position, so merged moves count in full.
        if (touch.phase != Touch::Began) touch.moved = touch.position - finger.position;
        finger.position = touch.position;
        if (isHover) continue;
        if (touch.phase == Touch::Moved && touch.moved == Vector2{}) touch.phase = Touch::Stationary;
        Give(finger, touch);
    }
}

void Input::Give(Finger& finger, const Touch& touch) {
    bool isOver = touch.phase == Touch::Ended || touch.phase == Touch::Canceled;
    finger.isDown = !isOver;
    Vector2 place = Camera::Main() ? Camera::Main()->ToWorld(touch.position) : touch.position;

    if (touch.phase == Touch::Began) {
        finger.pressed.clear();
        finger.isTaken = false;
        std::vector<Control*> under;
        for (auto control : controls)
            if (control->IsUsable() && control->Contains(place)) under.push_back(control);
        // The arguments are swapped to put what is drawn last, and so lies on top, first.
        std::stable_sort(under.begin(), under.end(),
                         [](auto a, auto b) { return scene.IsDrawnBefore(*b->object, *a->object); });
        for (auto control : under) {
            finger.pressed.push_back(control);
            // The control that takes the press is still included; those beneath it get nothing.
            if ((finger.isTaken = control->TakesPress())) break;
        }
    }
    // A taken press keeps its whole touch out of the list, though isPressed and its companions
    // still report it.
    if (!finger.isTaken) touches.push_back(touch);
    if (finger.id == 0) {
        isPressed |= touch.phase == Touch::Began;
        isReleased |= isOver;
        isHeld = !isOver;
    }

    // Handlers may change the finger's list or call Clear(), so the loop walks a copy.
    auto pressed = finger.pressed;
    if (isOver) finger.pressed.clear();
    for (auto& control : pressed) {
        // An earlier handler may have removed this control or switched it off.
        if (!control || !control->IsOn()) continue;
        try {
            // A press sends OnPress and then OnHold in the same call.
            if (touch.phase == Touch::Began) control->OnPress(place);
            if (isOver)
                control->OnRelease(place);
            else
                control->OnHold(place);
        } catch (...) {
            // Passed to the control it came from, so that the remaining ones still get their turn.
            control->OnException(std::current_exception());
        }
    }
}
