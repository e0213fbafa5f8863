// The root of a piece of interface, drawn in front of the scene.
//
//     {object: Hud, canvas: 10, children: [...]}      # its order among the canvases
//
// It follows the main camera, so that everything on it has its true place in the world: what the finger touches is
// found there, and things fly between scene and interface. Its children are measured in design pixels.
#pragma once

#include "engine/graphics/renderer.h"

class Canvas : public SortingGroup {
  public:
    /// What a phone of the usual shape shows. Others keep the width and show more height; tablets keep the height.
    Vector2 design = {1080, 1920};
    /// Screens whose long side is less than so many times the short one are tablets.
    float tabletRatio = 1.65f;
    /// Spans the window instead of the game's picture, above all else: for banners in their strips. See display.h.
    bool coversWindow = false;
    static constexpr int windowLayer = 2000;

    Canvas();
    /// The insets of the safe area, in design pixels.
    Edges SafeMargin() const;
    /// All of them.
    static void FollowCamera();

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

    FIELDS(Canvas, design, tabletRatio, coversWindow)

  private:
    void Follow();
    float ScreenPixels() const;  // screen pixels a design pixel
};
