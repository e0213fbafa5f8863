// Every kind of item and step: what it does when it is played, and that nothing breaks when what it needs is missing.
#include "core/items/drag_drop_items.h"
#include "core/items/item_motions.h"
#include "core/items/normal_items.h"
#include "core/items/step_items.h"
#include "core/level/level_drag_drop.h"
#include "core/touch/interact_handler.h"
#include "tests/support/kit_stage.h"

namespace {

// One row of the table: the components for two objects, an act, and one thing to look at before
// and after. An empty string leaves the object without a component. A row whose two values are
// equal states that the act must change nothing there, as when a thing is dropped on a target with
// another id.
struct Case {
    std::string cup, pot;  // what they are
    const char* play;      // "tap Pot", "drag Cup Pot", "swipe Pot", "hide Pot", "wait"
    const char* look;      // at this, and see:
    const char *before, *after;
    // Either a little more than the row's own duration, 0.5 for 0.4, or a moment on the way: a
    // turn of 360 degrees in one second is seen at 180 after 1.5 seconds, since it goes on
    // turning.
    float seconds = 0;  // to wait after the play
};

// Each row gets a stage of its own, so their order does not matter. MissingReferencesAreSkipped
// also takes its kinds from here, reading each string up to the first ": ", so a string should
// hold a single component with its name in front.
const Case cases[] = {
    // plain
    {"Item::ItemDragBase: {idTarget: 1}", "Item::ItemDropBase: {id: 1}", "drag Cup Pot", "Cup.shown", "yes", "no"},
    {"Item::ItemDragBase: {idTarget: 1}", "Item::ItemDropBase: {id: 2}", "drag Cup Pot", "Cup.at", "-3.0 0.0",
     "-3.0 0.0"},
    {"", "Item::ItemTapBase: {hint: {DemoValue: a}}", "tap Pot", "hint", "open", "passed"},
    {"", "Item::ItemSwipeBase: {transformVisual: Hat, posChange: Cup, MinimumSwipeDistance: 1}", "swipe Pot", "Hat.at",
     "0.0 4.0", "-3.0 0.0", 0.1f},
    {"", "Item::ItemSwipeBase: {transformVisual: Hat, actionAfterSwipe: Hide, MinimumSwipeDistance: 1}", "swipe Pot",
     "Hat.shown", "yes", "no"},
    // with step lists
    {"Item::ItemDrag: {idTarget: 1, dropColliders: Pot, DragDoneActions: [ShowObject: Lamp]}",
     "Item::ItemDrop: {id: 1}", "drag Cup Pot", "Lamp.shown", "no", "yes"},
    {"Item::ItemDrag: {idTarget: 1, ResetDragActions: [ShowObject: Lamp]}", "Item::ItemDrop: {id: 2}", "drag Cup Pot",
     "Lamp.shown", "no", "yes"},
    {"Item::ItemDrag: {idTarget: 1}", "Item::ItemDrop: {id: 1, DropInActions: [ShowObject: Lamp]}", "drag Cup Pot",
     "Lamp.shown", "no", "yes"},
    {"Item::ItemDragBase: {idTarget: 1}", "Item::ItemDrop_87: {id: 1, DropInActions: [ShowObject: Lamp]}",
     "drag Cup Pot", "Lamp.shown", "no", "yes"},
    {"", "Item::ItemTap: {TapOnActions: [ShowObject: Lamp]}", "tap Pot", "Lamp.shown", "no", "yes"},
    {"", "Item::ItemSwipe: {MinimumSwipeDistance: 1, SwipeSuccessActions: [ShowObject: Lamp]}", "swipe Pot",
     "Lamp.shown", "no", "yes"},
    // of two families
    {"Item::ItemDrag: {idTarget: 1, DragDoneActions: [ShowObject: Lamp]}", "Item::ItemDropBase: {id: 1}",
     "drag Cup Pot", "Lamp.shown", "no", "yes"},
    {"Item::ItemDragBase: {idTarget: 1}", "Item::ItemDrop: {id: 1, DropInActions: [ShowObject: Lamp]}", "drag Cup Pot",
     "Lamp.shown", "no", "yes"},
    {"Item::ItemDragBase: {idTarget: 2}", "Item::ItemDrop: {id: 1, DropInActions: [ShowObject: Lamp]}", "drag Cup Pot",
     "Lamp.shown", "no", "no"},
    // counted
    {"DragDrop::ItemDrag_DragDrop: {idTarget: 1, isProcess: true, objOn: Lamp}", "Item::ItemDropBase: {id: 1}",
     "drag Cup Pot", "Lamp.shown", "no", "yes"},
    {"DragDrop::ItemDrag_DragDrop: {idTarget: 1, isProcess: true}", "Item::ItemDropBase: {id: 1}", "drag Cup Pot",
     "steps", "0", "1"},
    {"DragDrop::ItemDragSwapContent: {spriteContents: [hat, pot]}", "", "press Cup", "Cup.art", "hat", "pot"},
    {"DragDrop::ItemDragOffObj: {objHide: Hat}", "", "press Cup", "Hat.shown", "yes", "no"},
    {"DragDrop::ItemSwap: {idTarget: 1, swapObj: Lamp}", "Item::ItemDropBase: {id: 1}", "drag Cup Pot", "Lamp.shown",
     "no", "yes"},
    {"Item::ItemDragBase: {idTarget: 1}", "DragDrop::ItemDrop_DragDrop: {id: 1, objONs: Lamp, success: true}",
     "drag Cup Pot", "steps", "0", "1"},
    {"Item::ItemDragBase: {idTarget: 2}", "DragDrop::ItemDrop_DragDrop: {id: 1, objONs: Lamp, success: true}",
     "drag Cup Pot", "steps", "0", "0"},
    {"Item::ItemDragBase: {idTarget: 1}",
     "DragDrop::ItemDropAnim: {id: 1, animHander: Girl, nameAnim: run, nameSlotOff: coat}", "drag Cup Pot",
     "Girl.plays", "wait", "run"},
    {"Item::ItemDragBase: {idTarget: 1}", "DragDrop::ItemDropFade: {id: 1, contentFade: Hat, contentNew: Lamp}",
     "drag Cup Pot", "Hat.shown", "yes", "no", 1.1f},
    {"Item::ItemDragBase: {idTarget: 1}", "DragDrop::ItemDropHide_On: {id: 1, objBefore: Hat, objAfter: Lamp}",
     "drag Cup Pot", "Lamp.shown", "no", "yes"},
    {"Item::ItemDragBase: {idTarget: 1}", "DragDrop::ItemDropTrash: {id: 1, garbages: [Lamp]}", "drag Cup Pot",
     "Lamp.shown", "no", "yes"},
    {"", "DragDrop::ItemTap_DragDrop: {isItemProcess: true, timeDelaySucess: 0.4}", "tap Pot", "steps", "0", "1", 0.5f},
    {"", "DragDrop::ItemTapActiveObj: {objStart: Hat, objOn: Lamp}", "tap Pot", "Lamp.shown", "no", "yes"},
    {"", "DragDrop::ItemTapActiveObj: {objStart: Pot, objOn: Lamp, hideObj: true, timeDelayHide: 0.4}", "tap Pot",
     "Pot.shown", "yes", "yes", 0.5f},
    {"", "DragDrop::ItemTapShowObj: {screenObj: Lamp, boxCollider2Ds: [Cup]}", "tap Pot", "Cup.touchable", "yes", "no"},
    {"", "DragDrop::ItemTapAnim: {animHander: Girl, nameAnim: run}", "tap Pot", "Girl.plays", "wait", "run"},
    {"", "DragDrop::ItemTapNoti: {finalMessage: {DemoValue: not yet}}", "tap Pot", "screen", "", "toast not yet"},
    {"", "DragDrop::ItemAnimEnable: {animHander: Girl, nameAnim: run}", "show Pot", "Girl.plays", "run", "run"},
    {"", "DragDrop::ItemAnimOnEnable: {anim: Girl}", "show Pot", "Girl.plays", "Drop", "Drop"},
    {"", "DragDrop::PlayOneSound: {audioMulti: pop}", "show Pot", "sounds", "pop", "pop pop"},
    {"", "DragDrop::DelayHideObj: {timeDelayHide: 0.4, objOn: Lamp}", "wait", "Pot.shown", "yes", "no", 0.5f},
    {"", "DragDrop::ItemHideObj: {timeDelayHide: 0.4, objHide: Hat}", "wait", "Hat.shown", "yes", "no", 0.5f},
    {"", "DragDrop::DelayShow: {timeDelayHide: 0.4, objOn: Hat}", "wait", "Hat.shown", "no", "yes", 0.5f},
    // normal
    {"ItemDragNormal: {itemDrop: Pot, isKey: true, hint: {DemoValue: a}}", "ItemDropAreaNormal", "drag Cup Pot",
     "Cup.shown", "yes", "no"},
    {"ItemDragNormal: {itemDrop: Pot}", "ItemDropAreaNormal", "drag Cup Hat", "Cup.at", "-3.0 0.0", "-3.0 0.0"},
    {"ItemDragNormal", "", "call Cup.SetSortingLayer: 9", "Cup.order", "0", "9"},
    {"ItemDragNormal: {isSetTargetItemDrop: false}", "ItemDropAreaChangeObject: {objBefore: Hat, objAfter: Lamp}",
     "drag Cup Pot", "Lamp.shown", "no", "yes"},
    {"ItemDragNormal", "ItemDropAreaChangeObject: {objBefore: Hat, objAfter: Lamp}", "drag Cup Pot", "Lamp.shown", "no",
     "no"},
    {"", "ItemTapNormal: {actionAfterTap: Hide, visualTick: Lamp}", "tap Pot", "Lamp.shown", "no", "yes", 1.1f},
    {"",
     "ItemTapNormal: {actionAfterTap: ActiveOtherObj, objActive: Lamp, isHideThisObjAfterTap: true, itemVisual: Hat}",
     "tap Pot", "Hat.shown", "yes", "no"},
    {"", "ItemTapNormal: {actionAfterTap: ChangePos, itemVisual: Hat, posChange: [1, 1]}", "tap Pot", "Hat.at",
     "0.0 4.0", "1.0 1.0"},
    {"", "ItemTapChangeObject: {objBefore: Hat, objAfter: Lamp}", "tap Pot", "Lamp.shown", "no", "yes"},
    {"", "ItemSwipeNormal: {transformVisual: Hat, actionAfterSwipe: Hide, MinimumSwipeDistance: 1}", "swipe Pot",
     "Hat.shown", "yes", "no"},
    {"", "ItemFlyToProgressBar: {movementDuration: 0.2}", "wait", "Pot.at", "3.0 0.0", "0.0 0.0", 0.5f},
    {"", "ItemFlyToProgressBar: {movementDuration: 0}", "hide Pot", "Pot.scale", "1.0 1.0", "1.0 1.0", 0.1f},
    {"", "Level3_HandleVoice: {voices: [pop]}", "call Pot.PlayVoiceWithSubDes: 1", "screen", "", "toast sub_des_003_1"},
    // motions
    {"", "Item::ItemJump: {posEnd: Hat, dur: 0.4}", "call Pot.Jump", "Pot.at", "3.0 0.0", "0.0 4.0", 0.5f},
    {"", "Item::ItemMovePath: {paths: [Cup, Hat], duration: 0.4, isDoEnable: true}", "wait", "Pot.at", "3.0 0.0",
     "0.0 4.0", 0.5f},
    {"", "Item::ItemMovePath: {paths: [Cup, Hat], duration: 0.4}", "call Pot.Do, Pot.Undo", "Pot.at", "3.0 0.0",
     "3.0 0.0", 0.5f},
    {"", "Item::ItemRotate: {valueTurn: 90, dur: 0.4, doEnable: true}", "wait", "Pot.angle", "0", "90", 0.5f},
    {"", "Item::ItemTurn: {valueTurn: 360, dur: 1, doEnable: true}", "wait", "Pot.angle", "0", "180", 1.5f},
    {"", "Item::ItemTurn: {valueTurn: 360, dur: 1, doEnable: true}", "hide Pot", "Pot.angle", "0", "0", 0.5f},
    {"", "Item::ItemScale: {value: 2, dur: 0.4}", "wait", "Pot.scale", "1.0 1.0", "2.0 2.0", 0.5f},
    {"", "Item::ItemScaleV3: {valueEnd: [3, 1], dur: 0.4}", "wait", "Pot.scale", "1.0 1.0", "3.0 1.0", 0.5f},
    {"", "Item::DGFade: {valueStart: 0, dur: 0.4}", "wait", "Pot.color", "1.0 0.0", "1.0 1.0", 0.5f},
};

// Steps as they are written in a list of actions. The text goes between the brackets of the cup's
// TapOnActions, so a row may hold several steps, as the one with Delay does: the hat must vanish
// only after 0.4 seconds.
const struct {
    const char* step;
    const char* look;
    const char *before, *after;
    float seconds = 0;
} steps[] = {
    {"ShowObject: Lamp", "Lamp.shown", "no", "yes"},
    {"HideObject: Hat", "Hat.shown", "yes", "no"},
    {"EnableCollider: Lamp", "Lamp.touchable", "no", "yes"},
    {"DisableCollider: Cup", "Cup.touchable", "yes", "no"},
    {"PlayNormalSound: pop", "sounds", "", "pop"},
    {"PlayMultilangSound: pop", "sounds", "", "pop"},
    {"ShowTextMultilang: [hm, 2]", "screen", "", "toast hm"},
    {"Delay: 0.4, HideObject: Hat", "Hat.shown", "yes", "no", 0.5f},
    {"ChangeAlphaSprite: [Hat, 0, 0.4]", "Hat.color", "1.0 1.0", "1.0 0.0", 0.5f},
    {"FillSprite: [Hat, 1]", "Hat.revealed", "1.0", "0.8", 0.5f},
    {"FindItem: Hat", "screen", "", "found"},
    {"ChangeSpineAnimation: [Girl, run]", "Girl.plays", "wait", "run"},
    {"ChangeSpineSlotStatus: [Girl, coat, false]", "coat", "1", "0"},
    {"ChangeSpineAttachment: [Girl, coat, cup]", "Girl.coat", "", "cup"},
    {"ChangeSpineSkin: [Girl, winter]", "Girl.skin", "", "winter"},
    {"PlayAnimator: [Hat, fly]", "Hat.state", "still", "fly"},
    {"Girl.SetAnim: [run, 0, true]", "Girl.plays", "wait", "run"},
    {"AddPoint", "steps", "0", "1"},
};

// A round consists of Load, an act, a look and CleanUp. Objects are found by name, so a round has
// to be cleaned up before the next stage is loaded in the same test.
class ItemsTest : public KitStage {
  protected:
    // Puts the two texts into the component lists of Pot and Cup and starts the level. Hat, Lamp
    // and Girl are there for the components to refer to. The reference is good until the stage is
    // destroyed.
    DragDrop::LevelDragDrop& Load(const std::string& cup, const std::string& pot) {
        const std::string yaml = R"(
object: Stage
components: [DragDrop::LevelDragDrop: {levelLength: 9}]
children:
  - {object: Hat, at: [0, 4], picture: hat, components: [Animator: {clips: {still: {}, fly: {}}}]}
  - {object: Lamp, hidden: true, collider: {enabled: false}}
  - object: Girl
    at: [0, -4]
    character:
      animation: wait
      who: {bones: {body: {}}, slots: [{slot: coat, in: body, width: 1}], skins: {winter: {}}, animations: {wait: {}, run: {}, Drop: {}}}
    components: [AnimHander]
  - {object: Pot, at: [3, 0], picture: pot, collider: {size: 2}, components: [)" +
                                 pot + R"(]}
  - {object: Cup, at: [-3, 0], picture: cup, collider: {size: 1}, components: [)" +
                                 cup + "]}";
        auto& level = *Build(yaml).Get<DragDrop::LevelDragDrop>();
        // The level only announces its toasts. Connected to the screen, they can be read there as
        // "toast" and the key. This comes before Initialize so that a toast from the start is not
        // missed.
        level.ShowToast.Add(screen, [this](const std::string& key, float seconds) { screen->ShowToast(key, seconds); });
        level.Initialize();
        level.interactHandler->Activate();
        // Forgets what the screen was told during the start, so that the rows can expect it to be
        // empty before the act.
        screen->heard.clear();
        return level;
    }

    // Takes the first word as the act and up to two names after it. A word that is not listed,
    // such as "wait", does nothing, and the row's seconds do the rest.
    void Play(const std::string& play) {
        std::istringstream words(play);
        std::string verb, first, second;
        words >> verb >> first >> second;
        if (verb == "tap") Tap(first);
        if (verb == "press") Press(first);
        if (verb == "drag") Drag(first, second);
        // Two units up, twice the minimum distance that the rows ask for.
        if (verb == "swipe") Swipe(first, {0, 2});
        // Showing begins with hiding, because the object is already shown and would otherwise not
        // be enabled anew. That is why PlayOneSound is heard once before the act and twice after
        // it.
        if (verb == "hide" || verb == "show") Thing(first).Hide();
        if (verb == "show") Thing(first).Show();
        // Cuts off "call " and keeps the rest whole, since it may contain blanks, as "Pot.Do,
        // Pot.Undo" does.
        if (verb == "call") Call(play.substr(5));
    }
    // Reads the text as a list, so calls separated by commas run one after the other. Names are
    // looked up from the stage.
    static void Call(const std::string& calls) {
        Reader reader{&Thing("Stage"), ""};
        Calls bound;
        bound.Read(reader, Data::Parse("[" + calls + "]", "call"));
        bound();
    }

    // Answers the few words that need a component of this stage and leaves the others to Look.
    std::string See(const std::string& what) const {
        if (what == "steps") return Format("{0}", Thing("Stage").Get<StagedLevel>()->currentPoint);
        if (what == "hint") return Thing("Pot").Get<Item::ItemTapBase>()->hint.wasPassed ? "passed" : "open";
        // How opaque the slot is, as a whole number: 1 when it is shown and 0 when it is switched
        // off. "Girl.coat" asks for something else, the name of the attachment in that slot.
        if (what == "coat") return Format("{0:0}", Thing("Girl").Get<Skeleton>()->Body().SlotColor("coat").a);
        if (what == "Girl.coat") return std::string(Thing("Girl").Get<Skeleton>()->Body().Showing("coat"));
        return Look(what);
    }
    /// Everything that a finger or a level can do to an item.
    static void Bother(Component& item, Level& level) {
        // The casts are independent of each other, so an item that belongs to several families
        // gets the treatment of each.
        if (auto any = dynamic_cast<BaseInteractableObject*>(&item)) {
            any->Initialize(level);
            any->GetHint();
        }
        if (auto tapped = dynamic_cast<BaseTappableObject*>(&item)) tapped->TapOn();
        if (auto swiped = dynamic_cast<BaseSwipeableObject*>(&item)) swiped->SuccessSwipe();
        if (auto dragged = dynamic_cast<BaseDraggableObject*>(&item)) {
            // Goes through both ends of a drag, first given up and then finished, before the item
            // is dropped on a plain target. The second BeginDrag is needed because ResetDrag has
            // ended the first.
            dragged->BeginDrag();
            dragged->ResetDrag();
            dragged->BeginDrag();
            dragged->EndDrag();
            Thing("Pot").Add<Item::ItemDropBase>().DropIn(*dragged);
        }
        // A target has to cope with a dragged item from each of three families, all without
        // settings. They are added to the pot, so its list of components grows with each call.
        if (auto target = dynamic_cast<BaseDroppableObject*>(&item)) {
            target->DropIn(Thing("Pot").Add<Item::ItemDragBase>());
            target->DropIn(Thing("Pot").Add<Item::ItemDrag>());
            target->DropIn(Thing("Pot").Add<ItemDragNormal>());
        }
        if (auto moving = dynamic_cast<Item::ItemBase*>(&item)) {
            // Undone in the same frame, so the motion is taken back when it has barely begun.
            moving->Do();
            moving->Undo();
        }
    }
    // Lets go of the fingers and stops the sounds as well, since both outlive the stage and would
    // show up in the next round. The time at the end lets the destroyed objects go before their
    // names are used again.
    void CleanUp() {
        input.Clear();
        Thing("Stage").Destroy();
        AudioCtrl::Instance().StopAll();
        Pass(0.1f);
    }
};

TEST_F(ItemsTest, DoWhatTheyPromise) {
    for (auto& test : cases) {
        SCOPED_TRACE(test.cup + " / " + test.pot + " / " + test.play);
        Load(test.cup, test.pot);
        Pass(0);
        // Without this a row could pass although its act does nothing, because the stage was
        // already in the final state.
        EXPECT_EQ(See(test.look), test.before);
        Play(test.play);
        Pass(test.seconds);
        EXPECT_EQ(See(test.look), test.after);
        CleanUp();
    }
}

TEST_F(ItemsTest, WhatIsShownOfAThingCanBeDestroyedAlone) {
    Load("Item::ItemDragBase: {displayObject: Hat}", "");
    // Destroys the component and not its object. The hat that it displays has to go with it, while
    // the cup stays.
    Thing("Cup").Get<Item::ItemDragBase>()->Destroy();
    Pass(0.02f);
    EXPECT_FALSE(Thing("Stage").FindBelow("Hat"));
    EXPECT_EQ(Look("Cup.shown"), "yes");
}

TEST_F(ItemsTest, ACloseUpKnowsWhatWasOpenBelowIt) {
    Load("", "DragDrop::ItemTapShowObj: {boxCollider2Ds: [Cup, Lamp]}");
    auto& closeUp = *Thing("Pot").Get<DragDrop::ItemTapShowObj>();
    Tap("Pot");
    // The states are those from before the close-up opened: the cup could be touched, and the
    // lamp's collider is disabled in the stage.
    EXPECT_EQ(closeUp.GetStates(), (std::vector{true, false}));
    // Closing gives each collider its earlier state back instead of enabling them all, so the lamp
    // must remain untouchable.
    closeUp.SetCollider({});
    EXPECT_EQ(Look("Cup.touchable") + Look("Lamp.touchable"), "yesno");
}

TEST_F(ItemsTest, MissingReferencesAreSkipped) {
    // A set, so that a kind used in many rows is tried once. "Item::ItemDropBase: {id: 1}" becomes
    // "Item::ItemDropBase", as the colons within the name have no blank after them. A name without
    // settings has no ": " and is taken whole.
    std::set<std::string> kinds;
    for (auto& test : cases)
        for (auto& written : {test.cup, test.pot}) kinds.insert(written.substr(0, written.find(": ")));
    kinds.erase("");
    for (auto& kind : kinds) {
        SCOPED_TRACE(kind);
        // Without settings the item has no ids, objects or sounds to work with, and each call to
        // it still has to return.
        auto& level = Load("", kind);
        // Taken before Bother adds components of its own to the pot, after which the last one
        // would be another.
        Ref<Component> item = Thing("Pot").Components().back().get();
        // The second time the item has already been used, hidden and shown again, which can leave
        // it in a state that a new one is never in.
        for (int times = 0; times < 2; ++times) {
            Bother(*item, level);
            Pass(0.1f);
            Thing("Pot").Hide();
            Thing("Pot").Show();
        }
        CleanUp();
    }
    // Covers each registered kind of step, so a new one is tried here without being listed.
    for (auto& [name, kind] : Acting::ActKinds()) {
        SCOPED_TRACE(name);
        auto& alone = scene.Root().AddChild("Alone");
        Reader reader{&alone, ""};
        // Even without values, reading has to give a step that can be played, since the result is
        // used without a check.
        auto act = kind.read(reader, {});
        TakeErrors();  // what an author must give
        act->Play([] { return false; });
        Pass(0.1f);
        // The step goes before the object it was read for.
        act.reset();
        alone.Destroy();
        Pass(0.1f);
    }
}

TEST_F(ItemsTest, AListGoesOnWhenTheObjectOfAnActIsGone) {
    // Each of these acts works on the hat and is followed by a step that does not need it.
    for (std::string act : {"Move: [Hat, [1, 1]]", "Fly: [Hat, [1, 1]]", "Hop: [Hat, [1, 1]]", "Turn: [Hat, 90]",
                            "Scale: [Hat, 2]", "Fade: [Hat, 0]", "Tint: [Hat, \"#FF0000\"]", "Attach: [Hat, Girl]"}) {
        SCOPED_TRACE(act);
        Load("Item::ItemTap: {TapOnActions: [" + act + ", ShowObject: Lamp]}", "");
        Tap("Cup");
        // The hat disappears right after the tap that started the list. An act that waited for it
        // to arrive would hold up the lamp for good.
        Thing("Hat").Destroy();
        Pass(2);
        EXPECT_EQ(Look("Lamp.shown"), "yes");
        CleanUp();
    }
}

TEST_F(ItemsTest, StepsDoWhatTheyPromise) {
    for (auto& test : steps) {
        SCOPED_TRACE(test.step);
        // The cup carries the list and starts it when tapped, so a step is tested on the same path
        // as in a level. DisableCollider may even switch off the cup that was tapped.
        Load("Item::ItemTap: {TapOnActions: [" + std::string(test.step) + "]}", "");
        EXPECT_EQ(See(test.look), test.before);
        Tap("Cup");
        Pass(test.seconds);
        EXPECT_EQ(See(test.look), test.after);
        CleanUp();
    }
}

}  // namespace
