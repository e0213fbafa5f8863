// Level/Level67: The new colleague: a clerk passes his duck off as staff, and hides her whenever the manager looks in.
#include "core/acting/processor.h"
#include "core/audio/audio_ctrl.h"
#include "core/characters/speaker.h"
#include "core/level/own_level.h"
#include "core/level/staged_level.h"
#include "core/scenery/scene_motions.h"
#include "engine/animation/tween.h"

class Level_67 : public StagedLevel {
  public:
    Ref<BubblesCtrl> bubblesCtrl;
    ContentBubble contentBubble;  // the clerk's winning line
    Sound::Clip boyWinSound;

    Level_67() {
        listAtWin = ListAtEnd::Awaited;
        pointsFly = true;
    }

    FIELDS(Level_67, bubblesCtrl, contentBubble, boyWinSound)
    REQUIRED(Level_67, bubblesCtrl)

  protected:
    void OnWon() override;
};

void Level_67::OnWon() { Speaker::Of(*bubblesCtrl->object).Say({contentBubble.MultiLangKey, 0, boyWinSound}); }

COMPONENT(Level_67, StagedLevel)

/// Patrols until something has been done, walks to the door, knocks three times and looks in. If `checkingObject` is
/// shown then, the RootProcessor beside this component runs. The round stands still while the level is paused or
/// ending.
class OfficeGirlController : public Component {
  public:
    Ref<MovingObjectTimer> officeGirlPatrolling, officeGirlMoveToDoor;
    Ref<Renderer> officeGirlRenderer;  // she stands at the closed door
    Ref<Renderer> closedDoor, openedDoor;
    Ref<Object> officeGirl;  // she looks in
    Ref<Object> checkingObject;
    Sound::Clip knockDoorSoundEffect, openDoorSoundEffect, policeSirenSoundEffect;
    int patrolLengths = 3;  // walked before each approach
    float checkingSeconds = 2.5f;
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
    /// Counts only the time in which the level is being played.
    Task PlayedSeconds(float seconds);
    void Run(Item::StepList& steps) { Item::ActionForStepManager::DoAll(*this, steps); }
    static void Play(Sound::Clip sound) { AudioCtrl::Instance().PlayOneShot(sound, 0.5f); }

    LevelOf<Level_67> level67{this};
    bool isArmed = true, isCheckingRoom = false;
    int lengthsWalked = 0;
};

void OfficeGirlController::Start() {
    officeGirlPatrolling->OnChangeDirection.Add(this, [this] { TurnRound(); });
    officeGirlMoveToDoor->OnChangeDirection.Add(this, [this] {
        if (std::exchange(isArmed, false)) TryOpenDoor();
    });
}

void OfficeGirlController::Update() {
    const bool isPlaying = OwnLevel::IsPlaying(*object);
    officeGirlPatrolling->SetEnabled(isPlaying);
    officeGirlMoveToDoor->SetEnabled(isPlaying);
    if (!isPlaying || !isCheckingRoom || !checkingObject->IsShown()) return;
    isCheckingRoom = false;
    if (auto caught = Get<Processable::RootProcessor>()) caught->Do();
}

void OfficeGirlController::TurnRound() {
    ++lengthsWalked;
    officeGirlPatrolling->object->SetLocalAngles({0, lengthsWalked % 2 ? 180.f : 0.f, 0});
    if (lengthsWalked >= patrolLengths && level67->currentPoint > 0) ConsiderEnteringTheRoom();
}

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
    co_await PlayedSeconds(checkingSeconds);
    if (isCheckingRoom) CloseDoor();
}

void OfficeGirlController::CloseDoor() {
    SetDoorOpen(false);
    closedDoor->object->SetLocalScale({1, 1});
    officeGirlMoveToDoor->Restart(true);
    officeGirlMoveToDoor->object->SetLocalAngles({0, 180, 0});
    officeGirlPatrolling->object->Show();
    Run(CloseActions);
}

void OfficeGirlController::Refresh() {
    isArmed = true;
    lengthsWalked = 0;
    officeGirlPatrolling->object->Show();
    officeGirlPatrolling->object->SetLocalAngles({});
    officeGirlPatrolling->Restart(false);
    officeGirlMoveToDoor->object->Hide();
}

void OfficeGirlController::SetDoorOpen(bool isOpen) {
    isCheckingRoom = isOpen;
    officeGirl->SetShown(isOpen);
    openedDoor->object->SetShown(isOpen);
    closedDoor->object->SetShown(!isOpen);
    Play(openDoorSoundEffect);
}

Task OfficeGirlController::PlayedSeconds(float seconds) {
    while (seconds > 0) {
        co_await NextFrame();
        if (OwnLevel::IsPlaying(*object)) seconds -= gameTime.delta;
    }
}

COMPONENT(OfficeGirlController, Component)
