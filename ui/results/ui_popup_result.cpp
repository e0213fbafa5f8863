/*
 * Holds what the popups after a level share: showing the picture and message, and placing the
 * buttons around the ads. Show counts the showing and raises the buttons, after which a derived
 * class calls ShowAds to choose between a rectangle, a collapsible banner, or one after the other.
 * Whatever has to wait for the banner to close is noted in two flags, which the listener from
 * HearBanner reads. Hide takes down the listener and the ads again.
 */
#include "ui/results/ui_popup_result.h"

#include "core/davir_game_ctrl.h"
#include "core/player/level_folders.h"
#include "core/player/menu_order.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/foundation/player_prefs_util.h"
#include "ui/common/ui_extention.h"

static constexpr Vector2 highButtons = {0, -175};

void UIPopupResult::Show(std::function<void()> onClose) {
    OfferPopup::Show(std::move(onClose));
    if (nativeObj) nativeObj->Hide();
    PlayerPrefsUtil::count_show_end_game += 1;
    listBtnObj->SetAt(highButtons);
}

void UIPopupResult::Hide() {
    if (!isShowing) return;
    // The listener goes first, so that a close reported while the banners are being hidden can't
    // bring up the rectangle or move the buttons.
    AdsHelper::CB4BnCl.Remove(this);
    HideBanners();
    AdsHelper::Instance->hideBannerRect();
    ShowBanner("hide_" + style.placement, false);
    OfferPopup::Hide();
}

// What it tells

void UIPopupResult::SetDataOfLevel(const DataOfLevel& dataOfLevel) {
    data = dataOfLevel;
    SetPreviewImage(LevelFolders::PictureOf(data, PictureLink()));
}

// Call it after SetDataOfLevel: the game mode is read from that data, and a thumbnail in the
// message is meant to replace the level's picture.
void UIPopupResult::SetFinalMessage(const FinalMessage& message) {
    if (message.iconThumbnail) SetPreviewImage(message.iconThumbnail);
    if (!descriptionText) return;
    UIExtention::SetValue(descriptionText.Get(), message.DemoValue);
    UIExtention::SetText(descriptionText.Get(), message.MultiLangKey, StateCapText::FirstCap);
    // Tested after both setters have run, so a message that leaves the label empty hides it.
    bool isShown = data.gameModeState != GameModeState::Fantasy && !descriptionText->text.empty();
    descriptionText->object->SetShown(isShown);
}

void UIPopupResult::SetPreviewImage(std::shared_ptr<Art> sprite) {
    if (!previewImage || !sprite) return;  // the view's own picture stays
    previewImage->art = std::move(sprite);
    previewImage->object->Show();
}

// Ads around it

void UIPopupResult::ShowBanner(const std::string& placement, bool isCollapsible) {
    BannerRequest request{.placement = placement};
    request.flagCollapse = isCollapsible;
    AdsHelper::Instance->showBanner(request);
}

void UIPopupResult::HideBanners() {
    AdsHelper::Instance->hideBanner();
    AdsHelper::Instance->hideBannerCollapse();
}

void UIPopupResult::ShowAds() {
    enum { Rectangle, Collapsible, CollapsibleThenRectangle };
    int wanted = PlayerPrefsUtil::cf_show_ads_end_game;
    // A setting outside 0 to 2 leaves the choice to the count, which already includes this
    // showing. With a limit of 3, showings 1 to 3 get the rectangle and the fourth is the first
    // with the collapsible banner.
    if (wanted < Rectangle || wanted > CollapsibleThenRectangle)
        wanted = PlayerPrefsUtil::count_show_end_game > PlayerPrefsUtil::cf_count_show_rect ? Collapsible : Rectangle;
    if (wanted == Rectangle) return ShowRectangle();
    ShowCollapsible();
    if (wanted == Collapsible) return CheckMoveBtnObj();
    // The buttons stay high in this mode, because the rectangle will need the room once the banner
    // is closed.
    showsRectangleLater = true;
    HearBanner();
}

void UIPopupResult::ShowCollapsible() {
    AdsHelper::Instance->hideBanner();
    if (style.replacesCollapsible) AdsHelper::Instance->hideBannerCollapse();
    ShowBanner(style.placement, true);
}

void UIPopupResult::ShowRectangle() {
    // Any setting but 0 uses the view's own native object, if it has one, which Show has kept
    // hidden until now.
    if (PlayerPrefsUtil::cf_show_rect == 0) return AdsHelper::Instance->showBannerRect({.placement = style.placement});
    if (nativeObj) nativeObj->Show();
}

// High needs no step of its own, as Show has already put the buttons there.
void UIPopupResult::CheckMoveBtnObj() {
    enum { Low, High, LowOnceTheBannerIsClosed };
    int wanted = PlayerPrefsUtil::cf_show_btn_next;
    if (wanted == Low) listBtnObj->SetAt({0, style.lowButtons});
    if (wanted != LowOnceTheBannerIsClosed) return;
    lowersButtonsLater = true;
    HearBanner();
}

void UIPopupResult::HearBanner() {
    // Removing before adding keeps one listener per popup, however often this is called.
    AdsHelper::CB4BnCl.Remove(this);
    AdsHelper::CB4BnCl.Add(this, [this](const std::string&, AD_State state) {
        if (state != AD_CLOSE) return;
        if (showsRectangleLater) ShowRectangle();
        // The exchange clears the flag, so a later close does not move the buttons again.
        if (std::exchange(lowersButtonsLater, false)) listBtnObj->SetAt({0, style.lowButtons});
    });
}

// What comes next

DataOfLevel* UIPopupResult::NextOf(const DataOfLevel& level) const {
    return MenuOrder::Next(*DavirGameCtrl::Instance->DataController, level);
}

COMPONENT(UIPopupResult, PopupUI)
