/*
 * Runs two offers that open levels for ads. The first popup is given its level by SetData, and one
 * ad opens that level for good measure of progress 0. The second counts ads in a saved setting
 * until enough are watched, then begins the open day and resets the count. While that day lasts,
 * its Update turns the description into a countdown, and at the end it brings the offer back.
 */
#include "ui/menu/unlock_popups.h"

#include <algorithm>

#include "core/davir_game_ctrl.h"
#include "core/player/level_progress.h"
#include "core/player/open_day.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/player_prefs_util.h"
#include "ui/common/ui_extention.h"
#include "ui/common/ui_sounds.h"
#include "ui/menu/ui_screen_main_menu_book.h"
#include "ui/rewards/ui_popup_reward_exchange.h"

// One level

void UIPopupUnlockLevel::SetData(const DataOfLevel& level) {
    dataOfLevel = level;
    UIExtention::SetText(levelNameText.Get(), "level", StateCapText::FirstCap, level.Index);
    UIExtention::SetText(levelDescriptionText.Get(), "unlock_level_description", StateCapText::FirstCap,
                         level.Index - 1);
    // Without a picture for this level, the image keeps what it showed before.
    if (auto picture = CardPicture(level, level.linkSprite)) levelPreviewImage->art = picture;
}

void UIPopupUnlockLevel::TryToUnlock() {
    UISounds::Tap();
    DavirGameCtrl::Instance->LevelCtrl->level = dataOfLevel.Index;  // reported with the ad
    WatchAd("popup_unlock_level", [this] { Unlock(); });
}

// The event name pads the Id to three digits: Id 7 is logged as unlock_lv007.
void UIPopupUnlockLevel::Unlock() {
    FIRhelper::logEvent(Format("unlock_lv{0:000}", dataOfLevel.Id));
    LevelProgress::Update(dataOfLevel, 0);
    AudioCtrl::Instance().PlayUIOneShot("ui_level_unlock", 0.75f);
    Hide();
}

COMPONENT(UIPopupUnlockLevel, PopupUI)

// All levels

static int AdsNeeded() { return std::max(1, PlayerPrefsUtil::cf_number_of_ads_to_unlock_all_level.Get()); }
static Setting<int> adsCount{"ads_count_unlock_all_level", 0};
/// Towards the next day. One more is always needed, also where it was offered for more before.
static int AdsWatched() { return std::clamp(adsCount.Get(), 0, AdsNeeded() - 1); }

// ShowOffer writes the number of ads left into the description, and CheckUpdate then replaces it
// with the countdown if the day is running. The other order would leave the wrong text until the
// next update.
void UIUnlockAllLevel::Show(std::function<void()> onClose) {
    OfferPopup::Show(std::move(onClose));
    ShowOffer();
    CheckUpdate();
}

void UIUnlockAllLevel::ShowOffer() {
    const bool isOpen = OpenDay::SecondsLeft() > 0;
    for (auto& part : offerObjs) part->SetShown(!isOpen);
    for (auto& part : openObjs) part->SetShown(isOpen);
    watchAdsBtn->interactable = !isOpen;
    UIExtention::SetText(description.Get(), "unlock_all_level_des", StateCapText::FirstCap, AdsNeeded() - AdsWatched());
    // With 2 of 5 ads watched the bar stands at 0.4, and the text above asks for 3 more.
    fillBar->SetAmount(float(AdsWatched()) / float(AdsNeeded()));
}

void UIUnlockAllLevel::WatchAds() {
    WatchAd("unlock_all_level", [this] {
        OfferAgain();
        CountAd();
    });
}

// With 3 needed and 2 watched, this ad makes 3, so the day begins and the count returns to 0.
// ShowOffer comes after that, so it draws the open state and not a full bar.
void UIUnlockAllLevel::CountAd() {
    adsCount = AdsWatched() + 1;
    if (adsCount >= AdsNeeded()) UnlockAllLevelIn24Hours();
    ShowOffer();
    if (auto exchange = uiCtrl->GetPopup<UIPopupRewardExchange>()) exchange->UpdateDescription();
}

void UIUnlockAllLevel::UnlockAllLevelIn24Hours() {
    OpenDay::Begin();
    adsCount = 0;
    AudioCtrl::Instance().PlayUIOneShot("ui_level_unlock", 0.75f);
    ReloadCards();
}

void UIUnlockAllLevel::ShowPuzzles() {
    if (!Leave()) return;
    if (auto book = uiCtrl->GetScreen<UIScreenMainMenuBook>()) book->OpenChapter(false);
    Hide();
}

void UIUnlockAllLevel::ReloadCards() const {
    if (auto book = uiCtrl->GetScreen<UIScreenMainMenuBook>()) book->ReloadLevelPreviews();
}

void UIUnlockAllLevel::CheckUpdate() {
    const int seconds = PlayerPrefsUtil::cf_enable_unlock_all_level == 1 ? OpenDay::SecondsLeft() : 0;
    // True just once, when the day ends: exchange returns the old state, and isCounting already
    // holds the new one. The start needs no such step, as the unlock reloads the cards itself and
    // CountAd redraws the offer.
    if (std::exchange(isCounting, seconds > 0) && !isCounting) {
        ReloadCards();
        ShowOffer();
    }
    // 3725 seconds read as 01:02:05.
    if (isCounting)
        UIExtention::SetText(description.Get(), "open_day_left", StateCapText::FirstCap,
                             Format("{0:00}:{1:00}:{2:00}", seconds / 3600, seconds / 60 % 60, seconds % 60));
}

COMPONENT(UIUnlockAllLevel, PopupUI)
