// Levels whose scenes have only the fields of their classes: the kit's pieces are added by themselves.
#include "engine/widgets/label.h"
#include "tests/support/kit_stage.h"

namespace {

// Plays levels of several families from short scenes and checks that their own numbers, codes,
// pairs, words and hints work without extra set-up. A scene is text that Play turns into a running
// level; the tests touch its objects by name and read the outcome from labels, from Look and from
// the level's result. Tests that go through several scenes destroy each level and let 0.1 seconds
// pass before the next, because the scenes use the same object names.
class PlainScenes : public KitStage {
  protected:
    // Joins what the screen shows before and after the drag into one string, so the caller can
    // search it for both texts. The level is destroyed on the way out, so the reference passed in
    // must not be used afterwards.
    std::string HeardFrom(StagedLevel& level, std::string_view dragged, std::string_view target) {
        const std::string atStart = Look("screen");
        EXPECT_NE(atStart.find("bar 0, text 1"), std::string::npos) << atStart;
        Drag(dragged, target);
        // The level's own number has to survive this call: the second look at the screen follows
        // it, and the callers still expect a text such as 850 kg there.
        level.SetUIProgressText("demo");  // as after a change of language
        const std::string all = atStart + ", " + Look("screen");
        level.object->Destroy();
        Pass(0.1f);
        return all;
    }
    // Takes names of scene objects, not characters, and taps them in order without letting time
    // pass between them.
    void Type(const std::vector<std::string>& keys) {
        for (auto& key : keys) Tap(key);
    }
};

TEST_F(PlainScenes, ANumberStandsInPlaceOfTheBar) {
    // Each row holds a scene, the text at its start and the text after Thing was dragged to There.
    // In the first, the fall from 1000 to 850 equals the weigth of 100 at the drop plus the 50 of
    // the thing.
    const struct {
        const char *scene, *first, *then;
    } levels[] = {{R"(
object: Level
components:
  - DragDrop::Level38: {drop_Lv_38s: [There], drag_Lv_38s: [Thing], birdWin: Bird, bg_So: Bird, bg_So_Girl: Bird, bg_vui_ve: Bird, bg_angry: Bird, posBalloon: Bird, housewife: Bird, dog: Bird}
children:
  - {object: Bird, components: [AnimHander]}
  - {object: There, at: [3, 0], collider: {size: [1, 1]}, components: [DragDrop::Drop_lv_38: {id: 1, dropState: Base, weigth: 100}]}
  - {object: Thing, at: [-3, 0], collider: {size: [1, 1]}, components: [DragDrop::Drag_lv_38: {idTarget: 1, weigth: 50}]}
)",
                   "text 1000 kg", "text 850 kg"},
                  {R"(
object: Level
components: [Level_59: {levelLength: 2, weight: 30, animHander: Duchess, itemDrag_59: [Thing]}]
children:
  - {object: Duchess, components: [AnimHander]}
  - {object: There, at: [3, 0]}
  - {object: Thing, at: [-3, 0], collider: {size: [1, 1]}, components: [ItemDrag_59]}
)",
                   "text 30 kg", "text 20 kg"},
                  {R"(
object: Level
components:
  - Level_64: {levelLength: 2, itemDrag_64: [Thing], ghost_64: Ghost, moveBg_64: Lane, wheel_64: Cart, boyAni: Boy, dogAni: Boy, Content: Cart, GhostAni: Boy, bubblesCtrl: Plea}
children:
  - {object: Ghost, components: [Ghost_64]}
  - {object: Lane, components: [MoveBg_64]}
  - {object: Cart, components: [Wheel_64]}
  - {object: Boy, character: {who: {animations: {idle: {}}}}}
  - {object: Plea, hidden: true, components: [BubblesCtrl]}
  - {object: There, at: [3, 0], collider: {size: [1, 1]}, components: [ItemDrop_64: {id: 1}]}
  - {object: Thing, at: [-3, 0], collider: {size: [1, 1]}, components: [ItemDrag_64: {idTarget: 1}]}
)",
                   "text 0 km/h", "text 100 km/h"}};
    for (auto& [scene, first, then] : levels) {
        const std::string heard = HeardFrom(Play(scene), "Thing", "There");
        EXPECT_NE(heard.find(first), std::string::npos) << heard;
        EXPECT_NE(heard.find(then), std::string::npos) << heard;
    }
}

TEST_F(PlainScenes, ATelephoneKeepsWhatWasTypedAndTheRightNumberWins) {
    auto& level = Play(R"(
object: Level
components: [DragDrop::Level34: {levelLength: 9, telephone: Phone, telephoneObj: Keys, passComplete: "12", textMeshProUGUI: Typed, manAnim: Man, girlAnim: Girl, oldManAnim: Man, gateClose: Shut, gateOpen: Open, callBG: Ring, tutPage: Note}]
children:
  - {object: Phone, at: [-3, -3], collider: {size: [1, 1]}, components: [DragDrop::ItemTap_34: {tap_34_State: Telephone, numberItem: Keys}]}
  - object: Keys
    children:
      - {object: Typed, label: {}}
      - {object: One, at: [-3, 0], collider: {size: [1, 1]}, components: [DragDrop::NumberTap_34: {telephoneState: number, numberTelephone: "1", audioClip: pop}]}
      - {object: Two, at: [-1, 0], collider: {size: [1, 1]}, components: [DragDrop::NumberTap_34: {telephoneState: 0, numberTelephone: "2"}]}
      - {object: Delete, at: [1, 0], collider: {size: [1, 1]}, components: [DragDrop::NumberTap_34: {telephoneState: delete}]}
      - {object: Call, at: [3, 0], collider: {size: [1, 1]}, components: [DragDrop::TapCall: {hint: hm}]}
      - {object: Back, at: [3, 3], collider: {size: [1, 1]}, components: [DragDrop::NumberTap_34: {telephoneState: 3}]}
  - {object: Man, components: [AnimHander]}
  - {object: Girl, components: [AnimHander]}
  - {object: Shut}
  - {object: Open}
  - {object: Ring}
  - {object: Note}
)");
    // Reads the label anew at each call, so the checks below see the text as it is at that moment.
    auto typed = [] { return Thing("Typed").Get<Label>()->text; };
    // The number keys belong to Keys, which the phone opens, so the phone has to be tapped before
    // any of them.
    Tap("Phone");
    // The text goes from 2 to empty, stays empty at the second Delete, and becomes 1. Calling that
    // number is wrong: it closes the keys but keeps the 1. Key Two has its state as 0 and One as a
    // word, and both type.
    Type({"Two", "Delete", "Delete", "One", "Call"});
    EXPECT_EQ(typed() + Look("Keys.shown"), "1no");
    EXPECT_TRUE(level.GetHint());
    Pass(2);
    // The first round opens the keys and leaves by Back, which keeps the 1. The second adds a 2 to
    // it, so 12 is complete only because the text outlived two closings.
    for (bool isRight : {false, true}) {
        Tap("Phone");
        Type({isRight ? "Two" : "Back"});
        EXPECT_EQ(typed() + Look("Keys.shown"), isRight ? "12yes" : "1no");
    }
    Tap("Call");
    EXPECT_EQ(level.Result(), LevelResult::Win);
}

TEST_F(PlainScenes, DoorsKnowTheirCode) {
    // The codes stand here only as what the test types; no scene field gives them, so they have to
    // come from the level classes. The fields text opens a brace and ends in a comma, as the
    // shared scene below continues and closes it.
    const struct {
        const char *fields, *key, *code;
    } doors[] = {
        {"Velmora_Level3: {bubbleChat: Says, girlDrag: Girl, girlHolder: Girl, lastGirlPos: Lock, lastStepBoxChatPos: "
         "Lock, "
         "textMeshProUGUI: Typed, ",
         "VM_Level3_TapNumber", "4132"},
        {"LevelHalloween11: {doorDropObjs: [Lock, Lock], codeDisplay: Typed, ", "Halloween11_NumberTap", "3142"}};
    for (auto& [fields, key, code] : doors) {
        std::string scene = std::string(R"(
object: Level
components: [)") + fields + R"(levelLength: 9, doorAnim: Door, passwordObj: Panel, hintPassword: Lock, failSound: pop}]
children:
  - {object: Says, hidden: true, components: [BubblesCtrl]}
  - {object: Girl, at: [9, 9], collider: {size: [1, 1]}, components: [Item::ItemDrag]}
  - {object: Door, character: {who: {animations: {idle: {}, Door_5: {}, Door_8: {}}}}, components: [AnimHander]}
  - {object: Lock, at: [3, 3], collider: {size: [1, 1]}, components: [Item::ItemTap: {hint: hm, TapOnActions: [ShowObject: Lamp]}]}
  - {object: Lamp, hidden: true}
  - object: Panel
    children:
      - {object: Typed, label: {}}
)";
        // The keys stand in a row two units apart: 2 * i - 5 gives -3, -1, 1 and 3. Only {0} and
        // {1} are filled in, while the other braces belong to the scene text.
        for (int i = 1; i <= 4; ++i)
            scene +=
                Format("      - {object: Key{0}, at: [{1}, 0], collider: {size: [1, 1]}, components: [", i, 2 * i - 5) +
                key + Format(": {numberTelephone: \"{0}\"}]}\n", i);
        scene += std::string("      - {object: Ok, at: [0, 3], collider: {size: [1, 1]}, components: [") + key +
                 ": {telephoneState: ok}]}\n";
        auto& level = Play(scene);
        Type({"Key1", "Ok"});
        // A wrong code leaves an empty label, an open panel and a dark lamp, which together read
        // yesno.
        EXPECT_EQ(Thing("Typed").Get<Label>()->text + Look("Panel.shown") + Look("Lamp.shown"), "yesno") << key;
        // A digit's character less '0' is its number, so '4' taps Key4.
        for (const char* digit = code; *digit; ++digit) Tap(Format("Key{0}", *digit - '0'));
        Tap("Ok");
        // Nobody taps Lock here, yet the lamp that its TapOnActions show is on: the right code has
        // run them.
        EXPECT_EQ(Look("Panel.shown") + Look("Lamp.shown"), "noyes") << key;
        Pass(0.8f);
        // The point follows the opened door with a delay, and levelLength 9 keeps one point from
        // ending the level.
        EXPECT_EQ(level.currentPoint, 1) << key;
        level.object->Destroy();
        Pass(0.1f);
    }
}

TEST_F(PlainScenes, SheWearsWhatIsPickedFromListsOfPairs) {
    const char* things = R"(
children:
  - {object: Girl, at: [9, 9], character: {who: {animations: {idle: {}, choose_L: {}, choose_R: {}, lose: {}}, skins: {cap: {}, crown: {}}}}}
  - {object: Boy, at: [9, 9], character: {who: {animations: {idle: {}, so_hai: {}}}}}
  - {object: Cap, at: [-3, 0], collider: {size: [1, 1]}, components: [Item::ItemTap: {TapOnActions: [ChooseItem: true]}]}
  - {object: Crown, at: [3, 0], collider: {size: [1, 1]}, components: [Item::ItemTap: {TapOnActions: [ChooseItem: false]}]}
  - {object: Bag, hidden: true, at: [-3, 0], collider: {size: [1, 1]}, components: [Item::ItemTap: {TapOnActions: [ChooseItem: true]}]}
  - {object: Hammer, hidden: true, at: [3, 0], collider: {size: [1, 1]}, components: [Item::ItemTap: {TapOnActions: [ChooseItem: false]}]}
  - {object: Says, hidden: true, components: [BubblesCtrl], children: [{object: Text, label: {}}]}
  - {object: Other, hidden: true}
  - {object: Oops, hidden: true}
)";
    // The lists are read by position: Cap against Crown with the left one right, then Bag against
    // Hammer with the right one right.
    const std::string lists =
        "isCorrectOnTheLeft: [true, false], leftItems: [Cap, Bag], rightItems: [Crown, Hammer], leftSkinName: [cap], "
        "rightSkinName: [crown], girlAnim: Girl, itemTapColliders: [Cap, Crown, Bag, Hammer], ";
    const struct {
        std::string fields;
        // True where a wrong pick loses immediately; otherwise the mistake shows only in the
        // result after the last pair.
        bool losesAtOnce;
    } levels[] = {
        {"Velmora_Level8: {stepDesBubble: Says, stepDesText: Text, lastItemTap: Other, loseBubble: Oops, ", true},
        {"LevelHalloween2: {jesterGirl: Other, magicDustVFX: Other, smokeVFX: Other, boyAnim: Boy, hammer: Other, "
         "handBag: Oops, bubblesCtrl: Says, contentBubbles: [hm, careful], ",
         false}};
    for (auto& [fields, losesAtOnce] : levels) {
        for (bool isRight : {true, false}) {
            SCOPED_TRACE(fields + (isRight ? "right" : "wrong"));
            auto& level = Play("object: Level\ncomponents: [" + fields + lists + "}]" + things);
            // Asking for the hint makes the right pick by itself, so this way must lead to the
            // same state as a tap on Cap.
            if (isRight && !losesAtOnce)
                AskFor(&DavirGameCtrl::isShowTut, level);  // picks for the player
            else
                Tap(isRight ? "Cap" : "Crown");
            Pass(0.2f);
            // While she reacts to a pick, the things cannot be touched; that is the no after the
            // animation's name.
            EXPECT_EQ(Look("Girl.plays") + Look("Cap.touchable"), isRight ? "choose_Lno" : "choose_Rno");
            Pass(1.9f);
            // Some two seconds after the pick the first pair is gone and the second is there,
            // unless the level is already lost: then neither shows.
            EXPECT_EQ(Look("Cap.shown") + Look("Bag.shown"), isRight || !losesAtOnce ? "noyes" : "nono");
            EXPECT_EQ(level.IsLost(), !isRight && losesAtOnce);
            if (!level.IsLost()) {
                // Hammer is the right choice of the second pair, so a loss after it can only stem
                // from the first pick.
                Tap("Hammer");
                Pass(2.2f);
                EXPECT_EQ(Look("Other.shown"), "yes") << "the last thing to tap, or what she holds";
                // With losesAtOnce the last item is still to be tapped, hence no result yet. The
                // other level ends here and remembers whether the first pick was right.
                EXPECT_EQ(level.Result(), losesAtOnce ? LevelResult::None
                                          : isRight   ? LevelResult::Win
                                                      : LevelResult::Lose);
            }
            level.object->Destroy();
            Pass(0.1f);
        }
    }
}

TEST_F(PlainScenes, WordsThatHaveNoKeyAreSaidToo) {
    Play(R"(
object: Level
components: [SoundSource, Level_66: {levelLength: 9, girlAnim: Girl, bubblesCtrl: Says, girlAudioSource: Level, girlAudios: [pop], contentBubbles: [{DemoValue: Too hot!, IdEmojis: "2"}]}]
children:
  - {object: Girl, components: [AnimHander]}
  - {object: Says, hidden: true, components: [BubblesCtrl: {textContent: Text}], children: [{object: Text, label: {}}]}
)");
    // The 0 picks the first entry of the lists. It has a DemoValue but no key, so that text is
    // shown as it stands, and its IdEmojis of 2 follows as a sprite tag.
    EXPECT_TRUE(CallOperation(Thing("Level"), "PlayGirlSoundBubble", Data::Parse("0", "")));
    EXPECT_EQ(Look("Says.shown") + Thing("Text").Get<Label>()->text, "yesToo hot! <sprite=2>");
}

TEST_F(PlainScenes, WhatTheSceneListsIsHintedFirst) {
    const char* drags = R"(
  - {object: A, at: [-3, 0], collider: {size: [1, 1]}, components: [Item::ItemDrag: {idTarget: 1, hint: careful, dropColliders: Place}]}
  - {object: B, at: [-3, 3], collider: {size: [1, 1]}, components: [Item::ItemDrag: {idTarget: 1, hint: hm, dropColliders: Place}]}
  - {object: C, at: [3, 3], collider: {size: [1, 1]}, components: [Item::ItemTap: {hint: wait}]}
  - {object: Place, at: [3, 0], collider: {size: [1, 1], enabled: false}, components: [Item::ItemDrop: {id: 1}]}
)";
    // Without a list, A comes first as it does in the scene. With itemDrags: [B, A] the list
    // decides, and B's hint wins although B stands later.
    for (auto [lists, first] : {std::pair{"levelLength: 9", "careful"}, {"itemDrags: [B, A]", "hm"}}) {
        // The outer pair of braces belongs to the scene: {{0}} becomes {levelLength: 9}.
        auto& level = Play(Format("object: Level\ncomponents: [Level33: {{0}}]\nchildren:\n", lists) + drags);
        EXPECT_EQ(level.GetHint()->Key(), first);
        level.object->Destroy();
        Pass(0.1f);
    }
}

}  // namespace
