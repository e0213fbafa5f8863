#include "core/scenery/cam_ctrl.h"

#include "sdk/foundation/sdk_util.h"

constexpr float plainSize = 5;

void CamCtrl::ResizeCamera(const Renderer& target) {
    float edge = target.Bounds().max.x, size = std::abs((mainCamera->object->Position().x - edge) / Camera::Aspect());
    if (size <= 0) return;
    if (SdkUtil::isiPad()) size += size / 2.5f;
    sizeDefault = size;
    mainCamera->SetSize(size);
}

void CamCtrl::ScaleLevelToFitCamera(const Renderer& picture, Object& level) {
    SetSize(plainSize);
    float width = picture.Bounds().Size().x;
    if (width <= 0) return;
    float scale = 2 * plainSize * Camera::Aspect() / width;
    level.SetLocalScale({scale, scale});
}

void CamCtrl::MoveCam(Vector2 position, float seconds, Ease ease, std::function<void()> actionEnd) {
    MoveTo(*object, position, seconds).Ease(ease).OnDone(this, std::move(actionEnd));
}
void CamCtrl::MoveMainCam(Vector2 position, float seconds, Ease ease, std::function<void()> actionEnd) {
    MoveTo(*mainCamera->object, position, seconds).Ease(ease).OnDone(this, std::move(actionEnd));
}
void CamCtrl::MoveSize(float size, float seconds, Ease ease, std::function<void()> actionEnd) {
    Change(*mainCamera, "size", mainCamera->Size(), size, seconds, [this](float now) { mainCamera->SetSize(now); })
        .Ease(ease)
        .OnDone(this, std::move(actionEnd));
}

void CamCtrl::StopTween() {
    StopTweens(*mainCamera);
    StopTweens(*mainCamera->object);
    StopTweens(*object);
}

void CamCtrl::Restore() {
    StopTween();
    SetPos({});
    mainCamera->object->SetLocalPosition({});
    SetSize(sizeDefault = plainSize);
}

COMPONENT(CamCtrl, Component)
