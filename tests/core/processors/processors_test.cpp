// Every kind of processor: what it does, what undoing it leaves, and that nothing breaks when what it needs is missing.
#include "core/processors/control_processors.h"
#include "core/processors/puzzle_level.h"
#include "engine/graphics/particles.h"
#include "tests/support/kit_stage.h"

using namespace Processable;

namespace {

// Plays processors on one small stage written in YAML and compares what they leave behind as short
// strings. Play appends the processor under test to the stage text, builds the whole and returns
// the processor; See turns one piece of state into text. DoAndUndo walks the table of cases,
// looking before Do, after Do and after Undo, and clears up after each row. The other tests call
// operations by name with a value, and run processors that were given no references at all. The
// stage text has to end inside its list of children, because Play adds one more child to it.
const char* const stage = R"(
object: Stage
components:
  - PuzzleLevel
  - LevelFinalMessageHandle: {finalMessages: [{Id: 1, DemoValue: soaked}, {Id: 2, DemoValue: dry}]}
  - PuzzleLevelVoiceHandle: {voices: [{VoiceId: Hello, clip: pop}]}
children:
  - object: Cup
    at: [1, 0]
    picture: cup
    collider: {}
    components: [SoundSource]
  - object: Pot
    at: [3, 1]
    angle: 90
    scale: [2, 2]
    picture: {art: pot, order: 7}
  - {object: Shelf, at: [0, 5], components: [SaveCollectPointProcessor]}
  - {object: Window, mask: cup}
  - object: Girl
    character:
      animation: wait
      who:
        bones: {body: {}}
        slots: [{slot: coat, in: body, width: 1}]
        skins: {summer: {}, winter: {}}
        animations: {wait: {time: 1, body: 10}, run: {time: 1, body: 50}}
    components: [BoneFollower]
  - object: Mill
    components:
      - Animator: {fade: 0, clips: {still: {}, turn: {}}, states: {still: {}, turn: {while: Wind}}}
      - ClipPlayer: {clips: {lift: {time: 1, 0: {at: [0, 4]}}, sink: {time: 1, 0: {at: [0, -4]}}}}
  - {object: Lamp, hidden: true}
  - {object: Snow, particles: {art: cup, rate: 20, life: 0.1}}
)";

// A row is plain text, so a new processor usually needs only a new row, and a new branch in See
// when its effect cannot be read yet.
struct Case {
    const char* processor;
    // Either a word that See answers itself, such as Mill.pace, or one that it hands on to Look.
    const char* look;  // at this, and see:
    // The undone text is what Undo really leaves, which need not equal before.
    // ResetPositionProcessor leaves Cup at 0.0 0.0 although it began at 1.0 0.0, and
    // EnableBehaviourProcessor leaves it untouchable although it could be touched at first.
    const char *before, *done, *undone;
    // A wait shorter than the duration catches a motion half way. With moveLocalX 2, duration 1
    // and a wait of 0.5, Cup is seen at 2.0 on its way from 1.0 to 3.0; Undo then heads back from
    // 2.0 and is seen at 1.5.
    float seconds = 0;  // to wait after each
};

// Several rows play one processor with different fields to show both sides of a condition.
// CheckCollectPointsProcessor acts when it has no points to wait for, but not while Shelf is
// uncollected, and isReverseCondition turns the first answer round.
// CheckAnyGameObjectsIsActivatedProcessor acts because Pot is shown though Lamp is hidden, and
// does nothing for an empty list. DoActivatedProcessorsProcessor stops after the first of its two,
// leaving Pot shown, unless doMany is set. Where before and done are equal, the row proves that
// nothing happened or that it had happened already.
const Case cases[] = {
    // things
    {"ShowGameObjectProcessor: Lamp", "Lamp.shown", "no", "yes", "no"},
    {"HideGameObjectProcessor: Cup", "Cup.shown", "yes", "no", "yes"},
    {"EnableBehaviourProcessor: Cup.Collider", "Cup.touchable", "yes", "yes", "no"},
    {"DisableBehaviourProcessor: Cup.Collider", "Cup.touchable", "yes", "no", "yes"},
    {"EnableBehavioursProcessor: [Cup.Collider, Cup.Picture]", "Cup.touchable", "yes", "yes", "no"},
    {"DisableBehavioursProcessor: [Cup.Collider, Cup.Picture]", "Cup.touchable", "yes", "no", "yes"},
    {"DestroyBehaviourProcessor: Cup.Picture", "Cup.parts", "3", "2", "2"},
    {"StopVFXProcessor: Snow", "Snow", "falls", "stopped", "falls", 0.2f},
    {"EnableColliderProcessor: {targetCollider: Cup}", "Cup.touchable", "no", "yes", "no"},
    {"DisableColliderProcessor: Cup", "Cup.touchable", "yes", "no", "yes"},
    {"DisableCollidersProcessor: Cup", "Cup.touchable", "yes", "no", "yes"},
    {"SetParentProcessor: {target: Cup, newParent: Pot}", "Cup.parent", "Stage", "Pot", "Stage"},
    // places
    {"CopyPositionProcessor: {target: Cup, source: Pot}", "Cup.at", "1.0 0.0", "3.0 1.0", "1.0 0.0"},
    {"CopyRotationProcessor: {target: Cup, source: Pot}", "Cup.angle", "0", "90", "0"},
    {"CopyLocalScaleProcessor: {target: Cup, source: Pot}", "Cup.scale", "1.0 1.0", "2.0 2.0", "1.0 1.0"},
    {"ResetPositionProcessor: Cup", "Cup.at", "1.0 0.0", "0.0 0.0", "0.0 0.0"},
    {"MoveObjectProcessor: {target: Cup, moveLocalX: 2, moveLocalY: 1}", "Cup.at", "1.0 0.0", "3.0 1.0", "1.0 0.0"},
    {"MoveObjectProcessor: {target: Cup, moveLocalX: 2, duration: 1}", "Cup.at", "1.0 0.0", "2.0 0.0", "1.5 0.0", 0.5},
    {"MoveObjectToPointProcessor: {target: Cup, point: Pot, duration: 0.4}", "Cup.at", "1.0 0.0", "3.0 1.0", "1.0 0.0",
     0.5},
    {"JumpProcessor: {target: Cup, targetPoint: Pot, duration: 0.4}", "Cup.at", "1.0 0.0", "3.0 1.0", "3.0 1.0", 0.5},
    {"ScaleObjectProcessor: {target: Cup, targetScale: 3}", "Cup.scale", "1.0 1.0", "3.0 3.0", "1.0 1.0"},
    {"ScaleObjectProcessor: {target: Cup, targetScale: 3, timeToScale: 1, esaing: Linear}", "Cup.scale", "1.0 1.0",
     "2.0 2.0", "1.0 1.0", 0.5},
    {"ShakeRotationProcessor: {target: Cup, strength: 20, duration: 0.4}", "Cup.angle", "0", "0", "0", 0.5},
    {"RotateObjectAroundProcessor: {target: Cup, angle: 200, timer: 1}", "Cup.angle", "0", "100", "0", 0.5},
    {"SetRotateAxisAngleProcessor: {target: Pot, angleValue: 45}", "Pot.angle", "90", "45", "0"},
    {"LookAtPointProcessor: {target: Pot, point: Cup}", "Pot.turned", "0 0", "180 0", "180 0"},
    {"SetAxisPositionProcessor: {target: Cup, axis: Y, localValue: 4}", "Cup.at", "1.0 0.0", "1.0 4.0", "1.0 0.0"},
    // looks
    {"SetSpriteProcessor: {spriteRenderer: Cup, sprite: hat}", "Cup.art", "cup", "hat", "cup"},
    {"CopySpriteProcessor: {target: Cup, source: Pot}", "Cup.art", "cup", "pot", "cup"},
    {"ChangeSpriteAlphaProcessor: {spriteRenderer: Cup, duration: 0.4}", "Cup.color", "1.0 1.0", "1.0 0.0", "1.0 1.0",
     0.5},
    {"ChangeSpriteColorProcessor: {spriteRenderer: Cup, startColor: [0.5, 0, 0], endColor: black}", "Cup.color",
     "0.5 1.0", "0.0 1.0", "0.5 1.0"},
    {"SetSpriteRendererColorProcessor: {spriteRenderer: Cup, targetColor: black, duration: 0.4}", "Cup.color",
     "1.0 1.0", "0.0 1.0", "1.0 1.0", 0.5},
    {"FillSpriteRendererAlphaProgressProcessor: {spriteRenderer: Cup, targetColor: black}", "Cup.color", "1.0 1.0",
     "0.0 1.0", "1.0 1.0"},
    {"FillSpriteProcessor: {spriteRenderer: Cup, fillTime: 1}", "Cup.revealed", "0.0", "0.5", "1.0", 0.5},
    {"FillSpriteProcessor: {spriteRenderer: Cup, fillTime: 1, fillType: Clear}", "Cup.revealed", "1.0", "0.5", "0.0",
     0.5},
    {"ChangeSpriteInteractionProcessor: {targetSpriteRenderer: Cup, maskInteraction: VisibleInsideMask}", "Cup.mask",
     "0", "1", "0"},
    {"ChangeSpriteMaskSpriteProcessor: {targetSpriteMask: Window, spriteBackground: hat}", "Window.art", "cup", "hat",
     "cup"},
    {"SetRendererSortingOrderProcessor: {target: Pot, orderInLayer: 20}", "Pot.order", "7", "20", "7"},
    {"SetSpriteRendererSortingLayerProcessor: {target: Pot, orderInLayer: 20}", "Pot.order", "7", "20", "7"},
    {"SetFocusRendererObjectProcessor: {renderer: Pot}", "Pot.order", "7", "100", "7"},
    {"SetFocusSpriteRendererObjectProcessor: Pot", "Pot.order", "7", "100", "7"},
    // characters and machines
    {"ChangeSpineAnimationProcessor: {skeletonAnimation: Girl, targetAnimationName: run}", "Girl.plays", "wait", "run",
     "wait"},
    {"ChangeSpineAnimationLoopProcessor: {skeletonAnimation: Girl, loopValue: false}", "Girl.loops", "yes", "no",
     "yes"},
    {"ChangeSpineAnimationSkinProcessor: {skeletonAnimation: Girl, targetSkin: winter}", "Girl.skin", "", "winter", ""},
    {"ChangeSpineSkeletonRandomSkinProcessor: {skeletonAnimation: Girl, skeletonSkins: [winter]}", "Girl.skin", "",
     "winter", ""},
    {"SetSpineSkeletonRandomAnimation: {skeletonAnimation: Girl, animations: [run]}", "Girl.plays", "wait", "run",
     "run"},
    {"ChangeSkeletonAnimationTimescale: {skeletonAnimation: Girl, timeScale: 2}", "Girl.speed", "1.0", "2.0", "1.0"},
    {"ChangeSkeletonColorProcessor: {skeletonAnimation: Girl, fillColorValue: black, duration: 0}", "Girl.color",
     "1.0 1.0", "0.0 1.0", "0.0 1.0"},
    {"SwitchSkeletonUtilityOverrideProcessor: {skeletonUtility: Girl, mode: Override}", "Girl.bone", "0", "1", "0"},
    {"PlayAnimationProcessor: {animator: Mill, animationName: turn}", "Mill.state", "still", "turn", "turn"},
    {"SetAnimatorBoolParameterProcessor: {animator: Mill, parameterName: Wind}", "Mill.state", "still", "turn", "still",
     0.1f},
    {"ChangeAnimatorSpeedProcessor: {animator: Mill, eachTimeValue: 0.5}", "Mill.pace", "1.0", "1.5", "1.5"},
    {"PlayLegacyAnimationProcessor: Mill", "Mill.at", "0.0 0.0", "0.0 4.0", "0.0 4.0", 0.1f},
    {"PlayLegacyAnimationProcessor: {animation: Mill, animationName: sink}", "Mill.at", "0.0 0.0", "0.0 -4.0",
     "0.0 -4.0", 0.1f},
    // sounds
    {"PlaySound: {clip: pop, timeDelay: 0.2}", "sounds", "", "pop", "pop", 0.3f},
    {"PlaySoundProcessor: pop", "sounds", "", "pop", "pop"},
    {"PlayRandomSoundProcessor: {audioClips: [pop], loop: true}", "sounds", "", "pop", "pop", 2},
    {"PlaySharedSoundProcessor: splash", "sounds", "", "splash", "splash"},
    {"PlayASpecialSoundProcessor: {sound: [pop, splash], delay: [0, 0.2]}", "sounds", "", "pop splash", "pop splash",
     0.3f},
    {"RootProcessor: [PlaySoundProcessor: {audioClip: pop, loop: true}, StopSoundProcessor: pop]", "sounds", "", "",
     ""},
    {"PlaySoundWithSubTitleProcessor: {audioSource: Cup, audioClip: pop, subtitleKey: hm}", "screen", "", "toast hm",
     ""},
    // the level and its screen
    {"PlayVoiceProcessor: Hello", "sounds", "", "pop", "pop"},
    {"SetFinalMessageProcessor: 2", "message", "", "dry", "dry"},
    {"TryToOverrideFinalMessageProcessor: 1", "message", "", "soaked", "soaked"},
    {"AssignHintProcessor: {HintInfo: {DemoValue: push}}", "hint", "open", "passed", "open"},
    {"ShowToastProcessor: careful", "screen", "", "toast careful", ""},
    {"HideToastProcessor", "screen", "", "no toast", ""},
    {"HideHintButtonProcessor", "screen", "", "no hint button", "hint button"},
    {"SetProgressTextUIProcessor", "screen", "", "text 1, bar 0", ""},
    {"SetProgressTextValueProcessor: 7", "screen", "", "text 7 km/h", ""},
    {"SetDraggableAndDroppableUIProcessor: [HideToastProcessor]", "screen", "", "dragging, no toast", "no dragging"},
    {"FillSpriteToUIGameplay: {sprite: cup, targetTransform: Cup, id: 3}", "screen", "", "collected 3", ""},
    {"FillSpriteToUIGameplay: {sprite: cup, targetTransform: Cup, fillIcon: true}", "screen", "", "found", ""},
    {"ShowTutorialProcessor: {key: a, first: Cup, second: Pot}", "screen", "", "hand Cup Pot", ""},
    {"ShowTapTutorialProcessor: {key: b, target: Cup}", "screen", "", "hand Cup", ""},
    {"ShowTapTutorialProcessor: {key: b, target: Cup, isActiveTut: false}", "screen", "", "", ""},
    {"HideTutorialProcessor", "screen", "", "no hand", ""},
    {"CheckCompleteTut", "lesson", "open", "known", "known"},
    // trees
    {"RootProcessor: [HideGameObjectProcessor: Cup, HideGameObjectProcessor: Pot]", "Pot.shown", "yes", "no", "yes"},
    {"WinProcessor: [HideGameObjectProcessor: Cup]", "Cup.shown", "yes", "no", "yes"},
    {"LoseProcessor: [HideGameObjectProcessor: Cup]", "Cup.shown", "yes", "no", "yes"},
    {"ResultProcessor: {doProcessors: [HideGameObjectProcessor: Cup]}", "Cup.shown", "yes", "no", "yes"},
    {"SuccessProcessor: {doProcessors: [HideGameObjectProcessor: Cup]}", "Cup.shown", "yes", "no", "yes"},
    {"FailProcessor: {doProcessors: [HideGameObjectProcessor: Cup]}", "Cup.shown", "yes", "no", "yes"},
    {"LoopSuccessProcessor: {doProcessors: [HideGameObjectProcessor: Cup]}", "Cup.shown", "yes", "no", "yes"},
    {"CheckCompleteAllLoseProcessor: {doProcessors: [HideGameObjectProcessor: Cup]}", "Cup.shown", "yes", "no", "yes"},
    {"SwitchingProcessor: {falseStateProcessor: [HideGameObjectProcessor: Cup]}", "Cup.shown", "yes", "no", "no"},
    {"CheckSavePointConditionProcessor: {doProcessors: [HideGameObjectProcessor: Cup]}", "Cup.shown", "yes", "no",
     "no"},
    {"CheckSaveCheckpointAndGameObjectConditionProcessor: "
     "{targetGameObject: Pot, doProcessors: [HideGameObjectProcessor: Cup]}",
     "Cup.shown", "yes", "no", "no"},
    {"CheckCollectPointsProcessor: [HideGameObjectProcessor: Cup]", "Cup.shown", "yes", "no", "yes"},
    {"CheckCollectPointsProcessor: {collectPoints: Shelf, doProcessors: [HideGameObjectProcessor: Cup]}", "Cup.shown",
     "yes", "yes", "yes"},
    {"CheckCollectPointsProcessor: {doProcessors: [HideGameObjectProcessor: Cup], isReverseCondition: true}",
     "Cup.shown", "yes", "yes", "yes"},
    {"CheckAnyGameObjectsIsActivatedProcessor: {gameObjects: [Lamp, Pot], processors: [HideGameObjectProcessor: Cup]}",
     "Cup.shown", "yes", "no", "yes"},
    {"CheckAnyGameObjectsIsActivatedProcessor: {processors: [HideGameObjectProcessor: Cup]}", "Cup.shown", "yes", "yes",
     "yes"},
    {"DoActivatedProcessorsProcessor: [HideGameObjectProcessor: Cup, HideGameObjectProcessor: Pot]", "Pot.shown", "yes",
     "yes", "yes"},
    {"DoActivatedProcessorsProcessor: "
     "{otherProcessors: [HideGameObjectProcessor: Cup, HideGameObjectProcessor: Pot], doMany: true}",
     "Pot.shown", "yes", "no", "no"},
    {"DelayProcessor: {delay: 0.4, processors: [HideGameObjectProcessor: Cup]}", "Cup.shown", "yes", "no", "yes", 0.5},
    {"DelayProcessor: {delay: 0.8, enableDelayUndo: true, processors: [HideGameObjectProcessor: Cup]}", "Cup.shown",
     "yes", "yes", "yes", 0.5},
    {"DelayProcessor: {delay: 0.4, enableDelayUndo: true, processors: [HideGameObjectProcessor: Cup]}", "Cup.shown",
     "yes", "no", "yes", 0.5},
    {"DelayActionProcessors: {durtion: 0.4, processors: [HideGameObjectProcessor: Cup]}", "Cup.shown", "yes", "no",
     "no", 0.5},
    {"LoopProcessor: {time: 9, doProcessors: [HideGameObjectProcessor: Cup]}", "Cup.shown", "yes", "no", "yes"},
    {"DoOnAwakeProcessor: [HideGameObjectProcessor: Cup]", "Cup.shown", "no", "no", "yes"},
    {"StepsProcessor: [HideObject: Cup]", "Cup.shown", "yes", "no", "no"},
    {"DoBoundActionProcessor: Cup.Hide", "Cup.shown", "yes", "no", "no"},
    {"SaveCheckpointProcessor", "result", "0/1 0", "1/1 1", "0/1 1"},
    {"NotifyLoseLevelProcessor", "result", "0/0 0", "0/0 2", "0/0 2"},
    {"SaveCollectPointProcessor", "collected", "no", "yes", "no"},
    {"SetSpriteInBucketProcessor: {spriteRenderers: [Cup], sprites: [pot, hat]}", "Cup.art", "cup", "cup", "cup"},
};

// Play has to come before See, which looks its things up by name in the stage that Play has built.
class ProcessorsTest : public KitStage {
  protected:
    // The text is pasted into a list inside braces, so it must be YAML that can stand on one line,
    // like the rows of the table. The processor is returned before it has been done, so a test can
    // still look at the untouched stage.
    Processor& Play(const std::string& processor) {
        // The stage text ends with a line break after its last child, and the added line is
        // indented by two spaces like the other children. Tree therefore becomes one more child of
        // Stage, with the processor as the only entry of its RootProcessor.
        auto& level =
            *Build(stage + ("  - {object: Tree, components: [RootProcessor: [" + processor + "]]}")).Get<Level>();
        level.Initialize();
        // The level only announces a toast; this handler passes it on to the test's screen, where
        // rows such as ShowToastProcessor look for it.
        level.ShowToast.Add(screen, [this](const std::string& key, float seconds) { screen->ShowToast(key, seconds); });
        // Whatever the screen heard during building and Initialize is dropped, so that rows
        // looking at the screen can expect an empty text before Do.
        screen->heard.clear();
        // The reference is good only while Stage lives, so callers finish with it before they
        // destroy the stage.
        return *Thing("Tree").Get<RootProcessor>()->doProcessors.at(0);
    }

    // The branches name things of the stage text outright, so renaming Cup, Pot, Girl, Mill, Snow
    // or Tree there means changing them here and in the rows too. A word that matches no branch
    // goes on to Look.
    std::string See(const std::string& what) const {
        // This is fetched before the word is compared, so even a look at Cup needs a living Stage
        // with a PuzzleLevel on it.
        auto& level = *Thing("Stage").Get<PuzzleLevel>();
        // Picture, collider and SoundSource are the 3 parts expected at first. Destroying the
        // picture leaves 2, and Undo does not bring it back.
        if (what == "Cup.parts") return Format("{0}", Thing("Cup").Components().size());
        // LookAtPointProcessor is expected to take the x angle from 0 to 180, a turn out of the
        // plane, so x and y are read here.
        if (what == "Pot.turned")
            return Format("{0:0} {1:0}", Thing("Pot").LocalAngles().x, Thing("Pot").LocalAngles().y);
        if (what == "Girl.bone") return Format("{0}", int(Thing("Girl").Get<BoneFollower>()->mode));
        // One decimal is enough to tell the steps apart: an eachTimeValue of 0.5 takes the speed
        // from 1.0 to 1.5, and Undo leaves it there.
        if (what == "Mill.pace") return Format("{0:0.0}", Thing("Mill").Get<Animator>()->speed);
        if (what == "Snow") return Thing("Snow").Get<Particles>()->IsPlaying() ? "falls" : "stopped";
        // The stage text holds both messages, so Id 2 has to give dry and Id 1 soaked; with none
        // chosen the row expects an empty text.
        if (what == "message") return level.GetFinalMessage().DemoValue;
        // The stage text brings no hints of its own, so the first one belongs to the processor
        // under test. It must be in the list before Do, because the row reads it as open first.
        if (what == "hint") return level.GetHints().at(0)->IsPassed ? "passed" : "open";
        // Any number but zero under this key counts as known. It is kept in the settings and not
        // in the stage, so it stays after Undo and would outlive the row if the settings were not
        // cleared.
        if (what == "lesson") return settings.GetInt("showed_tutorial_lv2_drag_money") ? "known" : "open";
        // The search starts at Tree because Shelf carries a SaveCollectPointProcessor too, and
        // that one must not answer for the one being played.
        if (what == "collected") return Thing("Tree").GetBelow<SaveCollectPointProcessor>()->IsCollected ? "yes" : "no";
        // Reads as passed items, total items and the level's result as a number. One
        // SaveCheckpointProcessor goes from 0/1 0 to 1/1 1; Undo takes the item back but not the
        // result, giving 0/1 1. NotifyLoseLevelProcessor adds no item, so its row stays at 0/0
        // while the result becomes 2.
        if (what == "result") {
            auto& result = *level.Get<PuzzleLevelResultHandle>();
            return Format("{0}/{1} {2}", result.GetPassedItems(), result.GetTotalItems(), int(level.Result()));
        }
        return Look(what);
    }
};

TEST_F(ProcessorsTest, DoAndUndo) {
    std::set<std::string> seen;
    for (auto& test : cases) {
        SCOPED_TRACE(test.processor);
        auto& processor = Play(test.processor);
        // Nested processors count as played too: StopSoundProcessor has no row of its own and is
        // seen inside a RootProcessor. The names have to be gathered while the stage still stands.
        for (auto each : Thing("Tree").GetAllBelow<Processor>()) seen.insert(ClassDescription::Of(*each)->name);
        // Building and Initialize have already run, which is why the DoOnAwakeProcessor row
        // expects Cup to be hidden before Do is called.
        EXPECT_EQ(See(test.look), test.before);
        processor.Do();
        Pass(test.seconds);
        EXPECT_EQ(See(test.look), test.done);
        // Undo may come while Do is still waiting. With a delay of 0.8 and a wait of 0.5, Undo is
        // called at 0.5 and the last look is at 1.0, when the hiding would have been due; Cup must
        // still be shown, so the waiting step has to be dropped.
        processor.Undo();
        Pass(test.seconds);
        EXPECT_EQ(See(test.look), test.undone);
        // The next row builds things with the same names, so this stage has to go first, or Thing
        // could find the old ones.
        Thing("Stage").Destroy();
        // Sounds and settings are kept outside the stage and do not go with it. A looping pop or a
        // lesson marked as known would otherwise spoil the before text of a later row.
        AudioCtrl::Instance().StopAll();
        settings.DeleteAll();
        Pass(0.1f);
    }
    // Goes through the registered classes, so a new processor without a row fails here by name. A
    // class without a create function cannot be built from a scene and is passed over.
    for (auto& [name, description] : ClassDescription::All())
        if (description.create && description.IsA(*ClassDescription::Find(typeid(Processor))))
            EXPECT_TRUE(seen.contains(name)) << "no case plays " << name;
}

TEST_F(ProcessorsTest, ScenesCallThemWithValues) {
    const struct {
        // The value is YAML text, as a scene would give it: a number, or [] where there is nothing
        // to pass. FillSpriteIndex counts from zero, so 1 picks hat out of [pot, hat].
        const char *processor, *operation, *value, *look, *after;
    } calls[] = {
        {"SetProgressTextValueProcessor: 7", "UpdateValue", "3", "screen", "text 3 km/h"},
        {"SetSpriteInBucketProcessor: {spriteRenderers: [Cup], sprites: [pot, hat]}", "FillSpriteIndex", "1", "Cup.art",
         "hat"},
        {"ChangeAnimatorSpeedProcessor: {animator: Mill}", "LerpStopAnimator", "[]", "Mill.pace", "0.0"},
    };
    for (auto& test : calls) {
        auto& processor = Play(test.processor);
        // The call gets the object and the operation's name, not the processor, so it also proves
        // that the operation can be found by that name.
        EXPECT_TRUE(CallOperation(*processor.object, test.operation, Data::Parse(test.value, "test.yaml")));
        // LerpStopAnimator slows the animator down over time, and its row expects the speed to
        // have reached 0.0 by the end of this wait.
        Pass(1.1f);
        EXPECT_EQ(See(test.look), test.after);
        Thing("Stage").Destroy();
        Pass(0.1f);
    }
}

TEST_F(ProcessorsTest, MissingReferencesAreSkipped) {
    for (auto& [name, description] : ClassDescription::All()) {
        // The same filter as the coverage check in DoAndUndo, so both tests speak of the same set
        // of classes.
        if (!description.create || !description.IsA(*ClassDescription::Find(typeid(Processor)))) continue;
        SCOPED_TRACE(name);
        // The object hangs directly below the root with no level above it, so a processor that
        // looks for its level has to manage without one as well.
        auto& object = scene.Root().AddChild("Alone");
        // The cast holds because the filter above lets through only classes that descend from
        // Processor.
        auto& processor = static_cast<Processor&>(object.Add(description.create(), description.hooks));
        // Undo comes first, before Initialize and Do, so each processor must bear undoing what was
        // never done; the second Undo follows a Do that had no references to work on. Nothing is
        // compared: the test passes if the calls come back without a crash or a reported failure.
        for (auto operation : {&Processor::Undo, &Processor::Initialize, &Processor::Do, &Processor::Undo}) {
            (processor.*operation)();
            // Time passes after each call so that work put off to a later frame also runs while
            // the references are missing.
            Pass(0.1f);
        }
        object.Destroy();
    }
}

}  // namespace
