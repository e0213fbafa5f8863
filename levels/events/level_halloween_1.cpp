// EventHallowen/Level5: A costume is put on piece by piece; the gate is the last step.
#include "engine/animation/skeleton.h"
#include "engine/base/random.h"
#include "engine/scene/scene.h"
#include "levels/events/halloween_level.h"

class LevelHalloween1 : public HalloweenLevel {
  public:
    Ref<Collider> colliderGate;  // enabled when one step remains
    Ref<Skeleton> skeletonAnimation;

    /// Puts on the mask, or else the dress.
    void CheckActionPlayer(bool isMask) {
        (isMask ? isCompleteMask : isCompleteDress) = true;
        if (isCompleteMask && isCompleteDress)
            skeletonAnimation->Play("gothic");
        else
            skeletonAnimation->Play(isMask ? "gothic_face" : "gothic_dress");
    }

    FIELDS(LevelHalloween1, colliderGate, skeletonAnimation)
    REQUIRED(LevelHalloween1, colliderGate, skeletonAnimation)
    OPERATIONS(LevelHalloween1, CheckActionPlayer)

  protected:
    void OnPoint() override {
        if (IsOneLeft()) colliderGate->SetEnabled(true);
    }

  private:
    bool isCompleteMask = false, isCompleteDress = false;
};
COMPONENT(LevelHalloween1, HalloweenLevel)

/// An insect that flies to and fro, to the left first. Its parent's scale sets how far and how fast.
class Flies : public Component {
  public:
    void SetupFly(bool flies) { isFly = flies; }

    void Start() override {
        posFly = object->LocalPosition();
        isFly = true;
    }
    void Update() override {
        constexpr float speed = 2, reach = 5;
        if (!isFly) return;
        posFly.x -= gameTime.delta * float(hoz) * speed;
        if (posFly.x <= -reach) TurnRound(-1);
        if (posFly.x >= reach) TurnRound(1);
        object->SetLocalPosition(posFly);
    }

    OPERATIONS(Flies, SetupFly)

  private:
    void TurnRound(int direction) {
        hoz = direction;
        object->SetLocalScale({float(hoz), 1});
    }

    bool isFly = false;
    Vector2 posFly;
    int hoz = 1;  // 1 is leftwards
};
COMPONENT(Flies, Component)

/// A mad clock: its hands jump ten times a second.
class DongHo : public Component {
  public:
    Ref<Object> min, ho;  // the minute hand and the hour hand

    void Update() override {
        constexpr float interval = 0.1f;
        t += gameTime.delta;
        if (t < interval) return;
        t = 0;
        for (auto& hand : {min, ho}) hand->SetLocalAngle(RandomFloat(0, 360));
    }

    FIELDS(DongHo, min, ho)
    REQUIRED(DongHo, min, ho)

  private:
    float t = 0;  // seconds since the last jump
};
COMPONENT(DongHo, Component)
