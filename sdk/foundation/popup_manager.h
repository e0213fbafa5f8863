// The SDK's stack of popups, with a dimmed backdrop behind the topmost one that asks for it.
//
//     PopupManager::ShowPopup<UpdatePopup>({}, [] { Begin(); });
#pragma once

#include "engine/widgets/image.h"
#include "sdk/foundation/base_view.h"

namespace GamePlugins {

class BasePopup : public BaseView {
  public:
    bool usingDefaultTransparent = true;  // asks for the backdrop
    bool isShowed = false;

    /// Without overlay, the open popups hide first. The callbacks run after its show and its hide animation.
    void Show(Action showCompleted = {}, Action hideCompleted = {}, bool overlay = true);
    void Reshow();
    void Hide() override;

    FIELDS(BasePopup, usingDefaultTransparent)

  private:
    friend class PopupManager;
    void Appear();
    void Close() override;
};

/// Registers an existing popup, which then serves all requests for its class.
template <class T>
class SingletonPopup : public BasePopup {
  public:
    static inline Ref<T> Instance;
    void Awake() override { Instance = static_cast<T*>(this); }
};

class PopupManager : public ViewManager<BasePopup> {
  public:
    Ref<Object> transparent;              // the backdrop
    Ref<Image> fade;                      // covers everything
    bool usingDefaultTransparent = true;  // whether the backdrop is used at all

    /// Created on first use; nullptr when its view file is missing.
    static PopupManager* Instance();

    template <class T>
    static T* ShowPopup(std::function<void()> showCompleted = {}, std::function<void()> hideCompleted = {},
                        bool overlay = true) {
        auto popup = Instance() ? Instance()->CheckInstancePopupPrefabs<T>() : nullptr;
        if (popup) popup->Show(std::move(showCompleted), std::move(hideCompleted), overlay);
        return popup;
    }
    template <class T>
    T* CheckInstancePopupPrefabs() {
        if (auto only = Singleton<T>()) return only;
        if (auto open = First<T>(refStacks)) return open;
        return CachedOrNew<T>();
    }
    static bool HasPopup() { return GetCurrentPopup() != nullptr; }
    template <class T>
    static bool HasPopup() {
        return First<T>(refStacks) != nullptr;
    }
    static BasePopup* GetCurrentPopup();
    /// Hides the topmost; whether others are still open.
    static bool SequenceHidePopup();

    /// Fades to black, runs the callback, and fades back.
    void OnFade(std::function<void()> cb);
    void RefreshNativeAds();

    void Awake() override;

    FIELDS(PopupManager, canvas, parent, prefabs, transparent, fade, usingDefaultTransparent)

  private:
    friend class BasePopup;
    float ForceHideAllCurrent(const BasePopup& coming);
    void MoveElementToTopStack(BasePopup& popup);
    void ChangeTransparentOrder();
    void RefreshNativeAdsTwice();

    static inline std::vector<Ref<BasePopup>> refStacks;  // the topmost is the last
    static inline Ref<PopupManager> mInstance;
};

}  // namespace GamePlugins
