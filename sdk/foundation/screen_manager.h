// The SDK's full screens, of which one is shown at a time.
#pragma once

#include "sdk/foundation/base_view.h"

namespace GamePlugins {

class BaseScreen : public BaseView {
  public:
    bool isCallShow = false;  // from Show until Hide

    /// Hides the current screen. The callbacks run after its show and its hide animation.
    void Show(Action showCompleted = {}, Action hideCompleted = {});
    void GotoForeground();
    void Hide() override;

    virtual void onEnableControl();
    virtual void onDisableControl();
    void SetupUI() override;
    void OnShowFinish() override;

  private:
    void FinishAfterClip();
    void Close() override;
};

/// Registers an existing screen, which then serves all requests for its class.
template <class T>
class SingletonScreen : public BaseScreen {
  public:
    static inline Ref<T> Instance;
    void Awake() override { Instance = static_cast<T*>(this); }
};

class ScreenManager : public ViewManager<BaseScreen> {
  public:
    Ref<BaseScreen> currentScreen;
    std::vector<Ref<BaseScreen>> ExistScreen;  // there since the manager woke

    /// Created on first use; nullptr when its view file is missing.
    static ScreenManager* Instance();

    template <class T>
    static T* ShowScreen(std::function<void()> showCompleted = {}, std::function<void()> hideCompleted = {}) {
        auto screen = Instance() ? Instance()->CheckInstanceScreenPrebab<T>() : nullptr;
        if (screen) screen->Show(std::move(showCompleted), std::move(hideCompleted));
        return screen;
    }
    template <class T>
    T* CheckInstanceScreenPrebab() {
        if (auto only = Singleton<T>()) return only;
        return CachedOrNew<T>();
    }
    /// Takes it out of ExistScreen.
    template <class T>
    T* CheckExistScreen() {
        auto screen = First<T>(ExistScreen);
        std::erase(ExistScreen, screen);
        return screen;
    }
    template <class T>
    static bool HasScreen() {
        return Singleton<T>() != nullptr;
    }

    void Awake() override;

    FIELDS(ScreenManager, canvas, parent, prefabs)

  private:
    friend class BaseScreen;
    void getExixtScreen();
    void MakeCurrent(BaseScreen& screen);

    static inline Ref<ScreenManager> mInstance;
};

}  // namespace GamePlugins
