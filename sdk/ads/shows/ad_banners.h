// Banners, collapsible banners, rectangles and native slots: their rules, waits and the walk over the networks.
// All but the plain banner are AdMob's alone.
#pragma once

#include <optional>

#include "sdk/ads/networks/ad_networks.h"

class AdBanners : public Waiter {
  public:
    AdBanners(AdsCoordinator& coordinator, AdNetworks& networks)
        : coordinator(coordinator), memory(coordinator), config(coordinator.currConfig), networks(networks) {}

    /// 0: a collapsible banner is AdMob's own; else a collapsible native, with a plain banner loading behind it.
    inline static Setting<int> useNativeCollapse{"cf_use_native_cl", 1};
    /// Asked for banners when the circle has no other network.
    Ref<AdsBase> lastResort;

    void showBanner(BannerRequest request);
    bool showBannerCollapse(BannerRequest request);
    void showBannerRect(const RectBannerRequest& request);
    /// A request with `flagCollapse` may preload the collapsible banner in place of a plain one.
    void loadBanner(const BannerRequest& request);
    void loadBannerCollapse(const BannerRequest& request);
    void loadNativeCl4NextShow(const std::string& placement);

    /// Also cancels a banner that waits.
    void hideBanner(bool isOnlyBn = false);
    void hideBannerCollapse(bool isDestroy = false);
    void hideBannerRect() { HideAdmob(AdKind::RectBanner); }
    void hideOtherBanner(int typeAdsShow);
    void hideNtCl() { HideAdmob(AdKind::NtCl); }
    void destroyBanner();

    void loadRectNt(const std::string& placement);
    void showRectNt(const RectNativeRequest& request);
    void hideRectNt() { HideAdmob(AdKind::RectNt); }
    /// No network fills a slot, so this only hides one whose placement is forbidden.
    void showNative(const std::string& name, Component* view, int dfShow = 1);

    /// The networks are ready. Only the first call counts.
    void onAdsInitSuc();
    void prebannerwhenCloseNtCl();
    void onBannerLoadOk();
    void onBannerLoadFail();

  private:
    /// A collapsible banner's way to the screen. Until it has loaded, a plain one stands in for it.
    enum class Collapse { None, WaitingForNetworks, Loading, OnScreen };

    bool IsPlayerReady() const;
    bool Allows(const std::string& placement, int dfFlagShow, int level);
    bool TakesCollapseTurn(AdCfPlacement& rule, int level);
    bool AllowsRectNt(const std::string& placement, const char* call);

    StepLists Steps() const;
    /// The adapter and the kind that a code of the walk stands for.
    std::pair<AdsBase*, AdKind> Source(int code) const;
    void showBNCircle();
    void ShowFrom(int code, std::function<void()> next);
    void OnShowState(int code, AD_State state);
    void OnCollapseState(AD_State state);
    void reloadBanner();
    void HideAdmob(AdKind kind);

    AdsCoordinator& coordinator;
    BannerMemory& memory;
    const ObjectAdsCf& config;
    AdNetworks& networks;

    bool isInitSuc = false;
    Collapse collapse = Collapse::None;
    int deltaloverCountCl = 100;  // calls since the last collapsible banner

    int askedCode = 0;  // where the latest show walk stands
    std::function<void()> askNext;
    bool isPreBannerWhenCloseNtCl = false;  // the last show took a turn of the rotation

    std::optional<int64_t> tbnLoadFail;  // the first failure since the last repair, in ms
    bool isLoadBannerok = false;         // one has loaded in this run
};
