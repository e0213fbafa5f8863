// Level/Level82
#include "core/items/pressable.h"
#include "engine/animation/tween.h"
#include "levels/numbered/crying_baby.h"

class Level_82 : public CryingBabyLevel {
  public:
    Sound::Clip waterSound;

    FIELDS(Level_82, waterSound)

  protected:
    std::vector<Noise> Noises() const override { return {{babyCrySound, 0.3f, 12}, {waterSound, 1, 4}}; }
    std::string ToastKey() const override { return "sub_des_082_{0}"; }
};
COMPONENT(Level_82, CryingBabyLevel)

class Level82_BabyDrop : public BabyDrop {
  public:
    // Not among the FIELDS: it starts false until HaveCrib is called, and nothing here resets it.
    bool haveCrib = false;
    Sound::Clip noCrib;

    void HaveCrib() { haveCrib = true; }

    FIELDS(Level82_BabyDrop, noCrib)
    OPERATIONS(Level82_BabyDrop, HaveCrib)

  protected:
    // The cloth comes first, so with both missing only its complaint is returned; an empty result
    // means that nothing is missing.
    std::optional<Complaint> WhatIsMissing() const override {
        if (!haveCloth) return Complaint{"sub_des_082_13", noCloth};
        if (!haveCrib) return Complaint{"sub_des_082_14", noCrib};
        return {};
    }
};
COMPONENT(Level82_BabyDrop, BabyDrop)

/// Leans its cradle the way the finger goes. A tap swings it, too.
class Level82_Rocker : public Pressable {
  public:
    Ref<Object> cradle;
    Item::StepList SwingActions;  // each time it leans to the other side

    FIELDS(Level82_Rocker, cradle, SwingActions)
    REQUIRED(Level82_Rocker, cradle)

  protected:
    HandMove FindMove() const override { return {object, object, {1, 0}}; }
    void Pressed(Vector2 place) override {
        Pressable::Pressed(place);
        middle = place.x;
        leansTo = 0;
    }
    void Held(Vector2 place) override {
        constexpr float reach = 0.5f, steepest = 9, swing = 4;
        middle = std::clamp(middle, place.x - reach, place.x + reach);  // comes along, so that every turn counts
        // Stays between -9 and 9, as the clamp keeps middle within reach: a finger 0.3 to the
        // right of it gives -5.4, enough for a swing.
        const float angle = (middle - place.x) / reach * steepest;
        cradle->SetLocalAngle(angle);
        // Zero in leansTo lets the first swing go either way; after that the sign must change, so
        // staying on one side does not repeat the steps.
        if (std::abs(angle) >= swing && angle * leansTo <= 0) Swing(angle);
    }
    void Released(Vector2 place, bool isCancelled) override {
        Pressable::Released(place, isCancelled);
        constexpr float lean = 7, seconds = 0.25f;
        // A press without a swing counts as a tap; this must be read before Swing changes leansTo.
        const bool isTap = !isCancelled && leansTo == 0;
        if (isTap) Swing(lean);
        TurnTo(*cradle, isTap ? lean : 0, seconds).Ease(Ease::InOutSine).OnDone(this, [this] {
            // A new press may have begun meanwhile, and then Held sets the angle.
            if (!IsHeld()) TurnTo(*cradle, 0, seconds).Ease(Ease::InOutSine);
        });
    }

  private:
    void Swing(float angle) {
        // Leaves leansTo as it was, so Held tries again while the finger stays on that side.
        if (swinging.IsRunning()) return;
        leansTo = angle;
        swinging = Item::ActionForStepManager::DoAll(*this, SwingActions);
    }

    float middle = 0;   // where it stands upright
    float leansTo = 0;  // the angle of the last swing
    Handle swinging;
};
COMPONENT(Level82_Rocker, Pressable)
