// Which hint a level offers: the first whose step is still to be done and can be done now.
#include "core/items/step_items.h"
#include "core/level/staged_level.h"
#include "core/touch/interact_handler.h"
#include "tests/support/kit_stage.h"

namespace {

// Builds a small room whose steps carry hints, does or undoes some of them, and checks which hint
// the level then offers. Play replaces the room with one whose Key and Lock are written as the
// case wants, and returns once input is on. Told asks for the current hint and Done counts those
// that have passed, so together they show whether a step is open, impossible for now, or finished.
// The short texts that the constructor writes belong to the keys used throughout.
class HintsTest : public KitStage {
  protected:
    HintsTest() {
        Files::Write(folder + "/hints/texts.yaml", "{key_0: oil, key_1: key, key_2: cup, key_3: quill, hm: Hm.}");
        MutilLanguage::Instance().UseTextsOf("hints");
    }

    /// `key` is what Key is besides, and `lock` where it fits. Cup, Nut and Lamp are always there.
    void Play(const std::string& key, const std::string& lock = "", const std::string& hint = "",
              const std::string& more = "") {
        // The former room goes first, since the new one has things with the same names.
        if (level) level->object->Destroy();
        Pass(0.05f);
        // The pieces are joined as plain text, so their commas matter: `key` stands before
        // `components:` and must end with a comma, whereas `lock` and `hint` follow another value
        // and must begin with one. `more` holds whole lines of children, indented by two spaces
        // and ended by a line break.
        level = Build(
                    "object: Room\ncomponents: [StagedLevel: {levelLength: 9}]\nchildren:\n"
                    "  - {object: Lock, at: [0, 2], collider: {size: 1" +
                    lock +
                    "}, components: [Item::ItemDrop: {id: 1}]}\n"
                    "  - {object: Key, at: [-3, 0], collider: {size: 1}, " +
                    key + "components: [Item::ItemDrag: {idTarget: 1, dropColliders: Lock, hint: key_1" + hint +
                    "}]}\n"
                    "  - {object: Cup, at: [3, 0], collider: {size: 1}, components: [Item::ItemTap: {hint: key_2, "
                    "disableColliderItself: true}]}\n"
                    "  - {object: Lamp, hidden: true}\n" +
                    more)
                    .Get<StagedLevel>();
        level->Initialize();
        level->TryToBegin();
        // Waits for input for at most 600 frames, ten seconds of game time, and stops as soon as
        // it is on.
        for (int frame = 0; frame < 600 && !level->interactHandler->GetActive(); ++frame) Pass(1 / 60.f);
    }
    std::string Told() const {
        // Asking moves the game on by 0.05 s, so a call is more than a look; the test about who
        // asks meanwhile depends on that difference.
        Pass(0.05f);
        auto hint = level->GetHint();
        return hint ? hint->MultiLangKey : "none";
    }
    // The count can fall again, because a step that is undone is no longer passed.
    int Done() const { return int(std::ranges::count_if(level->GetHints(), &Hint::IsPassed)); }

    Ref<StagedLevel> level;
};

TEST_F(HintsTest, WhatCannotBeDoneNowIsNotTold) {
    // The first four texts are the arguments of Play, the last is the key expected. The first row
    // is the plain room, where Key comes before Cup. In the others something stands in Key's way,
    // so key_2 is told instead, or turns out not to matter. A closed Lock does not matter, as the
    // drag names it in `dropColliders`.
    struct {
        const char *key, *lock, *hint, *more, *told;
    } const cases[] = {
        {"", "", "", "", "key_1"},
        {"", ", enabled: false", "", "", "key_1"},  // the drag opens it
        {"locked: hm, ", "", "", "", "key_2"},
        {"hidden: true, ", "", "", "", "key_2"},
        {"onStart: [Move: [Key, [0, 30], 0]], ", "", "", "", "key_2"},  // out of view
        {"", "", "", "  - {object: Mat, at: [-3, 0], collider: {size: 2}}\n", "key_2"},
        {"", "", "", "  - {object: Show, components: [HoldsInput: {of: Key}]}\n", "key_2"},
        {"", "", "", "  - {object: Show, components: [HoldsInput: {of: Lock}]}\n", "key_2"},
        {"", "", ", hintIf: shown Lamp", "", "key_2"},
        {"", "", ", hintIf: hidden Lamp and not Cup", "", "key_1"},
        {"", "", "", "  - {object: First, components: [StepHint: key_0]}\n", "key_0"},
        {"", "", "", "  - {object: First, hidden: true, components: [StepHint: key_0]}\n", "key_1"},
    };
    for (auto& one : cases) {
        Play(one.key, one.lock, one.hint, one.more);
        Pass(0.05f);
        EXPECT_EQ(Told(), one.told) << one.key << one.lock << one.hint << one.more;
    }
    Play("");
    // Lock takes the id 1, so with 0 the drag fits nowhere and Cup's step is offered.
    Thing("Key").Get<Item::ItemDrag>()->SetIdtarget(0);
    EXPECT_EQ(Told(), "key_2") << "its place does not take it yet";
}

TEST_F(HintsTest, WhileNothingCanBeDoneTheFirstOpenStepIsTold) {
    // With Key hidden and Cup tapped no step can be done, and the hint falls back to the first one
    // still open. In the second half `hintIf` does not hold, so Key's hint is not even open and
    // nothing is left to tell.
    Play("hidden: true, ");
    Tap("Cup");
    EXPECT_EQ(Told(), "key_1") << "it tells how to find the key, too";
    Play("", "", ", hintIf: shown Lamp");
    Tap("Cup");
    EXPECT_EQ(Told(), "none") << "there is nothing to do";
}

TEST_F(HintsTest, AMessageIsAlsoKnownInTheDefaultLanguage) {
    MutilLanguage::Instance().setLang("de");
    FinalMessage message{.DemoValue = "won"};
    // Both contents are joined, so the demo value has to come from exactly one of them; if each
    // gave it, the text would be "wonwon".
    EXPECT_EQ(message.GetContentMulti() + message.GetContentDefault(), "won");
    message.MultiLangKey = "hm";
    EXPECT_EQ(message.GetContentDefault(), "hm.");
}

TEST_F(HintsTest, WhatNothingTakesWaitsItsTurn) {
    // Quill's drag names no target. Although Key is locked and Quill is free, Key's hint comes
    // first once Cup is done.
    Play("locked: hm, ", "", "",
         "  - {object: Quill, at: [0, -2], collider: {size: 1}, components: [Item::ItemDrag: {hint: key_3}]}\n");
    Tap("Cup");
    EXPECT_EQ(Told(), "key_1");
    Play("");
    Drag("Key", "Lock");
    // No drop here has the id 9. Showing Key again would otherwise count as undoing its step, as
    // the next test shows.
    Thing("Key").Get<Item::ItemDrag>()->SetIdtarget(9);
    Thing("Key").Show();
    EXPECT_EQ(Told(), "key_2") << "it was not undone";
}

TEST_F(HintsTest, WhatWasUndoneIsToldAgain) {
    Play("");
    Drag("Key", "Lock");
    EXPECT_EQ(Told(), "key_2");
    EXPECT_EQ(Done(), 1);
    Thing("Key").Show();
    EXPECT_EQ(Told(), "key_1");
    EXPECT_EQ(Done(), 0) << "the solution does not tick it off any more";
    // Key is still visible here; only the thing it is used on has gone, and that is enough to
    // count its step as done.
    Thing("Lock").Hide();
    EXPECT_EQ(Told(), "key_2") << "a tool that has done its work is not undone";
}

TEST_F(HintsTest, WhatCanBeDoneAgainIsDone) {
    for (std::string item : {"Item::ItemTap", "Item::ItemTapBase", "Item::ItemSwipe"}) {
        Play("", "", "",
             "  - {object: Bell, at: [0, -2], collider: {size: 1}, components: [" + item + ": {hint: key_0}]}\n");
        item == "Item::ItemSwipe" ? Swipe("Bell", {0, 6}) : Tap("Bell");
        EXPECT_EQ(Told(), "key_1") << item;
        Thing("Bell").Hide();
        // Some frames must pass while Bell is hidden, so that its absence can be noticed before it
        // returns.
        Pass(0.05f);
        Thing("Bell").Show();
        EXPECT_EQ(Told(), "key_0") << item << " was taken away, and is needed again";
    }
}

TEST_F(HintsTest, WhatWasUsedBeforeItsTimeIsStillToBeDone) {
    Play("", "", ", hintIf: shown Lamp");
    // The step can be carried out although its condition does not hold yet. Key then returns while
    // Lamp is still hidden: the step is open again, but only showing Lamp lets it be told.
    Drag("Key", "Lock");
    EXPECT_EQ(Told(), "key_2");
    EXPECT_EQ(Done(), 1) << "it is gone, and will not be needed";
    Thing("Key").Show();
    EXPECT_EQ(Told(), "key_2");
    EXPECT_EQ(Done(), 0);
    Thing("Lamp").Show();
    EXPECT_EQ(Told(), "key_1");
}

TEST_F(HintsTest, EachStepIsRecordedOnceWhoeverAsksMeanwhile) {
    for (bool asks : {false, true}) {
        Play("", "", "",
             "  - {object: Mat, at: [0, -2], collider: {size: 1}, components: [Item::ItemDrop: {id: 1, hint: "
             "key_1}]}\n");
        // Two drags and two undoings lead to a single key_1 in the record, with or without a
        // question between them. Mat carries the same key as Key, which must not add another entry
        // either.
        for (int times = 0; times < 2; ++times) {
            Drag("Key", "Mat");  // which carries the same step
            if (asks) Told();
            Thing("Key").Show();  // undone
            if (asks) Told();
        }
        Tap("Cup");
        EXPECT_EQ(level->levelStep, "key_1,key_2");
    }
}

TEST_F(HintsTest, AConditionOpensItsHintAgain) {
    Play("", "", "", "  - {object: Oil, components: [StepHint: {hint: key_0, hintIf: hidden Lamp}]}\n");
    EXPECT_EQ(Told(), "key_0");
    Thing("Lamp").Show();
    EXPECT_EQ(Told(), "key_1");
    Thing("Lamp").Hide();
    EXPECT_EQ(Told(), "key_0");
}

TEST_F(HintsTest, TheHandShowsWhatWasRead) {
    // Empties the record as it reads it, so each call gives only what came since the last one.
    // That is why a second call with nothing new expects an empty text.
    auto seen = [&] {
        Pass(0.05f);
        return std::exchange(screen->heard, "");
    };
    Play("");
    EXPECT_EQ(seen().find("hand"), std::string::npos);
    // The hand waits until the hint has been marked as told; merely having a hint does not bring
    // it.
    level->GetHint()->wasTold = true;
    EXPECT_EQ(seen(), "hand Key Lock");
    EXPECT_EQ(seen(), "");
    Drag("Key", "Lock");
    EXPECT_NE(seen().find("no hand"), std::string::npos) << "the next step was not told";
    // With the answers shown the hand comes without the hint being told, but only after a while:
    // not yet after one second, and by the third it points at Cup.
    level->HasShowedAnswers = true;
    Pass(1);
    EXPECT_EQ(seen(), "") << "nobody is at a loss yet";
    Pass(2);
    EXPECT_EQ(seen(), "hand Cup");
    Play("", "", "", "  - {object: Oil, components: [StepHint: {hint: key_0, hand: [Cup, Lock]}]}\n");
    level->GetHint()->wasTold = true;
    EXPECT_NE(seen().find("hand Cup Lock"), std::string::npos);
    Play("", "", ", displayObject: Lamp");
    level->GetHint()->wasTold = true;
    EXPECT_NE(seen().find("hand Key Lock"), std::string::npos) << "what it shows is hidden until it is dragged";
}

}  // namespace
