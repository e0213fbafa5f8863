/*
 * Runs popups as a stack whose last entry is the topmost, and keeps the order of their objects on
 * screen in step with it. Show puts a popup on top and makes it appear, at once or after the
 * others' hide clips. Hide starts the way out, and Close takes the popup off the stack, moves the
 * backdrop and runs the hide callback. The stack is static, so a waking manager clears it.
 */
#include "sdk/foundation/popup_manager.h"

#include "engine/animation/tween.h"

namespace GamePlugins {

// A popup

void BasePopup::Show(Action showCompleted, Action hideCompleted, bool overlay) {
    auto manager = PopupManager::Instance();
    if (!manager) return;
    LogDebug("mysdk: popup Show " + object->name);
    // A close still waiting from an earlier hide would otherwise take away the popup that is being
    // shown again.
    CancelCalls("close");
    showCompletedCallback = std::move(showCompleted);
    hideCompletedCallback = std::move(hideCompleted);
    isShowed = true;
    // Must come before the move to the top: it empties the stack, and the move then puts this
    // popup back in.
    const float waitTime = overlay ? 0 : manager->ForceHideAllCurrent(*this);
    manager->MoveElementToTopStack(*this);
    if (waitTime > 0)
        After("show", waitTime, [this] { Appear(); });
    else
        Appear();
}

void BasePopup::Appear() {
    object->Show();
    PlayClip("show");
    OnShowFinish();
    if (usingDefaultTransparent) PopupManager::Instance()->ChangeTransparentOrder();
    PopupManager::Instance()->RefreshNativeAdsTwice();
}

void BasePopup::Reshow() {
    LogDebug("mysdk: popup Reshow " + object->name);
    PopupManager::Instance()->MoveElementToTopStack(*this);
    if (float seconds = PlayClip("show"); seconds > 0) After("show", seconds, [this] { OnShowFinish(); });
    if (usingDefaultTransparent) PopupManager::Instance()->ChangeTransparentOrder();
}

void BasePopup::Hide() {
    if (object->IsDying()) return;
    LogDebug("mysdk: popup hide " + object->name);
    // The flag falls with the first call, so hiding twice leaves only once.
    if (std::exchange(isShowed, false)) Leave();
}

void BasePopup::Close() {
    auto manager = PopupManager::Instance();
    std::erase(PopupManager::refStacks, this);
    manager->CacheOrDestroy(*this, "popup");
    manager->ResetOrder();
    if (usingDefaultTransparent) manager->ChangeTransparentOrder();
    // Taken out before it runs, so the callback can show this popup again with a new one. It runs
    // after the stack and backdrop are settled.
    if (auto action = std::exchange(hideCompletedCallback, {})) action();
    manager->RefreshNativeAdsTwice();
}

// The stack

PopupManager* PopupManager::Instance() {
    if (!mInstance) mInstance = LoadResource<PopupManager>("Popup/PopupManager");
    return mInstance.Get();
}

void PopupManager::Awake() {
    ViewManager::Awake();
    mInstance = this;
    refStacks.clear();
}

BasePopup* PopupManager::GetCurrentPopup() {
    // Drops entries whose popup no longer exists, so even asking HasPopup can shorten the stack.
    std::erase_if(refStacks, [](auto& popup) { return !popup; });
    return refStacks.empty() ? nullptr : refStacks.back().Get();
}

bool PopupManager::SequenceHidePopup() {
    auto top = GetCurrentPopup();
    if (top) {
        refStacks.pop_back();
        top->Hide();
    } else if (mInstance) {
        // Asks mInstance and not Instance(), which would create a manager merely to hide its
        // backdrop.
        mInstance->transparent->Hide();
    }
    return HasPopup();
}

/// Answers how long their hide clips take.
float PopupManager::ForceHideAllCurrent(const BasePopup& coming) {
    if (!HasPopup()) return 0;
    LogDebug("mysdk: popup ForceHideAllCurrent " + coming.object->name);
    float seconds = 0;
    // The loop works on its own copy, because hiding can lead to Close, which erases from
    // refStacks.
    auto open = std::exchange(refStacks, {});
    for (auto popup = open.rbegin(); popup != open.rend(); ++popup) {
        if (!*popup || *popup == &coming) continue;
        // The durations add up: clips of 0.3 and 0.2 seconds make the new popup wait 0.5. While
        // game time stands still nothing is added.
        if (!gameTime.IsStill()) seconds += (*popup)->GetAnimationClipDuration("hide");
        (*popup)->Hide();
    }
    return seconds;
}

void PopupManager::MoveElementToTopStack(BasePopup& popup) {
    Uncache(popup);
    popup.object->SetSiblingIndex(popup.object->Parent()->Children().size());
    // Erasing first keeps a popup from standing in the stack twice.
    std::erase(refStacks, &popup);
    refStacks.push_back(&popup);
}

void PopupManager::ChangeTransparentOrder() {
    auto wanting = std::find_if(refStacks.rbegin(), refStacks.rend(),
                                [](auto& popup) { return popup && popup->usingDefaultTransparent; });
    const bool isWanted = usingDefaultTransparent && wanting != refStacks.rend();
    transparent->SetShown(isWanted);
    if (!isWanted) return;
    const size_t place = (*wanting)->object->SiblingIndex();
    // With the dark at 1 and the popup at 3, taking the dark out moves the popup to 2; inserting
    // at 2 then puts the dark right below it. With the dark at 5, inserting at 3 pushes the popup
    // to 4.
    const bool isBelow = transparent->SiblingIndex() < place;  // the popup moves down when the dark leaves its place
    transparent->SetSiblingIndex(isBelow ? place - 1 : place);
}

void PopupManager::OnFade(std::function<void()> cb) {
    fade->object->Show();
    fade->SetColor({0, 0, 0, 0});
    FadeTo(*fade, 1, 0.25f).OnDone(this, [this, cb] {
        if (cb) cb();
        FadeTo(*fade, 0, 0.35f).Delay(0.05f).OnDone(this, [this] { fade->object->Hide(); });
    });
}

void PopupManager::RefreshNativeAds() { LogDebug("nysdk: RefreshNaitveAds"); }
void PopupManager::RefreshNativeAdsTwice() {
    RefreshNativeAds();
    AfterReal(0.1, [this] { RefreshNativeAds(); });
}

}  // namespace GamePlugins

COMPONENT(GamePlugins::BasePopup, GamePlugins::BaseView)
COMPONENT(GamePlugins::PopupManager, Component)
