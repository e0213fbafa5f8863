/*
 * Couples an object to a Box2D body by copying its state in before a step and the result out after
 * it. BeginStep() creates the body when there is none, refits its shape if needed and sets its
 * speeds and forces; EndStep() has to follow the world's step. Between steps the object's own
 * place has priority: if something else moved it, the body is put there. Colliders that are
 * switched on or off clear isFitted, which makes the next BeginStep() rebuild the shape.
 */
#include "engine/physics/body.h"

#include <box2d/box2d.h>

#include <algorithm>

#include "engine/physics/physics.h"

void Body::OnEnable() { physics.bodies.push_back(this); }

void Body::OnDisable() {
    std::erase(physics.bodies, this);
    // The world owns its bodies, so this comes before the world itself may go. Destroying a body
    // frees its fixtures too, hence the cleared isFitted.
    if (solid) physics.world->DestroyBody(solid);
    solid = nullptr;
    isFitted = false;
    // Begun afresh, the same play goes the same way again.
    if (physics.bodies.empty()) physics.world.reset();
}

// One step

void Body::BeginStep(b2World& world, float seconds) {
    const Vector2 place = object->Position();
    const float angle = object->Angle();
    if (!solid) {
        b2BodyDef definition;
        definition.type = kind == Kind::Free ? b2_dynamicBody : b2_staticBody;
        definition.bullet = true;  // small and fast things would pass through thin ones
        solid = world.CreateBody(&definition);
    }
    // An undisturbed body keeps the library's own transform, which spares it a rounding through
    // degrees in every step.
    if (place != lastPlace || angle != lastAngle || !isFitted) solid->SetTransform({place.x, place.y}, Radians(angle));
    if (!isFitted || object->WorldScale() != fittedScale) Fit();
    if (kind == Kind::Fixed) return;

    // A goal becomes the speed that reaches it in just one step: 1 unit in 0.02 seconds is 50
    // units a second. Gravity and forces are left out meanwhile, as they would bend the path. The
    // step must not be 0 seconds long.
    const Vector2 speed = goal ? (*goal - place) / seconds : velocity;
    solid->SetFixedRotation(freezeRotation);
    solid->SetGravityScale(goal ? 0 : gravityScale);
    solid->SetLinearVelocity({speed.x, speed.y});
    solid->SetAngularVelocity(Radians(spin));
    if (!goal) solid->ApplyForceToCenter({acting.x, acting.y}, true);
    acting = {};
}

void Body::EndStep() {
    if (kind == Kind::Free) {
        const b2Vec2 place = solid->GetPosition(), speed = solid->GetLinearVelocity();
        object->SetPosition({place.x, place.y});
        if (!freezeRotation) object->SetAngle(Degrees(solid->GetAngle()));
        // The exchange uses up the goal and tells whether there was one. The speed of such a move
        // isn't the body's own, so velocity stays as it was.
        if (!std::exchange(goal, {})) velocity = {speed.x, speed.y};
        spin = Degrees(solid->GetAngularVelocity());
    }
    // Read back from the object rather than from the body, so that rounding in its setters doesn't
    // look like a move from outside.
    lastPlace = object->Position();
    lastAngle = object->Angle();
}

// Its shape

void Body::Fit() {
    while (auto old = solid->GetFixtureList()) solid->DestroyFixture(old);
    // A Box2D body has a place and an angle but no scale. The matrix leaves the scale in the
    // corners, which is why a new scale needs a new fit.
    const Affine toBody = Affine::Turned(object->Angle(), {1, 1}, object->Position()).Inverse();
    for (auto collider : object->GetAll<Collider>())
        if (collider->IsOn() && !collider->isTrigger) AddShape(*collider, toBody);
    isFitted = true;
    fittedScale = object->WorldScale();

    b2MassData data;
    solid->GetMassData(&data);
    // With density 1 the mass equals the area, so inertia is brought to the wanted mass in
    // proportion: a 2 by 2 box weighs 4, and for a mass of 1 its inertia is quartered.
    if (data.mass > 0) data.I *= mass / data.mass;
    data.mass = mass;
    solid->SetMassData(&data);
}

/// The physics world stops the whole game over a shape that has no room inside.
static bool IsSolid(std::vector<b2Vec2>& corners) {
    std::vector<b2Vec2> apart;
    for (auto& corner : corners)
        if (std::ranges::none_of(apart, [&](auto& other) { return b2Distance(corner, other) < b2_linearSlop; }))
            apart.push_back(corner);
    corners = apart;
    float area = 0;
    // Sums the triangles of a fan from the first corner: a unit square gives 0.5 + 0.5. The sign
    // depends on the winding, so only the size counts; fewer than three corners give 0.
    for (size_t i = 2; i < corners.size(); ++i)
        area += b2Cross(corners[i - 1] - corners[0], corners[i] - corners[0]) / 2;
    return std::abs(area) > b2_linearSlop * b2_linearSlop;
}

void Body::AddShape(Collider& collider, const Affine& toBody) {
    std::vector<b2Vec2> corners;
    for (auto corner : collider.Outline()) {
        const Vector2 own = toBody * corner;
        corners.push_back({own.x, own.y});
    }
    // This also thins out the corners in place, and the shapes below are built from what is left.
    if (!IsSolid(corners)) return;

    b2FixtureDef definition;
    definition.density = 1;
    definition.friction = friction;
    definition.restitution = bounce;
    definition.userData.pointer = reinterpret_cast<uintptr_t>(&collider);
    if (collider.shape == Collider::Shape::Circle) {
        const b2Vec2 center = 0.5f * (corners[0] + corners[corners.size() / 2]);
        auto [nearest, farthest] =
            std::ranges::minmax(corners, {}, [&](auto& corner) { return b2DistanceSquared(corner, center); });
        b2CircleShape circle;
        circle.m_p = center;
        circle.m_radius = b2Distance(nearest, center);
        definition.shape = &circle;
        // Corners at distances 1 and 1.01 from the center still make a true circle; a flatter oval
        // goes on to the polygons.
        constexpr float roundEnough = 1.02f;
        if (b2Distance(farthest, center) < circle.m_radius * roundEnough)
            return (void)solid->CreateFixture(&definition);
    }
    // A shape has eight corners at most: a rounder one is a fan of several.
    constexpr size_t most = b2_maxPolygonVertices;
    // Each part has the first corner and up to seven more, and starts at the last corner of the
    // part before, so no gap opens. Sixteen corners give 1 to 7, 7 to 13 and 13 to 15, each with
    // corner 0.
    for (size_t first = 1; first + 1 < corners.size(); first += most - 2) {
        std::vector<b2Vec2> part{corners[0]};
        for (size_t i = first; i < std::min(corners.size(), first + most - 1); ++i) part.push_back(corners[i]);
        if (!IsSolid(part)) continue;
        b2PolygonShape polygon;
        polygon.Set(part.data(), int32(part.size()));
        definition.shape = &polygon;
        solid->CreateFixture(&definition);
    }
}

COMPONENT(Body, Component)
SHORT_FORM(Body, "body", kind)
