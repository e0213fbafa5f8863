// The book of levels: which cards it has, which are open, and what a tap does.
#include <ctime>
#include <functional>

#include "core/level/level.h"
#include "core/player/level_progress.h"
#include "core/player/open_day.h"
#include "engine/base/data.h"
#include "sdk/foundation/game_res.h"
#include "tests/support/game_test.h"
#include "ui/gameplay/ui_screen_gameplay.h"
#include "ui/menu/ui_level_preview.h"
#include "ui/menu/ui_level_preview_event.h"
#include "ui/menu/ui_screen_main_menu_book.h"

namespace {

// Tests fill the level lists themselves, because SetUp forgets the levels after the base setup.
// Where rows of a table must not touch each other, the test calls TearDown and SetUp by hand for
// each row.
class MenuTest : public GameTest {
  protected:
    void SetUp() override {
        GameTest::SetUp();
        ForgetLevels();
    }
    UIScreenMainMenuBook& OpenBook() {
        return *dynamic_cast<UIScreenMainMenuBook*>(game->UIController->ShowScreen(ScreenState::MainMenuBook));
    }
    // The place counts from zero in the order of the book and is not an Id: Card(20) is the
    // twenty-first card. A place beyond the last card throws from at.
    static UILevelPreview& Card(size_t place) {
        return *dynamic_cast<UILevelPreview*>(DavirGameCtrl::uILevelPreviews.at(place).Get());
    }
    static std::string Ids() {
        std::string ids;
        for (auto& card : DavirGameCtrl::uILevelPreviews) {
            ids += std::to_string(card->Level()->Id) + " ";
            // The id and its space were added just above, so the count includes this card. In "5 1
            // 2 4 " the card of level 4 must carry Index 4: a level that is off leaves no gap.
            EXPECT_EQ(card->Level()->Index, std::ranges::count(ids, ' ')) << "numbers close up";
        }
        return ids;
    }
    // The two texts are comma-separated lists that match by position: "1,3" with "0,3" means level
    // 1 is open without a star and level 3 has three. Forget comes after both writes, so that
    // nothing read earlier stands in for them.
    static void SetStars(const std::string& ids, const std::string& stars) {
        settings.SetText("user_unlocked_levels", ids);
        settings.SetText("user_stars_of_levels", stars);
        UserData::Forget();
    }
    /// The last of five puzzles, for three stars of a story.
    void EarnGoldenCard() {
        PlayerPrefsUtil::cf_level = std::string();
        // Level 5 is the special one and the next line prices it at three stars, which is just
        // what story 1 brings in below.
        PlayerPrefsUtil::cf_level_special = std::string("5");
        PlayerPrefsUtil::cf_star_level_special = std::string("3");
        Fill(game->DataController->levels, {1, 2, 3, 4, 5});
        Fill(game->DataController->levelStorys, {1, 2}, GameModeState::Story);
        UserData::UpdateLevelProgresStorys(1, 3);
        game->difficultyLevel->Initialize();
    }
};

// Configured ids come first in the order given, and the remaining levels follow in the order of
// the list. Spaces, empty entries, repeats and entries that name no level are passed over. Levels
// that are off drop out: " 5, 3,," without "3, 6" puts 5 in front, loses 3 and 6, and ends as 5 1
// 2 4.
TEST_F(MenuTest, HasACardForEveryLevelInTheConfiguredOrder) {
    struct Case {
        const char *order, *off, *cards;
    };
    // The fourth row turns off all six levels, and the book still shows six cards. The last row
    // has to stay last, because its warning is the one examined after the loop.
    const Case cases[] = {
        {"", "", "1 2 3 4 5 6 "},
        {"5,3", "", "5 3 1 2 4 6 "},
        {" 5, 3,,", "3, 6", "5 1 2 4 "},
        {"6,5", "1,2,3,4,5,6", "6 5 1 2 3 4 "},
        {"99,5,x,5,88,77", "", "5 1 2 3 4 6 "},
    };
    std::string warning;
    ListenToLog([&](LogLevel level, std::string_view text) {
        if (level == LogLevel::Warning) warning = text;
    });
    for (auto& [order, off, cards] : cases) {
        TearDown();
        SetUp();
        Fill(game->DataController->levels, {1, 2, 3, 4, 5, 6});
        PlayerPrefsUtil::cf_level = std::string(order);
        ABTestConfigure::CF_001 = std::string(R"({"configOffLevel":")") + off + "\"}";
        OpenBook();
        EXPECT_EQ(Ids(), cards) << order << " without " << off;
    }
    // The listener writes to a local variable of this test, so it must be gone before the test
    // returns.
    ListenToLog({});
    EXPECT_TRUE(warning.ends_with("99,88,77")) << warning;
}

// A card is open if it is the first, if its level is in the stored list, or if the card before it
// has a star. With "1,3" and "0,3", card 1 is first, card 2 stays shut behind a level without
// stars, 3 is in the list and 4 follows its stars, which gives 1011.
TEST_F(MenuTest, ALevelOpensWithAStarOnTheOneBefore) {
    struct Case {
        const char* about;
        GameModeState mode;
        const char *ids, *stars, *open;
    };
    const Case cases[] = {
        {"a new player", GameModeState::Normal, "", "", "1000"},
        {"none of these levels is open", GameModeState::Normal, "84", "2", "1000"},
        {"another order has another first card", GameModeState::Normal, "3,4", "0,0", "1011"},
        {"no star yet", GameModeState::Normal, "1,2", "1,0", "1100"},
        {"a star", GameModeState::Normal, "1,2", "1,1", "1110"},
        {"won further on", GameModeState::Normal, "1,3", "0,3", "1011"},
        {"fantasy levels open elsewhere", GameModeState::Fantasy, "1", "3", "1000"},
    };
    for (auto& [about, mode, ids, stars, open] : cases) {
        TearDown();
        SetUp();
        PlayerPrefsUtil::cf_level = std::string();
        // Both calls fill the same list, and the second adds to it: level 1 is a normal one in
        // each row, and the mode applies to the other three. In the fantasy row, three stars on
        // level 1 therefore open nothing.
        Fill(game->DataController->levels, {1});
        Fill(game->DataController->levels, {2, 3, 4}, mode);
        SetStars(ids, stars);
        OpenBook();
        std::string opened;
        for (size_t i = 0; i < 4; ++i) opened += Card(i).IsUnlocked() ? '1' : '0';
        EXPECT_EQ(opened, open) << about;
    }
}

// The won picture needs a star that was played for: a skipped level keeps the plain one although
// it has a star. Stories and event levels have picture names of their own, so both can use Id 1. A
// linked sprite replaces the won picture.
TEST_F(MenuTest, ACardShowsHowItsLevelEnded) {
    struct Case {
        const char* about;
        DataOfLevel level;
        int stars;
        const char* picture;
        bool isSkipped = false;
    };
    const Case cases[] = {
        {"not won", {.Id = 52}, 0, "card-52"},
        {"hardly won", {.Id = 52}, 1, "card-52-won"},
        {"skipped", {.Id = 52}, 1, "card-52", true},
        {"of the story", {.Id = 1, .gameModeState = GameModeState::Story}, 2, "card-story-1-won"},
        {"of the event", {.Id = 1, .isOfEvent = true}, 3, "card-event-1-won"},
        {"it names its own", {.Id = 52, .linkSprite = "rainbow"}, 3, "rainbow"},
    };
    for (auto& [about, level, stars, picture, isSkipped] : cases) {
        TearDown();
        SetUp();
        if (stars) LevelProgress::Pass(level, stars, isSkipped);
        EXPECT_EQ(CardPicture(level, level.linkSprite)->Name(), picture) << about;
    }
}

TEST_F(MenuTest, NothingThatWasWonIsLostInALaterTry) {
    for (auto& level :
         {DataOfLevel{.Id = 52}, {.Id = 1, .gameModeState = GameModeState::Story}, {.Id = 1, .isOfEvent = true}}) {
        const std::string ending = LevelFolders::CardPicture(level, true);
        // A skip comes first, so the win on the next line has to lift the mark of the skip as well
        // as raise one star to three.
        LevelProgress::Pass(level, 1, true);
        LevelProgress::Pass(level, 3, false);
        for (bool isSkipped : {false, true}) {
            LevelProgress::Pass(level, 1, isSkipped);
            EXPECT_EQ(LevelProgress::Stars(level), 3) << ending;
            EXPECT_EQ(CardPicture(level, "")->Name(), ending);
        }
    }
}

TEST_F(MenuTest, ACardTurnsToItsEndingBeforeThePlayersEyes) {
    PlayerPrefsUtil::cf_level = std::string();
    Fill(game->DataController->levels, {52, 84});
    SetStars("52,84", "0,3");
    auto& book = OpenBook();
    book.OpenChapter(false);
    auto picture = [](size_t place) { return Card(place).object->Find("Picture")->Get<Image>()->art->Name(); };
    Wait(2);
    EXPECT_EQ(picture(0), "card-52");
    EXPECT_EQ(picture(1), "card-84-won") << "at once: it is no news";

    UserData::UpdateLevelProgress(52, 1, GameModeState::Normal);
    // The popup must be up before the reload, or the card would be free to turn at once and the
    // expectation of the old picture would fail.
    auto popup = game->UIController->ShowPopup(PopupState::Setting);
    book.ReloadLevelPreviews();
    Wait(2);
    EXPECT_EQ(picture(0), "card-52") << "a popup lies over it";
    popup->Hide();
    Wait(2);
    EXPECT_EQ(picture(0), "card-52-won");
}

TEST_F(MenuTest, RemoteConfigurationOpensStoriesButLeavesTheirOrder) {
    Fill(game->DataController->levelStorys, {1, 2, 3, 4, 5}, GameModeState::Story);
    PlayerPrefsUtil::cf_level_ver3 = std::string("3,1");  // then 2, 4, 5
    UserData::UpdateLevelProgresStorys(3, 1);
    OpenBook();
    std::string cards;
    for (auto& card : DavirGameCtrl::uILevelPreviewStorys)
        cards += std::to_string(card->Level()->Id) + (UserData::IsUnlockedLevelStory(card->Level()->Id) ? "+ " : " ");
    EXPECT_EQ(cards, "1+ 2+ 3+ 4+ 5 ");
}

TEST_F(MenuTest, ANewPlayerIsInTheStoryBeforeTheBookIsSeen) {
    Fill(game->DataController->levelStorys, {1}, GameModeState::Story);
    settings.DeleteAll();
    OpenBook();
    settings.SetInt("first_launch_game", 1);
    // One frame at sixty a second is all the time the game has to enter the story after the book
    // was opened.
    Wait(1 / 60.0);
    EXPECT_FALSE(IsOpen(PopupState::Loading));
    ASSERT_TRUE(DavirGameCtrl::CurrentLevel());
    EXPECT_EQ(DavirGameCtrl::storyState(), StoryState::Story);
    auto canAskForHints = [&] {
        Wait(0.5);
        auto screen = game->UIController->GetScreen<UIScreenGameplay>();
        return screen && screen->openGetHintsPopupBtn->IsUsable();
    };
    EXPECT_FALSE(canAskForHints()) << "nothing is beside the scene";
    game->UIController->GetScreen<UIScreenGameplay>()->ShowHintRecommendation();
    EXPECT_TRUE(canAskForHints()) << "but for who is at a loss";
    game->ReturnToMenu();
    Wait(2);
    EXPECT_FALSE(DavirGameCtrl::CurrentLevel()) << "only once";
}

// The rows try values on both sides. Plinko is there at 0 and absent at 0.5 and 1, the event
// button is there at 1 but absent at 0 and 2, and UnlockAll is there at 1 and 3 and absent at 0.
TEST_F(MenuTest, ShowsTheWaysThatRemoteConfigurationOpens) {
    struct Case {
        float lucky;
        int event, unlockAll;
        const char* shown;
    };
    for (auto [lucky, event, unlockAll, shown] :
         {Case{0, 0, 1, "Plinko UnlockAll "}, {1, 1, 0, "Event "}, {0.5f, 2, 3, "UnlockAll "}}) {
        TearDown();
        SetUp();
        PlayerPrefsUtil::cf_show_event_lucky = lucky;
        PlayerPrefsUtil::cf_show_level_event = event;
        PlayerPrefsUtil::cf_enable_unlock_all_level = unlockAll;
        game->DataController->levels_Event.data = {{.Id = 1, .Index = 1}};
        auto& book = OpenBook();
        std::string found;
        for (const char* button : {"Plinko", "Event", "UnlockAll"})
            if (book.object->FindBelow(button)->IsActive()) found += std::string(button) + " ";
        EXPECT_EQ(found, shown);
    }
}

TEST_F(MenuTest, TurnsToWhereThePlayerIs) {
    std::vector<int> ids;
    for (int id = 1; id <= 50; ++id) ids.push_back(id);
    PlayerPrefsUtil::cf_level = std::string();
    Fill(game->DataController->levels, ids);
    SetStars("1,2,3,4,5,6,7,8,9,10,11,12,13,14,15,16,17,18,19,20", "1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1");
    auto& book = OpenBook();
    Wait(0.1);
    const Rect view = Camera::Main()->View();
    EXPECT_TRUE(view.Contains(Card(20).object->Position())) << "the first without a star";
    EXPECT_FALSE(view.Contains(Card(0).object->Position()));
    EXPECT_FALSE(book.object->FindBelow("StoryTab")->IsActive()) << "there is no story to turn to";

    // Scrolls back by hand to the first card. If the book looked for the player's level at the
    // second opening too, place 20 would be in view again and the last check would fail.
    book.object->FindBelow("Levels")->Get<ScrollView>()->Center(*Card(0).object);
    game->UIController->DeactivateAllScreen();
    OpenBook();
    Wait(0.1);
    EXPECT_TRUE(view.Contains(Card(0).object->Position())) << "as it was left";
}

// Taps

TEST_F(MenuTest, ATapStartsALevelOnce) {
    PlayerPrefsUtil::cf_level = std::string();
    Fill(game->DataController->levels, {901, 902});
    SetStars("901,902", "3,0");
    OpenBook();
    Wait(0.1);
    // Two fingers let go in the same frame.
    for (int finger : {0, 1}) input.Press(finger, Camera::Main()->ToScreen(Card(size_t(finger)).object->Position()));
    Wait(2 / 60.0);
    // The finger's number is also the place of its card. No Wait stands between the two releases,
    // so one frame sees both.
    for (int finger : {0, 1}) input.Release(finger, Camera::Main()->ToScreen(Card(size_t(finger)).object->Position()));
    Wait(0.1);
    EXPECT_EQ(scene.Root().GetAllBelow<Level>().size(), 1u);
    EXPECT_EQ(game->LevelCtrl->levelId, 901);
    EXPECT_TRUE(IsOpen(PopupState::Loading));
}

// Level 901 is not in the stored list, so it takes the open day or enough stars to open it. The
// open day reaches normal levels but not stories. The price is the special one of 9 or the level's
// own of 8, and the label sets the stars against it: "7/9" or "7/8".
TEST_F(MenuTest, WhatATapOnALockedCardNeeds) {
    struct Case {
        const char* about;
        const char* card;
        GameModeState mode;
        bool isOpenToAll;
        int stars;
        bool plays;
        const char* missing;
        int price = 0;  // of the level itself, in stars
    };
    const Case cases[] = {
        {"a locked level", "{}", GameModeState::Normal, false, 7, false, ""},
        {"all levels are open", "{}", GameModeState::Normal, true, 7, true, ""},
        {"but the story goes on in order", "{}", GameModeState::Story, true, 7, false, ""},
        {"too few stars", "{isSpecial: true, starObj: New, starUnlock: Number}", GameModeState::Normal, false, 7, false,
         "7/9"},
        {"enough stars", "{isSpecial: true, starObj: New, starUnlock: Number}", GameModeState::Normal, false, 9, true,
         ""},
        {"too few for the level", "{starObj: New, starUnlock: Number}", GameModeState::Normal, false, 7, false, "7/8",
         8},
        {"enough for the level", "{}", GameModeState::Normal, false, 9, true, "", 8},
    };
    for (auto& one : cases) {
        TearDown();
        SetUp();
        if (one.isOpenToAll) OpenDay::Begin();
        PlayerPrefsUtil::cf_star_level_special = std::string("9");
        game->difficultyLevel->Initialize();
        // Knows two sums: 3+3+1 makes 7, and any other number in a row is taken as 9.
        SetStars("51,52,53", one.stars == 7 ? "3,3,1" : "3,3,3");
        const std::string yaml =
            std::string("{object: Card, from: views/pieces/level-card.yaml, components: [UILevelPreview: ") + one.card +
            "]}";
        auto& card = *game->UIController->screenConten->Adopt(BuildObject(Data::Parse(yaml, "test.yaml"), ""))
                          .Get<UILevelPreview>();
        DataOfLevel level{.Id = 901,
                          .Index = 4,
                          .gameModeState = one.mode,
                          .MustUnlockByStars = one.price > 0,
                          .RequireStarsToUnlock = one.price};
        card.SetLevel(&level);
        card.Initialize();
        card.Show();
        if (*one.missing) EXPECT_EQ(card.object->FindBelow("Number")->Get<Label>()->text, one.missing) << one.about;
        card.OnClickHandle();
        Wait(0.1);
        EXPECT_EQ(DavirGameCtrl::CurrentLevel() != nullptr, one.plays) << one.about;
    }
}

TEST_F(MenuTest, WhatALockedCardSaysLeavesWithTheBook) {
    Fill(game->DataController->levelStorys, {1, 2}, GameModeState::Story);
    OpenBook().OpenChapter(true);
    // Place 1 is story 2, locked as story 1 has no star. The reference is used again after the
    // book is reopened, so the test counts on the card objects staying the same.
    auto& locked = *DavirGameCtrl::uILevelPreviewStorys[1]->object->Find("Locked");
    locked.Get<ClipPlayer>()->Play("refuse");
    Wait(0.5);
    EXPECT_TRUE(locked.Find("Opener")->IsActive());
    game->UIController->ShowScreen(ScreenState::GamePlay);
    OpenBook();
    Wait(0.5);
    EXPECT_FALSE(locked.Find("Opener")->IsActive());
}

TEST_F(MenuTest, AGoldenCardOpensBeforeThePlayersEyes) {
    std::vector<int> ids;
    for (int id = 1; id <= 50; ++id) ids.push_back(id);
    PlayerPrefsUtil::cf_level = std::string();
    PlayerPrefsUtil::cf_level_special = std::string("5, 30, 40");
    // Prices match the special levels by position: 5 and 30 cost three stars, 40 costs four. Story
    // 1 brings three, and opening does not spend them, so they are enough for both 5 and 30.
    PlayerPrefsUtil::cf_star_level_special = std::string("3, 3, 4");
    Fill(game->DataController->levels, ids);
    Fill(game->DataController->levelStorys, {1, 5}, GameModeState::Story);
    UserData::UpdateLevelProgresStorys(1, 3);
    game->difficultyLevel->Initialize();
    auto& book = OpenBook();
    book.OpenChapter(true);
    auto isMarked = [&](const char* tab) { return book.object->FindBelow(tab)->FindBelow("Star")->IsActive(); };
    auto opened = [] { return settings.GetText("user_unlocked_levels"); };

    Wait(3);
    EXPECT_EQ(opened(), "1") << "nobody has seen one yet";
    EXPECT_TRUE(isMarked("LevelsTab"));

    auto popup = game->UIController->ShowPopup(PopupState::Setting);
    book.OpenChapter(false);
    Wait(3);
    EXPECT_EQ(opened(), "1") << "a popup lies over it";
    popup->Hide();
    Wait(0.1);
    EXPECT_EQ(opened(), "1,5");
    Wait(3);
    EXPECT_EQ(opened(), "1,5") << "the other one is further down";
    EXPECT_TRUE(isMarked("LevelsOpenTab"));

    OpenDay::Begin();         // takes nothing from what was earned
    // The levels are showing already; asking for them again scrolls on to the golden card that
    // waits further down.
    book.OpenChapter(false);  // leads there
    Wait(0.1);
    EXPECT_EQ(opened(), "1,5,30");
    Wait(0.1);
    EXPECT_FALSE(isMarked("LevelsOpenTab")) << "40 costs more";
}

TEST_F(MenuTest, AGoldenCardIsOpenAlsoForWhoTurnsThePageMeanwhile) {
    EarnGoldenCard();
    auto& book = OpenBook();
    Wait(0.5);
    auto isShown = [](const char* part) { return Card(4).object->Find(part)->IsActive(); };
    EXPECT_TRUE(isShown("Opening"));
    // Turns away and back within a fraction of a second while the card is opening. The card must
    // then stand in its final state, not in a half-played one.
    for (bool isStory : {true, false}) {
        book.OpenChapter(isStory);
        Wait(0.1);
    }
    EXPECT_TRUE(isShown("Unlocked"));
    for (const char* part : {"Locked", "Price", "Opening"}) EXPECT_FALSE(isShown(part)) << part;
}

TEST_F(MenuTest, AGoldenCardThatOpensHasTheVisitToItself) {
    EarnGoldenCard();
    settings.SetInt("was_book_seen", 1);
    OpenBook();
    Wait(0.5);
    EXPECT_EQ(settings.GetText("user_unlocked_levels"), "1,5") << "the book opens where it is";
    // The first round looks at the visit in which the card opened and finds no daily gift after
    // three seconds; OpenBook at its end starts the next visit, where the gift has to come.
    for (bool isNextVisit : {false, true}) {
        Wait(3);
        EXPECT_EQ(IsOpen(PopupState::DailyGift), isNextVisit);
        OpenBook();
    }
}

TEST_F(MenuTest, EventLevelsOpenOneAfterTheOther) {
    struct Case {
        int stored, reached, storedAfter;
        bool plays;
    };
    // The level opens once the reached number is its own Id: 904 is one short of 905. Opening
    // stores 1, while a stored 1 or 2 is left as it is. These rows share one game, so the one that
    // must not play comes first, before a loading popup could be left over.
    for (auto [stored, reached, storedAfter, plays] :
         {Case{0, 904, 0, false}, {0, 905, 1, true}, {1, 907, 1, true}, {2, 907, 2, true}}) {
        auto& card = scene.Root().AddChild("Card").Add<UILevelPreviewEvent>();
        DataOfLevel level{.Id = 905, .Index = 5, .isOfEvent = true};
        settings.SetInt("EventLevel905", stored);
        PlayerPrefsUtil::levelEvent = reached;
        card.Initialize(&level);
        card.UpdateLogic();
        card.OnClickHandle();
        EXPECT_EQ(settings.GetInt("EventLevel905"), storedAfter) << stored << " " << reached;
        EXPECT_EQ(IsOpen(PopupState::Loading), plays) << stored << " " << reached;
        Wait(0.1);
        if (plays) ExpectErrors({"there is no level levels/EventHallowen/Level905"});
    }
}

TEST_F(MenuTest, TheBookIsUsableHalfASecondAfterTheStartSignal) {
    std::vector<int> ids;
    for (int id = 1; id <= 60; ++id) ids.push_back(id);
    Fill(game->DataController->levels, ids);
    Fill(game->DataController->levelStorys, ids);
    const std::clock_t start = std::clock();  // of this process alone: tests run side by side
    OpenBook();
    Wait(1 / 60.0);
    const double seconds = double(std::clock() - start) / CLOCKS_PER_SEC;
    RecordProperty("milliseconds", int(seconds * 1000));
#ifdef NDEBUG
    // Checked only where NDEBUG is defined; other builds just record the milliseconds, as
    // unoptimized code would say little about the limit.
    EXPECT_LT(seconds, 0.5);
#endif
}

}  // namespace
