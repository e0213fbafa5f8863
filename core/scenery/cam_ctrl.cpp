/*
 * Chooses a camera size that spans a level and moves or zooms the view from there. ResizeCamera
 * and ScaleLevelToFitCamera record the half width to span and the fitted size, and Refit uses both
 * again when the display is resized. The sizing and zooming calls need mainCamera to be set.
 */
#include "core/scenery/cam_ctrl.h"

#include <algorithm>

#include "engine/screen/display.h"
#include "sdk/foundation/sdk_util.h"

constexpr float plainSize = 5;

void CamCtrl::Awake() {
    Instance = this;
    display.OnResized.Add(this, [this] { Refit(); });
}

float CamCtrl::FittedSize() const {
    // The size is half the view's height: a half width of 4.5 at an aspect of 9/16 gives 8.
    const float size = fittedHalfWidth / Camera::Aspect();
    if (!widensOnTablets) return size;
    if (SdkUtil::isiPad()) return size + size / 2.5f;
    constexpr float phone = 9.f / 16;  // a banner makes it wider
    // On a wider view the size would shrink: at an aspect of 0.6, 4.5 gives 7.5. The maximum lifts
    // it back to the phone's 8.
    return keepsHeight ? std::max(size, fittedHalfWidth / phone) : size;
}

void CamCtrl::Refit() {
    if (fittedHalfWidth <= 0) return;
    // The old fitted size is needed for the ratio: a camera at 4 with a fit of 8 goes to 5 when
    // the new fit is 10.
    const float before = std::exchange(sizeDefault, FittedSize());
    SetSize(mainCamera->Size() * sizeDefault / before);
}

void CamCtrl::ResizeCamera(const Renderer& target) {
    ResizeCamera(std::abs(mainCamera->object->Position().x - target.Bounds().max.x));
}
void CamCtrl::ResizeCamera(float halfWidth) {
    fittedHalfWidth = halfWidth;
    widensOnTablets = true;
    // A half width of 0 or less leaves the size alone, and Refit then ignores resizes too.
    if (fittedHalfWidth > 0) SetSize(sizeDefault = FittedSize());
}

void CamCtrl::ScaleLevelToFitCamera(const Renderer& picture, Object& level) {
    SetSize(sizeDefault = plainSize);
    fittedHalfWidth = plainSize * Camera::Aspect();
    widensOnTablets = false;
    float width = picture.Bounds().Size().x;
    if (width <= 0) return;
    // With a view 6 wide and a picture 12 wide, the scale is 0.5.
    float scale = 2 * fittedHalfWidth / width;
    level.SetLocalScale({scale, scale});
}

void CamCtrl::MoveCam(Vector2 position, float seconds, Ease ease, std::function<void()> actionEnd) {
    MoveTo(*object, position, seconds).Ease(ease).OnDone(this, std::move(actionEnd));
}
void CamCtrl::MoveMainCam(Vector2 position, float seconds, Ease ease, std::function<void()> actionEnd) {
    MoveTo(*mainCamera->object, position, seconds).Ease(ease).OnDone(this, std::move(actionEnd));
}
void CamCtrl::MoveSize(float size, float seconds, Ease ease, std::function<void()> actionEnd) {
    // As a share of the fitted view, which a resize may change meanwhile.
    Change(*mainCamera, "size", mainCamera->Size() / sizeDefault, size / sizeDefault, seconds,
           [this](float share) { mainCamera->SetSize(share * sizeDefault); })
        .Ease(ease)
        .OnDone(this, std::move(actionEnd));
}

void CamCtrl::StopTween() {
    // Each kind of move has its own tween target: MoveSize the camera, MoveMainCam the camera's
    // object, MoveCam the rig.
    StopTweens(*mainCamera);
    StopTweens(*mainCamera->object);
    StopTweens(*object);
}

void CamCtrl::Restore() {
    // Comes first, or a running tween would overwrite the values reset below.
    StopTween();
    SetPos({});
    mainCamera->object->SetLocalPosition({});
    fittedHalfWidth = 0;
    isPanned = false;
    SetSize(sizeDefault = plainSize);
}

COMPONENT(CamCtrl, Component)
