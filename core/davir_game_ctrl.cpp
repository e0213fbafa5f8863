/*
 * Runs the game around its levels: the start with language and progress, loading, replaying and
 * leaving, help, and ads. The first controller to wake becomes Instance, and the static queries go
 * through it, with defaults while it or its level is missing. Start waits for the SDK's language
 * step before StartGame loads the progress and shows a screen. What is being played is read from
 * LevelCtrl's record and current level. An ad holds the game's time, and the code that asks for it
 * also has to let go when no ad comes up.
 */
#include "core/davir_game_ctrl.h"

#include "core/items/item_drag_32.h"
#include "core/level/staged_level.h"
#include "core/player/level_progress.h"
#include "core/player/user_data.h"
#include "core/touch/interact_handler.h"
#include "core/views/popups.h"
#include "engine/base/numbers.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/game_state.h"
#include "sdk/analytics/log_event_manager.h"
#include "sdk/analytics/log_tracker.h"
#include "sdk/foundation/device/country_code_util.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/mutil_language.h"
#include "sdk/foundation/player_prefs_util.h"
#include "sdk/foundation/stored_language.h"
#include "sdk/foundation/web/content_download_manager.h"
#include "sdk/startup/sdk_manager.h"

static Setting<bool> hasLaunched{"first_launch_game", false};

// Progress is stored and the modes are static, so this also answers before the game's scene is loaded.
GameState DavirGameCtrl::StateForSdk() {
    using Game = DavirGameCtrl;
    // Indexed by statePLay, so the order has to match that of StatePLay.
    constexpr const char* playTypes[] = {"Home", "Next", "Replay"};
    const Game* game = Game::Instance.Get();
    const bool isFantasy = game && game->mainMenuModeState != GameModeState::Normal;
    const LevelController* levels = game ? game->LevelCtrl.Get() : nullptr;
    // A level of -1 means that there is no level controller yet. In levelEvent an event goes
    // before the fantasy menu.
    return {.level = levels ? levels->level : -1,
            .mode = Game::storyState() == StoryState::Story ? 0 : 1,
            .playType = playTypes[int(Game::statePLay)],
            .levelEvent = Game::isEventState() ? "easter_event" : (isFantasy ? "fantasy" : "none"),
            .hints = UserData::HintPoints(),
            .stars = UserData::GetTotalStar(),
            .levelsUnlocked = int(UserData::UnlockedLevels().size()),
            .storyLevelsUnlocked = int(UserData::UnlockedLevelStorys().size())};
}

static void Select(const SelectableLanguage* language) {
    // Language and font scale change together, so that no text keeps the scale of the last one;
    // null resets it to 1.
    UserData::SelectedLanguage = language;
    TextMutil::fontSizeRate = language ? language->FontSizeRate : 1;
}

// Start

void DavirGameCtrl::Awake() {
    // A second controller leaves Instance alone, and its Start then returns early too.
    if (Instance) return;
    Instance = this;
    isTest = testMode;
    statePLay = StatePLay::Home;
}

void DavirGameCtrl::Start() {
    if (Instance != this) return;
    Select(DataController->GetSelectableLanguage(SupportedLanguage(UserData::SelectedSupportedLanguage.Get())));
    SDKManager::CBFinishShowLanAge.Add(this, [this](int code) {
        // Only code 0 starts the game; any other does nothing here.
        if (code != 0) return;
        difficultyLevel->Initialize();
        StartGame();
    });
}

void DavirGameCtrl::StartGame() {
    AdsHelper::Instance->loadGift4ThisTurn("startgame", GameRes::GetLevel(Level_type::Normal));
    LoadUserData();
    constexpr int testGold = 300000000;
    if (isTest) GameRes::AddRes(RES_type::GOLD, testGold, "test", true);
    LevelCtrl->Initialize();
    SetLanguageFirstTime();
    // Read before the flag is raised below, since the welcome coins depend on its old value.
    const bool isNewPlayer = !hasLaunched;
    if (openFirst) hasLaunched = true;  // the book opens the first story for whoever has not launched before
    UIController->ShowScreen(ScreenState::MainMenuBook);
    if (isNewPlayer) {
        hasLaunched = true;
        constexpr int welcomeCoins = 300;
        DataController->AddCoin(welcomeCoins, 0, "", nullptr);
    }
    if (openFirst) openFirst();
    constexpr float secondsToLast = 1;
    // The start is reported only after the game has run for a second and has a screen up, so one
    // that breaks off earlier goes unreported.
    After(secondsToLast, [this] {  // without the download manager, no correction could arrive
        if (UIController->GetActiveScreen() && scene.Find<ContentDownloadManager>()) ContentStore::OnStarted();
    });
}

void DavirGameCtrl::LoadUserData() {
    // The first listed id that exists is the one to unlock. With 7 and 3, and no level 7, it is
    // level 3. The search ends there even if that level was unlocked before.
    for (int id : ParseNumbers<int>(PlayerPrefsUtil::cf_level.Get())) {
        if (!DataController->levels.GetLevelById(id)) continue;
        if (!UserData::IsUnlockedLevel(id, GameModeState::Normal))
            UserData::UpdateLevelProgress(id, 0, GameModeState::Normal);
        break;
    }
    // Someone without a story level gets the first one; existing progress is left alone.
    if (UserData::UnlockedLevelStorys().empty()) UserData::UpdateLevelProgresStorys(1, 0);
    UserData::LoadUserStars();
}

void DavirGameCtrl::SetLanguageFirstTime() {
    // The SDK's first-open popup may have chosen one.
    const std::string chosen = storedLanguage;
    // The stored code is applied again unless an earlier choice was made and the selected language
    // already matches it.
    const bool isInUse = UserData::HasSetFirstLanguage && UserData::SelectedLanguage &&
                         UserData::SelectedLanguage->MultiLanguageKey == chosen;
    if (!isInUse) ChooseLanguage(chosen);
    // A successful choice above has set this flag. The country is asked only when the stored code
    // is not among the selectable languages and none was chosen before; if the country's language
    // is not offered either, English is tried.
    if (UserData::HasSetFirstLanguage) return;
    std::string country = GameHelper::Instance ? GameHelper::Instance->countryCode : "default";
    if (!ChooseLanguage(CountryCodeUtil::getLanguageCodeFromCountryCode(country))) ChooseLanguage("en");
}

// Returns false and changes nothing if no selectable language has the code, so that the caller can
// try another. On a match the saved choice, the font scale and the text language change together.
bool DavirGameCtrl::ChooseLanguage(const std::string& code) {
    for (auto& language : DataController->selectableLanguages) {
        if (language.MultiLanguageKey != code) continue;
        UserData::SelectedSupportedLanguage = int(language.language);
        Select(&language);
        UserData::HasSetFirstLanguage = true;
        MutilLanguage::Instance().setLang(code);
        return true;
    }
    return false;
}

// Seconds since local midnight, without the date: 13:05:09 gives 46800 + 300 + 9 = 47109.
int DavirGameCtrl::dateTime() {
    auto now = device.LocalTime();
    return now.hour * 3600 + now.minute * 60 + now.second;
}

// Entering and leaving levels

void DavirGameCtrl::OpenLoading() {
    // The level begins from the popup's callback, not when the loading is done, so that it does
    // not start behind the popup.
    auto popup = UIController->ShowPopup<LoadingPopup>(PopupState::Loading, [this] { LevelCtrl->Begin(); });
    if (popup) popup->Begin(-1, false);
}

/// Before the level, which sets the screen up for itself.
void DavirGameCtrl::OpenGameplay() {
    UIController->ShowScreen(ScreenState::GamePlay);
    isShowTut = isShowAnswer = false;
}

LevelController::Done DavirGameCtrl::WhenLoaded(bool isFirst) {
    return [this, isFirst](bool isLoaded) {
        if (!isLoaded) return ReturnToMenu();
        // Fading out leads to the popup's callback, which begins the level; going on to Begin here
        // would do it twice. A first level has no loading popup and begins at once.
        if (auto popup = isFirst ? nullptr : UIController->GetPopup<LoadingPopup>()) return popup->FadeOut();
        LevelCtrl->Begin();
    };
}

void DavirGameCtrl::LoadNewLevel(const DataOfLevel& level, bool isFirst) {
    // A copy, in case the reference points into something that opening the screen or loading
    // replaces.
    DataOfLevel wanted = level;
    // The exchange sets the flag in the same step, so the event is logged only while it was still
    // unset.
    if (!std::exchange(firstPlay, true)) FIRhelper::logEvent("play_first");
    if (!isFirst) OpenLoading();
    OpenGameplay();
    LevelCtrl->LoadNewLevel(wanted, WhenLoaded(isFirst), false);
}

void DavirGameCtrl::ReloadLevel() {
    auto level = CurrentLevel();
    if (!level) return;
    statePLay = StatePLay::Replay;
    // Logged before the reload, while the old level still has its countdown and step.
    LogInGame::LogTracker::OnReplay(int(level->countdown), level->levelStep);
    OpenLoading();
    OpenGameplay();
    LevelCtrl->ReloadLevel(WhenLoaded(false));
}

void DavirGameCtrl::ReturnToMenu() {
    if (auto level = CurrentLevel()) LogInGame::LogTracker::OnBackToMenu(level->levelStep);
    // Noted before the level is unloaded, because the choice of menu is made later, in the popup's
    // callback.
    const bool isOfEvent = LevelCtrl->dataOfLevel.isOfEvent;
    LevelCtrl->UnloadLevel();
    auto open = [this, isOfEvent] {
        UIController->ShowScreen(isOfEvent ? ScreenState::MainMenuEasterEvent : ScreenState::MainMenuBook);
    };
    auto popup = UIController->ShowPopup<LoadingPopup>(PopupState::Loading, open);
    // Without a popup nothing would call `open`, and the player would be left without a menu.
    if (popup)
        popup->Begin(1, true);
    else
        open();
}

void DavirGameCtrl::DelayCallBack(Waiter& owner, float duration, std::function<void()> onComplete) {
    if (!onComplete) return;
    // Zero and negative durations run the callback inside this call, so a caller must be ready for
    // it before returning.
    if (duration <= 0) return onComplete();
    owner.After(duration, std::move(onComplete));
}

bool DavirGameCtrl::HasHintList() {
    return gameModeState() == GameModeState::Normal || gameModeState() == GameModeState::Story;
}

/// What help would tell now, by a name that only this level has. Empty when it costs nothing.
static std::string NextHelp() {
    auto level = DavirGameCtrl::CurrentLevel();
    if (!level) return "";
    std::string help;
    // Modes without a hint list ask the scene itself. The others take the list's present hint, and
    // a free one leaves the name empty.
    if (!DavirGameCtrl::HasHintList())
        help = level->HelpInScene();
    else if (auto hint = level->GetHint(); hint && !hint->IsFree)
        help = hint->Key();
    // The folder keeps equal keys apart: `find_cat` told in one level does not count as told in
    // another.
    return help.empty() ? "" : level->object->Folder() + "/" + help;
}

void DavirGameCtrl::NoteTold() { UserData::NoteTold(NextHelp()); }

bool DavirGameCtrl::WasHelpTold() {
    if (!UserData::WasAnyTold() && !LevelCtrl->HasShowedAnswers()) return false;  // no need to search the whole scene
    const std::string help = NextHelp();
    // Once the answers have been shown, the help counts as told whatever its name, but only if
    // there is some left to tell.
    return !help.empty() && (UserData::WasTold(help) || LevelCtrl->HasShowedAnswers());
}
bool DavirGameCtrl::CheckHint() { return HasHintList() && WasHelpTold(); }
bool DavirGameCtrl::IsHelpFree() { return WasHelpTold() || NextHelp().empty(); }

/// Hands on what the player has asked for.
void DavirGameCtrl::Update() {
    auto level = dynamic_cast<StagedLevel*>(CurrentLevel());
    if (isShowTut && level) {
        NoteTold();  // the player may leave before it can be shown
        // A request that the level cannot serve yet stays set and is tried again at the next
        // update; the one for all answers works the same way.
        isShowTut = !level->ShowTut();
    }
    if (isShowAnswer && level && level->ShowTutAll()) isShowAnswer = false;
}

// Ads: the game's time stands still while one fills the screen

/// The hold begins before the call, because the ad may end inside it.
static bool ShowWhile(TimeHold& hold, const std::function<bool()>& show) {
    bool isShown = false;
    CallLogged("ad request", [&] { isShown = show(); });
    // No ad came up, so the hold ends here. After a true result it is the ad's callback that has
    // to end it.
    if (!isShown) hold.End();
    return isShown;
}

int DavirGameCtrl::ShowAdsGift(const std::string& placement, std::function<void()> action1,
                               std::function<void()> action2) {
    // The callback may come when this controller is gone, so it tests `self` first. The hold is
    // shared, to live as long as the callback does.
    Ref<DavirGameCtrl> self = this;
    auto hold = std::make_shared<TimeHold>("a rewarded ad");
    auto hear = [=](AD_State state) {
        // Stands before the test of `self`, so that time goes on even without the controller. A
        // reward already ends the hold, before the ad reports its end.
        if (IsAdEnd(state) || state == AD_REWARD_OK) hold->End();
        if (!self) return;
        // action2 belongs to the end of the ad and action1 to the reward. They hang on separate
        // states, so both run when both are reported.
        if (IsAdEnd(state)) {
            if (action2) action2();
            if (state == AD_SHOW_FAIL || state == AD_SHOW_FAIL2) SDKManager::Tell("sdk_no_video");
        } else if (state == AD_REWARD_OK) {
            UserData::WatchedAdVideosStreak += 1;
            if (!action1) return;
            LogInGame::LogEventManager::LogAds("video_rewarded", placement, 1, self->LevelCtrl->level);
            action1();
        }
    };
    const GiftRequest request{.placement = placement, .level = GameRes::GetLevel(Level_type::Common), .callback = hear};
    // This value stands if showGift does not get as far as returning a result.
    GiftResult result = GiftResult::NoAd;
    const bool isShown = ShowWhile(*hold, [&] {
        result = AdsHelper::Instance->showGift(request);
        return result == GiftResult::Showing;
    });
    const bool isEarly = result == GiftResult::Paced;
    // The gift was asked for too early. The whole request is repeated after a short wait, and
    // action2 is not called yet, because the matter is still open.
    if (isEarly && AwaitGift([=, this] { ShowAdsGift(placement, action1, action2); })) return int(result);
    // With no ad on screen, action2 is called from here, so that the caller can go on.
    if (!isShown && action2) action2();
    if (result != GiftResult::Showing && result != GiftResult::AnotherAdShowing) SDKManager::Tell("sdk_no_video");
    return int(result);
}

bool DavirGameCtrl::AwaitGift(std::function<void()> askAgain) {
    constexpr float longestWait = 10;  // there is no way out of it
    // A wait of 4 seconds is shown as a popup of 4 seconds. With 12, or with nothing to wait for,
    // this returns false and the caller carries on as without an ad.
    const float seconds = AdsHelper::Instance->pacing.SecondsToGift();
    if (seconds <= 0 || seconds > longestWait) return false;
    // The popup from which the gift was asked for. Whether there was one is kept apart in
    // isOffered, as a reference to a popup that is gone looks the same as none. With an offer, the
    // gift is asked for again only while that is showing.
    const Ref<PopupUI> offer = UIController->GetPopup<PopupUI>();
    auto ask = [offer, isOffered = bool(offer), askAgain = std::move(askAgain)] {
        if (!isOffered || (offer && offer->isShowing)) askAgain();  // a level that ends closes its offers
    };
    auto popup = UIController->ShowPopup<LoadingPopup>(PopupState::Loading, ask);
    if (popup) popup->Begin(seconds, true);
    return popup;
}

bool DavirGameCtrl::ShowAdsFull(const std::string& placement, std::function<void()> action, int index, bool isShow2) {
    const AdCfPlacement* rule = AdsHelper::Instance->getCfAdsPlacement("full_" + placement, index);
    // flagShow carries two things: 0 or less forbids the ad, and anything above is countLose plus
    // one, so 1 gives 0 and 3 gives 2.
    if (rule && rule->flagShow > 0) {
        FullAdRequest request{.placement = placement,
                              .level = GameRes::GetLevel(Level_type::Common),
                              .countLose = rule->flagShow - 1,
                              .isAllowShow2 = isShow2};
        auto hold = std::make_shared<TimeHold>("an interstitial");
        request.callback = [=](AD_State state) {
            if (!IsAdEnd(state)) return;
            hold->End();
            UserData::WatchedAdVideosStreak += 1;
            FIRhelper::logEvent("show_ads_full_" + placement);
            if (action) action();
        };
        // While the ad is up, `action` waits for the callback. A refused or failed ad falls
        // through to the call below, so the game goes on either way.
        if (ShowWhile(*hold, [&] { return AdsHelper::Instance->showFull(request); })) return true;
    } else {
        FullScreenShows::LogRefusal("full_" + placement, FullScreenShows::forbiddenByRule);
    }
    if (action) action();
    return false;
}

void DavirGameCtrl::ShowBanner(const std::string& placement, int dfFlapShow) {
    HideBanner();
    BannerRequest request{.placement = placement};
    // One number sets both fields: 3 gives a collapsing banner with dxCenter 3, while 0 and -1
    // give a plain one with 0.
    request.flagCollapse = dfFlapShow > 0;
    request.dxCenter = float(std::max(0, dfFlapShow));
    AdsHelper::Instance->showBanner(request);
}
void DavirGameCtrl::HideBanner() { AdsHelper::Instance->hideBanner(); }

// What is played

static DataOfLevel Record() {
    auto game = DavirGameCtrl::Instance.Get();
    // A default record stands in until the game has a level controller, so the queries below need
    // no null checks.
    return game && game->LevelCtrl ? game->LevelCtrl->dataOfLevel : DataOfLevel();
}

StoryState DavirGameCtrl::storyState() {
    return LevelProgress::IsStory(Record()) ? StoryState::Story : StoryState::Normal;
}
GameModeState DavirGameCtrl::gameModeState() {
    auto level = CurrentLevel();
    const GameModeState own = level ? level->Mode() : GameModeState::Normal;
    // The level's own mode wins unless it is Normal; then the record decides, so a Normal level
    // with a Story record counts as Story.
    return own == GameModeState::Normal ? Record().gameModeState : own;
}
bool DavirGameCtrl::isEventState() {
    auto screen = UICtrl::Instance ? UICtrl::Instance->GetActiveScreen() : nullptr;
    // The event's menu counts as well, before any of its levels is being played.
    return Record().isOfEvent || (screen && screen->screenState == ScreenState::MainMenuEasterEvent);
}

Level* DavirGameCtrl::CurrentLevel() {
    return Instance && Instance->LevelCtrl ? Instance->LevelCtrl->currentLevel.Get() : nullptr;
}
static InteractHandler* Dispatcher() {
    // Looked up anew for each query, so that no pointer to the handler of an unloaded level is
    // kept.
    auto level = DavirGameCtrl::CurrentLevel();
    return level ? level->Get<InteractHandler>() : nullptr;
}
bool DavirGameCtrl::isMoveTouch() { return Dispatcher() && Dispatcher()->CurrentTouch().hasMoved; }
bool DavirGameCtrl::isDrag() {
    // The cast gives null both when nothing is touched and when the thing is of another kind;
    // either way nothing is being dragged.
    auto thing =
        Dispatcher() ? dynamic_cast<DragDrop::ItemDrag_32*>(Dispatcher()->CurrentTouch().thing.Get()) : nullptr;
    return thing && thing->IsBeingDragged();
}
float DavirGameCtrl::interactUp() { return Dispatcher() ? Dispatcher()->Lift() : 0; }

COMPONENT(DavirGameCtrl, Component)
