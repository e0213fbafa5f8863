#include "engine/widgets/button.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/camera.h"
#include "engine/scene/scene.h"

static std::vector<const Button*> buttons;
static constexpr float pressSeconds = 0.08f;

/// 0.9 world units in a room that just fits a phone.
static float FingerSize() {
    auto camera = Camera::Main();
    const Vector2 seen = camera ? camera->View().Size() : Vector2{5.6f, 10};
    return 0.16f * std::min(seen.x, seen.y * 9 / 16);
}

void Button::OnEnable() {
    Widget::OnEnable();
    buttons.push_back(this);
}

void Button::OnDisable() {
    Widget::OnDisable();
    std::erase(buttons, this);
    shrunk.Undo(*object);
    pressed = 0;
    fingers = 0;
    isUnderFinger = false;
}

// Where it is

/// From its edge, after it was enlarged to a finger's size; 0 inside its own area.
float Button::DistanceTo(Vector2 place) const {
    const Affine& world = object->World();
    if (world.Determinant() == 0) return HUGE_VALF;
    const Rect area = object->Area();
    const Vector2 local = world.Inverse() * place;
    const Vector2 nearest = {std::clamp(local.x, area.min.x, area.max.x), std::clamp(local.y, area.min.y, area.max.y)};
    return Distance(world * nearest, place);
}

bool Button::Contains(Vector2 place) const {
    if (Widget::Contains(place)) return true;
    if (isExact) return false;
    const Vector2 size = object->Area().Size();
    const Affine& world = object->World();
    const float smaller = std::min(size.x * world.right.Length(), size.y * world.up.Length());
    const float distance = DistanceTo(place);
    if (size.x <= 0 || distance > (FingerSize() - smaller) / 2 || scene.IsCutOff(*object, place)) return false;
    return std::none_of(buttons.begin(), buttons.end(),
                        [&](auto other) { return other != this && other->DistanceTo(place) < distance; });
}

bool Button::IsUsable() const {
    return interactable && Widget::IsUsable() && CanvasGroup::Allow(*object, &CanvasGroup::interactable);
}

// Pressing it

void Button::Click() {
    struct Answer {
        Answer() { ++answering; }
        ~Answer() { --answering; }
    } answer;
    onClick();
    clicked();
}

void Button::OnPress(Vector2) { ++fingers; }
void Button::OnHold(Vector2 place) { isUnderFinger = Contains(place); }

void Button::OnCancel() {
    fingers = std::max(0, fingers - 1);
    isUnderFinger = false;
}

void Button::OnRelease(Vector2 place) {
    // Two fingers on it are one tap; one that pressed it before it was last hidden is none.
    const bool isLast = fingers == 1;
    OnCancel();
    // What came to lie over it meanwhile keeps it from being hit.
    if (isLast && input.ControlAt(place) == this) Click();
}

/// A pressed button goes a part of this way, on top of whatever else scales it.
static const Clip& ToNothing() {
    static const Clip clip = [] {
        Clip read;
        Reader reader;
        read.Read(reader, Data::Parse("0: {scale: [0, 0]}", "a pressed button"));
        return read;
    }();
    return clip;
}

/// In real time: buttons answer while the game stands still.
void Button::Update() {
    const float wanted = isUnderFinger ? 1 : 0;
    if (pressed == wanted) return;
    const float step = gameTime.realDelta / pressSeconds;
    pressed = std::clamp(wanted, pressed - step, pressed + step);
    shrunk.Mix(ToNothing(), 0, pressed * (1 - pressedScale));
    shrunk.Apply(*object);
}

COMPONENT(Button, Widget)
SHORT_FORM(Button, "button", onClick)
