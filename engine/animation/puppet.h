// The runtime state of a skeleton: tracks, skins and pose. Independent of scenes; the Skeleton component draws it.
//
//     Puppet anna(SkeletonData::Load("characters/anna.yaml"));
//     anna.Play("walk", true);
//     anna.Wear("mood", "happy");
//     anna.Advance(seconds);
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/skeleton_data.h"
#include "engine/graphics/art.h"

class Puppet {
  public:
    explicit Puppet(std::shared_ptr<const SkeletonData> data);
    const SkeletonData& Figure() const { return *data; }
    /// Switches to other skeleton data, in the setup pose and with empty tracks.
    void Become(std::shared_ptr<const SkeletonData> other);

    // Tracks. Higher ones override lower ones. An unknown animation is logged and changes nothing. A one-shot holds its
    // last pose. Without a mix time, the data's default is used.

    static constexpr float defaultMix = -1;
    bool Play(std::string_view animation, bool loop, int track = 0, float mix = defaultMix);
    /// After what was queued last: `delay` seconds from its start, or at its end when the delay is not above 0.
    bool Queue(std::string_view animation, bool loop, int track = 0, float delay = 0, float mix = defaultMix);
    /// Fades the track out.
    void PlayEmpty(int track, float mix);
    void QueueEmpty(int track, float mix, float delay);
    /// Leaves the pose as it stands.
    void ClearTrack(int track);
    void ClearTracks();
    /// The name as it was requested; empty when nothing plays.
    std::string_view Playing(int track = 0) const;
    bool IsLooping(int track = 0) const;
    float timeScale = 1;
    std::function<void(const std::string& event)> onEvent;

    // Skins and slots. What code sets stays until an animation keys it or the setup pose is restored.

    /// Over the figure's own clothes; false when there is no such skin. An empty name takes the skin off.
    bool SetSkin(std::string_view name);
    void SetSkin(Skin worn);
    /// The same, and restores the setup pose; what plays goes on from there.
    bool ChangeSkin(std::string_view name);
    /// A new skin of this name from several, later ones over earlier ones. Unknown ones are logged and returned.
    std::vector<std::string> SetSkins(std::string name, const std::vector<std::string>& merged);
    const Skin& GetSkin() const { return skin; }
    /// `Wear("hat", "cap red")`, `Wear("mood", "sad")`, `Wear("hat", "none")`
    bool Wear(std::string_view kind, std::string_view what);
    /// A name may stand for several slots; false when there is none.
    bool SetSlotAlpha(std::string_view slot, float alpha);
    void SetAllSlotsAlpha(float alpha);
    /// Of the first slot of that name.
    Color SlotColor(std::string_view slot) const;
    std::string_view Showing(std::string_view slot) const;
    /// An empty name clears the slot.
    bool SetAttachment(std::string_view slot, std::string_view attachment);
    void RestBones();
    void RestSlots();
    void Rest() {
        RestBones();
        RestSlots();
    }

    void Advance(float seconds);
    /// Applies the tracks to the pose without advancing time.
    void Apply();

    // The resulting pose, in the figure's own space

    /// A bone's transform.
    Affine Place(int bone) const;
    /// Overrides a bone's position until it is released.
    void Hold(int bone, Affine place) { held[bone] = place; }
    void LetGo(int bone) { held.erase(bone); }

    struct Piece {
        int slot;
        std::shared_ptr<Art> art;
        Rect frame;    // of the art, before `place`
        Affine place;  // in the figure's own space
        Color color;
        Swell swell;
    };
    /// Back to front.
    std::vector<Piece> Pieces() const;

    /// Offsets breathing and blinking, so that figures are not in step.
    float lifeTime = 0;

  private:
    struct Entry {
        std::string name;
        const Animation* animation = nullptr;  // null: an empty animation
        bool loop = false;
        float mix = 0, delay = 0;
        float time = 0;

        float LocalTime() const;
    };
    struct Track {
        std::deque<Entry> playing;  // the last one is current; those before it fade out
        std::deque<Entry> queued;
    };
    struct Look {
        std::string shows, rest;
        std::vector<Ink> inks;
        // Resolved when it is first drawn:
        bool isFound = false;
        std::shared_ptr<Art> art;
        Rect frame;
        Affine place;  // on the bone
    };

    bool Find(std::string_view animation, bool loop, float mix, Entry& entry) const;
    void Start(Track& track, Entry entry);
    void Add(Track& track, Entry entry);
    void AdvanceTrack(Track& track, float seconds, std::vector<std::string>& events);
    void Mix(const Track& track, std::vector<float>& base);
    void Change(const Track& track);
    void Show(int slot, const std::string& name);
    void FindArt(int slot) const;
    void SetColor(int slot, Color color);
    void PutOn(const Skin& worn);
    bool TakeLook(std::string_view slot, std::string_view name);
    void Dress();
    void PlaceBones();

    std::shared_ptr<const SkeletonData> data;
    const Animation* life = nullptr;  // plays on top of all others
    std::map<int, Track> tracks;
    Skin clothes, skin;
    std::vector<float> values;  // by SkeletonData::ValueOf and ColorOf
    std::vector<float> living;  // with breathing and blinking added
    // In the last frame:
    std::vector<int> driven;          // values that a track moved
    std::vector<int> shownByTrack;    // slots
    mutable std::vector<Look> looks;  // by slot
    std::vector<std::pair<int, int>> order;
    std::vector<Affine> places;
    std::map<int, Affine> held;
};
