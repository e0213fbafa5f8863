/*
 * Opens a dimmed popup whose content springs up from nothing, and runs the caller's action on
 * closing.
 */
#include "sdk/foundation/web/cdm_ui_no_internet.h"

#include "engine/animation/tween.h"

COMPONENT(CDMUINoInternet, Component)

void CDMUINoInternet::Awake() { closeBtn->clicked.Add(this, &CDMUINoInternet::Close); }

void CDMUINoInternet::Show(std::function<void()> onClose) {
    object->Show();
    backgroundImg->color = {0, 0, 0, 0.8f};
    content->SetLocalScale({0, 0});
    ScaleTo(*content, {1, 1}, 0.3f).Ease(Ease::OutBack);
    if (const auto earlier = std::exchange(OnClose, std::move(onClose))) earlier();
}

void CDMUINoInternet::Close() {
    object->Hide();
    // Emptied before the call, so an action that shows the popup again does not lose its new one.
    if (const auto action = std::exchange(OnClose, {})) action();
}
