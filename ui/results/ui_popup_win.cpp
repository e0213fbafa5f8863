/*
 * Drives the popup after a won level: stars, coins, news of the next reward, and the ways out.
 * Show decides between a rating request and the usual ads, and that choice also steers how Go
 * leaves. SetDataOfLevel prepares the news with an empty bar, and SoundStar, started by SetStars,
 * fills it once the stars are done. Claiming pays and goes on to the next level, or to the menu if
 * there is none; both routes end in Go.
 */
#include "ui/results/ui_popup_win.h"

#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "core/level/level.h"
#include "core/player/event_chests.h"
#include "core/player/level_progress.h"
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
    if (titleText) titleText->setText(level && level->IsSkipped() ? "on_we_go" : "you_did_it");
    UIExtention::SetValue(coinText.Get(), Format("+{0}", WinCoins::reward));
    claimBtn->Show();
    claimX2Btn->Show();
    for (auto& star : vfxStars) star->Hide();
    // Decided before the two counters below are raised, so IsTimeToRate sees the numbers without
    // this win.
    isShowRate = IsTimeToRate();
    if (isShowRate) {
        // A win that asks for a rating gets a plain banner, and the buttons keep their high place.
        HideBanners();
        ShowBanner("popup_win", false);
    } else {
        ShowAds();
    }
    PlayerPrefsUtil::count_level_win += 1;
    GameRes::IncreaseLevel(Level_type::Normal);
    LogDebug("level " + std::to_string(GameRes::GetLevel(Level_type::Common)));
}

bool UIPopupWin::IsTimeToRate() {
    const int level = GameRes::GetLevel(Level_type::Common);  // without this win
    // In this mode the configured list of levels decides alone, and the count of wins is not
    // looked at.
    if (PlayerPrefsUtil::cf_show_rate_pass_level == 1)
        return std::ranges::count(ParseNumbers<int>(PlayerPrefsUtil::cf_level_show_rate.Get()), level) > 0;
    if (level == 2) return true;
    if (PlayerPrefsUtil::count_level_win < PlayerPrefsUtil::cf_count_level_show_rate) return false;
    // Show adds this win right after the reset, so the count goes on from 1. With a setting of 5,
    // the request returns on the fifth win after this one.
    PlayerPrefsUtil::count_level_win = 0;
    return true;
}

void UIPopupWin::SetStars(int stars) {
    if (confetti) confetti->SetShown(stars > 2);
    SoundStar(stars);
}

// Stars appear one at a time, each with its sound. With 2 of 3 stars, the second pass shows its
// star and breaks; with 0, the first pass plays the sound, shows nothing and breaks. The crown
// needs as many stars as the view has.
Routine UIPopupWin::SoundStar(int stars) {
    for (auto& star : vfxStars) star->Hide();
    crown->Hide();
    AudioCtrl::Instance().PlayOneShot("win");
    co_await Seconds(1.5);
    for (int star = 1; star <= int(vfxStars.size()); ++star) {
        AudioCtrl::Instance().PlayOneShot("Star 1");
        if (stars >= star) vfxStars[size_t(star - 1)]->Show();
        if (stars <= star) break;
        co_await Seconds(0.45);
    }
    crown->SetShown(stars >= int(vfxStars.size()));
    // The bar waits for the stars, and is left alone if TellNews found nothing to tell.
    if (news->object->IsShown()) FillNews();
}

// What else it brings

/// The golden card that the fewest stars open; nullptr once all are open.
static UILevelPreview* NextGoldenCard() {
    UILevelPreview* next = nullptr;
    for (auto& card : DavirGameCtrl::uILevelPreviews) {
        auto preview = dynamic_cast<UILevelPreview*>(card.Get());
        auto missing = preview ? preview->StarsMissing() : std::nullopt;
        // Being strictly smaller is required to replace the choice, so of cards missing equally
        // many stars the first one wins. Cards of another type, or with no number to give, are
        // passed over.
        if (missing && (!next || missing < next->StarsMissing())) next = preview;
    }
    return next;
}

void UIPopupWin::SetDataOfLevel(const DataOfLevel& dataOfLevel) {
    UIPopupResult::SetDataOfLevel(dataOfLevel);
    souvenir->art = CardPicture(data, data.linkSprite);
    souvenir->object->SetShown(souvenir->art != nullptr);
    // Has to follow the base call, which stores the data that TellNews reads.
    TellNews();
}

/// How near the next golden card is, or on the event's road the next chest.
void UIPopupWin::TellNews() {
    news->object->Hide();
    waitingMark->Hide();
    if (data.isOfEvent) {
        const int chest = EventChests::Next(), last = EventChests::LastLevel(chest);
        // With levelEvent at 5 and the chest at level 10, 4 are won and 6 are left, so the bar
        // will fill to 0.4.
        const int won = PlayerPrefsUtil::levelEvent - 1, left = std::max(0, last - won);
        if (size_t(chest) < chests.size())
            Tell(*chests[size_t(chest)], left ? "chest_wish" : "thank_you_gift", last, won, left);
    } else if (auto card = NextGoldenCard()) {
        const int left = *card->StarsMissing();
        goldenPicture->art = CardPicture(*card->level, card->level->linkSpriteIos);
        goldenPicture->object->SetShown(goldenPicture->art != nullptr);
        Tell(*goldenCard, left ? "golden_card_stars" : "golden_card_waits", left, UserData::GetTotalStar(), left);
    }
}

// Shows one picture among its siblings and sets the text, but only stores how far the bar should
// go; FillNews moves it later. With 12 done and 3 left, partDone is 0.8. With nothing left it is
// 1, and the news can be tapped.
void UIPopupWin::Tell(Object& picture, const char* text, int number, int done, int left) {
    for (auto& other : picture.Parent()->Children()) other->SetShown(other.get() == &picture);
    UIExtention::SetText(newsText.Get(), text, StateCapText::None, number);
    newsFill->SetAmount(0);
    partDone = left ? float(done) / float(done + left) : 1;
    waitingMark->SetShown(!left);
    news->SetInteractable(!left);
    news->object->Show();
}

Routine UIPopupWin::FillNews() {
    constexpr float secondsToFill = 0.8f;
    co_await Seconds(0.45);
    Change(*this, "news", 0, partDone, secondsToFill, [this](float amount) { newsFill->SetAmount(amount); });
    // A bar that stops short ends here; the sound and the jump are kept for a full one, and wait
    // until the fill has finished.
    if (partDone < 1) co_return;
    co_await Seconds(secondsToFill);
    AudioCtrl::Instance().PlayUIOneShot("claim_reward", 0.75f);
    if (auto jump = news->Get<ClipPlayer>()) jump->PlayDefault();
}

// Ways out

void UIPopupWin::Claim() {
    // Leave guards the payment, so nothing is paid when it refuses.
    if (!Leave()) return;
    UISounds::Tap();
    WinCoins::Pay(WinCoins::reward);
    NextLevel();
}
void UIPopupWin::Claimx2() {
    WatchAd("win_claim_x2", [this] {
        constexpr float secondsToCount = 0.5f;
        WinCoins::Pay(2 * WinCoins::reward);
        claimX2Btn->Hide();
        AudioCtrl::Instance().PlayUIOneShot("claim_reward", 0.75f);
        Change(*this, "coins", WinCoins::reward, 2 * WinCoins::reward, secondsToCount,
               [this](float coins) { UIExtention::SetValue(coinText.Get(), Format("+{0}", int(coins))); });
        // Twice the counting time, 1 second in all, leaves the doubled sum readable for a moment
        // before the popup goes.
        After(2 * secondsToCount, [this] { NextLevel(); });
    });
}
void UIPopupWin::ReturnToMenu() {
    if (Leave()) GoToMenu();
}

/// After a golden card the player goes on where he was, in the stories or the puzzles.
void UIPopupWin::NextLevel() {
    auto next = NextOf(data);
    const auto& levels = *DavirGameCtrl::Instance->LevelCtrl;
    if (!data.isOfEvent && DifficultyLevel::Instance->checkSpecialLevel(data.Id) && !LevelProgress::IsStory(data)) {
        auto& cards = levels.isInStories ? DavirGameCtrl::uILevelPreviewStorys : DavirGameCtrl::uILevelPreviews;
        const size_t left = FirstLeft(cards);
        // With no card left in that list, the level that NextOf found still stands.
        if (left < cards.size()) next = cards[left]->Level();
    }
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
    Return();
}
void UIPopupWin::Return() {
    Go("win_return", [] { DavirGameCtrl::Instance->ReturnToMenu(); });
}

// Hides the popup, then runs where by one of three routes. Without a rating request it is handed
// to the full-screen ad. With one it is offered to showRate, and runs directly if there is no
// manager or showRate returns false, so the player is not left without a next screen.
void UIPopupWin::Go(const std::string& placement, std::function<void()> where) {
    Hide();
    if (!isShowRate) return (void)DavirGameCtrl::Instance->ShowAdsFull(placement, std::move(where));
    if (!SDKManager::Instance || !SDKManager::Instance->showRate(where)) where();
}

COMPONENT(UIPopupWin, UIPopupResult)
