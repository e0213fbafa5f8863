#include "ui/results/ui_popup_win.h"

#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "core/level/level.h"
#include "core/player/event_chests.h"
#include "core/player/user_data.h"
#include "core/player/win_coins.h"
#include "engine/animation/clip.h"
#include "engine/animation/tween.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/scene/scene.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/player_prefs_util.h"
#include "sdk/startup/sdk_manager.h"
#include "ui/common/ui_extention.h"
#include "ui/common/ui_sounds.h"
#include "ui/menu/ui_level_preview.h"

void UIPopupWin::Show(std::function<void()> onClose) {
    UIPopupResult::Show(std::move(onClose));
    auto level = DavirGameCtrl::CurrentLevel();
    const bool isSkipped = level && level->IsSkipped();
    if (titleText) titleText->setText(isSkipped ? "on_we_go" : "you_did_it");
    if (confetti) confetti->SetShown(!isSkipped);
    UIExtention::SetValue(coinText.Get(), Format("+{0}", WinCoins::reward));
    claimBtn->Show();
    claimX2Btn->Show();
    isPaid = false;
    for (auto& star : vfxStars) star->Hide();
    isShowRate = IsTimeToRate();
    if (isShowRate) {
        HideBanners();
        ShowBanner("popup_win", false);
    } else {
        ShowAds();
    }
    PlayerPrefsUtil::count_level_win += 1;
    GameRes::IncreaseLevel(Level_type::Normal);
    LogDebug("level " + std::to_string(GameRes::GetLevel(Level_type::Common)));
}

bool UIPopupWin::IsTimeToRate() const {
    int level = GameRes::GetLevel(Level_type::Common);  // without this win
    if (PlayerPrefsUtil::cf_show_rate_pass_level == 1) {
        auto levels = ParseNumbers<int>(PlayerPrefsUtil::cf_level_show_rate.Get());
        return std::ranges::count(levels, level) > 0;
    }
    if (level == 2) return true;
    if (PlayerPrefsUtil::count_level_win < PlayerPrefsUtil::cf_count_level_show_rate) return false;
    PlayerPrefsUtil::count_level_win = 0;
    return true;
}

Routine UIPopupWin::SoundStar(int stars) {
    for (auto& star : vfxStars) star->Hide();
    AudioCtrl::Instance().PlayOneShot("win");
    co_await Seconds(1.5);
    for (int star = 1; star <= int(vfxStars.size()); ++star) {
        AudioCtrl::Instance().PlayOneShot("Star 1");
        if (stars >= star) vfxStars[size_t(star - 1)]->Show();
        if (stars <= star) break;
        co_await Seconds(0.45);
    }
    if (!waitingMark->IsShown()) co_return;
    co_await Seconds(0.45);
    AudioCtrl::Instance().PlayUIOneShot("claim_reward", 0.75f);
    if (auto jump = news->Get<ClipPlayer>()) jump->PlayDefault();
}

// What else it brings

/// The fewest that open a golden card; nothing once all are open.
static std::optional<int> StarsToGoldenCard() {
    std::optional<int> fewest;
    for (auto& card : DavirGameCtrl::uILevelPreviews) {
        auto preview = dynamic_cast<UILevelPreview*>(card.Get());
        auto missing = preview ? preview->StarsMissing() : std::nullopt;
        if (missing && (!fewest || missing < fewest)) fewest = missing;
    }
    return fewest;
}

void UIPopupWin::SetDataOfLevel(const DataOfLevel& dataOfLevel) {
    UIPopupResult::SetDataOfLevel(dataOfLevel);
    TellNews();
}

/// One thing: what waits for the player, a golden card that one more win can open, a hint for whoever has none, or how
/// far the road's next chest or the next golden card is.
void UIPopupWin::TellNews() {
    constexpr int starsOfAWin = 3;
    const bool isOnRoad = data.isOfEvent;
    const int chest = EventChests::Next();
    const auto stars = StarsToGoldenCard();
    const bool isWaiting = isOnRoad ? chest < EventChests::Filled() : stars == 0;
    const bool isNear = isWaiting || (!isOnRoad && stars && *stars <= starsOfAWin);
    const bool needsHint = !isNear && UserData::HintPoints() <= 0;
    waitingMark->SetShown(isWaiting);
    news->SetInteractable(isWaiting);
    if (hintOffer) hintOffer->SetShown(needsHint);
    news->object->Hide();
    if (needsHint) return;
    if (isOnRoad && size_t(chest) < chests.size())
        Tell(*chests[size_t(chest)], isWaiting ? "thank_you_gift" : "chest_wish", EventChests::LastLevel(chest));
    else if (!isOnRoad && stars)
        Tell(*goldenCard, isWaiting ? "golden_card_waits" : "golden_card_stars", *stars);
}

void UIPopupWin::Tell(Object& picture, const char* text, int number) {
    for (auto& other : picture.Parent()->Children()) other->SetShown(other.get() == &picture);
    UIExtention::SetText(newsText.Get(), text, StateCapText::None, number);
    news->object->Show();
}

// Ways out

void UIPopupWin::Claim() {
    if (!Leave()) return;
    UISounds::Tap();
    if (!isPaid) WinCoins::Pay(WinCoins::reward);
    NextLevel();
}
void UIPopupWin::Claimx2() {
    WatchAd("win_claim_x2", [this] {
        constexpr float secondsToCount = 0.5f;
        isPaid = true;
        WinCoins::Pay(2 * WinCoins::reward);
        claimX2Btn->Hide();
        AudioCtrl::Instance().PlayUIOneShot("claim_reward", 0.75f);
        Change(*this, "coins", WinCoins::reward, 2 * WinCoins::reward, secondsToCount,
               [this](float coins) { UIExtention::SetValue(coinText.Get(), Format("+{0}", int(coins))); });
        OfferAgain();
    });
}
void UIPopupWin::ReturnToMenu() {
    if (Leave()) GoToMenu();
}

void UIPopupWin::NextLevel() {
    auto next = NextOf(data);
    if (!next) return GoToMenu();
    Go("win_continue", [next] {
        DavirGameCtrl::statePLay = StatePLay::NextPlay;
        DavirGameCtrl::Instance->LoadNewLevel(*next, false);
    });
}

/// Pays the reward too: after the last level, whoever has claimed it gets it twice.
void UIPopupWin::GoToMenu() {
    WinCoins::Pay(WinCoins::reward);
    UISounds::Close();
    Go("win_return", [] { DavirGameCtrl::Instance->ReturnToMenu(); });
}

void UIPopupWin::Go(const std::string& placement, std::function<void()> where) {
    Hide();
    if (!isShowRate) return (void)DavirGameCtrl::Instance->ShowAdsFull(placement, std::move(where));
    if (!SDKManager::Instance || !SDKManager::Instance->showRate(where)) where();
}

COMPONENT(UIPopupWin, UIPopupResult)
