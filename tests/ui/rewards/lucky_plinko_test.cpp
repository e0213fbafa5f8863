// The lucky board: its table and its odds, its balls, and what they bring.
#include "engine/base/random.h"
#include "engine/screen/display.h"
#include "engine/widgets/image.h"
#include "tests/support/views_test.h"
#include "ui/rewards/ui_popup_lucky_plinko.h"

namespace {

class LuckyPlinkoTest : public ViewsTest {
  protected:
    // The seed is set again before each test, so the jars drawn are the same from run to run.
    void SetUp() override {
        ViewsTest::SetUp();
        SeedRandom(1);
    }
    // Run this before any helper that uses `popup` or `board`. The board hangs below the level's
    // object, not below the popup, and is looked up after the half second that `Open` waits.
    void OpenBoard() {
        popup = &dynamic_cast<UIPopupLuckyPlinko&>(Open(PopupState::LuckyPlinko));
        board = game->LevelCtrl->object->GetBelow<LuckyPlinkoCrl>();
    }
    // One BallCtrl is below the board even at rest, so only a second one means that a ball is on
    // its way.
    bool IsFalling() const { return board->object->GetAllBelow<BallCtrl>().size() > 1; }
    bool IsShown(const char* part) const { return popup->object->FindBelow(part)->IsActive(); }
    /// What the jars hold, from the first.
    std::vector<int> Jars() const {
        std::vector<int> values;
        for (auto& jar : board->hintObjects) values.push_back(jar->checkPoint->value);
        return values;
    }
    // Returns as soon as the ball is gone, or gives up after 20 seconds of frames. The jars are
    // compared before the last 1.7 seconds because they may be filled anew in that time, as after
    // the tenth ball.
    void WaitForBall() {
        EXPECT_TRUE(IsFalling());
        const auto jars = Jars();
        for (int frame = 0; frame < 20 * 60 && IsFalling(); ++frame) Wait(1 / 60.0);
        EXPECT_FALSE(IsFalling());
        EXPECT_EQ(Jars(), jars) << "what it found there can still be read";
        Wait(1.7);
    }
    /// One of which counts.
    void DropBall(const char* button = "Go") {
        // When the button lets no ball go, this returns without a failure. Tests rely on that to
        // show that a count stays as it was.
        TapTwice(*popup, button);
        if (IsFalling()) WaitForBall();
    }

    Ref<UIPopupLuckyPlinko> popup;
    Ref<LuckyPlinkoCrl> board;
};

TEST_F(LuckyPlinkoTest, JarsHoldWhatIsConfigured) {
    struct Case {
        float which;
        const char* second;
        std::vector<int> jars;
    };
    const char* const own = "1,1,1,1,1,1,1|1,1,1,1,1,1,1|9,8,7,6|1,1,1,1";
    // The third group holds the values: the first goes to one jar and each other to two, so
    // 9,8,7,6 becomes 9,8,8,7,7,6,6. Groups that are too short, or hold something other than a
    // number, bring back the built-in values. Nothing resets `cf_event_action2` between cases, so
    // those with nullptr must stay ahead of those that set it.
    for (auto& [which, second, jars] :
         {Case{1, nullptr, {1, 3, 3, 5, 5, 10, 10}}, Case{0.5f, nullptr, {10, 5, 5, 3, 3, 1, 1}},
          Case{1, own, {9, 8, 8, 7, 7, 6, 6}}, Case{1, "1,1|1,1|9,8|7", {1, 3, 3, 5, 5, 10, 10}},
          Case{1, "1,1,x,1,1,1,1|1,1,1,1,1,1,1|9,8,7,6|1,1,1,1", {1, 3, 3, 5, 5, 10, 10}}}) {
        PlayerPrefsUtil::cf_action_event_lucky = which;
        if (second) PlayerPrefsUtil::cf_event_action2 = std::string(second);
        OpenBoard();
        EXPECT_EQ(Jars(), jars) << (second ? second : "");
        popup->Hide();
        Wait(0.1);
    }
}

TEST_F(LuckyPlinkoTest, JarsThatWaitBecomeLikelier) {
    OpenBoard();
    struct Case {
        const char* stored;
        size_t jar;
        double chance;
    };
    // The last jar but one has 2.5 of 100 shares. A counter of 10 doubles that to 5 and the total
    // grows to 102.5, hence 5 / 102.5, about 0.049. A list of the wrong length, or text that can't
    // be read, counts as no waiting at all.
    for (auto [stored, jar, chance] : {Case{"", 0, 0.5},
                                       {"{\"counters\":[0,0,0,0,0,10,0]}", 5, 5 / 102.5},
                                       {"{\"counters\":[7,7]}", 0, 0.5},
                                       {"nonsense", 5, 0.025}}) {
        constexpr int draws = 4000;
        int drawn = 0;
        for (int i = 0; i < draws; ++i) {
            // `Target` writes the counters back, so they are stored and read again before each
            // draw. Otherwise the chances would drift during the 4000 draws.
            settings.SetText("UserSpinCounters", stored);
            board->Awake();
            drawn += &board->Target() == board->hintObjects[jar].Get();
        }
        // With 4000 draws the standard deviation at a chance of 0.5 is about 0.008, which leaves
        // room within 0.02. A jar left at 0.025 would still miss 0.049 by more than that.
        EXPECT_NEAR(double(drawn) / draws, chance, 0.02) << stored;
    }
    settings.SetText("UserSpinCounters", "{\"counters\":[0,3,3,1,2,4,4]}");
    // Only the third jar has a share, so the draw must fall on it. Its counter goes from 3 to 0,
    // and each of the others grows by one.
    PlayerPrefsUtil::cf_event_action2 = std::string("0,0,9,0,0,0,0|0,0,0,0,0,0,0|1,1,1,1|1,1,1,1");
    board->Awake();
    board->Target();
    EXPECT_EQ(settings.GetText("UserSpinCounters"), "{\"counters\":[1,4,0,2,3,5,5]}");
}

TEST_F(LuckyPlinkoTest, EveryBallLandsWhereItLeans) {
    OpenBoard();
    constexpr int balls = 70;
    int right = 0;
    for (int i = 0; i < balls; ++i) {
        // Seventy balls give each of the seven jars ten turns.
        auto& meant = *board->hintObjects[size_t(i) % 7]->checkPoint;
        auto& ball = Clone(*board->ballPrefab->object, *board->object);
        ball.SetPosition(board->posSpawm->Position());
        // Jars are compared by address, since several hold the same value and a ball in the wrong
        // one could pass unnoticed.
        ball.Get<BallCtrl>()->Setup(meant, [&](CheckPoint& jar, auto) { right += &jar == &meant; });
        ball.Show();
        // The reference turns false once the ball's object is gone, which ends the wait before its
        // limit of 8 seconds.
        Ref<Object> falling = &ball;
        for (int frame = 0; frame < 8 * 60 && falling; ++frame) Wait(1 / 60.0);
        ASSERT_FALSE(falling) << "ball " << i;
    }
    EXPECT_EQ(right, balls);
}

TEST_F(LuckyPlinkoTest, FiveBallsADay) {
    constexpr double pause = 300, day = 24 * 60 * 60;
    OpenBoard();
    for (int ball = 1; ball <= 5; ++ball) {
        EXPECT_TRUE(IsShown("Ready"));
        const int before = UserData::HintPoints();
        DropBall();
        EXPECT_EQ(settings.GetInt("countSpin"), 5 - ball);
        EXPECT_GT(UserData::HintPoints(), before);
        // This second try comes within the pause, so it must leave the count alone.
        DropBall();
        EXPECT_EQ(settings.GetInt("countSpin"), 5 - ball) << "there is a pause after each";
        EXPECT_TRUE(IsShown("Wait")) << "which the button explains";
        // The clock jumps without a frame being run; the short wait after it lets the popup
        // notice.
        device.Step(pause);
        Wait(0.1);
    }
    EXPECT_TRUE(IsShown("Resting"));
    DropBall();
    EXPECT_EQ(settings.GetInt("countSpin"), 0);
    // Only the form hh:mm:ss is checked, 8 characters without the closing zero, as the value
    // depends on the time of day.
    EXPECT_EQ(Text(*popup, "Time").size(), std::size("12:00:00") - 1) << "until tomorrow";
    device.Step(day);
    Wait(0.1);
    EXPECT_TRUE(IsShown("Ready"));
    EXPECT_FALSE(IsShown("Wait"));
}

TEST_F(LuckyPlinkoTest, WhatABallBringsIsSettledAsItDrops) {
    for (bool isQuit : {false, true}) {
        OpenBoard();
        // Nothing is stored before the first ball, hence the default of 5. The second round starts
        // from the 4 that the first has left.
        const int before = UserData::HintPoints(), balls = settings.GetInt("countSpin", 5);
        TapTwice(*popup, "Go");
        ASSERT_TRUE(IsFalling());
        const int settled = UserData::HintPoints();
        EXPECT_GT(settled, before);
        EXPECT_EQ(settings.GetInt("countSpin"), balls - 1);
        EXPECT_FALSE(UIPopupLuckyPlinko::IsBallReady());
        // Leaves with the ball still in the air, so `TearDown` clears the scene in the middle of a
        // fall.
        if (isQuit) break;
        WaitForBall();
        EXPECT_EQ(UserData::HintPoints(), settled);
        popup->Hide();
        device.Step(300);
        EXPECT_TRUE(UIPopupLuckyPlinko::IsBallReady());
    }
}

TEST_F(LuckyPlinkoTest, ThePauseIsFiveMinutesWhereverThePlayerFlies) {
    OpenBoard();
    DropBall();
    EXPECT_FALSE(Part(*popup, "Go").Find("Left")->IsShown()) << "beside a wait it would read as balls that are ready";
    for (double hours : {-6, -24 * 30}) {
        // The clock goes back 6 hours, then another 30 days. The wait must not grow by as much: it
        // shows five minutes at most, and the same five minutes end it below.
        device.SetWallClock(device.UnixMilliseconds() + int64_t(hours * 3600'000));
        Wait(0.1);
        EXPECT_EQ(Text(*popup, "Time"), "05:00");
    }
    device.Step(300);
    Wait(0.1);
    EXPECT_TRUE(IsShown("Ready"));
}

TEST_F(LuckyPlinkoTest, AnAdIsWorthOneBall) {
    OpenBoard();
    TapTwice(*popup, "GoAds");
    TapTwice(*popup, "Go");
    // Two taps on GoAds ask for one ad, and a tap on Go while it is open drops nothing.
    EXPECT_EQ(lateAds.Asked(), 1);
    EXPECT_FALSE(IsFalling());
    lateAds.Close();
    EXPECT_EQ(settings.GetInt("countSpinByAds"), 5);
    TapTwice(*popup, "GoAds");
    lateAds.Pay();
    // The newest ball is the last in the list; it wears the picture that the popup shows.
    EXPECT_EQ(board->object->GetAllBelow<BallCtrl>().back()->spriteRenderer->art,
              Part(*popup, "Ball").Get<Image>()->art);
    TapTwice(*popup, "Home");
    EXPECT_TRUE(popup->isShowing) << "the ball is still falling";
    WaitForBall();
    EXPECT_EQ(settings.GetInt("countSpinByAds"), 4);
    EXPECT_TRUE(IsShown("Ready")) << "no pause for this one";
}

TEST_F(LuckyPlinkoTest, TheTenthBallFillsTheJars) {
    // Set before the board opens, so that the next ordinary ball is the tenth.
    settings.SetInt("countSpinSpencial", 9);
    OpenBoard();
    DropBall();
    EXPECT_FALSE(IsShown("Go"));
    EXPECT_FALSE(IsShown("GoAds"));
    EXPECT_TRUE(IsShown("Lit"));
    EXPECT_EQ(Jars()[0], 3);
    popup->Hide();
    Wait(0.1);

    // The filled jars must outlast closing and opening the popup.
    OpenBoard();
    const int before = UserData::HintPoints(), spins = settings.GetInt("countSpin");
    DropBall("GoSpecial");
    // The first jar went from 1 to 3 and holds the least, so 3 is the least that any jar can
    // bring. The ball drops within the pause of the last one and takes none of the day's five.
    EXPECT_GE(UserData::HintPoints(), before + 3);
    EXPECT_EQ(settings.GetInt("countSpin"), spins);
    EXPECT_EQ(settings.GetInt("countSpinSpencial"), 0);
    EXPECT_EQ(Jars()[0], 1);
    EXPECT_TRUE(IsShown("GoAds"));
}

TEST_F(LuckyPlinkoTest, LeavesTheWorldAsItWas) {
    OpenBoard();
    EXPECT_FALSE(ui->GetActiveScreen());
    const float size = game->camCtrl->mainCamera->Size();
    display.SetWindowSize({900, 2100});
    EXPECT_GT(game->camCtrl->mainCamera->Size(), size) << "a narrow screen shows the whole board, too";
    TapTwice(*popup, "Home");
    Wait(1.1);
    EXPECT_FALSE(board);
    // The size must return to 5 even though the window changed while the board was open.
    EXPECT_EQ(game->camCtrl->mainCamera->Size(), 5);
    EXPECT_EQ(ui->GetActiveScreen()->screenState, ScreenState::MainMenuBook);
}

}  // namespace
