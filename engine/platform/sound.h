// Sounds by name and the sources that play them, on the main thread.
// What is heard follows the device's clock: without a loudspeaker every length and position is the same.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class Data;
class Reader;

namespace Sound {

struct File;
struct Named;

/// One that was not found has length 0 and plays nothing. A spoken one follows the player's language.
class Clip {
  public:
    const std::string& Name() const;
    /// In seconds; read from the file's ends, so that asking costs no decoding.
    float Length() const;
    explicit operator bool() const { return GetFile(); }
    bool operator==(const Clip& other) const { return GetFile() == other.GetFile(); }

    /// Written as a name, looked for in the data's own folder first.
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

    /// Both count from the next Play on.
    Clip clip;
    bool loop = false;
    /// 0 to 1. At 0 all runs on unheard, and can be heard again later.
    float volume = 1;
    /// As volume 0, beside whatever the volume is.
    bool isMuted = false;

    /// From the beginning; one-shots that are under way go on.
    void Play();
    /// Beside whatever this source plays already, at a share of its volume.
    void PlayOneShot(Clip once, float shotVolume = 1);
    /// Cuts the one-shots too.
    void Stop();
    /// Its clip or a one-shot.
    bool IsPlaying() const;
    /// Seconds into its clip, 0 when that does not play.
    float Position() const;
};

/// Starts to be heard. Without a loudspeaker the game goes on in silence.
void Open();
void Close();
/// Once a frame.
void Update();
/// All sound stands still while any reason holds, such as an advertisement or the app in the background.
void SetPaused(std::string_view reason, bool paused);
/// Names of the clips now playing, oldest first.
std::vector<std::string> Playing();

}  // namespace Sound
