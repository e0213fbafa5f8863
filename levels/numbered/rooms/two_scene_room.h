// Rooms in two scenes. A tap shows an object's next look and a drag moves it; it is done when it has the right look in
// the right place. When the first scene is done, the view slides on to the second.
//
//     - object: Wheel
//       picture: doughnut
//       components:
//         - TapDragHandler:
//             sprites: [doughnut, life-ring, tyre]
//             idComplete: 2
//             posTarget: Axle
//             function: [AddPoint, CheckCompleteState1]
#pragma once

#include "core/items/pressable.h"
#include "core/touch/hint_source.h"
#include "engine/animation/tween.h"
#include "engine/graphics/picture.h"
#include "levels/numbered/rooms/home_decor.h"

/// Reads the finger beside the dispatcher, so overlapping objects all react to one touch.
class TapDragHandler : public PointerReader {
  public:
    std::vector<std::shared_ptr<Art>> sprites;  // its looks; it starts with the first. Figures have only one
    int idComplete = 0;                         // the right look
    Ref<Object> posTarget;
    float disComplete = 1;        // this near to posTarget is in place
    float dragThreshold = 0.15f;  // a finger that moves no further taps
    float followSpeed = 10;
    float holdsLook = 0;  // seconds in which one tap too many does not lose the right look
    Sound::Clip tap, collect;
    Item::StepList function;                  // when it is done
    std::vector<Item::StepList> lookActions;  // by look: a tap has shown it, and the object is not done
    std::vector<Item::StepList>
        trialActions;              // by look: dragged to its place with a wrong one, it stays until they are over
    Ref<Object> spoiler;           // does not let it stay in its place, as long as it is shown
    Item::StepList spoiltActions;  // before it goes back
    Ref<Object> remedy;            // a tap on it hides the spoiler: a hint only shows the way
    Ref<Object> carrier;           // it rests there, wherever that goes
    Ref<Object> busyWith;          // cannot be taken as long as this is shown
    Item::StepList missActions;    // dragged anywhere else
    std::vector<Ref<Object>> otherPlaces;  // it stays there until these are over
    Item::StepList slipActions;            // it has lost its right look in its place
    TextKey helpText;                      // tells what a hint has done, or which way it shows

    bool givesWay = false;  // to others under the same finger, unless it lies over them

    bool isStart = false;  // in play
    bool isComplete = false;
    std::vector<TapDragHandler*> neighbours;

    void Initialize();
    void Update() override;
    /// The hint: completes it at once.
    void PlayTut();
    /// It has its right look, and is not yet in its place.
    bool IsReady() const { return isStart && !isComplete && id == idComplete; }
    bool NeedsRemedy() const { return remedy && IsSpoilt(); }
    /// What brings it nearer to completion, if anything does now.
    HandMove NextMove() const;
    /// Out of its place again.
    void Leave();
    /// Stays in its place, but with the look before the right one. The next tap completes it again.
    void Slip();
    /// It is kept there from now on, or where it began.
    void KeepAt(Vector2 place) { currentTargetPos = restingPlace = place; }
    void KeepAtHome() { KeepAt(home); }
    /// Where it rests is moving.
    void RestAt(Vector2 place) {
        if (currentTargetPos == restingPlace) currentTargetPos = place;
        restingPlace = place;
    }
    void StayWith(Ref<Object> other) { carrier = other; }
    /// As a finger does.
    void Tap();
    void SwitchSprite(int index);
    bool IsTouchingSprite(Vector2 place) const { return sr && sr->Bounds().Contains(place); }

    bool Contains(Vector2 place) const override;
    bool IsUsable() const override {
        return isStart && !isComplete && !(busyWith && busyWith->IsActive()) && PointerReader::IsUsable();
    }

    void Validate(const Data& fields) const;
    FIELDS(TapDragHandler, sprites, idComplete, posTarget, disComplete, dragThreshold, followSpeed, tap, collect,
           function, lookActions, trialActions, spoiler, spoiltActions, remedy, carrier, busyWith, missActions,
           otherPlaces, slipActions, helpText, givesWay)
    REQUIRED(TapDragHandler, posTarget)
    OPERATIONS(TapDragHandler, Leave, Slip, StayWith, Tap, PlayTut)

  protected:
    void Pressed(Vector2 place) override;
    void Held(Vector2 place) override;
    void Released(Vector2 place, bool isCancelled) override;

  private:
    bool IsSpoilt() const { return id == idComplete && spoiler && spoiler->IsActive(); }
    int Looks() const { return std::max(1, int(sprites.size())); }
    void NoteTurns(Vector2 place);
    void ShowNextLook();
    void LetGo(Vector2 place);
    void Complete();
    /// It stays there for these steps.
    Task TryOut(std::reference_wrapper<Item::StepList> steps, Vector2 place);

    Ref<Renderer> sr;
    int originalSortingOrder = 0;
    int id = 0;  // the look on show
    bool isDragging = false;
    int turns = 0;  // of a finger that goes to and fro
    double readySince = 0;
    Vector2 home, restingPlace, touchStartPos, turnedAt, farthest, currentTargetPos;  // in the world
};

/// Base of those rooms. They hide the progress bar; a subclass stages the change of scene and the end.
class TwoSceneRoom : public DecorRoom {
  public:
    Ref<Object> subwayPos;  // carries both scenes, side by side
    std::vector<Ref<TapDragHandler>> tapDragHandlerScene1, tapDragHandlerScene2;
    std::vector<Ref<TapDragHandler>> extrasScene1, extrasScene2;  // can be moved, too, but need not
    float holdsLook = 0;                                          // of all of them
    bool showsLastStep = false;                                   // a hint does not win, but shows how to
    Item::StepList scene1DoneActions;                             // the first scene is done
    Item::StepList slideActions;                                  // the view starts to slide
    Item::StepList scene2Actions;                                 // the second scene can be played

    TwoSceneRoom() {
        secondsAfterWin = 1;
        lastStepWins = false;  // the scenes do
    }

    void Initialize() override;
    void Begin() override;
    void Update() override;
    /// The hint: completes the next object.
    bool ShowTut() override;
    std::string HelpInScene() const override;

    void CheckCompleteState1();
    void CheckCompleteState2();

    FIELDS(TwoSceneRoom, subwayPos, tapDragHandlerScene1, tapDragHandlerScene2, extrasScene1, extrasScene2, holdsLook,
           showsLastStep, scene1DoneActions, slideActions, scene2Actions)
    REQUIRED(TwoSceneRoom, subwayPos)
    OPERATIONS(TwoSceneRoom, CheckCompleteState1, CheckCompleteState2)

  protected:
    const std::vector<Ref<TapDragHandler>>& OpenScene() const {
        return idScene == 0 ? tapDragHandlerScene1 : tapDragHandlerScene2;
    }
    /// Unseen, and unheard.
    void CompleteStep(int) override {
        ++currentPoint;
        ResetHintRecommendation();
    }
    /// Stages the change of scene around a call of SlideToScene2.
    virtual Task SwitchScene2() { return SlideToScene2(); }
    /// Freezes the first scene, slides for a second, and starts the second scene.
    Task SlideToScene2();

  private:
    /// What a hint is about, or nullptr.
    TapDragHandler* Next() const;
    Task LeaveScene1();

    int idScene = 0;                // 1 from the switch on
    Ref<TapDragHandler> explained;  // by the hand, until it is done
    HintHand hand;
};
