// A picture in the interface, filling its box.
//
//     image: button-green
//     image: {art: clock-fill, fill: Clockwise, amount: 0.4}
//
// A picture whose borders are stated beside it keeps them while its middle stretches.
#pragma once

#include "engine/graphics/art.h"
#include "engine/graphics/mesh.h"
#include "engine/graphics/renderer.h"
#include "engine/widgets/box.h"

class Image : public Renderer, public Sized {
  public:
    std::shared_ptr<Art> art;  // null: a plain colour
    Color color;
    bool keepsAspect = false;
    Reveal fill = Reveal::Rightwards;
    /// How much of it is seen, from 0 to 1.
    float amount = 1;

    /// By name; empty for none. An unknown name changes nothing.
    void SetArt(std::string name);
    void SetAmount(float part);

    void Draw(Painter& painter) override;
    Rect LocalBounds() const override;
    Vector2 NeededSize(float width) const override;
    Color GetColor() const override { return color; }
    void SetColor(Color to) override { color = to; }

    FIELDS(Image, art, color, keepsAspect, fill, amount)
    OPERATIONS(Image, SetArt, SetAmount)

  private:
    void DrawBordered(Painter& painter, const Rect& at);

    Mesh mesh;
};
