// Somebody who patrols, walks to the door, knocks three times and looks in, as in Level/Level67. If `checkingObject` is
// shown then, the RootProcessor beside this component runs. The round stands still while the level is paused or ending.
#include "core/acting/processor.h"
#include "core/audio/audio_ctrl.h"
#include "core/level/own_level.h"
#include "core/level/staged_level.h"
#include "core/scenery/scene_motions.h"
#include "engine/animation/tween.h"

// Two movers take turns: the patrol's turns lead to ConsiderEnteringTheRoom, and the door mover's
// change of direction leads to TryOpenDoor and then OpenDoor. While the door is open, Update
// watches checkingObject. CloseDoor brings the patrol back, but only Refresh arms another visit.
class OfficeGirlController : public Component {
  public:
    Ref<MovingObjectTimer> officeGirlPatrolling, officeGirlMoveToDoor;
    Ref<Renderer> officeGirlRenderer;  // she stands at the closed door
    Ref<Renderer> closedDoor, openedDoor;
    Ref<Object> officeGirl;  // she looks in
    Ref<Object> checkingObject;
    Sound::Clip knockDoorSoundEffect, openDoorSoundEffect, policeSirenSoundEffect;
    int patrolLengths = 0;  // walked before each approach, once a step is done; 0: she comes only when she is called
    float checkingSeconds = 0;  // that she looks in; 0: until CloseDoor
    Item::StepList ApproachActions, KnockActions, OpenActions, CloseActions;

    void Start() override;
    void Update() override;

    void ConsiderEnteringTheRoom();
    void CloseDoor();
    /// Starts the patrol anew, and arms the next approach.
    void Refresh();

    FIELDS(OfficeGirlController, officeGirlPatrolling, officeGirlMoveToDoor, officeGirlRenderer, closedDoor, openedDoor,
           officeGirl, checkingObject, knockDoorSoundEffect, openDoorSoundEffect, policeSirenSoundEffect, patrolLengths,
           checkingSeconds, ApproachActions, KnockActions, OpenActions, CloseActions)
    REQUIRED(OfficeGirlController, officeGirlPatrolling, officeGirlMoveToDoor, officeGirlRenderer, closedDoor,
             openedDoor, officeGirl, checkingObject)
    OPERATIONS(OfficeGirlController, ConsiderEnteringTheRoom, CloseDoor, Refresh)

  private:
    void TurnRound();
    Task TryOpenDoor();
    Task OpenDoor();
    void SetDoorOpen(bool isOpen);
    /// Begins anew after a pause, so that nobody who has read a hint comes too late.
    Task PlayedSeconds(float seconds);
    void Run(Item::StepList& steps) { Item::ActionForStepManager::DoAll(*this, steps); }
    static void Play(Sound::Clip sound) { AudioCtrl::Instance().PlayOneShot(sound, 0.5f); }

    // isArmed lets one arrival at the door start the knocking. isCheckingRoom is true from the
    // opening of the door until it closes or checkingObject has been seen.
    bool isArmed = true, isCheckingRoom = false;
    int lengthsWalked = 0;
};

void OfficeGirlController::Start() {
    officeGirlPatrolling->OnChangeDirection.Add(this, [this] { TurnRound(); });
    officeGirlMoveToDoor->OnChangeDirection.Add(this, [this] {
        // The mover may change direction again later; the exchange lets only the first change
        // since arming open the door.
        if (std::exchange(isArmed, false)) TryOpenDoor();
    });
}

void OfficeGirlController::Update() {
    const bool isPlaying = OwnLevel::IsPlaying(*object);
    officeGirlPatrolling->SetEnabled(isPlaying);
    officeGirlMoveToDoor->SetEnabled(isPlaying);
    if (!isPlaying || !isCheckingRoom || !checkingObject->IsShown()) return;
    // Cleared before the processor runs, so one look catches once. It also keeps OpenDoor from
    // closing the door when its wait is over: after a catch, the door stays open until CloseDoor
    // is called.
    isCheckingRoom = false;
    if (auto caught = Get<Processable::RootProcessor>()) caught->Do();
}

void OfficeGirlController::TurnRound() {
    ++lengthsWalked;
    // An odd count faces the other way: 180 degrees after the first turn, 0 after the second.
    officeGirlPatrolling->object->SetLocalAngles({0, lengthsWalked % 2 ? 180.f : 0.f, 0});
    auto level = object->GetAbove<StagedLevel>();
    // With patrolLengths 2 she may leave at the second turn. If no step is done by then, each
    // later turn asks again, as the count goes on. Without a StagedLevel above, no step is needed.
    const bool isSuspicious = patrolLengths > 0 && lengthsWalked >= patrolLengths;
    if (isSuspicious && (!level || level->currentPoint > 0)) ConsiderEnteringTheRoom();
}

// Swaps the patrolling figure for the one that walks to the door. When called directly it skips
// the tests in TurnRound, but the door still opens only if isArmed is set.
void OfficeGirlController::ConsiderEnteringTheRoom() {
    officeGirlPatrolling->object->Hide();
    officeGirlMoveToDoor->object->Show();
    officeGirlMoveToDoor->object->SetLocalAngles({});
    officeGirlMoveToDoor->Restart(false);
    Run(ApproachActions);
}

Task OfficeGirlController::TryOpenDoor() {
    constexpr int knocks = 3;
    constexpr float knockSeconds = 0.5f, secondsToOpen = 1.6f, knockScale = 1.05f;
    officeGirlMoveToDoor->object->Hide();
    officeGirlRenderer->object->Show();
    Run(KnockActions);
    // Three loops of 0.5 s take 1.5 s, so the knocking ends just before the door opens at 1.6 s.
    ScaleTo(*closedDoor->object, {knockScale, knockScale}, knockSeconds).Loops(knocks).OnLoop(this, [this] {
        Play(knockDoorSoundEffect);
    });
    co_await PlayedSeconds(secondsToOpen);
    OpenDoor();
}

Task OfficeGirlController::OpenDoor() {
    officeGirlRenderer->object->Hide();
    SetDoorOpen(true);
    Play(policeSirenSoundEffect);
    Run(OpenActions);
    // With no time set she goes on looking in, and something else has to call CloseDoor.
    if (checkingSeconds <= 0) co_return;
    co_await PlayedSeconds(checkingSeconds);
    // The door may have been closed during the wait, or she may have seen checkingObject; then
    // there is nothing left to close here.
    if (isCheckingRoom) CloseDoor();
}

void OfficeGirlController::CloseDoor() {
    SetDoorOpen(false);
    // Undoes whatever scale the knocking has left on the door.
    closedDoor->object->SetLocalScale({1, 1});
    officeGirlMoveToDoor->Restart(true);
    officeGirlMoveToDoor->object->SetLocalAngles({0, 180, 0});
    officeGirlPatrolling->object->Show();
    Run(CloseActions);
}

void OfficeGirlController::Refresh() {
    isArmed = true;
    // Goes with the angles reset below: an even count means the unturned figure, so TurnRound
    // stays in step with the walk.
    lengthsWalked = 0;
    officeGirlPatrolling->object->Show();
    officeGirlPatrolling->object->SetLocalAngles({});
    officeGirlPatrolling->Restart(false);
    officeGirlMoveToDoor->object->Hide();
}

// Changes the flag together with the three things on show, so that Update checks the room only
// while the door is seen open. The same sound serves both ways.
void OfficeGirlController::SetDoorOpen(bool isOpen) {
    isCheckingRoom = isOpen;
    officeGirl->SetShown(isOpen);
    openedDoor->object->SetShown(isOpen);
    closedDoor->object->SetShown(!isOpen);
    Play(openDoorSoundEffect);
}

Task OfficeGirlController::PlayedSeconds(float seconds) {
    for (float left = seconds; left > 0;) {
        co_await NextFrame();
        // Any frame that is not played puts the full time back: a wait of 1.6 s paused with 0.4 s
        // left starts again at 1.6 s. Zero seconds end at once, without waiting for a frame.
        left = OwnLevel::IsPlaying(*object) ? left - gameTime.delta : seconds;
    }
}

COMPONENT(OfficeGirlController, Component)
