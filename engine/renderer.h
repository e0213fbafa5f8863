// Base of everything that is drawn.
#pragma once

#include <string>

#include "engine/component.h"
#include "engine/geometry.h"

class Painter;

/// Drawing order is sorting layer, order, place in the hierarchy.
class Renderer : public Component {
  public:
    virtual void Draw(Painter& painter) = 0;
    /// Before its object's placement; valid without a display.
    virtual Rect LocalBounds() const { return {}; }
    /// In the world.
    Rect Bounds() const;

    int Layer() const { return layer; }
    void SetLayer(int sortingLayer);
    int Order() const { return order; }
    void SetOrder(int sortingOrder);

    virtual Color GetColor() const { return {}; }
    virtual void SetColor(Color) {}
    /// What it shows in a word, to tell it from others of the same name: its picture's name or its text.
    virtual std::string Caption() const { return {}; }
    float Alpha() const { return GetColor().a; }
    void SetAlpha(float alpha) { SetColor(GetColor().WithAlpha(alpha)); }

    /// Sorting layers are numbered in the order that they are named here; "Default" is 0.
    static int LayerNamed(const std::string& name);

    void OnEnable() override;
    void OnDisable() override;

  protected:
    int layer = 0, order = 0;
};

/// Everything below is drawn together, at this layer and order; inside, the parts sort among themselves.
class SortingGroup : public Component {
  public:
    int layer = 0, order = 0;
    void SetOrder(int order);
    void SetLayer(int layer);
};
