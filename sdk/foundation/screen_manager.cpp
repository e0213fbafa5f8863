/*
 * Shows one full screen at a time and passes the place of the current one along. Show makes the
 * screen current, which hides the one before, and plays its clip; OnShowFinish then enables the
 * controls. Hide disables them and starts the way out, which ends in Close, where the screen is
 * cached or destroyed and its hide callback runs.
 */
#include "sdk/foundation/screen_manager.h"

namespace GamePlugins {

// A screen

void BaseScreen::SetupUI() {
    BaseView::SetupUI();
    Show();
}

void BaseScreen::Show(Action showCompleted, Action hideCompleted) {
    auto manager = ScreenManager::Instance();
    // Between Show and Hide a further call changes nothing, and its callbacks aren't taken over.
    if (isCallShow || !manager) return;
    LogDebug("mysdk: screen show " + object->name);
    CancelCalls("close");
    isCallShow = true;
    object->Show();
    showCompletedCallback = std::move(showCompleted);
    hideCompletedCallback = std::move(hideCompleted);
    manager->MakeCurrent(*this);
    FinishAfterClip();
}

// Plays the show clip and enables the controls again, without touching the current screen or the
// callbacks.
void BaseScreen::GotoForeground() {
    LogDebug("mysdk: screen GotoForeground " + object->name);
    FinishAfterClip();
}

void BaseScreen::FinishAfterClip() {
    constexpr float settling = 0.1f;
    // A clip of 0.5 seconds finishes after 0.6; without a clip it finishes at once.
    if (float seconds = PlayClip("show"); seconds > 0)
        After("show", seconds + settling, [this] { OnShowFinish(); });
    else
        OnShowFinish();
}

void BaseScreen::Hide() {
    if (object->IsDying()) return;
    LogDebug("mysdk: screen hide " + object->name);
    onDisableControl();
    // The exchange stands first so that the flag is cleared in every case. The second test also
    // lets a screen leave that is active without a call of Show.
    if (std::exchange(isCallShow, false) || object->IsActive()) Leave();
}

void BaseScreen::Close() {
    auto manager = ScreenManager::Instance();
    manager->CacheOrDestroy(*this, "screen");
    if (manager->currentScreen == this) manager->currentScreen = nullptr;  // another one may have taken its place
    if (auto action = std::exchange(hideCompletedCallback, {})) action();
    manager->ResetOrder();
}

void BaseScreen::OnShowFinish() {
    onEnableControl();
    BaseView::OnShowFinish();
}
void BaseScreen::onEnableControl() { LogDebug("mysdk: onEnableControl of " + object->name); }
void BaseScreen::onDisableControl() { LogDebug("mysdk: onDisableControl of " + object->name); }

// All of them

ScreenManager* ScreenManager::Instance() {
    if (!mInstance) mInstance = LoadResource<ScreenManager>("Screen/ScreenManager");
    return mInstance.Get();
}

void ScreenManager::Awake() {
    ViewManager::Awake();
    mInstance = this;
    getExixtScreen();
}

/// Only one can be on show: with more of them, whatever lies above the first is hidden.
void ScreenManager::getExixtScreen() {
    ExistScreen.clear();
    auto& children = parent->Children();
    std::vector<size_t> shown;
    for (size_t place = 0; place < children.size(); ++place) {
        auto screen = children[place]->Get<BaseScreen>();
        if (screen) ExistScreen.push_back(screen);
        if (screen && children[place]->IsShown()) shown.push_back(place);
    }
    if (shown.size() < 2) return;
    // This hides children that aren't screens too: of five children with screens shown at 1 and 3,
    // it hides 2, 3 and 4.
    for (size_t place = shown[0] + 1; place < children.size(); ++place) children[place]->Hide();
}

void ScreenManager::MakeCurrent(BaseScreen& screen) {
    // The new screen takes the place before the old one hides, so the old one's Close finds
    // another screen there and leaves it alone.
    auto before = std::exchange(currentScreen, &screen);
    if (before && before != &screen) before->Hide();
    Uncache(screen);
    screen.object->SetSiblingIndex(screen.object->Parent()->Children().size());
}

}  // namespace GamePlugins

COMPONENT(GamePlugins::BaseScreen, GamePlugins::BaseView)
COMPONENT(GamePlugins::ScreenManager, Component)
