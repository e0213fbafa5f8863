// Gifts of the day and of the seasonal event, opened from the data that the game uses and tapped as a player would.
#include <chrono>
#include <optional>

#include "core/player/once_a_day.h"
#include "engine/widgets/image.h"
#include "sdk/foundation/game_res.h"
#include "tests/support/views_test.h"
#include "ui/menu/ui_screen_main_menu_easter_event.h"
#include "ui/rewards/ui_popup_daily_gift.h"

namespace {

// Opens the daily gift, the book and the event's map, moves the device's clock and compares what
// the player owns afterwards. An ad stays open until the test ends it through lateAds, with Pay
// when it was watched and Close when it was not, so taps can be placed between the request and its
// answer. Most amounts are totals that grow from row to row, so the order of the rows matters.
// EventMapTest builds on the same fixture and adds a road of levels with two chests.
class GiftsTest : public ViewsTest {
  protected:
    static constexpr double day = 24 * 60 * 60;

    /// A cell whose mark is shown, counting from 1; 0 for none.
    static int CellWith(const PopupUI& popup, const char* mark) {
        int cell = 0;
        for (auto one : popup.object->GetAllBelow<DailyBtn>()) {
            ++cell;
            if (one->object->FindBelow(mark)->IsShown()) return cell;
        }
        return 0;
    }
    /// Whether something among the popups would take a press here.
    bool IsCovered(Vector2 place) const {
        // There may be no control at all at this place. One that belongs to the screen below the
        // popups does not count as a cover.
        auto hit = input.ControlAt(place);
        return hit && hit->object->IsInside(*ui->popupConten);
    }
};

TEST_F(GiftsTest, EveryDayGivesOnce) {
    settings.SetInt("fist_show_even", 1);  // the event's invitation does not follow
    struct Case {
        // Counted from the row before, not from the start.
        double laterDays;
        const char* way;  // none: just a look
        int today;        // the cell that can be taken
        int hints, coins, answers;
    };
    // Hints start at 3. Day 2 taken twice brings 2 x 150 = 300 coins, and day 7 twice brings 10
    // hints, 1000 coins and 2 answers. Days that were missed do not skip a cell: three days after
    // cell 2 comes cell 3. Coming back within the same day offers nothing, and after cell 7 the
    // row starts again at 1.
    for (auto [laterDays, way, today, hints, coins, answers] : {Case{0, "Claim", 1, 4, 0, 1},
                                                                {0.1, nullptr, 0, 4, 0, 1},
                                                                {1, "ClaimTwice", 2, 4, 300, 1},
                                                                {3, "Claim", 3, 6, 300, 1},
                                                                {1, "ClaimTwice", 4, 6, 300, 3},
                                                                {1, "Claim", 5, 6, 550, 3},
                                                                {1, "Claim", 6, 9, 550, 3},
                                                                {1, "ClaimTwice", 7, 19, 1550, 5},
                                                                {0.1, nullptr, 0, 19, 1550, 5},
                                                                {1, "Claim", 1, 20, 1550, 5}}) {
        SCOPED_TRACE(today);
        device.Step(laterDays * day);
        // The Ref turns empty once the popup is destroyed; the checks for its end below rely on
        // that.
        Ref<PopupUI> popup = &Open(PopupState::DailyGift);
        EXPECT_EQ(CellWith(*popup, "Today"), today);
        EXPECT_EQ(Part(*popup, "Claim").IsActive(), today > 0);
        if (today == 1) EXPECT_EQ(CellWith(*popup, "Taken"), 0) << "a new week is a new row of cells";
        if (way) {
            TapTwice(*popup, way);
            // Closing while the gift is being handed over, or while the ad still runs, must
            // neither lose the gift nor give it twice.
            TapTwice(*popup, "Close");
            // Compared as a string, since two char pointers would compare their addresses.
            if (way == std::string("ClaimTwice")) lateAds.Pay();
            TapTwice(*popup, "Close");
            EXPECT_TRUE(popup) << "the gift is shown first";
            // The place has to be noted now, as the cross goes away with the popup.
            const Vector2 cross = Part(*popup, "Close").Position();
            // Short steps, for at most 4 seconds, so that the next check falls into the first
            // moments after the popup's end.
            for (int frame = 0; frame < 80 && popup; ++frame) Wait(0.05);
            EXPECT_FALSE(popup);
            EXPECT_TRUE(IsCovered(cross)) << "from a touch that was meant for the popup";
            Wait(0.5);
            EXPECT_FALSE(IsCovered(cross));
        } else {
            TapTwice(*popup, "Close");
            EXPECT_FALSE(popup);
        }
        EXPECT_EQ(UserData::HintPoints(), hints);
        EXPECT_EQ(GameRes::getRes(RES_type::GOLD, 0), coins);
        EXPECT_EQ(UserData::QuestionPoints, answers);
    }
}

TEST_F(GiftsTest, EachDateGivesOnceWhateverTheClockDoes) {
    using namespace std::chrono;
    const auto takes = [](year_month_day date) {
        // Noon, so that a time zone less than twelve hours off still sees the same date.
        device.SetWallClock(sys_time<milliseconds>(sys_days(date) + 12h).time_since_epoch().count());
        const bool isDue = UIPopupDailyGift::IsClaimable();
        if (isDue) OnceADay("DayDailyGift").Take();
        return isDue;
    };
    // Stored under the same key that OnceADay uses, so the old form has to be understood: on the
    // 28th the gift counts as taken.
    settings.SetInt("DayDailyGift", 28);  // the day of the month, which is all that earlier versions knew
    std::string taken;
    // Going back to a date gives nothing, and neither does coming forward again to one already
    // used. January 28 and 30 give, because the whole date counts and not the day of the month.
    // After the jump to 2050 the first return to February 1 gives nothing, but February 2 does, so
    // nobody has to wait until 2050.
    for (year_month_day date : {2026y / 12 / 28, 2026y / 12 / 29,                   // the next day
                                2026y / 12 / 28, 2026y / 12 / 29, 2026y / 12 / 28,  // to and fro
                                2026y / 12 / 30, 2027y / 1 / 28, 2027y / 1 / 30,  // days that the month before had too
                                2050y / 1 / 1, 2027y / 2 / 1, 2027y / 2 / 1,      // a clock that was wrong
                                2027y / 2 / 2})
        taken += takes(date) ? "x" : ".";
    EXPECT_EQ(taken, ".x...xxxx..x");
}

TEST_F(GiftsTest, WithoutTheWholeAdTheGiftWaits) {
    auto& popup = Open(PopupState::DailyGift);
    TapTwice(popup, "ClaimTwice");
    EXPECT_EQ(lateAds.Asked(), 1);
    // Closed without payment: the hints stay at 3, and the gift can still be taken the plain way
    // for 1 more.
    lateAds.Close();
    EXPECT_EQ(UserData::HintPoints(), 3);
    TapTwice(popup, "Claim");
    EXPECT_EQ(UserData::HintPoints(), 4);
}

TEST_F(GiftsTest, TheBookOpensWithTheGiftThenTheExchangeThenTheEventOnce) {
    PlayerPrefsUtil::cf_show_level_event = 1;
    game->DataController->levels_Event.data = {{.Id = 1, .Index = 1}};
    // Makes the reward exchange due.
    UserData::WatchedAdVideosStreak = 4;
    std::vector<PopupState> opened;
    for (int visit = 0; visit < 4; ++visit) {
        ui->ShowScreen(ScreenState::MainMenuBook);
        Wait(0.1);
        // Hiding one popup can bring the next at once, so the front one is asked for until none is
        // left. The list spans four visits, so anything that came back on a later visit would show
        // up as an extra entry.
        for (auto popup = ui->GetPopup<PopupUI>(); popup; popup = ui->GetPopup<PopupUI>()) {
            opened.push_back(popup->popupState);
            // The exchange is hidden without being used, so its streak is ended by hand.
            if (popup->popupState == PopupState::RewardExchange) UserData::WatchedAdVideosStreak = 0;
            popup->Hide();
        }
    }
    EXPECT_EQ(opened, (std::vector{PopupState::DailyGift, PopupState::RewardExchange, PopupState::EasterCelebreation}));
}

TEST_F(GiftsTest, TheRewardExchangeWaitsForADailyGiftThatIsDue) {
    ui->isShowPopupRewardExchange = true;
    Open(PopupState::DailyGift).Hide();
    // Checked without a Wait: the exchange has to open while the gift is being hidden.
    EXPECT_TRUE(ui->IsOpen(PopupState::RewardExchange));
}

// Works on a road of twelve levels, two more than the ten wins that the second chest takes, so the
// bar can also be tested beyond its end.
class EventMapTest : public GiftsTest {
  protected:
    void SetUp() override {
        GiftsTest::SetUp();
        auto& road = game->DataController->levels_Event.data;
        road.clear();
        for (int id = 1; id <= 12; ++id) road.push_back({.Id = id, .Index = id});
    }
    // The number is the level that is open, so one less has been won. It is set before the screen
    // is shown, and a test shows the map again to see a new state.
    UIScreenMainMenuEasterEvent& OpenMap(int reached) {
        PlayerPrefsUtil::levelEvent = reached;
        auto map = ui->ShowScreen(ScreenState::MainMenuEasterEvent);
        Wait(0.1);
        return dynamic_cast<UIScreenMainMenuEasterEvent&>(*map);
    }
    static Object& Bar(const ScreenUI& map) { return *map.object->FindBelow("Progress"); }
};

TEST_F(EventMapTest, LevelsOpenOneAfterTheOther) {
    // The mark for a level that is won. Only level 2 gets it, so levels 1 and 3 are open but not
    // done: the lock follows the road, the mark follows the level's own entry.
    settings.SetInt("EventLevel2", 2);
    OpenMap(4);
    auto& cards = DavirGameCtrl::uILevelPreviewEvents;
    ASSERT_EQ(cards.size(), 12u);
    for (auto [id, isLocked, isDone] :
         {std::tuple{1, false, false}, {2, false, true}, {4, false, false}, {5, true, false}}) {
        auto& card = *cards[size_t(id - 1)]->object;
        EXPECT_EQ(card.Find("Locked")->IsShown(), isLocked) << id;
        EXPECT_EQ(card.Find("Done")->IsShown(), isDone) << id;
    }
    // The card of level 5, as the cards count from 0. It is locked, so a click must not start a
    // loading.
    cards[4]->object->Get<Button>()->Click();
    EXPECT_FALSE(IsOpen(PopupState::Loading));
    OpenMap(5);
    EXPECT_FALSE(cards[4]->object->Find("Locked")->IsShown());
}

TEST_F(EventMapTest, TheBarOpensTheChests) {
    struct Case {
        int reached;
        float bar;
        int opens;  // chests, from the first
        bool ready1, ready2;
    };
    // The bar is the number of wins out of ten: reaching 5 means four wins, 0.4. It stops at 1,
    // even with twelve wins. Chest 1 opens at five wins and chest 2 at ten, and when both can be
    // opened only the second is marked as ready.
    for (auto [reached, bar, opens, ready1, ready2] : {Case{1, 0, 0, false, false},
                                                       {5, 0.4f, 0, false, false},
                                                       {6, 0.5f, 1, true, false},
                                                       {11, 1, 2, false, true},
                                                       {13, 1, 2, false, true}}) {
        SCOPED_TRACE(reached);
        auto& map = OpenMap(reached);
        EXPECT_EQ(Bar(map).Find("Fill")->Get<Image>()->amount, bar);
        EXPECT_EQ(Bar(map).Find("Chest1/Ready")->IsActive(), ready1);
        EXPECT_EQ(Bar(map).Find("Chest2/Ready")->IsActive(), ready2);
        for (int chest = 0; chest < 2; ++chest) {
            map.OpenPopupGift(chest);
            EXPECT_EQ(map.object->Find("Gift")->IsActive(), chest < opens);
            // A chest that cannot be opened yet answers with its wish instead of the panel.
            EXPECT_EQ(Bar(map).Find(chest ? "Chest2/Wish" : "Chest1/Wish")->IsActive(), chest >= opens);
            map.ClosePopupGift();
        }
    }
}

TEST_F(EventMapTest, AChestPaysOnce) {
    auto& map = OpenMap(11);
    map.OpenPopupGift(0);
    map.Claimx2();
    // The ad was not watched, so the chest is still untaken and the plain claim after it pays its
    // 5. That claim settles it: neither the second one nor the later, paid ad adds anything.
    lateAds.Close();
    map.Claim();
    map.Claim();
    map.Claimx2();
    lateAds.Pay();
    EXPECT_EQ(UserData::HintPoints(), 3 + 5) << "stored at the tap";
    EXPECT_EQ(log.Count("earn_reward_event_easter"), 1);

    // The second chest holds 10 hints, doubled to 20. The panel is closed before the ad is paid,
    // and the payment must arrive all the same.
    map.OpenPopupGift(1);
    map.Claimx2();
    map.ClosePopupGift();
    lateAds.Pay();
    EXPECT_EQ(UserData::HintPoints(), 8 + 20) << "a watched ad is paid";
    auto& again = OpenMap(11);
    for (auto chest : {"Chest1", "Chest2"}) EXPECT_FALSE(Bar(again).Find(chest)->IsActive());
    for (auto taken : {"Taken1", "Taken2"}) EXPECT_TRUE(Bar(again).Find(taken)->IsActive());
}

TEST_F(EventMapTest, HintsThatStillFlyCountOnceWhereTheNextChestOpens) {
    auto& map = OpenMap(11);
    for (int chest : {0, 1}) {
        map.OpenPopupGift(chest);
        Wait(0.3);
        // Claimed and closed at once, so its hints are still on their way when the second chest's
        // panel opens. The purse there has to end at 3 + 5 = 8; counting the flying hints again
        // would give 13.
        if (chest == 0) map.Claim();
        if (chest == 0) map.ClosePopupGift();
    }
    Wait(2);
    EXPECT_EQ(map.object->Find("Gift")->FindBelow("Purse")->FindBelow("Count")->Get<Label>()->text, "8");
}

TEST_F(EventMapTest, AChestOpensByItselfOnlyForWhoStaysToLook) {
    for (bool stays : {false, true}) {
        auto& map = OpenMap(6);
        // Leaves the map before the chest had time to open, so whatever was planned for it must
        // not run on a hidden screen.
        if (!stays) ui->DeactivateAllScreen();
        Wait(1);
        EXPECT_EQ(map.object->Find("Gift")->IsShown(), stays);
    }
}

TEST_F(EventMapTest, TheChestsPanelStaysForItsHideClip) {
    auto& map = OpenMap(11);
    auto& panel = *map.object->Find("Gift");
    // Gives the panel a hide clip of half a second, so that there is a time between closing and
    // being gone.
    panel.Get<ClipPlayer>()->clips.Add("hide", std::make_shared<Clip>(Clip{.length = 0.5f, .once = true}));
    for (bool isOpenedAgain : {true, false}) {
        map.OpenPopupGift(0);
        map.ClosePopupGift();
        // 0.3 seconds are within the clip, so the panel is still there; 0.6 are past it. If it was
        // opened again in between, the end of the old clip must not switch it off.
        Wait(0.3);
        EXPECT_TRUE(panel.IsActive());
        if (isOpenedAgain) map.OpenPopupGift(0);
        Wait(0.3);
        EXPECT_EQ(panel.IsActive(), isOpenedAgain);
    }
}

TEST_F(EventMapTest, HomeLeadsBackToTheBook) {
    OpenMap(1).BackHome();
    EXPECT_TRUE(ui->IsOpen(PopupState::Loading));
    // Just over a second, enough for the loading to finish and the book to appear.
    Wait(1.1);
    EXPECT_EQ(ui->GetActiveScreen()->screenState, ScreenState::MainMenuBook);
    EXPECT_FALSE(DavirGameCtrl::isEventState());
}

}  // namespace
