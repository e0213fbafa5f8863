// What the runtime promises about waiting and about the life of objects: a line each.
#include <gtest/gtest.h>

#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/animation/tween.h"
#include "engine/base/event.h"
#include "engine/base/log.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "tests/support/world.h"

namespace {

/// Writes down what happens to it.
struct Witness : Component {
    // One letter per event, in order: A awake, e enabled, S started, u updated, p paused, d
    // disabled, D destroyed. The coroutines below add their own marks, so a single string
    // comparison checks both what happened and its order.
    std::string seen;
    std::function<void()> onAwake, onUpdate, onPause, onDestroy;

    void Awake() override { Note('A', onAwake); }
    void OnEnable() override { seen += 'e'; }
    void Start() override { seen += 'S'; }
    void Update() override { Note('u', onUpdate); }
    void OnPause(bool) override { Note('p', onPause); }
    void OnDisable() override { seen += 'd'; }
    void OnDestroy() override { Note('D', onDestroy); }
    // The letter is written before the callback runs, so it stays even when the callback throws.
    void Note(char what, const std::function<void()>& then) {
        seen += what;
        if (then) then();
    }

    // The bracket is written before the first wait and so shows that the call itself ran this far.
    // WaitOn and WaitReal leave no such mark.
    Routine Wait(float seconds, char then) {
        seen += '(';
        co_await Seconds(seconds);
        seen += then;
    }
    Task WaitOn(float seconds, char then) {
        co_await Seconds(seconds);
        seen += then;
    }
    Task WaitReal(float seconds, char then) {
        co_await RealSeconds(seconds);
        seen += then;
    }
    Routine WaitForOther(Handle other) {
        co_await other;
        seen += 'o';
    }
    Routine StopMyself() {
        own.Stop();
        seen += 's';  // runs on to the next wait
        co_await NextFrame();
        seen += '!';
    }
    // Waiting first makes the exception come out of a later frame instead of the call that starts
    // the routine.
    Routine Fail() {
        co_await NextFrame();
        throw std::runtime_error("meant to fail");
    }
    Handle own;
};

// Puts a Room with one Witness into the shared scene. It holds only references to them, so whoever
// makes a Stage must clear the scene afterwards.
class Stage {
  public:
    // Must stay above witness: members are initialized in this order, and Add needs the room.
    Object& room = scene.Root().AddChild("Room");
    Witness& witness = Add("Witness");

    Witness& Add(const char* name) { return room.AddChild(name).Add<Witness>(); }
    void Frames(int count, double seconds = 0.1) {
        for (int i = 0; i < count; ++i) scene.Frame(seconds);
    }
    /// What was written since the last call, without the plain updates.
    std::string Seen() {
        std::string seen = std::exchange(witness.seen, {});
        std::erase(seen, 'u');
        return seen;
    }
};

// The text describes the promise in failure messages; the function receives a fresh Stage and does
// the checking.
struct Promise {
    const char* says;
    std::function<void(Stage&)> keeps;
};

const std::vector<Promise> promises{
    // Waiting
    {"a routine's first stretch runs inside the call, and a wait of 0 ends in the next frame",
     [](Stage& s) {
         // Lets the witness start and throws away its opening letters, so that later comparisons
         // see only what the promise is about. Many entries begin this way.
         s.Frames(1), s.Seen();
         s.witness.Wait(0, 'x');
         EXPECT_EQ(s.Seen(), "(");
         s.Frames(1);
         EXPECT_EQ(s.Seen(), "x");
     }},
    {"a wait ends on the first frame at or past its time",
     [](Stage& s) {
         s.Frames(1), s.Seen();
         s.witness.WaitOn(0.5f, 'x');
         // Four frames of 0.1 make 0.4, short of 0.5; the fifth reaches it.
         s.Frames(4);
         EXPECT_EQ(s.Seen(), "");
         s.Frames(1);
         EXPECT_EQ(s.Seen(), "x");
     }},
    {"hiding ends routines; tasks, delayed calls and tweens go on",
     [](Stage& s) {
         s.Frames(1), s.Seen();
         s.witness.Wait(0.2f, 'r');
         s.witness.WaitOn(0.2f, 't');
         s.witness.After(0.2f, [&] { s.witness.seen += 'c'; });
         MoveTo(*s.witness.object, {1, 0}, 0.2f);
         s.witness.object->Hide();
         s.Frames(3);
         // Hide writes the d at once and the routine's r never comes. The delayed call is heard
         // before the task, although the task was begun first.
         EXPECT_EQ(s.Seen(), "(dct");
         EXPECT_EQ(s.witness.object->Position().x, 1);
     }},
    {"nothing that waits outlives its owner, real time included",
     [](Stage& s) {
         auto& other = s.Add("Other");
         std::string heard;
         other.After(0.1f, [&] { heard += 'c'; });
         other.AfterReal(0.1f, [&] { heard += 'r'; });
         other.WaitOn(0.1f, 't');
         other.WaitReal(0.1f, 't');
         Change(other, "value", 0, 1, 0.2f, [&](float) { heard += 'v'; });
         // Two delayed calls and two tasks make four; the tween is counted apart, in tweens.
         size_t before = waits.Count();
         EXPECT_EQ(before, 4u);
         other.object->Destroy();
         // A frame of 0.01 carries out the destruction before any wait of 0.1 is due. What the
         // tween may have written by then is cleared, so only later calls would show. The task
         // marks go into the destroyed witness itself, which is why the counts are checked too.
         s.Frames(1, 0.01);
         heard.clear();
         s.Frames(5);
         EXPECT_EQ(heard, "");
         EXPECT_EQ(waits.Count(), 0u);
         EXPECT_EQ(tweens.Count(), 0u);
     }},
    {"while anybody holds the time, the game's clock stands still and real time goes on",
     [](Stage& s) {
         s.Frames(1), s.Seen();
         s.witness.WaitOn(0.1f, 'g');
         s.witness.WaitReal(0.2f, 'r');
         TimeHold pause("a pause");
         {
             // This hold ends with the inner block, while the outer one lasts until End. Ten
             // frames pass under at least one hold: enough for the real wait of 0.2, but no game
             // time goes by, so g needs one more frame after End.
             TimeHold ad("an ad");
             EXPECT_EQ(gameTime.Holders(), "a pause, an ad");
             s.Frames(5);
         }
         s.Frames(5);
         EXPECT_EQ(s.Seen(), "r") << "the ad's end is not the pause's";
         pause.End();
         s.Frames(1);
         EXPECT_EQ(s.Seen(), "g");
     }},
    {"delayed calls can be cancelled by name, all of that name",
     [](Stage& s) {
         s.Frames(1), s.Seen();
         for (char call : {'a', 'b', 'c'})
             s.witness.After(call == 'c' ? "keep" : "drop", 0.1f, [&s, call] { s.witness.seen += call; });
         s.witness.CancelCalls("drop");
         s.Frames(2);
         EXPECT_EQ(s.Seen(), "c");
     }},
    {"what is stopped from inside runs on to its next wait, and who waits for it ends with it",
     [](Stage& s) {
         s.Frames(1), s.Seen();
         // The own member holds this routine's handle, so stopping it means x is never written.
         // The outer routine waits on the same handle and ends without its o.
         s.witness.own = s.witness.Wait(0.1f, 'x');
         auto outer = s.witness.WaitForOther(s.witness.own);
         s.witness.StopMyself();
         s.Frames(3);
         EXPECT_EQ(s.Seen(), "(s!");
         EXPECT_FALSE(outer.IsRunning());
     }},
    {"one routine waits for another",
     [](Stage& s) {
         s.Frames(1), s.Seen();
         // The waiting routine goes on in the same frame in which the other one ends: two frames
         // are enough for both x and o.
         s.witness.WaitForOther(s.witness.Wait(0.2f, 'x'));
         s.Frames(2);
         EXPECT_EQ(s.Seen(), "(xo");
     }},
    {"the newest tween on a property wins; a stopped one leaves the value and calls nothing",
     [](Stage& s) {
         auto& object = *s.witness.object;
         MoveTo(object, {9, 9}, 0.2f).OnDone(nullptr, [&] { s.witness.seen += '!'; });
         // Replaces the tween to {9, 9}, whose callback must never be heard. One frame of 0.1 is
         // half of 0.2, so linear easing stands at 0.5 when it is stopped, and three more frames
         // must not move it.
         auto last = MoveTo(object, {1, 0}, 0.2f).Ease(Ease::Linear).OnDone(nullptr, [&] { s.witness.seen += '!'; });
         s.Frames(1);
         last.Stop();
         s.Frames(3);
         EXPECT_FLOAT_EQ(object.Position().x, 0.5f);
         EXPECT_EQ(s.Seen().find('!'), std::string::npos);
     }},

    // The life of objects
    {"all of a tree wake, then all are enabled, before any starts",
     [](Stage& s) {
         // Built outside the scene, the tree stays asleep until Adopt, which leaves time to set
         // the callbacks.
         auto tree = std::make_unique<Object>("Tree");
         auto &first = tree->AddChild("1").Add<Witness>(), &second = tree->AddChild("2").Add<Witness>();
         // The first wakes while the second has nothing written yet; the second wakes when the
         // first has its A but no e. So enabling waits until the whole tree is awake.
         first.onAwake = [&] { EXPECT_EQ(second.seen, ""); };
         second.onAwake = [&] { EXPECT_EQ(first.seen, "A"); };
         s.room.Adopt(std::move(tree));
         EXPECT_EQ(first.seen + second.seen, "AeAe");
         s.Frames(1);
         EXPECT_EQ(first.seen, "AeSu");
     }},
    {"an object authored hidden wakes at its first show, and can be called before that",
     [](Stage& s) {
         auto hidden = std::make_unique<Object>("Hidden");
         hidden->Hide();
         auto& witness = hidden->Add<Witness>();
         auto& object = s.room.Adopt(std::move(hidden));
         // The delayed call runs although the object has never woken: c comes before A. The second
         // Show adds only e, because waking happens once.
         witness.After(0.1f, [&] { witness.seen += 'c'; });
         s.Frames(2);
         EXPECT_EQ(witness.seen, "c");
         object.Show();
         EXPECT_EQ(witness.seen, "cAe");
         object.Hide();
         object.Show();
         EXPECT_EQ(witness.seen, "cAede");
     }},
    {"destroying takes effect at the end of the frame; twice is harmless; from then on references read as none",
     [](Stage& s) {
         Ref<Object> object = s.witness.object;
         Ref<Witness> witness = &s.witness;
         // Kept outside the witness, since its own string goes with it. One u and one D over two
         // frames show that it is updated once and destroyed once, despite the double call.
         std::string last;
         s.witness.onUpdate = [&, object] {
             object->Destroy();
             object->Destroy();
             last += 'u';  // the code runs on
             EXPECT_TRUE(witness);
             EXPECT_EQ(scene.Find<Witness>(), nullptr) << "it is found no more";
         };
         s.witness.onDestroy = [&] { last += 'D'; };
         s.Frames(2);
         EXPECT_EQ(last, "uD");
         EXPECT_FALSE(object);
         EXPECT_FALSE(witness);
     }},
    {"what is destroyed goes, wherever it is moved meanwhile",
     [](Stage& s) {
         auto &old = s.room.AddChild("Old"), &other = s.room.AddChild("Other");
         // One child leaves the dying parent and another joins it. Leaving must still go, because
         // it was beneath the parent when Destroy was called; coming counts as dying as soon as it
         // is moved there.
         Ref<Object> leaving = &old.AddChild("Leaving"), coming = &s.room.AddChild("Coming");
         old.Destroy();
         leaving->SetParent(other);
         coming->SetParent(old);
         EXPECT_TRUE(coming->IsDying());
         s.Frames(1);
         EXPECT_FALSE(leaving);
         EXPECT_FALSE(coming);
     }},
    {"an exception ends its own call only",
     [](Stage& s) {
         auto& other = s.Add("Other");
         // The witness throws from its update, a routine, a delayed call and its pause. The other
         // one must still get its three updates and the pause.
         s.witness.onUpdate = [] { throw std::runtime_error("meant to fail"); };
         s.witness.Fail();
         s.witness.After(0.1f, [] { throw std::runtime_error("meant to fail"); });
         s.witness.onPause = s.witness.onUpdate;
         s.Frames(3);
         scene.Pause(true);
         EXPECT_EQ(other.seen, "AeSuuup");
         ExpectErrors({"Room/Witness: meant to fail"});
     }},
    {"events are raised over a snapshot, and forget who is gone",
     [](Stage& s) {
         Event<int> event;
         auto& other = s.Add("Other");
         // While the event is being raised, this handler removes one listener and adds another.
         // Only 1 is heard: a removal counts at once, whereas an addition waits for the next
         // raise.
         event.Add(&s.witness, [&](int) {
             s.witness.seen += '1';
             event.Remove(&other);
             event.Add(&s.witness, [&](int) { s.witness.seen += '2'; });
         });
         event.Add(&other, [&](int) { s.witness.seen += '!'; });
         s.Frames(1), s.Seen();
         event(0);
         EXPECT_EQ(s.Seen(), "1");
         s.witness.object->Destroy();
         s.Frames(1);
         event(0);
         EXPECT_TRUE(event.IsEmpty());
     }},
    {"moved to another parent, an object keeps its place in the world",
     [](Stage& s) {
         auto& turned = s.room.AddChild("Turned");
         turned.SetLocalPosition({3, 1});
         turned.SetLocalAngle(90);
         turned.SetLocalScale({2, 2});
         // Sets the world position under an unturned parent. The new parent is turned by 90
         // degrees and scaled by 2, so the local values have to change for position, angle and
         // scale to stay the same in the world.
         s.witness.object->SetPosition({-1, 2});
         s.witness.object->SetParent(turned);
         EXPECT_NEAR(Distance(s.witness.object->Position(), {-1, 2}), 0, 1e-5);
         // The remainder folds whole turns away, so 360 counts as 0.
         EXPECT_NEAR(std::remainder(s.witness.object->Angle(), 360.f), 0, 1e-3);
         EXPECT_NEAR(s.witness.object->WorldScale().x, 1, 1e-5);
     }},
};

class PromisesTest : public testing::TestWithParam<Promise> {};

TEST_P(PromisesTest, IsKept) {
    SCOPED_TRACE(GetParam().says);
    {
        Stage stage;
        GetParam().keeps(stage);
    }
    // Comes after the Stage's block, whose references would otherwise point at cleared objects. No
    // wait may be left behind once the scene is empty.
    scene.Clear();
    EXPECT_EQ(waits.Count(), 0u);
}
// Tests are named by position, so the first is Line1; an entry put in the middle renumbers those
// after it.
INSTANTIATE_TEST_SUITE_P(All, PromisesTest, testing::ValuesIn(promises),
                         [](auto& promise) { return "Line" + std::to_string(promise.index + 1); });

}  // namespace
