/*
 * Gives views their back button, clips and way out: Leave plays the hide clip, and the derived
 * class's Close runs when that is over, or at once if PlayClip returns 0.
 */
#include "sdk/foundation/base_view.h"

namespace GamePlugins {

void BaseView::SetupUI() {
    if (backBtn) backBtn->clicked.Add(this, [this] { OnCloseClick(); });
}

void BaseView::OnShowFinish() {
    if (showCompletedCallback) showCompletedCallback();
}

void BaseView::ChangeSortOrder(int newSortOrder) {
    if (newSortOrder >= 0) object->SetSiblingIndex(size_t(newSortOrder));
}

float BaseView::GetAnimationClipDuration(std::string_view name) const {
    auto player = Get<ClipPlayer>();
    auto clip = player ? player->clips.Find(name) : nullptr;
    return clip ? clip->length : 0;
}

float BaseView::PlayClip(std::string_view name) {
    const float seconds = gameTime.IsStill() ? 0 : GetAnimationClipDuration(name);
    if (seconds > 0) Get<ClipPlayer>()->Play(std::string(name));
    return seconds;
}

void BaseView::Leave() {
    // Drops what still waits under these names, so leaving again during the hide clip starts the
    // wait anew and closes once.
    CancelCalls("show");
    CancelCalls("close");
    if (float seconds = PlayClip("hide"); seconds > 0)
        After("close", seconds, [this] { Close(); });
    else
        Close();
}

}  // namespace GamePlugins

COMPONENT(GamePlugins::BaseView, Component)
