/*
 * Exercises the bridge between the game and Java objects with a plugin defined in the test itself.
 * A call goes to a JavaObject by name and typed arguments; the answer comes back later through the
 * listener proxy, on another thread, and is passed to the main one by MainThreadDispatcher.
 * Messages take another way, by the name of a scene object. Time moves only by Frame, so a test
 * decides when an answer is due.
 */
#include "sdk/foundation/device/java_bridge.h"

#include <gtest/gtest.h>

#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "sdk/foundation/main_thread_dispatcher.h"
#include "sdk/stand_ins/stand_ins.h"

// Trackable as well, so that the fixture itself can be the owner of the listener for Java::OnCall.
class JavaBridgeTest : public testing::Test, public Trackable {
  protected:
    void SetUp() override {
        device.UseSteppedClock(0);
        StandIns::Install();
        scene.Root().AddChild("Sdk").Add<MainThreadDispatcher>();
        // The constructor takes the activity and a listener and returns an object whose load
        // accepts a text, a text that may be null, and a long. It returns true at once, while
        // onLoaded follows half a second later on the listener given to that very object.
        Java::DefineClass("test.Plugin").Define(Java::constructor, [](JavaObject, JavaObject listener) {
            return JavaObject("test.Plugin").Define("load", [listener](std::string unit, JavaText network, int64_t) {
                StandIns::Later(0.5, [=] { listener.Call("onLoaded", unit, network); });
                return true;
            });
        });
    }
    void TearDown() override { scene.Clear(); }
    // The clock goes first: an answer that falls due in this step is queued before the scene's
    // frame runs the dispatcher, and so arrives within the same call.
    static void Frame(double seconds) {
        device.Step(seconds);
        scene.Frame(seconds);
    }
};

TEST_F(JavaBridgeTest, EachObjectAnswersItsOwnProxyLaterAndFromAnotherThread) {
    std::vector<std::string> calls, answers;
    Java::OnCall.Add(this, [&](const JavaCall& call) { calls.push_back(call.Text()); });
    auto plugin = [&](std::string name) {
        // Each proxy keeps its own copy of the name, which later shows whose listener was called.
        auto proxy = JavaObject::Proxy("test.Listener").Define("onLoaded", [&, name](std::string unit, JavaText from) {
            EXPECT_FALSE(IsMainThread());
            MainThreadDispatcher::Enqueue([=, &answers] { answers.push_back(name + unit + from.value_or("null")); });
        });
        return Java::New("test.Plugin", Java::Activity(), proxy);
    };
    EXPECT_TRUE(plugin("a").Call<bool>("load", "1", JavaText(), int64_t(3)));
    EXPECT_TRUE(plugin("b").Call<bool>("load", "2", "", int64_t(3)));
    Frame(0.25);
    EXPECT_TRUE(answers.empty());
    Frame(0.25);
    // A null text and an empty one stay different on their way through: the first arrives as
    // "null", the second as nothing.
    EXPECT_EQ(answers, (std::vector<std::string>{"a1null", "b2"}));
    ASSERT_EQ(calls.size(), 4u);
    EXPECT_EQ(calls[0], "<init>(android.app.Activity, test.Listener)");
    // Written as Java would show the types: a long ends in L, a double keeps its decimal point and
    // a float ends in f.
    EXPECT_EQ(calls[1], "load(\"1\", null, 3L)");
    EXPECT_EQ((JavaCall{"test.Plugin", "pay", {2.0, 0.5, 2.f}}.Text()), "pay(2.0, 0.5, 2f)");
}

TEST_F(JavaBridgeTest, WrongNamesAndTypesAreErrorsToTheCaller) {
    auto plugin = Java::New("test.Plugin", Java::Activity(), JavaObject::Proxy("test.Listener"));
    // A call must match in name, number of arguments, their exact types and the type of the
    // result. An int isn't widened to a long, and a null object can't be called either.
    EXPECT_THROW(Java::New("test.Missing"), JavaError);
    EXPECT_THROW(plugin.Call("missing"), JavaError);
    EXPECT_THROW(plugin.Call("load", "1", ""), JavaError);
    EXPECT_THROW(plugin.Call("load", "1", "", 3), JavaError) << "an int is no long";
    EXPECT_THROW(plugin.Call<int>("load", "1", "", int64_t(3)), JavaError);
    EXPECT_THROW(JavaObject().Call("load"), JavaError);
}

TEST_F(JavaBridgeTest, AMessageFindsItsObjectByThePresentName) {
    auto& receiver = scene.Root().AddChild("Old").Add<Component>();
    std::string received;
    Java::Receive(receiver, "Take", [&](const std::string& text) { received += text; });
    // Renamed after it was registered. The name is looked up when a message is delivered, so "a"
    // to the old name is lost, as is "b" for an unknown method, and "d" finds the object
    // destroyed.
    receiver.object->name = "New";
    StandIns::Later(0, [] {
        Java::SendMessage("Old", "Take", "a");
        Java::SendMessage("New", "Other", "b");
        Java::SendMessage("New", "Take", "c");
    });
    Frame(0.02);
    receiver.object->Destroy();
    Java::SendMessage("New", "Take", "d");
    Frame(0.02);
    EXPECT_EQ(received, "c");
}
