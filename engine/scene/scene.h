// The scene: one tree of objects, and the frame loop that drives it.
#pragma once

#include <deque>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/game_time.h"
#include "engine/scene/object.h"

class Collider;
class Data;
class Painter;
class Renderer;
class Surround;

/// The chain of Surround components above an object, innermost first.
struct Surroundings {
    const Surround* nearest;
    const Surroundings* outer;
};

class Scene {
  public:
    static constexpr float fixedStep = 0.02f;
    static constexpr float longestFrame = 1 / 3.f;

    Scene();
    ~Scene();

    Object& Root() {
        AssertMainThread("The scene");
        return *root;
    }
    /// Destroys everything at once; for tests and the end of the game.
    void Clear();

    /// One frame in its fixed order, without drawing; the device's clock has moved by this much.
    void Frame(double seconds);
    /// With a view, only canvases that cover the whole window are drawn outside it.
    void Draw(Painter& painter, std::optional<Rect> view = {});
    /// By sorting group, layer, order and hierarchy; an object without a picture counts as order 0.
    bool IsDrawnBefore(const Object& a, const Object& b);
    /// Whether an ancestor's clip rectangle, such as a scroll view's, hides it at this position.
    bool IsCutOff(const Object& object, Vector2 place);

    /// The first live component of a class, hidden ones too.
    template <class T>
    T* Find() const {
        return root->GetBelow<T>();
    }

    /// The application goes to the background or returns. Meanwhile Frame does nothing, and sound stands still.
    void Pause(bool paused);
    bool IsPaused() const { return isPaused; }
    void Focus(bool focused);
    void Quit();

  private:
    friend class Component;
    friend class Object;
    friend class Renderer;
    friend class SortingGroup;

    using Hooked = std::vector<Component*>;  // null where a component was disabled during the pass
    void Call(Hooked& list, void (Component::*hook)());
    void Advance(float delta, double seconds);
    void StartNew();
    void DestroyMarked();
    void Tell(void (Component::*hook)(bool), bool value);
    void NumberObjects();
    void DrawSurrounded(Renderer& renderer, Painter& painter);

    std::unique_ptr<Object> root;
    Hooked updated, fixed, late, toStart;
    std::vector<Ref<Object>> doomed;
    std::vector<Renderer*> renderers;  // all that are enabled, in drawing order once sorted
    std::vector<Renderer*> masks;      // those of them that are a Mask
    std::deque<Surroundings> surroundings;
    bool isDrawingOrderStale = false;
    float fixedTimeLeft = 0;
    bool isPaused = false;
    double pausedSeconds = 0;  // not yet counted on the real clock
};
extern Scene scene;
