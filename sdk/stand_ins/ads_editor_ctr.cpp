/*
 * Draws the simulated plugin's ads as clones of hidden originals in the scene. While it is
 * enabled, AdsEditorCtr is the plugin's `views`, so the plugin's calls arrive here and go through
 * Open, which clones an original, fills in the ad and shows it. What the player does then goes
 * back through the SimulatedAdInput that the view holds. Cards destroy themselves, while banners
 * stay in a map by network and kind until they are hidden or replaced. Update turns the heights of
 * those banners into strips that the display reserves beside the picture.
 */
#include "sdk/stand_ins/ads_editor_ctr.h"

#include "engine/platform/device.h"
#include "engine/platform/sound.h"
#include "engine/scene/game_time.h"
#include "engine/scene/template.h"
#include "engine/screen/display.h"
#include "engine/widgets/canvas.h"
#include "sdk/ads/base/game_around_ads.h"
#include "sdk/stand_ins/app_open_stand_in.h"

COMPONENT(SimulatedAdView, Component)
COMPONENT(FullEditorCtr, SimulatedAdView)
COMPONENT(GiftEditorCtr, FullEditorCtr)
COMPONENT(AdsEditorCtr, Component)

namespace {

/// A strip outlasts its banner, so that the picture does not jump between one screen's banner and the next.
constexpr double emptyStripSeconds = 5;

/// In the order of AdKind.
constexpr const char* kindNames[] = {"banner",
                                     "collapsible banner",
                                     "rectangle",
                                     "native banner",
                                     "native rectangle",
                                     "native",
                                     "collapsible native",
                                     "app-open",
                                     "full-screen native",
                                     "full-screen native",
                                     "interstitial",
                                     "rewarded interstitial",
                                     "rewarded",
                                     "rewarded"};
// Fill indexes the names by kind, so a kind added before Gift without a name has to stop the
// build: otherwise later kinds would get wrong names and Gift would read past the end.
static_assert(std::size(kindNames) == size_t(AdKind::Gift) + 1);

Object& Open(const Object& original, const SimulatedAd& ad, SimulatedAdInput input) {
    Object& view = Clone(original, *original.Parent());
    // Filled before it is shown, so that the view does not appear with the original's texts or
    // with empty callbacks, which throw when called.
    view.Get<SimulatedAdView>()->Fill(ad, std::move(input));
    view.Show();
    return view;
}

}  // namespace

void SimulatedAdView::Fill(const SimulatedAd& ad, SimulatedAdInput newInput) {
    input = std::move(newInput);
    network->SetText(ad.NetworkName() + " · " + kindNames[size_t(ad.kind)]);
    placement->SetText(ad.placement.empty() ? ad.unit : ad.placement);
}

// Cards

void FullEditorCtr::OnEnable() { Sound::SetPaused("ad", ++GameAroundAds::drawnAds > 0); }
// A count and not a flag, because a second card can open over the first: when one of two closes, 1
// is left and the sound stays paused.
void FullEditorCtr::OnDisable() { Sound::SetPaused("ad", --GameAroundAds::drawnAds > 0); }

void FullEditorCtr::Update() {
    if ((secondsSeen += gameTime.realDelta) >= longestSeconds) Close();
}

// `input` belongs to this component, so the plugin is told before the object goes.
void FullEditorCtr::Close() {
    SimulatedAdView::Close();
    object->Destroy();
}

// With 3 seconds the label reads 3, 2, 1 and the reward comes after the third second; with 0 it
// comes at once.
Routine GiftEditorCtr::CountDown() {
    for (int left = seconds; left > 0; --left) {
        count->SetText(std::to_string(left));
        co_await RealSeconds(1);
    }
    waiting->Hide();
    earned->Show();
    input.reward();
}

// The plugin's calls

void AdsEditorCtr::OnEnable() { StandIns::AdPlugin().views = this; }

void AdsEditorCtr::OnDisable() {
    // Another controller may have registered itself since, and its registration must survive.
    if (StandIns::AdPlugin().views == this) StandIns::AdPlugin().views = nullptr;
}

void AdsEditorCtr::ShowFullScreen(const SimulatedAd& ad, SimulatedAdInput input) {
    Open(IsRewarded(ad.kind) ? *giftEditor : *fullEditor, ad, std::move(input));
}

// Of the place only `pos` counts: whatever is not TOP goes to the bottom, and size and offset are
// ignored.
void AdsEditorCtr::ShowBanner(const SimulatedAd& ad, const SimulatedAdPlace& place, SimulatedAdInput input) {
    const bool isTop = place.pos == TOP;
    if (ad.kind == AdKind::RectBanner || ad.kind == AdKind::RectNt) return OpenBanner(*rectEditor, ad, isTop, input);
    if (ad.kind != AdKind::CollapseBanner && ad.kind != AdKind::NtCl)
        return OpenBanner(*bannerEditor, ad, isTop, input);

    SimulatedAdInput expanded = input;
    // Collapsing puts the small banner under the same key first and tells the plugin second. In
    // the other order, a plugin that answers by hiding the ad would do so too early, and the small
    // banner would stay. `ad` is captured as a copy, since the reference may not outlive this
    // call.
    expanded.close = [=, this] {
        OpenBanner(*bannerEditor, ad, isTop, input);
        input.close();  // which hides a collapsible native altogether
    };
    OpenBanner(*expandedEditor, ad, isTop, expanded);
}

void AdsEditorCtr::OpenBanner(const Object& original, const SimulatedAd& ad, bool isTop, SimulatedAdInput input) {
    // The map holds one view for a network and kind, so a refill replaces the old one, which would
    // otherwise stay on the screen with nothing to remove it.
    HideBanner(ad);
    Object& view = Open(original, ad, std::move(input));
    Box& box = *view.GetBox();
    if (isTop) {
        box.SetAnchor({.point = {0.5f, 1}});
        box.SetPivot({0.5f, 1});
        // Originals are laid out for the bottom, so the offset is mirrored: 10 units above the
        // bottom edge become 10 below the top one.
        box.SetAt(-original.GetBox()->At());
    }
    // The height of 0 keeps a rectangle from reserving a strip and from being scaled in Update.
    banners[{ad.network, ad.kind}] = {&view, isTop, rectEditor == &original ? 0 : box.Size().y};
}

void AdsEditorCtr::HideBanner(const SimulatedAd& ad) {
    if (auto banner = banners.extract({ad.network, ad.kind})) banner.mapped().view->Destroy();
}

void AdsEditorCtr::OnPause(bool paused) {
    // A card is drawn inside the app, so a return to the app does not mean that it has closed.
    StandIns::OnAppPaused(paused, !object->GetAllBelow<FullEditorCtr>(false).empty());
}

// Strips

float AdsEditorCtr::StripHeight(bool isTop) {
    Strip& strip = isTop ? top : bottom;
    float needed = 0;
    for (auto& [key, banner] : banners)
        if (banner.isTop == isTop) needed = std::max(needed, banner.stripHeight);
    if (needed > 0) strip.lastUsed = device.Now();
    // Only a strip that exists is kept: one last used at 10 s stays until 15 s, at the small
    // banner's height even if an expanded one was there. `wholePicture` drops it at once, and as
    // its height is then 0 it does not come back without a banner.
    const bool isKept =
        strip.height > 0 && !GameAroundAds::wholePicture && device.Now() - strip.lastUsed < emptyStripSeconds;
    return strip.height = needed > 0 ? needed : isKept ? bannerEditor->GetBox()->Size().y : 0;
}

// Banners are scaled by the window. Their canvas is scaled by the picture, which their strips make smaller.
void AdsEditorCtr::Update() {
    const Canvas& canvas = *bannerEditor->GetAbove<Canvas>();
    const Vector2 window = display.WindowSize();
    // The smaller ratio lets the whole design fit: a window of 1080 x 2400 and a design of 1080 x
    // 1920 give min(1, 1.25) = 1 pixel per unit.
    const float pixelsPerUnit = std::min(window.x / canvas.design.x, window.y / canvas.design.y);
    const float topPixels = std::round(StripHeight(true) * pixelsPerUnit);
    const float bottomPixels = std::round(StripHeight(false) * pixelsPerUnit);
    if (topPixels != top.pixels || bottomPixels != bottom.pixels) display.ReserveStrips(topPixels, bottomPixels);
    top.pixels = topPixels;
    bottom.pixels = bottomPixels;

    // Canvas units per window pixel, times pixels per design unit. With 1 pixel per unit, a canvas
    // 3000 units high and a window of 2400 pixels, the scale is 1.25, and a banner fills its strip
    // exactly.
    const float scale = pixelsPerUnit * canvas.object->GetBox()->Size().y / window.y;
    for (auto& [key, banner] : banners)
        if (banner.stripHeight > 0 && banner.view->LocalScale().x != scale) banner.view->SetLocalScale({scale, scale});
}
