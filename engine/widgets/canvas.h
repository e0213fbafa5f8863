// The layer of glass in front of the scene that the interface stands on.
//
//     {object: Hud, canvas: 10, children: [...]}      # its order among the canvases
//
// It follows the main camera, so that everything on it has its true place in the world: what the finger touches is
// found there, and things fly between scene and interface. Whatever stands on it is measured in design pixels.
#pragma once

#include "engine/graphics/renderer.h"

class Canvas : public SortingGroup {
  public:
    /// What a phone of the usual shape shows. Others keep the width and show more height; tablets keep the height.
    Vector2 design = {1080, 1920};
    /// Screens whose long side is less than so many times the short one are tablets.
    float tabletRatio = 1.65f;

    Canvas();
    /// What notches and rounded corners take from its sides.
    Edges SafeMargin() const;

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

    FIELDS(Canvas, design, tabletRatio)

  private:
    friend class Object;
    static void FollowCamera();
    void Follow();
    float ScreenPixels() const;  // of a design pixel
};
