/*
 * Plays generated WAV files through the AudioCtrl service and checks the outcome mostly by the
 * names that Sound::Playing() reports. The fixture writes its files first, switches the device to
 * a stepped clock and only then asks for the service, which starts the menu tune BG1 by itself.
 * After that, time moves just by Pass, so lengths and delays can be checked exactly. Tests that
 * want silence first have to stop the music.
 */
#include "core/audio/audio_ctrl.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "core/audio/sound_source.h"
#include "engine/base/files.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "tests/support/tone.h"
#include "tests/support/world.h"

namespace {
class AudioCtrlTest : public testing::Test {
  protected:
    AudioCtrlTest() {
        Files::SetDataFolders({folder});
        Files::Write(folder + "/music/BG1.wav", Tone(8));
        Files::Write(folder + "/sounds/correct.wav", Tone(0.5));
        Files::Write(folder + "/sounds/rain.wav", Tone(2));
        device.UseSteppedClock(0);
        audio = &AudioCtrl::Instance();
    }
    ~AudioCtrlTest() override {
        ResetWorld();
        std::filesystem::remove_all(folder);
    }

    // The device clock and the scene move together: sounds run on the first, while delayed
    // one-shots count the scene's time and so stand still under a TimeHold.
    static void Pass(double seconds) {
        device.Step(seconds);
        scene.Frame(seconds);
    }
    using Names = std::vector<std::string>;

    // The process id keeps test processes that run side by side out of each other's files.
    std::string folder = testing::TempDir() + "audio_ctrl_test_" + std::to_string(getpid());
    AudioCtrl* audio = nullptr;
};

TEST_F(AudioCtrlTest, TheMenuTunePlaysAtOnceAndOnlyOnceHoweverManyServicesThereAre) {
    scene.Root().AddChild("Second").Add<AudioCtrl>();
    Pass(0.1);
    EXPECT_EQ(Sound::Playing(), Names{"BG1"});
    EXPECT_EQ(scene.Root().Find("Second"), nullptr);
    EXPECT_EQ(&AudioCtrl::Instance(), audio);
    audio->StopMusic();
    audio->resetAudio();
    EXPECT_EQ(Sound::Playing(), Names{"BG1"});
}

TEST_F(AudioCtrlTest, OneShotsWaitInGameTimeAndAreRefusedWhileSoundsAreOff) {
    audio->StopMusic();
    audio->PlayOneShot("correct", 1, 0.3f);
    audio->PlayOneShot("no such sound");
    TimeHold hold{"the test"};
    Pass(0.3);
    EXPECT_EQ(Sound::Playing(), Names{});
    hold.End();
    // The held 0.3 seconds did not count, so 0.1 of the delay is left when sounds go off. The
    // later Pass(0.1) completes it.
    Pass(0.2);
    audio->EnableSound(false);
    audio->PlayOneShot("correct");
    audio->PlayUIOneShot("correct", 1, 0.1f);
    EXPECT_EQ(Sound::Playing(), Names{});
    Pass(0.1);
    EXPECT_EQ(Sound::Playing(), Names{"correct"}) << "it was asked for while sounds were on";

    audio->EnableSound(true);
    audio->PlayOneShot("correct", 1, 0.2f);
    audio->PlayUIOneShot("correct", 1, 0.2f);
    audio->CancelDelayedSounds();
    Pass(0.3);
    Pass(0.3);
    EXPECT_EQ(Sound::Playing(), Names{});
}

TEST_F(AudioCtrlTest, AClipLoopsOnceUntilItIsStopped) {
    auto rain = Sound::Find("rain");
    audio->EnableSound(false);
    audio->PlaySoundWithLoop(rain, 0.5f);
    audio->PlaySoundWithLoop(rain, 1);
    // The clip lasts 2 seconds, so after 5 it can only be running because it loops. It is listed
    // once although it was asked for twice.
    Pass(5);
    EXPECT_EQ(Sound::Playing(), (Names{"BG1", "rain"})) << "unheard, yet running";
    audio->StopSoundLoop(rain);
    audio->StopSoundLoop(rain);
    EXPECT_EQ(Sound::Playing(), Names{"BG1"});

    audio->EnableSound(true);
    audio->PlaySoundWithLoop(rain, 1);
    audio->PlayOneShot("correct");
    audio->PlayOneShot("correct", 1, 0.1f);
    audio->PlayUIOneShot("correct");
    audio->StopAll();
    Pass(0.2);
    EXPECT_EQ(Sound::Playing(), Names{"correct"}) << "the interface's own";
}

TEST_F(AudioCtrlTest, AThingsOwnSoundFollowsTheSwitch) {
    Files::Write(folder + "/levels/L1/radio.yaml",
                 "object: Radio\nsound: {clip: song, loop: true, playOnAwake: true}\n");
    Files::Write(folder + "/levels/L1/song.wav", Tone(3));
    audio->StopMusic();
    audio->EnableSound(false);
    auto radio = Instantiate("levels/L1/radio.yaml", scene.Root());
    ASSERT_TRUE(radio);
    auto source = radio->Get<SoundSource>();
    EXPECT_TRUE(source->isMuted);
    Pass(4);
    // The clip is 3 seconds long and 4 have passed, so the second round stands at 1.
    EXPECT_FLOAT_EQ(source->Position(), 1) << "switched off it keeps its time";
    audio->EnableSound(true);
    EXPECT_FALSE(source->isMuted);
    radio->Hide();
    EXPECT_EQ(Sound::Playing(), Names{});
}
}  // namespace
