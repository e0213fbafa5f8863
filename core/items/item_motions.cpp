/*
 * Turns the configured values of each motion into tweens. A motion starts from OnEnable, from
 * Start or from a call; a finite one stops the object's tweens when it is done, while an endless
 * one runs until something stops it. Do and Undo look up the root each time and do nothing to an
 * object that is not there.
 */
#include "core/items/item_motions.h"

namespace Item {

/// Endless ones are eased as asked, the others as is common.
static void Run(Tween tween, bool isLoop, Ease ease, const Component& owner, std::function<void()> atEnd) {
    // An endless tween never finishes, so atEnd is dropped here; for a looping path, only a call
    // of Undo runs the end action.
    if (isLoop)
        tween.Ease(ease).Loops(-1, LoopKind::BackAndForth);
    else
        tween.OnDone(&owner, std::move(atEnd));
}

// Along a path

void ItemMovePath::OnEnable() {
    if (isDoEnable) Do();
}
std::vector<Vector2> ItemMovePath::Places() const {
    std::vector<Vector2> places;
    // Unset points are skipped, and the path joins the remaining ones.
    for (auto& point : paths)
        if (point) places.push_back(point->Position());
    return places;
}
void ItemMovePath::Do() {
    auto moved = root.Of(*object);
    const auto places = Places();
    if (moved && !places.empty()) Run(MoveAlong(*moved, places, duration), isLoop, ease, *this, [this] { Undo(); });
}
void ItemMovePath::Undo() {
    if (auto moved = root.Of(*object)) StopTweens(*moved);
    // The action is taken out before it runs, so a second Undo cannot repeat it, and one that it
    // sets itself is kept for the next end.
    if (auto action = std::exchange(actionEnd, {})) action();
}
void ItemMovePath::SetPath(std::vector<Ref<Object>> newPaths, float seconds) {
    paths = std::move(newPaths);
    duration = seconds;
}

// Turning

void TurningItem::OnEnable() {
    if (doEnable) Do();
}
void TurningItem::Undo() {
    if (auto turned = root.Of(*object)) StopTweens(*turned);
}

Tween TurningItem::TurnTo(Vector3 angles) {
    // The root is not tested here; callers must have done so.
    auto& turned = *root.Of(*object);
    Vector3 now = turned.LocalAngles();
    // From 350 to 10, Shortest adds the remainder 20 and aims at 370, FullTurns aims at 10 and so
    // turns back through 340, and the added modes aim at 360.
    auto aim = [&](float from, float to) {
        if (mode == RotateMode::Shortest) return from + std::remainder(to - from, 360.f);
        return mode == RotateMode::FullTurns ? to : from + to;
    };
    angles = {aim(now.x, angles.x), aim(now.y, angles.y), aim(now.z, angles.z)};
    return TurnAnglesTo(turned, angles, dur).Ease(Ease::Linear);
}

void ItemRotate::Do() {
    auto turned = root.Of(*object);
    if (!turned) return;
    bool isAdded = mode == RotateMode::Added || mode == RotateMode::AddedInWorld;
    // The added modes need 0 for the other axes, so that these gain nothing; the other modes need
    // their present angles, so that these stay as they are.
    Vector3 rest = isAdded || axis == Axis::None ? Vector3() : turned->LocalAngles();
    TurnTo(WithPart(rest, axis, valueTurn)).OnDone(this, [this] { Undo(); });
}
void ItemTurn::Do() {
    if (root.Of(*object)) TurnTo(WithPart(Vector3(), axis, valueTurn)).Loops(-1, typeLoop);
}

// Jumping, growing, fading

void ItemJump::Jump() {
    // Happens even without a posEnd, in which case there is no jump.
    object->Show();
    if (!posEnd) return;
    JumpTo(*object, posEnd->Position(), jumpPower, 1, dur).Ease(ease).OnDone(this, [this] { StopTweens(*object); });
}

void ItemScaleV3::Scale(Vector2 scale) {
    Run(ScaleTo(*object, scale, dur), isLoop, ease, *this, [this] { StopTweens(*object); });
}

void DGFade::OnEnable() {
    auto faded = content.Of(*object);
    if (!faded) return;
    // Set at once, so that every showing fades from the same alpha, wherever the last fade
    // stopped.
    faded->SetAlpha(valueStart);
    FadeTo(*faded, valueEnd, dur);
}

}  // namespace Item

COMPONENT(Item::ItemBase, Component)
COMPONENT(Item::ItemMovePath, Item::ItemBase)
COMPONENT(Item::TurningItem, Item::ItemBase)
COMPONENT(Item::ItemRotate, Item::TurningItem)
COMPONENT(Item::ItemTurn, Item::TurningItem)
COMPONENT(Item::ItemJump, Component)
COMPONENT(Item::ItemScaleV3, Component)
COMPONENT(Item::ItemScale, Item::ItemScaleV3)
COMPONENT(Item::DGFade, Component)
