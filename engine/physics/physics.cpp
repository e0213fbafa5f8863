#include "engine/physics/physics.h"

#include <box2d/box2d.h>

#include <algorithm>

#include "engine/graphics/renderer.h"
#include "engine/physics/body.h"
#include "engine/physics/trigger_stay.h"
#include "engine/scene/hooks.h"
#include "engine/scene/scene.h"
#include "engine/widgets/box.h"

Physics physics;

// Colliders

void Collider::OnEnable() {
    physics.colliders.push_back(this);
    if (auto body = object->Get<Body>()) body->isFitted = false;
}
void Collider::OnDisable() {
    std::erase(physics.colliders, this);
    if (auto body = object->Get<Body>()) body->isFitted = false;
}

Rect Collider::Frame() const {
    if (size.x > 0 && size.y > 0) return Rect::Around(offset, size);
    auto box = object->GetBox();
    auto seen = box ? nullptr : object->Get<Renderer>();
    const Rect frame = box ? box->Area() : seen ? seen->LocalBounds() : Rect{};
    return {frame.min + offset, frame.max + offset};
}

std::vector<Vector2> Collider::Outline() const {
    std::vector<Vector2> corners = points;
    Rect frame = Frame();
    if (shape == Shape::Box) corners = {frame.min, {frame.max.x, frame.min.y}, frame.max, {frame.min.x, frame.max.y}};
    if (shape == Shape::Circle) {
        corners.clear();
        for (int i = 0; i < 16; ++i) {
            float angle = float(i) * Pi / 8;
            corners.push_back(frame.Center() + frame.Size() * Vector2{std::cos(angle), std::sin(angle)} / 2);
        }
    }
    for (auto& corner : corners) corner = object->World() * (shape == Shape::Polygon ? corner + offset : corner);
    return corners;
}

bool Collider::Contains(Vector2 place) const {
    auto& world = object->World();
    if (world.Determinant() == 0) return false;
    Vector2 local = world.Inverse() * place;
    if (shape == Shape::Polygon) {
        bool isInside = false;
        for (size_t i = 0, j = points.size() - 1; i < points.size(); j = i++) {
            Vector2 a = points[i] + offset, b = points[j] + offset;
            if ((a.y > local.y) != (b.y > local.y) && local.x < (b.x - a.x) * (local.y - a.y) / (b.y - a.y) + a.x)
                isInside = !isInside;
        }
        return isInside;
    }
    Rect frame = Frame();
    Vector2 extent = frame.Size() / 2;
    if (extent.x <= 0 || extent.y <= 0) return false;
    if (shape == Shape::Box) return frame.Contains(local);
    Vector2 away = local - frame.Center();
    return Vector2{away.x / extent.x, away.y / extent.y}.Length() <= 1;
}

/// Two convex outlines are apart when a line along one of their sides lies between them.
static bool IsSideBetween(const std::vector<Vector2>& sides, const std::vector<Vector2>& others) {
    for (size_t i = 0; i < sides.size(); ++i) {
        Vector2 side = sides[(i + 1) % sides.size()] - sides[i], across{-side.y, side.x};
        auto span = [&](const std::vector<Vector2>& corners) {
            float low = Dot(corners[0], across), high = low;
            for (auto corner : corners) {
                low = std::min(low, Dot(corner, across));
                high = std::max(high, Dot(corner, across));
            }
            return std::pair{low, high};
        };
        auto [low, high] = span(sides);
        auto [otherLow, otherHigh] = span(others);
        if (high < otherLow || otherHigh < low) return true;
    }
    return false;
}

bool Collider::Overlaps(const Collider& other) const {
    auto mine = Outline(), theirs = other.Outline();
    return mine.size() > 2 && theirs.size() > 2 && !IsSideBetween(mine, theirs) && !IsSideBetween(theirs, mine);
}

COMPONENT(Collider, Component)
SHORT_FORM(Collider, "collider", shape)

// Physics

std::vector<Collider*> Physics::PickAll(Vector2 place) const {
    std::vector<Collider*> found;
    for (auto collider : colliders)
        if (!collider->object->IsDying() && collider->Contains(place) && !scene.IsCutOff(*collider->object, place))
            found.push_back(collider);
    std::stable_sort(found.begin(), found.end(),
                     [](auto a, auto b) { return scene.IsDrawnBefore(*b->object, *a->object); });
    return found;
}

Collider* Physics::Pick(Vector2 place, const Object* last) const {
    auto found = PickAll(place);
    auto other = std::find_if(found.begin(), found.end(), [&](auto collider) { return collider->object != last; });
    return other != found.end() ? *other : found.empty() ? nullptr : found.front();
}

// A step

Physics::Physics() = default;
Physics::~Physics() = default;

static void CallStayListeners(const Ref<Collider>& own, const Ref<Collider>& other) {
    auto isThere = [](const Ref<Collider>& collider) {
        return collider && collider->IsOn() && !collider->object->IsDying();
    };
    if (!isThere(own)) return;
    for (auto listener : own->object->GetAll<TriggerStayListener>()) {
        auto& component = dynamic_cast<Component&>(*listener);
        try {
            if (component.IsOn() && isThere(own) && isThere(other)) listener->OnTriggerStay(*other);
        } catch (...) {
            component.OnException(std::current_exception());
        }
    }
}

void Physics::Step(float seconds) {
    MoveBodies(seconds);
    const Pairs passed = std::exchange(passing, Passing()), hit = std::exchange(hitting, Hitting());
    const Pairs nowPassing = passing, nowHitting = hitting;  // what is told may step in
    TellNew(passed, nowPassing, &Component::OnTriggerExit);
    TellNew(nowPassing, passed, &Component::OnTriggerEnter);
    for (auto& [trigger, other] : nowPassing) {
        CallStayListeners(trigger, other);
        CallStayListeners(other, trigger);
    }
    TellNew(nowHitting, hit, &Component::OnCollisionEnter);
}

void Physics::MoveBodies(float seconds) {
    if (bodies.empty()) return;
    if (!world) {
        constexpr float gravity = -9.81f;
        world = std::make_unique<b2World>(b2Vec2{0, gravity});
        world->SetAllowSleeping(false);
    }
    for (auto body : bodies) body->BeginStep(*world, seconds);
    constexpr int speedRounds = 8, placeRounds = 3;
    world->Step(seconds, speedRounds, placeRounds);
    for (auto body : bodies) body->EndStep();
}

Physics::Pairs Physics::Passing() const {
    Pairs pairs;
    for (auto trigger : colliders) {
        if (!trigger->isTrigger || trigger->object->IsDying()) continue;
        for (auto other : colliders)
            if (other->object != trigger->object && !other->object->IsDying() && trigger->Overlaps(*other))
                pairs.emplace_back(trigger, other);
    }
    return pairs;
}

Physics::Pairs Physics::Hitting() const {
    Pairs pairs;
    auto colliderOf = [](b2Fixture* part) { return reinterpret_cast<Collider*>(part->GetUserData().pointer); };
    for (b2Contact* contact = world ? world->GetContactList() : nullptr; contact; contact = contact->GetNext())
        if (contact->IsTouching())
            pairs.emplace_back(colliderOf(contact->GetFixtureA()), colliderOf(contact->GetFixtureB()));
    return pairs;
}

void Physics::TellNew(const Pairs& now, const Pairs& before, void (Component::*hook)(Collider&)) {
    auto isThere = [](const Ref<Collider>& collider) { return collider && !collider->object->IsDying(); };
    for (auto& pair : now) {
        if (std::ranges::count(before, pair)) continue;
        for (auto& [told, about] : {pair, {pair.second, pair.first}}) {
            if (!isThere(told)) continue;
            for (auto component : told->object->GetAll<Component>())
                if (isThere(told) && isThere(about) && component->IsOn()) CallHook(*component, hook, *about);
        }
    }
}
