// Level/Level1
#include "levels/narrative/ladder_down/level_ladder_down.h"

#include "core/audio/audio_ctrl.h"
#include "core/level/level_controller.h"
#include "core/level/screen_pieces.h"
#include "core/scenery/object_pool.h"
#include "core/views/gameplay_screen.h"
#include "engine/animation/tween.h"

namespace LadderDown {

void CarCtrl::ActionMoveCar(bool win) {
    carSprite->art = carSprites[win ? 0 : 1];
    Drive(0);
}

// The leg indexes the sound and the place alike: 0 is the arrival, 1 the departure. Validate
// checks that there are two places.
void CarCtrl::Drive(int leg) {
    textSoundCtrl->PlayOneShot(leg);
    MoveTo(*object, posCars[size_t(leg)]->Position(), 1).Ease(Ease::Linear);
}

void CarCtrl::Validate(const Data& fields) const {
    if (carSprites.size() != 2 || posCars.size() != 2) Reader::Problem(fields, "a car has two pictures and two places");
}

}  // namespace LadderDown

// Start

static bool IsIntroDue() { return CutScene_Lv1::startCutScene <= 0; }

void LevelLadderDown::Initialize() {
    constexpr float introSeconds = 39;  // a little more than the story takes
    StagedLevel::Initialize();
    if (messageWin.IsSet()) finalMessageWin = messageWin;
    if (messageLose.IsSet()) finalMessageLose = messageLose;
    AudioCtrl::Instance().StopAll();
    mainCharacter->Initialize(*this);
    // Warms the pool, so that the first cry for help does not have to build a bubble.
    auto pool = MyPool::PoolManager::Pool();
    if (auto bubble = pool ? pool->Spawn("Bubbles", object->Position()) : nullptr) pool->Despawn(*bubble);
    flashObj->Hide();
    SetActiveLevel(!IsIntroDue());
    // With a length of 0.5 the intro is given 19.5 seconds; once the story has been seen it gets
    // 0.
    if (auto intro = Get<LevelIntroHandle>()) intro->SetIntroTime(IsIntroDue() ? introSeconds * cutScene->length : 0);

    AddFloor();
    levelLength = 0;
    // Needs the item lists that AddFloor has just completed. Toxic items are left out, as only
    // right ones score through AddItem.
    for (auto& floor : floors) levelLength += floor->GetItem();
    TriggerUpdateProgress(0, levelLength);
}

void LevelLadderDown::AddFloor() {
    if (floors.empty())
        for (auto floor : object->GetAllBelow<LadderDown::Floor>()) floors.push_back(floor);
    for (auto& floor : floors) floor->AddDragItems();
}

void LevelLadderDown::SetActiveLevel(bool state) {
    inGameObj->SetShown(state);
    cutScene->object->SetShown(!state);
    if (state) mainCharacter->SetCam();
}

void LevelLadderDown::TryToBegin() {
    StagedLevel::TryToBegin();
    if (IsIntroDue()) cutScene->Initialize(*this);
    ropeCtrl->Initialize();
}

void LevelLadderDown::SkipIntro() {
    // The flag is set only while the cut-scene is showing, so a call at another time does not use
    // up the one skip.
    if (!cutScene->object->IsActive() || std::exchange(isSkippingIntro, true)) return;
    cutScene->ActionSkipCutScene();
    // Names the base class because a plain call would come back to this override and stop at the
    // flag.
    After(1.15, [this] { Level::SkipIntro(); });
}

void LevelLadderDown::OnInputOn() {
    if (IsEnding() || floors.empty()) return;
    mainCharacter->die = false;
    mainCharacter->SetCam();
    ShowTutorial();
    AudioCtrl::Instance().PlayMusic(soundBg, 1, true);
    // All floors are set up before the first is activated: Floor::Update reads the level that
    // Initialize stores, and the lower rooms take their opening poses here.
    for (auto& floor : floors) floor->Initialize(*this);
    floors.front()->ActiveFloor();
}

void LevelLadderDown::ShowTutorial() {
    static Setting<int> wasShown{"tut_level1", 0};
    auto screen = GameplayScreen::Current();
    // Leaving before wasShown is written keeps the tutorial for a later start when no hand can be
    // shown now.
    if (wasShown > 0 || !screen || !controller || !controller->ShowsHands()) return;
    wasShown = 1;
    screen->ActiveHandMoveTut(*posStartTut, *posEndTut);
}

// The way down

void LevelLadderDown::AddRope(std::shared_ptr<Art> sprite, float plusY, bool orderBelow) {
    ropeCtrl->AddRope(std::move(sprite), plusY, orderBelow);
    // The rope has to grow first, as nextPos is read from the current piece. MoveDown then works
    // in local coordinates under this new parent.
    mainCharacter->object->SetParent(*ropeCtrl->curRopeItem->nextPos);
    mainCharacter->MoveDown(ropeCtrl->GetPosGirl(), LadderDown::slideSeconds);
}

void LevelLadderDown::NextFloor() {
    // Done before the index moves on, and before the next floor's ActiveFloor, whose loops this
    // would stop too.
    floors[idxFloor]->StopSound();
    ++idxFloor;
    mainCharacter->FollowCam();
    if (idxFloor < floors.size())
        floors[idxFloor]->ActiveFloor();
    else
        EndLevel(false);
}

Hint* LevelLadderDown::GetHint() { return idxFloor < floors.size() ? floors[idxFloor]->GetHint() : nullptr; }

std::vector<Hint*> LevelLadderDown::GetHints() {
    std::vector<Hint*> hints;
    for (auto& floor : floors)
        for (auto hint : floor->GetHints()) hints.push_back(hint);
    return hints;
}

// End

void LevelLadderDown::EndLevel(bool die) {
    Settle(die ? LevelEnding::LostByAct : LevelEnding::Won);
    // Taken from the level's result and not from the argument, so that the character's fate
    // matches it when StartSequence calls EndLevel again.
    mainCharacter->die = IsLost();
}

void LevelLadderDown::TryToFinish() {
    if (loseActions.empty() && timeoutActions.empty()) return StagedLevel::TryToFinish();
    SetFinalMessage(finalMessageLose);
    Lose();
}

bool LevelLadderDown::StartSequence(LevelResult result) {
    // Also stops a second start: Fall and Complete go through MoveDown, which calls Lose or Win
    // again when the landing move ends.
    if (!BeginEnding(result)) return false;
    const bool isWin = result == LevelResult::Win;
    EndLevel(!isWin);
    SetOver();
    AudioCtrl::Instance().StopAllLoopingSounds();
    if (auto screen = GameplayScreen::Current()) screen->DeactiveHandTut();
    ropeCtrl->RopeEnd(isWin);
    Item::ActionForStepManager::DoAll(*this, isWin ? winActions : loseActions);
    return true;
}

void LevelLadderDown::Win() {
    if (StartSequence(LevelResult::Win)) WinSequence();
}
void LevelLadderDown::Lose() {
    if (StartSequence(LevelResult::Lose)) LoseSequence();
}

void LevelLadderDown::LaunchFirework(size_t index) {
    AudioCtrl::Instance().PlayOneShot("firework");
    if (index < vfxFire.size()) vfxFire[index]->Play();
}

// With suspense at 1 and secondsAfterWin at 1.5 the waits add up to 7.25 seconds. The moves are
// not awaited, so a pause has to be long enough for the move that the next step builds on.
Task LevelLadderDown::WinSequence() {
    SetFinalMessage(finalMessageWin);
    co_await Seconds(suspense);
    mainCharacter->object->SetParent(*object);
    mainCharacter->Complete(posEnd->Position());
    co_await Seconds(0.25);
    AudioCtrl::Instance().PlayOneShot("clap");
    co_await Seconds(0.5);

    MoveXTo(*photography, photographyStop, 1);
    LaunchFirework(0);
    co_await Seconds(0.5);
    LaunchFirework(1);
    // The landing, 0.35 seconds after Complete, sets the Win animation and would overwrite an
    // earlier call; by now 1.25 seconds have passed.
    mainCharacter->AnimWinIdle();
    co_await Seconds(1);
    AudioCtrl::Instance().PlayOneShot("TakePhoto");
    flashObj->Show();
    co_await Seconds(suspense);

    carCtrl->ActionMoveCar(true);
    co_await Seconds(1.5);
    photography->SetLocalAngles({0, 180, 0});
    MoveXTo(*photography, photographyEnd, 1);
    SetActiveCharacte(false);
    carCtrl->MoveOut();
    co_await Seconds(secondsAfterWin);
    Finish();
}

Task LevelLadderDown::LoseSequence() {
    mainCharacter->PlaySoundScream();
    co_await Seconds(shock);
    mainCharacter->object->SetParent(*object);
    mainCharacter->Fall(posEnd->Position());
    // The fall lasts 1 second, which leaves a quarter of a second on the ground before the car
    // sets out.
    co_await Seconds(1.25);
    carCtrl->ActionMoveCar(false);
    co_await Seconds(2);
    SetActiveCharacte(false);
    carCtrl->MoveOut();
    co_await Seconds(secondsAfterLose);
    Finish();
}

COMPONENT(LadderDown::CarCtrl, Component)
COMPONENT(LevelLadderDown, StagedLevel)
