/*
 * Serves the kinds beside the game's picture and adds what their walks leave to the network. The
 * hooks set in ServeBannerKinds and the event handlers share the collapsible banner's state: its
 * reload timer, its rule's flag and whether an ad is on screen. That banner gives way to a plain
 * one when its units run out or, by rule, when it is collapsed. The collapsible native has its own
 * show path and puts the coordinator's banner away while it is open, counting open ads so that the
 * last close brings the banner back.
 */
#include <algorithm>
#include <utility>

#include "engine/scene/scene.h"
#include "sdk/ads/base/ad_log.h"
#include "sdk/ads/networks/admob/ads_admob_my.h"
#include "sdk/analytics/fir_helper.h"

namespace {
constexpr bool iPad = false;  // the plugin is never told of a tablet
}

void AdsAdmobMy::ServeBannerKinds() {
    const auto load = [this](const char* method) {
        return [this, method](const AdEvent& ad) { link.Load(ad, method, ad.placement, ad.adsId, iPad); };
    };
    const auto hide = [this](const char* method) { return [this, method] { link.Call(method); }; };
    /// `more` follows the arguments that all strips have.
    const auto showStrip = [this](const char* method, auto&... more) {
        // `[=]` copies the `more` functions, which are locals of ServeBannerKinds and would be
        // gone by the time of a show. They are called at each show, so a changed "cf_bnnt_refresh"
        // takes effect at the next one.
        return [=, this](auto& record, auto& how, auto*) {
            link.Show(method, record.placement, how.pos, int(how.width), int(how.height), how.orien, iPad, how.dx,
                      more()...);
        };
    };

    const AdWalk::Words lostFailure = {{"On{1}AdLoadFailedEvent not pl err={2}", "not pl On{1}AdLoadFailedEvent={2}"}};
    // Served first because the native banner below takes it as its leader and keeps its address.
    BannerWalk& plain =
        ServeBanner({AdKind::Banner, "banner", load("loadBanner"), {"show_ads_bn", "show_ads_bn_nm_0"}, lostFailure},
                    {.hide = hide("hideBanner"),
                     .show = showStrip("showBanner"),
                     .bannerCode = AdCode::Admob,
                     .reportsLoadOk = true,
                     .keepsLoadedAd = true,
                     .reloadsOldAd = true,
                     .isUnderScreenName = true});
    const auto dyVertical = [] { return 0.0f; };
    const auto refreshSeconds = [] { return settings.GetInt("cf_bnnt_refresh", 20); };
    const AdWalk::Words paid = {{"On{1}AdPaidEvent va={4}", "bnnt On{1}AdPaidEvent va={4}"}};
    ServeBanner({AdKind::BnNt, "native_banner", load("loadBnNt"), {"show_ads_nt", "show_ads_nt_bn"}, paid},
                {.hide = hide("hideBnNt"),
                 .show = showStrip("showBnNt", dyVertical, refreshSeconds),
                 .bannerCode = AdCode::AdmobNative,
                 .reportsLoadOk = true,
                 .keepsLoadedAd = true,
                 .isUnderScreenName = true,
                 .leader = &plain});

    const auto showRectangle = [this](auto& record, auto& how, auto*) {
        link.Show("showBannerRect", record.placement, how.pos, how.width, int(how.height), how.dx, how.dy);
    };
    ServeBanner(
        {AdKind::RectBanner, "banner_rect", LoadCall(link, "loadBannerRect"), {"show_ads_bn", "show_ads_bn_rect_0"}},
        {.hide = hide("hideBannerRect"), .show = showRectangle, .reloadsOldAd = true});
    const auto showRectNative = [this](auto& record, auto& how, auto*) {
        link.Show("showRectNt", record.placement, how.pos, how.orien, how.width, how.height, how.dx, how.dy);
    };
    AdWalk::Words rectNative = lostFailure;
    rectNative["On{1}Click"] = "On{1}ClickEvent";
    ServeBanner(
        {AdKind::RectNt, "native_custome", LoadCall(link, "loadRectNt"), {"show_ads_nt", "show_ads_nt_bn"}, rectNative},
        {.hide = hide("hideRectNt"), .show = showRectNative, .isUnderScreenName = true});

    const auto onCollapseLoaded = [this](const AdPlacementBanner& record) {
        // An ad that loads before it is wanted must neither start the reload timer nor count as
        // being on screen.
        if (!record.isShow) return;
        tShowBannerCl = 0;
        isShowingCollapse = true;
    };
    const auto showCollapse = [this, show = showStrip("showBannerCl")](auto& record, auto& how, auto* unit) {
        // Read afresh at each show. Without a rule the flag is -1, which matches neither 1 nor 2
        // in OnCollapseEvent, so a collapse neither restarts the timer nor brings a plain banner.
        const AdCfPlacement* rule = advhelper->getCfAdsPlacement(record.showPl, -1);
        flagChangecl2Nm = rule ? rule->flagShow : -1;
        Banner(AdKind::CollapseBanner)
            ->Log(record.showPl, &record, "show{0} pos={2} flagChangecl2Nm={3}", {how.pos, flagChangecl2Nm});
        collapsePlace = how;
        if (unit) isShowingCollapse = true;
        show(record, how, unit);
    };
    const auto removeCollapse = [this](const char* method) {
        return [this, method] {
            // Cleared for hiding and destroying alike. Otherwise FallBackFromCollapse would take
            // the removed ad for a visible one and show no plain banner.
            isShowingCollapse = false;
            link.Call(method);
        };
    };
    const AdWalk::Words hiding = {{"hide{0}", "hide{0} call hide"}};
    // onLoadStart stops the reload timer and onCollapseLoaded starts it from 0, so a period is
    // counted from the loaded ad and not from the request.
    ServeBanner(
        {AdKind::CollapseBanner, "banner_collapse", load("loadBannerCl"), {"show_ads_bn", "show_ads_bn_cl_0"}, hiding},
        {.hide = removeCollapse("hideBannerCl"),
         .show = showCollapse,
         .reportsLoadOk = true,
         .reloadsOldAd = true,
         .onLoadStart = [this](auto&) { tShowBannerCl = -1; },
         .onLoaded = onCollapseLoaded,
         .onExhausted = [this](auto& record) { FallBackFromCollapse(record); },
         .destroy = removeCollapse("destroyBannerCl")});

    const auto loadNativeCl = [this](const AdEvent& ad) {
        link.Load(ad, "loadNativeCl", ad.placement, ad.adsId, int(advhelper->lastBanner.orien));
    };
    const AdWalk::Words words = {{"load{0} isLoading={2} isloaded={3}", "load{0} loading={2}, loaded={3}"},
                                 {"hide{0}", "hideNtCl"},
                                 {"On{1}FailedEvent={2}", "onload {5}loading fail={2}"},
                                 {"On{1}FailedEvent not pl err={2}", "onload not pl fail={2}"},
                                 {"on{1}FailedToShow={2}", "onshowfail={2}"},
                                 {"on{1}FailedToShow not pl err={2}", "not pl onshowfail={2}"},
                                 {"On{1}DisplayedEvent not pl", "onshow not pl"},
                                 {"On{1}DismissedEvent not pl", "onclose not pl"},
                                 {"On{1}AdPaidEvent va={4}", "ads bn {6} admobmy ntcl On{1}AdPaidEvent va={4}"}};
    // No `show` is given because showBanner sends this kind to showNtCl.
    ServeBanner(
        {AdKind::NtCl, "native_collapse", loadNativeCl, {"show_ads_nt", "show_ads_nt_cl"}, words, "admobmy ntcl"},
        {.hide = hide("hideNativeCl"), .keepsLoadedAd = true});
}

bool AdsAdmobMy::showBanner(AdKind kind, const std::string& placement, const BannerOptions& options, AdCallBack cb) {
    if (kind == AdKind::NtCl) return showNtCl(placement, options, std::move(cb));
    return AdmobAdapter::showBanner(kind, placement, options, std::move(cb));
}

void AdsAdmobMy::OnBannerEvent(const AdEvent& event) {
    if (event.kind == AdKind::CollapseBanner) return OnCollapseEvent(event);
    if (event.kind == AdKind::NtCl) return OnNtClEvent(event);
    if (event.kind == AdKind::RectBanner || event.type != AdEvent::Impression) return;

    const AdPlacementBanner* record = Banner(event.kind)->Find(event.placement);
    // With idxHighPriority at 1, the positions 0 and 1 count as high and 2 does not.
    const bool isHigh = record && record->adECPM.idxHighPriority >= record->adECPM.idxCurrEcpm;
    if (!isHigh || !isBannerHigh || advhelper->statusLogicIron <= 0) return;
    Banner(event.kind)->Log(record->showPl, record, "On{1}Impression {2} hideOtherBanner", {record->placement});
    advhelper->hideOtherBanner(event.kind == AdKind::Banner ? AdCode::Admob : AdCode::AdmobNative);
}

// The collapsible banner

/// The timed reload.
void AdsAdmobMy::Update() {
    if (tShowBannerCl < 0 || !advhelper) return;
    const int period = advhelper->currConfig.timeAutoReloadBannerCl;
    AdPlacementBanner* record = getPlBanner(AdKind::CollapseBanner, advhelper->lastCollapse.placement);
    // A period below 5 switches the timed reload off. Returning before the delta is added also
    // holds the timer still while there is no record.
    if (period < 5 || !record) return;
    tShowBannerCl += gameTime.delta;
    // With a period of 30, the reload is asked for once 30 s of game time have gathered. The timer
    // is not reset here; that is left to the kind's load hooks.
    if (tShowBannerCl < float(period)) return;
    LogDebug("ads bncl admobmy autoreload");
    Banner(AdKind::CollapseBanner)->waitLoadNext(*record);
}

void AdsAdmobMy::OnCollapseEvent(const AdEvent& event) {
    const bool pausesWhileExpanded = advhelper->currConfig.typeAutoReloadBannerCl == 0;
    if (event.type == AdEvent::Loaded) isCollapseFresh = true;
    if (event.type == AdEvent::Click) isCollapseFresh = false;
    // A click clears the mark, so an opening reported after it is not counted as an expansion
    // until another ad has loaded.
    if (event.type == AdEvent::Showed && isCollapseFresh) {
        ++StatusClViewShow;
        if (pausesWhileExpanded) tShowBannerCl = -1;
        FIRhelper::logEvent("show_ads_banner_cletr");
    }

    const AdPlacementBanner* record = dicPLCl.find(event.placement);
    if (event.type != AdEvent::Dismissed || !record) return;
    // An opening after a click is not counted but its close is, so the count is held at 0 instead
    // of falling to -1.
    StatusClViewShow = std::max(0, StatusClViewShow - 1);
    LogAds("bncl", event.placement, "admobmy OnBannerClClose typerl={0} {1}",
           advhelper->currConfig.typeAutoReloadBannerCl, StatusClViewShow);
    // With two views expanded, the first close leaves 1 and the timer stays stopped; the second
    // leaves 0 and restarts it.
    if (flagChangecl2Nm == 1 && pausesWhileExpanded && StatusClViewShow == 0) tShowBannerCl = 0;
    if (flagChangecl2Nm != 2 || !record->isShow) return;
    LogAds("bncl", event.placement, "admobmy OnBannerClClose change collapse to banner");
    // Stopped first, or Update could reload the banner that is being put away.
    tShowBannerCl = -1;
    advhelper->hideBannerCollapse();
    ShowPlainBanner(record->showPl, record->posBanner == TOP ? TOP : BOTTOM);
}

void AdsAdmobMy::FallBackFromCollapse(const AdPlacementBanner& record) {
    Banner(AdKind::CollapseBanner)
        ->Log(record.loadPl, &record,
              "On{1}AdLoadFailedEvent show bn when cl load fail isShowingCollapse = {2} isshow={3}",
              {isShowingCollapse ? "true" : "false", record.isShow});
    // An ad that is still on screen, as during a timed reload, stays there and needs no
    // replacement.
    if (isShowingCollapse) return;
    const bool isWanted = record.isShow;  // hiding clears it
    advhelper->hideBannerCollapse();
    if (isWanted) ShowPlainBanner(record.loadPl, record.posBanner);
}

void AdsAdmobMy::ShowPlainBanner(const std::string& placement, int pos) {
    // Orientation and height limit come from the coordinator's last banner; only the width and the
    // offset are the collapsible one's.
    advhelper->showBanner({.placement = placement,
                           .location = AD_BANNER_POS(pos),
                           .orien = advhelper->lastBanner.orien,
                           .width = int(collapsePlace.width),
                           .maxH = advhelper->lastBanner.maxH,
                           .dxCenter = collapsePlace.dx});
}

// The collapsible native

bool AdsAdmobMy::showNtCl(const std::string& placement, const BannerOptions& options, AdCallBack cb) {
    AdPlacementNative* record = getPlNt(AdKind::NtCl, placement);
    if (!record) {
        LogAds("bnclnt", placement, "admobmy ntcl showNtCl not pl");
        // Only a missing record answers `cb`; the returns further down do not call it.
        Answer(cb, AD_LOAD_FAIL);
        return false;
    }
    // Set even when there is nothing to show yet. OnNtClEvent counts an opening and hides the
    // banner only for a record that is still wanted.
    record->isShow = true;
    record->showPl = placement;
    LogAds("bnclnt", placement, "admobmy ntcl showNtCl {0}",
           record->isloaded()  ? "loaded and show"
           : record->hasLoaded ? "has loaded, load new and show pre"
                               : "not loaded");
    // `hasLoaded` is not cleared here, so after one successful load the plugin is asked to show
    // even while the next ad is not ready.
    if (!record->isloaded() && !record->hasLoaded) return false;
    // This show uses the ad up. If the record stayed marked as loaded, later loads would only
    // store their callback, because the kind has keepsLoadedAd.
    if (record->isloaded()) record->Enter(AdPhase::Idle);
    return link.Show("showNativeCl", record->placement, options.pos, int(options.width), options.dx,
                     options.isHideBtClose, AdsCoordinator::isNtclCloseWhenClick > 0);
}

/// The banner is put away while one is on screen, and comes back when the last one has closed.
void AdsAdmobMy::OnNtClEvent(const AdEvent& event) {
    AdsCoordinator& helper = *advhelper;
    AdPlacementNative* record = dicPLNativeCl.find(event.placement);
    if (event.type == AdEvent::Loaded && record) record->hasLoaded = true;
    if (event.type == AdEvent::Impression && record && record->isloaded()) record->Enter(AdPhase::Idle);

    const auto log = [&](const char* what, int flag) {
        if (record) LogAds("bn", record->showPl + "-" + record->placement, "admobmy ntcl {0} flag={1}", what, flag);
    };

    if (event.type == AdEvent::Showed) {
        log("onshow", helper.ntclCountShowing);
        const bool isWanted = record && record->isShow;  // it may have been hidden again before this report
        // The exchange counts a record once per opening: a repeated report finds the flag false,
        // and the close sets it again.
        if (isWanted && std::exchange(record->flagCountShow, false)) ++helper.ntclCountShowing;
        if (isWanted && helper.isShowBanner) {
            // Remembers that a native put the banner away, so that a close does not bring up a
            // banner that was not on before.
            helper.statusShowBannerAfterCloseNtCl = 1;
            helper.hideBanner(true);
        }
        AdsCoordinator::onBnClCb(event.placement, AD_SHOW);
    }

    if (event.type == AdEvent::Dismissed) {
        log("onclose", helper.statusShowBannerAfterCloseNtCl);
        if (record) record->flagCountShow = true;
        // Two open ads count 2: the first close leaves 1 and the banner stays away, the second
        // leaves 0 and brings it back. Without a record, `&&` stops before the decrement and the
        // count is untouched.
        if (record && --helper.ntclCountShowing <= 0 && helper.statusShowBannerAfterCloseNtCl == 1) {
            helper.ntclCountShowing = helper.statusShowBannerAfterCloseNtCl = 0;
            helper.prebannerwhenCloseNtCl();
            ShowPlainBanner(helper.lastBanner.placement, helper.lastBanner.location);
        }
        AdsCoordinator::onBnClCb(event.placement, AD_CLOSE);
        // The next ad is asked for at the close, since showNtCl starts no load itself.
        if (record) helper.loadNativeCl4NextShow(record->showPl);
    }
}
