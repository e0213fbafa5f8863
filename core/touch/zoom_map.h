// A picture that two fingers zoom and one finger pans, together with its children.
//
//     picture: {art: park, order: -100}
//     components: [ZoomMap: {minScale: 1, maxScale: 2.5, zoomSpeed: 0.3}]
#pragma once

#include "engine/graphics/renderer.h"

class ZoomMap : public Component {
  public:
    float zoomSpeed = 0.01f;    // scale for each screen pixel of a pinch, times the seconds of a plain frame
    float keyZoomSpeed = 0.5f;  // a second, while Z (nearer) or X (further away) is held
    float minScale = 0.5f, maxScale = 3;
    Vector2 minDragLimit = {-5, -5}, maxDragLimit = {5, 5};  // of its local place at the largest scale
    Ref<Renderer> spriteRenderer;                            // the area that takes touches; its own when null

    void Start() override;
    void Update() override;

    /// What lies under the pivot stays there.
    void Zoom(float increment, Vector2 pivot);
    bool IsTouchOnSprite(Vector2 screen) const;
    /// Limits the pan; the range shrinks with the scale.
    void ClampLocalDrag();

    FIELDS(ZoomMap, zoomSpeed, keyZoomSpeed, minScale, maxScale, minDragLimit, maxDragLimit, spriteRenderer)

  protected:
    virtual Vector2 LocalPlaceAtRest() const { return {0, 1}; }
    /// The pivot for zooming by keys.
    virtual Vector2 Middle() const;
    /// `ratio` is the new scale by the old one.
    virtual void ScaleAbout(Vector2 pivot, float scale, float ratio);
    virtual void ApplyDrag(Vector2 way);

  private:
    void HandleZoomInput();
    void HandleDragInput();

    bool isDragging = false;
    std::optional<Vector2> lastTouchPos;  // in the world; empty after a second finger has joined
};
