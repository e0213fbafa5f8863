// The coordinator as the network adapters know it: what they read, ask and report. AdsHelper is the one in the game.
#pragma once

#include <string>

#include "engine/base/event.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/component.h"
#include "engine/scene/description.h"
#include "sdk/ads/base/ad_placement.h"
#include "sdk/ads/networks/ad_reports.h"
#include "sdk/ads/rules/object_ads_cf.h"

/// What the game wants beside its picture.
struct BannerMemory {
    BannerRequest lastBanner, lastCollapse;  // the last plain and the last collapsible request
    bool isShowBanner = false;               // a plain banner is wanted on screen
    int bnCurrShow = -1;                     // the AdCode that was last asked to show one

    // The AdMob adapter writes these too.
    int ntclCountShowing = 0;                // collapsible natives on screen
    int statusShowBannerAfterCloseNtCl = 0;  // 1: the banner was put away for one
};

class AdsCoordinator : public Component, public AdReports, public BannerMemory {
  public:
    /// A network's code and its banner's place on the screen.
    inline static Event<int, Rect> CBGetHighBanner;
    /// The collapsible banner's placement and its new state.
    inline static Event<std::string, AD_State> CB4BnCl;

    inline static Setting<int> isNtclCloseWhenClick{"cf_ntcl_clos_w_click", 0};
    /// 1 once a test ad has been logged.
    inline static Setting<int> islogttttttt{"mem_is_log_ttt", 0};

    /// Whether the placement that has just closed is loaded again.
    bool isFullLoadWhenClose = false, isGiftLoadWhenClose = false;
    FIELDS(AdsCoordinator, isFullLoadWhenClose, isGiftLoadWhenClose)

    /// The configuration in force; loaded when the coordinator wakes.
    ObjectAdsCf currConfig;
    int& statusLogicIron = currConfig.statusLogicIron;
    /// Of the latest show calls.
    int levelCurr4Full = 0, levelCurr4Gift = 0;

    /// A placement without a rule gets one with this show flag, or nullptr when that is negative.
    virtual AdCfPlacement* getCfAdsPlacement(const std::string& placement, int dfValue) = 0;
    /// The networks are ready: banner calls that waited are made again.
    virtual void onAdsInitSuc() = 0;

    /// A refusal answers AD_LOAD_FAIL, except before the networks were started.
    virtual void loadFull4ThisTurn(FullLoadRequest request) = 0;
    /// A refusal does not answer.
    virtual void loadGift4ThisTurn(const std::string& placement, int level, AdCallBack cb = {}) = 0;

    virtual void showBanner(BannerRequest request) = 0;
    /// False when a plain banner takes its place.
    virtual bool showBannerCollapse(BannerRequest request) = 0;
    virtual void showBannerRect(const RectBannerRequest& request) = 0;
    virtual void loadNativeCl4NextShow(const std::string& placement) = 0;
    /// Hides the collapsible native too, unless `isOnlyBn`.
    virtual void hideBanner(bool isOnlyBn = false) = 0;
    virtual void hideBannerCollapse(bool isDestroy = false) = 0;
    virtual void hideBannerRect() = 0;
    /// Hides the banners of all networks but the one with this code.
    virtual void hideOtherBanner(int typeAdsShow) = 0;
    /// A collapsible native has closed: the next banner comes from the network that it interrupted.
    virtual void prebannerwhenCloseNtCl() = 0;
    virtual void onBannerLoadOk(int adsType) = 0;
    virtual void onBannerLoadFail(int adsType) = 0;

    static void onBnClCb(const std::string& placement, AD_State state) { CB4BnCl(placement, state); }
    static void onGetBanner(int adType, Rect area);
};
