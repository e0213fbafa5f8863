/*
 * Decides whether a thing can be used at this moment and carries it through a drag, a drop or a
 * swipe. IsFree judges the object's own state and IsInReach adds a physics pick; CanBeDone and
 * FindMove of things and targets build on them to tell hints what can be done and with which hand
 * movement. Things and targets look each other up in a census of the scene and agree through
 * Accepts, Opens and IsOpenFor. BeginDrag has to come first in a drag, as it records the origin
 * that ResetDrag returns to; a target then calls UseUp, GiveBack or StayThere.
 */
#include "core/touch/interactable.h"

#include "core/acting/by_default.h"
#include "core/scenery/cam_ctrl.h"
#include "core/touch/move.h"
#include "core/touch/reactions.h"
#include "engine/animation/clip.h"
#include "engine/animation/tween.h"
#include "engine/physics/physics.h"
#include "engine/platform/device.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/census.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "engine/screen/input.h"
#include "sdk/foundation/player_prefs_util.h"

float PosDrag::CheckPosDrag(const Renderer* picture) {
    constexpr float smallSide = 128, lift = 0.7f;
    if (!picture || PlayerPrefsUtil::cf_interact == 1) return 0;
    // Interface sizes are taken as pixels already, world sizes are converted. One short side is
    // enough: 300 by 100 pixels gives a lift of 0.7, 300 by 129 gives 0.
    Vector2 pixels = picture->LocalBounds().Size() * (picture->object->IsInInterface() ? 1 : Art::PixelsPerUnit);
    return pixels.x <= smallSide || pixels.y <= smallSide ? lift : 0;
}

// Every kind

static constexpr std::string_view interactableTag = "Interactable";

bool IsInteractable(const Object& object) { return object.tag == interactableTag; }

void BaseInteractableObject::Awake() { posY = PosDrag::CheckPosDrag(Get<Renderer>()); }

void BaseInteractableObject::BeTouchable(InteractionType type) {
    TypeOfInteraction = type;
    object->tag = interactableTag;
}

void BaseInteractableObject::SetTouchable(bool isOn) {
    if (auto collider = Get<Collider>()) collider->SetEnabled(isOn);
}

void BaseInteractableObject::Follow(Object& followed, Vector2 position) const {
    constexpr float speed = 30;
    Vector2 now = followed.Position(), target = position + Vector2{0, posY};
    // Covers a share of the remaining way: half of it at 60 frames a second (30 / 60). From a
    // delta of 1/30 second on, the share is capped at 1, as a larger one would overshoot the
    // finger.
    followed.SetPosition(Mix(now, target, std::clamp(gameTime.delta * speed, 0.f, 1.f)));
}

void BaseInteractableObject::SetPosition(Vector2 position) { Follow(*object, position); }

void BaseDroppableObject::Awake() { BeTouchable(InteractionType::Drop); }
void BaseTappableObject::Awake() { BeTouchable(InteractionType::Tap); }
void BaseSwipeableObject::Awake() { BeTouchable(InteractionType::Swipe); }

// What can be used now

bool BaseInteractableObject::IsFree() const {
    return object->IsActive() && IsInteractable(*object) && !locks.Hold() && !Acting::IsLocked(*object);
}

// Sight limits nothing while the camera is panned, for interface objects, or without a main
// camera.
static bool IsInView(const Object& thing, Vector2 place) {
    const bool isPanned = CamCtrl::Instance && CamCtrl::Instance->isPanned;
    return isPanned || thing.IsInInterface() || !Camera::Main() || Camera::Main()->View().Contains(place);
}

bool BaseInteractableObject::IsInReach() const {
    auto collider = Get<Collider>();
    if (!IsFree() || !collider || !collider->IsOn()) return false;
    const Vector2 middle = collider->Middle();
    // The topmost hit may be a child of this object. Besides the middle, points at 60% of the way
    // to the outline's corners are tried, so a thing whose middle is covered still counts if one
    // of them is free. A corner 2 units away is tried at 1.2.
    auto isReached = [&](Vector2 place) {
        auto topmost = physics.Pick(place);
        return topmost && topmost->object->IsInside(*object) && IsInView(*object, place);
    };
    return isReached(middle) ||
           std::ranges::any_of(collider->Outline(), [&](auto corner) { return isReached(Mix(middle, corner, 0.6f)); });
}

void BaseInteractableObject::Watch() {
    HintSource::Watch();
    const auto collider = Get<Collider>();
    // Latches: once the hint has passed, a single look with the collider gone or off is remembered
    // after it comes back, until IsPassed is false again.
    wasAway = hint.IsPassed && (wasAway || !collider || !collider->IsOn());
}

/// The targets that a thing fits into, now or later.
static std::vector<BaseDroppableObject*> TargetsOf(const BaseDraggableObject& thing) {
    static Census<BaseDroppableObject> all;
    auto targets = all.Below(scene.Root());
    // An object can be a thing and a target at once, and must not count as its own target.
    std::erase_if(targets, [&](auto target) { return target->object == thing.object || !target->Accepts(thing); });
    return targets;
}

// True when some target is open now. False when it is out of reach, or when its place is known but
// does not take it yet. No value when nothing in the scene fits it and it names no place.
std::optional<bool> BaseDraggableObject::CanBeDone() const {
    if (!IsInReach()) return false;
    const auto targets = TargetsOf(*this);
    if (std::ranges::any_of(targets, [&](auto target) { return target->IsOpenFor(*this); })) return true;
    return HasPlace() || !targets.empty() ? std::optional(false) : std::nullopt;
}
/// Where a thing is taken up that may be seen by itself only while it is dragged, such as a hat on its wearer.
static Object* GripOf(const BaseDraggableObject& thing) {
    return thing.Display().IsActive() ? &thing.Display() : &*thing.object;
}
HandMove BaseDraggableObject::FindMove() const {
    for (auto target : TargetsOf(*this))
        if (target->IsOpenFor(*this)) return {GripOf(*this), target->object};
    return {};
}
bool BaseDraggableObject::Opens(const BaseDroppableObject& target) const { return !target.isComplete; }

bool BaseDroppableObject::IsOpenFor(const BaseDraggableObject& thing) const {
    // A collider is required but may be off in two cases: LateUpdate switches it on just during
    // the drag of the thing in `takes`, and a thing may open a closed target. Without these
    // exceptions such a target would look closed before the drag begins.
    auto collider = Get<Collider>();
    return IsFree() && collider && (collider->IsOn() || takes == thing.object || thing.Opens(*this)) &&
           Acting::IsAllowed(*object, &thing) && Accepts(thing);
}

static auto IsThingFor(const BaseDroppableObject& target) {
    return [&target](const BaseDraggableObject* thing) {
        return thing->object != target.object && thing->IsInReach() && target.IsOpenFor(*thing);
    };
}
static const std::vector<BaseDraggableObject*>& AllThings() {
    // Callers get a reference to the census's own list, so whoever filters it has to copy it
    // first, as Sign and FindMove do.
    static Census<BaseDraggableObject> all;
    return all.Below(scene.Root());
}

void BaseDroppableObject::LateUpdate() {
    auto isWanted = [&](auto thing) {
        return thing->IsBeingDragged() && thing->object == takes && Acting::IsAllowed(*object, thing);
    };
    // Decided anew every frame, so with `takes` set a SetTouchable from elsewhere lasts no longer
    // than until here. Targets without it keep their collider as it is.
    if (takes) SetTouchable(std::ranges::any_of(AllThings(), isWanted));
}

std::optional<bool> BaseDroppableObject::CanBeDone() const {
    return std::ranges::any_of(AllThings(), IsThingFor(*this));
}
std::shared_ptr<Art> BaseDroppableObject::Sign() const {
    auto things = AllThings();
    // Things out of reach count here too, unlike in FindMove: the sign tells what belongs here,
    // not what can be done now. With none or several left, the general sign is used.
    std::erase_if(things, [&](auto thing) { return thing->object == object || !Accepts(*thing); });
    return hand.empty() && things.size() == 1 ? PictureOf(things[0]->Display()) : HintSource::Sign();
}
/// Which of several things is meant cannot be told.
HandMove BaseDroppableObject::FindMove() const {
    auto things = AllThings();
    std::erase_if(things, std::not_fn(IsThingFor(*this)));
    return things.size() == 1 ? HandMove{GripOf(*things[0]), object} : HandMove();
}

// Drag

void BaseDraggableObject::Awake() {
    BeTouchable(InteractionType::Drag);
    TakeOrigin();
    posY = PosDrag::CheckPosDrag(Display().Get<Renderer>());
}

void BaseDraggableObject::SetPosition(Vector2 position) { Follow(Display(), position); }

void BaseDraggableObject::BeginDrag() {
    state = State::Dragged;
    // While the Display is still travelling, its position is just a point on the way. The earlier
    // origin is kept then, or a thing caught on its way home would later return to that point.
    if (!IsTravelling(Display())) ClipPose::Beneath([&] { TakeOrigin(); });
}
void BaseDraggableObject::EndDrag() {
    // A thing that was reset or used up in the meantime keeps that state.
    if (IsBeingDragged()) state = State::Dropped;
}
void BaseDraggableObject::ResetDrag() {
    state = State::Resting;
    // A second reset in the same frame would find the Display at its origin already and record
    // that as the place where it was let go.
    if (cameBackAt != gameTime.now) letGoAt = Display().Position();
    cameBackAt = gameTime.now;
    ClipPose::Beneath([&] { Display().SetPosition(Origin()); });
}

void BaseDraggableObject::AskToBeDragged() { Acting::Nudge(Display(), {0, 1}); }

void BaseDraggableObject::UseUp() {
    state = State::UsedUp;
    wasUsed = true;
    object->Hide();
}

void BaseDraggableObject::GiveBack() {
    ResetDrag();
    // Has to follow ResetDrag, which sets Resting.
    state = State::Dropped;
    object->Show();
}

void BaseDraggableObject::StayThere() {
    state = State::Lying;
    // Undoes the drawing order but not the position. Origin still gives the old place until the
    // next BeginDrag takes the new one.
    PutBack();
}

void BaseDraggableObject::Reappear() {
    if (state != State::UsedUp) return;
    state = State::Dropped;
    if (&Display() != object && Display().IsInside(*object)) {
        const Vector2 letGoAt = Display().Position();
        // The whole object moves by the way its Display was dragged. That carries the Display
        // along a second time, so it is set back afterwards. With origin (1, 0) and let go at (4,
        // 2), the object moves by (3, 2) and the Display ends at (4, 2) again.
        object->SetPosition(object->Position() + letGoAt - Origin());
        Display().SetPosition(letGoAt);
    }
    SetTouchable(false);
    object->Show();
    Display().Show();
}

std::optional<Vector2> BaseDraggableObject::JustLetGoAt() const {
    return cameBackAt == gameTime.now ? std::optional(letGoAt) : std::nullopt;
}

void BaseDraggableObject::SetOriginPosition(Vector2 position) {
    originParent = Display().Parent();
    // Kept relative to the parent, which must exist. With an unturned, unscaled parent at (10, 0),
    // the position (12, 1) is stored as (2, 1); once the parent is at (20, 0), Origin gives (22,
    // 1).
    originPosition = originParent->World().Inverse() * position;
}
void BaseDraggableObject::TakeOrigin() {
    originParent = Display().Parent();
    originPosition = Display().LocalPosition();
}
Vector2 BaseDraggableObject::Origin() const {
    // Without a parent the present position serves, so a reset leaves the thing where it is.
    return originParent ? originParent->World() * originPosition : Display().Position();
}

void BaseDraggableObject::BringToFront() {
    // Already in front: reading the orders again would record the raised ones as those at rest.
    if (!ordersAtRest.empty()) return;
    int lowest = 0;
    for (auto renderer : Display().GetAllBelow<Renderer>()) {
        ordersAtRest.emplace_back(renderer, renderer->Order());
        lowest = std::min(lowest, renderer->Order());
    }
    constexpr int inFront = 100;
    // Keeps the parts in their order among themselves, with none below 100: orders -3 and 2 become
    // 100 and 105. As `lowest` starts at 0, orders 5 and 7 become 105 and 107.
    for (auto& [renderer, order] : ordersAtRest) renderer->SetOrder(inFront + order - lowest);
}

void BaseDraggableObject::PutBack() {
    // Emptying the list makes a second call harmless and lets BringToFront work again. Renderers
    // destroyed during the drag are skipped.
    for (auto& [renderer, order] : std::exchange(ordersAtRest, {}))
        if (renderer) renderer->SetOrder(order);
}

// Swipe

void BaseSwipeableObject::BeginSwipe(Vector2 position) {
    beginPosition = position;
    IsBeingSwiped = true;
}
void BaseSwipeableObject::EndSwipe(Vector2 position) {
    endPosition = position;
    IsBeingSwiped = false;
}
void BaseSwipeableObject::ResetSwipe() {
    IsBeingSwiped = false;
    beginPosition = endPosition = {};
}
// Named with its class, so a ResetSwipe overridden further down does not run on success.
void BaseSwipeableObject::SuccessSwipe() { BaseSwipeableObject::ResetSwipe(); }

bool BaseSwipeableObject::IsCorrectSwipe() const {
    Vector2 way = endPosition - beginPosition;
    bool hasDirection =
        (swipeDirection == SwipeDirection::Up && way.y > 0) || (swipeDirection == SwipeDirection::Down && way.y < 0) ||
        (swipeDirection == SwipeDirection::Left && way.x < 0) || (swipeDirection == SwipeDirection::Right && way.x > 0);
    // The length is that of the whole way, not of its part in the wanted direction: with a minimum
    // of 5, a way of (4, 3) is a correct swipe up.
    return hasDirection && way.Length() >= MinimumSwipeDistance;
}

// Measures along one axis, so it is stricter than IsCorrectSwipe: a way of (4, 3) with a minimum
// of 5 gives None here and in CheckVerticalSwipe.
SwipeDirection BaseSwipeableObject::CheckHorizontalSwipe() const {
    float way = endPosition.x - beginPosition.x;
    if (way <= -MinimumSwipeDistance) return SwipeDirection::Left;
    return way >= MinimumSwipeDistance ? SwipeDirection::Right : SwipeDirection::None;
}
SwipeDirection BaseSwipeableObject::CheckVerticalSwipe() const {
    float way = endPosition.y - beginPosition.y;
    if (way >= MinimumSwipeDistance) return SwipeDirection::Up;
    return way <= -MinimumSwipeDistance ? SwipeDirection::Down : SwipeDirection::None;
}

Vector2 BaseSwipeableObject::Way() const {
    // Picked by the numeric value of SwipeDirection, so the rows have to stand in the order of
    // that enum.
    constexpr Vector2 directions[] = {{0, 1}, {0, -1}, {-1, 0}, {1, 0}, {}};
    return directions[size_t(swipeDirection)];
}
HandMove BaseSwipeableObject::FindMove() const {
    if (swipeDirection == SwipeDirection::None) return {};
    // At least 1 unit, so the hand still moves visibly when the minimum is set to 0.
    return {object, object, Way() * std::max(MinimumSwipeDistance, 1.f)};
}
void BaseSwipeableObject::AskToBeSwiped() { Acting::Nudge(*object, Way()); }

COMPONENT(BaseInteractableObject, Component)
COMPONENT(BaseDraggableObject, BaseInteractableObject)
COMPONENT(BaseDroppableObject, BaseInteractableObject)
COMPONENT(BaseTappableObject, BaseInteractableObject)
COMPONENT(BaseSwipeableObject, BaseInteractableObject)
