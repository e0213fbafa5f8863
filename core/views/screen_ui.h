// What the view controller opens: one screen at a time, and popups above it.
#pragma once

#include <functional>
#include <string>

#include "core/game_types.h"
#include "engine/animation/clip.h"
#include "engine/scene/description.h"

class UICtrl;

/// Base of every screen.
class ScreenUI : public Component {
  public:
    Ref<UICtrl> uiCtrl;
    ScreenState screenState = ScreenState::MainMenuBook;
    bool dontDestroyOnClose = false;  // cached and hidden instead of destroyed

    /// Called once, after instantiation.
    virtual void Initialize(UICtrl& controller);
    /// Called at every opening.
    virtual void Active();
    virtual void Deactive();

    FIELDS(ScreenUI, dontDestroyOnClose)
};

/// Base of every popup. Where its object has a ClipPlayer with a clip "show", that plays at every opening. One that
/// opens by itself takes no tap that was meant for what lies below.
class PopupUI : public Component {
  public:
    Ref<UICtrl> uiCtrl;
    PopupState popupState = PopupState::Loading;
    bool dontDestroyOnClose = false;  // cached and hidden instead of destroyed
    bool isShowing = false;

    /// Called once, after instantiation.
    virtual void Initialize(UICtrl& controller);
    /// Called at every opening. The action runs once, when it closes.
    virtual void Show(std::function<void()> onClose);
    /// Closes at once. A popup that its own close action opens again stays open.
    virtual void Hide();
    void Deactive() { object->Hide(); }
    /// In seconds; 0 for a clip that it does not have.
    float GetAnimationClipDuration(std::string_view clip) const;

    FIELDS(PopupUI, dontDestroyOnClose)
    OPERATIONS(PopupUI, Hide)

  private:
    Routine ListenLater();

    Ref<ClipPlayer> anim;
    std::function<void()> onClose;
};
