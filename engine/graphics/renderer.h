// Base of everything that is drawn.
#pragma once

#include <optional>
#include <string>

#include "engine/scene/description.h"

class Painter;

/// Layers are drawn in the order in which their names came up; "Default" is the first.
struct SortingLayer {
    int rank = 0;
    void Read(Reader&, const Data& name);
};

enum class MaskInteraction : int { None, VisibleInsideMask, VisibleOutsideMask };

/// Drawing order is sorting layer, order, place in the hierarchy.
class Renderer : public Component {
  public:
    /// What the scene's masks, all together, do to it.
    MaskInteraction maskInteraction = MaskInteraction::None;

    virtual void Draw(Painter& painter) = 0;
    /// Only masks draw something here: the shape that others are cut to.
    virtual void DrawMask(Painter&) {}
    /// Before its object's placement; valid without a display.
    virtual Rect LocalBounds() const { return {}; }
    /// In the world.
    Rect Bounds() const;

    int Layer() const { return layer.rank; }
    void SetLayer(int sortingLayer);
    int Order() const { return order; }
    void SetOrder(int sortingOrder);

    virtual Color GetColor() const { return {}; }
    virtual void SetColor(Color) {}
    /// What it shows in a word, to tell it from others of the same name: its picture's name or its text.
    virtual std::string Caption() const { return {}; }
    float Alpha() const { return GetColor().a; }
    void SetAlpha(float alpha) { SetColor(GetColor().WithAlpha(alpha)); }

    static int LayerNamed(const std::string& name);

    void OnEnable() override;
    void OnDisable() override;

    FIELDS(Renderer, layer, order, maskInteraction)
    OPERATIONS(Renderer, SetOrder, SetColor, SetAlpha)

  private:
    SortingLayer layer;
    int order = 0;
};

/// A component that is one of these too changes how everything on and below its object is drawn.
class Surround {
  public:
    virtual ~Surround() = default;
    virtual Color Tint() const { return {}; }
    /// Nothing is seen or touched outside this part of the world, but for what an order above 0 lifts out of it.
    virtual std::optional<Rect> Clip() const { return {}; }
};

/// Everything below is drawn together, at this layer and order; inside, the parts sort among themselves.
class SortingGroup : public Component {
  public:
    int Layer() const { return layer.rank; }
    void SetLayer(int sortingLayer);
    int Order() const { return order; }
    void SetOrder(int sortingOrder);

    FIELDS(SortingGroup, layer, order)
    OPERATIONS(SortingGroup, SetOrder)

  private:
    SortingLayer layer;
    int order = 0;
};
