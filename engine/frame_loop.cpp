/*
 * Drives the scene: Frame turns elapsed time into one or more steps, Advance runs the hooks,
 * physics, waits and tweens of a step in a fixed order, and Draw paints the renderers. Objects
 * marked for destruction stay until DestroyMarked near the end of a step, so that hooks do not
 * lose their targets halfway. Drawing and the questions about order and clipping rely on the
 * numbering and surroundings that NumberObjects builds, so they call it first.
 */
#include <algorithm>

#include "engine/animation/clip.h"
#include "engine/animation/tween.h"
#include "engine/graphics/painter.h"
#include "engine/graphics/picture.h"
#include "engine/graphics/renderer.h"
#include "engine/physics/physics.h"
#include "engine/platform/http.h"
#include "engine/platform/settings_store.h"
#include "engine/platform/sound.h"
#include "engine/platform/worker.h"
#include "engine/scene/hooks.h"
#include "engine/scene/scene.h"
#include "engine/screen/input.h"
#include "engine/widgets/canvas.h"

Scene scene;

Scene::Scene() : root(std::make_unique<Object>("Scene")) { root->isActive = true; }
Scene::~Scene() = default;

void Scene::Clear() {
    for (auto& child : root->children) child->Destroy();
    DestroyMarked();
    tweens.Clear();
    Pause(false);
    pausedSeconds = 0;
    Http::CancelAll();
}

// Hooks may add to the list while it is walked, hence the index. Empty entries stay until the end,
// so that no component moves to a place already passed.
void Scene::Call(Hooked& list, void (Component::*hook)()) {
    for (size_t i = 0, count = list.size(); i < count; ++i)  // what is switched on meanwhile waits for the next frame
        if (auto component = list[i]) CallHook(*component, hook);
    std::erase(list, nullptr);
}

void Scene::StartNew() {
    // The size is read anew each time, so what a Start adds is started in the same pass. The
    // component is copied out first, since the list may move as it grows.
    for (size_t i = 0; i < toStart.size(); ++i) {
        auto component = toStart[i];
        if (!component) continue;
        toStart[i] = nullptr;
        component->isStarted = true;
        CallHook(*component, &Component::Start);
    }
    toStart.clear();
}

void Scene::Frame(double seconds) {
    AssertMainThread("The scene");
    if (isPaused) {
        pausedSeconds += seconds;
        return;
    }
    // Time spent paused is handed over in one go. After a pause of 60 seconds the real clock and
    // Http get all 60, while the game moves by longestFrame at most.
    seconds += std::exchange(pausedSeconds, 0);
    Advance(std::min(float(seconds), longestFrame), seconds);

    constexpr float skippedStep = 0.05f, longestSkip = 20;  // what is longer goes on after the next picture
    // About 400 steps of 0.05 seconds at most. They pass no real time, as the step before them has
    // already counted it.
    for (float left = longestSkip; left > 0 && gameTime.IsSkipping() && !gameTime.IsStill(); left -= skippedStep)
        Advance(skippedStep, 0);
}

void Scene::Advance(float delta, double seconds) {
    gameTime.realDelta = delta;
    gameTime.delta = gameTime.IsStill() ? 0 : gameTime.realDelta;
    gameTime.now += gameTime.delta;
    waits.Advance(Clock::Game, gameTime.delta);
    waits.Advance(Clock::Real, seconds);
    Object::arePlacesStale = true;  // the screen may have another size

    Worker::FinishAllDue();
    input.Deliver();
    Http::Deliver(seconds);
    StartNew();

    // Only whole steps are taken and the rest is kept: with a step of 0.02, a delta of 0.05 gives
    // two steps and leaves 0.01 for the next frame.
    for (fixedTimeLeft += gameTime.delta; fixedTimeLeft >= fixedStep; fixedTimeLeft -= fixedStep) {
        Call(fixed, &Component::FixedUpdate);
        physics.Step(fixedStep);
    }

    Call(updated, &Component::Update);
    // Waits go on after Update and before the tweens; those for the end of the frame get their own
    // round after LateUpdate.
    waits.Continue();
    if (tweens.Count() > 0) ClipPose::Beneath([] { tweens.Advance(gameTime.delta); });
    Call(late, &Component::LateUpdate);

    waits.Advance(Clock::FrameEnd, 0);
    waits.Continue();
    DestroyMarked();
    // Comes after the destruction, so that what an OnDestroy changes in the settings is included.
    settings.Flush();
    Sound::Update();
}

void Scene::DestroyMarked() {
    // An OnDestroy may mark more objects. They go into a new list, which the loop takes next, so
    // the batch does not change while it is walked.
    while (!doomed.empty()) {
        auto batch = std::exchange(doomed, {});
        for (auto& marked : batch) {
            // Empty when an ancestor earlier in the batch took it along.
            if (!marked) continue;
            marked->removed.clear();
            // Here only components were removed, and the object itself lives on.
            if (!marked->isDying) continue;
            marked->Sleep();
            std::vector<Component*> awake;
            std::function<void(Object&)> collect = [&](Object& object) {
                for (auto& component : object.components)
                    if (component->isAwake) awake.push_back(component.get());
                for (auto& child : object.children) collect(*child);
            };
            // Collected before the first hook is called, parents before their children, because a
            // hook may change the tree.
            collect(*marked);
            for (auto component : awake) {
                component->StopWaiting(true);
                CallHook(*component, &Component::OnDestroy);
            }
            auto& siblings = marked->parent->children;
            auto mine =
                std::find_if(siblings.begin(), siblings.end(), [&](auto& child) { return marked == child.get(); });
            // Held until the end of the block, so that the destructors run when the object is
            // already off its parent's list.
            auto gone = std::move(*mine);
            siblings.erase(mine);
        }
    }
}

void Scene::Tell(void (Component::*hook)(bool), bool value) {
    for (auto component : root->GetAllBelow<Component>())
        if (component->isAwake) CallHook(*component, hook, value);
}
void Scene::Pause(bool paused) {
    if (std::exchange(isPaused, paused) == paused) return;
    Sound::SetPaused("background", paused);
    Tell(&Component::OnPause, paused);
    // Copied last, after the components had their chance to write in OnPause.
    if (paused) settings.KeepCopy();
}
void Scene::Focus(bool focused) { Tell(&Component::OnFocus, focused); }
void Scene::Quit() {
    for (auto component : root->GetAllBelow<Component>())
        if (component->isAwake) CallHook(*component, &Component::OnQuit);
    settings.KeepCopy();
}

// Drawing

namespace {
struct Rank {
    int layer = 0, order = 0, index = 0;
    // Compares layer, then order, then index, as they are declared: {1, 0, 50} comes after {0, 9,
    // 70}.
    auto operator<=>(const Rank&) const = default;
};
}  // namespace

struct DrawingRank {
    static std::pair<Rank, Rank> Of(const Object& object, const Renderer* renderer) {
        Rank own{0, 0, object.drawingIndex};
        if (renderer) own = {renderer->Layer(), renderer->Order(), object.drawingIndex};
        // The numbering skips inactive objects, so their group may be out of date. Without a
        // group, the object's own rank stands in for it.
        if (!object.isActive || !object.sortingGroup) return {own, own};
        auto group = object.sortingGroup->Get<SortingGroup>();
        // Members share the first rank and so stay together: in a group of order 2, a member of
        // order 9 is still drawn before a lone object of order 3 on the same layer.
        return {{group->Layer(), group->Order(), object.sortingGroup->drawingIndex}, own};
    }
};

void Scene::NumberObjects() {
    if (!std::exchange(isDrawingOrderStale, false)) return;
    int index = 0;
    surroundings.clear();
    // Only what is shown: a hidden menu has more objects than the level before it.
    auto number = [&](auto& self, Object& object, const Object* group, const Surroundings* around) -> void {
        if (!object.isActive) return;
        object.drawingIndex = ++index;
        // The outermost group wins; a group inside another is ignored.
        if (!group && object.Get<SortingGroup>()) group = &object;
        // The links point into surroundings, so that container must not move its elements as it
        // grows. With several on one object, the last is the nearest.
        for (auto surround : object.GetAll<Surround>()) around = &surroundings.emplace_back(surround, around);
        object.sortingGroup = group;
        object.surroundings = around;
        for (auto& child : object.children) self(self, *child, group, around);
    };
    number(number, *root, nullptr, nullptr);
    std::vector<std::pair<std::pair<Rank, Rank>, Renderer*>> ranked;
    for (auto renderer : renderers) ranked.push_back({DrawingRank::Of(*renderer->object, renderer), renderer});
    std::stable_sort(ranked.begin(), ranked.end(), [](auto& a, auto& b) { return a.first < b.first; });
    std::transform(ranked.begin(), ranked.end(), renderers.begin(), [](auto& entry) { return entry.second; });
    masks.clear();
    std::ranges::copy_if(renderers, std::back_inserter(masks), [](auto one) { return dynamic_cast<Mask*>(one); });
}

static const Renderer* Seen(const Object& object) {
    auto own = object.Get<Renderer>();
    return own ? own : object.GetBelow<Renderer>();
}

bool Scene::IsDrawnBefore(const Object& a, const Object& b) {
    NumberObjects();
    return DrawingRank::Of(a, Seen(a)) < DrawingRank::Of(b, Seen(b));
}

static bool IsLifted(const Renderer* renderer) { return renderer && renderer->Order() > 0; }

bool Scene::IsCutOff(const Object& object, Vector2 place) {
    if (!object.isActive) return false;
    NumberObjects();
    for (auto around = object.surroundings; around; around = around->outer) {
        auto clip = around->nearest->Clip();
        // A lifted renderer escapes the clips here as it does in DrawSurrounded; the two must
        // agree, or the answer would not fit the picture.
        if (clip && !clip->Contains(place)) return !IsLifted(Seen(object));
    }
    return false;
}

void Scene::DrawSurrounded(Renderer& renderer, Painter& painter) {
    Color tint;
    float fade = 1;
    int clips = 0;
    // Goes from the nearest to the outermost. Fades multiply, so 0.5 inside 0.5 gives 0.25. Tint
    // and fade also reach a lifted renderer, which escapes only the clips.
    for (auto around = renderer.object->surroundings; around; around = around->outer) {
        tint = tint * around->nearest->Tint();
        fade *= around->nearest->Fade();
        auto clip = around->nearest->Clip();
        if (!clip || IsLifted(&renderer)) continue;
        painter.PushClip(*clip);
        ++clips;
    }
    painter.SetTint(tint);
    if (tint.a * fade > 0) {
        if (fade < 1) painter.BeginFade(fade);
        renderer.Draw(painter);
        if (fade < 1) painter.EndFade();
    }
    painter.SetTint({});
    while (clips--) painter.PopClip();
}

/// The area of the only mask, if that is a plain upright rectangle. Clipping to it needs no off-screen layer.
static std::optional<Rect> OnlyRectangularMask(const std::vector<Renderer*>& masks) {
    std::optional<Rect> area;
    for (auto renderer : masks) {
        auto mask = static_cast<Mask*>(renderer);
        const Affine& world = mask->object->World();
        // A second mask finds the area already set and ends the search with no result, as does one
        // with a picture or a tilt.
        if (area || mask->art || world.right.y != 0 || world.up.x != 0) return {};
        area = mask->Bounds();
    }
    return area;
}

/// The rectangles that make up one side of a mask's area.
static std::vector<Rect> ClipsFor(const Rect& area, MaskSide side) {
    if (side == MaskSide::Inside) return {area};
    constexpr float far = 1e4f;
    // Below, above, left and right of the area, without overlap, so that nothing translucent is
    // drawn twice. For an area from (2, 3) to (4, 5), the left strip is x below 2 with y from 3 to
    // 5.
    return {{{-far, -far}, {far, area.min.y}},
            {{-far, area.max.y}, {far, far}},
            {{-far, area.min.y}, {area.min.x, area.max.y}},
            {{area.max.x, area.min.y}, {far, area.max.y}}};
}

void Scene::Draw(Painter& painter, std::optional<Rect> view) {
    NumberObjects();
    if (view) painter.PushClip(*view);
    int cut = -1;
    std::optional<Rect> rectangle;
    for (auto renderer : renderers) {
        // The renderers are sorted by layer, so from the first window on the rest are windows too,
        // and the view's clip can go for good.
        if (view && DrawingRank::Of(*renderer->object, renderer).first.layer >= Canvas::windowLayer) {
            painter.PopClip();
            view.reset();
        }
        if (renderer->maskInteraction == MaskInteraction::None) {
            DrawSurrounded(*renderer, painter);
            continue;
        }
        const bool isInside = renderer->maskInteraction == MaskInteraction::VisibleInsideMask;
        const MaskSide side = isInside ? MaskSide::Inside : MaskSide::Outside;
        // The masks are worked out at the first renderer that needs them and kept for the others,
        // either as a rectangle or as cut.
        if (cut < 0 && !rectangle) rectangle = OnlyRectangularMask(masks);
        if (rectangle) {
            for (const Rect& clip : ClipsFor(*rectangle, side)) {
                painter.PushClip(clip);
                DrawSurrounded(*renderer, painter);
                painter.PopClip();
            }
            continue;
        }
        if (cut < 0)
            cut = painter.AddMask([&] {
                for (auto mask : masks) mask->DrawMask(painter);
            });
        painter.BeginMask(cut, side);
        DrawSurrounded(*renderer, painter);
        painter.EndMask();
    }
    if (view) painter.PopClip();
}
