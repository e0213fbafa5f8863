// Pictures in the scene, masks that cut them, and lines.
//
//     picture: ring-buoy
//     picture: {art: sea, order: -10, width: 8}
//     mask: {art: window, width: 2}        # cuts all that says maskInteraction: VisibleInsideMask
//
// They work in the interface too: on an object with a box they are fitted into it.
#pragma once

#include <string>

#include "engine/graphics/art.h"
#include "engine/graphics/mesh.h"
#include "engine/graphics/renderer.h"

/// Base of the renderers that take their shape from an Art.
class ArtRenderer : public Renderer {
  public:
    std::shared_ptr<Art> art;
    float width = 0, height = 0;        // in its parent's units; a side of 0 follows from the art
    Vector2 pivot = {0.5f, 0.5f};       // the point of the picture that lies on its object's place
    bool flipX = false, flipY = false;  // about the pivot

    /// By name, from the object's own folder or the shared pictures. An unknown name changes nothing.
    void SetArt(std::string name);

    /// In local units.
    Vector2 Size() const;
    Rect LocalBounds() const override;

    FIELDS(ArtRenderer, art, width, height, pivot, flipX, flipY)
    OPERATIONS(ArtRenderer, SetArt)

  protected:
    Vector2 NaturalSize() const;
    Rect Unflipped() const;
    Affine Place() const;
    float PixelsPerUnit() const { return object->IsInInterface() ? 1 : Art::PixelsPerUnit; }
};

class Picture : public ArtRenderer {
  public:
    Color color;
    bool isLight = false;            // additive blending, for glows and sparks
    Color fillColor = {0, 0, 0, 1};  // the colour that the whole picture blends to
    float fillPhase = 0;             // from 0 to 1
    Reveal reveal = Reveal::Rightwards;
    float revealed = 1;  // the part that is seen, from 0 to 1

    void Draw(Painter& painter) override;
    bool IsSeenAt(Vector2 place) const override;
    Color GetColor() const override { return color; }
    void SetColor(Color to) override { color = to; }
    void SetRevealed(float part) { revealed = part; }
    /// Lets it swell where something presses it, or shrink; a depth of 0 ends that. In world units.
    void Press(Vector2 place, float radius, float depth);

    FIELDS(Picture, color, isLight, fillColor, fillPhase, reveal, revealed)
    OPERATIONS(Picture, SetRevealed)

  private:
    Mesh mesh;
    Dent dent;
};

/// A sprite mask; not drawn itself.
class Mask : public ArtRenderer {
  public:
    void Draw(Painter&) override {}
    void DrawMask(Painter& painter) override;
};

/// A stroke through some points, with round ends.
class Line : public Renderer {
  public:
    std::vector<Vector2> points;  // in local units
    float width = 0.05f;
    Color color;

    void SetWorldPoint(size_t index, Vector2 place);

    void Draw(Painter& painter) override;
    Rect LocalBounds() const override;
    Color GetColor() const override { return color; }
    void SetColor(Color to) override { color = to; }

    FIELDS(Line, points, width, color)

  private:
    Mesh mesh;
};
