// Skeletal characters in the scene: people and animals.
//
//     character: anna
//     character: {who: anna, animation: wave, mood: happy, order: 5}
//     character: {who: {like: person, build: man, hair: short raven, top: suit navy}, skin: [coat, hat]}
#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "engine/animation/puppet.h"
#include "engine/base/event.h"
#include "engine/graphics/renderer.h"
#include "engine/scene/description.h"

/// A character: the name of its file, beside the scene's or in characters/, or its data inline.
struct Who {
    std::shared_ptr<const SkeletonData> data;
    void Read(Reader& reader, const Data& written);
};

class BoneFollower;

class Skeleton : public Renderer {
  public:
    Who who;
    std::string animation = "idle";  // plays from the start
    bool loop = true;
    std::string mood;
    std::vector<std::string> skin;  // names, later ones over earlier ones
    float speed = 1;
    bool flip = false;  // mirrored
    Color color;
    Color fillColor = {0, 0, 0, 1};  // the colour that the whole figure blends to
    float fillPhase = 0;             // from 0 to 1
    Event<std::string> onEvent;      // of its animations

    /// Its tracks, skins and pose. Valid at any time, also while the object is hidden.
    Puppet& Body();
    void Become(std::shared_ptr<const SkeletonData> other);

    // For data

    void Play(std::string name) { Body().Play(name, true); }
    /// Plays it once, then returns to the previous animation.
    void PlayOnce(std::string name);
    void PlayToEnd(std::string name) { Body().Play(name, false); }
    void Feel(std::string name) { Body().Wear("mood", name); }
    void Wear(std::string kind, std::string what) { Body().Wear(kind, what); }
    void TakeOff(std::string kind) { Body().Wear(kind, "none"); }
    void Flip(bool flipped) { flip = flipped; }

    /// A joint's place in the world.
    Affine BonePlace(int bone);

    void LateUpdate() override;
    void Draw(Painter& painter) override;
    Rect LocalBounds() const override;
    bool IsSeenAt(Vector2 place) const override;
    Color GetColor() const override { return color; }
    void SetColor(Color to) override { color = to; }

    void Validate(const Data& fields) const;
    void ValidateCall(std::string_view operation, const Data& arguments) const;
    FIELDS(Skeleton, who, animation, loop, mood, skin, speed, flip, color, fillColor, fillPhase)
    OPERATIONS(Skeleton, Play, PlayOnce, PlayToEnd, Feel, Wear, TakeOff, Flip)

  private:
    friend class BoneFollower;
    friend class SkeletonPart;
    void DrawPiece(Painter& painter, const Puppet::Piece& piece, const Affine& place);
    Affine Turned() const { return {{flip ? -1.f : 1.f, 0}, {0, 1}, {}}; }

    std::unique_ptr<Puppet> body;
    std::vector<Ref<BoneFollower>> followers;
    std::vector<int> drawnElsewhere;  // slots
};

/// Draws some slots of a figure with their own sorting order, such as hair that can be taken off. As the figure's child
/// at [0, 0] it is in place; moving it moves the slots.
class SkeletonPart : public Renderer {
  public:
    Ref<Skeleton> skeleton;
    std::vector<std::string> slots;

    void OnEnable() override;
    void OnDisable() override;
    void Draw(Painter& painter) override;
    Rect LocalBounds() const override;

    void Validate(const Data& fields) const;
    FIELDS(SkeletonPart, skeleton, slots)

  private:
    bool Has(int slot) const { return std::ranges::count(found, slot) > 0; }

    std::vector<int> found;
};

/// Ties an object to a bone.
class BoneFollower : public Component {
  public:
    enum class Mode { Follow, Override };  // the object follows the bone, or the bone the object

    Ref<Skeleton> skeleton;
    std::string bone;
    Mode mode = Mode::Follow;
    bool turns = true;  // with the bone

    void OnEnable() override;
    void OnDisable() override;
    void SetMode(Mode to);

    void Validate(const Data& fields) const;
    FIELDS(BoneFollower, skeleton, bone, mode, turns)

  private:
    friend class Skeleton;
    void Follow();

    int found = -1;
};
