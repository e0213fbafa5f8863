/*
 * Sells help in a level for gold or for an ad. Each way claims the popup's exit before it gives
 * anything, so that help is neither paid for nor given twice in one showing. Give then hands it
 * out and hides the popup.
 */
#include "ui/gameplay/help_offers.h"

#include "core/davir_game_ctrl.h"
#include "core/player/win_coins.h"
#include "sdk/analytics/log_tracker.h"
#include "sdk/foundation/game_res.h"
#include "sdk/startup/sdk_manager.h"
#include "ui/common/ui_extention.h"
#include "ui/common/ui_sounds.h"
#include "ui/gameplay/level_help.h"

void HelpOffer::Initialize(UICtrl& controller) {
    LevelOffer::Initialize(controller);
    textCoin->Initialize();
    // A positive winsToPay replaces the set price: 3 makes it three times the win reward.
    if (winsToPay > 0) purchasePrice = winsToPay * WinCoins::reward;
    UIExtention::SetValue(purchasePriceText.Get(), std::to_string(purchasePrice));
}

void HelpOffer::Show(std::function<void()> onClose) {
    LevelOffer::Show(std::move(onClose));
    buyBtn->art = IsAffordable() ? selectedSprite : unSelectedSprite;
}

bool HelpOffer::IsAffordable() const { return GameRes::getRes(RES_type::GOLD, 0) >= purchasePrice; }

void HelpOffer::LogUse() const {
    // Help that is known already is not logged as a use.
    if (!IsKnown()) LogInGame::LogTracker::LogUseHints("reward", goods.use, false, Levels().GetCurrentLevelId(), 1);
}

void HelpOffer::Give(void (*give)()) {
    give();
    Hide();
}

void HelpOffer::Buy() {
    // Checked before Leave, so that a player short of gold can still watch the ad or close the
    // popup.
    if (!IsAffordable()) return SDKManager::Tell("too_few_coins");
    if (!Leave()) return;
    DavirGameCtrl::Instance->DataController->AddCoin(-purchasePrice, 0, goods.purchase, nullptr);
    UISounds::Tap();
    LogUse();
    Give(goods.give);
}

void HelpOffer::GiveForAd(const std::string& placement, bool isFree, std::function<void()> give) {
    UISounds::Tap();
    // Leave must not be called on this path: WatchAd refuses a popup that is already left, and
    // claims the exit itself when the ad pays.
    if (!isFree) return WatchAd(placement, std::move(give));
    if (Leave()) give();
}

void HelpOffer::BuyByAd() {
    GiveForAd(goods.placement, IsKnown(), [this] {
        // Logged before giving, so that IsKnown is asked while the help is not yet handed out.
        LogUse();
        Give(goods.give);
    });
}

void HelpOffer::TryToShowAnswersByAd() {
    // In test mode the answers come without an ad.
    GiveForAd("claim_answer", DavirGameCtrl::isTest, [this] { Give(LevelHelp::ShowAnswers); });
}

COMPONENT(HelpOffer, LevelOffer)

// Hints

static bool IsHintKnown() { return DavirGameCtrl::Instance->CheckHint(); }

UIPopupGetHint::UIPopupGetHint() : HelpOffer({"buy_hint_popup", "buy_hint", "use_hint", LevelHelp::ShowHint}) {}
bool UIPopupGetHint::IsKnown() const { return IsHintKnown(); }

COMPONENT(UIPopupGetHint, HelpOffer)

// Answers

UIPopupGetQuestion::UIPopupGetQuestion()
    : HelpOffer({"buy_answer_popup", "buy_answer", "use_answer", LevelHelp::ShowAnswers}) {}
void UIPopupGetQuestion::TryToShowHintByAd() {
    // A hint that is known already costs no ad; giving it closes this popup too.
    GiveForAd("show_hint", IsHintKnown(), [this] { Give(LevelHelp::ShowHint); });
}

COMPONENT(UIPopupGetQuestion, HelpOffer)
