/*
 * Queues pointer and key events as they arrive and hands them out in Deliver, at most one touch
 * per finger each time, so a quick press and release are still seen as two steps. Give turns a
 * touch into calls on controls: those chosen when the finger goes down stay with it until it
 * lifts, unless another control claims the finger or a newer finger takes them over. Touches that
 * no control has taken are listed in touches for the game to read.
 */
#include "engine/screen/input.h"

#include <algorithm>

#include "engine/graphics/camera.h"
#include "engine/scene/hooks.h"
#include "engine/scene/scene.h"

Input input;

void Control::OnEnable() { input.controls.push_back(this); }
void Control::OnDisable() { std::erase(input.controls, this); }

Vector2 Input::PointerInWorld() const { return Camera::InWorld(pointer); }

Input::Finger& Input::Of(int id) {
    for (auto& finger : fingers)
        if (finger.id == id) return finger;
    return fingers.emplace_back(Finger{id, {}, {}, false, {}, false});
}

void Input::Press(int id, Vector2 position) { Of(id).waiting.push_back({id, Touch::Began, position, {}}); }
void Input::Move(int id, Vector2 position) { Of(id).waiting.push_back({id, Touch::Moved, position, {}}); }
void Input::Release(int id, Vector2 position) { Of(id).waiting.push_back({id, Touch::Ended, position, {}}); }
void Input::Cancel() {
    // The cancel goes behind what is still waiting, so a press not yet delivered is told first and
    // then withdrawn. Idle fingers get none.
    for (auto& finger : fingers)
        if (finger.isDown || !finger.waiting.empty())
            finger.waiting.push_back({finger.id, Touch::Canceled, finger.position, {}});
}

void Input::Key(const std::string& key, bool isDown) {
    // A repeated down event of a held key is not a new press. A release leaves justPressed alone,
    // so a key tapped between two deliveries still shows up in newKeys.
    if (!isDown) {
        heldKeys.erase(key);
    } else if (heldKeys.insert(key).second) {
        justPressed.insert(key);
    }
}

void Input::Clear() {
    fingers.clear();
    touches.clear();
    heldKeys.clear();
    newKeys.clear();
    justPressed.clear();
    wheel = nextWheel = 0;
    isPressed = isHeld = isReleased = false;
}

void Input::Deliver() {
    touches.clear();
    isPressed = isReleased = false;
    newKeys = std::exchange(justPressed, {});
    wheel = std::exchange(nextWheel, 0);

    for (size_t i = 0; i < fingers.size(); ++i) {
        auto& finger = fingers[i];
        if (finger.waiting.empty() && !finger.isDown) continue;

        Touch touch{finger.id, Touch::Stationary, finger.position, {}};
        if (!finger.waiting.empty()) {
            touch = finger.waiting.front();
            // A finger last at (10, 10) that is released at (14, 10) first gives a move to (14,
            // 10), and the release stays queued. In the next Deliver the positions agree and it
            // goes out as Ended.
            const bool isLate = finger.isDown && touch.phase == Touch::Ended && !(touch.position == finger.position);
            // The new press stays queued as well and follows in the next Deliver, after the old
            // one has been cancelled.
            const bool isEndLost = finger.isDown && touch.phase == Touch::Began;
            if (isEndLost)  // the system has never told of it
                touch = {finger.id, Touch::Canceled, finger.position, {}};
            else if (isLate)  // a movement inside the release frame comes first, the release a frame later
                touch.phase = Touch::Moved;
            else
                finger.waiting.pop_front();
            // Moves in a row are merged into the last; moved is measured from the finger's
            // previous position and so covers them all.
            while (touch.phase == Touch::Moved && !finger.waiting.empty() &&
                   finger.waiting.front().phase == Touch::Moved) {
                touch = finger.waiting.front();
                finger.waiting.pop_front();
            }
        }
        bool isHover = !finger.isDown && touch.phase != Touch::Began;  // a mouse that moves with no button held
        if (finger.id == 0) pointer = touch.position;
        if (touch.phase != Touch::Began) touch.moved = touch.position - finger.position;
        finger.position = touch.position;
        if (isHover) continue;
        // Without this, a move that ends where it began would set hasMoved and turn the release
        // into a drop.
        if (touch.phase == Touch::Moved && touch.moved == Vector2{}) touch.phase = Touch::Stationary;
        Give(finger, touch);
    }
}

std::vector<Control*> Input::ControlsAt(Vector2 place) const {
    std::vector<Control*> found;
    for (auto control : controls)
        if (!control->object->IsDying() && control->Contains(place) && control->IsUsable()) found.push_back(control);
    // The arguments are swapped to put the topmost control first.
    std::stable_sort(found.begin(), found.end(),
                     [](auto a, auto b) { return scene.IsDrawnBefore(*b->object, *a->object); });
    return found;
}

Control* Input::ControlAt(Vector2 place, const Object* without) const {
    // Leaving out the dragged object and all inside it lets a drop find what lies beneath.
    for (auto control : ControlsAt(place))
        if (control->TakesPress() && !(without && control->object->IsInside(*without))) return control;
    return nullptr;
}

void Input::Claim(const Control& winner) {
    for (auto& finger : fingers) {
        // Only fingers that hold the winner are affected. The losers get OnCancel once and, with
        // their entries emptied, no later release.
        if (std::find(finger.pressed.begin(), finger.pressed.end(), &winner) == finger.pressed.end()) continue;
        for (size_t i = 0; i < finger.pressed.size(); ++i) {
            if (finger.pressed[i] == &winner) continue;
            auto loser = std::exchange(finger.pressed[i], nullptr);  // the list may be being told of a touch right now
            if (loser) loser->OnCancel();
        }
    }
}

void Input::Press(Finger& finger, Vector2 place) {
    finger.pressed.clear();
    finger.isTaken = finger.hasMoved = false;
    const Control* taker = nullptr;
    for (auto control : ControlsAt(place)) {
        // Controls in front of the taker hear the press too; behind it, only those that contain it
        // and share presses do. For a button in a sharing list, pressed is the button and the
        // list, without the background.
        const bool isAround = taker && control->SharesPressesInside() && taker->object->IsInside(*control->object);
        if (taker && !isAround) continue;
        // The older finger's entry is emptied in place, and the control gets no OnCancel, as it
        // goes on with this finger.
        if (control->FollowsNewestFinger())
            for (auto& other : fingers) std::ranges::replace(other.pressed, Ref<Control>(control), Ref<Control>());
        finger.pressed.push_back(control);
        if (!taker && control->TakesPress()) taker = control;
    }
    finger.isTaken = taker != nullptr;
}

template <class Function>
static void Tell(const Ref<Control>& control, const Function& tell) {
    // Checked anew for each call, since an earlier one may have destroyed or switched off this
    // control.
    if (control && control->IsOn()) CallHook(*control, [&] { tell(*control); });
}

void Input::LetGo(const std::vector<Ref<Control>>& pressed, Vector2 place, bool isDrop) const {
    auto taker = std::find_if(pressed.begin(), pressed.end(), [](auto& one) { return one && one->TakesPress(); });
    // Found before anyone hears of the release, which may move or hide what was dragged.
    const Ref<Control> target = isDrop && taker != pressed.end() ? ControlAt(place, (*taker)->object) : nullptr;
    for (auto& control : pressed) Tell(control, [&](Control& told) { told.OnRelease(place); });
    // A target implies that a taker was found, so the iterator is valid; the reference itself may
    // have been emptied by OnRelease.
    if (target && *taker) Tell(target, [&](Control& told) { told.OnDrop(**taker, place); });
}

void Input::Give(Finger& finger, const Touch& touch) {
    const bool isOver = touch.phase == Touch::Ended || touch.phase == Touch::Canceled;
    const Vector2 place = Camera::InWorld(touch.position);
    finger.isDown = !isOver;
    // This must come before isTaken is read below. The flag then holds until the finger's next
    // press, so the game sees either the whole touch or none of it.
    if (touch.phase == Touch::Began) Press(finger, place);
    finger.hasMoved |= touch.phase == Touch::Moved;

    if (!finger.isTaken) touches.push_back(touch);
    if (finger.id == 0) {
        isPressed |= touch.phase == Touch::Began;
        isReleased |= isOver;
        isHeld = !isOver;
    }

    if (isOver) {
        // Taken out before the calls, so that the finger holds no controls while they run and they
        // cannot alter the list being walked.
        const auto pressed = std::exchange(finger.pressed, {});
        if (touch.phase == Touch::Ended) return LetGo(pressed, place, finger.hasMoved);
        for (auto& control : pressed) Tell(control, [](Control& told) { told.OnCancel(); });
        return;
    }
    // By index, with the size checked again, because OnPress may change the list. A new press gets
    // OnPress and OnHold in the same Deliver.
    for (size_t i = 0; i < finger.pressed.size(); ++i) {
        if (touch.phase == Touch::Began) Tell(finger.pressed[i], [&](Control& told) { told.OnPress(place); });
        if (i < finger.pressed.size()) Tell(finger.pressed[i], [&](Control& told) { told.OnHold(place); });
    }
}
