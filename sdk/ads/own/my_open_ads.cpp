/*
 * Runs two full-screen views for an own ad. PopupMyOpenAds is handed a loaded picture and reports
 * through a callback when its object is enabled and disabled, so initAds has to come before the
 * enabling for Shown to be heard. MyOpenAdsStaticCtrl downloads its picture and reports nothing.
 */
#include "sdk/ads/own/my_open_ads.h"

#include "engine/base/format.h"
#include "engine/base/numbers.h"
#include "sdk/foundation/device/game_helper.h"

COMPONENT(PopupMyOpenAds, Component)
COMPONENT(MyOpenAdsStaticCtrl, GamePlugins::BasePopup)

/// In real time, since the game may be frozen under an ad.
static constexpr double secondsUntilClose = 3;

std::string MyOpenAdsOb::ToString() const {
    return Format("id:{0},link:{1}", idOb, linkAds) + (gameId.empty() ? "" : ",gid:" + gameId);
}

bool MyOpenAdsOb::fromString(std::string_view text) {
    if (text.size() <= 10) return false;
    for (auto part : Split(text, ',')) {
        // "id:7" yields 7; a number that can't be read keeps the old id.
        if (part.starts_with("id:")) idOb = ParseNumber<int>(part.substr(3)).value_or(idOb);
        if (part.starts_with("link:")) linkAds = part.substr(5);
        if (part.starts_with("gid:")) gameId = part.substr(4);
    }
    return true;
}

void PopupMyOpenAds::initAds(MyOpenAdsOb ad, std::function<void(int)> cbShow) {
    myads = std::move(ad);
    _cbShow = std::move(cbShow);
    if (myads.texture) imgContent->art = ImageLoader::CreateSprite(myads.texture);
}

void PopupMyOpenAds::onclickAds() {
    const std::string id = myads.gameId;  // the callback may bring the next ad
    object->Hide();
    if (id.starts_with("http://") || id.starts_with("https://"))
        GameHelper::gotoLink(id);
    else if (!id.empty())
        GameHelper::gotoStore(id);
}

void PopupMyOpenAds::OnEnable() {
    HoldBackClose();
    // Calls a copy, as the callback may replace _cbShow through initAds while it runs.
    if (auto callback = _cbShow) callback(Shown);
}

void PopupMyOpenAds::OnDisable() {
    // The member is emptied before the call, so a callback set for the next ad from inside it
    // survives.
    if (auto callback = std::exchange(_cbShow, {})) callback(Closed);
}

Routine PopupMyOpenAds::HoldBackClose() {
    btClose->interactable = false;
    co_await RealSeconds(secondsUntilClose);
    btClose->interactable = true;
}

void MyOpenAdsStaticCtrl::initAds(bool close, const std::string& imgurl, const std::string& linkstore) {
    _link = linkstore;
    btCclose->Hide();
    if (close) AfterReal(secondsUntilClose, [this] { btCclose->Show(); });
    // Captures the image and not `this`, since the popup may be gone when the picture arrives.
    ImageLoader::loadImageTexture(imgurl, 720, 1280, [image = imgBg](LoadedTexture texture) {
        if (image && texture) image->art = ImageLoader::CreateSprite(texture);
    });
}

void MyOpenAdsStaticCtrl::onClickAds() {
    if (isClose) OnCloseClick();
    GameHelper::gotoLink(_link);
}
