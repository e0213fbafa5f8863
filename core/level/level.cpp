/*
 * Takes a level from loading through intro and play to its reported result. Two values carry it:
 * phase says how far the level has come, ending says how it was decided, often while the last step
 * is still acted. Initialize, TryToBegin and Begin follow each other, then Update runs the clock
 * and the hint recommendation. Settle fixes the outcome and locks input; Finish later reports it
 * to the controller and the trackers. The screen hears of changes through events, and DeInitialize
 * restores the camera and stops looping sounds.
 */
#include "core/level/level.h"

#include "core/audio/audio_ctrl.h"
#include "core/level/level_controller.h"
#include "core/player/ab_test_configure.h"
#include "core/scenery/cam_ctrl.h"
#include "core/touch/interact_handler.h"
#include "core/views/gameplay_screen.h"
#include "engine/base/format.h"
#include "engine/physics/physics.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/own.h"
#include "engine/scene/scene.h"
#include "engine/screen/display.h"
#include "engine/screen/input.h"
#include "engine/widgets/widget.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/log_tracker.h"
#include "sdk/foundation/sdk_util.h"
#include "sdk/foundation/text_mutil.h"

Level::Level() = default;
Level::~Level() = default;

void Level::Awake() {
    if (!configuration) configuration = Get<LevelConfiguration>();
    // The rest of the class uses configuration without asking whether it is there, so a default
    // one is added.
    if (!configuration) configuration = &object->Add<LevelConfiguration>();
}

void Level::Update() {
    ProcessCountdown();
    CheckHintRecommendation();
    // A pause does not stop this count, only the phase Over does.
    if (!IsCompleted()) timePlayLevel += gameTime.delta;
}

// Loading

void Level::Initialize() {
    phase = LevelPhase::Loading;
    SetResult(LevelResult::None);
    GetCountdownTime();
    FitCamera();
    AddTime.Add(this, [this](float seconds) {
        if (seconds > 0) countdown = std::max(countdown, 0.f);  // a bought minute is a whole one
        const float lowest = std::min(countdown, 0.f);  // what is taken away leaves the breath after the clock's end
        // At -1.5, adding 60 gives 60. At 5, taking 10 gives 0 and not -5; at -1 it stays -1, so a
        // penalty alone never reaches timeoutAt.
        countdown = std::max(countdown + seconds, lowest);
    });
    timePlayLevel = 0;
    levelStep.clear();
    // Removed first, so that initializing again does not note each passed step twice.
    Hint::OnPassed.Remove(this);
    Hint::OnPassed.Add(this, &Level::NotePassed);
    if (auto screen = GameplayScreen::Current()) screen->SetActiveShowHintsPopup(true);
}

void Level::GetCountdownTime() {
    auto& times = ABTestConfigure::Config_001().configTimeOfLevels;
    // An entry for this Id sets a limit even on a level that was written without one.
    if (auto changed = times.find(configuration->Id); changed != times.end()) {
        configuration->SetIsLimitedTime(true);
        configuration->Time = changed->second;
    }
    countdown = configuration->IsLimitedTime ? configuration->Time : -1;
}

void Level::FitCamera() {
    auto camera = CamCtrl::Instance;
    if (!camera) return;
    camera->mainCamera->object->SetPosition({});
    constexpr float plainHalfWidth = 2.8f;
    if (!targetCam) return camera->ResizeCamera(plainHalfWidth * object->WorldScale().x);
    if (isMoveCamera) {
        camera->isPanned = true;
        auto findEdges = [this, camera] {
            constexpr float halfHeight = 5;
            // With an aspect of 0.5 the view shows 2.5 units to either side; a picture 12 wide
            // then leaves 6 - 2.5 = 3.5 to pan each way.
            float halfView = ::Camera::Aspect() * halfHeight, halfWidth = targetCam->Bounds().Size().x / 2;
            rightEdge = std::max(0.f, halfWidth - halfView);  // a narrower picture does not pan
            leftEdge = -rightEdge;
            const Vector2 at = camera->mainCamera->object->Position();
            camera->mainCamera->object->SetPosition({std::clamp(at.x, leftEdge, rightEdge), at.y});
        };
        findEdges();
        // The edges depend on the window's shape, so a resize computes them anew and pulls the
        // camera back between them.
        display.OnResized.Add(this, findEdges);
    } else if (isScaleLevel) {
        camera->ScaleLevelToFitCamera(*targetCam, *object);
    } else {
        camera->ResizeCamera(*targetCam);
    }
}

InteractHandler& Level::TakeInteractHandler() {
    auto& handler = GetOrAdd<InteractHandler>(*object);
    handler.Deactivate();
    return handler;
}

void Level::DeInitialize() {
    phase = LevelPhase::Loading;  // whatever is cut off now counts no more
    if (auto camera = CamCtrl::Instance) camera->Restore();
    AudioCtrl::Instance().StopAllLoopingSounds();
}

// Play

void Level::TryToBegin() {
    phase = LevelPhase::Intro;
    // A level that has HasIntro but no handle begins at once, as nothing would call Begin for it.
    auto intro = configuration->HasIntro ? Get<LevelIntroHandle>() : nullptr;
    if (intro)
        intro->StartIntro([this] { Begin(); });
    else
        Begin();
}

void Level::SkipIntro() {
    if (auto intro = Get<LevelIntroHandle>()) intro->SkipIntro();
}

void Level::Begin() {
    EndIntro();
    IsPaused = enableHintRecommendation = false;
    SetTime(configuration->IsLimitedTime, countdown);
    SetPauseTime(false);
    const std::string playedMark = object->Folder() + "/" + configuration->TitleKey;  // many levels call theirs "title"
    if (!configuration->TitleKey.empty() && !settings.GetInt(playedMark)) {
        settings.SetInt(playedMark, 1);
        LogInGame::LogTracker::OnPlayFirstTime();
    }
    LogInGame::LogTracker::OnStartGame(int(countdown), 0, "");
    if (auto screen = GameplayScreen::Current()) screen->UpdateHint();
}

// Only ever moves forward: called during an ending, it leaves the phase alone.
void Level::EndIntro() { phase = std::max(phase, LevelPhase::Playing); }

void Level::HoldInput(InputLock& lock, bool isHeld) {
    // Worked out from both states and not from isHeld: when the pause lock goes, an ending must
    // still keep the buttons off, and the other way round. Callers therefore change IsPaused or
    // ending before they call this.
    GetOrAdd<CanvasGroup>(*object).interactable = !IsPaused && !IsEnding();  // the level's own buttons
    lock = isHeld ? InputLock::OnScene(*object) : InputLock();
}

void Level::Pause() {
    IsPaused = true;
    SetPauseTime(true);
    HoldInput(pauseLock, true);
}
void Level::Resume() {
    IsPaused = false;
    // Once the end is settled, the clock stays stopped even when a pause is over.
    SetPauseTime(IsEnding());
    HoldInput(pauseLock, false);
}
void Level::ResetInteractHandler() {
    if (auto handler = Get<InteractHandler>()) handler->RestoreCurrentInteract();
}

static constexpr float timeoutAt = -2;  // a breath after the clock shows 0

bool Level::HasRunOut() const { return configuration->IsLimitedTime && countdown <= timeoutAt; }

bool Level::IsActing() const {
    auto handler = Get<InteractHandler>();
    return IsClockHeld() || (handler && handler->IsHeld());
}

void Level::ProcessCountdown() {
    constexpr float longestOvertime = 10;
    bool isRunning = phase == LevelPhase::Playing && !IsEnding() && !IsPaused && configuration->IsLimitedTime;
    if (!isRunning || countdown <= timeoutAt) return;
    const float left = countdown - gameTime.delta;
    // At the moment of running out, the clock waits for whatever is being acted. The waits add up
    // to about ten seconds and start from zero again only after a timeout.
    if (left <= timeoutAt && overtime < longestOvertime && IsActing()) {
        overtime += gameTime.delta;
        return;
    }
    countdown = left;
    // From here on the check at the top returns, so the timeout is raised once, until added time
    // lifts the countdown again.
    if (countdown > timeoutAt) return;
    overtime = 0;
    OnTimeout();
}
void Level::OnTimeout() {
    if (controller) controller->OnTimeOut();
}

void Level::TriggerUpdateProgress(int current, int max) {
    UpdateProgress(current, max);
    ResetHintRecommendation();
}

void Level::ShowToastMessageById(const std::string& messageId, float seconds) { ShowToast(messageId, seconds); }
void Level::ShowIntro(float seconds) {
    constexpr float bytesPerSecond = 15, longest = 5;  // where a letter takes more of them, it says more
    const std::string& key = configuration->IntroKey;
    if (key.empty()) return;
    const float toRead = float(MutilLanguage::getStringWithKeyNormal(key).size()) / bytesPerSecond;
    // 60 bytes ask for 4 seconds; 150 would ask for 10 and get 5. A longer time from the caller
    // wins.
    ShowToastMessageById(key, std::max(seconds, std::min(toRead, longest)));
}
void Level::ValidateCall(std::string_view operation, const Data& arguments) const {
    if (!operation.starts_with("ShowToastMessage") || arguments.items.empty()) return;
    Reader reader{object, object->Folder()};
    TextKey().Read(reader, arguments.items[0]);
}

void Level::TryToPlayVoice(const std::string& voiceId) {
    auto handle = Get<LevelVoiceHandle>();
    if (!handle) {  // most levels have only their opening line
        auto& added = object->Add<PuzzleLevelVoiceHandle>();
        added.voices = {{.VoiceId = "Intro"}};
        handle = &added;
    }
    auto voice = handle->GetVoiceInfo(voiceId);
    if (!voice || handle->IsOutOfPlayTime(voiceId)) return;
    auto clip = handle->GetClip(*voice);
    if (!clip) return;
    AudioCtrl::Instance().PlayOneShot(clip);
    // Counted only after the clip has started, so a line without a clip uses up no play.
    handle->UpdatePlayTime(voiceId);
}

/// A thing and its target may carry the same step: it is done once.
void Level::NotePassed(std::string step) {
    // The commas make whole keys match: after "a,12", the step "2" is looked for as ",2" and not
    // found. The same key at a later time is added again.
    const bool isSame = passedAt == gameTime.now && ("," + levelStep).ends_with("," + step);
    if (!isSame) AddPassStep(step);
    passedAt = gameTime.now;
}
void Level::AddPassStep(std::string step) { levelStep += (levelStep.empty() ? "" : ",") + step; }

// A player who is stuck is shown the hint button

void Level::CheckHintRecommendation() {
    if (!enableHintRecommendation || isShowingHintRecommendation || IsPaused || IsEnding()) return;
    countForStuck -= gameTime.delta;
    auto screen = GameplayScreen::Current();
    if (countForStuck > 0 || !screen) return;
    // Here isShowingHintRecommendation is still false, so the reset only restarts the wait and
    // leaves the hand where it is.
    if (screen->isActiveHandTut()) return ResetHintRecommendation();
    countForStuck = stuckTime;
    screen->ShowHintRecommendation();
    isShowingHintRecommendation = true;
}
void Level::ResetHintRecommendation() {
    countForStuck = stuckTime;
    // The hand is taken down only if a recommendation was showing; one that shows a hint stays.
    if (!std::exchange(isShowingHintRecommendation, false)) return;
    if (auto screen = GameplayScreen::Current()) screen->DeactiveHandTut();
}

// The end

LevelResult Level::Result() const {
    if (!IsEnding()) return LevelResult::None;
    // Depends on the order of LevelEnding: Won and Skipped stand before LostByAct, so a skipped
    // level counts as won. A new value has to go on its proper side.
    return ending < LevelEnding::LostByAct ? LevelResult::Win : LevelResult::Lose;
}

void Level::Settle(LevelEnding how) {
    if (IsEnding()) return;
    // Set before the calls below, because HoldInput and IsLost read it.
    ending = how;
    settledAt = gameTime.now;
    ResetHintRecommendation();
    // The last step may have been on its way when the player paused, or ran out of time.
    if (UICtrl::Instance) UICtrl::Instance->CloseAllPopups();
    HoldInput(endingLock, true);
    LockUIInteract(false);
    SetPauseTime(true);
    FIRhelper::logEvent(Format(IsLost() ? "game_lv{0:000}_lose" : "game_lv{0:000}_win", configuration->Id));
    if (!IsLost() && controller) controller->StoreWin();
}

bool Level::BeginEnding(LevelResult result) {
    Settle(result == LevelResult::Win ? LevelEnding::Won : LevelEnding::LostByAct);
    // Settle changes nothing once an end is fixed, so asking for a win after a loss fails on the
    // first test. The second turns away whoever comes after the ending has begun.
    if (Result() != result || phase >= LevelPhase::Ending) return false;
    phase = LevelPhase::Ending;
    return true;
}

void Level::SetResult(LevelResult result) {
    if (result != LevelResult::None) {
        // The clock gets the blame for a loss only if it has passed timeoutAt; a loss with time
        // left is one by act.
        Settle(result == LevelResult::Win ? LevelEnding::Won
               : HasRunOut()              ? LevelEnding::LostByClock
                                          : LevelEnding::LostByAct);
        return Pause();
    }
    // Cleared first, since HoldInput and Resume ask IsEnding. The phase comes back from Ending or
    // Over to Playing, but Loading and Intro stay, so Initialize can call this as well.
    ending = LevelEnding::None;
    phase = std::min(phase, LevelPhase::Playing);
    LockUIInteract(true);
    HoldInput(endingLock, false);
    Resume();
}

void Level::SetOver() {
    phase = LevelPhase::Over;
    Pause();
}

int Level::GetStars() {
    auto screen = GameplayScreen::Current();
    int state = configuration->IsLimitedTime && screen ? screen->CheckStar() : 2;
    // 0 and 1 become one and two stars, any other state three. Without a time limit or a screen
    // the state is 2, which gives three.
    return state == 0 || state == 1 ? state + 1 : 3;
}

void Level::TryToFinish() {
    // Over comes before the outro, so the time that the outro takes does not count as play time.
    SetOver();
    auto outro = configuration->HasOutro ? Get<LevelOutroHandle>() : nullptr;
    if (outro)
        outro->StartOutro(Result(), [this] { Finish(); });
    else
        Finish();
}

void Level::Finish() {
    if (Result() == LevelResult::Win) {
        NotifyWin();
        LogInGame::LogTracker::OnEndGame(true, true, "win", levelStep, "");
    } else if (IsLost()) {
        NotifyLose();
        // Wider than HasRunOut: a loss with two seconds or less on the clock is reported as out of
        // time, even if an act caused it.
        bool isOutOfTime = configuration->IsLimitedTime && countdown <= 2;
        std::string message = isOutOfTime ? "" : GetFinalMessage().MultiLangKey;
        LogInGame::LogTracker::OnEndGame(false, true, message.empty() ? "lose" : message, levelStep,
                                         isOutOfTime ? "out_of_time" : "hint_lose");
    }
    // Names the upper end of a 20-second span: 45 gives 40 + 20 = 60, and so does exactly 40.
    int seconds = int(timePlayLevel / 20) * 20 + 20;
    FIRhelper::logEvent(Format("time_play_lv_{0}s", seconds));
    FIRhelper::logEvent(Format("time_play_lv_{0:000}_{1}s", controller ? controller->levelId : 0, seconds));
}

void Level::NotifyWin() {
    // Repeated here for callers that come without TryToFinish; a second time changes nothing in
    // the phase.
    SetOver();
    if (controller) controller->OnLevelWin();
}
void Level::NotifyLose() {
    SetOver();
    if (controller) controller->OnLevelLose();
}

// Wide scenes

void Level::HandleMovingCamera() {
    auto camera = CamCtrl::Instance;
    // The pointer follows the first finger, which may rest on a button or a popup.
    const bool isOnScene = std::ranges::any_of(input.Touches(), [](auto& touch) { return touch.id == 0; });
    if (!camera || !isOnScene || (SdkUtil::isiPad() && !pansOnTablets)) return;
    Vector2 pointer = input.PointerInWorld(), at = camera->mainCamera->object->Position();
    if (input.IsPressed()) {
        auto hit = physics.Pick(pointer);  // a thing that cannot be taken now does not let the view go either
        // A press on something that can be taken leaves the origin empty, so the drag moves that
        // thing and not the view.
        dragOriginX = hit && IsInteractable(*hit->object) ? std::nullopt : std::optional(pointer.x);
    }
    if (!input.IsHeld() || !dragOriginX) return;
    // The camera moves against the finger to keep the point under it: taken at 3, with the pointer
    // now at 2 and the camera at 0, it goes to 1, where the pointer reads 3 again. The edges limit
    // this.
    at.x = std::max(leftEdge, std::min(rightEdge, *dragOriginX - pointer.x + at.x));
    camera->mainCamera->object->SetPosition(at);
}

COMPONENT(Level, Component)
