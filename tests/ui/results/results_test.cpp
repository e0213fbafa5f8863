// What follows a level: coins, the next one, a second chance. Each is given once, however fast the fingers.
#include "core/audio/audio_ctrl.h"
#include "core/level/staged_level.h"
#include "core/player/level_progress.h"
#include "core/views/gameplay_screen.h"
#include "engine/graphics/painter.h"
#include "engine/screen/display.h"
#include "sdk/foundation/game_res.h"
#include "tests/support/game_test.h"
#include "ui/gameplay/level_offers.h"
#include "ui/menu/ui_screen_main_menu_book.h"
#include "ui/results/ui_popup_lose.h"
#include "ui/results/ui_popup_win.h"

namespace {

// Plays the levels of a two-level book and checks what follows an ending: coins, stored stars and
// unlocks, the next level, popups, music and the loading screen. Play stores a star for a level
// and loads it, End opens a result popup over the running level, and ClickAll presses its buttons
// with no Wait between them, so that the popup's own guards against a second press are tested.
// Wait then lets the game's frames run until the outcome can be read. Some tests call TearDown and
// SetUp for each case to start from nothing; the others keep one game, so gold and progress carry
// over from case to case.
class ResultsTest : public GameTest {
  protected:
    void SetUp() override {
        GameTest::SetUp();
        ForgetLevels();
        PlayerPrefsUtil::cf_level = std::string();
        // Two levels are enough for both outcomes: after 901 there is a next one, after 902 the
        // book is at its end.
        Fill(game->DataController->levels, {firstLevel, lastLevel});
        game->UIController->ShowScreen(ScreenState::MainMenuBook);
        Wait(0.1);
    }
    static constexpr int firstLevel = 901, lastLevel = 902;

    /// In the running level with this id, which is as good as won.
    void Play(int id) {
        // The progress is stored before the level is loaded. Its single star also lets a test tell
        // it from a real win, which stores three.
        UserData::UpdateLevelProgress(id, 1, GameModeState::Normal);
        game->LoadNewLevel(*game->DataController->levels.GetLevelById(id), true);
        Wait(0.1);
    }
    // Opens a result popup directly instead of waiting for the level to bring it. A level has to
    // be loaded, since its data is handed to the popup. The half second lets the popup settle
    // before buttons are pressed.
    template <class T>
    T& End(PopupState state) {
        auto& popup = Open<T>(state);
        popup.SetDataOfLevel(game->LevelCtrl->dataOfLevel);
        popup.SetFinalMessage({});
        Wait(0.5);
        return popup;
    }
    /// Faster than any frame.
    static void ClickAll(const Component& popup, const std::vector<const char*>& names) {
        // All buttons are found before the first is pressed, so a click that changes the popup
        // cannot keep a later name from being found.
        std::vector<Button*> buttons;
        for (auto name : names) buttons.push_back(popup.object->FindBelow(name)->Get<Button>());
        for (auto button : buttons) button->Click();
    }
    /// With the golden cards that are configured now.
    void OpenBookAnew() {
        // SetUp has already shown the book, with the configuration of that moment. A test that
        // configures golden cards afterwards has to call this, and the book must still be the
        // active screen, as the result of the cast is used unchecked.
        game->difficultyLevel->Initialize();
        dynamic_cast<UIScreenMainMenuBook*>(game->UIController->GetActiveScreen())->Initialize(*game->UIController);
    }
    static int Gold() { return GameRes::getRes(RES_type::GOLD, 0); }
};

TEST_F(ResultsTest, ATimeLimitFromRemoteConfigurationHasAllItsStars) {
    // Both settings have to be in place before loadDataLevel and before the level is loaded.
    ABTestConfigure::CF_001 = std::string(R"({"configTimeOfLevels": {"901": 30}})");
    PlayerPrefsUtil::cf_star_level = std::string("901:20");
    game->LevelCtrl->loadDataLevel();
    Play(firstLevel);
    // The level lasts 30 seconds. The first star goes out with 20 left, the second halfway from
    // there to the end, with 10 left. After some 22 seconds about 8 are left, so one star still
    // shines.
    Wait(1 + 22);
    EXPECT_EQ(GameplayScreen::Current()->CheckStar(), 1) << "the second goes out halfway between the first and the end";
}

TEST_F(ResultsTest, AWinIsPaidOnceAndLeadsOnOnce) {
    struct Case {
        int level;
        std::vector<const char*> taps;
        // The gold owned at the end, and the id of the level that then runs; 0 when none does.
        int gold, next;
    };
    // The first press decides and the later ones change nothing: "ClaimTwice" followed by "Claim"
    // stays at 100, and "Home" pays the plain 50 but leads to no level. The rows of the last level
    // hold 50 more than the same press on the first, because that one is played before: 50 + 50 =
    // 100, and 50 + 100 = 150.
    const Case cases[] = {
        {firstLevel, {"Claim"}, 50, lastLevel},
        {firstLevel, {"Claim", "Claim", "Home"}, 50, lastLevel},
        {firstLevel, {"ClaimTwice"}, 100, lastLevel},
        {firstLevel, {"ClaimTwice", "Claim", "ClaimTwice", "Home"}, 100, lastLevel},
        {firstLevel, {"Home", "Claim"}, 50, 0},
        {lastLevel, {"Claim"}, 100, 0},
        {lastLevel, {"ClaimTwice", "Home"}, 150, 0},
    };
    for (auto& [level, taps, gold, next] : cases) {
        // The framework has already run SetUp once, so tearing down first keeps the two in pairs,
        // and each case counts its gold from zero.
        TearDown();
        SetUp();
        if (level == lastLevel) Play(firstLevel);
        Play(level);
        auto& popup = End<UIPopupWin>(PopupState::Win);
        std::string about = std::to_string(level);
        for (auto tap : taps) about += std::string(" ") + tap;
        ClickAll(popup, taps);
        Wait(4);
        EXPECT_EQ(Gold(), gold) << about;
        // The level's id is read only while a level runs, so 0 stands for having left play.
        EXPECT_EQ(DavirGameCtrl::CurrentLevel() ? game->LevelCtrl->levelId : 0, next) << about;
        // The popup may hold the game's time. Whichever button closed it, that hold has to be
        // gone.
        EXPECT_FALSE(gameTime.IsStill()) << about;
        EXPECT_FALSE(IsOpen(PopupState::Win)) << about;
        EXPECT_FALSE(IsOpen(PopupState::Loading)) << about;
    }
}

TEST_F(ResultsTest, AGoldenCardLeadsBackToTheStories) {
    // Makes the last level of the book a golden card. The book has to be opened anew after this to
    // take it in.
    PlayerPrefsUtil::cf_level_special = std::to_string(lastLevel);
    Fill(game->DataController->levelStorys, {1, 2}, GameModeState::Story);
    OpenBookAnew();
    // Unlike Play it stores no progress and takes any list, so the stars of the stories stay under
    // the test's control.
    auto play = [&](Levels& list, int id) {
        game->LoadNewLevel(*list.GetLevelById(id), true);
        Wait(0.1);
    };
    // Story 1 is played and given its stars before the card, so the way back after the card's win
    // is story 2, although the card itself belongs to the book.
    play(game->DataController->levelStorys, 1);
    UserData::UpdateLevelProgresStorys(1, 3);
    play(game->DataController->levels, lastLevel);
    ClickAll(End<UIPopupWin>(PopupState::Win), {"Claim"});
    Wait(4);
    EXPECT_TRUE(LevelProgress::IsStory(game->LevelCtrl->dataOfLevel));
    EXPECT_EQ(game->LevelCtrl->levelId, 2);
}

TEST_F(ResultsTest, AWinTellsWhatItBringsNearer) {
    struct Case {
        int stars;
        int reached;  // on the event's road; 0 for a level of the book
        const char* told;
        float part;
    };
    // A golden card costs 5 stars here: with 3 owned, 2 are missing and the bar stands at 3/5 =
    // 0.6. On the event's road the number is the level to be won next, so 4 means three wins out
    // of five, again 0.6, and 6 means five wins, which fill the bar.
    for (auto [stars, reached, told, part] : {Case{0, 0, "5<sprite=star-small> to the next golden card!", 0},
                                              {3, 0, "2<sprite=star-small> to the next golden card!", 0.6f},
                                              {5, 0, "A golden card waits for you!", 1},
                                              {5, 4, "Win level 5, and it opens!", 0.6f},
                                              {5, 6, "A gift for you", 1}}) {
        TearDown();
        SetUp();
        MutilLanguage::Instance().setLang("en");
        PlayerPrefsUtil::cf_level_special = std::to_string(lastLevel);
        PlayerPrefsUtil::cf_star_level_special = std::string("5");
        OpenBookAnew();
        // A story holds at most three stars, so the total is spread over two: 5 becomes 3 and 2,
        // while 3 becomes 3 and 0.
        UserData::UpdateLevelProgresStorys(1, std::min(stars, 3));
        UserData::UpdateLevelProgresStorys(2, std::max(stars - 3, 0));
        PlayerPrefsUtil::levelEvent = reached;
        auto& popup = Open<UIPopupWin>(PopupState::Win);
        popup.SetDataOfLevel({.Id = firstLevel, .isOfEvent = reached > 0});
        popup.SetStars(3);
        // Long enough for the bar to come to rest; its final amount is what gets compared.
        Wait(5);
        EXPECT_EQ(popup.object->FindBelow("News")->Find("Text")->Get<Label>()->text, told);
        EXPECT_FLOAT_EQ(popup.object->FindBelow("News")->FindBelow("Fill")->Get<Image>()->amount, part) << told;
        EXPECT_EQ(popup.object->FindBelow("Waiting")->IsActive(), part == 1) << told;
    }
}

TEST_F(ResultsTest, StarsLandOneAfterTheOther) {
    for (int stars : {0, 1, 2, 3}) {
        Play(firstLevel);
        auto& popup = End<UIPopupWin>(PopupState::Win);
        popup.SetStars(stars);
        std::string shown;
        // The looks come 1.4, 1.6, 2.05 and 2.5 seconds after SetStars. Each adds one digit, the
        // number of stars lit by then, so three stars read "0123" and a single one "0111".
        for (double wait : {1.4, 0.2, 0.45, 0.45}) {
            Wait(wait);
            int lit = 0;
            for (auto star : {"Star1/Lit", "Star2/Lit", "Star3/Lit"})
                lit += popup.object->Find("Panel/Stars")->Find(star)->IsActive();
            shown += std::to_string(lit);
        }
        const char* expected[] = {"0000", "0111", "0122", "0123"};
        EXPECT_EQ(shown, expected[stars]);
        popup.Hide();
    }
}

TEST_F(ResultsTest, AsksForARatingWhenItIsTime) {
    struct Case {
        const char* about;
        // With byLevel at 0 the question depends on the count of wins, with 1 on the list of
        // levels. Level and wins are the values before the win.
        int byLevel, level, wins;
        bool isAsked;
        int winsAfter;
    };
    // A question starts the count again, and the win at hand is then counted: 10 wins become 1.
    // Without a question the count just grows, 9 to 10 or 10 to 11. The question after the first
    // level is the exception, where 1 becomes 2.
    const Case cases[] = {
        {"first", 0, 1, 0, false, 1},
        {"after the first level", 0, 2, 1, true, 2},
        {"nine wins later", 0, 11, 9, false, 10},
        {"ten wins later", 0, 12, 10, true, 1},
        {"listed", 1, 7, 0, true, 1},
        {"between two that are listed", 1, 8, 10, false, 11},
    };
    for (auto& one : cases) {
        PlayerPrefsUtil::cf_show_rate_pass_level = one.byLevel;
        PlayerPrefsUtil::cf_level_show_rate = std::string("3,7,12");
        GameRes::SetLevel(Level_type::Common, one.level);
        PlayerPrefsUtil::count_level_win = one.wins;
        Play(firstLevel);
        auto& popup = End<UIPopupWin>(PopupState::Win);
        EXPECT_EQ(PlayerPrefsUtil::count_level_win, one.winsAfter) << one.about;
        EXPECT_EQ(GameRes::GetLevel(Level_type::Common), one.level + 1) << one.about;
        // Makes an ad due at the next level's start, so that its absence after a question means
        // something.
        AdsHelper::Instance->currConfig.fullLevelStart = AdsHelper::Instance->currConfig.fullDefaultNumover = 1;
        popup.Claim();
        // An ad would hold the game's time. Exactly one of the two is expected: the question, with
        // time running, or time standing still.
        EXPECT_NE(gameTime.IsStill(), one.isAsked) << one.about << ": no ad after the question";
        Wait(210);
    }
}

TEST_F(ResultsTest, AWinThatIsLeftBeforeItsCoinsAreTakenIsPaidOnce) {
    int gold = 0;
    for (bool sawPopup : {false, true}) {
        Play(firstLevel);
        DavirGameCtrl::CurrentLevel()->BeginEnding(LevelResult::Win);
        if (sawPopup) End<UIPopupWin>(PopupState::Win);
        gold += 50;
        // The first return to the menu pays the 50 that are owed; the second must find nothing
        // left to pay.
        for (int visit = 0; visit < 2; ++visit) {
            game->ReturnToMenu();
            Wait(3);
            EXPECT_EQ(Gold(), gold) << sawPopup;
        }
    }
    // Both wins are owed when the popup opens, as loading the level again does not drop the first.
    // One claim therefore brings 50 + 50.
    for (int win = 0; win < 2; ++win) {  // the first is left for the level again
        Play(firstLevel);
        DavirGameCtrl::CurrentLevel()->BeginEnding(LevelResult::Win);
    }
    ClickAll(End<UIPopupWin>(PopupState::Win), {"Claim"});
    Wait(4);
    EXPECT_EQ(Gold(), gold + 100);
}

TEST_F(ResultsTest, EventLevelsOpenTheNextOneOfTheirOwn) {
    struct Case {
        int won, open, openAfter;
    };
    // Winning the level that is open, 5, opens 6. Winning 3 again must not move the road, neither
    // forward nor back.
    for (auto [won, open, openAfter] : {Case{5, 5, 6}, {3, 5, 5}}) {
        PlayerPrefsUtil::levelEvent = open;
        game->LoadNewLevel({.Id = won, .Index = won, .isOfEvent = true, .folder = "Level/Level901"}, true);
        DavirGameCtrl::CurrentLevel()->BeginEnding(LevelResult::Win);
        EXPECT_EQ(PlayerPrefsUtil::levelEvent, openAfter);
        // The same id in the book and in the event names two different levels, so progress in one
        // must not show in the other.
        const DataOfLevel inBook{.Id = won}, inEvent{.Id = won, .isOfEvent = true};
        EXPECT_TRUE(LevelProgress::IsUnlocked(inEvent) && LevelProgress::Stars(inEvent) > 0);
        EXPECT_FALSE(LevelProgress::IsUnlocked(inBook) || LevelProgress::Stars(inBook) > 0);
        EXPECT_EQ(settings.GetInt("EventLevel" + std::to_string(won)), 2);
    }
}

TEST_F(ResultsTest, TheDevelopersSwitchOpensEveryLevel) {
    constexpr int locked = 77;
    // The switch is static and outlives the loop, so the round that turns it off comes last.
    for (bool isOn : {true, false}) {
        DavirGameCtrl::isTest = isOn;
        EXPECT_EQ(UserData::IsUnlockedLevel(locked, GameModeState::Normal), isOn);
        EXPECT_EQ(UserData::IsUnlockedLevelStory(locked), isOn);
    }
}

TEST_F(ResultsTest, AWinIsStoredAndTheControlsAreLockedAsSoonAsItsEndingBegins) {
    Play(firstLevel);
    DavirGameCtrl::CurrentLevel()->BeginEnding(LevelResult::Win);
    // There is no Wait after BeginEnding: the result has to be stored within that call, and
    // quitting during the ending loses nothing. Three stars replace the one that Play stored.
    EXPECT_EQ(UserData::GetLevelStarCount(firstLevel, GameModeState::Normal), 3);
    EXPECT_TRUE(UserData::IsUnlockedLevel(lastLevel, GameModeState::Normal));
    Tap(*game->UIController->GetActiveScreen(), "Pause");
    EXPECT_FALSE(IsOpen(PopupState::Pause));
}

TEST_F(ResultsTest, ATouchBringsTheResultOnceTheEndingIsKnownUnlessItBelongsToThePlay) {
    Play(firstLevel);
    game->LevelCtrl->OnSkipLevel();  // which shows no ending
    Wait(1);
    // Wins and losses are known separately: after two wins the first loss is still new. The first
    // win is new as well, since the skipped level before it showed no ending.
    for (auto [isWin, isKnown] : {std::pair(true, false), {true, true}, {false, false}, {false, true}}) {
        Play(firstLevel);
        auto& level = *dynamic_cast<StagedLevel*>(DavirGameCtrl::CurrentLevel());
        isWin ? level.Win() : level.Lose();
        AudioCtrl::Instance().PlayOneShot("yeah");
        // These taps come 0.1 and 0.2 seconds after the end and are probably still aimed at the
        // play. They must not bring the result, not even when the ending is known.
        for (int eagerTaps = 0; eagerTaps < 2; ++eagerTaps) {
            Wait(0.1);
            Tap(*level.object);
        }
        // By now 1.8 seconds have passed. The result is not there by itself yet, so if it is open
        // after the next tap, the tap has brought it.
        Wait(1.6);
        const auto result = isWin ? PopupState::Win : PopupState::Lose;
        EXPECT_FALSE(IsOpen(result));
        Tap(*level.object);
        EXPECT_EQ(IsOpen(result), isKnown);
        if (!isKnown) continue;
        // The ending was cut short, so its sound has to stop with it.
        EXPECT_EQ(std::ranges::count(Sound::Playing(), "yeah"), 0);
        const double now = gameTime.now;
        Wait(1);
        EXPECT_NEAR(gameTime.now, now + 1, 0.01) << "the time runs as before";
    }
}

TEST_F(ResultsTest, ALevelsTuneGoesOnThroughARestartAndEndsWithTheLevel) {
    const std::string tune = Data::Load("music/levels.yaml")["Level/Level52"].text;
    // Exactly once: a tune that plays twice over itself counts as a failure too.
    auto isHeard = [](const std::string& name) { return std::ranges::count(Sound::Playing(), name) == 1; };
    game->LoadNewLevel({.Id = 52, .Index = 1}, true);
    EXPECT_TRUE(isHeard(tune) && !isHeard("BG1"));
    // Started after the tune, this sound marks the order: as long as the tune stands in front of
    // it, the restart has not begun the tune again.
    AudioCtrl::Instance().PlayUIOneShot("clap");
    game->LevelCtrl->ReloadLevel([](bool) {});
    EXPECT_TRUE(isHeard("clap"));
    EXPECT_EQ(Sound::Playing().front(), tune) << "begun anew, it would be younger than the interface's sound";
    game->LevelCtrl->UnloadLevel();
    EXPECT_TRUE(isHeard("BG1") && !isHeard(tune));
}

TEST_F(ResultsTest, APopupDoesNotOutliveItsLevel) {
    Play(firstLevel);
    Tap(*game->UIController->GetActiveScreen(), "Pause");
    // Without a popup that was really open, the check at the end would hold for nothing.
    ASSERT_TRUE(IsOpen(PopupState::Pause));
    game->ReturnToMenu();
    EXPECT_FALSE(IsOpen(PopupState::Pause));
}

TEST_F(ResultsTest, ALostLevelCanBeSkippedForAStar) {
    Play(firstLevel);
    auto& lost = End<UIPopupLose>(PopupState::Lose);
    // "Next" comes first and wins: the level is skipped, and the "Retry" right behind it must not
    // bring it back.
    ClickAll(lost, {"Next", "Retry"});
    Wait(4);
    EXPECT_EQ(UserData::GetLevelStarCount(firstLevel, GameModeState::Normal), 1);
    EXPECT_TRUE(UserData::IsUnlockedLevel(lastLevel, GameModeState::Normal));
    EXPECT_EQ(game->LevelCtrl->levelId, lastLevel);
    auto& last = End<UIPopupLose>(PopupState::Lose);
    EXPECT_FALSE(last.object->FindBelow("Next")->IsActive()) << "there is nothing to skip to";
    Tap(last, "Retry");
    Wait(4);
    EXPECT_EQ(game->LevelCtrl->levelId, lastLevel);
    // The last level was reached by the skip and not through Play, so no star was stored for it,
    // and trying again grants none.
    EXPECT_EQ(UserData::GetLevelStarCount(lastLevel, GameModeState::Normal), 0);
}

TEST_F(ResultsTest, ALevelWaitsForItsOffers) {
    struct Case {
        PopupState popup;
        std::vector<const char*> taps;
        LevelResult result;
        float seconds;
    };
    // Again the first press decides. Confirming the revival adds 60 seconds to the 100 and the
    // level goes on; declining loses it. Confirming the skip counts as a win, while closing that
    // offer or cancelling the restart leaves everything as it was.
    const Case cases[] = {
        {PopupState::Revive, {"Confirm", "Confirm", "Decline"}, LevelResult::None, 60},
        {PopupState::Revive, {"Decline", "Confirm"}, LevelResult::Lose, 0},
        {PopupState::RestartLevel, {"Cancel", "Again"}, LevelResult::None, 0},
        {PopupState::SkipLevel, {"Close", "Confirm"}, LevelResult::None, 0},
        {PopupState::SkipLevel, {"Confirm", "Close"}, LevelResult::Win, 0},
    };
    for (auto& [state, taps, result, seconds] : cases) {
        Play(firstLevel);
        auto& level = *DavirGameCtrl::CurrentLevel();
        level.countdown = 100;
        auto& popup = Open<PopupUI>(state);
        EXPECT_TRUE(level.IsPaused);
        Wait(0.5);
        ClickAll(popup, taps);
        Wait(1.5);
        // The level is held by reference, so the test stops here if it has been replaced, before
        // anything is read from it.
        ASSERT_EQ(DavirGameCtrl::CurrentLevel(), &level) << taps[0];
        EXPECT_EQ(level.Result(), result) << taps[0];
        // An exact comparison: the two seconds waited so far must not have taken anything from the
        // countdown.
        EXPECT_EQ(level.countdown, 100 + seconds) << taps[0];
        EXPECT_FALSE(IsOpen(state)) << taps[0];
        // Gives a won or lost level time to bring what follows before the menu ends it, as the
        // next case uses the same game.
        Wait(3);
        game->ReturnToMenu();
        Wait(2);
    }
}

TEST_F(ResultsTest, ARestartBeginsTheLevelAgain) {
    Play(firstLevel);
    // A Ref turns empty when its object is gone, which proves that the restart built a new level
    // instead of resetting the old one.
    Ref<Level> before = DavirGameCtrl::CurrentLevel();
    auto& popup = Open<PopupUI>(PopupState::RestartLevel);
    Wait(0.5);
    ClickAll(popup, {"Again", "Cancel"});
    Wait(4);
    EXPECT_FALSE(before);
    ASSERT_TRUE(DavirGameCtrl::CurrentLevel());
    EXPECT_TRUE(DavirGameCtrl::CurrentLevel()->IsStarted());
    EXPECT_FALSE(IsOpen(PopupState::RestartLevel));
}

TEST_F(ResultsTest, WhoPlaysAgainHasReadTheOpeningComic) {
    constexpr int storyWithComic = 4;
    const DataOfLevel story{.Id = storyWithComic, .gameModeState = GameModeState::Story};
    auto showsComic = [] { return DavirGameCtrl::CurrentLevel()->object->FindBelow("StartScene")->IsActive(); };
    for (bool isLost : {false, true}) {
        game->LoadNewLevel(story, true);
        Wait(1);
        EXPECT_TRUE(showsComic()) << "as long as it is entered from the menu";
        if (isLost) {
            // The popup is opened by hand, so the level itself has to be told that it is lost.
            DavirGameCtrl::CurrentLevel()->SetResult(LevelResult::Lose);
            Tap(End<UIPopupLose>(PopupState::Lose), "Retry");
        } else {
            Open<PopupUI>(PopupState::RestartLevel);
            Wait(0.5);
            Tap(*game->UIController->GetPopup<PopupUI>(), "Again");
        }
        Wait(5);
        EXPECT_TRUE(DavirGameCtrl::CurrentLevel()->IsStarted());
        EXPECT_FALSE(showsComic()) << isLost;
        // The next round has to enter from the menu again, or its comic would rightly stay away.
        game->ReturnToMenu();
        Wait(2);
    }
}

// Loading

TEST_F(ResultsTest, LoadingEndsWithItsBarOrTheWorkWhicheverIsLater) {
    struct Case {
        const char* about;
        float asked;
        bool fadesOut;
        double doneAfter, closesAfter;
    };
    // With a time asked for, the bar alone decides: the work's end at 100 is never reached, as the
    // loop stops at 5. With -1 the work decides, but not before the bar is through: done at 0.2 it
    // closes at 0.9, done at 3 it closes at 3.
    const Case cases[] = {
        {"a fixed time", 1, true, 100, 1}, {"quick work", -1, false, 0.2, 0.9}, {"slow work", -1, false, 3, 3}};
    for (auto& one : cases) {
        int closed = 0;
        auto& popup =
            *dynamic_cast<LoadingPopup*>(game->UIController->ShowPopup(PopupState::Loading, [&] { ++closed; }));
        popup.Begin(one.asked, one.fadesOut);
        double passed = 0;
        for (; !closed && passed < 5; passed += 0.1) {
            // Steps of 0.1 do not add up exactly in floating point, hence the margin instead of an
            // equality.
            if (std::abs(passed - one.doneAfter) < 0.01) popup.FadeOut();
            if (!closed) Wait(0.1);
        }
        // The loop adds its step even after a close, so slow work that closes at 3.0 is read as
        // 3.1. The tolerance covers that one step.
        EXPECT_NEAR(passed, one.closesAfter, 0.11) << one.about;
        Wait(1);
        EXPECT_EQ(closed, 1) << one.about;
    }
    game->UIController->ShowPopup<LoadingPopup>(PopupState::Loading)->Begin(1, true);
    // Holds the time until the end of the test. Three seconds then pass for the device while a bar
    // of one second must not finish.
    TimeHold hold{"the test"};
    Wait(3);
    EXPECT_TRUE(IsOpen(PopupState::Loading)) << "the game's time stands still";
}

TEST_F(ResultsTest, AfterASlowLoadingPicturesAreThereAtOnce) {
    constexpr double slowFrame = 0.4;
    game->LoadNewLevel(*game->DataController->levels.GetLevelById(firstLevel), false);
    // Ten frames of 0.4 seconds, 4 in all: few frames, though much time, for the pictures to
    // arrive in.
    for (int frame = 0; frame < 10; ++frame) {
        device.Step(slowFrame);
        scene.Frame(slowFrame);
    }
    ASSERT_FALSE(IsOpen(PopupState::Loading));
    Painter painter;
    // Lets the drawing go on without a picture that is not ready, which would then be found
    // pending below.
    painter.AllowLateTextures(true);
    ASSERT_TRUE(display.Draw(painter));
    painter.End();
    EXPECT_FALSE(Texture::AnyPending());
}

}  // namespace
