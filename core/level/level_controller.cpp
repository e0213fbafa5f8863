/*
 * Swaps one level for another and carries calls between the running level and the screen. A load
 * first unloads the current level, then opens the new one directly or, behind the loading popup,
 * in steps over several frames; both ways end in Open, which reports through onDone. The record in
 * dataOfLevel is set before the level exists, so currentLevel is what tells whether there is
 * something to play. A win or loss starts a waiting task that shows the result popup, and
 * unloading stops that task before it clears currentLevel.
 */
#include "core/level/level_controller.h"

#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "core/level/level.h"
#include "core/player/level_folders.h"
#include "core/player/level_progress.h"
#include "core/player/menu_order.h"
#include "core/player/user_data.h"
#include "core/player/win_coins.h"
#include "core/scenery/object_pool.h"
#include "core/views/gameplay_screen.h"
#include "core/views/popups.h"
#include "core/views/ui_ctrl.h"
#include "engine/animation/skeleton_data.h"
#include "engine/base/files.h"
#include "engine/base/format.h"
#include "engine/base/numbers.h"
#include "engine/graphics/art.h"
#include "engine/graphics/painter.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/template.h"
#include "engine/screen/input.h"
#include "sdk/analytics/apps_flyer_helper_script.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/log_tracker.h"
#include "sdk/foundation/mutil_language.h"
#include "sdk/foundation/player_prefs_util.h"
#include "sdk/startup/sdk_manager.h"

void LevelController::Initialize() {
    loadDataLevel();  // a new player's first level loads before the delayed call
    After("loadDataLevel", 0.5, [this] { loadDataLevel(); });
    // Times that arrive later replace the whole map, but a level already open keeps the star time
    // that Open gave its screen.
    FIRhelper::CBGetconfig.Add(this, [this] { loadDataLevel(); });
}

void LevelController::loadDataLevel() {
    timeToGet3Stars = LevelProgress::ReadTimes(PlayerPrefsUtil::cf_star_level.Get());
}

bool LevelController::ShowsHands() const {
    constexpr int firstCards = 3;
    // Level 3 shows hands however often it was won; level 4 does so while it has no stars.
    return level <= firstCards || LevelProgress::Stars(dataOfLevel) == 0;
}

float LevelController::TimeToGet3Start(int id) const {
    // An id missing from the configuration gets 50 seconds.
    auto found = timeToGet3Stars.find(id);
    return found == timeToGet3Stars.end() ? 50 : found->second;
}

// Music

namespace {
constexpr float behindVoices = 0.25f;

/// Empty for a level that starts a tune of its own; until then the menu's goes on.
std::string TuneOf(const std::string& folder) {
    constexpr std::string_view tunes = "music/levels.yaml";
    return Files::Find(tunes) ? Data::Load(tunes)[folder].text : "";
}

bool IsHeard(const std::string& tune) {
    const auto playing = Sound::Playing();
    return std::ranges::find(playing, tune) != playing.end();
}
}  // namespace

// Loading

void LevelController::ReloadLevel(const Done& onDone) {
    // Without a level nothing is touched, and the caller still gets its answer.
    if (!currentLevel) return onDone(false);
    LoadNewLevel(dataOfLevel, onDone, true);
}

static bool IsCovered() { return UICtrl::Instance && UICtrl::Instance->IsOpen(PopupState::Loading); }

void LevelController::LoadNewLevel(const DataOfLevel& data, const Done& onDone, bool isReloadLevel) {
    const DataOfLevel wanted = data;  // the caller's may be the one that unloading clears
    const std::string folder = LevelFolders::Of(wanted), tune = TuneOf(folder);
    // This and wasLost must be worked out before Unload, which clears the level and the record
    // that they compare.
    const bool goesOn = currentLevel && IsHeard(tune);
    // Choosing a lost level again while it is still current counts as a repeat, even when
    // isReloadLevel is false.
    const bool wasLost = currentLevel && currentLevel->IsLost() && LevelFolders::Of(dataOfLevel) == folder;
    isRepeated = isReloadLevel || wasLost;
    Unload(goesOn);
    // The tune starts after Unload, whose StopAll would silence it.
    if (!goesOn) AudioCtrl::Instance().PlayMusic(tune, behindVoices, true);
    dataOfLevel = wanted;
    if (IsCovered()) {
        // The handle lets Unload stop a load that is still between its steps; Open and onDone then
        // do not run for it.
        loading = LoadInSteps(folder, onDone, isReloadLevel);
        return;
    }
    // Texts come before Open, because LevelConfiguration looks for the level's title and intro
    // keys when it awakes.
    MutilLanguage::Instance().UseTextsOf("levels/" + folder);
    Open(folder, onDone, isReloadLevel);
}

/// Some work in every frame, so that none holds the loading popup up.
Task LevelController::LoadInSteps(std::string folder, Done onDone, bool isReloadLevel) {
    // The folder and callback are taken by value, since LoadNewLevel returns while this task waits
    // and its own folder string is gone.
    co_await NextFrame();
    MutilLanguage::Instance().UseTextsOf("levels/" + folder);
    const std::string file = LevelFolders::File(folder);
    if (Files::Find(file)) {
        // The result is dropped: this frame does the reading, and the next one takes up the same
        // file for its skeletons.
        Data::Load(file);
        co_await NextFrame();
        SkeletonData::LoadCast(Data::Load(file));
    }
    co_await NextFrame();
    // A missing file skipped the steps above; Open looks for it again and reports the failure.
    Open(folder, onDone, isReloadLevel);
    if (IsCovered()) Texture::SetCovered(true);  // again, because this frame has done enough
}

/// What analytics calls its kind.
static std::string EventName(const DataOfLevel& level) {
    if (level.isOfEvent) return "game_lv_event{0:000}";
    return LevelProgress::IsStory(level) ? "game_story_lv{0:000}" : "game_lv{0:000}";
}

void LevelController::Open(const std::string& folder, const Done& onDone, bool isReloadLevel) {
    std::string file = LevelFolders::File(folder);
    auto root = Files::Find(file) ? Instantiate(file, *object) : nullptr;
    auto loaded = root ? root->Get<Level>() : nullptr;
    // Fails when the file is missing or its root has no Level. The record stays set, but with
    // currentLevel null GetCurrentLevelId gives -1.
    if (!loaded) {
        LogError("there is no level " + file);
        if (root) root->Destroy();
        return onDone(false);
    }
    levelId = dataOfLevel.Id;
    level = dataOfLevel.Index;
    // Zero tells OnLevelWin that this level's win has not been stored yet.
    earnedStars = 0;
    isResultShown = false;
    const bool isStory = LevelProgress::IsStory(dataOfLevel);
    // An event level leaves the player's place in the book and the last chapter as they were.
    if (!dataOfLevel.isOfEvent) {
        lastInBook = dataOfLevel;
        MenuOrder::lastChapter = isStory ? MenuOrder::Stories : MenuOrder::Puzzles;
        // A special level is opened from the puzzles without moving the reader out of the stories;
        // a story level sets the flag without that check.
        if (isStory || !DifficultyLevel::Instance->checkSpecialLevel(levelId)) isInStories = isStory;
    }
    currentLevel = loaded;
    loaded->controller = this;
    // A story level with id 7 that is restarted logs game_story_lv007_restart.
    FIRhelper::logEvent(Format(EventName(dataOfLevel) + (isReloadLevel ? "_restart" : "_play"), levelId));

    // The screen listens before Initialize, so that what the level announces there reaches it.
    Connect(*loaded);
    loaded->Initialize();  // remote configuration may change its time
    if (auto screen = GameplayScreen::Current()) {
        constexpr float otherModes = 120;
        bool isNormal = dataOfLevel.gameModeState == GameModeState::Normal;
        // In normal mode an id without an entry sends 50, while other modes send 120 whatever the
        // id. The level's own time is read here because Initialize may have changed it.
        screen->GetTimeStar(isNormal ? TimeToGet3Start(levelId) : otherModes, loaded->configuration->Time);
    }
    loaded->SetUITitle();
    // Comes last, so that the caller finds the level current, connected and titled.
    onDone(true);
}

void LevelController::Connect(Level& loaded) {
    auto screen = GameplayScreen::Current();
    if (!screen) return;
    // The screen is the key of each subscription, and Unload removes them by the same key. An
    // event added here needs its Remove there.
    loaded.UpdateProgress.Add(screen, [screen](int current, int max) { screen->UpdateProgress(current, max); });
    loaded.SetTitle.Add(screen, [screen](const std::string& key) { screen->SetTitle(key); });
    loaded.SetTime.Add(screen, [this](bool hasTime, float seconds) { SetTimeForCurrentLevel(hasTime, seconds); });
    loaded.AddTime.Add(screen, [screen](float seconds) { screen->AddTime(seconds); });
    loaded.SetPauseTime.Add(screen, [screen](bool paused) { screen->SetClockPause(paused); });
    loaded.ShowToast.Add(screen, [screen](const std::string& key, float seconds) { screen->ShowToast(key, seconds); });
    loaded.LockUIInteract.Add(screen, [screen](bool usable) { screen->LockInteract(usable); });
}

static void CloseLevelPopups() {
    using enum PopupState;
    if (!UICtrl::Instance) return;
    // Win and Lose are not in this list, so unloading does not close them.
    for (auto popup : {Pause, Revive, RestartLevel, SkipLevel, GetHint, Hint, GetAnswers, Answers})
        UICtrl::Instance->HidePopup(popup);
}

void LevelController::Unload(bool keepsTune) {
    // Comes before the check for a level, because a load in steps has no current level until Open.
    loading.Stop();
    if (!currentLevel) {
        // Clears the record left by a load that was stopped or failed.
        dataOfLevel = {};
        return;
    }
    // The result task reads currentLevel without a check after each wait, so it must stop before
    // the pointer is cleared.
    result.Stop();
    skip.reset();
    // The level is still connected to the screen here; the subscriptions go afterwards, and then
    // the screen is refreshed.
    currentLevel->DeInitialize();
    if (auto screen = GameplayScreen::Current()) {
        currentLevel->UpdateProgress.Remove(screen);
        currentLevel->SetTitle.Remove(screen);
        currentLevel->SetTime.Remove(screen);
        currentLevel->AddTime.Remove(screen);
        currentLevel->SetPauseTime.Remove(screen);
        currentLevel->ShowToast.Remove(screen);
        currentLevel->LockUIInteract.Remove(screen);
        screen->Refresh();
    }
    // Pooled objects must leave the level before it is destroyed, or they would go with it.
    if (auto pool = MyPool::PoolManager::Pool()) pool->TakeBackFrom(*currentLevel->object);
    After(0, [this, folder = currentLevel->object->Folder()] {  // once its objects are destroyed
        // After a restart the same folder may be open again by now, and its skeletons and data are
        // in use. With another level, or none, they are let go.
        if (!currentLevel || currentLevel->object->Folder() != folder) {
            SkeletonData::Forget(folder);
            Data::Forget(folder);
        }
        Art::ForgetUnused();
    });
    currentLevel->object->Hide();  // at once: its picture and sounds must not stay beside the next one
    // It lives until the end of the frame, in which a delayed call could still start a sound.
    for (auto component : currentLevel->object->GetAllBelow<Component>()) component->StopWaiting(true);
    currentLevel->object->Destroy();
    // Cleared before the popups close, so that a call back from one of them finds no level.
    currentLevel = nullptr;
    CloseLevelPopups();
    auto& audio = AudioCtrl::Instance();
    // Empties the record and reads the old one in the same step: an event level is followed by
    // HLW, other levels by BG1.
    const std::string_view menuTune = std::exchange(dataOfLevel, {}).isOfEvent ? "HLW" : "BG1";
    // StopAll would cut the music too, so a tune that goes on has the other sounds stopped kind by
    // kind.
    if (keepsTune) {
        audio.StopSound();
        audio.CancelDelayedSounds();
        audio.StopAllLoopingSounds();
    } else {
        audio.StopAll();
        audio.PlayMusic(menuTune, behindVoices, true);
    }
    settings.Checkpoint();
}

// Between the screen and the level

void LevelController::Begin() {
    if (currentLevel) currentLevel->TryToBegin();
}
Hint* LevelController::GetHint() { return currentLevel ? currentLevel->GetHint() : nullptr; }
Hint* LevelController::SuggestHint() { return currentLevel ? currentLevel->SuggestHint() : nullptr; }
// During a load the record already names the coming level, but the answer is -1 until Open has
// made it current.
int LevelController::GetCurrentLevelId() const { return currentLevel ? dataOfLevel.Id : -1; }
/// A solution that was opened stays open, also after a restart.
static std::string AnswersMark(const Level& level) { return level.object->Folder() + "/answers"; }
bool LevelController::HasShowedAnswers() const {
    // The flag covers this run of the level, the stored mark under its folder a later one.
    return currentLevel && (currentLevel->HasShowedAnswers || settings.GetInt(AnswersMark(*currentLevel)) != 0);
}
std::vector<Hint*> LevelController::GetHints() {
    if (!currentLevel) return {};
    currentLevel->HasShowedAnswers = true;
    settings.SetInt(AnswersMark(*currentLevel), 1);
    return currentLevel->GetHints();
}
void LevelController::Pause() {
    // The tracker is told even when there is no level to pause.
    LogInGame::LogTracker::OnPauseGame();
    if (!currentLevel) return;
    currentLevel->ResetInteractHandler();
    currentLevel->Pause();
}
void LevelController::Resume() {
    LogInGame::LogTracker::OnResumeGame();
    if (currentLevel) currentLevel->Resume();
}
void LevelController::Finish() {
    if (currentLevel) currentLevel->TryToFinish();
}
void LevelController::SkipIntro() {
    if (currentLevel) currentLevel->SkipIntro();
}
void LevelController::SetLevelResult(LevelResult result) {
    if (currentLevel) currentLevel->SetResult(result);
}
void LevelController::SetTimeForCurrentLevel(bool hasTime, float seconds) {
    auto screen = GameplayScreen::Current();
    if (!screen) return;
    screen->SetActivateClock(hasTime);
    screen->SetClockTime(seconds);
}
void LevelController::AddTimeToCurrentLevel(float seconds) {
    if (currentLevel) currentLevel->TriggerAddTime(seconds);
}
void LevelController::ReloadLevelTitle() {
    if (currentLevel) currentLevel->SetUITitle();
}
void LevelController::ReloadTextProgress() {
    if (currentLevel) currentLevel->SetUIProgressText("demo");
}
void LevelController::ReloadToastMessage() {
    if (auto screen = GameplayScreen::Current()) screen->ReloadToast();
}

// The end of a level

void LevelController::StoreWin() {
    if (!currentLevel) return;
    const bool isInBook = !dataOfLevel.isOfEvent && !LevelProgress::IsStory(dataOfLevel);
    // Asked before Pass stores the stars; afterwards a first win would look like a repeated one.
    if (isInBook && LevelProgress::Stars(dataOfLevel) == 0)
        AppsFlyerHelperScript::logLevelAchieve(dataOfLevel.Index, "1-5:1,10-80:5");
    // A skipped level earns one star, however it was played.
    earnedStars = currentLevel->IsSkipped() ? 1 : currentLevel->GetStars();
    LevelProgress::Pass(dataOfLevel, earnedStars, currentLevel->IsSkipped());
    UserData::ForgetTold(currentLevel->object->Folder());
    WinCoins::Owe();
}

/// The update notice comes when its configuration does, in the middle of a level, too.
void LevelController::PauseBeneathNotice() {
    const auto sdk = SDKManager::Instance;
    const bool isShown = sdk && sdk->updateGameController && sdk->updateGameController->object->IsShown();
    const bool isPlaying = currentLevel && currentLevel->IsStarted() && !currentLevel->IsEnding();
    if (isShown && isPlaying && !currentLevel->IsPaused) {
        // Marks the pause as the notice's own. A level that the player had paused is not marked,
        // so it stays paused when the notice goes; the exchange below clears the mark, so the
        // level resumes once.
        isBeneathNotice = true;
        Pause();
    } else if (!isShown && std::exchange(isBeneathNotice, false)) {
        Resume();
    }
}

/// A touch in an ending brings its result, unless it still belongs to the play. Who sees an ending for the first time
/// is shown its joke before that.
void LevelController::Update() {
    PauseBeneathNotice();
    constexpr float secondsOfCalm = 1.5f, secondsOfJoke = 5;
    // Reset in every frame of play, so the calm is counted from the start of the ending at the
    // earliest.
    if (!currentLevel || !currentLevel->IsEnding()) secondsUntouched = 0;
    secondsUntouched += gameTime.realDelta;
    if (!currentLevel || !currentLevel->IsEndingActed()) {
        // Below zero means that the ending is not acted yet; the first frame in which it is
        // chooses the starting value.
        secondsOfEnding = -1;
    } else if (secondsOfEnding < 0) {
        const char* how = currentLevel->IsLost() ? "/lost" : "/won";
        // A skipped level does not reach SeeEnding, so its ending is not noted as seen.
        const bool isNew = !currentLevel->IsSkipped() && UserData::SeeEnding(currentLevel->object->Folder() + how);
        // A known ending starts at 5 and can be skipped as soon as the calm is over; a new one
        // counts from 0 and must first run for 5 seconds.
        secondsOfEnding = isNew ? 0 : secondsOfJoke;
    } else {
        secondsOfEnding += gameTime.realDelta;
    }
    if (input.Touches().empty()) return;
    const bool isNew = std::ranges::any_of(input.Touches(), [](auto& touch) { return touch.phase == Touch::Began; });
    // If a finger from the play is lifted 1 second into a known ending, a new touch skips it after
    // 2.5 seconds. In a new ending the same touch does nothing before 5.
    if (isNew && secondsUntouched > secondsOfCalm && secondsOfEnding >= secondsOfJoke) SkipEnding();
    // A held finger restarts the calm in every frame, not just when it lands.
    secondsUntouched = 0;
}

void LevelController::SkipEnding() {
    // The skip lasts as long as the optional holds it. A second touch does not start another, and
    // none starts once the result is shown.
    if (currentLevel && currentLevel->IsEnding() && !isResultShown && !skip) skip.emplace();
}

void LevelController::OnLevelWin() {
    // Stores the win here if StoreWin has not run since the level opened.
    if (earnedStars == 0) StoreWin();
    bool isStory = LevelProgress::IsStory(dataOfLevel);
    if (auto screen = GameplayScreen::Current()) screen->ShowResult(!isStory);
    AudioCtrl::Instance().PlayOneShot("complete_level");
    // A story waits 1 second and a puzzle 2, before the further wait for the acting to end.
    result = ShowResultPopup(PopupState::Win, isStory ? 1 : 2, earnedStars, currentLevel->GetFinalMessage());
}

void LevelController::OnLevelLose() {
    if (auto screen = GameplayScreen::Current()) screen->ShowResult(false);
    AudioCtrl::Instance().PlayOneShot("fail_level");
    result = ShowResultPopup(PopupState::Lose, 2, 0, currentLevel->GetFinalMessage());
}

Task LevelController::ShowResultPopup(PopupState state, float delay, int stars, FinalMessage message) {
    // The delay is the least wait; after it the task looks in each frame whether the level has
    // acted its ending out.
    co_await Seconds(delay);
    while (!currentLevel->IsActedOut()) co_await NextFrame();
    // Ends the skip before the popup opens, so that the popup does not run on with it.
    StopSkipping();
    isResultShown = true;
    if (auto screen = GameplayScreen::Current()) screen->HideResult();
    auto popup = UICtrl::Instance ? UICtrl::Instance->ShowPopup<ResultPopup>(state) : nullptr;
    if (!popup) co_return;
    popup->SetDataOfLevel(dataOfLevel);
    popup->SetStars(stars);
    popup->SetFinalMessage(message);
}

void LevelController::OnTimeOut() {
    if (UICtrl::Instance) UICtrl::Instance->ShowPopup(PopupState::Revive);
}

void LevelController::OnSkipLevel() {
    // An ending that has begun keeps its outcome, so a late skip cannot replace a win or loss.
    if (!currentLevel || currentLevel->IsEnding()) return;
    // Settled before NotifyWin, because StoreWin asks IsSkipped to choose the single star.
    currentLevel->Settle(LevelEnding::Skipped);
    FinalMessage message;
    message.MultiLangKey = "skip_level_description";
    message.DemoValue = "You have skipped this level.";
    currentLevel->SetFinalMessage(message);
    currentLevel->NotifyWin();
}

void LevelController::OnQuit() {
    if (!currentLevel) return;
    FIRhelper::logEvent(Format("last_level_before_quit_lv{0:000}", dataOfLevel.Id));
    // Quitting level 12 logs last_level_before_quit_lv012, and without a result also
    // quit_game_without_finish_lv012.
    if (currentLevel->Result() == LevelResult::None)
        FIRhelper::logEvent(Format("quit_game_without_finish_lv{0:000}", dataOfLevel.Id));
}

COMPONENT(LevelController, Component)
