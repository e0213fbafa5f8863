#include "core/acting/by_default.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cmath>
#include <functional>
#include <map>

#include "core/acting/gesture.h"
#include "core/audio/audio_ctrl.h"
#include "engine/animation/skeleton.h"
#include "engine/base/data.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/picture.h"
#include "engine/scene/own.h"
#include "engine/scene/scene.h"

namespace Acting {
namespace {

using Way = Touched::Way;

// What was touched

/// Whether it is wider or higher than these parts of the view.
bool IsLarger(const Renderer& seen, float width, float height) {
    const Vector2 view = Camera::Main()->View().Size(), size = seen.Bounds().Size();
    return size.x > width * view.x || size.y > height * view.y;
}
/// Rooms, skies and all that fills much of the view.
bool IsBackdrop(const Renderer& seen) { return !dynamic_cast<const Skeleton*>(&seen) && IsLarger(seen, 0.75f, 0.6f); }

/// Like a wardrobe.
bool IsLarge(const Renderer& seen) { return IsLarger(seen, 0.45f, 0.3f); }

/// Frost, dusk and the like lie over the whole scene, and are seen through.
bool IsVeil(const Renderer& seen) { return seen.Alpha() < 0.9f && IsBackdrop(seen); }

bool IsMaskedOut(const Renderer& seen, const std::vector<Mask*>& masks, Vector2 place) {
    if (seen.maskInteraction == MaskInteraction::None) return false;
    const bool isInside =
        std::ranges::any_of(masks, [&](auto mask) { return mask->IsOn() && mask->Bounds().Contains(place); });
    return isInside != (seen.maskInteraction == MaskInteraction::VisibleInsideMask);
}

/// On top of all others there. A finger is wider than a straw: before a backdrop, what lies beside its middle counts.
Renderer* SeenAt(const Object& level, Vector2 place, const Object* except = nullptr) {
    constexpr float finger = 0.12f;
    auto seen = level.GetAllBelow<Renderer>(false);
    std::erase_if(seen,
                  [&](auto one) { return !one->IsOn() || IsVeil(*one) || (except && one->object->IsInside(*except)); });
    std::ranges::stable_sort(seen, [](auto a, auto b) { return scene.IsDrawnBefore(*b->object, *a->object); });
    const auto masks = scene.Root().GetAllBelow<Mask>(false);
    Renderer* backdrop = nullptr;
    for (Vector2 offset : {Vector2{0, 0}, {0, finger}, {0, -finger}, {finger, 0}, {-finger, 0}}) {
        const Vector2 at = place + offset;
        auto found = std::ranges::find_if(seen, [&](auto one) {
            return one->IsSeenAt(at) && !scene.IsCutOff(*one->object, at) && !IsMaskedOut(*one, masks, at);
        });
        if (found == seen.end()) continue;
        if (!IsBackdrop(**found)) return *found;
        if (!backdrop) backdrop = *found;
    }
    return backdrop;
}

Renderer* AnyOf(const Object& thing) {
    for (auto seen : thing.GetAllBelow<Renderer>(false))
        if (seen->IsOn() && seen->Alpha() > 0 && seen->Bounds().Size() != Vector2{}) return seen;
    return nullptr;
}

/// What an object is fixed to: its parent, or the figure that wears or holds it.
Object* Holder(const Object& part) {
    auto told = part.Get<Touched>();
    if (told && told->partOf) return told->partOf.Get();
    auto piece = part.Get<SkeletonPart>();
    if (piece && piece->skeleton) return piece->skeleton->object;
    auto tied = part.Get<BoneFollower>();
    return tied && tied->IsOn() && tied->skeleton ? tied->skeleton->object : part.Parent();
}

/// A part moves with what it is a part of, up to the figure or the outermost picture around it.
Renderer& WholeOf(Renderer& part, const Object& level) {
    constexpr int deepest = 50;  // two may be tied to each other
    Renderer* whole = &part;
    auto above = Holder(*part.object);
    for (int i = 0; i < deepest && above && above != &level; ++i, above = Holder(*above)) {
        auto around = above->Get<Renderer>();
        if (around && !IsBackdrop(*around)) whole = around;
        if (around && dynamic_cast<Skeleton*>(around)) break;
    }
    return *whole;
}

// Names

/// "glass-of-milk" and "GlassOfMilk" both have the word "milk".
bool HasWord(std::string_view name, std::string_view word) {
    std::string words = "-";
    for (char letter : name) {
        if (std::isupper(static_cast<unsigned char>(letter))) words += '-';
        words += char(std::tolower(static_cast<unsigned char>(letter)));
    }
    return (words + "-").find("-" + std::string(word) + "-") != std::string::npos;
}

/// The first entry that lists a word of the thing's picture or of its own name; empty without one.
std::string Find(const char* table, const Renderer& thing) {
    const Data& entries = Data::Load("touch.yaml")[table];
    auto picture = dynamic_cast<const ArtRenderer*>(&thing);
    for (const std::string& name : {picture && picture->art ? picture->art->Name() : "", thing.object->name})
        for (size_t i = 0; i < entries.names.size(); ++i)
            for (auto& word : entries.items[i].items)
                if (HasWord(name, word.text)) return entries.names[i];
    return {};
}

void Sound(const Renderer& touched) {
    constexpr float softly = 0.4f;
    const std::string sound = Find("sounds", touched);
    AudioCtrl::Instance().PlayOneShot(!sound.empty()        ? sound
                                      : IsBackdrop(touched) ? "touch_soft"
                                                            : "touch_wood",
                                      softly);
}

// How it stands

/// Whether anything stands or lies on it, or in it.
bool IsLaden(const Renderer& thing) {
    constexpr float gap = 0.08f;
    const Rect bounds = thing.Bounds();
    const float ground = Mix(bounds.min.y, bounds.max.y, 0.25f);
    const Rect bed = {{bounds.min.x, ground}, {bounds.max.x, bounds.max.y + gap}};
    return std::ranges::any_of(thing.object->Root().GetAllBelow<Renderer>(false), [&](auto other) {
        if (!other->IsOn() || other->Alpha() <= 0 || other->object->IsInInterface()) return false;
        if (other->object->IsInside(*thing.object) || thing.object->IsInside(*other->object)) return false;
        const Rect load = other->Bounds();
        return load.Size().x > 0 && bed.Contains({load.Center().x, load.min.y + gap / 2}) && !IsBackdrop(*other);
    });
}

Way WayOf(const Renderer& thing) {
    auto told = thing.object->Get<Touched>();
    if (told && told->way != Way::ByItself) return told->way;
    if (IsBackdrop(thing)) return Way::Still;
    auto picture = dynamic_cast<const ArtRenderer*>(&thing);
    const std::string way = Find("ways", thing);
    if (way == "hangs" || (picture && picture->pivot.y == 1)) return Way::Hangs;
    if (way == "still" || IsLarge(thing)) return Way::Still;
    return IsLaden(thing) ? Way::Carries : Way::Stands;
}

// Movements

/// To and fro, less and less: `at` tells its object's values for a swing between -1 and 1.
float Swing(Object& thing, const std::function<std::map<Clip::Value, float>(float swing)>& at) {
    constexpr float length = 0.5f;
    constexpr std::pair<float, float> swings[] = {{0, 0}, {0.11f, 1}, {0.26f, -0.7f}, {0.39f, 0.35f}, {length, 0}};
    std::map<Clip::Value, Curve> curves;
    for (auto [time, swing] : swings)
        for (auto [value, to] : at(swing)) curves[value].Set({time, to});
    auto clip = std::make_shared<Clip>();
    clip->length = length;
    clip->once = true;
    for (auto& [value, curve] : curves) {
        curve.Finish(length, true);
        clip->moves.push_back({{"", value}, curve});
    }
    return PlayGesture(thing, clip);
}

/// From its own place, in the units in which that is given.
Vector2 WayTo(const Object& thing, Vector2 place) {
    return (thing.Parent() ? thing.Parent()->World().Inverse() * place : place) - thing.LocalPosition();
}

/// About a point that stays where it is; its far end moves by `furthest` at most.
float Rock(Renderer& thing, Vector2 about, float mostDegrees, float furthest) {
    const Vector2 size = thing.Bounds().Size(), hold = WayTo(*thing.object, about);
    const float most = std::min(mostDegrees * Pi / 180, furthest / std::max({size.x / 2, size.y, 0.01f}));
    return Swing(*thing.object, [=](float swing) {
        const float turn = swing * most, sine = std::sin(turn), rest = 1 - std::cos(turn);
        return std::map<Clip::Value, float>{{Clip::Turn, turn * 180 / Pi},
                                            {Clip::X, hold.x * rest + hold.y * sine},
                                            {Clip::Y, hold.y * rest - hold.x * sine}};
    });
}

/// In its width alone, so that its top stays where it is.
float Squash(Renderer& thing) {
    constexpr float most = 0.06f;
    const float middle = WayTo(*thing.object, thing.Bounds().Center()).x;
    return Swing(*thing.object, [=](float swing) {
        return std::map<Clip::Value, float>{{Clip::ScaleX, 1 + swing * most}, {Clip::X, -middle * swing * most}};
    });
}

float Press(Picture& picture, Vector2 place) {
    constexpr float seconds = 0.6f, radius = 0.9f, depth = 0.3f, swings = 1.25f;
    Change(picture, "press", 0, 1, seconds, [&picture, place](float part) {
        picture.Press(place, radius, depth * (1 - part) * std::sin(swings * 2 * Pi * part));
    }).Ease(Ease::Linear);
    return seconds;
}

float Move(Renderer& thing, Renderer& part, Vector2 place) {
    const Rect bounds = thing.Bounds();
    switch (WayOf(thing)) {
        case Way::Hangs:
            return Rock(thing, {bounds.Center().x, bounds.max.y}, 7, 0.14f);
        case Way::Carries:
            return Squash(thing);
        case Way::Still:
            if (!IsLarge(thing)) return Squash(thing);
            if (auto picture = dynamic_cast<Picture*>(&part)) return Press(*picture, place);
            [[fallthrough]];
        default:
            return Rock(thing, {bounds.Center().x, bounds.min.y}, 5, 0.07f);
    }
}

// Faces

/// A figure that has no such animation, as one of a level's own, rocks like a thing.
void Strike(Skeleton& who, const char* pose, float seconds) {
    if (who.Body().Figure().FindAnimation(pose))
        PlayPose(who, pose, seconds);
    else
        Move(who, who, who.Bounds().Center());
}

/// On a figure: which face it has made last.
class Moods : public Component {
  public:
    int taps = 0, refusals = 0;
    double lastTap = -1e9;
};

void LookAt(Skeleton& who, Vector2 place) {
    constexpr int patient = 3;       // touches before it tickles
    constexpr double forgotten = 4;  // seconds
    auto& moods = GetOrAdd<Moods>(*who.object);
    moods.taps = gameTime.now - moods.lastTap > forgotten ? 1 : moods.taps + 1;
    moods.lastTap = gameTime.now;
    if (moods.taps >= patient) {
        moods.taps = 0;
        AudioCtrl::Instance().PlayOneShot("boing", 0.3f);
        return Strike(who, "tickled", 1.2f);
    }
    Sound(who);
    const Rect bounds = who.Bounds();
    const Vector2 face = {(bounds.min.x + bounds.max.x) / 2, Mix(bounds.min.y, bounds.max.y, 0.78f)};
    const Vector2 way = place - face;
    const bool isMirrored = who.flip != (who.object->World().right.x < 0);
    const bool isSideways = std::abs(way.x) > 0.35f * std::abs(way.y);
    const char* towards = !isSideways                 ? (way.y > 0 ? "glance_up" : "glance_down")
                          : (way.x < 0) == isMirrored ? "glance_right"
                                                      : "glance_left";
    Strike(who, towards, 1);
}

void Refuse(Skeleton& who) {
    static constexpr std::array faces = {"decline", "doubt", "wince"};
    auto& moods = GetOrAdd<Moods>(*who.object);
    Strike(who, faces[size_t(moods.refusals++) % faces.size()], 1.2f);
}

/// Somebody is offered a thing that is held beside him, too.
Skeleton* SomebodyAt(const Object& level, Vector2 place, const Object& except) {
    if (auto seen = SeenAt(level, place, &except))
        if (auto who = dynamic_cast<Skeleton*>(&WholeOf(*seen, level))) return who;
    Skeleton* topmost = nullptr;
    for (auto who : level.GetAllBelow<Skeleton>(false))
        if (who->IsOn() && !who->object->IsInside(except) && who->Bounds().Contains(place))
            if (!topmost || scene.IsDrawnBefore(*topmost->object, *who->object)) topmost = who;
    return topmost;
}

}  // namespace

Renderer* ThingAt(const Object& level, Vector2 place, const Object* except) {
    auto seen = SeenAt(level, place, except);
    return seen && !IsBackdrop(*seen) ? &WholeOf(*seen, level) : nullptr;
}

void AnswerByDefault(const Object& level, Vector2 place, const Object* thing) {
    auto touched = SeenAt(thing ? *thing : level, place);
    if (!touched && thing) touched = AnyOf(*thing);
    if (!touched) touched = SeenAt(level, place);
    if (!touched) return;
    Renderer& whole = WholeOf(*touched, level);
    if (auto who = dynamic_cast<Skeleton*>(&whole)) return LookAt(*who, place);
    Sound(whole);
    Move(whole, *touched, place);
}

void RefuseByDefault(const Object& level, const Object& offered, const std::vector<Vector2>& places) {
    constexpr float softly = 0.3f;
    AudioCtrl::Instance().PlayOneShot("swish", softly);
    for (Vector2 place : places)
        if (auto who = SomebodyAt(level, place, offered)) return Refuse(*who);
    auto touched = SeenAt(level, places.front(), &offered);
    if (touched && !IsBackdrop(*touched)) Move(WholeOf(*touched, level), *touched, places.front());
}

void Nudge(Object& thing, Vector2 direction) {
    constexpr float furthest = 0.25f;
    const Vector2 way = WayTo(thing, thing.Position() + direction * furthest);
    Swing(thing, [=](float swing) {
        const Vector2 at = way * std::max(swing, 0.f);
        return std::map<Clip::Value, float>{{Clip::X, at.x}, {Clip::Y, at.y}};
    });
}

float Wiggle(Object& thing) {
    auto seen = thing.Get<Renderer>();
    const Way way = seen && !dynamic_cast<Skeleton*>(seen) ? WayOf(*seen) : Way::Stands;
    const bool keepsItsTop = way == Way::Hangs || way == Way::Carries;
    return keepsItsTop ? Move(*seen, *seen, thing.Position()) : PlayGesture(thing, "wiggle");
}

}  // namespace Acting

COMPONENT(Acting::Touched, Component)
SHORT_FORM(Acting::Touched, "touched", way)
