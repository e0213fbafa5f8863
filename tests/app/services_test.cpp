// The whole game against servers on loopback.
#include <filesystem>

#include "app/play/conditions.h"
#include "core/level/level.h"
#include "core/player/level_progress.h"
#include "engine/base/numbers.h"
#include "sdk/foundation/json_decoder.h"
#include "sdk/foundation/service_settings.h"
#include "sdk/startup/sdk_manager.h"
#include "tests/support/game_test.h"
#include "tests/support/loopback_server.h"
#include "tests/support/recorded_events.h"

class GameServicesTest : public GameTest {
  protected:
    /// A new run of the same player, with these lines as its services file.
    void Restart(const std::string& services) {
        // The running game must be shut down before the next is prepared. Its home stays the same
        // folder, which is how a later run can find what an earlier one kept.
        Startup::Shutdown();
        const std::string file = testing::TempDir() + "/services.yaml";
        Files::Write(file, services);
        Startup::Prepare({.dataFolders = {"data", "build/made"}, .home = testing::TempDir(), .services = file});
        Startup::LaunchToMenu();
        // The old pointer belongs to the game that was shut down.
        game = DavirGameCtrl::Instance.Get();
    }
    void TearDown() override {
        GameTest::TearDown();
        // The addresses set by one test must not reach the next, whose game may have no server.
        Services::Reset();
    }

    LoopbackServer server;
};

TEST_F(GameServicesTest, ARemoteConfigurationTunesTheGameAndHoldsWithTheServerGone) {
    // The order in cf_level becomes the Index: 33 is expected at 1 and 52 at 2.
    server.Answer("/config",
                  {.body = R"({"cf_level": "33,52", "cf_star_level": "52:7", "cf_time_delay_play_game": "3"})"});
    const std::string services = "remote_config: " + server.Url("/config");
    // Enters the level and counts frames until it takes input, at 60 to the second. It gives up
    // after 1200, so 20 seconds means that input did not come.
    const auto secondsUntilInput = [] {
        Startup::EnterLevel("Level/Level52");
        int frames = 0;
        for (; frames < 1200 && !Conditions::TakesInput(); ++frames) Startup::Step();
        return frames / 60.0;
    };
    // A run without remote configuration gives the delay to compare with.
    Restart("country: US");
    const double usualDelay = secondsUntilInput();

    Restart(services);
    // In the first run with the server the new order does not apply yet, while the star time does
    // after a second. The order is expected from the next start on.
    EXPECT_NE(game->DataController->levels.GetLevelById(33)->Index, 1);
    Wait(1);
    EXPECT_EQ(game->LevelCtrl->TimeToGet3Start(52), 7) << "at once";

    // With the server stopped, the values checked below can only come from what the previous run
    // kept.
    server.Stop();
    Restart(services);
    Wait(1);
    EXPECT_EQ(game->DataController->levels.GetLevelById(33)->Index, 1);
    EXPECT_TRUE(LevelProgress::IsUnlocked(*game->DataController->levels.GetLevelById(33)));
    EXPECT_EQ(game->DataController->levels.GetLevelById(52)->Index, 2);
    EXPECT_EQ(game->LevelCtrl->TimeToGet3Start(52), 7);
    EXPECT_NEAR(secondsUntilInput(), usualDelay + 3, 0.1);
}

TEST_F(GameServicesTest, ALevelWaitsBeneathAnUpdateNotice) {
    Restart("country: US");
    Startup::EnterLevel("Level/Level52");
    Wait(8);
    auto& level = *DavirGameCtrl::CurrentLevel();
    auto& sdk = *SDKManager::Instance;
    // Returns how far the level's countdown fell around a notice shown for 5 seconds. The start is
    // read once the notice is up.
    const auto secondsBeneathNotice = [&] {
        sdk.showUpdate(99, 1, "a.b", "", "", "");
        Wait(0.1);
        const float before = level.countdown;
        Wait(5);
        sdk.updateGameController->onclickClose();
        Wait(0.1);
        return before - level.countdown;
    };
    // The countdown stands still for the 5 seconds and runs only in the last 0.1 after closing.
    EXPECT_NEAR(secondsBeneathNotice(), 0.1, 0.05);
    EXPECT_FALSE(level.IsPaused);
    Open<PopupUI>(PopupState::Pause);
    // With the pause popup beneath it, closing the notice does not resume the level, so not even
    // that last 0.1 passes.
    EXPECT_EQ(secondsBeneathNotice(), 0);
    EXPECT_TRUE(level.IsPaused) << "its own card is still open";
}

TEST_F(GameServicesTest, DownloadedContentCannotChooseTheServers) {
    const std::string label = testing::TempDir() + "/content/all";
    // The manifest's slot 0 is the subfolder '0' that holds the files below.
    Files::Write(label + "/manifest.json", R"({"slot": 0, "files": []})");
    Files::Write(label + "/0/services.yaml", "content_address: https://example.org");
    Startup::Shutdown();
    Startup::Prepare({.dataFolders = {"data", "build/made"}, .home = testing::TempDir(), .storesSettings = true});
    // The downloaded file is the one found under this name, which makes the next line meaningful:
    // being found is not enough for its address to be used.
    EXPECT_TRUE(Files::Find("services.yaml")->starts_with(label));
    EXPECT_EQ(Services::content_address.Get(), "");
}

TEST_F(GameServicesTest, QuickClosesLeaveDownloadedContentInUse) {
    const std::string label = testing::TempDir() + "/content/all";
    Files::Write(label + "/manifest.json", R"({"slot": 0, "files": []})");
    Files::Write(label + "/0/downloaded.txt", "");
    // Six starts are more than the three after which content that does not open is dropped. Here
    // the game is closed before any launch, and that must not count against the content.
    for (int start = 0; start < 6; ++start) {
        Startup::Shutdown();
        Startup::Prepare({.dataFolders = {"data", "build/made"}, .home = testing::TempDir(), .storesSettings = true});
        EXPECT_TRUE(Files::Find("downloaded.txt")) << start;
    }
}

TEST_F(GameServicesTest, ADownloadedBookThatDoesNotOpenIsLeftOutAfterThreeStarts) {
    int labels = 0;
    // Starts the game four times with this downloaded view and returns one mark for each start,
    // '+' where a screen was open after 3 seconds and '-' where none was.
    const auto opens = [&](const std::string& view, bool isKilled) {
        // Each call gets a folder name of its own, from 1 to 6, so failures noted for one label
        // are not confused with the next.
        const std::string label = testing::TempDir() + "/content/" + std::to_string(++labels);
        Files::Write(label + "/manifest.json", R"({"slot": 0, "files": []})");
        Files::Write(label + "/0/views/MainMenuBook.yaml", view);
        std::string opened;
        for (int start = 0; start < 4; ++start) {
            // A killed game gets no orderly shutdown, so only its scene is cleared. Failed starts
            // must be counted in both cases.
            isKilled ? scene.Clear() : Startup::Shutdown();
            Startup::Prepare(
                {.dataFolders = {"data", "build/made"}, .home = testing::TempDir(), .storesSettings = true});
            settings.SetInt("first_launch_game", 1);
            Startup::Launch();
            Wait(3);
            opened += UICtrl::Instance->GetActiveScreen() ? "+" : "-";
        }
        Startup::Shutdown();
        // The broken views may log errors on purpose here, so they are taken away before the next
        // call.
        TakeErrors();
        std::filesystem::remove_all(label);
        return opened;
    };
    for (bool isKilled : {false, true}) {
        // Three starts without a screen, then the fourth leaves the download out and opens.
        EXPECT_EQ(opens("{object: NoScreen}", isKilled), "---+");
        EXPECT_EQ(opens("{object: Bare, components: [UIScreenMainMenuBook]}", isKilled), "---+");
        EXPECT_EQ(opens("- {object: x", isKilled), "++++") << "the shipped one beneath it";
    }
}

TEST_F(GameServicesTest, ThreeLevelsPlayedOfflineArriveInOrderOnceOnline) {
    server.Answer("/push", {.body = R"({"status":1})"});
    // The server goes offline only after its answer is set, and all three levels are played before
    // it starts again.
    server.Stop();
    Restart("ingest_address: " + server.Url());
    Wait(3);
    for (auto level : {"Level/Level52", "Level/Level33", "LevelStory/Level14"}) {
        Startup::EnterLevel(level);
        Wait(5);
        game->ReturnToMenu();
        Wait(3);
    }
    server.Start();
    Startup::EnterLevel("Level/Level52");
    Wait(1);

    std::string events;
    // The count runs on across the requests, so a lost, repeated or reordered record shows as a
    // wrong sequenceId.
    int id = 0;
    for (auto& request : server.Requests("/push"))
        for (auto line : Split(request.body, '\n')) {
            const JsonValue record = JsonDecoder::DecodeText(line);
            EXPECT_EQ(record["sequenceId"].Int(), ++id);
            EXPECT_EQ(record["balance_singleHint"].Int(), 3);
            // Shortens each record to its name and the first letter of its mode, or '-' without
            // one: a level_start in a mode beginning with N becomes 'level_startN'.
            events += record["eventName"].Text() + record["eventData"]["mode"].Text("-").substr(0, 1) + " ";
        }
    // Three visits give start, play and end each. The return to Level52 adds only a level_play in
    // its one second.
    EXPECT_EQ(events,
              "first_open- session_start- level_startN level_playN level_endN level_startN level_playN level_endN "
              "level_startS level_playS level_endS level_playN ");
}

TEST_F(GameServicesTest, OnlyTheFirstWinOfALevelOfTheBookIsAnAchievementAndStepsNameTheirLevel) {
    server.Answer("/push", {.body = R"({"status":1})"});
    Restart("ingest_address: " + server.Url());
    Wait(3);
    // Created after the restart, so that it records what happens from here on.
    RecordedEvents attribution("attribution");
    for (auto folder : {"LevelStory/Level14", "EventHallowen/Level1", "HomeDecor/Level79", "HomeDecor/Level79",
                        "Level/Level52", "Level/Level52"}) {
        Startup::EnterLevel(folder);
        Wait(1);
        // The step has to be added before the level is won, as the event sent afterwards carries
        // it as 'process'.
        DavirGameCtrl::CurrentLevel()->AddPassStep("hint_1");
        game->LevelCtrl->OnSkipLevel();
        Wait(3);
        game->ReturnToMenu();
        Wait(3);
    }
    // Six wins of four different levels give two achievements, so neither every win nor every new
    // level counts as one.
    EXPECT_EQ(attribution.Count("af_level_achieved"), 2);
    const auto requests = server.Requests("/push");
    ASSERT_FALSE(requests.empty());
    EXPECT_EQ(JsonDecoder::DecodeText(requests.back().body)["eventData"]["process"].Text(), "hint_1");
}
