// A page of moves, played.
#include "core/touch/interact_handler.h"
#include "tests/support/kit_stage.h"

namespace {

// Plays small pages written as text and compares what the player hears with what the `moves:` of
// the page promise. Load puts the moves under test into one fixed stage, simulated taps and drags
// then run against it, and the screen's record of toasts is the outcome. The cases share the
// fixture's scene and screen, so each Load is followed by Unload before the next stage with the
// same names is built. Mistakes in moves are covered by building a page without playing it and
// reading the errors it leaves.
class MovesTest : public KitStage {
  protected:
    MovesTest() { TakeGameMotions(); }
    // The text goes between the braces of `moves:`, so callers pass bare entries parted by commas,
    // and `areas:` may stand among them. Fills both changes Pot to full and shows a toast, while
    // Says only shows one; conditions such as `Pot.full` therefore change their answer only after
    // Fills has run.
    void Load(const std::string& moves) {
        auto& level = Play(
            "{object: Stage, components: [StagedLevel: {levelLength: 9}], moves: {" + moves +
            "}, acts: {Fills: [Pot.Become: full, ShowTextMultilang: wait], Says: [ShowTextMultilang: hm]}, children: ["
            "{object: Cup, at: [-3, 0], picture: cup, collider: {size: 1}},"
            "{object: Hat, at: [0, 4], picture: hat, collider: {size: 1}, components: [Item::ItemTap]},"
            // what takes a thing by itself
            "{object: Jug, at: [0, -4], picture: pot, collider: {size: 1}, components: [Item::ItemDrop: {id: 7}]},"
            "{object: Lid, at: [-3, 4], picture: hat, collider: {size: 1}, components: [Item::ItemDrag: {idTarget: "
            "7}]},"
            "{object: Ring, at: [3, -4], picture: hat, collider: {size: 1}, components: [Item::ItemDrag]},"
            "{object: Box, at: [3, 4], collider: {size: 1, enabled: false}, components: [Item::ItemDrop: {takes: "
            "Cup}]},"
            // takes things beside its picture, too
            "{object: Rug, picture: pot, collider: {size: 3}}, {object: BesideRug, at: [1.2, 0]},"
            "{object: Pot, at: [3, 0], picture: pot, collider: {size: 1}, states: [empty, full]}]}");
        // Input is switched on directly, without waiting for the level to begin by itself.
        level.interactHandler->Activate();
        // Whatever was heard while the stage was being built is dropped, so the expected texts
        // start with the first gesture.
        screen->heard.clear();
    }
    void Unload() {
        Thing("Stage").Destroy();
        Pass(0.02f);
    }
};

TEST_F(MovesTest, TheFirstLineThatHoldsCounts) {
    // `taken` is what Fills makes the screen say, and is used where a case expects Fills to have
    // run, whether or not it took anything.
    const std::string careful = "[ShowTextMultilang: careful]", taken = "toast wait";
    // Gestures are parted by spaces: a single name is a tap, two names joined by a dash are a
    // drag. Conditions are asked afresh at each gesture. With `{Pot.empty: {hint: hm, then:
    // Fills}, else: Says}` and two taps, the first finds Pot empty and fills it, the second falls
    // to `else`, which gives "toast wait, toast hm". The first two cases differ only in `takes:`:
    // without it the second drag of Cup is answered again, with it Cup is gone and just one toast
    // is heard.
    const struct {
        std::string moves, gestures, heard;
    } cases[] = {
        {"drag Cup to Pot: Fills", "Cup-Pot Cup-Pot", taken + ", " + taken},
        {"drag Cup to Pot: {takes: Fills}", "Cup-Pot Cup-Pot", taken},
        {"drag Cup to Pot: {Pot.full: Says, else: {takes: Fills}}", "Cup-Pot", taken},
        {"drag Cup to Pot: {Pot.empty: Says, else: {takes: Fills}}", "Cup-Pot", "toast hm"},
        // where no line holds, the rest answers as if the move was not there
        {"drag Cup to Pot: {Pot.full: Says}, drag anything to Pot: Fills, drag Cup elsewhere: " + careful, "Cup-Pot",
         "toast careful, " + taken},
        {"drag anything to Pot: Fills, drag Cup elsewhere: " + careful, "Cup-Pot", "toast careful, " + taken},
        {"drag Cup to Hat: Says, drag Cup elsewhere: " + careful, "Cup-Hat Cup-Pot", "toast hm, toast careful"},
        {"areas: {Pot: {at: [0, 4], size: [1, 1]}}, drag Cup to Pot: {takes: Fills}", "Cup-Hat", taken},
        {"areas: {Pot: {at: [0, 4], size: [1, 1]}}, drag Cup to Pot: Says", "Cup-Hat Cup-Jug", "toast hm"},
        {"drag Cup to Rug: {takes: Fills}, tap Rug: Says", "BesideRug Cup-BesideRug Rug", taken + ", toast hm"},
        {"tap Pot: {Pot.empty: {hint: hm, then: Fills}, else: Says}", "Pot Pot", taken + ", toast hm"},
        {"tap Pot: {not Says: {hint: hm, then: Fills}}", "Pot Pot", taken + ", " + taken},
        {"touch Pot: {not Says: Says}, tap Pot: {not Fills: {hint: hm, then: Fills}}", "Pot Pot", "toast hm, " + taken},
        {"tap Hat: {Pot.empty and not Says: Says, not Fills: Fills}", "Hat Hat", "toast hm, " + taken},
        {"tap Hat: {Pot.full: Says}, \"drag Cup to Hat, Pot\": {takes: Fills}", "Hat Cup-Pot Hat",
         taken + ", toast hm"},
        {"drag Lid to Jug: {Pot.full: {takes: Says}}, drag Cup to Pot: {takes: Fills}", "Lid-Jug Cup-Pot Lid-Jug",
         taken + ", toast hm"},
        {"drag Lid to Pot: {takes: Fills}", "Lid-Jug Lid-Pot", ""},
        // where its own class refuses, no later line answers for the first
        {"drag Lid to Box: {Pot.empty: {takes: Says}, else: Fills}, drag Lid elsewhere: " + careful, "Lid-Box",
         "toast careful"},
        {"drag Lid to Box: {Pot.empty: {takes: Says, refuses: Fills}, else: Says}", "Lid-Box Lid-Box",
         taken + ", toast hm"},
        {"drag Cup to Ring: {takes: Fills}", "Ring-Cup", taken},  // the same pair
        {"drag Cup to Box: {Pot.full: {takes: Says}}, tap Pot: Fills", "Cup-Box Pot Lid-Box Cup-Box",
         taken + ", toast hm"},
        {"areas: {Top: {at: [3, 0], size: 1, enabled: false}}, drag Cup to Top: {takes: Says}, tap Hat: "
         "[EnableCollider: Top]",
         "Cup-Pot Hat Cup-Pot", "toast hm"},
        {"areas: {Top: {at: [3, 0], size: 1}}, drag Cup to Top: {takes: Says}, tap Hat: [WithoutInput: {of: [Top], "
         "steps: [Delay: 9]}]",
         "Hat Cup-Pot", ""},
        {"when Pot.full or 1 points: Says, tap Pot: Fills", "Pot Pot", taken + ", toast hm, " + taken},
        {"tap Pot: {not shown Pot or not hidden Pot and not Pot.full: Fills}", "Pot Pot", taken},
    };
    for (auto& [moves, gestures, heard] : cases) {
        SCOPED_TRACE(moves);
        Load(moves);
        std::istringstream words(gestures);
        // The pause stands in the loop's last clause, so it follows every gesture, also the last
        // one, and gives the acts 0.1 s to run before the next gesture or the comparison.
        for (std::string word; words >> word; Pass(0.1f)) {
            const size_t to = word.find('-');
            // In "Cup-Pot" the dash is at 3, which gives "Cup" and "Pot". The split is at the
            // first dash, so names used here must not contain one.
            to == word.npos ? Tap(word) : Drag(word.substr(0, to), word.substr(to + 1));
        }
        EXPECT_EQ(Look("screen"), heard);
        Unload();
    }
}

/// So a touch of the thing points to him, as it does for an item that he has himself.
TEST_F(MovesTest, WhatSomebodyTookWasUsedOnHim) {
    // Cup is written without components in Load, so the draggable found on it below comes from the
    // move itself.
    Load("drag Cup to Pot: {takes: Fills}");
    Drag("Cup", "Pot");
    EXPECT_EQ(Thing("Cup").Get<BaseDraggableObject>()->usedOn, &Thing("Pot"));
}

TEST_F(MovesTest, MistakesAreReportedWithTheirLine) {
    // Each pair holds moves with one mistake and a piece of the message that must name it. Only a
    // piece is compared, so the rest of the wording may change freely.
    const std::pair<const char*, const char*> cases[] = {
        {"drag Cop to Pot: Says", "no object 'Cop'"},
        {"drag Cup to Pit: {takes: Says}", "'Pit'"},
        {"drag Cup to Pot: Sings", "no object 'Sings'"},
        {"drag Cup to Pot: {Pot.fool: Says}", "never 'fool'"},
        {"drag Cup to Pot: {seen Hat and Says: Says}", "'seen Hat' is no condition"},
        {"tap Pot: Says, \"tap Hat, Pot\": Says", "'tap Pot' is written twice"},
        {"throw Cup to Pot: Says", "is no move"},
        {"tap Hat: {isExact: true, then: Says}", "'isExact' means nothing here"},
        {"drag Cup to Pot: {refuses: Says}", "'refuses' means nothing here"},
        {"drag Cup to Pot: {take: Says}", "'take' means nothing here"},
        {"drag Cup to Pot: {hint: hm, then: Says}", "write `takes:`"},
        {"tap Pot: {hint: hm, then: Says}", "when is this step done?"},
        {"tap Pot: {else: Says, Pot.empty: Says}", "comes after `else`"},
        {"drag Rag to Pot: Says", "can be touched only with a `collider:`"},
        {"drag Ball to Pot: {takes: Says}", "write `then:`"},
    };
    for (auto& [moves, mistake] : cases) {
        // The page differs from the one in Load because the mistakes need it: Rag has no collider,
        // Ball brings a drag class of its own, and Pot knows the state `empty` but not `fool`. The
        // conversion to std::string is needed, since two plain character pointers cannot be added.
        const std::string page =
            "{object: Stage, components: [StagedLevel], moves: {" + std::string(moves) +
            "}, acts: {Says: [AddPoint]}, children: [{object: Cup, picture: cup, collider: {}},"
            " {object: Hat, picture: hat, collider: {}, components: [Item::ItemTap]},"
            " {object: Rag, picture: hat}, {object: Ball, picture: hat, collider: {}, components: [Item::LooseDrag]},"
            " {object: Pot, picture: pot, collider: {}, states: [empty]}]}";
        BuildAndValidate(Data::Parse(page, "test.yaml"), "");
        // The errors are taken out within each round, so that a message is matched with the moves
        // that caused it.
        const std::string errors = TakeErrors();
        // The name given to the parser must open the text, so the first error reported has to
        // point into the page.
        EXPECT_TRUE(errors.starts_with("test.yaml:") && errors.find(mistake) != errors.npos) << moves << ": " << errors;
    }
}

}  // namespace
