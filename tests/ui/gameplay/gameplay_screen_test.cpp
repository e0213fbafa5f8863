// The screen over a level, as data/views has it, played by touch and by what levels tell it.
#include <gtest/gtest.h>

#include "core/characters/speaker.h"
#include "core/davir_game_ctrl.h"
#include "core/level/staged_level.h"
#include "core/player/user_data.h"
#include "engine/base/files.h"
#include "engine/graphics/camera.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "engine/screen/input.h"
#include "sdk/foundation/mutil_language.h"
#include "sdk/foundation/player_prefs_util.h"
#include "sdk/stand_ins/stand_ins.h"
#include "tests/support/world.h"
#include "ui/common/ui_extention.h"
#include "ui/gameplay/level_help.h"
#include "ui/gameplay/point_counters.h"
#include "ui/gameplay/ui_screen_gameplay.h"

namespace {

// Differs from a plain StagedLevel only in its mode, for the tests whose outcome depends on
// HomeDecor.
class RoomToFurnish : public StagedLevel {
  public:
    GameModeState Mode() const override { return GameModeState::HomeDecor; }
};
// Lets the yaml that Play builds name this class as a component.
COMPONENT(RoomToFurnish, StagedLevel)

const char* const hiddenDuck =
    "children: [{object: Duck, components: [ShowTut: {isTut: true, tut: Mark}, Item::ItemTap: {}], "
    "children: [{object: Mark, hidden: true}]}]";

class GameplayScreenTest : public testing::Test {
  protected:
    // The order matters: the data folder must be known before the templates are read from it, and
    // the scenes must stand before UICtrl::Instance can show the screen that hud refers to.
    void SetUp() override {
        Files::SetDataFolders({"data"});
        device.UseSteppedClock(0);
        device.screenSize = {1080, 1920};
        device.safeArea = {{}, device.screenSize};
        MutilLanguage::Instance().setLang("en");
        StandIns::Install(false);
        Instantiate("ads.yaml", scene.Root());
        Instantiate("scenes/game.yaml", scene.Root());
        Frames(2);
        hud = dynamic_cast<UIScreenGameplay*>(UICtrl::Instance->ShowScreen(ScreenState::GamePlay));
    }
    // The listener's own reset comes only after the fixture is destroyed, which is too late for
    // hud. So the scene is emptied here, while the members still live.
    void TearDown() override { ResetWorld(); }

    static void Frames(int count) {
        while (count--) {
            device.Step(1 / 60.0);
            scene.Frame(1 / 60.0);
        }
    }
    // Adding a half rounds to the nearest frame instead of cutting off: 0.1 seconds are 6 frames,
    // and 2.5 seconds are 150.
    static void Wait(double seconds) { Frames(int(seconds * 60 + 0.5)); }

    /// A running level with this below it.
    static Level& Play(const std::string& children, const std::string& kind = "DragDrop::LevelDragDrop") {
        const std::string yaml = "object: Level\ncomponents: [" + kind + ": {levelLength: 9}]\n" + children;
        auto& controller = *DavirGameCtrl::Instance->LevelCtrl;
        auto& level = *controller.object->Adopt(BuildObject(Data::Parse(yaml, "test.yaml"), "")).Get<Level>();
        controller.currentLevel = &level;
        level.Initialize();
        level.TryToBegin();
        Frames(3);
        return level;
    }

    // Presses, glides in 20 steps of a frame each, rests for 15 frames, then lets go: 37 frames
    // with the two at the end. Equal points make it a tap. Each point is converted when it is
    // needed, so a camera that moves meanwhile is followed.
    static void Move(Vector2 from, Vector2 to) {
        auto screen = [](Vector2 world) { return Camera::Main()->ToScreen(world); };
        input.Press(0, screen(from));
        for (int i = 1; i <= 20; ++i) {
            Frames(1);
            input.Move(0, screen(Mix(from, to, float(i) / 20)));
        }
        Frames(15);
        input.Release(0, screen(to));
        Frames(2);
    }
    /// Small things hang a little above the finger.
    static void Drag(const Object& thing, Vector2 to) {
        // The finger aims lower by posY so that the thing itself arrives at the target: with a
        // posY of 0.5 and a target at y = 1, the finger stops at 0.5.
        Move(thing.Position(), to - Vector2{0, thing.GetBelow<BaseDraggableObject>()->posY});
    }
    // Counts the bar's children from 0, hidden ones included. Places to drop on and things to drag
    // share this row, in the order in which they were added, and an index past the end throws.
    Object* Cell(size_t i) const { return hud->uiListItemDrag->contentScrollView->Children().at(i).get(); }

    Ref<UIScreenGameplay> hud;
};

TEST_F(GameplayScreenTest, ProgressGlidesToTheNewestStep) {
    auto& state = *hud->progressBarStateText;
    hud->UpdateProgress(0, 5);
    EXPECT_EQ(state.text, "0/5");
    EXPECT_EQ(hud->progressBarFill->amount, 0);

    // The fill heads for 2/5 = 0.4 and is caught on its way there after 0.1 seconds. The next step
    // must neither restart it from 0 nor queue behind it, so 0.3 seconds later it stands at 4/5 =
    // 0.8.
    hud->UpdateProgress(2, 5);
    Wait(0.1);
    const float between = hud->progressBarFill->amount;
    EXPECT_GT(between, 0);
    hud->UpdateProgress(4, 5);
    EXPECT_GE(hud->progressBarFill->amount, between) << "it goes on from where it stood";
    Wait(0.3);
    EXPECT_EQ(state.text, "4/5");
    EXPECT_FLOAT_EQ(hud->progressBarFill->amount, 0.8f);

    // A goal of 0 must not be divided by: the bar counts as full.
    hud->UpdateProgress(3, 0);
    Wait(0.3);
    EXPECT_EQ(hud->progressBarFill->amount, 1) << "a goal of nothing is reached";
}

TEST_F(GameplayScreenTest, ToastsStayAsLongAsTheyAreMeantTo) {
    auto& panel = *hud->beginText->object->Parent();
    hud->ShowToast("free", 2);
    Wait(1);
    // The 5 seconds under the hold do not count, so after them one of the toast's two seconds is
    // still left. The 1.1 that follow use it up.
    TimeHold hold{"the test"};
    Wait(5);
    hold.End();
    EXPECT_TRUE(panel.IsActive()) << "an ad does not use up its time";
    Wait(1.1);
    EXPECT_FALSE(panel.IsActive());

    // A length of 0 means no end of its own: the toast stands after a minute, and goes only when
    // the screen is made active again.
    hud->ShowToast("free", 0);
    Wait(60);
    EXPECT_TRUE(panel.IsActive());
    hud->Active();
    EXPECT_FALSE(panel.IsActive());

    FinalMessage message;
    message.DemoValue = "Without a key";
    message.Toast(2);
    EXPECT_EQ(hud->beginText->text, message.DemoValue);
}

TEST_F(GameplayScreenTest, AToastMakesWayForWhatLiesBelowIt) {
    auto& panel = *hud->beginText->object->Parent();
    auto& key = *Play("children: [{object: Key, collider: {size: 0.3}}]").object->Find("Key");
    // Shows the toast afresh and lets it settle for a second, since its place is chosen anew for
    // each toast.
    auto place = [&] {
        hud->ShowToast("free", 9);
        Wait(1);
        return panel.Position();
    };
    const Vector2 usual = place();
    EXPECT_EQ(place(), usual);
    // The key now lies right where the toast would stand, so the toast has to move up. Once
    // hidden, the key no longer counts and the toast returns to its usual place.
    key.SetPosition(usual);
    EXPECT_GT(place().y, usual.y);
    key.Hide();
    EXPECT_EQ(place(), usual);
}

TEST_F(GameplayScreenTest, TheOpeningLineLeavesWhenAThingIsTakenUp) {
    auto& level = Play("children: [{object: Cup, collider: {size: 1}, components: [Item::ItemDrag]}]");
    level.configuration->IntroKey = "free";
    Wait(1);
    // Both toasts are up when the cup is dragged. Only the one whose text is the level's IntroKey,
    // here "free", has to close; "got_it" stays for its 9 seconds.
    for (bool isIntro : {false, true}) {
        hud->ShowToast(isIntro ? "free" : "got_it", 9);
        Drag(*level.object->Find("Cup"), {1, 1});
        EXPECT_EQ(hud->beginText->object->Parent()->IsActive(), !isIntro);
    }
}

TEST_F(GameplayScreenTest, WhatAnEndingTellsIsNotCovered) {
    auto& level = Play("children: [{object: Key, collider: {size: 0.3}}, {object: Girl}]");
    auto place = [&] {
        hud->ShowResult(true);
        return hud->checkGameObject->Position();
    };
    const Vector2 usual = place();
    // The key lies on the mark's usual place, so the mark must move more than one unit away.
    level.object->Find("Key")->SetPosition(usual);
    EXPECT_GT(Distance(place(), usual), 1);
    level.object->Find("Key")->Hide();
    EXPECT_EQ(place(), usual);

    auto& girl = *level.object->Find("Girl");
    // The girl stands at four distances below the mark's usual place, so her bubble reaches it to
    // a different extent each time. The shorter side of their overlap must stay under a fifth of
    // the mark's height, so touching edges are allowed.
    for (float below : {1.2f, 1.5f, 1.8f, 2.1f}) {
        hud->HideResult();
        girl.SetPosition(usual - Vector2{0, below});
        Speaker::Of(girl).Say("no_hint_left", 0);
        Wait(0.5);
        place();
        const Rect mark = hud->checkGameObject->Get<Image>()->Bounds();
        const Vector2 covering = Common(mark, level.object->GetBelow<BubblesCtrl>()->Body()).Size();
        EXPECT_LT(std::min(covering.x, covering.y), 0.2f * mark.Size().y) << below;
    }

    // Adds up the opacity of three parts: 3 means that all are fully visible, 0 that none is.
    // LockInteract(true) is the call that brings them back, so its argument says whether they are
    // usable.
    auto seen = [&](const char* button) { return hud->object->FindBelow(button)->Get<CanvasGroup>()->alpha; };
    for (bool isUsable : {false, true}) {
        hud->LockInteract(isUsable);
        Wait(0.5);
        EXPECT_EQ(seen("Hints") + seen("Restart") + seen("ItemBar"), isUsable ? 3 : 0);
    }
}

TEST_F(GameplayScreenTest, WhatIsSaidKeepsOffWhatLiesOverTheScene) {
    auto& level = Play("children: [{object: Girl, speaker: {}}]");
    hud->ShowToast("free", 0);
    hud->ShowResult(true);
    Wait(1);
    const auto panels = hud->Panels();
    ASSERT_GE(panels.size(), 2u);
    for (auto& panel : panels) {
        auto& girl = *level.object->Find("Girl");
        // Half a unit under the panel's lower edge, in its middle, is where a bubble above her
        // head would run into the panel. It has to give way for each panel in turn.
        girl.SetPosition({panel.Center().x, panel.min.y - 0.5f});
        Speaker::Of(girl).Say("got_it", 0);
        Wait(0.5);
        EXPECT_FALSE(panel.Overlaps(level.object->GetBelow<BubblesCtrl>()->Body()));
    }
}

TEST_F(GameplayScreenTest, StarsGoOutWithTime) {
    struct Case {
        GameModeState mode;
        float playedSeconds;
        int star;
        int id = 1;
    };
    // Gives level 3 a limit of 80 seconds in story mode. The cases show the effect: level 1 drops
    // from two stars to one between 59 and 61 seconds, level 3 between 79 and 81.
    settings.SetText("cf_star_story", "3:80");
    for (auto [mode, played, star, id] : {Case{GameModeState::Normal, 49, 2},
                                          {GameModeState::Normal, 51, 1},
                                          {GameModeState::Normal, 86, 0},
                                          {GameModeState::Story, 59, 2},
                                          {GameModeState::Story, 61, 1},
                                          {GameModeState::Story, 79, 2, 3},
                                          {GameModeState::Story, 81, 1, 3}}) {
        DavirGameCtrl::Instance->LevelCtrl->levelId = id;
        DavirGameCtrl::Instance->LevelCtrl->dataOfLevel.gameModeState = mode;
        hud->Active();
        // No star can be told before the clock is given its times, and -1 says so. Active has to
        // clear what the case before left behind.
        EXPECT_EQ(hud->CheckStar(), -1);
        hud->GetTimeStar(50, 120);
        hud->SetActivateClock(true);
        hud->SetClockTime(120);
        Wait(1 + played);  // it runs up for a second
        EXPECT_EQ(hud->CheckStar(), star) << "after " << played;
        // Bought time lengthens the play but does not bring a lost star back, so the count must be
        // the same after it.
        hud->AddTime(60);
        Wait(1);
        EXPECT_EQ(hud->CheckStar(), star) << "bought back after " << played;
    }
}

TEST_F(GameplayScreenTest, AddedTimeIsNeverLost) {
    auto& shown = *hud->clock->timerText;
    hud->SetActivateClock(true);
    hud->SetClockTime(60);
    // One second goes to the run-up, and 60 - 50.5 = 9.5 remain, shown as 10.
    Wait(1 + 50.5);
    EXPECT_EQ(shown.text, "10");
    hud->AddTime(20);
    Wait(0.2);
    // The second 20 arrive while the first are still being counted up, and neither may swallow the
    // other: 9.5 + 20 + 20 = 49.5, which is within one of 50.
    hud->AddTime(20);
    Wait(0.6);
    EXPECT_NEAR(std::stoi(shown.text), 50, 1);
    EXPECT_LT(hud->clock->fillImage->amount, 1);
    // About 150 seconds no longer fit a dial of 60, so its full circle becomes 60 + 100 = 160 and
    // the fill 150/160.
    hud->AddTime(100);
    Wait(0.6);
    EXPECT_NEAR(hud->clock->fillImage->amount, 150.f / 160, 0.02) << "a dial that overflows grows by the added time";
    hud->SetClockTime(0);
    Wait(2);
    EXPECT_EQ(hud->clock->fillImage->amount, 0);
}

TEST_F(GameplayScreenTest, TheDialShowsTheSecondsThatTheLevelHasLeft) {
    auto& level = Play("");
    level.configuration->SetIsLimitedTime(true);
    // The level's countdown does not wait for the dial's run-up. After 3.5 seconds it has 5 - 3.5
    // = 1.5 left, which shows as 2, and the dial must follow it instead of a count of its own that
    // began a second later.
    level.countdown = 5;
    hud->SetActivateClock(true);
    hud->SetClockTime(5);
    Wait(3.5);  // it has run up for one
    EXPECT_EQ(hud->clock->timerText->text, "2");
    Wait(2.5);
    EXPECT_EQ(hud->clock->timerText->text, "0");
    EXPECT_LT(level.countdown, 0);
    // The countdown is below zero here. The added minute starts from 0 and not from the negative
    // rest, so it gives exactly 60, and 1.5 seconds later the remaining 58.5 show as 59.
    level.TriggerAddTime(60);
    hud->AddTime(60);
    EXPECT_EQ(level.countdown, 60) << "a whole minute";
    Wait(1.5);
    EXPECT_EQ(hud->clock->timerText->text, "59");
}

TEST_F(GameplayScreenTest, HintsAreSpentOnlyWhenThereIsSomethingToTell) {
    struct Case {
        const char* what;
        const char *kind, *level;
        bool isShowTut;
        int pointsLeft;
    };
    const char* const open = "children: [{object: Door, components: [Item::ItemTap: {hint: {DemoValue: Knock}}]}]";
    // A point is spent when there is a hint or when the level shows its mark itself. It is kept
    // when nothing can be told, and when a tutorial is already running.
    for (auto [what, kind, level, isShowTut, pointsLeft] :
         {Case{"a hint", "DragDrop::LevelDragDrop", open, false, 2},
          {"no hint", "DragDrop::LevelDragDrop", "", false, 3},
          {"the level shows it itself", "FindObjectLevel", hiddenDuck, false, 2},
          {"it is being shown", "FindObjectLevel", hiddenDuck, true, 3}}) {
        SCOPED_TRACE(what);
        auto& playing = Play(level, kind);
        playing.enableHintRecommendation = true;
        DavirGameCtrl::Instance->isShowTut = isShowTut;
        UserData::SetHintPoints(3);
        hud->openGetHintsPopupBtn->Click();
        EXPECT_EQ(UserData::HintPoints(), pointsLeft);
        // Comparing through string_view compares the letters; two plain char pointers would
        // compare addresses.
        EXPECT_EQ(DavirGameCtrl::Instance->isShowTut, std::string_view(kind) == "FindObjectLevel");
        // A click turns the recommendation off even when there is no hint to give. Only a click
        // ignored because of a running tutorial leaves it on.
        EXPECT_EQ(playing.enableHintRecommendation, isShowTut);
        // The level must be gone, and a frame past, before the next case begins its own.
        playing.object->Destroy();
        Frames(1);
    }
}

TEST_F(GameplayScreenTest, AHintThatIsAboutToBeginIsAwaited) {
    for (bool begins : {false, true}) {
        // The step that carries the hint is hidden, so at the click there is nothing to tell yet.
        // The screen waits and stays silent for now, instead of saying at once that there is no
        // hint.
        auto& level =
            Play("children: [{object: Door, hidden: true, components: [StepHint: {hint: {DemoValue: Knock}}]}]");
        UserData::SetHintPoints(3);
        hud->openGetHintsPopupBtn->Click();
        Wait(1);
        EXPECT_FALSE(hud->beginText->object->IsActive());
        level.object->Find("Door")->SetShown(begins);
        // 1 + 4.5 = 5.5 seconds after the click the wait is over. If the door appeared, the popup
        // is open and one point is gone; if not, a toast says so and all three points remain.
        Wait(4.5);
        EXPECT_EQ(UserData::HintPoints(), begins ? 2 : 3);
        EXPECT_EQ(UICtrl::Instance->GetPopup<UIPopupHint>() != nullptr, begins);
        EXPECT_EQ(hud->beginText->object->IsActive(), !begins);
        level.object->Destroy();
        Wait(2);
    }
}

TEST_F(GameplayScreenTest, AHintIsPaidForOnce) {
    UserData::SetHintPoints(3);
    // Knock and Ring cost a point each and the second Knock is free, as it was told before: 3 - 2
    // = 1. What was told must therefore outlive the level.
    for (const char* text : {"Knock", "Ring", "Knock"}) {  // each time the level begins anew
        auto& level =
            Play("children: [{object: Door, components: [StepHint: {hint: {DemoValue: " + std::string(text) + "}}]}]");
        hud->openGetHintsPopupBtn->Click();
        UICtrl::Instance->GetPopup<UIPopupHint>()->Hide();
        level.object->Destroy();
        Wait(1);
    }
    EXPECT_EQ(UserData::HintPoints(), 1);
    UserData::ForgetTold("");  // as a win does
    EXPECT_FALSE(UserData::WasTold("/Knock"));
}

TEST_F(GameplayScreenTest, AHintThatWasNotShownInTimeIsNotPaidForAgain) {
    UserData::SetHintPoints(3);
    for (int visit = 0; visit < 2; ++visit) {
        auto& level = Play("", "RoomToFurnish");  // has none to show yet
        hud->openGetHintsPopupBtn->Click();
        Frames(1);
        // Reads the flag and puts it back to false in one step. Left standing, it would make the
        // next visit's click look like one during a tutorial.
        EXPECT_TRUE(std::exchange(DavirGameCtrl::Instance->isShowTut, false));
        level.object->Destroy();
        Frames(1);
    }
    // The first visit pays although no hint was there to be shown, and the second gets it for
    // nothing: 3 - 1 = 2.
    EXPECT_EQ(UserData::HintPoints(), 2);
}

TEST_F(GameplayScreenTest, AHintThatComesLateLeavesTheThingInTheHand) {
    auto& level = Play("children: [{object: Door, hidden: true, components: [StepHint: {hint: {DemoValue: Knock}}]}]");
    hud->openGetHintsPopupBtn->Click();
    // The finger stays down from here until the Release below, as if something were being dragged.
    input.Press(0, {500, 900});
    Wait(2);
    hud->openGetHintsPopupBtn->Click();  // does not begin the wait anew
    level.object->Find("Door")->Show();
    // 2 + 3.5 = 5.5 seconds after the first click the hint is due, but a popup would tear the
    // thing from the hand. So only the bulb plays, and the popup opens once the finger lifts.
    Wait(3.5);
    EXPECT_TRUE(hud->bulb->IsPlaying());
    EXPECT_FALSE(UICtrl::Instance->GetPopup<PopupUI>());
    input.Release(0, {500, 900});
    Wait(0.1);
    EXPECT_FALSE(hud->bulb->IsPlaying());
    EXPECT_TRUE(UICtrl::Instance->GetPopup<UIPopupHint>());
}

TEST_F(GameplayScreenTest, ANewLanguageReachesWhatIsBeingSaid) {
    auto& level = Play("children: [{object: Girl, speaker: {}}]");
    Speaker::Of(*level.object->Find("Girl")).Say("got_it", 0);
    auto bubble = level.object->GetBelow<BubblesCtrl>();
    EXPECT_EQ(bubble->textContent->text, "Got it! ");
    // No frame runs between this and the check, so the bubble has to change its text at once. The
    // last check makes sure that the German text really differs, since a fallback to English would
    // pass the one before.
    MutilLanguage::Instance().setLang("de");
    EXPECT_EQ(bubble->textContent->text, MutilLanguage::getStringWithKey("got_it") + " ");
    EXPECT_NE(bubble->textContent->text, "Got it! ");
}

TEST_F(GameplayScreenTest, ATapOnThePictureOfAKeyPressesItForAMoment) {
    // Tilting is then done by keys, and the picture of them can be tapped.
    device.hasAccelerometer = false;
    auto& level = Play("children: [{object: Key, from: views/keys/tilt.yaml}]");
    const Object& cap = *level.object->FindBelow("Cap");
    // The part runs along both sides of the cap's area: 0.25 is a quarter of the way from its
    // lowest corner to the opposite one, in the half for "left", and 0.75 is in the half for
    // "right".
    for (auto [key, part] : {std::pair{"left", 0.25f}, {"right", 0.75f}}) {
        const Vector2 place = Camera::Main()->ToScreen(cap.World() * (cap.Area().min + cap.Area().Size() * part));
        input.Press(0, place);
        Wait(0.1);
        input.Release(0, place);
        // The key outlasts the finger: it is still held half a second after the release, and let
        // go a second later.
        Wait(0.5);
        EXPECT_TRUE(input.IsKeyHeld(key));
        Wait(1);
        EXPECT_FALSE(input.IsKeyHeld(key));
    }
}

TEST_F(GameplayScreenTest, ANewPlayerWhoIsStuckIsShownTheBulb) {
    for (auto [isNew, points] : {std::pair{true, 1}, {true, 0}, {false, 1}}) {
        PlayerPrefsUtil::haveNeverOpenedHintPopup = isNew;
        UserData::SetHintPoints(points);
        auto& level = Play("");
        // Progress starts the wait anew. After 3 seconds and a step forward, 3.5 more stay below
        // the 4, though 6.5 have passed in all; one more second makes 4.5, and the hand appears.
        // It needs both a player who never opened the hint popup and a point to spend.
        level.stuckTime = 4;
        Wait(3);
        level.TriggerUpdateProgress(1, 9);
        Wait(3.5);
        EXPECT_FALSE(hud->isActiveHandTut());
        Wait(1);
        EXPECT_EQ(hud->isActiveHandTut(), isNew && points > 0);
        // Progress also takes the hand away at once, without a frame in between.
        level.TriggerUpdateProgress(2, 9);
        EXPECT_FALSE(hud->isActiveHandTut());
        level.object->Destroy();
        Wait(0.1);
    }
}

TEST_F(GameplayScreenTest, AHintIsFreeWhileItsMarkStands) {
    auto& level = Play(hiddenDuck, "FindObjectLevel");
    UserData::SetHintPoints(3);
    // The first click pays and brings out the mark. While it stands, further clicks cost nothing,
    // so three clicks leave 3 - 1 = 2.
    for (int taps = 0; taps < 3; ++taps) {
        hud->openGetHintsPopupBtn->Click();
        Frames(2);
        EXPECT_TRUE(level.object->Find("Duck/Mark")->IsShown());
        EXPECT_EQ(UserData::HintPoints(), 2);
    }
}

// A thing fits a place when its idTarget equals the place's id. The hook takes things for 2, the
// shelf those for 7, and the toy's 5 fits neither of them.
const char* const room = R"(
children:
  - {object: Hook, at: [0, 1], collider: {size: [1, 1]}, components: [Item::ItemDropBase: {id: 2}]}
  - {object: Shelf, at: [-2, 1], collider: {size: [1, 1]}, components: [Item::ItemDropBase: {id: 7}]}
  - {object: Toy, at: [2, 1], collider: {size: [1, 1]}, components: [Item::ItemDragBase: {idTarget: 5}]}
)";

TEST_F(GameplayScreenTest, ThingsFromTheBarAreUsedUp) {
    auto& level = Play(room);
    auto hook = level.object->Find("Hook"), shelf = level.object->Find("Shelf");
    // The second cell holds two uses and names the hook's collider as its target. That collider is
    // switched off until a drag from this cell begins.
    hud->AddCountItemDrag({{.idTarget = 1}, {.idTarget = 2, .count = 2, .col2Ds = {hook->Get<Collider>()}}});
    auto cell = Cell(1);
    EXPECT_FALSE(hook->Get<Collider>()->IsEnabled()) << "it takes things only while one for it is dragged";

    // The shelf wants 7 and the thing is for 2, so it goes back and no use is spent.
    Drag(*cell, shelf->Position());
    EXPECT_TRUE(cell->IsActive());
    EXPECT_TRUE(cell->FindBelow("Thing")->IsActive()) << "back in its cell";
    Drag(*cell, hook->Position());
    EXPECT_TRUE(cell->IsActive()) << "one use is left";
    const Vector2 other = Cell(0)->Position();
    Drag(*cell, hook->Position());
    EXPECT_FALSE(cell->IsActive());
    Wait(3);
    EXPECT_EQ(Cell(0)->Position(), other) << "its place stays free";
    EXPECT_FALSE(DavirGameCtrl::isDrag());
    EXPECT_TRUE(Cell(0)->IsActive());
    // The number is an idTarget, not an index. With this last cell gone the whole bar hides.
    hud->DeactiveDrags({1});
    EXPECT_FALSE(hud->uiListItemDrag->object->IsShown()) << "an empty bar covers nothing";
}

TEST_F(GameplayScreenTest, ATappedThingHopsOutOfTheBarToBeDragged) {
    auto& level = Play(room);
    auto hook = level.object->Find("Hook");
    hud->AddCountItemDrag({{.idTarget = 2, .col2Ds = {hook->Get<Collider>()}}});
    auto cell = Cell(0), shown = cell->FindBelow("Dragged");
    const Vector2 place = cell->Position();
    // The first tap makes the thing hop out, and after 0.1 seconds it is still in the air. The
    // second tap meets it there, and a second later it must be back: its copy gone, the picture in
    // the cell visible again.
    for (double wait : {0.1, 1.}) {  // in the air it can be taken, too
        Move(place, place);
        Wait(wait);
        EXPECT_EQ(shown->IsActive(), wait < 1);
        EXPECT_EQ(shown->Position().y > place.y + 0.3f, wait < 1);
        EXPECT_NE(cell->FindBelow("Thing")->IsActive(), wait < 1);
    }
    InputLock watching = InputLock::OnScene(*level.object);
    Move(place, place);
    Wait(0.1);
    EXPECT_TRUE(shown->IsActive()) << "while the scene is held, too";
    watching.End();
    Move(place, place);
    // The tap before has just sent the thing up, so this drag takes it out of the air and still
    // has to use it up on the hook.
    Drag(*cell, hook->Position());
    EXPECT_FALSE(cell->IsActive());
}

TEST_F(GameplayScreenTest, AFilledPlaceInTheBarBringsOutWhatBelongsToIt) {
    auto& level = Play(room);
    Hint hint;
    hint.MultiLangKey = "toy";
    // Cells 0 and 1 are places to fill, and the next line adds the things as cells 2 and 3. The
    // second place takes what is meant for 5 and names by idDrag = 1 the thing that comes out once
    // it is filled.
    hud->AddCountItemDrop({{.idTarget = 4}, {.idTarget = 5, .idDrag = 1, .hint = hint}});
    hud->AddCountItemDrag({{.idTarget = 1}, {.idTarget = 2}});
    hud->DeactiveDrags({1});
    EXPECT_FALSE(Cell(2)->IsShown());
    EXPECT_TRUE(Cell(3)->IsShown());
    ASSERT_TRUE(hud->GetHint());
    EXPECT_EQ(hud->GetHint()->MultiLangKey, "toy") << "the first place has nothing to tell";
    EXPECT_EQ(hud->GetListHints(), std::vector{hud->GetHint()});
    EXPECT_EQ(level.GetHint(), hud->GetHint()) << "the level's hints begin in the bar";

    auto toy = level.object->Find("Toy");
    // The toy is for 5 and the first place wants 4, so nothing happens. The second place fits.
    Drag(*toy, Cell(0)->Position());
    EXPECT_TRUE(Cell(0)->IsShown());
    EXPECT_TRUE(toy->IsActive());
    Drag(*toy, Cell(1)->Position());
    // The thing that comes out takes over the index of the filled place, so Cell(1) now holds a
    // UIItemDrag and Cell(2) is hidden. With the place filled its hint is gone too, and the level
    // has gained its point.
    EXPECT_TRUE(Cell(1)->IsShown() && Cell(1)->Get<UIItemDrag>()) << "in its place";
    EXPECT_FALSE(Cell(2)->IsShown());
    EXPECT_FALSE(hud->GetHint());
    EXPECT_FALSE(level.GetHint());
    EXPECT_EQ(dynamic_cast<StagedLevel&>(level).currentPoint, 1);
}

TEST_F(GameplayScreenTest, TheHandCarriesWhatItShowsToBeDragged) {
    auto& level = Play("children: [{object: Cup, picture: {art: coin-star, width: 1}}, {object: Shelf, at: [1, 1]}]");
    const auto& carried = *hud->handTut->carried;
    // For a drag the hand takes along a copy of the cup's picture in its true width; for a tap it
    // has to drop it again.
    hud->ActiveHandMoveTut(*level.object->Find("Cup"), *level.object->Find("Shelf"));
    EXPECT_TRUE(carried.object->IsActive() && carried.art == Art::Find("coin-star"));
    EXPECT_NEAR(carried.Bounds().Size().x, 1, 0.01);
    hud->ActiveHandTapTut(*level.object->Find("Cup"));
    EXPECT_FALSE(carried.object->IsActive());
}

TEST_F(GameplayScreenTest, ALongBarScrollsUnderTheFingerThatMeansTo) {
    auto& level = Play(room);
    auto hook = level.object->Find("Hook");
    std::vector<ContentItemDrag> items(10);
    items[9] = {.idTarget = 2, .col2Ds = {hook->Get<Collider>()}};
    hud->AddCountItemDrag(items);
    auto& bar = *hud->uiListItemDrag->scrollRect;
    // Three swipes of four units to the left bring a row of ten to its end, where the position is
    // 1.
    for (int i = 0; i < 3; ++i) {
        Move({2, Cell(0)->Position().y}, {-2, Cell(0)->Position().y});
        Wait(1);
    }
    EXPECT_NEAR(bar.HorizontalPosition(), 1, 0.01);
    hud->uiListItemDrag->object->FindBelow("ToStart")->Get<Button>()->Click();
    Wait(0.5);
    EXPECT_EQ(bar.HorizontalPosition(), 0);
    hud->uiListItemDrag->object->FindBelow("ToEnd")->Get<Button>()->Click();
    Wait(0.5);

    auto& last = *Cell(9);
    const float length = bar.content->GetBox()->Size().x;
    // The last cell lies at the far end, so this drag starts on a bar that can scroll. Moving
    // towards the hook has to take the thing and not scroll, and the row keeps its length while
    // the finger may still be on it.
    Drag(last, hook->Position());
    EXPECT_FALSE(last.IsActive()) << "what lies under the finger is what is taken";
    EXPECT_TRUE(bar.horizontal);
    EXPECT_EQ(bar.content->GetBox()->Size().x, length);
    Wait(2.5);
    EXPECT_LT(bar.content->GetBox()->Size().x, length) << "it closes up when the finger has gone";
}

TEST_F(GameplayScreenTest, FoundThingsFlyIntoTheirCells) {
    auto found = hud->fxFindItemPrf->icon->art;
    auto& list = *hud->uiListItemFind;
    hud->AddCountItemFind(std::vector<std::shared_ptr<Art>>(10));
    auto cell = [&](size_t i) { return list.contentScrollView->Children().at(i)->Get<UIItemFind>(); };

    // The index picks the cell: only cell 1 changes its colour, and its neighbours stay unfilled.
    hud->SpawnFxCollectFindItem({}, found, 1);
    Wait(2);
    for (size_t i = 0; i < 3; ++i)
        EXPECT_EQ(cell(i)->other->color, i == 1 ? cell(i)->filledColor : cell(i)->unFilledColor) << i;

    // Each find scrolls the bar to the cell it flies to. The cell at index 3 asks for 0.3 and the
    // one at 7 for 0.7, while those near the ends stop at 0 or 1.
    for (float position : {0.f, 0.f, 0.f, 0.3f, 0.4f, 0.5f, 0.6f, 0.7f, 1.f, 1.f}) {
        hud->SpawnFxFindItem({}, found);
        EXPECT_FLOAT_EQ(list.scrollRect->HorizontalPosition(), position);
    }
    hud->SpawnFxFindItem({}, found);  // one more than there are cells
    Wait(2);
    EXPECT_TRUE(cell(9)->icon->object->IsActive());
    EXPECT_FALSE(scene.Root().FindBelow("Content")->Find("Flying")) << "nothing is left in the air";
}

TEST_F(GameplayScreenTest, APictureDroppedOnItsPlaceRunsWhatWasAskedFor) {
    auto& loose = *hud->draggableAndDroppableUI->draggableUI->object;
    auto& gap = *hud->draggableAndDroppableUI->droppableUI->object;
    std::string done;
    // Adds its letter when it is run, so done tells which callbacks ran and in what order.
    auto note = [&](const char* what) { return [&done, what] { done += what; }; };

    hud->ActiveDraggableAndDroppable(note("a"));
    const Vector2 start = loose.Position();
    Move(start, start + Vector2{1, 0});
    EXPECT_NEAR(loose.Position().x, start.x + 1, 0.01) << "it stays where it was let go";
    hud->DeactivateDraggableAndDroppable();

    // Deactivating dropped "a". Two requests in a row are both kept and run in order, which gives
    // "bc", and the piece is back at its start.
    hud->ActiveDraggableAndDroppable(note("b"));
    hud->ActiveDraggableAndDroppable(note("c"));
    EXPECT_EQ(loose.Position(), start);
    // The path ends on the gap but begins on a button, so no piece is held and nothing may run.
    Move(hud->object->FindBelow("Pause")->Position(), gap.Position());
    EXPECT_EQ(done, "") << "a button is no piece";
    Move(start, gap.Position());
    EXPECT_EQ(done, "bc");
    EXPECT_FALSE(loose.IsActive());
}

TEST_F(GameplayScreenTest, AScenesOwnButtonDoesWhatTheLevelAskedForLast) {
    std::string done;
    // Without a callback the click does nothing. "b" replaces "a" and stays for repeated clicks,
    // hence "bb"; Refresh removes it.
    hud->OnCheckClear();
    hud->OnClickCheck([&] { done += 'a'; });
    hud->OnClickCheck([&] { done += 'b'; });
    hud->OnCheckClear();
    hud->OnCheckClear();
    hud->Refresh();
    hud->OnCheckClear();
    EXPECT_EQ(done, "bb") << "and nothing once that level is gone";
}

TEST(UIExtention, AddsAndFindsInLists) {
    const std::vector<int> numbers = {1, 20, 300};
    // The bounds are indices, the second cut to the list's end: 20 + 300 = 320. A start beyond the
    // end adds up to 0, and a search without a match gives -1.
    EXPECT_EQ(UIExtention::SumRange(numbers, 1, 10), 320);
    EXPECT_EQ(UIExtention::SumRange(numbers, 2, 1), 0);
    EXPECT_EQ(UIExtention::IndexOf(numbers, [](int number) { return number > 1; }), 1);
    EXPECT_EQ(UIExtention::IndexOf(std::vector<int>(), [](int) { return true; }), -1);
}

TEST_F(GameplayScreenTest, HintCountersSayWhatIsLeft) {
    auto& counter = *scene.Root()
                         .Adopt(BuildObject(Data::Parse(R"(
object: Counter
components: [UIHintCounter: {text: Number, watchAds: Offer}]
children: [{object: Number, label: ""}, {object: Offer}]
)",
                                                        "test.yaml"),
                                            ""))
                         .Get<UIHintCounter>();
    struct Case {
        int points;
        bool disableIfEqualZero, isRoom;
        const char* text;
        bool isOffer;
    };
    // The offer of an ad replaces the number only if no points are left, the flag is set and the
    // level is a room. Without the flag a zero reads "x0"; outside a room the text is just empty.
    for (auto [points, disable, isRoom, text, isOffer] : {Case{3, true, true, "x3", false},
                                                          {0, false, true, "x0", false},
                                                          {0, true, false, "", false},
                                                          {0, true, true, "", true}}) {
        Play("", isRoom ? "RoomToFurnish" : "StagedLevel");
        counter.disableIfEqualZero = disable;
        // Set after the flag and the level, because this call is what makes the counter look at
        // them again, even when the points were 0 already.
        UserData::SetHintPoints(points);
        EXPECT_EQ(counter.text->text, text);
        EXPECT_EQ(counter.watchAds->IsShown(), isOffer);
        EXPECT_EQ(counter.text->object->IsShown(), !isOffer);
    }
}

}  // namespace
