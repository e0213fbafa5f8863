// What counts as a drop, a point or a shake, and when nothing does.
#include "core/items/item_shake.h"
#include "core/items/normal_items.h"
#include "core/level/staged_level.h"
#include "core/processors/puzzle_level.h"
#include "core/scenery/object_pool.h"
#include "engine/widgets/button.h"
#include "tests/support/kit_stage.h"

using namespace std::string_literals;

namespace {

// The rules are tested with one dragged thing, Cup, and mostly one target, Pot. An answer is a
// toast, so a case is decided by which text is heard, or that none is. Many tests go through a
// table, loading a new stage for each row and unloading it afterwards, because the same names come
// again.
class DropRules : public KitStage {
  protected:
    // The art folder gets a box that is filled up to its edges, for cases in which a thing has to
    // cover a place without any gap.
    DropRules() {
        Files::Write(folder + "/touch.yaml", "{sounds: {}, ways: {}}");
        Files::Write(
            folder + "/art/box.svg",
            R"(<svg xmlns="http://www.w3.org/2000/svg" width="100" height="100"><rect width="100" height="100"/></svg>)");
    }
    // The level is initialized but not begun: touch is switched on directly, so no delay or
    // introduction comes first. What was heard up to here is dropped. The children are one text,
    // and a comma at its end does no harm in YAML.
    template <class Kind = StagedLevel>
    Kind& Load(const std::string& children, const std::string& level = "StagedLevel: {levelLength: 9}") {
        auto& loaded = *Build("{object: Stage, components: [" + level + "], children: [" + children + "]}").Get<Kind>();
        loaded.Initialize();
        Thing("Stage").Get<InteractHandler>()->Activate();
        screen->heard.clear();
        return loaded;
    }
    // The text ends with a comma so that pieces can be joined by +. The item goes between
    // brackets, so it may hold several components, or close the list itself and go on with other
    // keys of the object.
    static std::string Cup(const std::string& item) {
        return "{object: Cup, at: [-3, 0], picture: cup, collider: {}, components: [" + item + "]},";
    }
    // A size of 0.4 is the full width: the target reaches 0.2 to each side of its place. The
    // numbers in the tables below count on this.
    static std::string Target(const std::string& name, const std::string& at, const std::string& item) {
        return "{object: " + name + ", at: " + at + ", collider: {size: 0.4}, components: [" + item + "]},";
    }
    // The finger stays down, so a test can look at the drag, or end it in its own way.
    static void Hold(Vector2 place) {
        Press("Cup");
        Point(&Input::Move, place, 20);
    }
    static void DropAt(Vector2 place) {
        Hold(place);
        Point(&Input::Release, place, 3);
    }
    // An object leaves at the end of the frame. Without the pass the next stage would share its
    // names with the old one.
    static void Unload() {
        Thing("Stage").Destroy();
        Pass(0.02f);
    }
};

TEST_F(DropRules, ATargetReachesDownByTheLiftButNotIntoAnother) {
    // Cup is shown 0.7 above the finger. Lower spans -0.75 to -0.35 and reaches down by the lift
    // to -1.45, so -1.35 counts and -1.6 does not. Upper would reach from -0.2 to -0.9, but at
    // -0.5 Lower itself lies there and takes the drop. In the last row the finger is on Upper, yet
    // an exact target goes by the shown place, 0.7, which is outside.
    const struct {
        float finger;
        const char *exact, *heard;
    } cases[] = {{0, "false", "toast hm"},
                 {-0.5f, "false", "toast careful"},
                 {-0.9f, "false", "toast careful"},
                 {-1.35f, "false", "toast careful"},
                 {-1.6f, "false", ""},
                 {0, "true", ""}};
    for (auto& one : cases) {
        SCOPED_TRACE(one.finger);
        const std::string upper = "Item::ItemDrop: {DropInActions: [ShowTextMultilang: hm], isExact: ";
        Load(Cup("Item::ItemDrag") + Target("Upper", "[2, 0]", upper + one.exact + "}") +
             Target("Lower", "[2, -0.55]", "Item::ItemDrop: {DropInActions: [ShowTextMultilang: careful]}"));
        DropAt({2, one.finger});
        EXPECT_EQ(Look("screen"), one.heard);
        Unload();
    }
}

// Cup gets the same lift of 0.7 at three times its size as it has unscaled in the other tests. Pot
// is scaled down to 0.3, but its picture is 2 wide, and it gets no lift.
TEST_F(DropRules, TheLiftGoesByThePictureNotByItsScale) {
    Load(
        "{object: Cup, scale: 3, picture: cup, components: [Item::ItemDrag]},"
        "{object: Pot, scale: 0.3, picture: {art: pot, width: 2}, components: [Item::ItemDrag]}");
    EXPECT_EQ(Thing("Cup").Get<BaseDraggableObject>()->posY, 0.7f);
    EXPECT_EQ(Thing("Pot").Get<BaseDraggableObject>()->posY, 0);
}

TEST_F(DropRules, ATouchIsInOneStateUntilAllThatItBeganIsOver) {
    // One lock serves all events, so 'u' ends whichever was set last in the row.
    InputLock lock;
    // The small letters t, p, q, m, r and x are what the finger does, the capitals lock something,
    // 'u' unlocks it and '.' lets half a second go by. Move and release go to Pot's place.
    const std::map<char, std::function<void()>> events{
        {'t', [] { Tap("Cup"); }},
        {'p', [] { Press("Cup"); }},
        {'q', [] { Press("Hat"); }},
        {'m', [] { Point(&Input::Move, {2, 0}, 3); }},
        {'r', [] { Point(&Input::Release, {2, 0}, 3); }},
        {'x', [] { input.Cancel(); }},
        {'C', [&] { lock = InputLock::On({&Thing("Cup")}); }},
        {'P', [&] { lock = InputLock::On({&Thing("Pot")}); }},
        {'S', [&] { lock = InputLock::OnScene(Thing("Stage")); }},
        {'u', [&] { lock.End(); }},
        {'.', [] { Pass(0.5f); }},
    };
    // A row has one state letter for each event. N is no touch, W a finger waiting for its thing,
    // H a thing in the hand, C one on its way after the finger has gone, A one waiting over a busy
    // target. In "PpmrquS" Cup is held, then waits over Pot while Hat is pressed; the unlocking
    // drops Cup and puts Hat into the hand, and the scene lock takes Hat out again: N H H A A H W.
    const struct {
        const char *play, *states, *heard;
    } cases[] = {
        {"pmr", "HHN", "toast hm"},          // a drag
        {"t", "N", ""},                      // a tap
        {"Cpumr", "NWHHN", "toast hm"},      // the finger waits for its thing
        {"Cpmru..", "NWWWCNN", "toast hm"},  // which comes when the finger has gone
        {"Spmru..", "NWWWCNN", "toast hm"},  // the same for the whole scene
        {"Cpmr..u", "NWWWWNN", ""},          // or too late
        {"Cpxu", "NWNN", ""},                // the finger is lost while it waits
        {"PpmrSu", "NHHANN", ""},            // let go over what is busy, and taken away from there
        {"Ppmru", "NHHAN", "toast hm"},      // or taken in
        {"PpmrquS", "NHHAAHW", "toast hm"},  // the next touch waits behind that one
        {"pmSumr", "HHWHHN", "toast hm"},    // taken out of the finger, and taken up again
        {"pmx", "HHN", "toast hm"},          // lost over the pot
        {"pmqmr", "HHHHN", "toast hm"},      // its end was never told: the next finger ends it
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.play);
        // Hat aims at the id 9, which Pot does not have, so a toast in any row comes from Cup.
        Load(Cup("Item::ItemDrag") +
             "{object: Hat, at: [-3, 3], picture: hat, collider: {}, components: [Item::ItemDrag: {idTarget: 9}]}," +
             Target("Pot", "[2, 0]", "Item::ItemDrop: {DropInActions: [ShowTextMultilang: hm]}"));
        std::string states;
        for (const char* event = one.play; *event; ++event) {
            events.at (*event)();
            Pass(0.05f);
            // The letters stand in the order of the state's numbers, from 0 for N to 4 for A.
            // Changing the order of the states means changing this text.
            states += "NWHCA"[int(Thing("Stage").Get<InteractHandler>()->CurrentTouch().state)];
        }
        EXPECT_EQ(states, one.states);
        EXPECT_EQ(Look("screen"), one.heard);
        // Some rows end with the finger down or a touch still waiting. It is ended here so that
        // the next row starts from nothing.
        input.Cancel();
        Pass(0.1f);
        Unload();
    }
}

TEST_F(DropRules, ANearMissCountsWhereNothingElseLiesAndItLeadsOn) {
    // Both texts are left open, without the closing brace, so that a row can add further settings;
    // the brace follows when the stage is loaded.
    const std::string step = "Item::ItemDrag: {hint: {DemoValue: a}", pot =
                                                                          "Item::ItemDrop: {DropInActions: "
                                                                          "[ShowTextMultilang: hm]";
    // A near miss is forgiven if a hint, on the thing or on its target, shows that the drop leads
    // on. At 0.85 beside Pot it counts, at 1.3 it does not. An exact target, one with another id,
    // or something else lying at that spot puts an end to it. An answer given for Cup by name goes
    // before the near target; one for anything gives way to it, unless just a corner is over Pot.
    const struct {
        const char* what;
        float beside;
        std::string cup, pot, other;
        const char* heard;
    } cases[] = {
        {"just beside it", 0.85f, step, pot, "", "toast hm"},
        {"too far away", 1.3f, step, pot, "", ""},
        {"no step that leads on", 0.85f, "Item::ItemDrag: {", pot, "", ""},
        {"the step is its target's", 0.85f, "Item::ItemDrag: {", pot + ", hint: {DemoValue: a}", "", "toast hm"},
        {"exact", 0.85f, step, pot + ", isExact: true", "", ""},
        {"for another thing", 0.85f, step, pot + ", id: 5", "", ""},
        {"on something else", 0.85f, step, pot, "{object: Hat, at: [2.85, 0], picture: box}", ""},
        {"on another target, which refuses, but also over this one", 0.4f, step, pot,
         "{object: Hat, at: [2.45, 0], collider: {size: 0.4}, components: [Item::ItemDrop: {id: 7}]}", "toast hm"},
        {"on something that answers just this thing", 0.4f, step, pot,
         "{object: Hat, at: [2.45, 0], picture: box, refuses: [Cup: [ShowTextMultilang: careful]]}", "toast careful"},
        {"on something that answers anything", 0.4f, step, pot,
         "{object: Hat, at: [2.45, 0], picture: box, refuses: [else: [ShowTextMultilang: careful]]}", "toast hm"},
        {"on a place for others, only a corner over this one", 1.2f, step + ", displayObject: Sheet", pot,
         "{object: Sheet, at: [-3, 0], scale: 4, picture: box}, {object: Hat, at: [3.2, 0], picture: box, refuses: "
         "[else: [ShowTextMultilang: careful]], components: [Item::ItemDrop: {id: 7}]}",
         "toast careful"},
        {"on a target that lies over this one", 0, step, pot,
         "{object: Hat, at: [2, 0], collider: {size: 0.4}, components: [Item::ItemDrop: {id: 7}]}", "toast hm"},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.what);
        Load(Cup(one.cup + "}") + Target("Pot", "[2, 0]", one.pot + "}") + one.other);
        // The finger is 0.7 below Pot, so the lift puts Cup level with Pot's middle, and "beside"
        // is the whole distance between them.
        DropAt({2 + one.beside, -0.7f});
        EXPECT_EQ(Look("screen"), one.heard);
        Unload();
    }
}

TEST_F(DropRules, WhatTheFingerIsOnAnswersBeforeWhatTheThingIsShownOver) {
    const std::string hat = "{object: Hat, at: [2, -0.7], collider: {size: 0.8}, ", answer = "[ShowTextMultilang: ";
    const std::string refusing = hat + "refuses: [else: " + answer + "careful]]}";
    // The finger is on Hat, and Cup is shown 0.7 higher, over Pot. Hat's refusal comes first as
    // long as nothing ties Cup to Pot, even if Pot refuses Cup by name. A hint turns this round,
    // and so does a Hat that has no answer. In the last row Hat lies under both places, so being
    // under the finger gives it no preference.
    const struct {
        const char* what;
        std::string cup, pot, hat;
        const char* heard;
    } cases[] = {
        {"nothing is known to lead on", "", "", refusing, "toast careful"},
        {"the target above refuses it by name", ": {idTarget: 9}", "refuses: [Cup: " + answer + "hm]], ", refusing,
         "toast careful"},
        {"a hint leads there", ": {hint: {DemoValue: a}}", "", refusing, "toast hm"},
        {"it has no answer", "", "", hat + "}", "toast hm"},
        {"it lies there, too", "", "",
         "{object: Hat, at: [2, -0.3], picture: box, refuses: [else: " + answer + "careful]]}", "toast hm"},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.what);
        Load(Cup("Item::ItemDrag" + one.cup) + "{object: Pot, at: [2, 0], collider: {size: 0.4}, " + one.pot +
             "components: [Item::ItemDrop: {DropInActions: " + answer + "hm]}]}," + one.hat);
        DropAt({2, -0.7f});
        EXPECT_EQ(Look("screen"), one.heard);
        Unload();
    }
}

TEST_F(DropRules, ADragThatOnlyOpensTheWayIsPlayedAgain) {
    const std::string step = "Item::ItemDrag: {hint: {DemoValue: a}}";
    const std::string lid =
        "{object: Lid, at: [-3, 0], picture: hat, collider: {}, components: [Item::ItemTap: {TapOnActions: [Delay: "
        "0.5, HideObject: "
        "Lid]}]},";
    const std::string shows = "{object: Hat, at: [2, 0], picture: box, refuses: [Cup: [Delay: 0.5, ShowObject: Pot]]},";
    // The drag in each row cannot reach its goal at first, but half a second later something has
    // changed. It is played again if a hint leads there and the way was shut: Cup covered by Lid,
    // or Pot hidden. It is not if Pot was there and refused, although its id would fit by then,
    // nor if the player has touched something since.
    const struct {
        const char* what;
        std::string cup, above, pot;
        bool isTouchedAgain;
        const char* heard;
    } cases[] = {
        {"something lay over it", step, lid, "", false, "toast hm"},
        {"its target was hidden", step, shows, "hidden: true, ", false, "toast hm"},
        {"no hint leads there", "Item::ItemDrag", lid, "", false, ""},
        {"its target was there, and has refused it", "Item::ItemDrag: {idTarget: 3, hint: {DemoValue: a}}", "",
         "refuses: [Cup: [Delay: 0.5, Pot.SetId: 3]], ", false, ""},
        {"the player does something else", step, lid, "", true, ""},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.what);
        Load(Cup(one.cup) + one.above + "{object: Pot, at: [2, 0], collider: {size: 0.4}, " + one.pot +
             "components: [Item::ItemDrop: {DropInActions: [ShowTextMultilang: hm]}]}");
        DropAt({2, 0});
        // The comma makes one statement of both calls, so both depend on the condition. The touch
        // falls on an empty place: it is enough that there was one.
        if (one.isTouchedAgain) Point(&Input::Press, {0, -3}, 1), Point(&Input::Release, {0, -3}, 1);
        EXPECT_EQ(Look("screen"), "");
        // This covers the half second of the actions and the drag that is played again after it.
        Pass(1.5f);
        EXPECT_EQ(Look("screen"), one.heard);
        Unload();
    }
}

TEST_F(DropRules, AFingertipTouchesWhatLiesJustBesideItsMiddle) {
    const std::string tap = "Item::ItemTap: {TapOnActions: [ShowTextMultilang: hm]";
    // Cup's middle is at -3 and the finger comes down at -2.5 plus "beside": 0.3 is 0.8 from the
    // middle and still counts, 0.5 is not. A thing to tap is helped just when a hint marks it as a
    // step, since a tap by mistake might lose. A thing to drag needs no hint. Whatever lies under
    // the finger itself goes first.
    const struct {
        const char* what;
        float beside;
        std::string cup, other;
        const char* heard;
    } cases[] = {
        {"a step", 0.3f, tap + ", hint: {DemoValue: a}}", "", "toast hm"},
        {"too far away", 0.5f, tap + ", hint: {DemoValue: a}}", "", ""},
        {"what might lose", 0.3f, tap + "}", "", ""},
        {"a thing to drag", 0.3f, "Item::ItemDrag: {BeginDragActions: [ShowTextMultilang: hm]}", "", "toast hm"},
        {"something else lies there", 0.3f, tap + ", hint: {DemoValue: a}}",
         "{object: Hat, at: [-2, 0], picture: hat, onTap: [ShowTextMultilang: careful]}", "toast careful"},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.what);
        Load(Cup(one.cup) + one.other);
        Point(&Input::Press, {-2.5f + one.beside, 0}, 2);
        // The look comes before the release, so these answers belong to the press alone.
        EXPECT_EQ(Look("screen"), one.heard);
        Point(&Input::Release, {-2.5f + one.beside, 0}, 2);
        Unload();
    }
}

// The place 7 lies outside the view. A target there takes nothing, and Cup goes home in silence. A
// loose thing is not taken home in this way: its own answer to a wrong drop is played.
TEST_F(DropRules, NothingIsDroppedBesideThePicture) {
    Load(Cup("Item::ItemDrag") + Target("Pot", "[7, 0]", "Item::ItemDrop: {DropInActions: [ShowTextMultilang: hm]}"));
    DropAt({7, 0});
    EXPECT_EQ(Look("Cup.at") + Look("screen"), "-3.0 0.0");
    Unload();
    Load(
        "{object: Cup, at: [-3, 0], picture: cup, collider: {}, wrongDrop: [else: [ShowTextMultilang: careful]],"
        " components: [Item::LooseDrag]}");
    DropAt({7, 0});
    EXPECT_EQ(Look("screen"), "toast careful") << "it lies at the edge, as anywhere";
}

TEST_F(DropRules, ATapIsNoSwipeAndIsShownTheWay) {
    Load(Cup("Item::ItemSwipe: {swipeDirection: Left, SwipeSuccessActions: [ShowTextMultilang: hm]}"));
    Tap("Cup");
    float furthest = 0;
    // Cup lies at -3, so x + 3 is how far it has moved, negative to the left. The smallest value
    // within 0.4 seconds is kept, because the hint is a short movement that may be over when the
    // loop ends.
    for (int i = 0; i < 20; ++i, Pass(0.02f)) furthest = std::min(furthest, Thing("Cup").Position().x + 3);
    EXPECT_LT(furthest, -0.05f);
    EXPECT_EQ(Look("screen"), "");
}

TEST_F(DropRules, ADragThatTheGameEndsIsPutRightAtOnceAndInSilence) {
    // When the game ends a drag, its actions are carried to their end within the call: the delay
    // is not waited for, moves arrive, texts and sounds are left out. In the second row the thing
    // has CancelDragActions, and these run, which is why Shadow ends at (2, 2).
    const struct {
        const char *actions, *shadowAt;
    } cases[] = {
        {"ResetDragActions: [ShowTextMultilang: hm, Delay: 1, Together: [PlayNormalSound: pop, Move: [Shadow, [1, "
         "1]]]]",
         "1.0 1.0"},
        {"ResetDragActions: [ShowTextMultilang: hm], CancelDragActions: [Move: [Shadow, [2, 2], 0]]", "2.0 2.0"},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.actions);
        auto& level = Load("{object: Shadow}," + Cup("Item::ItemDrag: {" + std::string(one.actions) + "}"));
        Hold({2, 2});
        level.Pause();
        // No time has passed since Pause, so all of this must have happened inside it.
        EXPECT_EQ(Look("Cup.at") + ", " + Look("Shadow.at"), "-3.0 0.0, " + std::string(one.shadowAt));
        EXPECT_EQ(Look("screen") + Look("sounds"), "");
        Unload();
    }
}

TEST_F(DropRules, AThingThatCountsWhenPulledAwayDoesNotWhenCancelled) {
    struct Wig : Item::ItemDragBase {
        bool isOff = false;
        // The assignment is also the answer: true once the thing was let go more than 1 from where
        // it was taken up.
        bool OnLetGo() override { return isOff = Distance(Display().Position(), Origin()) > 1; }
    };
    auto& level = Load(Cup(""));
    auto& wig = Thing("Cup").Add<Wig>();
    Hold({2, 2});
    // Wig is more than 5 away from its origin now, so asking OnLetGo would count it as pulled off.
    // A cancelled drag must go home without asking.
    level.interactHandler->Deactivate();
    EXPECT_FALSE(wig.isOff);
    Point(&Input::Release, {2, 2}, 3);
    level.interactHandler->Activate();
    DropAt({2, 2});
    EXPECT_TRUE(wig.isOff);
}

TEST_F(DropRules, AFingerThatWaitsTakesTheThingAsSoonAsItMay) {
    for (auto held : {"Stage", "Cup"}) {
        SCOPED_TRACE(held);
        Load(Cup("Item::ItemDrag") +
             Target("Pot", "[2, 0]", "Item::ItemDrop: {DropInActions: [ShowTextMultilang: hm]}"));
        auto hold = [&] {
            // The suffix s makes a std::string, so the texts are compared and not the addresses of
            // two character arrays.
            return held == "Cup"s ? InputLock::On({&Thing("Cup")}) : InputLock::OnScene(Thing("Stage"));
        };
        // Two locks hold the same thing. Ending one of them must not free what the other still
        // holds.
        auto lock = hold(), overlapping = hold();
        DropAt({2, 0});
        overlapping.End();
        Pass(0.1f);
        EXPECT_EQ(Look("Cup.at") + Look("screen"), "-3.0 0.0") << "one lock is left";

        Hold({2, 0});
        EXPECT_EQ(Look("Cup.at"), "-3.0 0.0");
        lock.End();
        Pass(0.5f);
        // The finger is at (2, 0) and has not moved since the lock ended. Cup came to it by itself
        // and is shown 0.7 above.
        EXPECT_EQ(Look("Cup.at"), "2.0 0.7");
        lock = InputLock::OnScene(Thing("Stage"));
        EXPECT_EQ(Look("Cup.at"), "-3.0 0.0") << "a lock takes it out of the finger";
        lock.End();
        Pass(0.5f);
        Point(&Input::Release, {2, 0}, 3);
        EXPECT_EQ(Look("screen"), "toast hm");
        Unload();
    }
}

TEST_F(DropRules, ATapAndAQuickDragWaitAMomentForTheirThing) {
    const std::string tapped = "Item::ItemTap: {TapOnActions: [ShowTextMultilang: hm]}";
    // The seconds are how long the lock stays after the finger has gone. A touch is kept for half
    // a second, but given up after one and a half. Swiping Cup by 5 takes it from -3 to Pot at 2.
    // In the third row the object is a target as well, which must not keep the tap from its other
    // component.
    const struct {
        std::string item;
        Vector2 way;
        float seconds;
        const char* heard;
    } cases[] = {
        {tapped, {0, 0}, 0.5f, "toast hm"},
        {tapped, {0, 0}, 1.5f, ""},
        {"Item::ItemDrop, " + tapped, {0, 0}, 0.5f, "toast hm"},
        {"Item::ItemDrag", {5, 0}, 0.5f, "toast careful"},
        {"Item::ItemDrag", {5, 0}, 1.5f, ""},
        {"Item::ItemSwipe: {swipeDirection: Right, SwipeSuccessActions: [ShowTextMultilang: hm]}",
         {6, 0},
         0.5f,
         "toast hm"},
    };
    for (auto& one : cases)
        for (bool isHeld : {true, false}) {
            SCOPED_TRACE(one.item + (isHeld ? " held" : " on a held stage"));
            Load(Cup(one.item) +
                 Target("Pot", "[2, 0]", "Item::ItemDrop: {DropInActions: [ShowTextMultilang: careful]}"));
            auto lock = isHeld ? InputLock::On({&Thing("Cup")}) : InputLock::OnScene(Thing("Stage"));
            Swipe("Cup", one.way);
            Pass(one.seconds);
            // Nothing may answer while the lock holds, not even for the touches that will be
            // played later.
            EXPECT_EQ(Look("screen"), "");
            lock.End();
            Pass(0.5f);
            EXPECT_EQ(Look("screen"), one.heard);
            Unload();
        }
}

TEST_F(DropRules, ADragThatHadToWaitMakesWayForTheNextTouch) {
    Load(Cup("Item::ItemDrag") +
         "{object: Hat, at: [-3, 3], picture: hat, collider: {}, components: [Item::ItemDrag]}," +
         Target("Pot", "[2, 0]", "Item::ItemDrop: {DropInActions: [ShowTextMultilang: hm]}"));
    // After the unlocking Cup travels to Pot by itself, and after 0.1 seconds it is still on the
    // way. Pressing Hat must not lose that drop: it is finished at once, so the toast is there
    // right after the press, and Hat can then be dragged as usual.
    auto lock = InputLock::On({&Thing("Cup")});
    DropAt({2, 0});
    lock.End();
    Pass(0.1f);
    EXPECT_GT(Thing("Cup").Position().x, -2) << "on its way";
    Press("Hat");
    EXPECT_EQ(Look("screen"), "toast hm");
    Point(&Input::Move, {0, 3}, 20);
    EXPECT_EQ(Look("Hat.at"), "0.0 3.7");
}

TEST_F(DropRules, AThingGoesBackToWhereItWasTakenUp) {
    Load(Cup("Item::ItemDrag"));
    // The way home leads to the place before this drag, not to the one the scene was loaded with.
    Thing("Cup").SetPosition({-1, -3});
    DropAt({2, 2});
    EXPECT_EQ(Look("Cup.at"), "-1.0 -3.0");
    // Cup is caught 0.1 seconds into a move that takes 0.3. It goes back to (-1, -3), where the
    // move began and where it last lay at rest.
    MoveTo(Thing("Cup"), {4, 4}, 0.3f);
    Pass(0.1f);
    DropAt({2, 2});
    EXPECT_EQ(Look("Cup.at"), "-1.0 -3.0") << "not into the air, where it was caught";
}

// The clip leads from (0, 2) to (0, 0), so after half a second Cup is touched at about (0, 1).
// Going home must not fix it at that height: when the clip has run out, Cup is at the clip's end.
TEST_F(DropRules, AThingThatIsTouchedAsAClipMovesItEndsWhereTheClipLeadsIt) {
    Load(
        "{object: Cup, picture: cup, collider: {size: 1}, components: [Item::ItemDrag, ClipPlayer: {plays: true, "
        "clips: "
        "{fall: {time: 1, once: true, 0: {at: [0, 2]}, 1: {at: [0, 0]}}}}]}");
    Pass(0.5f);
    Press("Cup");
    Point(&Input::Release, {0, 1}, 3);
    Pass(1);
    EXPECT_EQ(Look("Cup.at"), "0.0 0.0");
}

// At a scale of 0 the tray holds Cup at one point with itself, so a place in the world noted at
// loading would be wrong. Cup's home is (1, 0) inside the tray, and with the tray at (0, -2) that
// is (1, -2).
TEST_F(DropRules, AThingGoesBackToWhereverItsPlaceIsNow) {
    Load(
        "{object: Tray, scale: 0, children: [{object: Cup, at: [1, 0], picture: cup, collider: {size: 1}, components: "
        "[Item::ItemDrag]}]}");
    Thing("Tray").SetLocalScale({1, 1});
    Thing("Tray").SetPosition({0, -2});
    DropAt({2, 2});
    EXPECT_EQ(Look("Cup.at"), "1.0 -2.0");
}

TEST_F(DropRules, AThingThatIsGivenBackLeavesTheTargetOpenForTheOneInHand) {
    const std::string toPot = "Item::ItemDrag: {dropColliders: Pot}";
    // Pot's collider is off and is opened for a drag by dropColliders. Both things name it, so
    // when Hat is given back while Cup is in the hand, Pot has to remain open for Cup.
    Load(Cup(toPot) + "{object: Hat, at: [-3, 3], picture: hat, components: [" + toPot + "]}," +
         "{object: Pot, at: [2, 0], collider: {size: 0.4, enabled: false}, components: [Item::ItemDrop: "
         "{DropInActions: [ShowTextMultilang: hm]}]}");
    Hold({0, 0});
    Thing("Hat").Get<BaseDraggableObject>()->GiveBack();
    Point(&Input::Release, {2, 0}, 3);
    EXPECT_EQ(Look("screen"), "toast hm");
}

TEST_F(DropRules, AShownObjectHoldsTheSceneOrWhatItNames) {
    // HoldsInput holds the whole scene when it names nothing, or just the object it names. A tap
    // on a held Cup is kept and answered after Busy is hidden. With Hat held, Cup answers at once,
    // and the second look finds nothing new.
    const struct {
        const char *holds, *heard, *heardAfterwards;
    } cases[] = {
        {"HoldsInput", "", "toast hm"},
        {"HoldsInput: {of: Cup}", "", "toast hm"},
        {"HoldsInput: {of: Hat}", "toast hm", ""},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.holds);
        Load(Cup("Item::ItemTap: {TapOnActions: [ShowTextMultilang: hm]}") +
             "{object: Hat, components: [Item::ItemTap]}, {object: Busy, hidden: true, components: [" + one.holds +
             "]}");
        Thing("Busy").Show();
        Tap("Cup");
        Pass(0.1f);
        EXPECT_EQ(Look("screen"), one.heard);
        Thing("Busy").Hide();
        Pass(0.1f);
        EXPECT_EQ(Look("screen"), one.heardAfterwards);
        Unload();
    }
}

TEST_F(DropRules, APairFitsTheOtherWayRoundToo) {
    // Here Hat is dragged to Cup, though it is Cup that fits Head. With takesFor naming Hat, the
    // drop counts as if Cup had been brought, whether Head's collider is open or not, but just
    // where Cup lies. An answer that Hat has for Cup by name comes first. In each row Hat is back
    // at (2, 0) afterwards.
    const struct {
        const char *onHat, *head, *isOpen;
        Vector2 to;
        const char* heard;
    } cases[] = {
        {"", "takesFor: Hat", "false", {-3, 0}, "toast hm"},
        {"", "takesFor: Hat", "true", {-3, 0}, "toast hm"},  // it covers the hat
        {"", "takesFor: Hat", "false", {-3, 3}, ""},         // where no cup is
        {"", "isExact: false", "false", {-3, 0}, ""},
        {"wrongDrop: [Cup: [ShowTextMultilang: careful]],", "takesFor: Hat", "false", {-3, 0}, "toast careful"},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.heard);
        Load(Cup("Item::ItemDrag: {idTarget: 1, dropColliders: Head}") +
             "{object: Hat, at: [2, 0], picture: hat, collider: {size: 0.6}, " + one.onHat +
             " components: [Item::ItemDrag: {idTarget: 9}]},"
             "{object: Head, at: [2, 0], collider: {size: 0.8, enabled: " +
             one.isOpen + "}, components: [Item::ItemDrop: {id: 1, DropInActions: [ShowTextMultilang: hm], " +
             one.head + "}]}");
        // Swipe takes a way and not a goal, so Hat's own place is taken off.
        Swipe("Hat", one.to - Vector2{2, 0});
        EXPECT_EQ(Look("screen"), one.heard);
        EXPECT_EQ(Look("Hat.at"), "2.0 0.0");
        Unload();
    }
}

TEST_F(DropRules, AThingThatLiesOverATargetDoesNotHideIt) {
    // Hat's collider is 3 wide and covers Pot completely, yet Pot still takes Cup. A general
    // refusal by Hat does not change that; one that names Cup does.
    const struct {
        const char *onHat, *heard;
    } cases[] = {
        {"", "toast hm"},
        {"refuses: [else: [ShowTextMultilang: careful]],", "toast hm"},
        {"refuses: [Cup: [ShowTextMultilang: careful]],", "toast careful"},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.onHat);
        Load(Cup("Item::ItemDrag") +
             Target("Pot", "[2, 0]", "Item::ItemDrop: {DropInActions: [ShowTextMultilang: hm]}") +
             "{object: Hat, at: [2, 0], picture: hat, collider: {size: 3}, " + one.onHat +
             " components: [Item::LooseDrag]}");
        DropAt({2, 0});
        EXPECT_EQ(Look("screen"), one.heard);
        Unload();
    }
}

TEST_F(DropRules, ADropPassesItsHintsBeforeAnyListPlays) {
    Files::Write(folder + "/order/texts.yaml", "{cup: a, pot: b, done: c, taken: d, cup_used: e, pot_used: f}");
    MutilLanguage::Instance().UseTextsOf("order");
    // The text closes the component list early and begins onUse without closing it. The "]}" that
    // Cup adds then ends onUse, so the actions belong to the object and not to its component.
    // Target is used in the same way.
    Load(Cup("Item::ItemDrag: {hint: cup, DragDoneActions: [ShowTextMultilang: done]}], onUse: [ShowTextMultilang: "
             "cup_used") +
         Target("Pot", "[2, 0]",
                "Item::ItemDrop: {hint: pot, DropInActions: [ShowTextMultilang: taken]}], onUse: [ShowTextMultilang: "
                "pot_used"));
    // Passed hints are written to the same screen as the actions, so one text shows the order of
    // both.
    Hint::OnPassed.Add(screen, [this](const std::string& step) { screen->ShowToastText("passed " + step, 1); });
    DropAt({2, 0});
    EXPECT_EQ(Look("screen"),
              "toast passed pot, toast passed cup, toast done, toast taken, toast cup_used, toast pot_used");
    Unload();

    Load(Cup("Item::ItemDragBase: {hint: cup}") + Target("Pot", "[2, 0]", "Item::ItemDropBase: {hint: pot}"));
    DropAt({2, 0});
    EXPECT_EQ(Look("screen"), "toast passed cup, toast passed pot") << "of plain items, the thing's comes first";
}

TEST_F(DropRules, AThingWaitsOverATargetThatIsBusy) {
    auto& level = Load(Cup("Item::ItemDrag") +
                       "{object: Hat, at: [-3, 3], picture: hat, collider: {}, components: "
                       "[Item::ItemDrag]}," +
                       Target("Pot", "[2, 0]", "Item::ItemDrop: {DropInActions: [ShowTextMultilang: hm]}"));
    for (bool isPaused : {true, false}) {
        auto lock = InputLock::On({&Thing("Pot")});
        DropAt({2, 0});
        Pass(0.5f);
        EXPECT_EQ(Look("Cup.at") + Look("screen"), "2.0 0.7");
        // With Pot at -1 Cup has to be at -0.3, and at 0 again at 0.7. The second step also puts
        // Pot back for the next round.
        for (float y : {-1.f, 0.f}) {
            Thing("Pot").SetPosition({2, y});
            Pass(0.1f);
            EXPECT_NEAR(Thing("Cup").Position().y, y + 0.7f, 0.01f) << "it moves along";
        }
        device.screenSize.y = 800;  // a banner has come
        Press("Hat");
        // Cup still waits for Pot, so the new finger gets nothing yet. It remains down, and in the
        // second round it takes Hat as soon as Cup has been dropped.
        Point(&Input::Move, {0, 3}, 20);
        EXPECT_EQ(Look("Hat.at"), "-3.0 3.0") << "in turn";
        // A pause gives the waiting thing back at once, without a drop. The finger on Hat is
        // released during the pause, so nothing is left over for the second round.
        if (isPaused) {
            level.Pause();
            EXPECT_EQ(Look("Cup.at"), "-3.0 0.0");
            Point(&Input::Release, {0, 3}, 3);
            level.Resume();
            continue;
        }
        lock.End();
        Pass(0.5f);
        EXPECT_EQ(Look("screen") + " " + Look("Hat.at"), "toast hm 0.0 3.7");
    }
}

TEST_F(DropRules, StarsComeWithAPointAndNoPointComesAfterTheEnd) {
    Build(
        "{object: Pools, components: [MyPool::PoolManager: {ListPool: [self]}, MyPool::SpawnPool: {prefabs: [{prefab: "
        "StarBurst2D}]}], children: [{object: StarBurst2D, hidden: true}]}");
    auto& level = Load(Cup("Item::ItemDrag") + Target("Pot", "[2, 0]", "Item::ItemDrop"));
    // The drop by itself shows no star, since Pot has no action that gives a point. AddPoint then
    // puts the star where Cup was shown when it was let go, the finger's 0 plus the lift of 0.7.
    DropAt({2, 0});
    EXPECT_EQ(Look("StarBurst2D001.shown"), "no");
    level.AddPoint();
    EXPECT_EQ(Look("StarBurst2D001.shown") + Look("StarBurst2D001.at"), "yes2.0 0.7");
    // The point after the loss is not added: currentPoint stays at the 1 from before.
    level.Lose();
    level.AddPoint();
    EXPECT_EQ(level.currentPoint, 1);
}

TEST_F(DropRules, APooledThingForgetsTheTurnOfItsLastParent) {
    auto& pool = *Build(
                      "{object: Pools, components: [MyPool::SpawnPool], children: [{object: Bubble, hidden: true},"
                      "{object: Leaning, angle: 0}]}")
                      .Get<MyPool::SpawnPool>();
    auto first = pool.Spawn(Thing("Bubble"), {1, 1}, &Thing("Leaning"));
    // Bubble turns along with its parent. When it is taken back and given out without a parent,
    // those 30 degrees must be gone.
    Thing("Leaning").SetAngle(30);
    pool.Despawn(*first);
    EXPECT_NEAR(pool.Spawn(Thing("Bubble"), {1, 1}, nullptr)->Angle(), 0, 0.01);
}

TEST_F(DropRules, ABoundItemSucceedsOnAChangeAreaAndGoesBack) {
    // While Cup is bound to Pot by itemDrop, a drop counts as a success for Cup, but the area does
    // not report onDropped. With isSetTargetItemDrop off it is a free drop, which the area does
    // report.
    Load(Cup("ItemDragNormal: {itemDrop: Pot}") + Target("Pot", "[2, 0]", "ItemDropAreaChangeObject"));
    auto& item = *Thing("Cup").Get<ItemDragNormal>();
    int changes = 0;
    Thing("Pot").Get<ItemDropAreaChangeObject>()->onDropped.Add(&item, [&] { ++changes; });
    DropAt({2, 0});
    EXPECT_TRUE(item.isDragSuccessfully);
    EXPECT_EQ(Look("Cup.at"), "-3.0 0.0");
    EXPECT_EQ(changes, 0);
    item.isSetTargetItemDrop = false;
    Thing("Pot").Hide();
    Thing("Pot").Show();  // a place that was hidden opens again
    DropAt({2, 0});
    EXPECT_EQ(changes, 1);
}

TEST_F(DropRules, ShakesAndButtonsRestInAPauseAndAnEndingButAComicDoesNot) {
    auto& level = Load(
        "{object: Shaker, at: [2, 2], components: [BaseShakeDetector]},"
        "{object: Key, picture: cup, button: []},"
        "{object: Skip, picture: cup, button: [], components: [CanvasGroup: {ignoresParentGroups: true}]}");
    auto& shaker = *Thing("Shaker").Get<BaseShakeDetector>();
    // A jolt of 5 for one short step is a shake. The result says whether it was noticed, and the
    // flag is cleared for the next call. Key must be usable exactly when shakes are noticed, while
    // Skip, whose CanvasGroup ignores its parents, is usable throughout.
    auto counts = [&] {
        Pass(0.1f);
        device.acceleration.x += 5;
        Pass(0.02f);
        device.acceleration.x -= 5;
        EXPECT_TRUE(Thing("Skip").Get<Button>()->IsUsable());
        EXPECT_EQ(Thing("Key").Get<Button>()->IsUsable(), shaker.isComplete);
        // The flag is read by the line before, so it can be cleared no earlier than here.
        return std::exchange(shaker.isComplete, false);
    };
    level.Pause();
    EXPECT_FALSE(counts());
    level.Resume();
    EXPECT_TRUE(counts());
    level.BeginEnding(LevelResult::Win);
    EXPECT_FALSE(counts());
}

// Shaker stands at (2, 2) and is turned by 30 degrees. The tutorial has to appear in the middle of
// the view all the same, so it must not take over the place of the object that called it.
TEST_F(DropRules, TheShakeTutorialStandsAtTheOrigin) {
    Files::Write(folder + "/views/Tut/ShakeTut.yaml", "object: ShakeTut");
    Load("{object: Shaker, at: [2, 2], angle: 30, components: [BaseShakeDetector]}");
    Thing("Shaker").Get<BaseShakeDetector>()->TriggerShakeTut();
    EXPECT_LT(Thing("ShakeTut").Position().Length(), 0.001);
}

TEST_F(DropRules, AToolRubsFromTheFingerUpToWhereItIsShown) {
    // The tool touches along the line from the finger up to its picture, 0.7 higher, and Stain
    // spans -0.2 to 0.2. From 0.5 the line begins above it, from 0 it begins inside, from -0.7 it
    // ends at 0, inside, and from -1.2 it ends at -0.5, below it.
    for (auto [finger, rubs] : {std::pair{0.5f, false}, {0, true}, {-0.7f, true}, {-1.2f, false}}) {
        SCOPED_TRACE(finger);
        Load<PuzzleLevel>(Cup("ProcessableDraggableObject") +
                              Target("Stain", "[2, 0]", "ProcessableRubbableObject: {HasIdToFill: true}"),
                          "PuzzleLevel");
        Hold({2, finger});
        EXPECT_EQ(Thing("Stain").Get<ProcessableRubbableObject>()->IsBeingRub, rubs);
        EXPECT_TRUE(Thing("Stage").Get<InteractHandler>()->FindInteractHandler<ProcessableRubInteractionHandler>());
        Unload();
    }
}

// Stain is 9 wide and lies across the whole way from Cup to its goal, with no distance to rub
// given, so Cup is used up while it travels. Pressing Hat finishes that way within the same call.
// The end of the used-up tool must not also end the new touch, so Hat is in the hand afterwards.
TEST_F(DropRules, AToolThatIsUsedUpOnItsLateWayLeavesTheFingerFree) {
    Load<PuzzleLevel>(Cup("ProcessableDraggableObject") +
                          "{object: Stain, at: [0, 0.5], collider: {size: [9, 0.4]}, "
                          "components: [ProcessableRubbableObject: {HasIdToFill: true}]},"
                          "{object: Hat, at: [3, 3], picture: hat, collider: {}, components: [Item::ItemDrag]}",
                      "PuzzleLevel");
    auto watched = InputLock::OnScene(Thing("Stage"));
    DropAt({2, 0});
    watched.End();
    Pass(1 / 60.f);
    Press("Hat");  // hurries the drag that had to wait
    EXPECT_TRUE(Thing("Stain").Get<ProcessableRubbableObject>()->IsDone);
    EXPECT_TRUE(Thing("Hat").Get<BaseDraggableObject>()->IsBeingDragged());
}

TEST_F(DropRules, AResultWrittenInPlaceShowsItsThingAtTheFinger) {
    Load<PuzzleLevel>("{object: Mark, hidden: true}, {object: Old}," + Cup("ProcessableDraggableObject") +
                          Target("Wall", "[2, 0]",
                                 "ProcessableDroppableLv_2: {successProcessors: [{Key: 0, doProcessors: "
                                 "[ShowGameObjectProcessor: Mark, HideGameObjectProcessor: Old]}]}"),
                      "PuzzleLevel");
    // Mark has no place of its own and would appear at (0, 0). It is put at the finger, without
    // the lift. Old is hidden by the same list, and its place must not be changed.
    DropAt({2.1f, 0.1f});
    EXPECT_EQ(Look("Mark.at") + ", " + Look("Old.at"), "2.1 0.1, 0.0 0.0");
}

// Later carries a processor that writes a progress text, but it is not the one the level has
// shown. Setting the level's text must not make it run.
TEST_F(DropRules, ANewLanguageRerunsOnlyTheLevelsOwnProgressText) {
    auto& level = Load<PuzzleLevel>("{object: Later, components: [SetProgressTextValueProcessor: 10]}", "PuzzleLevel");
    level.SetUIProgressText("");
    EXPECT_EQ(Look("screen"), "");
}

// The clip is at its upper key after 1 second, (0, 1) and scale 2, and back at its beginning after
// 2. The places are added, 4 + 1 = 5, and the scales multiplied, 3 * 2 = 6. One second later the
// tween's own end is left, 4 and 3. If one simply overwrote the other, one of the two movements
// would be lost.
TEST_F(DropRules, AClipAndATweenOfOneObjectAddUp) {
    auto& thing = Build(
        "{object: Balloon, components: [ClipPlayer: {plays: true, clips: {bob: {time: 2, "
        "0: {at: [0, 0], scale: [1, 1]}, 1: {at: [0, 1], scale: [2, 2]}}}}]}");
    MoveTo(thing, {0, 4}, 1);
    ScaleTo(thing, {3, 3}, 1);
    Pass(1);
    EXPECT_EQ(Look("Balloon.at") + ", " + Look("Balloon.scale"), "0.0 5.0, 6.0 6.0");
    Pass(1);
    EXPECT_EQ(Look("Balloon.at") + ", " + Look("Balloon.scale"), "0.0 4.0, 3.0 3.0");
}

}  // namespace
