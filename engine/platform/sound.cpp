#include "engine/platform/sound.h"

#include <SDL_mixer.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <map>
#include <memory>
#include <set>
#include <utility>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/thread_pool.h"
#include "engine/platform/device.h"

namespace Sound {

struct File {
    std::string name, path;
    float length = 0;
    Mix_Chunk* samples = nullptr;  // none until it was first played, and again once it had to make room
    bool isDecoding = false;
    double lastPlayed = 0;
};

struct Named {
    std::string name, folder;
    File* file = nullptr;  // none when there is no such sound
    int dataVersion = 0;   // in which it was found
};

namespace {
constexpr int samplesPerSecond = 44100, framesPerBuffer = 512, channelCount = 48;
constexpr int fadeWhenCut = 40;  // ms, against a click
constexpr size_t decodedBytesKept = 32 << 20;
constexpr int notYet = -2, streamChannel = -3;
constexpr float longestDecoded = 20;    // seconds; what lasts longer is music, and is decoded while it plays
constexpr double replacedWithin = 0.1;  // s: while a screen opens, one tune may follow another at once

struct Voice {
    const Source* source;
    File* file;
    float volume;
    bool loop, isOneShot;
    double startedAt;
    int channel = notYet;
};

using Samples = std::unique_ptr<Mix_Chunk, decltype(&Mix_FreeChunk)>;

std::map<std::pair<int, std::string>, File> files;                // by data version and path on disk
std::map<std::pair<std::string, std::string>, Named> namedClips;  // by name and folder
std::string language = "en";
std::vector<Voice> voices;
std::set<std::string, std::less<>> pauseReasons;
double pausedAt = 0, pausedSeconds = 0;
bool isSkipping = false;
/// Decodes beside the game, so that the first tap on something does not stutter. There while the sound is open.
std::unique_ptr<ThreadPool> decoder;
std::vector<std::pair<File*, std::future<Samples>>> decoding;
Mix_Music* stream = nullptr;  // the mixer plays one at a time

/// The device's clock without the pauses.
double Now() { return pauseReasons.empty() ? device.Now() - pausedSeconds : pausedAt; }

uint64_t LittleEndian(const char* bytes, int count) {
    uint64_t value = 0;
    while (count--) value = value << 8 | uint8_t(bytes[count]);
    return value;
}

/// The last page of an Ogg file tells how many samples the whole has.
double OggLength(std::ifstream& file, int64_t size) {
    constexpr int64_t largestPage = 65307;
    std::array<char, 64> head{};
    file.read(head.data(), head.size());
    std::string_view start(head.data(), size_t(file.gcount()));
    size_t identification = start.find("\x01vorbis");
    if (identification == start.npos || identification + 16 > start.size()) return 0;
    double rate = double(LittleEndian(&start[identification + 12], 4));

    std::string tail(size_t(std::min(size, largestPage)), 0);
    file.clear();
    file.seekg(size - int64_t(tail.size()));
    file.read(tail.data(), std::streamsize(tail.size()));
    size_t lastPage = tail.rfind("OggS");
    if (lastPage == tail.npos || lastPage + 14 > tail.size() || rate == 0) return 0;
    return double(LittleEndian(&tail[lastPage + 6], 8)) / rate;
}

double WavLength(std::ifstream& file, int64_t size) {
    double bytesPerSecond = 0;
    std::array<char, 8> chunk{};
    for (int64_t at = 12; file.seekg(at) && file.read(chunk.data(), chunk.size());) {
        int64_t length = int64_t(LittleEndian(&chunk[4], 4));
        if (!std::memcmp(chunk.data(), "data", 4))
            return bytesPerSecond ? double(std::min(length, size - at - 8)) / bytesPerSecond : 0;
        if (!std::memcmp(chunk.data(), "fmt ", 4)) {
            std::array<char, 12> format{};
            file.read(format.data(), format.size());
            bytesPerSecond = double(LittleEndian(&format[8], 4));
        }
        at += 8 + length + length % 2;
    }
    return 0;
}

float LengthOf(const std::string& path) {
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    int64_t size = file.tellg();
    file.seekg(0);
    double length = path.ends_with(".ogg") ? OggLength(file, size) : WavLength(file, size);
    if (length <= 0) LogError("no sound in " + path);
    return float(length);
}

/// A level looks for dozens of sounds at once, each in a dozen places: so folders are listed, once a second at most,
/// for voices may still be made beside the running game.
bool IsListed(const std::string& dataPath) {
    struct Listing {
        std::set<std::string, std::less<>> names;
        std::chrono::steady_clock::time_point until;
    };
    static Files::Kept<std::map<std::string, Listing, std::less<>>> listings;
    const size_t name = dataPath.rfind('/') + 1;
    Listing& listing = (*listings)[dataPath.substr(0, name)];
    if (const auto now = std::chrono::steady_clock::now(); now > listing.until)
        listing = {Files::NamesIn(dataPath.substr(0, name)), now + std::chrono::seconds(1)};
    return listing.names.contains(std::string_view(dataPath).substr(name));
}

File* FindFile(const std::string& name, const std::string& folder) {
    std::vector<std::string> places;
    for (auto& home : folder.empty() ? std::vector<std::string>{""} : std::vector<std::string>{folder + "/", ""})
        places.insert(places.end(), {home + "voices/" + language + "/", home + "voices/en/", home});
    places.insert(places.end(), {"sounds/", "music/"});
    for (bool trustsLists : {true, false}) {  // what is in none of them may be newer than they are
        for (auto& place : places) {
            for (const char* ending : {".ogg", ".wav"}) {
                if (trustsLists && !IsListed(place + name + ending)) continue;
                auto path = Files::Find(place + name + ending);
                if (!path) continue;
                auto [known, isNew] = files.try_emplace({Files::DataVersion(), *path});
                if (isNew) known->second = {name, *path, LengthOf(*path)};
                return &known->second;
            }
        }
    }
    return nullptr;
}

bool IsOver(const Voice& voice) { return !voice.loop && Now() >= voice.startedAt + voice.file->length; }

/// A channel that ended by itself may sound for someone else by now.
bool HoldsChannel(const Voice& voice) {
    if (voice.channel == streamChannel) return decoder && Mix_PlayingMusic();
    return decoder && voice.channel >= 0 && Mix_Playing(voice.channel) &&
           Mix_GetChunk(voice.channel) == voice.file->samples;
}

void ApplyVolume(const Voice& voice) {
    float share = voice.source->isMuted ? 0 : voice.volume * std::clamp(voice.source->volume, 0.f, 1.f);
    const int volume = int(std::lround(share * MIX_MAX_VOLUME));
    voice.channel == streamChannel ? Mix_VolumeMusic(volume) : Mix_Volume(voice.channel, volume);
}

/// False for what has to be decoded first: it is short, or another one is streamed.
bool LetStream(Voice& voice) {
    if (voice.file->length <= longestDecoded || std::ranges::count(voices, streamChannel, &Voice::channel))
        return false;
    // In a later frame, when it has not been replaced and the last one has faded.
    if (Now() < voice.startedAt + replacedWithin || Mix_PlayingMusic()) return true;
    Mix_FreeMusic(std::exchange(stream, Mix_LoadMUS(voice.file->path.c_str())));
    if (!stream) return false;
    voice.channel = streamChannel;
    ApplyVolume(voice);
    Mix_PlayMusic(stream, voice.loop ? -1 : 0);
    if (!pauseReasons.empty()) Mix_PauseMusic();
    return true;
}

Samples Decode(const std::string& path) {
    Samples samples(Mix_LoadWAV(path.c_str()), Mix_FreeChunk);
    if (!samples) LogError("cannot decode " + path + ": " + Mix_GetError());
    return samples;
}

void LetSound(Voice& voice) {
    if (!decoder || voice.channel != notYet || LetStream(voice)) return;
    if (!voice.file->samples) {
        if (std::exchange(voice.file->isDecoding, true)) return;
        decoding.emplace_back(voice.file, decoder->Run([path = voice.file->path] { return Decode(path); }));
        return;
    }
    voice.channel = Mix_PlayChannel(-1, voice.file->samples, voice.loop ? -1 : 0);
    if (voice.channel < 0) return;
    ApplyVolume(voice);
    if (!pauseReasons.empty()) Mix_Pause(voice.channel);
}

void Start(Voice voice) {
    if (isSkipping && !voice.loop) return;
    voice.file->lastPlayed = voice.startedAt;
    LetSound(voices.emplace_back(voice));
}

void FreeChannel(const Voice& voice) {
    if (!HoldsChannel(voice)) return;
    if (voice.channel == streamChannel) return (void)Mix_FadeOutMusic(fadeWhenCut);
    bool isHeard = Mix_Volume(voice.channel, -1) > 0;  // the mixer fades nothing that is silent
    isHeard ? Mix_FadeOutChannel(voice.channel, fadeWhenCut) : Mix_HaltChannel(voice.channel);
}

template <class Which>
void Cut(Which which) {
    std::erase_if(voices, [&](const Voice& voice) {
        if (!which(voice)) return false;
        FreeChannel(voice);
        return true;
    });
}

/// Keeps what was heard last within the memory set aside.
void MakeRoom() {
    std::vector<File*> decoded;
    size_t bytes = 0;
    for (auto& [path, file] : files) {
        if (!file.samples) continue;
        decoded.push_back(&file);
        bytes += file.samples->alen;
    }
    std::sort(decoded.begin(), decoded.end(), [](auto* a, auto* b) { return a->lastPlayed < b->lastPlayed; });
    for (File* file : decoded) {
        if (bytes <= decodedBytesKept) return;
        if (std::any_of(voices.begin(), voices.end(), [&](auto& voice) { return voice.file == file; })) continue;
        bytes -= file->samples->alen;
        Mix_FreeChunk(std::exchange(file->samples, nullptr));
    }
}

void TakeDecoded() {
    const size_t taken = std::erase_if(decoding, [](auto& one) {
        auto& [file, samples] = one;
        if (samples.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return false;
        file->samples = samples.get().release();
        file->isDecoding = !file->samples;  // what cannot be decoded is not tried again
        return true;
    });
    if (taken) MakeRoom();
}
}  // namespace

/// A download may replace the file while a level that uses it is open.
File* Clip::GetFile() const {
    if (named && named->dataVersion != Files::DataVersion()) Find(named->name, named->folder);
    return named ? named->file : nullptr;
}

const std::string& Clip::Name() const {
    static const std::string none;
    return named ? named->name : none;
}

float Clip::Length() const {
    File* file = GetFile();
    return file ? file->length : 0;
}

Clip Find(std::string_view name, std::string_view folder) {
    Clip clip;
    if (name.empty()) return clip;
    auto& named = namedClips[{std::string(name), std::string(folder)}];
    named = {std::string(name), std::string(folder), nullptr, Files::DataVersion()};
    named.file = FindFile(named.name, named.folder);
    clip.named = &named;
    return clip;
}

void SetLanguage(std::string_view code) {
    if (language == code) return;
    language = std::string(code);
    for (auto& [key, named] : namedClips) named.file = FindFile(named.name, named.folder);
}

void Source::Play() {
    Cut([this](const Voice& voice) { return voice.source == this && !voice.isOneShot; });
    if (clip.Length() > 0) Start({this, clip.GetFile(), 1, loop, false, Now()});
}

void Source::PlayOneShot(Clip once, float shotVolume) {
    if (once.Length() > 0) Start({this, once.GetFile(), std::clamp(shotVolume, 0.f, 1.f), false, true, Now()});
}

void Source::Stop() {
    Cut([this](const Voice& voice) { return voice.source == this; });
}

bool Source::IsPlaying() const {
    return std::any_of(voices.begin(), voices.end(),
                       [this](auto& voice) { return voice.source == this && !IsOver(voice); });
}

float Source::Position() const {
    for (auto& voice : voices)
        if (voice.source == this && !voice.isOneShot && !IsOver(voice))
            return float(std::fmod(Now() - voice.startedAt, double(voice.file->length)));
    return 0;
}

void Open() {
    if (decoder) return;
    if (Mix_OpenAudio(samplesPerSecond, AUDIO_S16SYS, 2, framesPerBuffer)) {
        LogWarning(std::string("no sound: ") + Mix_GetError());
        return;
    }
    Mix_AllocateChannels(channelCount);
    decoder = std::make_unique<ThreadPool>(1);
    for (auto& voice : voices) LetSound(voice);
}

void Close() {
    if (!decoder) return;
    Mix_HaltChannel(-1);
    Mix_HaltMusic();
    Mix_FreeMusic(std::exchange(stream, nullptr));
    decoder.reset();
    decoding.clear();
    for (auto& voice : voices) voice.channel = notYet;
    for (auto& [path, file] : files) {
        Mix_FreeChunk(std::exchange(file.samples, nullptr));
        file.isDecoding = false;
    }
    Mix_CloseAudio();
}

void Update() {
    // What is over by the clock may still ring for a moment: its channel ends by itself.
    std::erase_if(voices, IsOver);
    if (!decoder) return;
    TakeDecoded();
    for (auto& voice : voices) {
        LetSound(voice);
        if (HoldsChannel(voice)) ApplyVolume(voice);
    }
}

void SetPaused(std::string_view reason, bool paused) {
    double now = Now();
    bool wasPaused = !pauseReasons.empty();
    if (paused)
        pauseReasons.emplace(reason);
    else if (auto known = pauseReasons.find(reason); known != pauseReasons.end())
        pauseReasons.erase(known);
    bool isPaused = !pauseReasons.empty();
    if (isPaused == wasPaused) return;

    if (isPaused)
        pausedAt = now;
    else
        pausedSeconds = device.Now() - pausedAt;
    if (!decoder) return;
    isPaused ? Mix_Pause(-1) : Mix_Resume(-1);
    isPaused ? Mix_PauseMusic() : Mix_ResumeMusic();
}

void SetSkipping(bool skips) {
    if (skips) Cut([](const Voice& voice) { return !voice.loop; });
    isSkipping = skips;
}

std::vector<std::string> Playing() {
    std::vector<std::string> names;
    for (auto& voice : voices)
        if (!IsOver(voice)) names.push_back(voice.file->name);
    return names;
}

}  // namespace Sound
