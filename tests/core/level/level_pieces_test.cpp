// The pieces that levels of any family share, each played in a small level.
#include "core/characters/skin_set.h"
#include "core/items/choice_pairs.h"
#include "core/items/keypad.h"
#include "core/items/pressable.h"
#include "core/level/screen_pieces.h"
#include "core/level/staged_level.h"
#include "core/player/user_data.h"
#include "core/touch/interact_handler.h"
#include "engine/animation/glowing_picture.h"
#include "tests/support/kit_stage.h"

namespace {

// Plays the pieces that levels share, each in a room of its own with a Cup, a Pot and a hidden
// Lamp. Load builds the room and leaves it not yet begun, for tests that set something first or
// look at the time before input; Play also begins it and waits for input. Tests then act through
// simulated fingers, or through Call, which runs an operation by name as a scene would, and read
// the outcome from the things, the points and the level's result. Load replaces the former level,
// so references into it must be fetched again.
class LevelPieces : public KitStage {
  protected:
    /// `beside` stands beside the level's class. Cup, Pot and the hidden Lamp are always there.
    void Load(const std::string& beside, const std::string& cup, const std::string& more = "", int length = 3) {
        // A test may load several rooms in a row. The old one is destroyed and given a moment
        // before things with the same names are built.
        if (level) level->object->Destroy();
        Pass(0.05f);
        Files::SetDataFolders({folder, "data", "build/made"});
        level =
            Build("object: Room\ncomponents: [StagedLevel: {levelLength: " + std::to_string(length) + "}, " + beside +
                  "]\nchildren:\n"
                  "  - {object: Pot, at: [3, 0], collider: {size: 2}, components: [Item::PlainDrop: {id: 1, "
                  "isAddPoint: true}]}\n"
                  "  - {object: Cup, at: [-3, 0], picture: cup, collider: {size: 1}, components: [" +
                  cup + "]}\n  - {object: Lamp, hidden: true}\n" + more)
                .Get<StagedLevel>();
        level->Initialize();
    }
    void Play(const std::string& beside, const std::string& cup, const std::string& more = "", int length = 3) {
        Load(beside, cup, more, length);
        Begin();
    }
    void Begin() {
        level->TryToBegin();
        // Gives up after 600 frames, ten seconds of game time, without failing by itself; what
        // follows would then run with input still off.
        for (int frame = 0; frame < 600 && !level->interactHandler->GetActive(); ++frame) Pass(1 / 60.f);
    }
    static void Call(const char* who, const char* operation, const char* values = "") {
        // The values are parsed like those in a scene, so a name or a number is passed as text. An
        // operation that fails is reported here, and the test goes on.
        EXPECT_TRUE(CallOperation(Thing(who), operation, Data::Parse(values, "test.yaml")));
    }
    static void Shake() {
        // The space key stands for a shake. Time passes between down and up so that there are
        // frames in which it is held.
        input.Key("space", true);
        Pass(0.05f);
        input.Key("space", false);
    }

    Ref<StagedLevel> level;
};

// Makes Lamp a witness: it is shown while the button is held and hidden once it is released.
const char* const button = "Pressable: {PressActions: Lamp.Show, ReleaseActions: Lamp.Hide}";
const char* const girl =
    "  - {object: Girl, at: [0, -3], components: [SkinSet], character: {skin: coat, who: {bones: {body: {}}, "
    "skins: {coat: {}, cap: {}, crown: {}}}}}\n";

TEST_F(LevelPieces, AHoldLastsUntilTheReleaseWhereverTheFingerGoesAndWhateverOthersDo) {
    Play("", button);
    // The button must work without the level's own input handler, so that is switched off before
    // the press.
    level->interactHandler->Deactivate();
    int frames = 0;
    Thing("Cup").Get<Pressable>()->onHold.Add([&] { ++frames; });
    Press("Cup");
    // A second finger, number 1, presses and lets go while the first one still holds. Its release
    // must not end the hold, and moving the first finger away from Cup must not either.
    input.Press(1, Camera::Main()->ToScreen({-3.2f, 0}));
    Point(&Input::Move, {0, 3}, 3);
    input.Release(1, Camera::Main()->ToScreen({-3.2f, 0}));
    Pass(5 / 60.f);
    EXPECT_EQ(Look("Lamp.shown"), "yes");
    EXPECT_EQ(frames, 10);
    Point(&Input::Release, {0, 3}, 2);
    EXPECT_EQ(Look("Lamp.shown"), "no");
}

TEST_F(LevelPieces, PressesAreIgnoredAndHoldsEndWhenTheLevelIsNotBeingPlayed) {
    // The actions capture the fixture by reference, so each works on the level that the round
    // below has just loaded.
    const std::function<void()> interruptions[] = {[&] { level->Pause(); }, [&] { level->Lose(); }};
    for (auto& interrupt : interruptions) {
        Load("PointerReader", button);
        // Fetched in every round, because Load has replaced the level this belongs to.
        auto& anywhere = *level->Get<PointerReader>();
        auto heard = [&] { return Look("Lamp.shown") + (anywhere.IsHeld() ? " yes" : " no"); };
        // A press that came too early is not taken up later, so the finger has to be lifted and
        // put down again to be heard.
        auto pressAgain = [&] {
            Point(&Input::Release, {-3, 0}, 2);
            Press("Cup");
        };
        Press("Cup");
        EXPECT_EQ(heard(), "no no") << "not begun";
        Begin();
        pressAgain();
        EXPECT_EQ(heard(), "yes yes");
        interrupt();
        Pass(0.05f);
        EXPECT_EQ(heard(), "no no");
        // This press falls into the interruption. Resuming must not turn it into a hold, although
        // the finger is still down.
        pressAgain();
        level->Resume();
        Pass(0.05f);
        EXPECT_EQ(heard(), "no no");
        // Lifts the finger, so that the next round does not start with one already down.
        Point(&Input::Release, {-3, 0}, 2);
    }
}

TEST_F(LevelPieces, TheGameTellsWhetherAFingerHasMovedAndCallsBackInItsOwnTime) {
    Play("", "Item::ItemDrag");
    auto& game = *DavirGameCtrl::Instance;
    // The static question about the moving finger is answered for the game's current level, so the
    // level is set here and taken out again before the test ends.
    game.LevelCtrl->currentLevel = level;
    Press("Cup");
    EXPECT_FALSE(DavirGameCtrl::isMoveTouch());
    Point(&Input::Move, {0, 3}, 2);
    EXPECT_TRUE(DavirGameCtrl::isMoveTouch());
    Point(&Input::Release, {0, 3}, 2);
    game.LevelCtrl->currentLevel = nullptr;

    int calls = 0;
    // The callback with 0 seconds runs within the call itself, which makes the count 1 before any
    // time has passed. The one with 1 second waits.
    for (float seconds : {0.f, 1.f}) game.DelayCallBack(*level, seconds, [&] { ++calls; });
    EXPECT_EQ(calls, 1);
    // While time is held, two seconds pass without the waiting callback. Its one second only runs
    // after the hold has ended, so 1.1 s more bring the count to 2.
    TimeHold hold{"the test"};
    Pass(2);
    EXPECT_EQ(calls, 1);
    hold.End();
    Pass(1.1f);
    EXPECT_EQ(calls, 2);
}

TEST_F(LevelPieces, WhatLiesOverAPressableTakesThePress) {
    // Two ways of lying on top are tried, a collider in the scene and a button with a box.
    for (auto cover : {"collider: {size: 1}", "box: {size: [1, 1]}, button: {}"}) {
        Play("", button, std::string("  - {object: Cover, at: [-3, 0], ") + cover + "}\n");
        Press("Cover");
        EXPECT_EQ(Look("Lamp.shown"), "no") << cover;
        Point(&Input::Release, {-3, 0}, 2);
    }
}

TEST_F(LevelPieces, AThingFallsOnlyWhenThePlayerLetsGoFarEnough) {
    Play("", "Falling, Pullable: {distance: 1, hint: hm, PulledActions: [Cup.Fall, AddPoint]}");
    // Half a unit is less than the distance of 1, so Cup goes back to its place.
    Swipe("Cup", {0.5f, 0});
    EXPECT_EQ(Look("Cup.at"), "-3.0 0.0");
    Press("Cup");
    Point(&Input::Move, {0, 2}, 2);
    EXPECT_EQ(Look("Cup.at"), "0.0 2.0");
    // Here Cup has been pulled far enough, but the level is paused when the finger lifts. That
    // does not count as letting go: Cup returns and the hint stays open.
    level->Pause();
    Point(&Input::Release, {0, 2}, 2);
    level->Resume();
    EXPECT_EQ(Look("Cup.at"), "-3.0 0.0");
    EXPECT_TRUE(level->GetHint());

    // The same pull, released in play, sets off the actions. Cup falls, is hidden after two
    // seconds, and the point and the passed hint are there.
    Swipe("Cup", {3, 2});
    Pass(1);
    EXPECT_NEAR(Thing("Cup").Position().y, -3.3, 0.5);
    Pass(1);
    EXPECT_EQ(Look("Cup.shown"), "no");
    EXPECT_EQ(level->currentPoint, 1);
    EXPECT_FALSE(level->GetHint());
}

TEST_F(LevelPieces, AZoneKeepsReportingItsVisitorUntilItLeaves) {
    Play("", "",
         "  - {object: Stone, collider: {size: 1, isTrigger: true}, components: [TriggerZone: {visitor: Cup, onStay: "
         "[Cup.SetOrder: 57], ExitActions: [Cup.SetOrder: 50]}]}\n");
    // Stone stands at the origin with size 1. Pot is not the visitor, so nothing happens; Cup at 0
    // and at 0.2 is inside; at 3 it has left, which gives 50.
    const struct {
        const char* thing;
        float x;
        const char* order;
    } moves[] = {{"Pot", 0, "1"}, {"Cup", 0, "57"}, {"Cup", 0.2f, "57"}, {"Cup", 3, "50"}};
    for (auto& move : moves) {
        // The order is set back to 1 before each move. The 57 in the third row therefore proves a
        // new report while Cup stays inside, and is not left over from the second.
        Call("Cup", "SetOrder", "1");
        Thing(move.thing).SetPosition({move.x, 0});
        Pass(0.1f);
        EXPECT_EQ(Look("Cup.order"), move.order);
    }
}

TEST_F(LevelPieces, AZoneSeesNobodyEnterTwice) {
    Play("", "",
         "  - {object: Stone, collider: {size: 1, isTrigger: true}, components: [TriggerZone: {visitor: Guest, "
         "EnterActions: [AddPoint]}]}\n"
         "  - {object: Guest, collider: {size: 1}, children: [{object: Hand, collider: {like: Guest, enabled: "
         "false}}]}\n");
    Pass(0.1f);
    // Hand is a child of Guest with the same shape and lies in the zone already when it is
    // switched on. It belongs to the same visitor, so the point from Guest's entry stays the only
    // one.
    Thing("Hand").Get<Collider>()->SetEnabled(true);
    Pass(0.1f);
    EXPECT_EQ(level->currentPoint, 1);
}

TEST_F(LevelPieces, AGlowPulsesUntilItIsSet) {
    Play("", "", "  - {object: Screen, glowing: {art: cup, pulseTo: 2, pulseSeconds: 0.5}}\n");
    // A reference, so that the loop reads the current value in each frame.
    auto& glow = Thing("Screen").Get<GlowingPicture>()->glow;
    // The start values lie outside the expected range on the wrong side, so the first samples
    // replace them. Seventy frames are a little over one second, long enough for the pulse to
    // reach both ends.
    float lowest = 9, highest = 0;
    for (int frame = 0; frame < 70; ++frame) {
        Pass(1 / 60.f);
        lowest = std::min(lowest, glow);
        highest = std::max(highest, glow);
    }
    EXPECT_NEAR(highest - lowest, 2, 0.05);
    Call("Screen", "SetGlow", "0");
    // A pulse that still ran would have moved the value away from 0 by now.
    Pass(0.2f);
    EXPECT_EQ(glow, 0);
}

TEST_F(LevelPieces, TheKeypadCoversTheSceneAndTakesItsCodeOnce) {
    Play("", "Item::PlainTap: {showObjs: Lamp}",
         "  - {object: Lock, from: views/pieces/keypad.yaml, components: [Keypad: {code: '07', hint: hm, RightActions: "
         "AddPoint}]}\n");
    // Types on the keypad's own keys and gives back what its display then shows.
    auto type = [&](std::vector<std::string> keys) {
        for (auto& key : keys) Tap("Key" + key);
        return Thing("KeypadText").Get<Label>()->text;
    };
    Call("Lock", "Open");
    // The first place is a gap between keys and leaves the keypad open; the second, where Cup
    // stands, closes it. Lamp stays hidden both times, so the tap does not reach Cup behind the
    // keypad.
    for (auto [place, isOpen] : {std::pair{Vector2{0.585f, 0.38f}, "yes"}, {Thing("Cup").Position(), "no"}}) {
        Point(&Input::Press, place, 2);
        Point(&Input::Release, place, 2);
        EXPECT_EQ(Look("Lock.shown") + Look("Lamp.shown"), isOpen + std::string("no"))
            << "between keys, then beside it";
    }
    Call("Lock", "Open");
    // Deleting from an empty display does nothing, so 0, 7 and 1 give "071". That is wrong, and Ok
    // clears it.
    EXPECT_EQ(type({"Delete", "0", "7", "1"}), "071");
    EXPECT_EQ(type({"Ok"}), "");
    // 0 and 5 less the last digit leave "0". Back closes the keypad but keeps that digit.
    EXPECT_EQ(type({"0", "5", "Delete", "Back"}), "0");
    EXPECT_EQ(Look("Lock.shown"), "no");
    EXPECT_TRUE(level->GetHint());
    // The kept 0 and this 7 make the right code, "07", which closes the keypad and adds the point.
    // In the second round Ok alone must not add another one.
    for (auto keys : {std::vector<std::string>{"7", "Ok"}, {"Ok"}}) {
        Call("Lock", "Open");
        type(keys);
        EXPECT_EQ(Look("Lock.shown"), "no");
        EXPECT_EQ(level->currentPoint, 1);
    }
    EXPECT_FALSE(level->GetHint());
}

TEST_F(LevelPieces, FindsFlyToTheirOwnCellOrTheNextAndCountOnce) {
    // In the second list the sprites are pot and cup. Cup is at index 1, counted from zero, so
    // "collected 1" is its own cell; the lists without sprites report a plain find.
    for (auto [list, heard] : {std::pair{"FindList", "find 3, found"},
                               {"FindList: {itemSprites: [pot, cup]}", "find 2 art, collected 1"},
                               {"FindList: {count: 11, showsAtStart: false}", "find 11, found"}}) {
        Load(list, "Item::ItemTapFind: {disableColliderItself: false}");
        Pass(0.1f);
        EXPECT_EQ(Look("screen"), "") << "not before input is on";
        Begin();
        Tap("Cup");
        // Cup's collider stays open because of `disableColliderItself: false`, so the second tap
        // does reach it and still must not count.
        Tap("Cup");
        EXPECT_EQ(Look("screen"), heard);
        EXPECT_EQ(level->currentPoint, 1);
    }
}

TEST_F(LevelPieces, ANumberStandsInForTheBarAndFollowsTheLanguage) {
    Play("ProgressNumber: {key: level_41_speed, value: 30, lowest: 0}", "");
    EXPECT_EQ(Look("screen"), "bar 0, text 1, text 30 km/h");
    // 30 - 20 gives 10, and the next -20 would give -10 but stops at the lowest value, 0. The
    // change of language writes the text once more, hence the second "0 km/h".
    Call("Room", "AddToNumber", "-20");
    Call("Room", "AddToNumber", "-20");
    MutilLanguage::Instance().OnLanguageChanged();
    EXPECT_EQ(Look("screen"), "text 10 km/h, text 0 km/h, text 0 km/h");
}

TEST_F(LevelPieces, TheHandShowsUntilTheFirstStepAndUntilTheLevelIsWon) {
    auto& controller = scene.Root().AddChild("Levels").Add<LevelController>();
    // With a star already earned, the hand stays away on card 4 but still comes on card 3.
    // `onEveryCard` brings it on card 4 as well.
    const struct {
        const char* hand;
        int card, stars;
        const char* heard;
    } cases[] = {{"TutorialHand: {startPos: Cup, endPos: Pot}", 4, 0, "hand Cup Pot, no hand"},
                 {"TutorialHand: {startPos: Cup, endPos: Pot}", 4, 1, ""},
                 {"TutorialHand: {startPos: Cup, endPos: Pot}", 3, 1, "hand Cup Pot, no hand"},
                 {"TutorialHand: {startPos: Cup, onEveryCard: true}", 4, 1, "hand Cup, no hand"}};
    for (auto& one : cases) {
        Load(one.hand, "");
        // Card and stars are set between Load and Begin, because beginning the level is what
        // decides whether the hand is shown.
        level->controller = &controller;
        controller.level = one.card;
        UserData::UpdateLevelProgress(0, one.stars, GameModeState::Normal);
        Begin();
        // The hand goes with the first point. The second one must not announce "no hand" again.
        level->AddPoint();
        level->AddPoint();
        EXPECT_EQ(Look("screen"), one.heard);
    }
    Load("TutorialHand: {startPos: Cup, onEveryCard: true}", "");
    Begin();
    Thing("Cup").Hide();
    Pass(0.1f);
    EXPECT_EQ(Look("screen"), "hand Cup, no hand") << "it shows nothing that cannot be done";
}

TEST_F(LevelPieces, AShakeWaitsForItsTurnAndItsHintStandsAmongTheOthers) {
    // The level needs two points and the shake is its last step. The first shake comes at 0 points
    // and is refused; after AddPoint only the shake is left.
    Play("Item::ItemShake: {hint: hm, isLastStep: true, ShakeActions: AddPoint}", "StepHint: careful", "", 2);
    EXPECT_EQ(level->GetHint()->MultiLangKey, "careful");
    Call("Cup", "PassHint");
    Shake();
    EXPECT_EQ(level->currentPoint, 0) << "too early";
    level->AddPoint();
    // A shake while input is off must not use up the step, so the same gesture still wins once
    // input is on again.
    level->interactHandler->Deactivate();
    Shake();
    EXPECT_EQ(level->GetHint()->MultiLangKey, "hm") << "not used up while input is off";
    level->interactHandler->Activate();
    Shake();
    EXPECT_EQ(level->Result(), LevelResult::Win);
    EXPECT_FALSE(level->GetHint());
}

TEST_F(LevelPieces, ALevelFindsItsNumberAndTextsAndStartsAClockThatHasATime) {
    Files::Write(folder + "/levels/Level/Level52/texts.yaml", "{title: a, intro: b, Intro: c}");
    Files::Write(folder + "/levels/Level/Level53/texts.yaml", "{title: a, Intro: c}");
    // The expected text holds number, title key, intro key and whether time is limited. Where both
    // `intro` and `Intro` are among the texts the small one is chosen; keys written in the
    // settings win over those found. A Time starts the clock unless the settings say otherwise.
    // Without a folder the number is 0 and both keys are empty, which leaves three spaces in a
    // row.
    const struct {
        const char *folder, *settings, *found;
    } cases[] = {
        {"levels/Level/Level52", "{Time: 60}", "52 title intro 1"},
        {"levels/Level/Level53", "{Time: 60, IsLimitedTime: false}", "53 title Intro 0"},
        {"levels/Level/Level53", "{TitleKey: hm, IntroKey: careful}", "53 hm careful 0"},
        {"", "{}", "0   0"},
    };
    for (auto& one : cases) {
        const std::string scene = "{components: [LevelConfiguration: " + std::string(one.settings) + "]}";
        // The local text hides the fixture's `scene`, so the outer one is named with `::`.
        auto& made = ::scene.Root().Adopt(BuildObject(Data::Parse(scene, "test.yaml"), one.folder));
        auto& settings = *made.Get<LevelConfiguration>();
        EXPECT_EQ(
            Format("{0} {1} {2} {3}", settings.Id, settings.TitleKey, settings.IntroKey, int(settings.IsLimitedTime)),
            one.found);
    }
}

TEST_F(LevelPieces, TheClockLetsWhatThePlayerHasStartedEnd) {
    // From a countdown of 0 the clock runs out at -2, so 2 seconds is the plain case. Steps under
    // `Meanwhile` do not delay it, a step of 5 seconds does, and one of 20 seconds is waited for
    // only up to 12.
    struct {
        const char* steps;
        float runsOutAfter;
    } const cases[] = {{"Meanwhile: [Delay: 5]", 2}, {"Delay: 5", 5}, {"Delay: 20", 12}};
    for (auto& [steps, runsOutAfter] : cases) {
        SCOPED_TRACE(steps);
        Play("LevelConfiguration: {IsLimitedTime: true, Time: 9}",
             "Item::ItemTap: {TapOnActions: [" + std::string(steps) + "]}");
        level->countdown = 0;
        Tap("Cup");
        // Checks 0.3 s before and 0.3 s after the expected moment, so the end may be neither early
        // nor late by more than that.
        Pass(runsOutAfter - 0.3f);
        EXPECT_GT(level->countdown, -2);
        Pass(0.6f);
        EXPECT_LE(level->countdown, -2);
    }
}

TEST_F(LevelPieces, AStepUnderWayWinsWhenNothingElseIsLeftAndTheClockCannotComeBetween) {
    Play("", "", "", 2);
    // The object stands for a step that has begun but has not counted yet. With no point so far
    // and two needed, it alone cannot win.
    const ActedStep last(*level);
    EXPECT_FALSE(level->IsEnding());
    // One point and the step under way make the two needed. From here on the win is certain, so a
    // loss is refused, yet the level is complete only when Count adds the second point.
    level->AddPoint();
    EXPECT_FALSE(level->BeginEnding(LevelResult::Lose));
    EXPECT_FALSE(level->IsCompleted()) << "the last step is still to be seen";
    last.Count();
    EXPECT_TRUE(level->IsCompleted());
    EXPECT_EQ(level->currentPoint, 2);

    Play("", "", "", 2);
    const ActedStep late(*level);
    // The other way round: the loss comes while more is still missing, so it stands, and counting
    // afterwards adds nothing.
    level->Lose();
    late.Count();
    EXPECT_EQ(level->currentPoint, 0) << "too late";

    Play("", "", "", 1);
    {
        // Leaves its scope without Count. Its end must release the level all the same, which then
        // completes a moment later.
        const ActedStep cutOff(*level);
    }
    Pass(0.02f);
    EXPECT_TRUE(level->IsCompleted()) << "nothing hangs where an act is cut off";
}

TEST_F(LevelPieces, TheClockRunsOutOnlyWhenAStepThatHasBegunIsOver) {
    Play("LevelConfiguration: {Time: 60, IsLimitedTime: true}", "Item::ItemTap: {TapOnActions: [Delay: 3]}");
    // Only 0.1 s is left, so the step of 3 seconds has to hold the clock back.
    level->countdown = -1.9f;
    Tap("Cup");
    Pass(2);
    EXPECT_GT(level->countdown, -2);
    // Taken two seconds into the step and kept beyond its end at three. At four seconds the lock
    // alone is what keeps time from running out, and it ends as soon as the lock does.
    auto watched = InputLock::OnScene(*level->object);
    Pass(2);
    EXPECT_GT(level->countdown, -2) << "the player can only watch";
    watched.End();
    Pass(0.1f);
    EXPECT_LE(level->countdown, -2);
}

TEST_F(LevelPieces, WhatAStepHasLedToIsSeenBeforeTimeIsUp) {
    Play("LevelConfiguration: {Time: 60, IsLimitedTime: true}", "", "", 2);
    // Without the point the clock would run out in 0.1 s. The point gives about two more seconds,
    // so time is not up after 1.9 but is after 2.1.
    level->countdown = -1.9f;
    level->AddPoint();
    Pass(1.9f);
    EXPECT_GT(level->countdown, -2);
    Pass(0.2f);
    EXPECT_LE(level->countdown, -2);
}

/// As a scene writes it.
void Fill(Item::StepList& list, StagedLevel& level, const std::string& steps) {
    Reader reader{level.object, ""};
    ReadValue(reader, Data::Parse(steps, "test.yaml"), list);
}

TEST_F(LevelPieces, AResultThatIsSetIsActedAndALossKnowsItsCause) {
    // The same loss is acted in two ways: with 9 seconds left as a plain loss, and with the
    // countdown at -2 as one caused by the clock.
    const struct {
        LevelResult result;
        float countdown;
        const char* shown;
    } cases[] = {{LevelResult::Win, 9, "won"}, {LevelResult::Lose, 9, "lost"}, {LevelResult::Lose, -2, "late"}};
    for (auto& one : cases) {
        Play("LevelConfiguration: {Time: 60, IsLimitedTime: true}", "");
        std::string heard;
        // `what` is captured by value because it is a parameter of `tell` and would be gone when
        // the step runs, while `heard` outlives the steps and is shared by reference.
        auto tell = [&](const char* what) { return Item::StepList{{[&heard, what] { heard += what; }, 0}}; };
        level->winActions = tell("won");
        level->loseActions = tell("lost");
        level->timeoutActions = tell("late");
        level->countdown = one.countdown;
        // Setting the result does not act it; TryToFinish does. The text is compared before any
        // time passes, so the first step must run within that call.
        level->SetResult(one.result);
        level->TryToFinish();
        EXPECT_EQ(heard, one.shown);
        Pass(0.1f);
        EXPECT_TRUE(level->IsCompleted());
    }
}

TEST_F(LevelPieces, TheResultWaitsForWhatAnEndingStillTells) {
    // The seconds are how long the ending holds the result back. In the second case the nested
    // delays add up to 2 + 2 = 4 and outlast the main delay of 1. In the third the long Repeat
    // under `Meanwhile` is not waited for, which leaves 2. In the last neither the scaling with
    // `wait: false` nor the `When` that waits for Pot to hide adds anything to Round's delay of 2.
    const struct {
        const char* steps;
        float seconds;
    } cases[] = {{"[Delay: 1]", 1},
                 {"[Meanwhile: [Delay: 2, Meanwhile: [Delay: 2]], Delay: 1]", 4},
                 {"[Meanwhile: [Delay: 2, Repeat: [90, [Delay: 1]]]]", 2},
                 {"[Say: [Pot, hm, 3], Delay: 1]", 3},
                 {"[Scale: [Pot, 2, 60, wait: false], Do: Round, Delay: 1]", 2}};
    for (auto& one : cases) {
        SCOPED_TRACE(one.steps);
        Play("", "", "  - {object: Round, steps: [Meanwhile: [Delay: 2, When: {hidden Pot: [Do: Round]}]]}\n");
        // The steps are filled in after Play, so each round gives its own ending to a level that
        // has already begun.
        Fill(level->winActions, *level, one.steps);
        level->Win();
        Pass(one.seconds - 0.1f);
        EXPECT_FALSE(level->IsActedOut());
        Pass(0.2f);
        EXPECT_TRUE(level->IsActedOut());
    }
}

TEST_F(LevelPieces, TimeThatIsTakenAwayLeavesABreathBeforeTheClockRunsOut) {
    Play("LevelConfiguration: {Time: 60, IsLimitedTime: true}", "");
    level->countdown = 1;
    // 1 - 5 would be -4, past the end at once. The player gets the same two seconds as if the
    // clock had just reached 0.
    level->TriggerAddTime(-5);
    Pass(1.9f);
    EXPECT_GT(level->countdown, -2);
    Pass(0.2f);
    EXPECT_LE(level->countdown, -2);
}

TEST_F(LevelPieces, APlainDragOpensItsTargetsAndClosesWhatIsInTheWay) {
    Play("", "Item::PlainDrag: {idTarget: 1, dropColliders: Pot, disableColliders: [Lid, Shut]}",
         "  - {object: Lid, at: [3, 0], collider: {size: 2}}\n  - {object: Shut, collider: {size: 1, enabled: "
         "false}}\n");
    auto touchable = [&] { return Look("Pot.touchable") + " " + Look("Lid.touchable") + " " + Look("Shut.touchable"); };
    // While Cup is held, its target Pot is open and Lid, which lies over Pot, is closed.
    Press("Cup");
    EXPECT_EQ(touchable(), "yes no no");
    // A pause breaks off the drag and puts the colliders back: Pot closes and Lid opens, but Shut
    // stays closed, since it was closed before the drag.
    level->Pause();
    level->Resume();
    EXPECT_EQ(touchable(), "no yes no");
    Point(&Input::Release, {-3, 0}, 2);
    Drag("Cup", "Pot");
    EXPECT_EQ(level->currentPoint, 1);
    EXPECT_EQ(touchable(), "no yes no");
}

TEST_F(LevelPieces, PlainTapsAndSwipesShowOpenAndCount) {
    // The braces are left open here and closed below, after the settings that both kinds share.
    for (std::string kind : {"PlainTap: {isDisableCollider: true", "PlainSwipe: {MinimumSwipeDistance: 1"}) {
        Play("", "Item::" + kind + ", hint: hm, sound: pop, showObjs: Lamp, enableColliders: Pot, isAddPoint: true}");
        // Pot is closed first, so that finding it open later shows the work of `enableColliders`.
        Call("Pot", "Off");
        // The same swipe serves both kinds, as it also presses Cup. The repetition must not add a
        // second point.
        Swipe("Cup", {0, 2});
        Swipe("Cup", {0, 2});
        EXPECT_EQ(Look("Lamp.shown") + " " + Look("Pot.touchable"), "yes yes");
        EXPECT_EQ(level->currentPoint, 1);
        EXPECT_FALSE(level->GetHint());
    }
}

TEST_F(LevelPieces, CollidersClosedTwiceComeBackAsTheyWereFirst) {
    Play("ColliderGroup: [Cup, Pot, Shut]", "", "  - {object: Shut, collider: {size: 1, enabled: false}}\n");
    auto touchable = [&] { return Look("Cup.touchable") + " " + Look("Pot.touchable") + " " + Look("Shut.touchable"); };
    Call("Pot", "Off");
    Call("Room", "CloseColliders");
    // While the group is closed this changes only what is remembered for Shut, not its collider,
    // which still reads "no" below.
    Call("Room", "EnableWhenOpen", "Shut");
    // Closing again must not remember the closed state as the original one, or Cup would stay shut
    // after the restoring. Pot stays shut because it was off before the first closing.
    Call("Room", "CloseColliders");
    EXPECT_EQ(touchable(), "no no no");
    Call("Room", "RestoreColliders");
    EXPECT_EQ(touchable(), "yes no yes");
}

TEST_F(LevelPieces, SkinsAreAddedToThoseACharacterWears) {
    Play("", "", girl);
    auto& skins = SkinSet::Of(Thing("Girl"));
    // The girl starts with coat. Cap is added, crown toggled on and cap toggled off, which leaves
    // coat and crown worn together as one merged skin.
    Call("Girl", "AddSkin", "cap");
    Call("Girl", "ToggleSkin", "crown");
    Call("Girl", "ToggleSkin", "cap");
    EXPECT_TRUE(skins.HasSkin("coat") && skins.HasSkin("crown") && !skins.HasSkin("cap"));
    EXPECT_EQ(Look("Girl.skin"), "mergedSkin");
    Call("Girl", "ClearAllSkins");
    EXPECT_FALSE(skins.HasSkin("coat"));
}

// Both slots start hidden and without art, so the art read later comes from the item put there.
const char* const rungs =
    "  - {object: Low, at: [1, 1], hidden: true, picture: {}}\n  - {object: High, at: [1, 2], hidden: true, picture: "
    "{}}\n";

TEST_F(LevelPieces, SlotsFillInOrderAndTheFigureFollowsWithInputOff) {
    // Only the height follows the slot: Low is at 1, and the offset of 1 puts Cup at 2 while its x
    // stays -3. With High it is 2 + 1 = 3.
    Play("SlotRow: {slots: [Low, High], figure: Cup, offset: [0, 1], axes: Y, FullActions: Lamp.Show}", "", rungs);
    Call("Room", "AddItem", "hat");
    // Filling a slot keeps input off for about a second: it is still off after 0.9 s and on again
    // after 1.1 s.
    Pass(0.9f);
    EXPECT_FALSE(level->interactHandler->GetActive());
    Pass(0.2f);
    EXPECT_TRUE(level->interactHandler->GetActive());
    EXPECT_EQ(Look("Low.art") + " " + Look("Cup.at") + " " + Look("Lamp.shown"), "hat -3.0 2.0 no");
    // The first pass fills High, the last slot, and shows Lamp. The second has nowhere to go and
    // must leave art, figure and points as they are.
    for (int item = 0; item < 2; ++item) {  // the second finds no slot
        Call("Room", "AddItem", "pot");
        Pass(1.1f);
        EXPECT_EQ(Look("High.art") + " " + Look("Cup.at") + " " + Look("Lamp.shown"), "pot -3.0 3.0 yes");
        EXPECT_EQ(level->currentPoint, 2);
    }

    // One point would win here, so losing shows that a trap is not counted like an item.
    Play("SlotRow: {slots: [Low, High], figure: Cup, TrapActions: Lose}", "", rungs, 1);
    Call("Room", "AddTrap", "hat");
    Pass(1.1f);
    EXPECT_EQ(level->Result(), LevelResult::Lose);
}

TEST_F(LevelPieces, PairsArePickedOneAtATimeAndAMistakeLoses) {
    // A is right in the first pair and D in the second, where no side is marked and the right one
    // counts. With `endsAtMistake` a wrong B loses at once; without it the level has no result
    // until the second pair is picked, and then loses.
    const struct {
        const char* rule;
        std::vector<const char*> taps;
        LevelResult result;
    } cases[] = {{"endsAtMistake: true", {"A", "D"}, LevelResult::Win},
                 {"endsAtMistake: true", {"B"}, LevelResult::Lose},
                 {"endsAtMistake: false", {"B"}, LevelResult::None},
                 {"endsAtMistake: false", {"B", "D"}, LevelResult::Lose}};
    std::string things = girl;
    for (int i = 0; i < 4; ++i)
        things += Format("  - object: {0}\n    at: [{1}, 3]\n", std::string(1, char('A' + i)), i % 2 * 2) +
                  "    collider: {size: 1}\n";
    for (auto& one : cases) {
        Play(std::string("ChoicePairs: {wearer: Girl, leftHint: hm, rightHint: careful, ") + one.rule +
                 ", pairs: [{left: A, right: B, isCorrectOnTheLeft: true, leftSkin: cap}, {left: C, right: D}]}",
             "", things, 2);
        Pass(0.05f);
        bool tookCap = false;
        for (auto tap : one.taps) {
            // Only A carries a skin, so the girl should wear the cap at the end just when A was
            // among the picks.
            tookCap |= *tap == 'A';
            EXPECT_EQ(level->GetHint()->MultiLangKey, level->currentPoint == 0 ? "hm" : "careful");
            Tap(tap);
            // Follows the pick at once, while it is still being acted. Neither this tap nor
            // PickCorrect may count; the pause of 3.2 s then lets the next pair come.
            Tap("A");
            EXPECT_FALSE(level->Get<ChoicePairs>()->PickCorrect()) << "one pick at a time";
            Pass(3.2f);
        }
        EXPECT_EQ(level->Result(), one.result) << one.rule << " " << one.taps[0];
        EXPECT_EQ(SkinSet::Of(Thing("Girl")).HasSkin("cap"), tookCap);
    }

    // The left side is right in this pair, yet it is Cup, on the right, that is dragged to Pot.
    // Giving one side away chooses the other, so A is picked and the single point wins.
    Play("ChoicePairs: {wearer: Girl, getsOther: Pot, pairs: [{left: A, right: Cup, isCorrectOnTheLeft: true}]}", "",
         things, 1);
    Pass(0.05f);
    Drag("Cup", "Pot");
    Pass(3.2f);
    EXPECT_EQ(level->Result(), LevelResult::Win) << "what one gets, the other leaves";
}

}  // namespace
