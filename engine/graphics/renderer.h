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
    /// How the union of the scene's masks cuts it.
    MaskInteraction maskInteraction = MaskInteraction::None;

    virtual void Draw(Painter& painter) = 0;
    /// Draws its shape into the mask; only masks override it.
    virtual void DrawMask(Painter&) {}
    /// In local units; valid without a display.
    virtual Rect LocalBounds() const { return {}; }
    /// In the world.
    Rect Bounds() const;
    /// Whether a picture of it is seen at this place in the world. Glows, particles and texts have none.
    virtual bool IsSeenAt(Vector2 /*place*/) const { return false; }

    int Layer() const { return layer.rank; }
    void SetLayer(int sortingLayer);
    int Order() const { return order; }
    void SetOrder(int sortingOrder);

    virtual Color GetColor() const { return {}; }
    virtual void SetColor(Color) {}
    /// Its picture's name or its text, by which plays tell objects of one name apart.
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

/// Components that derive from this tint or clip their object and its descendants.
class Surround {
  public:
    virtual ~Surround() = default;
    virtual Color Tint() const { return {}; }
    /// Below 1 they are seen through together: what lies behind one of them stays hidden.
    virtual float Fade() const { return 1; }
    /// A clip rectangle in the world, for drawing and picking. Renderers with an order above 0 escape it.
    virtual std::optional<Rect> Clip() const { return {}; }
};

/// Its descendants are drawn as one unit at this layer and order, and sorted among themselves.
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
