// Acts that switch something over at once.
#include "core/acts/object_act.h"
#include "engine/animation/animator.h"
#include "engine/animation/figure_names.h"
#include "engine/animation/skeleton.h"
#include "engine/physics/collider.h"
#include "engine/scene/own.h"

namespace Acting {
namespace {

// Base of acts done in one call. Play is final and returns an empty Task, so a subclass supplies
// Switch alone and cannot wait or be cancelled halfway.
class SwitchAct : public Act {
  public:
    Task Play(IsCancelled) final {
        Switch();
        return {};
    }

  protected:
    virtual void Switch() = 0;
};

// Goes through Acting's Show, so that a Vanishing on the object is also marked as called back.
class ShowObject : public SwitchAct {
  public:
    Ref<Object> obj;
    FIELDS(ShowObject, obj)

  protected:
    void Switch() override {
        if (obj) Show(*obj);
    }
};

class HideObject : public SwitchAct {
  public:
    Ref<Object> obj;
    FIELDS(HideObject, obj)

  protected:
    void Switch() override { SetShown(obj, false); }
};

class EnableCollider : public SwitchAct {
  public:
    Ref<Collider> collider;
    FIELDS(EnableCollider, collider)

  protected:
    void Switch() override {
        if (collider) collider->On();
    }
};

class DisableCollider : public SwitchAct {
  public:
    Ref<Collider> collider;
    FIELDS(DisableCollider, collider)

  protected:
    void Switch() override {
        if (collider) collider->Off();
    }
};

/// A state of an Animator.
class PlayAnimator : public SwitchAct {
  public:
    static constexpr size_t required = 2;
    Ref<Animator> animator;
    std::string animNameAnimator;

    // Checks the state name without playing it, and passes on the place in the data. With no
    // animator there is nothing to check against.
    void CheckNames(const Data& where) const override {
        if (animator) animator->ValidateState(animNameAnimator, where);
    }
    FIELDS(PlayAnimator, animator, animNameAnimator)

  protected:
    void Switch() override {
        if (animator) animator->Play(animNameAnimator);
    }
};

// Characters

class SpineAct : public SwitchAct {
  public:
    static constexpr size_t required = 2;
    Ref<Skeleton> skeletonAnimation;

  protected:
    // Joins the figure to the place in the data, so each subclass checks its own names with one
    // call.
    FigureNames NamesFor(const Data& where) const { return {skeletonAnimation.Get(), where}; }
    // Final, so the test for a skeleton stands in one place: Change runs only with a body and need
    // not test again.
    void Switch() final {
        if (skeletonAnimation) Change(skeletonAnimation->Body());
    }
    virtual void Change(Puppet& body) = 0;
};

class ChangeSpineAnimation : public SpineAct {
  public:
    std::string animName;
    // Loops by default; an animation that is to run once needs false.
    bool isLoop = true;

    void CheckNames(const Data& where) const override { NamesFor(where).CheckAnimation(animName); }
    FIELDS(ChangeSpineAnimation, skeletonAnimation, animName, isLoop)

  protected:
    void Change(Puppet& body) override { body.Play(animName, isLoop, 0, 0.1f); }
};

// Shows or hides a slot by its alpha alone, 1 or 0. It does not choose what the slot carries;
// ChangeSpineAttachment does that.
class ChangeSpineSlotStatus : public SpineAct {
  public:
    std::string slotName;
    bool activeSlot = true;

    void CheckNames(const Data& where) const override { NamesFor(where).CheckSlot(slotName); }
    FIELDS(ChangeSpineSlotStatus, skeletonAnimation, slotName, activeSlot)

  protected:
    void Change(Puppet& body) override { body.SetSlotAlpha(slotName, activeSlot ? 1 : 0); }
};

class ChangeSpineAttachment : public SpineAct {
  public:
    std::string slotName, attachmentName;

    // Slot and attachment are checked as a pair, because an attachment name has meaning only
    // within its slot.
    void CheckNames(const Data& where) const override { NamesFor(where).CheckAttachment(slotName, attachmentName); }
    FIELDS(ChangeSpineAttachment, skeletonAnimation, slotName, attachmentName)

  protected:
    void Change(Puppet& body) override { body.SetAttachment(slotName, attachmentName); }
};

class ChangeSpineSkin : public SpineAct {
  public:
    std::string skinName;

    void CheckNames(const Data& where) const override { NamesFor(where).CheckSkin(skinName); }
    FIELDS(ChangeSpineSkin, skeletonAnimation, skinName)

  protected:
    void Change(Puppet& body) override { body.ChangeSkin(skinName); }
};

// Only concrete acts are listed: SwitchAct and SpineAct have pure virtual methods and cannot be
// created.
ACT(ShowObject)
ACT(HideObject)
ACT(EnableCollider)
ACT(DisableCollider)
ACT(PlayAnimator)
ACT(ChangeSpineAnimation)
ACT(ChangeSpineSlotStatus)
ACT(ChangeSpineAttachment)
ACT(ChangeSpineSkin)

}  // namespace
}  // namespace Acting
