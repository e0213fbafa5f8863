// What a jointed figure is made of: bones, slots, skins and animations, read from a YAML file.
// data/characters/person.yaml uses all of the format.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/curve.h"
#include "engine/base/data.h"
#include "engine/base/geometry.h"

template <class Value>
using ByName = std::map<std::string, Value, std::less<>>;

/// The animated channels of a bone, all relative to its setup pose.
enum BoneValue { Angle, X, Y, ScaleX, ScaleY, StretchX, StretchY, SwellNear, SwellFar, BoneValues };

/// Many figures are like another one: what they do not change, they share with it.
template <class T>
class Shared {
  public:
    const T& operator*() const { return *value; }
    const T* operator->() const { return value.get(); }
    T& Change() {
        if (value.use_count() > 1) value = std::make_shared<T>(*value);
        return *value;
    }

  private:
    std::shared_ptr<T> value = std::make_shared<T>();
};

/// How much wider a bone's pictures are near its joint and near its far end: a belly, broad shoulders.
struct Swell {
    Vector2 widths = {1, 1};
    float length = 0;  // from the joint to the far end, along y

    bool IsEven() const { return length == 0 || widths == Vector2{1, 1}; }
    float WidthAt(float y) const;
};

struct Bone {
    std::string name;
    int parent = -1;
    Vector2 at;
    float angle = 0;
    Vector2 scale = {1, 1};    // inherited by its children
    Vector2 stretch = {1, 1};  // of its own pictures and the places of its joints
    Swell swell;
    bool upright = false;   // neither turns nor reflects with its parent: what a hand holds
    bool mirrored = false;  // the left one of a pair: from here on the limb reflects the right one
};

struct Slot {
    std::string name, folder;  // a pair shares its drawings
    int bone = 0;
    std::string shows;  // the attachment when nothing is worn there
    float width = 0;    // of other pictures that are put here, in pixels; 0: it shows only its own drawings
};

/// A picture laid on a bone, in the figure's pixels.
struct Attachment {
    std::string art;
    Vector2 at;
    float angle = 0;
    float width = 0;  // 0: as it was drawn, with the bone's joint at the drawing's origin
};

/// A colour of the drawings, and the one they get instead.
struct Ink {
    Color drawn, now;
    bool operator==(const Ink&) const = default;
};

/// Attachments and colours by slot. A later entry replaces an earlier one for the same slot.
class Skin {
  public:
    struct Piece {
        int slot;
        std::string shows;  // empty: nothing
        std::vector<Ink> inks;
    };

    explicit Skin(std::string name = {}) : name(std::move(name)) {}
    void Add(const Skin& other);
    void Add(Piece piece);
    void Add(Ink ink);

    std::string name;
    std::vector<Piece> pieces;
    std::vector<Ink> inks;  // of the whole figure
};

/// The end of a limb of two bones is brought to a point on another bone. The angles are worked out for each figure
/// when it is read, so that one pose fits every build.
struct Reach {
    int end = 0, target = 0;
    Vector2 point;
    float bend = -1;       // sign of the middle joint's angle
    float lengthened = 1;  // by this factor, because the limb was too short
};

/// A partial pose: only the values that it names.
struct Pose {
    std::vector<std::pair<int, float>> values;          // by SkeletonData::ValueOf and ColorOf
    std::vector<std::pair<int, std::string>> showings;  // slot and what it shows
    std::vector<std::pair<int, int>> order;             // slot and the slot that it lies upon
    std::vector<Reach> reaches;

    void Add(const Pose& later);
};

struct Animation {
    struct Move {
        int value;
        float base = 0;  // the base pose, to which the keys are relative
        Curve curve;
    };

    std::string name;
    float length = 1;
    bool once = false;  // does not loop
    std::vector<Move> moves;
    std::vector<std::pair<float, Pose>> changes;  // of showings and order
    std::vector<std::pair<float, std::string>> events;
    std::vector<Reach> reaches;
    std::vector<int> origin;  // the middle of these bones lies at the figure's origin, such as the seat on a chair
};

class SkeletonData {
  public:
    /// Cached; nullptr, with an error logged, when there is no such figure.
    static std::shared_ptr<const SkeletonData> Load(std::string_view dataPath);
    /// By its name: a figure of that folder, or else a shared one. nullptr when there is neither.
    static std::shared_ptr<const SkeletonData> Find(const std::string& folder, const std::string& name);
    /// Loads the figures that a scene names, so that building it takes less time.
    static void LoadCast(const Data& scene);
    /// Drops what Load has kept of a folder.
    static void Forget(const std::string& dataFolder);
    /// Reads a figure that is authored inline.
    static std::shared_ptr<const SkeletonData> Read(const Data& data);

    int FindBone(std::string_view name) const;
    /// One name may stand for several slots, such as both halves of a hairdo.
    std::vector<int> FindSlots(std::string_view name) const;
    const Animation* FindAnimation(std::string_view name) const;
    const Skin* FindSkin(std::string_view name) const;
    std::optional<Attachment> FindAttachment(int slot, std::string_view name) const;
    /// `dress`, `striped red white`: which one, then its colours. A colour alone takes the plain one.
    std::optional<Skin> FindClothing(std::string_view kind, std::string_view what) const;

    /// Every joint in the figure's pixels, for these values. `held` bones are where it says, in units.
    void PlaceBones(const std::vector<float>& values, const std::map<int, Affine>& held,
                    std::vector<Affine>& places) const;
    Vector2 StretchOf(int bone, const std::vector<float>& values) const;
    Swell SwellOf(int bone, const std::vector<float>& values) const;

    /// Names of the prepared mixes of a kind, such as all moods.
    std::vector<std::string> Variants(std::string_view kind) const;

    // All that animates is one list of numbers: some for each bone, then red, green, blue and alpha for each slot.
    static int ValueOf(int bone, BoneValue value) { return bone * BoneValues + value; }
    int ColorOf(int slot) const { return int(bones.size()) * BoneValues + slot * 4; }

    std::string folder;  // of its file: its own pictures lie there
    float pixelsPerUnit = 100;
    float mix = 0.15f;        // seconds from one animation to the next, where the caller does not say
    std::vector<Bone> bones;  // parents first
    std::vector<Slot> slots;
    std::vector<int> order;  // of the slots, back to front
    Skin clothes;            // worn beneath every skin
    int standing = -1;       // this bone is lowered or lifted until the lowest foot stands on the ground
    std::vector<int> feet;
    int anchor = -1;  // this bone is moved to where an animation wants its origin
    ByName<Skin> skins;
    Shared<ByName<Animation>> animations;
    ByName<std::string> otherNames;  // animation aliases
    /// Slots that scenes speak of and that are clothes here: what to wear for each attachment, or for `shown` and
    /// `hidden`.
    Shared<ByName<ByName<Skin>>> looks;
    Shared<std::vector<ByName<Attachment>>> attachments;
    Shared<ByName<std::string>> drawings;  // data paths by "folder/name"

  private:
    friend class SkeletonReader;

    /// A kind of clothing or feature: the slots that it fills, and variants that mix drawings of several names.
    struct Wardrobe {
        std::vector<int> slots;
        std::string ink;  // that its first colour replaces, where that is not the cloth's
        ByName<std::vector<std::pair<int, std::string>>> variants;
    };
    std::vector<Color> FindColors(std::string_view word) const;
    std::vector<Ink> FindInks(std::string_view ink, std::string_view color) const;
    /// The attachments that a word such as `happy` or `long` selects; null for an unknown word.
    std::vector<std::pair<int, std::string>> FindVariant(std::string_view kind, const std::string& word) const;

    Shared<ByName<Wardrobe>> wardrobes;
    ByName<std::vector<int>> slotNames;
    Shared<ByName<Pose>> poses;
    ByName<std::vector<Color>> inks;    // light, dark and perhaps halfway between, as drawn
    ByName<std::vector<Color>> paints;  // light and, where it is not simply darker, dark
};
