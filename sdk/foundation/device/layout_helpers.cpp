/*
 * Fits a box and a camera's viewport to the device's safe area, and swaps the art of pictures.
 * Both fitting components compute from device.screenSize and device.safeArea in Start, and again
 * only when their update operation is called. The camera one must remember its viewport in Awake,
 * before Start overwrites it. In ImageChange, ChangeAll and the blinking go through ChangeImage or
 * ChangeImageUI, which check the index and raise the callback.
 */
#include "sdk/foundation/device/layout_helpers.h"

#include "engine/graphics/picture.h"
#include "engine/graphics/viewport.h"
#include "engine/platform/device.h"
#include "engine/widgets/image.h"
#include "sdk/foundation/device/java_bridge.h"

COMPONENT(CanvasPropertyOverrider, Component)
COMPONENT(CameraPropertyOverrider, Component)
COMPONENT(RefreshLayoutGroup, Component)
COMPONENT(ImageChange, Component)

namespace {
/// Of an object and its direct children.
template <class T>
std::vector<T*> OnAndBelow(const Object& object) {
    // Several components may sit on the object itself, while each child gives at most one.
    auto found = object.GetAll<T>();
    for (auto& child : object.Children())
        if (auto component = child->Get<T>()) found.push_back(component);
    return found;
}
}  // namespace

void CanvasPropertyOverrider::UpdateCanvasProperty() {
    if (!isSafeCanvas) return;
    Ref<Box> box = object->GetBox(), around = object->Parent()->GetAbove<Box>();
    box->SetAnchor({.point = {0.5f, 0}, .fillsX = true});
    // The height is the parent's, scaled by how far up the safe area reaches: a parent 1000 high
    // with a safe top at 1800 of 2000 pixels gives 900.
    box->SetSize({0, around->Size().y * device.safeArea.max.y / device.screenSize.y});
}

void CanvasPropertyOverrider::GetNavigationBarHeight() {
    const auto resources = Java::Activity().Call<JavaObject>("getResources");
    const int identifier = resources.Call<int>("getIdentifier", "navigation_bar_height", "dimen", "android");
    // Android answers 0 for a resource it does not have; the height then keeps its former value.
    if (identifier > 0) navigationBarHeight = resources.Call<int>("getDimensionPixelSize", identifier);
}

void CanvasPropertyOverrider::RunOnAndroidUiThread(std::function<void()> action) {
    Java::Activity().Call("runOnUiThread", JavaObject::Proxy("java.lang.Runnable").Define("run", std::move(action)));
}

Rect CameraPropertyOverrider::RectSize() const {
    auto viewport = Get<Viewport>();
    return viewport ? Rect{viewport->at, viewport->at + viewport->size} : Rect{{0, 0}, {1, 1}};
}

// Uses the viewport remembered in Awake, since reading the current one back would shrink it again
// at each update.
Rect CameraPropertyOverrider::Base() const { return useFullSize ? Rect{{0, 0}, {1, 1}} : authored; }

Rect CameraPropertyOverrider::SafeSize() const {
    const Vector2 perPixel = {1 / device.screenSize.x, 1 / device.screenSize.y};
    const Vector2 at = device.safeArea.min * perPixel, size = device.safeArea.Size() * perPixel;
    // With a safe area from 0.1 to 0.9 of the height, an authored range of 0.5 to 1 becomes 0.1 +
    // 0.5 * 0.8 = 0.5 to 0.1 + 1 * 0.8 = 0.9.
    return {at + Base().min * size, at + Base().max * size};
}

void CameraPropertyOverrider::UpdateCameraProperty() {
    const Rect wanted = isSafeAreaCamera ? SafeSize() : Base();
    Viewport& viewport = Get<Viewport>() ? *Get<Viewport>() : object->Add<Viewport>();
    viewport.at = wanted.min;
    viewport.size = wanted.Size();
}

void RefreshLayoutGroup::OnEnable() {
    if (refreshOnEnable) Refresh(delay);
}

Routine RefreshLayoutGroup::Refresh(float wait) {
    co_await Seconds(wait);
    object->Rearrange();
}

void ImageChange::ChangeImage(int index) {
    auto picture = Get<Picture>();
    if (!picture || index < 0 || listSprite.empty()) return;
    // The callback gets the limited index: with three sprites, a call with 5 shows and reports 2.
    index = std::min(index, int(listSprite.size()) - 1);
    picture->art = listSprite[size_t(index)];
    changeCallBack(index);
}

void ImageChange::ChangeImageUI(int index) {
    auto image = Get<Image>();
    if (!image || index < 0) return;
    const bool isListed = index < std::ssize(listSprite);
    // Set both ways, so that a listed index switches the image on again after an unlisted one hid
    // it. Hiding raises no callback.
    image->SetEnabled(isListed);
    if (!isListed) return;
    image->art = listSprite[size_t(index)];
    changeCallBack(index);
}

void ImageChange::ChangeAll(int index, bool isUI) {
    for (auto changer : OnAndBelow<ImageChange>(*object)) {
        if (isUI)
            changer->ChangeImageUI(index);
        else
            changer->ChangeImage(index);
    }
}

void ImageChange::SetColorAll(Color color) {
    for (auto picture : OnAndBelow<Picture>(*object)) picture->color = color;
}

void ImageChange::Blink(int index) {
    // Drops the pending call first, so that a second FadeIn or FadeOut restarts the blinking
    // instead of running a second chain beside it. Each call schedules the other index, 1 - index,
    // until StopFade cancels it.
    StopFade();
    ChangeImage(index);
    After("Blink", 0.3, [this, index] { Blink(1 - index); });
}
