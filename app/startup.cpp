#include "app/startup.h"

#include "core/davir_game_ctrl.h"
#include "core/player/level_folders.h"
#include "engine/base/files.h"
#include "engine/base/random.h"
#include "engine/platform/device.h"
#include "engine/platform/settings_store.h"
#include "engine/platform/system.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "engine/screen/display.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/analytics/game_state.h"
#include "sdk/foundation/mutil_language.h"
#include "sdk/foundation/service_settings.h"
#include "sdk/foundation/web/content_store.h"
#include "sdk/stand_ins/ad_plugin.h"
#include "sdk/stand_ins/analytics_stand_ins.h"
#include "sdk/stand_ins/stand_ins.h"
#include "sdk/startup/sdk_manager.h"

namespace Startup {
namespace {

/// 26 December 2026, noon.
constexpr int64_t steppedClockStart = 1798286400000;

/// The coordinator does not ask for kinds that would never be filled.
void LimitAdsToFill() {
    if (StandIns::AdPlugin().fill != AdPluginControls::Fill::Rewarded) return;
    // The mask has one bit for each kind of ad; this leaves only the rewarded one set.
    AdsHelper::Instance->currConfig.maskAllowed = 1 << int(AdGroup::Rewarded);
}

/// The record that the level's card holds, with the place that the menu gave it; nullptr for a draft.
const DataOfLevel* InCatalogue(const LevelFolders::Card& card) {
    if (card.level.draft) return nullptr;
    return DavirGameCtrl::Instance->DataController->MenuOf(card.level).GetLevelById(card.level.Id);
}

void UseSystemLocale() {
    const auto locale = System::UserLocale();
    device.languageCode = locale.language;
    device.countryCode = locale.country;
}

void ApplyEntry(const Entry& entry) {
    auto& game = *DavirGameCtrl::Instance;
    if (!entry.language.empty()) game.ChooseLanguage(entry.language);
    // The name is copied into the callback, which may run after `entry` is gone.
    if (!entry.level.empty()) game.openFirst = [level = entry.level] { EnterLevel(level); };
}

}  // namespace

void Prepare(const Environment& environment) {
    Files::SetDataFolders(environment.dataFolders);
    // Not from downloaded content, which could cut off its own correction.
    Services::Load(environment.services.empty() ? Files::Find("services.yaml").value_or("services.yaml")
                                                : environment.services);
    if (!environment.home.empty()) Files::SetHome(environment.home);
    if (environment.storesSettings) {
        // The path is built from the home folder, so SetHome has to come before.
        settings.Open(Files::Home() + "/settings.db");
        ContentStore::MountForStart();
    }
    settings.UseDefaults("settings.yaml");
    MutilLanguage::Instance().initRes();

    display.ReserveStrips(0, 0);
    display.SetWindowSize(environment.screenSize);
    if (environment.isRealTime)
        UseSystemLocale();
    else
        device.UseSteppedClock(steppedClockStart);
    frameSeconds = 1.0 / environment.framesPerSecond;
    // A given seed of 0 counts as given, for the optional is asked and not its value. Only a run
    // in real time without a seed is left unseeded.
    if (environment.seed || !environment.isRealTime) SeedRandom(environment.seed.value_or(0));

    ReadGameState = DavirGameCtrl::StateForSdk;
    StandIns::Install(environment.ads != Ads::None);
    if (environment.ads == Ads::Rewarded) StandIns::AdPlugin().fill = AdPluginControls::Fill::Rewarded;
    if (environment.ads == Ads::Faulty) {
        StandIns::AdPlugin().faultPercent = 20;
        // Seeded like the game itself, so that the same faults can be had again.
        StandIns::AdPlugin().faults.seed(environment.seed.value_or(0));
    }
    if (environment.keepsEvents) StandIns::KeepEventsIn(Files::Home() + "/events.jsonl");
}

void Launch(const Entry& entry) {
    // Set on the class before the scene file creates the manager, which could otherwise start with
    // the old value.
    SDKManager::showsSplash = entry.showsSplash;
    Instantiate("sdk.yaml", scene.Root());
    LimitAdsToFill();
    if (entry.drawsAds) Instantiate("views/Ads/Simulator.yaml", scene.Root());
    if (Services::debug_overlays) Instantiate("views/Debug/Overlays.yaml", scene.Root());
    SDKManager& sdk = *SDKManager::Instance;
    // The game scene is not loaded here in this case, and ApplyEntry needs the game's instance, so
    // it waits for the signal. The entry is captured by value because it may be the caller's
    // temporary.
    if (entry.showsSplash) return sdk.OnSceneActive.Add(&sdk, [entry] { ApplyEntry(entry); });
    Instantiate(sdk.gameScene, scene.Root());
    ApplyEntry(entry);
}

void LaunchToMenu() {
    constexpr int mostFrames = 600;
    Launch();
    // Takes the place of whatever would be opened first, so that the menu is what comes up.
    DavirGameCtrl::Instance->openFirst = [] {};
    for (int frames = 0; !UICtrl::Instance->GetActiveScreen(); ++frames) {
        if (frames == mostFrames) return LogError("the game did not start");
        Step();
    }
}

void LoadGameAlone() {
    Instantiate("ads.yaml", scene.Root());
    LimitAdsToFill();
    Instantiate("scenes/game.yaml", scene.Root());
    DavirGameCtrl::Instance->difficultyLevel->Initialize();
}

bool EnterLevel(std::string_view name) {
    auto folder = LevelFolders::Find(name);
    if (!folder) return false;
    auto card = LevelFolders::CardOf(*folder);
    if (!card) {
        LogError("there is no " + LevelFolders::File(*folder, "card.yaml") + "; `draft: true` is enough for a start");
        return false;
    }
    auto listed = InCatalogue(*card);
    // A copy, so that setting the folder leaves the catalogue's record as it is. Drafts and levels
    // that the catalogue does not know use the card's own record.
    DataOfLevel level = listed ? *listed : card->level;
    level.folder = *folder;
    DavirGameCtrl::Instance->LoadNewLevel(level, true);
    return DavirGameCtrl::CurrentLevel() != nullptr;
}

void Step(int frames) {
    for (; frames > 0; --frames) {
        // The clock moves first, so the frame already sees its new time.
        device.Step(frameSeconds);
        scene.Frame(frameSeconds);
    }
}

void Shutdown() {
    scene.Clear();
    ContentStore::OnClosed();
}

}  // namespace Startup
