// Step lists: sequences of actions, authored in data.
//
//     DragDoneActions:
//       - PlayNormalSound: splash
//       - ShowObject: Ripples
//       - Delay: 0.4
//       - ChangeSpineAnimation: {skeletonAnimation: Girl, animName: cheer}
//       - Fly: [Cup, Shelf]              # an act: see core/acting/act.h
//       - AddPoint: 2                    # anything else is a call: of the level itself,
//       - Door.Open                      # or of a named object
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/acting/act.h"
#include "core/level/level_handles.h"
#include "engine/animation/animator.h"
#include "engine/animation/skeleton.h"
#include "engine/graphics/art.h"
#include "engine/graphics/picture.h"
#include "engine/physics/collider.h"
#include "engine/platform/sound.h"
#include "engine/scene/description.h"

namespace Item {

/// One act in a step; a copied tree gets its own.
struct ActSlot {
    std::shared_ptr<Acting::Act> act;
    const Acting::ActKind* kind = nullptr;

    /// `Fly: [Cup, Shelf]`, or the bare name of an act that needs no values.
    static const Acting::ActKind* KindOf(const Data& step);
    void Read(Reader& reader, const Data& step);
    void CopyFrom(const ActSlot& from, const Copies& copies);
};

class ActionForStep {
  public:
    enum class TypeOfAction : int {
        ShowObject,
        HideObject,
        EnableCollider,
        DisableCollider,
        PlayNormalSound,
        PlayMultilangSound,
        ChangeSpineAnimation,
        ChangeSpineSlotStatus,
        ChangeSpineAttachment,
        ChangeSpineSkin,
        ShowTextMultilang,
        Delay,
        Function,
        Custom,
        ChangeAlphaSprite,
        FillSprite,
        FindItem,
        PlayAnimator,
        Act,
    };
    TypeOfAction type = TypeOfAction::Function;

    Ref<Object> obj;
    Ref<Collider> collider;
    Sound::Clip normalSound;
    float volumn = 1;
    AudioMulti multilangSound;
    Ref<Skeleton> skeletonAnimation;
    std::string animName, skinName, slotName, attachmentName;
    bool isLoop = true;
    bool activeSlot = true;
    TextKey key;
    float duration = 0;
    Calls function;
    Ref<Renderer> spriteRenderer;
    float alphaValue = 0;
    float durationChangeAlpha = 0.5f;
    Ref<Picture> fillSpriteRenderer;
    float speedFill = 0.5f;
    Ref<Object> posTarget;
    std::shared_ptr<Art> iconFind;
    Ref<Animator> animator;
    std::string animNameAnimator;
    ActSlot acted;

    ActionForStep() = default;
    /// A step built in code: runs the call, then waits so many seconds of real time. It runs even in a cancelled list.
    ActionForStep(std::function<void()> _do, float seconds) : type(TypeOfAction::Custom), duration(seconds) {
        function.Add(std::move(_do));
    }

    void Stop() { isCancelled = true; }
    bool IsCancelled() const { return isCancelled; }
    /// The kinds that take no time. Those that wait are played by the list.
    void Do() const;
    /// Whether it only switches something: it neither waits, sounds, tells nor calls.
    bool OnlySwitches() const;

    void Read(Reader& reader, const Data& data);
    void Validate(const Data& fields) const;
    FIELDS(ActionForStep, type, obj, collider, normalSound, volumn, multilangSound, skeletonAnimation, animName, isLoop,
           skinName, activeSlot, slotName, attachmentName, key, duration, function, spriteRenderer, alphaValue,
           durationChangeAlpha, fillSpriteRenderer, speedFill, posTarget, iconFind, animator, animNameAnimator, acted)

  private:
    bool isCancelled = false;  // permanent
};
using StepList = std::vector<ActionForStep>;

namespace ActionForStepManager {
/// Runs the steps in order as a Task of the component: it is cancelled when that is destroyed, not when it is hidden.
/// Steps up to the first wait run inside this call. The list must outlive the component.
Task DoAll(Component& owner, std::reference_wrapper<StepList> list, std::function<void()> callback = {});
/// The same, and every step counts as stopped once `isCancelled` says so.
Task DoUntil(Waiter& owner, std::reference_wrapper<StepList> list, Acting::IsCancelled isCancelled,
             std::function<void()> callback = {});
/// Permanently: the list never plays again.
void StopAll(StepList& list);
}  // namespace ActionForStepManager

}  // namespace Item
