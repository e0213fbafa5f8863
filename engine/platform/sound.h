// Audio clips and sources; main thread only. Playback positions follow the device's clock, so they are the same without
// an audio device.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class Data;
class Reader;

namespace Sound {

struct File;
struct Named;

/// A clip that was not found has length 0 and plays nothing. A voice clip follows the player's language.
class Clip {
  public:
    const std::string& Name() const;
    /// In seconds; read from the file's ends, so that asking costs no decoding.
    float Length() const;
    explicit operator bool() const { return GetFile(); }
    bool operator==(const Clip& other) const { return GetFile() == other.GetFile(); }

    /// Authored as a name; the data file's own folder is searched first.
    void Read(Reader& reader, const Data& data);

  private:
    friend Clip Find(std::string_view, std::string_view);
    friend class Source;
    File* GetFile() const;

    const Named* named = nullptr;
};

/// By its file's name without ending, such as "correct": first in `folder`, such as "levels/LevelStory/Level14", then
/// among what all share. In each, voices/LANGUAGE comes first, then voices/en.
Clip Find(std::string_view name, std::string_view folder = "");
/// Of the voices, as a code such as "vi".
void SetLanguage(std::string_view code);

class Source {
  public:
    Source() = default;
    Source(const Source&) = delete;
    Source& operator=(const Source&) = delete;
    ~Source() { Stop(); }

    /// Both take effect at the next Play.
    Clip clip;
    bool loop = false;
    /// From 0 to 1. At 0 playback continues silently.
    float volume = 1;
    /// Silences it without changing the volume.
    bool isMuted = false;

    /// Restarts the clip; running one-shots continue.
    void Play();
    /// Overlaps whatever this source plays, at a fraction of its volume.
    void PlayOneShot(Clip once, float shotVolume = 1);
    /// Cuts off whatever this source plays.
    void PlayAlone(Clip once) {
        Stop();
        PlayOneShot(once);
    }
    /// Cuts the one-shots too.
    void Stop();
    /// Its clip or a one-shot.
    bool IsPlaying() const;
    /// Seconds into its clip, 0 when that does not play.
    float Position() const;
};

/// Opens the audio device. Without one the game runs silently.
void Open();
void Close();
/// Once a frame.
void Update();
/// Pauses all sound while any reason holds, such as an ad or the app being in the background.
void SetPaused(std::string_view reason, bool paused);
/// While time is skipped, only what loops can be heard: the rest is cut off, and nothing new begins.
void SetSkipping(bool skips);
/// Names of the clips now playing, oldest first.
std::vector<std::string> Playing();

}  // namespace Sound
