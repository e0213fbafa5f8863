// One player, from a fresh install to the last card: every level is reached by winning the one before it.
#include "app/play/names.h"
#include "app/play/play.h"
#include "core/level/level.h"
#include "core/player/data_ctrl.h"
#include "core/player/level_folders.h"
#include "core/player/level_progress.h"
#include "core/player/menu_order.h"
#include "engine/base/numbers.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/json_decoder.h"
#include "sdk/foundation/service_settings.h"
#include "tests/support/game_test.h"
#include "tests/support/loopback_server.h"

namespace {

// Plays the game from first launch through its lists of levels with winning scripts, then checks
// stars, gold and the events that a local server received. SetUp writes the server's address into
// the services file before Prepare is handed that file. WinInTurn fills stars and wins, and waits
// through Until, which clears ads and invitations away before it asks its condition. The test
// moves between lists with UntilScreen and finally holds what was collected against the saved
// progress and the server's records.
class WholeBook : public testing::Test {
  protected:
    void SetUp() override {
        server.Answer("/push", {.body = R"({"status":1})"});
        const std::string services = testing::TempDir() + "/services.yaml";
        Files::Write(services, "ingest_address: " + server.Url());
        Startup::Prepare({.dataFolders = {"data", "build/made"},
                          .home = testing::TempDir(),
                          .storesSettings = true,
                          .screenSize = {540, 960},
                          .services = services,
                          .ads = Startup::Ads::All});
        Startup::Launch({.showsSplash = true, .drawsAds = true});
    }
    void TearDown() override {
        ResetWorld();
        Services::Reset();
    }

    static bool Run(const std::string& script, const std::string& file = "") {
        return Play({.script = script, .file = file, .savePicture = [](auto&) { return true; }}).Run();
    }
    static bool IsShown(const std::string& name) { return std::ranges::any_of(FindAnywhere(name), &Object::IsActive); }
    static bool IsOpen(PopupState popup) { return UICtrl::Instance && UICtrl::Instance->IsOpen(popup); }

    /// Lets time pass until this holds, closing the ads and invitations that come in between.
    bool Until(const std::function<bool()>& holds) {
        // Each round deals with at most one interruption and asks holds() only when it finds none,
        // so true also means that nothing known is in the way. The limit of 3600 counts rounds;
        // waits inside the scripts come on top.
        for (int frames = 0; frames < 60 * 60; ++frames) {
            if (IsShown("CloseAd")) {
                ++adsClosed;
                Run("wait 5");  // a second ad may open over the first
                // Counted again after the wait, because an ad may have opened or gone meanwhile.
                // With two active the tap goes to CloseAd#2 and a later round finds the other;
                // with none there is no tap.
                const auto cards = std::ranges::count_if(FindAnywhere("CloseAd"), &Object::IsActive);
                if (cards > 0) Run("tap CloseAd#" + std::to_string(cards) + "; wait 0.5");
            } else if (IsShown("Panel/NotNow")) {
                Run("wait 1; tap Panel/NotNow; wait 0.5");
            } else if (IsOpen(PopupState::EasterCelebreation) || IsOpen(PopupState::RewardExchange)) {
                Run("wait 1; tap Close; wait 0.5");
            } else if (holds()) {
                return true;
            }
            Startup::Step();
        }
        ADD_FAILURE() << "stuck. On screen:\n" << CaptionsOnScreen();
        return false;
    }
    // UICtrl must exist by now, as the condition reads it unchecked. The wait gives late ads time
    // to appear, and the second Until, whose condition is true at once, is there only to close
    // them.
    bool UntilScreen(ScreenState state) {
        return Until([&] {
                   auto screen = UICtrl::Instance->GetActiveScreen();
                   return screen && screen->screenState == state && !UICtrl::Instance->GetPopup<PopupUI>();
               }) &&
               Run("wait 4") && Until([] { return true; });
    }

    /// The first of these levels is being entered; each win's button leads to the next, or to a golden card.
    void WinInTurn(const std::vector<DataOfLevel*>& levels) {
        auto isLeft = [&](auto level) { return !stars.contains(LevelFolders::Of(*level)); };
        // The loop has no step of its own: the search moves next past levels that have stars.
        // After a golden card next still has none, so the same level is sought again.
        for (auto next = levels.begin(); (next = std::find_if(next, levels.end(), isLeft)) != levels.end();) {
            // A reference to the game's own record, so it follows the game to whichever level
            // comes up during the wait.
            const DataOfLevel& data = DavirGameCtrl::Instance->LevelCtrl->dataOfLevel;
            ASSERT_TRUE(Until([&] {
                auto current = DavirGameCtrl::CurrentLevel();
                auto screen = UICtrl::Instance->GetActiveScreen();
                const bool isInMenu = screen && screen->screenState != ScreenState::GamePlay;
                if (isInMenu && !UICtrl::Instance->GetPopup<PopupUI>()) DavirGameCtrl::Instance->LoadNewLevel(**next);
                // The level just won already has stars, so this stays false until another has
                // taken its place and the loading popup has closed.
                return current && isLeft(&data) && !IsOpen(PopupState::Loading);
            }));
            const std::string folder = LevelFolders::Of(data);
            SCOPED_TRACE(folder);
            // A level out of turn is accepted only if checkSpecialLevel knows its Id.
            if (folder != LevelFolders::Of(**next)) EXPECT_TRUE(DifficultyLevel::Instance->checkSpecialLevel(data.Id));
            if (DavirGameCtrl::HasHintList()) {
                auto& level = *DavirGameCtrl::CurrentLevel();
                EXPECT_TRUE(level.GetHint() && !level.GetHints().empty()) << "it tells no solution";
            }
            UserData::SetHintPoints(3);  // as each play expects
            if (!Run("", *Files::Find(LevelFolders::File(folder, "win.play")))) {
                ADD_FAILURE() << "not won";
                DavirGameCtrl::Instance->LevelCtrl->OnSkipLevel();  // to hear of the later ones too
            }
            // Stars and place are read before the tap on Claim, which leads on to another level
            // and so changes data.
            stars[folder] = DavirGameCtrl::CurrentLevel()->GetStars();
            wins.push_back(data.Index);
            ASSERT_TRUE(Until([] { return IsOpen(PopupState::Win); }) && Run("wait 1; tap Claim"));
        }
    }

    LoopbackServer server;
    std::vector<int> wins;  // by their places in the book
    std::map<std::string, int> stars;
    int adsClosed = 0;
};

TEST_F(WholeBook, IsWonFromAFreshInstallAndTheServerAgrees) {
    ASSERT_TRUE(Until([] { return DavirGameCtrl::CurrentLevel() && !IsShown("Splash"); }));
    auto& catalogue = *DavirGameCtrl::Instance->DataController;
    const int firstGold = GameRes::getRes(RES_type::GOLD, 0);

    // A fatal failure inside WinInTurn returns only from WinInTurn, so each call is wrapped to end
    // the test as well.
    ASSERT_NO_FATAL_FAILURE(WinInTurn(MenuOrder::Arrange(catalogue, true)));
    ASSERT_TRUE(UntilScreen(ScreenState::MainMenuBook));
    ASSERT_NO_FATAL_FAILURE(WinInTurn(MenuOrder::Arrange(catalogue, false)));
    ASSERT_TRUE(UntilScreen(ScreenState::MainMenuBook) && Run("wait for popup DailyGift; wait 1; tap Close; wait 1"));
    ASSERT_TRUE(UntilScreen(ScreenState::MainMenuBook) && Run("tap Event"));
    ASSERT_TRUE(UntilScreen(ScreenState::MainMenuEasterEvent) && Run("tap Stop(Level 1)"));
    std::vector<DataOfLevel*> road;
    for (auto& level : catalogue.levels_Event.data) road.push_back(&level);
    ASSERT_NO_FATAL_FAILURE(WinInTurn(road));
    ASSERT_TRUE(UntilScreen(ScreenState::MainMenuEasterEvent) && Run("wait 60"));

    int countedStars = 0;
    for (auto& card : LevelFolders::ReadCards()) {
        if (card.level.draft) continue;
        SCOPED_TRACE(card.folder);
        // Without this stop, stars[card.folder] below would quietly add a zero for a card that was
        // not won.
        ASSERT_TRUE(stars.contains(card.folder));
        if (card.level.isOfEvent) EXPECT_EQ(settings.GetInt("EventLevel" + std::to_string(card.level.Id)), 2);
        EXPECT_EQ(LevelProgress::Stars(card.level), stars[card.folder]);
        const GameModeState mode = card.level.gameModeState;  // rooms and events bring none towards golden cards
        const bool counts = !card.level.isOfEvent && (mode == GameModeState::Normal || mode == GameModeState::Story);
        if (counts) countedStars += stars[card.folder];
    }
    constexpr int reward = 50, lists = 3;  // the way back to the menu after a list's last level pays once more
    // Ten wins, for example, would have to bring 50 * (10 + 3) = 650 on top of firstGold. Golden
    // cards are among the wins.
    EXPECT_EQ(GameRes::getRes(RES_type::GOLD, 0), firstGold + reward * (int(wins.size()) + lists));
    EXPECT_GT(adsClosed, 0);

    int sequence = 0, reportedStars = 0;
    std::vector<int> reportedWins;
    for (auto& request : server.Requests("/push"))
        for (auto line : Split(request.body, '\n')) {
            const JsonValue record = JsonDecoder::DecodeText(line);
            // Ids must run 1, 2, 3 and on across all requests in the order received, so a lost,
            // doubled or swapped record shows here.
            EXPECT_EQ(record["sequenceId"].Int(), ++sequence);
            if (record["eventData"]["result"].Text() != "win") continue;
            reportedWins.push_back(record["eventData"]["level"].Int());
            reportedStars = record["balance_star"].Int();
        }
    EXPECT_EQ(reportedWins, wins);
    EXPECT_EQ(reportedStars, countedStars);
}

}  // namespace
