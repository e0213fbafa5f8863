// Somebody with two lines of a second each, and a pool that lends the bubbles.
#include "core/characters/text_sound_ctrl.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "core/audio/audio_ctrl.h"
#include "core/level/character_controller.h"
#include "core/scenery/object_pool.h"
#include "engine/base/files.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "tests/support/tone.h"
#include "tests/support/world.h"

namespace {

// The second voiceText has no words, so a valid ID without text can be told from one beyond the
// list. The speaker is its own target and sound source, which puts the bubbles it is lent below
// it.
const char* const stage = R"(
object: Stage
children:
  - object: Pools
    components: [MyPool::PoolManager: {ListPool: Effects}]
    children:
      - object: Effects
        components: [MyPool::SpawnPool: {prefabs: [{prefab: Bubbles}, {prefab: StarBurst2D}]}]
        children:
          - {object: Bubbles, hidden: true, components: [BubblesCtrl]}
          - {object: StarBurst2D, hidden: true}
  - object: Speaker
    at: [2, 1]
    components:
      - SoundSource
      - CharacterController: {spawnTextPos: Speaker, voiceText: [{DemoValue: Ouch}, {}]}
      - TextSoundCtrl:
          target: Speaker
          audioSource: Speaker
          audioMultiOthers: [{soundMultis: [one]}]
          contentSoundTextBubbles:
            - {contentBubble: {DemoValue: First}, soundMulti: {soundMultis: [one]}}
            - {contentBubble: {DemoValue: Second}, soundMulti: {soundMultis: [one]}}
)";

class TextSoundCtrlTest : public testing::Test {
  protected:
    // The folder and its sound come first and the clock is set to 0 before the stage is built. The
    // two pointers lead into the scene and are of no use once a test has destroyed the speaker.
    void SetUp() override {
        Files::SetDataFolders({folder});
        Files::Write(folder + "/sounds/one.wav", Tone(1));
        device.UseSteppedClock(0);
        scene.Root().Adopt(BuildObject(Data::Parse(stage, "stage.yaml"), ""));
        speaker = scene.Root().FindBelow("Speaker");
        says = speaker->Get<TextSoundCtrl>();
    }
    void TearDown() override {
        ResetWorld();
        std::filesystem::remove_all(folder);
    }
    static void Pass(double seconds) {
        // Time advances in steps of 0.05, the clock before the scene. The small remainder keeps
        // rounding errors from adding a step: 0.95 takes 19 steps, not 20.
        for (double left = seconds; left > 1e-6; left -= 0.05) {
            device.Step(0.05);
            scene.Frame(0.05);
        }
    }
    // Looks only below the speaker, so the bubble that waits in the pool is not counted.
    int Bubbles() const { return int(speaker->GetAllBelow<BubblesCtrl>(false).size()); }

    // The process number keeps test processes that run at the same time out of each other's files.
    std::string folder = testing::TempDir() + "text_sound_ctrl_test_" + std::to_string(getpid());
    Object* speaker = nullptr;
    TextSoundCtrl* says = nullptr;
};

TEST_F(TextSoundCtrlTest, ABubbleLastsAsLongAsItsLineHeardOrNot) {
    // With the sound off, the bubble must still go by the length of the clip: there at 0.95
    // seconds, gone at 1.05.
    for (bool isHeard : {true, false}) {
        AudioCtrl::Instance().EnableSound(isHeard);
        says->PlayBubbles(0, true);
        Pass(0.95);
        EXPECT_EQ(Bubbles(), 1);
        Pass(0.1);
        EXPECT_EQ(Bubbles(), 0);
    }
}

TEST_F(TextSoundCtrlTest, OneSpeaksOneLineAtATime) {
    says->PlayBubbles(0, true);
    says->PlayBubbles(1, false);
    EXPECT_EQ(Bubbles(), 1);
    EXPECT_EQ(Sound::Playing().size(), 1u);
    says->PlayBubbles(-1, true);
    says->PlayBubbles(7, true);
    EXPECT_EQ(Bubbles(), 1) << "no such line";
    says->PlayOneShot(0);
    EXPECT_EQ(Bubbles(), 0) << "cut off by another sound";
    says->PlayBubbles(0, true);
    says->PlaySoundBubbles(1);
    EXPECT_EQ(Bubbles(), 0) << "this line is only heard";
}

TEST_F(TextSoundCtrlTest, ItsBubbleGoesWithTheSpeaker) {
    says->PlayBubbles(0, true);
    // The bubble is below the speaker at this moment and would be lost to the pool if it were
    // simply destroyed along with it.
    speaker->Destroy();
    Pass(0.1);
    auto pool = MyPool::PoolManager::Pool();
    auto bubble = pool->Spawn("Bubbles", {}, &scene.Root());
    ASSERT_TRUE(bubble && bubble->IsActive()) << "the pool has one for the next speaker";
}

TEST_F(TextSoundCtrlTest, DelaysRunInRealTimeAndEndWithTheirOwner) {
    int calls = 0;
    // Held until the test ends, yet the delay of 0.25 seconds has to run out between 0.2 and 0.3.
    TimeHold hold{"the test"};
    DelayAction::SetActionDelay(*says, [&] { ++calls; }, 0.25f);
    Pass(0.2);
    EXPECT_EQ(calls, 0);
    Pass(0.1);
    EXPECT_EQ(calls, 1);
    DelayAction::SetActionDelay(*says, [&] { ++calls; }, 0.25f);
    // The second delay is still pending here. Its owner goes first, so the count has to stay at 1.
    speaker->Destroy();
    Pass(0.5);
    EXPECT_EQ(calls, 1);
}

TEST_F(TextSoundCtrlTest, ATextStaysAsLongAsItsClip) {
    auto& text = scene.Root().AddChild("Text");
    text.Hide();
    DelayAction::PlayDelaySound(*says, &text, Sound::Find("one"), nullptr);
    EXPECT_TRUE(text.IsShown());
    // Far longer than the clip of one second, so this shows that the text goes, not the exact
    // moment.
    Pass(5);
    EXPECT_FALSE(text.IsShown());
}

TEST_F(TextSoundCtrlTest, CharactersSayWhatTheyHave) {
    auto character = speaker->Get<CharacterController>();
    character->PlayText(1, 1);
    character->PlayText(5, 1);
    // Both calls must be reported, the entry without words as well as the missing one, and neither
    // may bring up a bubble.
    ExpectErrors({"voice text with ID 1", "voice text with ID 5"});
    EXPECT_EQ(Bubbles(), 0);
    character->PlayText(0, 0.5f);
    EXPECT_EQ(Bubbles(), 1);
    Pass(0.6);
    EXPECT_EQ(Bubbles(), 0);
}

}  // namespace
