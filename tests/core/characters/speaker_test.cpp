/*
 * Checks how speech bubbles are placed, how long they last and which of two lines or voices gives
 * way. Each test starts from a fresh stage with a girl, a boy and a lamp, orders lines by the
 * speaker's name, lets time pass and then reads the objects named after the speaker with "Bubble"
 * added. Tests of places let time pass before they measure, since a bubble finds its place over
 * the following frames. Those of who is shown or heard sometimes look straight after the call,
 * because that part has to take effect at once.
 */
#include "core/characters/speaker.h"

#include "engine/graphics/camera.h"
#include "engine/widgets/image.h"
#include "tests/support/kit_stage.h"

namespace {

class SpeakerTest : public KitStage {
  protected:
    SpeakerTest() {
        Files::SetDataFolders({folder, "data"});
        // One second of sound. The test of a line's length relies on it: its bubble must still be
        // there 0.9 seconds after the line begins and be gone after 1.2.
        Files::Write(folder + "/voices/en/careful.wav", Tone(1));
        // The girl is mirrored and doubled by her scale, so a bubble that took over her scale
        // would come out reversed and too large. The lamp is a witness: it appears when the girl's
        // onLineEnd runs.
        Build(R"(
object: Stage
children:
  - {object: Girl, at: [-2, 0], scale: [-2, 2], picture: {art: cup, width: 1}, speaker: {onLineEnd: Lamp.Show}}
  - {object: Boy, at: [2, 0], picture: {art: pot, width: 2}, speaker: {at: [0, 1], lines: [careful, [hm, 0]]}}
  - {object: Lamp, hidden: true}
)");
    }
    // A bar 1.2 units high across the top, and a column of buttons 0.2 to 0.8 units from the right
    // edge and 1.4 to 2.6 below the top. Both are measured from the view's corner, so they fit a
    // view of another size too.
    void PutUpTheHUD() {
        const Rect view = Camera::Main()->View();
        screen->panels = {{{view.min.x, view.max.y - 1.2f}, view.max},
                          {view.max - Vector2{0.8f, 2.6f}, view.max - Vector2{0.2f, 1.4f}}};
    }
    // The values are YAML: "hm" is a single value, "[hm, 0]" a list and "" nothing at all. An
    // operation that is refused fails the test here.
    static void Call(const char* who, const char* operation, const char* values) {
        EXPECT_TRUE(CallOperation(Thing(who), operation, Data::Parse(values, "test.yaml")));
    }
    /// The tip is the lower corner on the speaker's side.
    static void ExpectTailAtSpeaker(const char* bubble) {
        const Object& tail = *Thing(bubble).FindBelow("Tail");
        const Rect area = tail.Get<Image>()->Bounds();
        // A negative scale flips the tail, and the tip changes sides with it. For bounds from x 1
        // to 2 the tip is at 1 when the scale is positive and at 2 when it is negative.
        const Vector2 tip{tail.LocalScale().x > 0 ? area.min.x : area.max.x, area.min.y};
        EXPECT_TRUE(tail.IsShown());
        EXPECT_LT(Distance(tip, Thing(bubble).Position()), 0.3f) << bubble;
    }
};

TEST_F(SpeakerTest, ABubbleStandsUprightOverItsSpeakerAndExtendsTowardsTheMiddle) {
    Call("Girl", "Say", "hm");
    Call("Boy", "Say", "hm");
    // She moves after her line has begun, so the bubble has to follow her: it must end one unit
    // above her new place, at (-1, 2).
    Thing("Girl").SetPosition({-1, 1});
    Pass(0.5);
    EXPECT_EQ(Look("GirlBubble.at"), "-1.0 2.0");
    EXPECT_EQ(Thing("GirlBubble").WorldScale(), (Vector2{1, 1}));
    EXPECT_EQ(Look("BoyBubble.at"), "2.0 1.0");
    auto offset = [](const char* bubble, const char* part) {
        return Thing(bubble).FindBelow(part)->Position().x - Thing(bubble).Position().x;
    };
    EXPECT_GT(offset("GirlBubble", "Text"), 0);
    // The girl's words lie to the right of her bubble's origin, and the boy's must lie equally far
    // to the left of his.
    for (auto part : {"Text", "Tail"}) EXPECT_NEAR(offset("BoyBubble", part), -offset("GirlBubble", part), 0.05);
}

TEST_F(SpeakerTest, ABubbleStaysClearOfTheHUD) {
    PutUpTheHUD();
    const Vector2 corner = Camera::Main()->View().max;
    // His own bubble spot is one unit above him, so only 0.5 below the top and inside the bar. The
    // bubble must move to pass.
    Thing("Boy").SetPosition(corner - Vector2{0.5f, 1.5f});
    Call("Boy", "Say", "hm");
    Pass(0.5);
    const Rect text = Thing("BoyBubble").GetBelow<Label>()->Bounds();
    EXPECT_LT(text.max.y, corner.y - 1.1f) << "below the bar";
    EXPECT_LT(text.max.x, corner.x - 0.85f) << "between the buttons";
}

TEST_F(SpeakerTest, ABubbleCoversNoOtherOne) {
    auto body = [](const char* bubble) { return Thing(bubble).Get<BubblesCtrl>()->Body(); };
    Thing("Girl").SetPosition({-2, -0.3f});
    Thing("Boy").SetPosition({-1.6f, -0.3f});
    // A time of 0 keeps the line up until it is hushed or replaced, so neither bubble can run out
    // while the two are compared.
    Call("Girl", "Say", "[hm, 0]");
    Pass(0.3f);
    const Rect first = body("GirlBubble");
    Call("Boy", "Say", "[hm, 0]");
    Pass(0.5f);
    EXPECT_EQ(body("GirlBubble"), first) << "it stays where it can be read";
    EXPECT_FALSE(first.Overlaps(body("BoyBubble")));
    ExpectTailAtSpeaker("GirlBubble");
    EXPECT_FALSE(Thing("BoyBubble").FindBelow("Tail")->IsShown()) << "it would cross her words";

    const float above = body("BoyBubble").min.y;
    Call("Girl", "Hush", "[]");
    Pass(1);
    // Her bubble is gone, so his has to come down by more than half a unit without being told to
    // speak again.
    EXPECT_LT(body("BoyBubble").min.y, above - 0.5f) << "there is room beside him again";
    ExpectTailAtSpeaker("BoyBubble");
}

TEST_F(SpeakerTest, ABubbleMovesAsideForAThingToTouchAndForAClue) {
    auto body = [] { return Thing("BoyBubble").Get<BubblesCtrl>()->Body(); };
    for (std::string key : {"collider: {size: 0.2}", "picture: {art: hat, width: 0.2}, components: [Clue]"}) {
        Call("Boy", "Say", "[hm, 0]");
        Pass(0.3f);
        const Vector2 corner = body().min;
        // The key lies 0.1 inside the lower left corner of the bubble, which would cover it if it
        // came back to the same place.
        Build("{object: Key, " + key + "}").SetPosition(corner + Vector2{0.1f, 0.1f});
        Call("Boy", "Say", "[hm, 0]");
        Pass(0.3f);
        EXPECT_FALSE(body().Contains(Thing("Key").Position()));
        EXPECT_LT(Distance(body().min, corner), 1.2f) << "but stays with its speaker";
        ExpectTailAtSpeaker("BoyBubble");
        Thing("Key").Destroy();
    }
}

TEST_F(SpeakerTest, ASmallSpeakerBelowTheHUDHasASmallBubbleBelow) {
    PutUpTheHUD();
    const float top = Camera::Main()->View().max.y;
    // The bat is level with the lower edge of the bar, so there is no room above it.
    Build("{object: Bat, picture: {art: hat, width: 0.6}, speaker: {}}").SetPosition({0, top - 1.2f});
    Call("Bat", "Say", "hm");
    Pass(0.5);
    EXPECT_LT(Thing("BatBubble").Get<BubblesCtrl>()->Body().max.y, top - 1.5f);
    EXPECT_LT(Thing("BatBubble").WorldScale().x, 1);
    EXPECT_TRUE(Thing("BatBubble").FindBelow("Tail")->IsShown());
}

TEST_F(SpeakerTest, ABubbleGoesWithItsSpeaker) {
    Call("Boy", "Say", "[hm, 0]");
    const Object& body = *Thing("BoyBubble").Find("Body");
    Object& camera = *Camera::Main()->object;
    // At 20 the boy is far outside the view. Back at 0 the body has to show again without a new
    // line.
    for (float x : {0.f, 20.f, 0.f}) {
        camera.SetPosition({x, 0});
        Pass(0.3f);
        EXPECT_EQ(body.IsShown(), x == 0) << "the view is at " << x;
    }
    Thing("Boy").Hide();
    EXPECT_EQ(Look("BoyBubble.shown"), "no");
}

TEST_F(SpeakerTest, ALineLastsAsLongAsItsVoiceAndReplacesTheLast) {
    Call("Girl", "Say", "[hm, 0.5]");
    Pass(0.3);
    Call("Girl", "Say", "careful");
    Pass(0.9);
    EXPECT_EQ(Look("sounds"), "careful");
    EXPECT_EQ(Thing("GirlBubble").GetBelow<Label>()->text, "Careful! ");
    // 1.2 seconds after the first line began, its own 0.5 are long over. The lamp is still hidden,
    // so a line that was replaced must not report its end.
    EXPECT_EQ(Look("GirlBubble.shown") + Look("Lamp.shown"), "yesno");
    Pass(0.3);
    EXPECT_EQ(Look("GirlBubble.shown") + Look("Lamp.shown"), "noyes");
}

TEST_F(SpeakerTest, WordsOfASceneCanBeReadWhileItGoesOn) {
    // Both lines are over after 0.5 seconds as far as waiting goes. The words of the first must
    // stay to be read: still there at 2.7 seconds, gone at 3.2.
    for (auto [line, isRead] : {std::pair{"[wait, 0.5]", true}, {"[hm, 0.5]", false}}) {
        Call("Girl", "Say", line);
        Pass(0.7);
        EXPECT_FALSE(Speaker::IsAnyoneSpeaking(Thing("Stage")));
        EXPECT_EQ(Look("GirlBubble.shown"), isRead ? "yes" : "no") << line;
        Pass(2);
        EXPECT_EQ(Look("GirlBubble.shown"), isRead ? "yes" : "no") << line;
        Pass(0.5);
        EXPECT_EQ(Look("GirlBubble.shown"), "no") << line;
    }
    Call("Girl", "Say", "[wait, 0.5]");
    Call("Boy", "Say", "[hm, 9]");
    Pass(1);
    EXPECT_EQ(Look("GirlBubble.shown"), "yes");
    // Until now his bubble stood elsewhere and left hers alone. One unit above her, it claims the
    // same room.
    Thing("Boy").SetPosition(Thing("Girl").Position() + Vector2{0, 1});
    Pass(0.1);
    EXPECT_EQ(Look("GirlBubble.shown") + Look("BoyBubble.shown"), "noyes") << "over which others speak now";
    Call("Boy", "Hush", "");

    Call("Girl", "Say", "[wait, 0.5]");
    Pass(1);
    Call("Girl", "Hush", "");
    EXPECT_EQ(Look("GirlBubble.shown"), "no");
}

TEST_F(SpeakerTest, SpeakersShareTheVoiceButKeepTheirBubbles) {
    Call("Girl", "Say", "{key: hm, voice: pop}");
    Call("Boy", "SayLine", "0");
    EXPECT_EQ(Look("GirlBubble.shown"), "yes");
    // Her bubble is already up, so speaking again has to bring it in front of his.
    Call("Girl", "Say", "{key: hm, voice: pop}");
    EXPECT_TRUE(scene.IsDrawnBefore(Thing("BoyBubble"), Thing("GirlBubble"))) << "the last line can be read";
    Call("Boy", "SayLine", "0");
    Call("Girl", "Hush", "");
    EXPECT_EQ(Look("sounds"), "careful") << "his voice cut hers, and is not hers to stop";

    // His second line has a time of 0, so it is still shown after nine seconds.
    Call("Boy", "SayLine", "1");
    Pass(9);
    EXPECT_EQ(Look("BoyBubble.shown"), "yes");
    EXPECT_FALSE(Speaker::IsAnyoneSpeaking(Thing("Stage"))) << "nothing waits for a line that stays";
    Speaker::Of(Thing("Girl")).hushesOthers = true;
    Call("Girl", "Say", "hm");
    EXPECT_EQ(Look("BoyBubble.shown"), "no");
}

}  // namespace
