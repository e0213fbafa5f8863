// A body that a tilt of the device rolls about, or else a finger drags.
#include "core/items/pressable.h"
#include "core/level/own_level.h"
#include "engine/physics/body.h"
#include "engine/platform/device.h"

class Easter10_BoneDrag : public Pressable {
  public:
    bool useGravityTilt = true;  // fingers are ignored
    float tiltStrength = 5;

    void Start() override { rb = Get<Body>(); }
    void FixedUpdate() override {
        constexpr float partPerStep = 0.25f;
        if (!rb || !OwnLevel::IsPlaying(*object)) return;
        const Vector2 place = object->Position();
        if (useGravityTilt)
            rb->AddForce(Vector2{device.acceleration.x, device.acceleration.y} * tiltStrength);
        else if (IsHeld())
            rb->MovePosition(place + (goal - place) * partPerStep);
    }
    bool Contains(Vector2 place) const override { return !useGravityTilt && Pressable::Contains(place); }

    FIELDS(Easter10_BoneDrag, useGravityTilt, tiltStrength)

  protected:
    HandMove FindMove() const override { return {}; }  // round and round
    void Pressed(Vector2 place) override {
        offset = object->Position() - place;
        Pressable::Pressed(place);
    }
    void Held(Vector2 place) override {
        goal = place + offset;
        Pressable::Held(place);
    }

  private:
    Ref<Body> rb;
    Vector2 offset;  // from the finger to the body
    Vector2 goal;
};
COMPONENT(Easter10_BoneDrag, Pressable)
