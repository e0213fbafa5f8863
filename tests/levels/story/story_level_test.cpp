// A chapter of two steps between two comics, whose lines last 1 and 2 seconds.
#include "levels/story/story_level.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "core/audio/audio_ctrl.h"
#include "core/touch/interact_handler.h"
#include "engine/base/files.h"
#include "engine/graphics/camera.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "engine/screen/display.h"
#include "levels/story/chat_level.h"
#include "sdk/foundation/mutil_language.h"
#include "tests/support/tone.h"
#include "tests/support/world.h"

namespace {

// Plays a small chapter from its opening comic through its steps to its closing comic, and checks
// what is seen, heard and counted at given moments. SetUp writes the voices and texts and begins
// the level with Load; Play then closes the opening comic, and AddPoint moves the story on. Time
// goes forward only in Pass, which steps the clock and draws a frame, so the moments are exact to
// a twentieth of a second. Clock, scene, language and sound are shared by the whole process.
const char* const chapter = R"(
object: Level
components:
  - LevelConfiguration: {Id: 3, Time: 60, IsLimitedTime: true}
  - StoryLevel: {levelLength: 2, bubbleChat: Says, startScene: Start, endScene: End}
children:
  - object: Says
    hidden: true
    components: [BubblesCtrl: {textContent: Text, contentRect: Body, tail: Tail}]
    children:
      - object: Body
        scale: 0.01
        box: {size: [200, 100]}
        children: [{object: Text, box: fill, label: ""}, {object: Tail, box: {size: [20, 20]}}]
  - object: Start
    hidden: true
    box: {}
    canvas: 15
    components:
      - CutSceneController: {canvas: self, nextBtn: Next, skipBtn: Skip, sceneId: start, timeMove: 1, followsTouch: true, actionEnd: [HideObject: Start, PlayGame]}
    children:
      - {object: Next, box: {size: [99, 99]}, button: {}}
      - {object: Skip, box: {size: [99, 99]}, button: {}}
      - {object: One, box: {size: [400, 400], at: [0, 100]}, components: [SceneObj: {cutSceneState: MoveTop}]}
      - {object: Two, box: {size: [400, 400]}, components: [SceneObj: {cutSceneState: MoveLeft}]}
      - {object: Three, box: {size: [400, 400]}, components: [SceneObj: {cutSceneState: ChangeAlpha}]}
  - object: End
    hidden: true
    box: {}
    canvas: 15
    components: [CutSceneController: {canvas: self, nextBtn: Next, sceneId: end, actionEnd: [HideObject: End, FinishLevel]}]
    children: [{object: Next, box: {size: [99, 99]}, button: {}}]
)";

class StoryLevelTest : public testing::Test {
  protected:
    void SetUp() override {
        Files::SetDataFolders({folder});
        // The voices are real files because their length sets how long a line stays: a second for
        // step 0 and two for step 1.
        Files::Write(folder + "/levels/Three/voices/en/sub_des_velmora_003_item_0.wav", Tone(1));
        Files::Write(folder + "/levels/Three/voices/en/sub_des_velmora_003_item_1.wav", Tone(2));
        Files::Write(folder + "/levels/Three/texts.yaml",
                     "sub_des_velmora_003_item_0: {en: Hello, th: สวัสดี, ar: مرحبا}\n"
                     "sub_des_velmora_003_item_1: Bye\n");
        // Has to come before Load, which already lets time pass.
        device.UseSteppedClock(0);
        device.screenSize = {1080, 1920};
        scene.Root().AddChild("Camera").Add<Camera>();
        Load();
    }
    void TearDown() override {
        ResetWorld();
        // The language object is a single instance that outlives the test, so a language set here
        // would otherwise reach the next one.
        MutilLanguage::Instance().setLang("default");
        MutilLanguage::Instance().UseTextsOf("");
        std::filesystem::remove_all(folder);
    }

    // Can be called again within a test to start afresh, also with a changed scene text. The
    // former level is destroyed first and gets 0.1 seconds to go, so references to its objects are
    // void afterwards.
    void Load(const std::string& text = chapter) {
        if (level) level->object->Destroy();
        Pass(0.1);
        // The folder of the texts is set before the level is built and begun, so that its lines
        // can be found from the start.
        MutilLanguage::Instance().UseTextsOf("levels/Three");
        auto& root = scene.Root().Adopt(BuildObject(Data::Parse(text, "chapter.yaml"), "levels/Three"));
        level = root.Get<StoryLevel>();
        level->Initialize();
        level->TryToBegin();
    }
    /// As if the comic had been read.
    void Play() {
        // The click goes straight to the button, which works although Next is still hidden this
        // early in the comic.
        Button("Start/Next").Click();
        Pass(0.1);
    }

    static void Pass(double seconds) {
        // Time goes in frames of 0.05, so 0.1 makes two. The small bound keeps a rounding
        // remainder of the subtraction from adding one more frame.
        for (double left = seconds; left > 1e-6; left -= 0.05) {
            device.Step(0.05);
            scene.Frame(0.05);
        }
    }
    Object& At(const char* path) { return *level->object->Find(path); }
    // The word class is needed because this method has the same name as the type and hides it
    // inside the fixture.
    class Button& Button(const char* path) { return *At(path).Get<class Button>(); }
    bool Sees(const char* path) { return At(path).IsActive(); }
    bool CanPlay() { return level->interactHandler->GetActive(); }

    // The process id keeps tests that run at the same time out of each other's files, which
    // TearDown removes.
    std::string folder = testing::TempDir() + "story_level_test_" + std::to_string(getpid());
    StoryLevel* level = nullptr;
};

TEST_F(StoryLevelTest, AComicIsWatchedToItsEndBeforeTheClockRuns) {
    EXPECT_FALSE(Sees("Start/Skip")) << "nobody skips what they have never seen";
    // The panel rests at y 100 but starts below the screen: half of 1920 plus half of its own 400
    // is 1160.
    EXPECT_LT(At("Start/One").GetBox()->At().y, -1100) << "outside, below";
    // The times count from the start, and the loop passes only the difference. For the first two
    // panels 1 means at rest in its place, for the third it is the alpha.
    const struct {
        double until;
        float one, two, three;
        bool next;
    } moments[] = {{1.6, 1, 0, 0, false}, {3.6, 1, 1, 0, false}, {5.4, 1, 1, 0.9f, false}, {5.6, 1, 1, 1, true}};
    double now = 0;
    for (auto& moment : moments) {
        Pass(moment.until - now);
        now = moment.until;
        EXPECT_EQ(At("Start/One").GetBox()->At() == (Vector2{0, 100}), moment.one == 1) << now;
        EXPECT_EQ(At("Start/Two").GetBox()->At() == (Vector2{0, 0}), moment.two == 1) << now;
        EXPECT_NEAR(At("Start/Three").Get<CanvasGroup>()->alpha, moment.three, 0.1f) << now;
        EXPECT_EQ(Sees("Start/Next"), moment.next) << now;
    }
    EXPECT_FALSE(CanPlay());
    // The limit of 60 seconds is untouched after the whole comic and starts to fall only once it
    // is closed.
    EXPECT_EQ(level->countdown, 60);

    Button("Start/Next").Click();
    Pass(1);
    EXPECT_FALSE(Sees("Start"));
    EXPECT_TRUE(CanPlay());
    EXPECT_LT(level->countdown, 60);
}

TEST_F(StoryLevelTest, AComicThatFollowsNoTouchIsReadInItsOwnTime) {
    std::string text = chapter;
    const std::string_view option = "followsTouch: true, ";
    // Takes the option out of a copy of the scene and loads that in place of the level from SetUp.
    Load(text.erase(text.find(option), option.size()));
    input.Press(0, {100, 300});
    Pass(0.1);
    input.Release(0, {100, 300});
    // At 7.4 seconds the button is still missing and by 7.6 it is there. The touch at the start
    // has not hurried it, and the pace is slower than the 5.6 seconds of the comic that follows
    // touches.
    Pass(7.3);
    EXPECT_FALSE(Sees("Start/Next"));
    Pass(0.2);
    EXPECT_TRUE(Sees("Start/Next"));
}

TEST_F(StoryLevelTest, PanelsStayOutOfSightWhenABannerMakesRoom) {
    display.SetWindowSize({1080, 1920});
    // The level is loaded while a strip of 120 is reserved and the strip is then given back. The
    // waiting panel has to move along with the larger screen, or its edge would show.
    display.ReserveStrips(0, 120);
    Pass(0.1);
    Load();
    display.ReserveStrips(0, 0);
    Pass(0.1);
    EXPECT_LE(At("Start/One").GetBox()->At().y, -(1920 + 400) / 2);
}

TEST_F(StoryLevelTest, ATouchBringsTheNextPanelOfAComicThenTheButtonAndAtLastTheLevel) {
    auto touch = [] {
        input.Press(0, {100, 300});
        Pass(0.1);
        input.Release(0, {100, 300});
        Pass(0.2);
    };
    Pass(0.1);
    for (auto panel : {"Start/One", "Start/Two", "Start/Three", "Start/Next"}) {
        const bool isButton = panel == std::string_view("Start/Next");
        // Remembered before the touch, since a panel that slides in is recognized only by having
        // left this place. The fading one is judged by its alpha, and the button by being shown.
        auto outside = At(panel).GetBox()->At();
        EXPECT_FALSE(isButton && Sees(panel));
        touch();
        EXPECT_TRUE(isButton                       ? Sees(panel)
                    : At(panel).Get<CanvasGroup>() ? At(panel).Get<CanvasGroup>()->alpha > 0
                                                   : At(panel).GetBox()->At() != outside)
            << panel;
    }
    // This touch comes too early to close the comic. The same touch after another 1.5 seconds
    // does.
    touch();
    EXPECT_TRUE(Sees("Start")) << "the last panel wants to be seen";
    Pass(1.5);
    touch();
    EXPECT_FALSE(Sees("Start"));
    EXPECT_TRUE(CanPlay());
}

TEST_F(StoryLevelTest, AComicIsSkippedTheSecondTimeAndClosesOnce) {
    Load();
    // Having been started once is enough: the first level was replaced before its comic got to the
    // end.
    EXPECT_TRUE(Sees("Start/Skip"));
    int closed = 0;
    At("Start").Get<CutSceneController>()->canSkipByEndAction = true;
    // Added behind the actions of the scene, it counts how often the comic closes, however many
    // buttons are clicked.
    At("Start").Get<CutSceneController>()->actionEnd.emplace_back([&] { ++closed; }, 0);
    Pass(1);
    Button("Start/Skip").Click();
    Button("Start/Next").Click();
    Button("Start/Skip").Click();
    // Longer than the comic itself, so a panel or button still waiting for its turn would have
    // shown up by now.
    Pass(9);
    EXPECT_EQ(closed, 1);
    EXPECT_FALSE(Sees("Start/Next")) << "what still ran has ended";
    EXPECT_TRUE(CanPlay());
}

TEST_F(StoryLevelTest, ALineLastsAsLongAsItsBubbleWhoeverHearsIt) {
    // The heard round has to come first: sound is not switched on again, and the check below needs
    // the voice to be playing.
    for (bool isHeard : {true, false}) {
        Load();
        Play();
        level->AddPoint(0);
        EXPECT_EQ(Sound::Playing().back(), "sub_des_velmora_003_item_0");
        Pass(0.5);
        if (!isHeard) AudioCtrl::Instance().EnableSound(false);  // in the middle of it
        Pass(0.6);
        EXPECT_TRUE(Sees("Says"));
        // The voice lasts one second, so the bubble is up at 1.1 and gone at 1.2, with sound or
        // without.
        Pass(0.1);
        EXPECT_FALSE(Sees("Says"));
    }
}

TEST_F(StoryLevelTest, TheWinWaitsForTheLastLineAndItsComic) {
    Play();
    level->AddPoint(0);
    level->AddPoint(1);
    // Both steps are done, so this third call has to be ignored.
    level->AddPoint(0);
    EXPECT_EQ(level->currentPoint, 2) << "nothing counts after the end";
    const float clock = level->countdown;
    // The first line would be over by now. The second, of two seconds, must not be cut to the time
    // the first had left.
    Pass(2.1);
    EXPECT_TRUE(Sees("Says")) << "the second line has its own full time";
    Pass(1.4);
    EXPECT_FALSE(Sees("End"));
    Pass(0.3);
    EXPECT_TRUE(Sees("End"));
    EXPECT_EQ(level->countdown, clock) << "a won level cannot run out of time";
    // Seeing the last comic is not yet the win. It comes with FinishLevel, one of the comic's
    // closing actions, and after that Lose changes nothing.
    EXPECT_FALSE(level->IsCompleted());
    Button("End/Next").Click();
    Pass(0.1);
    EXPECT_EQ(level->Result(), LevelResult::Win);
    level->Lose();
    EXPECT_EQ(level->Result(), LevelResult::Win);
}

TEST_F(StoryLevelTest, TwoBubblesOfOneNameBothLeaveAndTheWinComes) {
    Play();
    level->AddPoint(1);
    auto& first = At("Says");
    // The level is given another bubble while the first is still speaking. The first must leave by
    // itself, or it would stay on the screen and could hold up the end.
    level->bubbleChat = Clone(first, *level->object).Get<BubblesCtrl>();
    level->AddPoint(0);
    Pass(5);
    EXPECT_FALSE(first.IsShown());
    EXPECT_FALSE(level->bubbleChat->object->IsShown());
    EXPECT_TRUE(Sees("End"));
}

TEST_F(StoryLevelTest, ALastStepThatIsActedCountsAndWins) {
    for (std::string family : {"StoryLevel", "ChatLevel"}) {
        SCOPED_TRACE(family);
        std::string text = chapter;
        // Only the name of the component in the scene changes, so both families go through the
        // same steps.
        Load(text.replace(text.find("StoryLevel"), std::string_view("StoryLevel").size(), family));
        Play();
        level->AddPoint(0);
        // From here the level is ending although the last point is missing. That point comes with
        // Count, so whatever acts the step decides when the comic may follow.
        const ActedStep last(*level);
        EXPECT_TRUE(level->IsEnding()) << "nothing can come between";
        Pass(1);
        EXPECT_EQ(level->currentPoint, 1);
        last.Count();
        Pass(6);
        EXPECT_EQ(level->currentPoint, 2);
        EXPECT_TRUE(Sees("End"));
    }
}

TEST_F(StoryLevelTest, InAChatEachBubbleKeepsItsOwnTimeAndAStepIsSilent) {
    std::string text = chapter;
    text.replace(text.find("StoryLevel"), std::string_view("StoryLevel").size(), "ChatLevel");
    Load(text);
    Play();
    auto& chat = dynamic_cast<ChatLevel&>(*level);
    auto &hers = At("Says"), &his = Clone(hers, *level->object);
    // Cloned from hers, his bubble would otherwise stand in the same place.
    his.SetPosition({0, -3});
    chat.bubbleChatForGirl = hers.Get<BubblesCtrl>();
    chat.bubbleChatForBoy = his.Get<BubblesCtrl>();

    // In a chat a step counts without speaking, so the bubbles are called up by hand below.
    chat.AddPoint(0);
    EXPECT_FALSE(hers.IsShown());
    chat.ShowGirlBubbleChat(1);
    chat.ShowBoyBubbleChat(0);
    Pass(0.5);
    // Starts his one-second line anew at 0.5, so it runs until 1.5: still there at 1.4, gone at
    // 1.6. Hers runs for two seconds and is not disturbed.
    chat.ShowBoyBubbleChat(0);
    Pass(0.9);
    EXPECT_TRUE(his.IsShown()) << "his second line has its full second";
    Pass(0.2);
    EXPECT_FALSE(his.IsShown());
    EXPECT_TRUE(hers.IsShown());
    chat.HideGirlBubble();
    EXPECT_FALSE(hers.IsShown());
}

TEST_F(StoryLevelTest, SubtitlesSpeakThePlayersLanguage) {
    Play();
    // There is no German text, so de falls back to the English one. The shown text ends in a space
    // even when no picture follows.
    for (auto [language, text] : {std::pair{"th", "สวัสดี "}, {"ar", "مرحبا "}, {"de", "Hello "}}) {
        MutilLanguage::Instance().setLang(language);
        level->PlaySFXAtStep(0);
        auto& said = *At("Says/Body/Text").Get<Label>();
        EXPECT_EQ(said.text, text);
        EXPECT_EQ(said.LetterCount() > 4, true) << language;
    }
}

TEST_F(StoryLevelTest, BubblesShowTheirPicturesAfterTheText) {
    auto& bubble = *At("Says").Get<BubblesCtrl>();
    bubble.object->Show();
    // The picture list is split at its commas: 3 and 5 become sprite tags, the space before the 5
    // does no harm, and x is left out. The 0.5 is the time the bubble stays.
    bubble.SetInfo({"", "Look", "3, 5,x"}, 0.5f, false, true);
    EXPECT_EQ(bubble.textContent->text, "Look <sprite=3><sprite=5>");
    Pass(0.4);
    EXPECT_TRUE(Sees("Says"));
    Pass(0.2);
    EXPECT_FALSE(Sees("Says"));
}

}  // namespace
