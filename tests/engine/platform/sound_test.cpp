/*
 * Checks how sounds are found, timed, paused and let go, with generated tones whose differing
 * lengths tell which file was picked. The fixture writes those files into its own folder and puts
 * the device on a stepped clock, so time passes only where a test calls Pass. Only the last test
 * calls Sound::Open; in the others, positions and the list of playing clips must come right from
 * the clock alone.
 */
#include "engine/platform/sound.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <thread>

#include "engine/base/files.h"
#include "engine/base/format.h"
#include "engine/platform/device.h"
#include "tests/support/tone.h"
#include "tests/support/world.h"

namespace {
class SoundTest : public testing::Test {
  protected:
    // The folder member is declared further down but is already set here, since members are
    // initialized before the constructor's body. Both bells differ in length (1 and 3), as do both
    // hellos (0.5 and 0.75), so a wrong pick shows up as a wrong length.
    SoundTest() {
        Files::SetDataFolders({folder});
        Files::Write(folder + "/sounds/bell.wav", Tone(1));
        Files::Write(folder + "/sounds/knock.wav", Tone(0.25));
        Files::Write(folder + "/music/tune.wav", Tone(2));
        Files::Write(folder + "/levels/L1/bell.wav", Tone(3));
        Files::Write(folder + "/levels/L1/voices/en/hello.wav", Tone(0.5));
        Files::Write(folder + "/levels/L1/voices/ja/hello.wav", Tone(0.75));
        device.UseSteppedClock(0);
    }
    ~SoundTest() override {
        ResetWorld();
        std::filesystem::remove_all(folder);
    }

    // The clock must step first, so that Update works with the new time.
    static void Pass(double seconds) {
        device.Step(seconds);
        Sound::Update();
    }

    // The process id keeps test processes that run side by side out of each other's files.
    std::string folder = testing::TempDir() + "sound_test_" + std::to_string(getpid());
};

TEST_F(SoundTest, ClipsAreFoundInTheLevelFirst) {
    // A length of 0 stands for a clip that must not be found: hello exists only inside the level,
    // "Bell" differs from bell by its capital, and an empty name matches nothing.
    struct {
        const char *name, *level;
        float length;
    } cases[] = {
        {"bell", "", 1}, {"bell", "levels/L1", 3},    {"knock", "levels/L1", 0.25},
        {"tune", "", 2}, {"hello", "levels/L1", 0.5}, {"hello", "", 0},
        {"Bell", "", 0}, {"", "levels/L1", 0},
    };
    for (auto& [name, level, length] : cases) {
        auto clip = Sound::Find(name, level);
        EXPECT_FLOAT_EQ(clip.Length(), length) << name << " in " << level;
        EXPECT_EQ(bool(clip), length > 0);
    }
    EXPECT_EQ(Sound::Find("bell"), Sound::Find("bell", "levels/none"));
}

TEST_F(SoundTest, AClipOutlastsItsFileWhereADownloadReplacesThat) {
    const std::string older = folder + "/older", newer = folder + "/newer";
    Files::Write(older + "/sounds/knock.wav", Tone(0.5));
    Files::Write(newer + "/sounds/knock.wav", Tone(0.75));
    Files::SetOverlayFolders({older});
    // The length is first asked for after the older folder is gone. The 0.75 can then come only
    // from the newer one, not from the older 0.5 or the base folder's 0.25, so a clip has to
    // follow the overlay set last.
    const Sound::Clip clip = Sound::Find("knock");
    Files::SetOverlayFolders({newer});
    std::filesystem::remove_all(older);
    EXPECT_FLOAT_EQ(clip.Length(), 0.75);
}

TEST_F(SoundTest, VoicesFollowTheLanguage) {
    auto hello = Sound::Find("hello", "levels/L1"), bell = Sound::Find("bell");
    // Both clips are found once, before the loop, so a change of language must reach clips already
    // held. There is no vi folder, so that case gets the 0.5 of en.
    for (auto [language, length] : {std::pair("ja", 0.75f), {"vi", 0.5f}, {"en", 0.5f}}) {
        Sound::SetLanguage(language);
        EXPECT_FLOAT_EQ(hello.Length(), length) << language;
        EXPECT_FLOAT_EQ(bell.Length(), 1);
    }
}

TEST_F(SoundTest, ASourcePlaysByTheClock) {
    Sound::Source source;
    source.clip = Sound::Find("bell");
    source.Play();
    Pass(0.5);
    EXPECT_FLOAT_EQ(source.Position(), 0.5);
    // One-shots overlap the main clip and each other, so tune is listed twice, while the empty
    // clip adds nothing. After another 0.5 the bell reaches its full 1 and drops out, but the
    // tunes of 2 keep the source playing until Stop ends them too.
    source.PlayOneShot(Sound::Find("tune"));
    source.PlayOneShot(Sound::Find("tune"));
    source.PlayOneShot({});
    EXPECT_EQ(Sound::Playing(), (std::vector<std::string>{"bell", "tune", "tune"}));
    Pass(0.5);
    EXPECT_EQ(Sound::Playing(), (std::vector<std::string>{"tune", "tune"}));
    EXPECT_TRUE(source.IsPlaying());
    source.Stop();
    EXPECT_FALSE(source.IsPlaying());

    source.loop = true;
    source.Play();
    // Seven whole rounds of the 1 second bell and a quarter: 7.25 leaves a position of 0.25.
    Pass(7.25);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_FLOAT_EQ(source.Position(), 0.25);
    source.Play();
    EXPECT_FLOAT_EQ(source.Position(), 0) << "played again it begins anew";
    EXPECT_EQ(Sound::Playing().size(), 1u);
}

TEST_F(SoundTest, SilenceAndPausesKeepTheTiming) {
    Sound::Source source;
    source.isMuted = true;
    source.clip = Sound::Find("bell");
    source.Play();
    Pass(0.4);
    // Each pause has its own name, and sound moves on only when both are lifted. The 20 seconds in
    // between leave the position at 0.4; then 0.5 more gives 0.9, and another 0.2 runs past the
    // end at 1.
    Sound::SetPaused("advertisement", true);
    Sound::SetPaused("background", true);
    Pass(10);
    Sound::SetPaused("advertisement", false);
    Pass(10);
    EXPECT_FLOAT_EQ(source.Position(), 0.4);
    Sound::SetPaused("background", false);
    Pass(0.5);
    EXPECT_FLOAT_EQ(source.Position(), 0.9);
    Pass(0.2);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(SoundTest, NothingPlaysOnWithoutItsSource) {
    {
        Sound::Source source;
        source.loop = true;
        source.clip = Sound::Find("bell");
        source.Play();
        source.PlayOneShot(Sound::Find("knock"));
    }
    EXPECT_TRUE(Sound::Playing().empty());
}

// The real mixer on a loudspeaker that swallows everything; the file's cut-off end must not upset it either.
TEST_F(SoundTest, ALoudspeakerChangesNothing) {
    // SDL reads this when its audio starts, so it has to be set before Sound::Open.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    Files::Write(folder + "/sounds/cut.wav", Tone(1).substr(0, 5000));
    Files::Write(folder + "/music/symphony.wav", Tone(60));  // too long to be decoded at once
    constexpr int speeches = 10;                             // more than is kept in memory
    const std::string speech = Tone(20, 44100);
    for (int i = 0; i < speeches; ++i) Files::Write(folder + Format("/sounds/speech{0}.wav", i), speech);
    Sound::Source music, symphony, effects;
    music.clip = Sound::Find("tune");
    symphony.clip = Sound::Find("symphony");
    music.loop = symphony.loop = true;
    music.Play();
    symphony.Play();
    Sound::Open();
    for (int frame = 0; frame < 50; frame++) {
        effects.PlayOneShot(Sound::Find(frame % 2 ? "knock" : "cut"), 0.5);
        effects.PlayOneShot(Sound::Find(Format("speech{0}", frame % speeches)));
        // Runs through -1, 0, 1 and 2, so volumes below zero and above one are tried as well.
        music.volume = float(frame % 4 - 1);
        Sound::SetPaused("advertisement", frame % 5 == 4);
        if (frame % 7 == 6) effects.Stop();
        if (frame % 8 == 7) symphony.Play();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        Pass(0.1);
    }
    // The last frame is 49, and 49 % 5 is 4, so the loop ends paused.
    Sound::SetPaused("advertisement", false);
    EXPECT_TRUE(music.IsPlaying());
    Sound::Close();
    EXPECT_TRUE(music.IsPlaying());
}
}  // namespace
