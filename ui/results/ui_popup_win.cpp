#include "ui/results/ui_popup_win.h"

#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "core/level/level.h"
#include "core/player/user_data.h"
#include "core/player/win_coins.h"
#include "engine/animation/tween.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/scene/scene.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/player_prefs_util.h"
#include "sdk/startup/sdk_manager.h"
#include "ui/common/ui_extention.h"
#include "ui/common/ui_sounds.h"

void UIPopupWin::Show(std::function<void()> onClose) {
    UIPopupResult::Show(std::move(onClose));
    auto level = DavirGameCtrl::CurrentLevel();
    if (titleText) titleText->setText(level && level->IsSkipped() ? "on_we_go" : "you_did_it");
    UIExtention::SetValue(coinText.Get(), Format("+{0}", WinCoins::reward));
    claimBtn->Show();
    claimX2Btn->Show();
    if (hintOffer) hintOffer->SetShown(UserData::HintPoints() <= 0);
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
        if (stars <= star) co_return;
        co_await Seconds(0.45);
    }
}

// Ways out

void UIPopupWin::TakeCoins(int coins) {
    WinCoins::Pay(coins);
    claimBtn->Hide();
    claimX2Btn->Hide();
    UISounds::Tap();
}

void UIPopupWin::Claim() {
    if (!Leave()) return;
    TakeCoins(WinCoins::reward);
    NextLevel();
}
void UIPopupWin::Claimx2() {
    WatchAd("win_claim_x2", [this] {
        constexpr float secondsToCount = 0.5f, secondsToSee = 1.5f;
        TakeCoins(2 * WinCoins::reward);
        AudioCtrl::Instance().PlayUIOneShot("claim_reward", 0.75f);
        Change(*this, "coins", WinCoins::reward, 2 * WinCoins::reward, secondsToCount,
               [this](float coins) { UIExtention::SetValue(coinText.Get(), Format("+{0}", int(coins))); });
        After(secondsToSee, [this] { NextLevel(); });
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
