// The view controller: opens screens and popups by enum value, and caches those that ask for it.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "core/views/screen_ui.h"

/// Where each view's data file lies.
struct ScreenEntry {
    ScreenState screenState = {};
    std::string resourcePath;
    FIELDS(ScreenEntry, screenState, resourcePath)
};
struct PopupEntry {
    PopupState popupState = {};
    std::string resourcePath;
    FIELDS(PopupEntry, popupState, resourcePath)
};

class UICtrl : public Component {
  public:
    static Ref<UICtrl> Instance;

    Ref<Object> popupConten, screenConten;  // containers; itself when unset
    std::vector<ScreenEntry> screens;
    std::vector<PopupEntry> popups;
    bool isShowDailyGift = false;            // due: the reward exchange waits for it
    bool isShowPopupRewardExchange = false;  // opens when the daily gift closes

    void Awake() override;

    /// nullptr, with an error logged, when there is no such view; the old screen is closed all the same.
    ScreenUI* ShowScreen(ScreenState state);
    PopupUI* ShowPopup(PopupState state, std::function<void()> onClose = {});
    template <class T>
    T* ShowPopup(PopupState state, std::function<void()> onClose = {}) {
        return dynamic_cast<T*>(ShowPopup(state, std::move(onClose)));
    }
    template <class T>
    T* GetScreen() const {
        return dynamic_cast<T*>(activeScreen.Get());
    }
    /// The newest open popup of this type, or nullptr.
    template <class T>
    T* GetPopup() const {
        for (auto popup = activePopups.rbegin(); popup != activePopups.rend(); ++popup)
            if (auto found = dynamic_cast<T*>(popup->Get())) return found;
        return nullptr;
    }
    ScreenUI* GetActiveScreen() const { return activeScreen.Get(); }
    bool IsOpen(PopupState state) const;
    void DeactivateAllScreen();

    // Called by the views
    void AddCurScreen(ScreenUI* screen);
    void AddCurPopup(PopupUI* popup);
    void ClosePopup(PopupUI* popup);
    void HidePopup(PopupState state);
    void CloseAllPopups();

    /// The part after the last "]".
    static std::string NamePopup(const std::string& name);

    FIELDS(UICtrl, popupConten, screenConten, screens, popups, isShowDailyGift)

  private:
    Object* Open(const std::string& path, Object* container);
    void CheckCurScreen();

    Ref<ScreenUI> activeScreen;
    std::vector<Ref<PopupUI>> activePopups;  // in the order they were opened
    std::map<ScreenState, Ref<ScreenUI>> cachedScreens;
    std::map<PopupState, Ref<PopupUI>> cachedPopups;
};
