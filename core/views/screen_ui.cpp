/*
 * Gives screens and popups their opening and closing, while the controller keeps the record of
 * what is open. A view reports itself there when it opens; a popup also reports when it closes,
 * and then runs its close action. Initialize must come first, since the other calls use uiCtrl.
 */
#include "core/views/screen_ui.h"

#include "core/views/ui_ctrl.h"
#include "engine/scene/game_time.h"
#include "engine/scene/own.h"
#include "engine/screen/input.h"
#include "engine/widgets/box.h"
#include "engine/widgets/button.h"

void ScreenUI::Initialize(UICtrl& controller) { uiCtrl = &controller; }

void ScreenUI::Active() {
    object->Show();
    uiCtrl->AddCurScreen(this);
}

void ScreenUI::Deactive() {
    if (dontDestroyOnClose)
        object->Hide();
    else
        object->Destroy();
}

void PopupUI::Initialize(UICtrl& controller) {
    uiCtrl = &controller;
    anim = Get<ClipPlayer>();
}

void PopupUI::Show(std::function<void()> action) {
    uiCtrl->AddCurPopup(this);
    isShowing = true;
    onClose = std::move(action);
    object->Show();
    if (auto box = object->GetBox()) box->Fill();
    if (anim && anim->clips.Find("show")) anim->Play("show");
    // An opening that answers a button lets the popup's buttons work at once; any other waits in
    // ListenLater.
    const bool isAskedFor = Button::IsAnswering();
    GetOrAdd<CanvasGroup>(*object).interactable = isAskedFor;
    if (!isAskedFor) ListenLater();
}

/// Its buttons are deaf until the finger is lifted, and one could have read them. A thumb that stays longer only rests.
Routine PopupUI::ListenLater() {
    constexpr double secondsToRead = 0.5, longestTouch = 2;
    // A finger lifted after 0.3 seconds gives working buttons at about 0.8, a resting one at about
    // 2.5.
    for (double held = 0; !input.Touches().empty() && held < longestTouch; held += gameTime.realDelta)
        co_await NextFrame();
    co_await RealSeconds(secondsToRead);
    Get<CanvasGroup>()->interactable = true;
}

void PopupUI::Hide() {
    if (!isShowing) return;
    isShowing = false;
    uiCtrl->ClosePopup(this);
    // Emptied before the call, because the action may show this popup again and store a new one.
    if (auto action = std::exchange(onClose, {})) action();
}

float PopupUI::GetAnimationClipDuration(std::string_view name) const {
    auto clip = anim ? anim->clips.Find(name) : nullptr;
    return clip ? clip->length : 0;
}

COMPONENT(ScreenUI, Component)
COMPONENT(PopupUI, Component)
