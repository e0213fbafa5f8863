/*
 * Fills the popup of daily gifts and pays the current cell, plain or doubled for an ad. Two stored
 * values decide what is open: a once-a-day mark says whether a gift is due, and nextCell says
 * which one, so missed days do not move the row on. Both ways to claim end in GiveToday, which
 * stores the claim, pays through AddGift and hides the popup some seconds later. Hiding then leads
 * on to another popup or an invitation.
 */
#include "ui/rewards/ui_popup_daily_gift.h"

#include "core/davir_game_ctrl.h"
#include "core/player/once_a_day.h"
#include "core/player/user_data.h"
#include "sdk/analytics/log_event_manager.h"
#include "sdk/analytics/log_tracker.h"
#include "sdk/foundation/game_res.h"
#include "ui/common/event_invitation.h"
#include "ui/common/ui_extention.h"
#include "ui/common/ui_sounds.h"

// Index of the cell that pays next, from 0. After the last cell is claimed it equals the number of
// cells, until DayToday finds a new gift due.
static Setting<int> nextCell{"CountDay", 0};
static constexpr OnceADay gift{"DayDailyGift"};
static std::string ClaimKey(size_t cell) { return "DayClaim" + std::to_string(cell); }

// A day's cell

void DailyBtn::Initialize(int levelIndex, const Daily& daily) {
    UIExtention::SetText(dailyText.Get(), "day_number", StateCapText::None, levelIndex);
    // In the order of ResourcesState, whose value is the index.
    const char* const pictures[] = {"hint-bulb", "coin-star", "answer-book"};
    std::string gifts;
    for (auto& gift : daily.dailyInfos) {
        if (!gifts.empty()) gifts += "  ";
        // Icons appear only when a day has several gifts: a lone gift of 3 reads just "3".
        if (daily.dailyInfos.size() > 1) gifts += "<sprite=" + std::string(pictures[int(gift.resourcesState)]) + "> ";
        gifts += std::to_string(gift.Value);
    }
    UIExtention::SetValue(valueText.Get(), gifts);
}

void DailyBtn::UpdateLogic(bool isToday, bool isClaimed) {
    todayObj->SetShown(isToday);
    claimedObj->SetShown(isClaimed);
}

COMPONENT(DailyBtn, Component)

class DotObj : public Component {
  public:
    Ref<Object> curDot;
    void ActiveDot(bool isActive) { curDot->SetShown(isActive); }

    FIELDS(DotObj, curDot)
    REQUIRED(DotObj, curDot)
    OPERATIONS(DotObj, ActiveDot)
};
COMPONENT(DotObj, Component)

// The popup

bool UIPopupDailyGift::IsClaimable() { return gift.IsDue(); }

void UIPopupDailyGift::Initialize(UICtrl& controller) {
    OfferPopup::Initialize(controller);
    // There must be a day for each cell, as at() throws when dailys is shorter.
    for (size_t cell = 0; cell < dailyBtns.size(); ++cell) dailyBtns[cell]->Initialize(int(cell) + 1, dailys.at(cell));
    resourcesController->Initialize();
}

void UIPopupDailyGift::Show(std::function<void()> onClose) {
    OfferPopup::Show(std::move(onClose));
    // Comes before the cells are drawn, since it may start a new row; they would show the old
    // claims otherwise.
    DayToday();
    for (size_t cell = 0; cell < dailyBtns.size(); ++cell)
        dailyBtns[cell]->UpdateLogic(IsClaimable() && nextCell == int(cell), settings.GetInt(ClaimKey(cell)) == 1);
    uiResourceHints->Show();
}

void UIPopupDailyGift::DayToday() {
    const bool isClaimable = IsClaimable();
    // With seven cells nextCell is 7 after the last claim. While no gift is due, the full row
    // stays in view; once one is due, 7 >= 7 clears the claims and starts again at cell 0.
    if (nextCell < 0 || (isClaimable && nextCell >= int(dailyBtns.size()))) {
        nextCell = 0;
        for (size_t cell = 0; cell < dailyBtns.size(); ++cell) settings.SetInt(ClaimKey(cell), 0);
    }
    claimBtn->object->SetShown(isClaimable);
    claimx2Btn->object->SetShown(isClaimable);
    tomorrowObj->SetShown(!isClaimable);
}

void UIPopupDailyGift::Claim() {
    if (!IsClaimable() || !Leave()) return;
    UISounds::Tap();
    GiveToday(1);
}
void UIPopupDailyGift::Claimx2() {
    if (IsClaimable()) WatchAd("show_hint", [this] { GiveToday(2); });
}

void UIPopupDailyGift::GiveToday(int times) {
    // Copied, because nextCell moves on below while the gifts still belong to this cell.
    const auto id = size_t(nextCell.Get());
    auto& cell = *dailyBtns.at(id);
    settings.SetInt(ClaimKey(id), 1);
    gift.Take();
    nextCell = int(id) + 1;
    // Within this loop gift is one entry of the day and hides the once-a-day mark of the same
    // name.
    for (auto& gift : dailys.at(id).dailyInfos) AddGift(cell, gift.resourcesState, gift.Value * times);

    cell.UpdateLogic(true, true);
    // With the mark taken, this puts the note about tomorrow in place of the claim buttons and
    // keeps the row as it is.
    DayToday();
    constexpr double secondsToTake = 2, secondsToRead = 4;
    After(secondsToTake, [this] { OfferAgain(); });
    After(secondsToRead, [this] { HideByItself(*this); });
}

void UIPopupDailyGift::AddGift(const DailyBtn& cell, ResourcesState kind, int amount) {
    struct Names {
        const char* reason;
        RES_type type;
    };
    // Also indexed by ResourcesState, so a new kind needs its entry here at the same position.
    static constexpr Names names[] = {
        {"reward_hint", RES_type::Hint}, {"reward_gold", RES_type::GOLD}, {"reward_answer", RES_type::Answer}};
    const auto& [reason, type] = names[int(kind)];
    LogInGame::LogEventManager::LogResourceEarn(reason, "daily_gift", -1, {{{type}, amount}});
    if (kind == ResourcesState::Hint) UserData::AddHintPoints(amount);
    if (kind == ResourcesState::Coin)
        DavirGameCtrl::Instance->DataController->AddCoin(amount, 0, "daily_gift", nullptr);
    if (kind == ResourcesState::Answer) UserData::QuestionPoints += amount;
    LogInGame::LogTracker::LogUseHints(reason, "daily_gift", true, -1, amount);
    if (kind == ResourcesState::Hint) uiResourceHints->FlyIn(cell.posHint->Position(), amount, "claim_reward");
}

void UIPopupDailyGift::Hide() {
    if (!isShowing) return;
    // Kept from before the base class hides, so that opening the next popup does not depend on
    // what is left in uiCtrl.
    Ref<UICtrl> controller = uiCtrl;
    OfferPopup::Hide();
    // Reading the flag clears it, so the exchange opens once for it. That popup opens the
    // invitation when it hides, so the invitation is only put off.
    if (std::exchange(controller->isShowPopupRewardExchange, false))
        controller->ShowPopup(PopupState::RewardExchange);
    else
        EventInvitation::OpenOnce(*controller);
}

COMPONENT(UIPopupDailyGift, PopupUI)
