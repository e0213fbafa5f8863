#include "core/acting/by_default.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cmath>
#include <numbers>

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

// What was touched

/// Rooms, skies and all that fills much of the view.
bool IsBackdrop(const Renderer& seen) {
    constexpr float widest = 0.75f, highest = 0.6f;  // parts of the view
    if (dynamic_cast<const Skeleton*>(&seen)) return false;
    const Vector2 view = Camera::Main()->View().Size(), size = seen.Bounds().Size();
    return size.x > widest * view.x || size.y > highest * view.y;
}

/// On top of all others there. A finger is wider than a straw: what lies beside its middle counts too.
Renderer* SeenAt(const Object& level, Vector2 place, const Object* except) {
    constexpr float finger = 0.12f;
    auto seen = level.GetAllBelow<Renderer>(false);
    std::erase_if(
        seen, [&](auto one) { return !one->IsOn() || IsBackdrop(*one) || (except && one->object->IsInside(*except)); });
    std::ranges::stable_sort(seen, [](auto a, auto b) { return scene.IsDrawnBefore(*b->object, *a->object); });
    for (Vector2 offset : {Vector2{0, 0}, {0, finger}, {0, -finger}, {finger, 0}, {-finger, 0}}) {
        const Vector2 at = place + offset;
        auto found = std::ranges::find_if(
            seen, [&](auto one) { return one->IsSeenAt(at) && !scene.IsCutOff(*one->object, at); });
        if (found != seen.end()) return *found;
    }
    return nullptr;
}

/// A part moves with what it is a part of, up to the figure or the outermost picture around it.
Renderer& WholeOf(Renderer& part, const Object& level) {
    Renderer* whole = &part;
    for (auto above = part.object->Parent(); above && above != &level; above = above->Parent()) {
        auto around = above->Get<Renderer>();
        if (around && !IsBackdrop(*around)) whole = around;
        if (around && dynamic_cast<Skeleton*>(around)) break;
    }
    return *whole;
}

// Sounds

/// "glass-of-milk" and "GlassOfMilk" both have the word "milk".
bool HasWord(std::string_view name, std::string_view word) {
    std::string words = "-";
    for (char letter : name) {
        if (std::isupper(static_cast<unsigned char>(letter))) words += '-';
        words += char(std::tolower(static_cast<unsigned char>(letter)));
    }
    return (words + "-").find("-" + std::string(word) + "-") != std::string::npos;
}

void Sound(const Renderer& touched) {
    constexpr float softly = 0.4f;
    const Data& sounds = Data::Load("touch.yaml");
    const std::string& name = touched.object->name;
    const std::string picture = touched.Caption();
    for (size_t i = 0; i < sounds.names.size(); ++i)
        for (auto& word : sounds.items[i].items)
            if (HasWord(picture, word.text) || HasWord(name, word.text))
                return AudioCtrl::Instance().PlayOneShot(sounds.names[i], softly);
    AudioCtrl::Instance().PlayOneShot("touch_wood", softly);
}

// Answers

/// To and fro about the foot, which stays where it is.
void Rock(Renderer& thing) {
    constexpr float length = 0.5f, most = 5, furthest = 0.07f;  // degrees; units that its edge moves
    constexpr std::array swings = {0.f, 1.f, -0.8f, 0.4f, -0.2f, 0.f};
    const Vector2 size = thing.Bounds().Size();  // what is large may carry other things: it is only nudged
    const float reach = std::max({size.x / 2, size.y, 0.01f});
    const float degrees = std::min(most, furthest / reach * 180 / std::numbers::pi_v<float>);
    const float foot = -thing.LocalBounds().min.y * std::abs(thing.object->LocalScale().y);
    Curve turn, x, y;
    for (size_t i = 0; i < swings.size(); ++i) {
        const float time = length * float(i) / (swings.size() - 1), angle = swings[i] * degrees;
        const float radians = angle * std::numbers::pi_v<float> / 180;
        turn.Set({time, angle});
        x.Set({time, -foot * std::sin(radians)});
        y.Set({time, foot * (std::cos(radians) - 1)});
    }
    auto clip = std::make_shared<Clip>();
    clip->length = length;
    clip->once = true;
    for (auto& [value, curve] : {std::pair{Clip::Turn, &turn}, {Clip::X, &x}, {Clip::Y, &y}}) {
        curve->Finish(length, true);
        clip->moves.push_back({{"", value}, *curve});
    }
    PlayGesture(*thing.object, clip);
}

/// A figure that has no such animation, as one of a level's own, rocks like a thing.
void Strike(Skeleton& who, const char* pose, float seconds) {
    if (who.Body().Figure().FindAnimation(pose))
        PlayPose(who, pose, seconds);
    else
        Rock(who);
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

}  // namespace

Renderer* ThingAt(const Object& level, Vector2 place, const Object* except) {
    auto seen = SeenAt(level, place, except);
    return seen ? &WholeOf(*seen, level) : nullptr;
}

void AnswerByDefault(const Object& level, Vector2 place) {
    auto touched = ThingAt(level, place);
    if (!touched) return;
    if (auto who = dynamic_cast<Skeleton*>(touched)) return LookAt(*who, place);
    Sound(*touched);
    Rock(*touched);
}

void RefuseByDefault(const Object& level, const Object& offered, Vector2 place) {
    static constexpr std::array faces = {"decline", "doubt", "wince"};
    auto touched = ThingAt(level, place, &offered);
    if (!touched) return;
    auto who = dynamic_cast<Skeleton*>(touched);
    if (!who) return Rock(*touched);
    auto& moods = GetOrAdd<Moods>(*who->object);
    Strike(*who, faces[size_t(moods.refusals++) % faces.size()], 1.2f);
}

}  // namespace Acting
