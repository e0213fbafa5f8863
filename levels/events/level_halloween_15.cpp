// EventHallowen/Level15: Hidden things, some of them on the move. Arms and legs of a skeleton can hang from the wrong
// joints.
#include <algorithm>
#include <cmath>

#include "core/items/pressable.h"
#include "engine/animation/tween.h"
#include "levels/shared/find_list_level.h"

using Item::ActionForStepManager::DoAll;

class LevelHalloween15 : public FindListLevel {};
COMPONENT(LevelHalloween15, FindListLevel)

class Halloween15_ItemTap : public FindListTap {
  public:
    Ref<Object> needs;              // it cannot be found until this is shown
    Item::StepList TooSoonActions;  // a tap before that

    void TapOn() override {
        if (needs && !needs->IsShown())
            DoAll(*this, TooSoonActions);
        else
            FindListTap::TapOn();
    }

    FIELDS(Halloween15_ItemTap, needs, TooSoonActions)
};
COMPONENT(Halloween15_ItemTap, FindListTap)

namespace {

struct Joint {
    Ref<Object> place, own;  // own: the limb that belongs here
    bool isShoulder = false;
    float reach = 0.5f;  // from the joint to the middle of its own limb
    Ref<Object> limb;    // what hangs here now

    FIELDS(Joint, place, own, isShoulder, reach)
};

/// A limb goes where the player drags it, and to the other end of the body at a tap. One that is only found takes the
/// wrong end, until the player has put one right.
class LooseLimbs : public PointerReader, public HintSource {
  public:
    std::vector<Joint> joints;
    Ref<Object> hands;                    // shown as long as both arms hang from the shoulders
    Ref<Object> kicks;                    // shown as long as a leg hangs from a shoulder
    Ref<Halloween15_ItemTap> outOfReach;  // a limb that is let go there tries to get it: a leg from the shoulder
    Item::StepList FoundActions, TouchedActions, RightActions, WrongActions;

    /// A limb has been found. The finger may still be on it, or have dragged it before input came on.
    void Join(Ref<Object> limb) {
        if (held) Released(pressedAt, true);
        if (IsHeld())
            Take(limb, nullptr);
        else
            Settle(*limb, IsDragged(releasedAt) ? JointAt(releasedAt) : nullptr);
    }
    /// A shake: every limb to the next joint, but never all to the right ones.
    void MixUp() {
        if (from) held = nullptr;  // it slips out of the hand
        std::vector<Ref<Object>> limbs;
        for (auto& joint : joints) limbs.push_back(std::exchange(joint.limb, nullptr));
        auto belongs = [this](auto& limb, auto& joint) { return limb && IsArm(*limb) == joint.isShoulder; };
        do std::ranges::rotate(limbs, limbs.begin() + 1);
        while (std::ranges::equal(limbs, joints, belongs));
        for (size_t i = 0; i < joints.size(); ++i)
            if (limbs[i]) Hang(*limbs[i], joints[i], 0.4f);
    }
    /// A leg on a shoulder flies up to there with its foot, and back.
    void Kick(Ref<Object> target) {
        constexpr float seconds = 0.2f;
        for (auto& joint : joints) {
            const Ref<Object> leg = joint.isShoulder && joint.limb != held ? joint.limb : nullptr;
            if (!leg || IsArm(*leg)) continue;
            TurnTo(*leg, 180, seconds);
            MoveTo(*leg, target->Position() - Vector2{0, joint.reach}, seconds).OnDone(this, [this, leg, &joint] {
                if (joint.limb == leg && held != leg) Hang(*leg, joint, seconds);
            });
            return;
        }
    }
    /// The last one found may still be in the hand.
    void SortOut() {
        held = nullptr;
        for (auto& joint : joints) Hang(*joint.own, joint, 0.3f);
    }

    FIELDS(LooseLimbs, hint, hintIf, joints, hands, kicks, outOfReach, FoundActions, TouchedActions, RightActions,
           WrongActions)
    OPERATIONS(LooseLimbs, Join, Kick, MixUp, SortOut)

  protected:
    void Pressed(Vector2 place) override {
        constexpr float halfLength = 0.5f, halfWidth = 0.3f;
        pressedAt = place;
        Joint* touched = nullptr;
        float nearest = halfWidth;
        for (auto& joint : joints) {
            if (!joint.limb) continue;
            const Vector2 away = place - joint.limb->Position();
            const float distance = std::abs(away.x) + std::max(0.0f, std::abs(away.y) - halfLength);
            if (distance >= nearest) continue;
            nearest = distance;
            touched = &joint;
        }
        if (touched) Take(touched->limb, touched);
    }
    void Held(Vector2 place) override {
        if (held && IsDragged(place)) held->SetPosition(place + grip);
    }
    void Released(Vector2 place, bool isCancelled) override {
        releasedAt = place;
        const Ref<Object> limb = std::exchange(held, nullptr);
        if (!limb) return;
        Joint* to = isCancelled         ? nullptr
                    : IsDragged(place)  ? JointAt(place)
                    : from && !isFlying ? &Across(*from)
                                        : nullptr;
        if (!from) return Settle(*limb, to);
        if (!isCancelled && !to && outOfReach && outOfReach->Get<Collider>()->Contains(place)) {
            if (!IsArm(*limb) && !from->isShoulder) to = &Across(*from);
            After("Reach", 0.3f, [this] {
                if (outOfReach->object->IsShown() && outOfReach->Get<Collider>()->IsOn()) outOfReach->TapOn();
            });
        }
        if (!to || to == from) {
            Hang(*limb, *from, 0.15f);
            if (!isCancelled) DoAll(*this, TouchedActions);
            return;
        }
        from->limb = std::exchange(to->limb, nullptr);
        if (from->limb) Hang(*from->limb, *from, 0.4f);
        Choose(*limb, *to);
    }

  private:
    bool IsDragged(Vector2 place) const {
        constexpr float tapRange = 0.25f;
        return Distance(place, pressedAt) > tapRange;
    }
    void Take(Ref<Object> limb, Joint* joint) {
        held = limb;
        from = joint;
        isFlying = IsTravelling(*limb);
        StopTweens(*limb);
        grip = limb->Position() - pressedAt;
    }
    /// The first joint for a limb that was found: the chosen one, whose limb makes room, or a free one.
    void Settle(Object& limb, Joint* chosen) {
        DoAll(*this, FoundActions);
        if (chosen) {
            const Ref<Object> other = std::exchange(chosen->limb, &limb);
            if (other) Hang(*other, FreeJoint(chosen->isShoulder), 0.4f);
            return Choose(limb, *chosen);
        }
        auto& joint = FreeJoint(IsArm(limb) == isTaught);
        Hang(limb, joint, 0.6f);
        if (joint.isShoulder != IsArm(limb)) DoAll(*this, WrongActions);
    }
    void Choose(Object& limb, Joint& joint) {
        Hang(limb, joint, 0.2f);
        const bool isRight = joint.isShoulder == IsArm(limb);
        isTaught |= isRight;
        DoAll(*this, isRight ? RightActions : WrongActions);
    }
    void Hang(Object& limb, Joint& joint, float seconds) {
        constexpr float legAtShoulder = 35;  // it sticks out
        joint.limb = &limb;
        const float side = joint.place->LocalPosition().x < 0 ? -1.0f : 1.0f;
        const float angle = joint.isShoulder && !IsArm(limb) ? side * legAtShoulder : 0;
        const Vector2 down{std::sin(Radians(angle)), -std::cos(Radians(angle))};
        MoveTo(limb, joint.place->Position() + down * OwnJoint(limb).reach, seconds);
        TurnTo(limb, angle, seconds);
        auto hasArm = [&](auto& each) { return each.isShoulder && each.limb && IsArm(*each.limb); };
        auto hasLeg = [&](auto& each) { return each.isShoulder && each.limb && !IsArm(*each.limb); };
        hands->SetShown(std::ranges::count_if(joints, hasArm) == 2);
        kicks->SetShown(std::ranges::any_of(joints, hasLeg));
        if (hands->IsShown() && std::ranges::all_of(joints, [](auto& each) { return bool(each.limb); })) PassHint();
    }

    Joint& OwnJoint(const Object& limb) {
        return *std::ranges::find_if(joints, [&](auto& joint) { return joint.own.Get() == &limb; });
    }
    bool IsArm(const Object& limb) { return OwnJoint(limb).isShoulder; }
    /// There are as many joints as limbs. At the wanted end of the body, if there is one.
    Joint& FreeJoint(bool isShoulder) {
        auto isFree = [](auto& joint) { return !joint.limb; };
        auto isWanted = [&](auto& joint) { return !joint.limb && joint.isShoulder == isShoulder; };
        const auto wanted = std::ranges::find_if(joints, isWanted);
        return wanted != joints.end() ? *wanted : *std::ranges::find_if(joints, isFree);
    }
    /// On the same side, at the other end of the body.
    Joint& Across(const Joint& joint) {
        return *std::ranges::find_if(joints, [&](auto& other) {
            return other.isShoulder != joint.isShoulder &&
                   (other.place->LocalPosition().x < 0) == (joint.place->LocalPosition().x < 0);
        });
    }
    Joint* JointAt(Vector2 place) {
        constexpr float catchRange = 0.9f;
        auto distance = [&](Joint& joint) {
            return Distance(joint.place->Position() - Vector2{0, joint.reach}, place);
        };
        auto& nearest = *std::ranges::min_element(joints, {}, distance);
        return distance(nearest) < catchRange ? &nearest : nullptr;
    }

    bool isTaught = false, isFlying = false;  // flying: when it was touched, which may be the tap that found it
    Ref<Object> held;
    Joint* from = nullptr;  // nothing: it has only just been found
    Vector2 pressedAt, releasedAt, grip;
};
COMPONENT(LooseLimbs, PointerReader)

}  // namespace
