#include <algorithm>
#include <utility>

#include "engine/scene/scene.h"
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

    BannerWalk& plain = ServeBanner({AdKind::Banner, "banner", load("loadBanner"), {"show_ads_bn", "show_ads_bn_nm_0"}},
                                    {.hide = hide("hideBanner"),
                                     .bannerCode = AdCode::Admob,
                                     .reportsLoadOk = true,
                                     .keepsLoadedAd = true,
                                     .reloadsOldAd = true,
                                     .isUnderScreenName = true});
    ServeBanner({AdKind::BnNt, "native_banner", load("loadBnNt"), {"show_ads_nt", "show_ads_nt_bn"}},
                {.hide = hide("hideBnNt"),
                 .bannerCode = AdCode::AdmobNative,
                 .reportsLoadOk = true,
                 .keepsLoadedAd = true,
                 .isUnderScreenName = true,
                 .leader = &plain});
    ServeBanner(
        {AdKind::RectBanner, "banner_rect", LoadCall(link, "loadBannerRect"), {"show_ads_bn", "show_ads_bn_rect_0"}},
        {.hide = hide("hideBannerRect"), .reloadsOldAd = true});
    ServeBanner({AdKind::RectNt, "native_custome", LoadCall(link, "loadRectNt"), {"show_ads_nt", "show_ads_nt_bn"}},
                {.hide = hide("hideRectNt"), .isUnderScreenName = true});

    const auto onCollapseLoaded = [this](const AdPlacementBanner& record) {
        if (!record.isShow) return;
        tShowBannerCl = 0;
        isShowingCollapse = true;
    };
    ServeBanner({AdKind::CollapseBanner, "banner_collapse", load("loadBannerCl"), {"show_ads_bn", "show_ads_bn_cl_0"}},
                {.hide = hide("hideBannerCl"),
                 .reportsLoadOk = true,
                 .reloadsOldAd = true,
                 .onLoadStart = [this](auto&) { tShowBannerCl = -1; },
                 .onLoaded = onCollapseLoaded,
                 .onExhausted = [this](auto& record) { FallBackFromCollapse(record); }});

    const auto loadNativeCl = [this](const AdEvent& ad) {
        link.Load(ad, "loadNativeCl", ad.placement, ad.adsId, int(advhelper->bnOrien));
    };
    ServeBanner({AdKind::NtCl, "native_collapse", loadNativeCl, {"show_ads_nt", "show_ads_nt_cl"}},
                {.hide = hide("hideNativeCl"), .keepsLoadedAd = true, .onLoaded = [](auto& record) {
                     static_cast<AdPlacementNative&>(record).hasLoaded = true;
                 }});
}

void AdsAdmobMy::OnBannerEvent(const AdEvent& event) {
    if (event.kind == AdKind::CollapseBanner) return OnCollapseEvent(event);
    if (event.kind == AdKind::NtCl) return OnNtClEvent(event);
    if (event.kind == AdKind::RectBanner || event.type != AdEvent::Impression) return;

    const AdPlacementBanner* record = Banner(event.kind)->Find(event.placement);
    const bool isHigh = record && record->adECPM.idxHighPriority >= record->adECPM.idxCurrEcpm;
    if (isHigh && isBannerHigh && advhelper->statusLogicIron > 0)
        advhelper->hideOtherBanner(event.kind == AdKind::Banner ? AdCode::Admob : AdCode::AdmobNative);
}

// The banner, and the native in its place

bool AdsAdmobMy::showBanner(const std::string& placement, const BannerOptions& options, AdCallBack cb) {
    BannerWalk& walk = *Banner(AdKind::Banner);
    walk.isHighPriorityOnly = options.highP;
    return walk.Show(placement, options.pos, std::move(cb), [&](auto& record, auto*) {
        link.Show("showBanner", record.placement, options.pos, options.width, options.maxH, int(advhelper->bnOrien),
                  iPad, options.dxCenter);
    });
}

void AdsAdmobMy::loadBnNt(const std::string& placement, AdCallBack cb) { Banner(AdKind::BnNt)->Load(placement, cb); }

bool AdsAdmobMy::showBnNt(const std::string& placement, const BannerOptions& options, AdCallBack cb) {
    return Banner(AdKind::BnNt)->Show(placement, options.pos, std::move(cb), [&](auto& record, auto*) {
        link.Show("showBnNt", record.placement, options.pos, options.width, options.maxH, int(advhelper->bnOrien), iPad,
                  options.dxCenter, 0.0f, settings.GetInt("cf_bnnt_refresh", 20));
    });
}

void AdsAdmobMy::hideBnNt() { Banner(AdKind::BnNt)->Hide(); }

// Rectangles

void AdsAdmobMy::loadRectBanner(const std::string& placement, AdCallBack cb) {
    Banner(AdKind::RectBanner)->Load(placement, cb);
}

bool AdsAdmobMy::showRectBanner(const RectBannerRequest& request, AdCallBack cb) {
    return Banner(AdKind::RectBanner)->Show(request.placement, request.location, cb, [&](auto& record, auto*) {
        link.Show("showBannerRect", record.placement, int(request.location), request.width, int(request.maxH),
                  request.dxCenter, request.dyVertical);
    });
}

void AdsAdmobMy::hideRectBanner() { Banner(AdKind::RectBanner)->Hide(); }

void AdsAdmobMy::destroyRectBanner() {
    hideRectBanner();
    Banner(AdKind::RectBanner)->ForgetAds();
}

void AdsAdmobMy::loadRectNt(const std::string& placement, AdCallBack cb) {
    Banner(AdKind::RectNt)->Load(placement, cb);
}

bool AdsAdmobMy::showRectNt(const RectNativeRequest& request, AdCallBack cb) {
    return Banner(AdKind::RectNt)->Show(request.placement, request.pos, std::move(cb), [&](auto& record, auto*) {
        link.Show("showRectNt", record.placement, request.pos, request.orien, request.width, request.height, request.dx,
                  request.dy);
    });
}

void AdsAdmobMy::hideRectNt() { Banner(AdKind::RectNt)->Hide(); }

// The collapsible banner

void AdsAdmobMy::loadCollapseBanner(const std::string& placement, AdCallBack cb) {
    Banner(AdKind::CollapseBanner)->Load(placement, cb);
}

bool AdsAdmobMy::showCollapseBanner(const std::string& placement, const BannerOptions& options, AdCallBack cb) {
    return Banner(AdKind::CollapseBanner)->Show(placement, options.pos, std::move(cb), [&](auto& record, auto* unit) {
        const AdCfPlacement* rule = advhelper->getCfAdsPlacement(placement, -1);
        flagChangecl2Nm = rule ? rule->flagShow : -1;
        collapsePlace = options;
        if (unit) isShowingCollapse = true;
        link.Show("showBannerCl", record.placement, options.pos, options.width, options.maxH, int(advhelper->bnOrien),
                  iPad, options.dxCenter);
    });
}

void AdsAdmobMy::hideCollapseBanner() {
    isShowingCollapse = false;
    Banner(AdKind::CollapseBanner)->Hide();
}

void AdsAdmobMy::destroyCollapseBanner() {
    isShowingCollapse = false;
    Banner(AdKind::CollapseBanner)->Withdraw();
    Banner(AdKind::CollapseBanner)->ForgetAds();
    link.Call("destroyBannerCl");
}

/// The timed reload.
void AdsAdmobMy::Update() {
    if (tShowBannerCl < 0 || !advhelper) return;
    const int period = advhelper->currConfig.timeAutoReloadBannerCl;
    AdPlacementBanner* record = getPlBanner(AdKind::CollapseBanner, advhelper->memPlacementCl);
    if (period < 5 || !record) return;
    tShowBannerCl += gameTime.delta;
    if (tShowBannerCl >= float(period)) Banner(AdKind::CollapseBanner)->waitLoadNext(*record);
}

void AdsAdmobMy::OnCollapseEvent(const AdEvent& event) {
    const bool pausesWhileExpanded = advhelper->currConfig.typeAutoReloadBannerCl == 0;
    if (event.type == AdEvent::Loaded) isCollapseFresh = true;
    if (event.type == AdEvent::Click) isCollapseFresh = false;
    if (event.type == AdEvent::Showed && isCollapseFresh) {
        ++StatusClViewShow;
        if (pausesWhileExpanded) tShowBannerCl = -1;
        FIRhelper::logEvent("show_ads_banner_cletr");
    }

    const AdPlacementBanner* record = dicPLCl.find(event.placement);
    if (event.type != AdEvent::Dismissed || !record) return;
    StatusClViewShow = std::max(0, StatusClViewShow - 1);
    if (flagChangecl2Nm == 1 && pausesWhileExpanded && StatusClViewShow == 0) tShowBannerCl = 0;
    if (flagChangecl2Nm != 2) return;
    tShowBannerCl = -1;
    advhelper->hideBannerCollapse();
    ShowPlainBanner(record->showPl, record->posBanner == TOP ? TOP : BOTTOM);
}

void AdsAdmobMy::FallBackFromCollapse(const AdPlacementBanner& record) {
    if (isShowingCollapse) return;
    const bool isWanted = record.isShow;  // hiding clears it
    advhelper->hideBannerCollapse();
    if (isWanted) ShowPlainBanner(record.loadPl, record.posBanner);
}

void AdsAdmobMy::ShowPlainBanner(const std::string& placement, int pos) {
    advhelper->showBanner({.placement = placement,
                           .location = AD_BANNER_POS(pos),
                           .orien = advhelper->bnOrien,
                           .width = collapsePlace.width,
                           .maxH = advhelper->bnMaxH,
                           .dxCenter = collapsePlace.dxCenter});
}

// The collapsible native

void AdsAdmobMy::loadNtCl(const std::string& placement, AdCallBack cb) { Banner(AdKind::NtCl)->Load(placement, cb); }

bool AdsAdmobMy::showNtCl(const std::string& placement, const BannerOptions& options, AdCallBack cb) {
    AdPlacementNative* record = getPlNt(AdKind::NtCl, placement);
    if (!record) {
        Answer(cb, AD_LOAD_FAIL);
        return false;
    }
    record->isShow = true;
    record->showPl = placement;
    if (!std::exchange(record->isloaded, false) && !record->hasLoaded) return false;
    return link.Show("showNativeCl", record->placement, options.pos, options.width, options.dxCenter,
                     options.isHideBtClose, AdsCoordinator::isNtclCloseWhenClick > 0);
}

void AdsAdmobMy::hideNtCl() { Banner(AdKind::NtCl)->Hide(); }

/// The banner is put away while one is on screen, and comes back when the last one has closed.
void AdsAdmobMy::OnNtClEvent(const AdEvent& event) {
    AdsCoordinator& helper = *advhelper;
    AdPlacementNative* record = dicPLNativeCl.find(event.placement);
    if (event.type == AdEvent::Impression && record) record->isloaded = false;

    if (event.type == AdEvent::Showed) {
        if (record && std::exchange(record->flagCountShow, false)) ++helper.ntclCountShowing;
        if (record && helper.isShowBanner) {
            helper.statusShowBannerAfterCloseNtCl = 1;
            helper.hideBanner(true);
        }
        AdsCoordinator::onBnClCb(event.placement, AD_SHOW);
    }

    if (event.type == AdEvent::Dismissed) {
        if (record) record->flagCountShow = true;
        if (record && --helper.ntclCountShowing <= 0 && helper.statusShowBannerAfterCloseNtCl == 1) {
            helper.ntclCountShowing = helper.statusShowBannerAfterCloseNtCl = 0;
            helper.prebannerwhenCloseNtCl();
            ShowPlainBanner(helper.memPlacementBn, helper.bnPos);
        }
        AdsCoordinator::onBnClCb(event.placement, AD_CLOSE);
    }
}
