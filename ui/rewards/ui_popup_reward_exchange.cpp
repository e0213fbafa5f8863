/*
 * Trades a streak of watched ad videos for hint points. Show and UpdateDescription present the
 * progress, and Claim pays once enough videos are counted, resets the streak and starts two
 * animations side by side. The draining bar hides the popup at its end, and hiding opens the event
 * invitation.
 */
#include "ui/rewards/ui_popup_reward_exchange.h"

#include <algorithm>

#include "core/player/ab_test_configure.h"
#include "core/player/user_data.h"
#include "core/views/ui_ctrl.h"
#include "sdk/analytics/log_tracker.h"
#include "ui/common/event_invitation.h"
#include "ui/common/offer_popup.h"
#include "ui/common/ui_extention.h"
#include "ui/common/ui_sounds.h"

// At least 1, so that Show never divides by zero and a reset streak always leaves a video to
// watch.
static int RequiredVideos() { return std::max(1, ABTestConfigure::RewardRequireVideos.Get()); }
// Can be negative: 5 required and 7 watched give -2, so callers compare with 0 and not for
// equality.
static int RemainingVideos() { return RequiredVideos() - std::max(0, UserData::WatchedAdVideosStreak.Get()); }

void UIPopupRewardExchange::Show(std::function<void()> onClose) {
    PopupUI::Show(std::move(onClose));
    UIExtention::SetValue(rewardHintPointsText.Get(), "+" + std::to_string(ABTestConfigure::RewardHintPoints));
    hintCounter->Show();
    UpdateDescription();
    fillBar->SetAmount(float(UserData::WatchedAdVideosStreak) / float(RequiredVideos()));
}

void UIPopupRewardExchange::UpdateDescription() {
    const int remaining = RemainingVideos();
    if (remaining > 0)
        UIExtention::SetText(descriptionText.Get(), "reward_cannot_claim_description", StateCapText::FirstCap,
                             remaining);
    else
        UIExtention::SetText(descriptionText.Get(), "reward_can_claim_description");
    claimBtn->interactable = remaining <= 0;
}

/// Paid at the tap: what follows only shows it.
void UIPopupRewardExchange::Claim() {
    if (!isShowing || RemainingVideos() > 0) return;
    UISounds::Tap();
    const int points = ABTestConfigure::RewardHintPoints;
    // From here on RemainingVideos() is above 0, so a second tap during the animations pays
    // nothing.
    UserData::WatchedAdVideosStreak = 0;
    UserData::AddHintPoints(points);
    LogInGame::LogTracker::LogUseHints("reward", "reward_exchange", true, -1, points);
    UpdateDescription();
    FillDown();
    MoveToTarget(points);
}

void UIPopupRewardExchange::MoveToTarget(int points) {
    // The item itself travels, so its place is remembered and restored for the next claim.
    const Vector2 start = flyItem->Position();
    flyItem->Show();
    MoveTo(*flyItem, flyTarget->Position(), 0.5f).Ease(Ease::InCubic).OnDone(this, [this, start, points] {
        flyItem->SetPosition(start);
        flyItem->Hide();
        flyEffect->PlayDefault();
        AudioCtrl::Instance().PlayUIOneShot("claim_reward", 0.75f);
        for (int i = 0; i < points; ++i) hintCounter->AddHint();
    });
}

// Claim does not wait for this. The bar steps through 0.75, 0.5, 0.25 and 0, one each 0.1 seconds,
// and the popup hides a second later, about 1.4 seconds in all, which leaves time for the flight
// of 0.5.
Routine UIPopupRewardExchange::FillDown() {
    constexpr int steps = 4;
    for (int left = steps - 1; left >= 0; --left) {
        co_await Seconds(0.1);
        fillBar->SetAmount(float(left) / steps);
    }
    co_await Seconds(1);
    HideByItself(*this);
}

void UIPopupRewardExchange::Close() {
    UISounds::Close();
    Hide();
}

void UIPopupRewardExchange::Hide() {
    // Hiding twice must not open a second invitation.
    if (!isShowing) return;
    Ref<UICtrl> controller = uiCtrl;
    PopupUI::Hide();
    EventInvitation::OpenOnce(*controller);
}

COMPONENT(UIPopupRewardExchange, PopupUI)
