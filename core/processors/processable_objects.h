// Interactable objects whose reactions are processor trees.
//
//     - object: Key
//       picture: key
//       collider: {}
//       components: [ProcessableDraggableObject: {Key: 3, rootProcessor: [PlaySharedSoundProcessor: pop]}]
//     - object: Lock
//       collider: {}
//       components:
//         - ProcessableDroppableObject:
//             successProcessors: {Key: 3, doProcessors: [HideGameObjectProcessor: Gate, SaveCheckpointProcessor]}
#pragma once

#include "core/audio/sound_source.h"
#include "core/processors/control_processors.h"
#include "core/touch/interactable.h"
#include "engine/base/event.h"

namespace Processable {

class ProcessableTapInteractObject : public BaseTappableObject {
  public:
    Ref<RootProcessor> rootProcessor;

    void TapOn() override;

    FIELDS(ProcessableTapInteractObject, rootProcessor)
};

/// Only the distance along its direction counts.
class ProcessableSwipeObject : public BaseSwipeableObject {
  public:
    Ref<RootProcessor> rootProcessor;

    ProcessableSwipeObject() { MinimumSwipeDistance = 2; }
    bool IsCorrectSwipe() const override;
    void SuccessSwipe() override;

    FIELDS(ProcessableSwipeObject, rootProcessor)
};

/// Its tree runs when it is picked up, and is undone when it is put back.
class ProcessableDraggableObject : public BaseDraggableObject {
  public:
    int Key = 0;
    Ref<RootProcessor> rootProcessor;
    Ref<Object> moveObject;  // a child that follows the finger; without one the thing itself does

    void Awake() override;
    void BeginDrag() override;
    void ResetDrag() override;

    FIELDS(ProcessableDraggableObject, Key, rootProcessor, moveObject)
};

/// Runs the first result for the dropped item's key; failures are tested first.
class ProcessableDroppableObject : public BaseDroppableObject {
  public:
    std::vector<Ref<SuccessProcessor>> successProcessors;
    std::vector<Ref<FailProcessor>> failProcessors;

    bool Accepts(const BaseDraggableObject& dropped) const override;
    bool DropIn(BaseDraggableObject& dropped) override;
    /// Whether the first result for this key is still unused.
    bool CheckKey(int key) const;

    FIELDS(ProcessableDroppableObject, successProcessors, failProcessors)

  protected:
    virtual SuccessProcessor* CheckSuccess(int key);
    virtual void ProcessSuccess(SuccessProcessor& result) { result.Do(); }
    /// nullptr past the end.
    SuccessProcessor* SuccessAt(int index) const;
};

}  // namespace Processable

/// Runs its successes in order, and shows each at the finger's position.
class ProcessableDroppableLv_2 : public Processable::ProcessableDroppableObject {
  protected:
    Processable::SuccessProcessor* CheckSuccess(int key) override;
    void ProcessSuccess(Processable::SuccessProcessor& result) override;

  private:
    int index = -1;
};

/// Paper fills the first three places, other rubbish those after them.
class ProcessableDroppableTrashLv_2 : public Processable::ProcessableDroppableObject {
  protected:
    Processable::SuccessProcessor* CheckSuccess(int key) override;

  private:
    int indexPaper = -1, indexBin = 2;
};

/// Any matching drop runs the next success in the list.
class ProcessableDroppableSpecial : public Processable::ProcessableDroppableObject {
  protected:
    Processable::SuccessProcessor* CheckSuccess(int key) override;
    void ProcessSuccess(Processable::SuccessProcessor& result) override;

  private:
    int index = 0;
};

/// Is rubbed with the finger, or with a thing whose key fits, until it is done.
class ProcessableRubbableObject : public BaseInteractableObject {
  public:
    bool resetOnLoseFocus = false;  // progress restarts with every stroke
    bool HasIdToFill = false;       // needs the thing with the key `Id`, which is used up
    int Id = 0;
    float requiredRubDistance = 100;  // pixels of a view 960 high; long strokes count more than short ones
    std::vector<Ref<Processable::ProgressProcessor>> progressProcessors;
    Ref<Processable::RootProcessor> completeProcessor;
    Ref<Object> fxGameObject;  // shown while it is rubbed
    Event<> OnStart, OnStop, OnComplete;

    bool IsBeingRub = false, IsDone = false;
    float progress = 0;

    void Awake() override;
    bool CheckKey(int key) const { return key == Id; }
    void SetDraggedObject(Processable::ProcessableDraggableObject& tool);
    void SetLastPosition(Vector2 screen) { lastPosition = screen; }
    void BeginRub();
    void OnRub(Vector2 screen);
    void EndRub();

    FIELDS(ProcessableRubbableObject, resetOnLoseFocus, HasIdToFill, Id, requiredRubDistance, progressProcessors,
           completeProcessor, fxGameObject)

  private:
    void SetProgress(float part);

    Vector2 lastPosition;
    float sqrRubDistance = 0;
    Ref<Processable::ProcessableDraggableObject> processableDraggableObject;
};

/// Plays while the rubbable on its object is rubbed.
class CustomizedLoopSoundProcessor : public Component {
  public:
    Ref<SoundSource> audioSource;

    void Play();
    void Stop();

    FIELDS(CustomizedLoopSoundProcessor, audioSource)
    OPERATIONS(CustomizedLoopSoundProcessor, Play, Stop)
};
