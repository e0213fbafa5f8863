// Components that scenes attach to fit the device's screen, and a switcher of pictures.
#pragma once

#include <array>
#include <functional>

#include "engine/base/event.h"
#include "engine/graphics/art.h"
#include "engine/scene/description.h"

/// On a box that fills the screen: lowers its top edge to that of the safe area.
class CanvasPropertyOverrider : public Component {
  public:
    bool isSafeCanvas = true;
    /// In pixels; set by GetNavigationBarHeight.
    inline static int navigationBarHeight = 0;
    static std::array<int, 4> offset() { return {0, 0, 0, navigationBarHeight}; }

    void Start() override { UpdateCanvasProperty(); }
    void UpdateCanvasProperty();
    static void GetNavigationBarHeight();
    /// The action runs on the system's own thread: it must not touch the scene.
    static void RunOnAndroidUiThread(std::function<void()> action);

    FIELDS(CanvasPropertyOverrider, isSafeCanvas)
    OPERATIONS(CanvasPropertyOverrider, UpdateCanvasProperty)
};

/// Beside a camera: keeps its viewport inside the safe area.
class CameraPropertyOverrider : public Component {
  public:
    bool isSafeAreaCamera = true;
    /// Otherwise the camera's authored viewport is fitted into the safe area.
    bool useFullSize = true;

    /// In fractions of the screen.
    Rect RectSize() const;
    Rect SafeSize() const;

    void Awake() override { authored = RectSize(); }
    void Start() override { UpdateCameraProperty(); }
    void UpdateCameraProperty();

    FIELDS(CameraPropertyOverrider, isSafeAreaCamera, useFullSize)
    OPERATIONS(CameraPropertyOverrider, UpdateCameraProperty)

  private:
    Rect Base() const;

    Rect authored;
};

/// Lays its object's group out again after a delay: for changes that do not ask for that themselves.
class RefreshLayoutGroup : public Component {
  public:
    bool refreshOnEnable = false;
    float delay = 0;

    void OnEnable() override;
    Routine Refresh(float wait);

    FIELDS(RefreshLayoutGroup, refreshOnEnable, delay)
};

/// Swaps its object's picture or image for one of a list. A negative index changes nothing.
class ImageChange : public Component {
  public:
    std::vector<std::shared_ptr<Art>> listSprite;
    /// Raised with the index that is shown.
    Event<int> changeCallBack;

    /// Of a picture; past the list's end it shows the last.
    void ChangeImage(int index);
    /// Of an image in the interface; past the list's end it is switched off.
    void ChangeImageUI(int index);
    /// Also in the direct children.
    void ChangeAll(int index, bool isUI);
    void SetColorAll(Color color);
    void SetDefautColor() { SetColorAll({}); }

    /// Either begins to blink between the first two pictures.
    void FadeIn() { Blink(1); }
    void FadeOut() { Blink(0); }
    void StopFade() { CancelCalls("Blink"); }
    void Fade() {}  // scenes may call it; nothing comes of it

    FIELDS(ImageChange, listSprite)
    OPERATIONS(ImageChange, ChangeImage, ChangeImageUI, ChangeAll, SetColorAll, SetDefautColor, FadeIn, FadeOut,
               StopFade, Fade)

  private:
    void Blink(int index);
};
