/*
 * Finds the colliders under a point and, in each step, moves the bodies and tells components which
 * pairs have met, stayed together or parted. Step lists trigger overlaps and solid contacts afresh
 * once the bodies have moved, then compares them with the lists kept from the step before; the
 * differences decide which hooks run. The lists hold Ref<Collider>, tested again before a hook
 * runs, since an earlier hook may have destroyed a collider.
 */
#include "engine/physics/physics.h"

#include <box2d/box2d.h>

#include <algorithm>

#include "engine/physics/body.h"
#include "engine/scene/hooks.h"
#include "engine/scene/scene.h"

Physics physics;

std::vector<Collider*> Physics::PickAll(Vector2 place) const {
    std::vector<Collider*> found;
    for (auto collider : colliders)
        if (!collider->object->IsDying() && collider->Contains(place) && !scene.IsCutOff(*collider->object, place))
            found.push_back(collider);
    // What is drawn later comes first; colliders with no order between them stay in the order of
    // `colliders`.
    std::stable_sort(found.begin(), found.end(),
                     [](auto a, auto b) { return scene.IsDrawnBefore(*b->object, *a->object); });
    return found;
}

Collider* Physics::Pick(Vector2 place, const Object* last) const {
    auto found = PickAll(place);
    // With A above B and A belonging to `last`, B is picked; with A alone the search fails and A
    // is returned after all.
    auto other = std::find_if(found.begin(), found.end(), [&](auto collider) { return collider->object != last; });
    return other != found.end() ? *other : found.empty() ? nullptr : found.front();
}

// A step

Physics::Physics() = default;
// Defined here because destroying `world` needs the complete b2World, which the header only
// declares.
Physics::~Physics() = default;

void Physics::Step(float seconds) {
    MoveBodies(seconds);
    const Pairs passed = std::exchange(passing, Passing()), hit = std::exchange(hitting, Hitting());
    const Pairs nowPassing = passing, nowHitting = hitting;  // what is told may step in
    // Exits go first: if A overlapped B before and overlaps C now, it leaves B before it enters C.
    TellNew(passed, nowPassing, &Component::OnTriggerExit);
    TellNew(nowPassing, passed, &Component::OnTriggerEnter);
    for (auto& pair : nowPassing)
        if (pair.first && pair.second && pair.first->IsOn() && pair.second->IsOn())
            Tell(pair, &Component::OnTriggerStay);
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
    if (std::ranges::none_of(colliders, &Collider::isTrigger)) return pairs;
    std::vector<std::vector<Vector2>> outlines;
    for (auto collider : colliders) outlines.push_back(collider->Outline());
    for (size_t i = 0; i < colliders.size(); ++i) {
        auto trigger = colliders[i];
        if (!trigger->isTrigger || trigger->object->IsDying()) continue;
        for (size_t j = 0; j < colliders.size(); ++j) {
            auto other = colliders[j];
            const bool mayMeet = other->object != trigger->object && !other->object->IsDying();
            if (!mayMeet || !Collider::DoOverlap(outlines[i], outlines[j])) continue;
            // With triggers at 0 and 2, i = 0 lists (0, 2); at i = 2 the same pair turns up
            // reversed and is skipped.
            const bool isListed = std::ranges::count(pairs, Pair{other, trigger});  // when both are triggers
            if (!isListed) pairs.emplace_back(trigger, other);
        }
    }
    return pairs;
}

Physics::Pairs Physics::Hitting() const {
    Pairs pairs;
    auto colliderOf = [](b2Fixture* part) { return reinterpret_cast<Collider*>(part->GetUserData().pointer); };
    // Box2D keeps a contact as soon as two bounding boxes overlap, so only touching ones count.
    // Before the first body there is no world.
    for (b2Contact* contact = world ? world->GetContactList() : nullptr; contact; contact = contact->GetNext())
        if (contact->IsTouching())
            pairs.emplace_back(colliderOf(contact->GetFixtureA()), colliderOf(contact->GetFixtureB()));
    return pairs;
}

void Physics::TellNew(const Pairs& pairs, const Pairs& except, Hook hook) {
    for (auto& pair : pairs)
        if (!std::ranges::count(except, pair)) Tell(pair, hook);
}

void Physics::Tell(const Pair& pair, Hook hook) {
    auto isThere = [](const Ref<Collider>& collider) { return collider && !collider->object->IsDying(); };
    // Both sides are tested again before each component, because the hook just run may have
    // destroyed either object.
    for (auto& [told, about] : {pair, {pair.second, pair.first}}) {
        if (!isThere(told)) continue;
        for (auto component : told->object->GetAll<Component>())
            if (isThere(told) && isThere(about) && component->IsOn()) CallHook(*component, hook, *about);
    }
}
