// The camera rig: fits the view to a level, pans and zooms.
#pragma once

#include <functional>

#include "engine/animation/tween.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/renderer.h"
#include "engine/scene/description.h"

class CamCtrl : public Component {
  public:
    static inline Ref<CamCtrl> Instance;

    Ref<Camera> mainCamera;
    float sizeDefault = 5;     // chosen by ResizeCamera: levels zoom relative to it
    bool keepsHeight = false;  // of a view that is a little wider than a phone's: it shows more at the sides
    bool isPanned = false;     // by the player, who can bring all there is into the view

    void Awake() override;

    /// Sizes the camera so that the view's edge meets the picture's edge.
    void ResizeCamera(const Renderer& target);
    void ResizeCamera(float halfWidth);
    /// Scales the level so that its picture spans the view.
    void ScaleLevelToFitCamera(const Renderer& picture, Object& level);

    void MoveCam(Vector2 position, float seconds, Ease ease, std::function<void()> actionEnd = {});
    void MoveMainCam(Vector2 position, float seconds, Ease ease, std::function<void()> actionEnd = {});
    void MoveSize(float size, float seconds, Ease ease, std::function<void()> actionEnd = {});
    void SetPos(Vector2 position) { object->SetPosition(position); }
    void SetSize(float size) { mainCamera->SetSize(size); }
    void StopTween();
    /// Resets position, size and tweens to their state between levels.
    void Restore();

    FIELDS(CamCtrl, mainCamera, keepsHeight)

  private:
    float FittedSize() const;
    /// After a resize: a zoom keeps its proportion to the fitted view.
    void Refit();

    float fittedHalfWidth = 0;  // that the view must span; 0 where its height is fixed
    bool widensOnTablets = false;
};
