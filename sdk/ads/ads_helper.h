// The ads coordinator: every ad request of the game comes here. It is the front of the pieces below, each of which
// owns its state; docs/ads.md follows a request through them. Main thread only.
#pragma once

#include "sdk/ads/ads_remote_config.h"
#include "sdk/ads/rules/placement_rules.h"
#include "sdk/ads/shows/ad_banners.h"
#include "sdk/ads/shows/full_screen_shows.h"

class AdsHelper : public AdsCoordinator {
  public:
    /// The first one to wake; any other is inert.
    inline static Ref<AdsHelper> Instance;
    /// With 1 when an interstitial has started, with 2 for a rewarded ad.
    inline static Event<int>& CBShowFullGift = FullScreenShows::CBShowFullGift;
    /// Remote configuration has brought unit lists for the in-world canvases.
    inline static Event<const std::string&> OnImmersiveIds;

    /// Any may be empty. adsAdmobMy is registered only beside adsAdmob, the banners' last resort.
    Ref<AdsBase> adsAdmob, adsAdmobMy, adsAdmobMyLower, adsFb, adsIron, adsApplovinMax, adsApplovinMaxMy,
        adsApplovinMaxLow, adsMyTarget, adsMyYandex, adsToponMe;
    /// Backdrops of the banner and of full-screen ads, and the overlay that is shown before an ad.
    Ref<Object> ImgBgBanner, bgFullGift, obWaitAd;
    std::string OpenAdIdAndroid;
    int LowPoint4LogVipAds = 15, StepPoint4LogVipAds = 5;  // as ShowCounter has them
    /// Scenes may set these; nothing here needs them.
    Ref<AdsBase> adsAdmobLower;
    std::string AdmobAppID4Android, AdmobAppID4iOS, OpenAdIdiOS;
    /// Preload an interstitial 2.3 s after the start, and a rewarded ad 6 s after that.
    bool isFullLoadStart = false, isGiftLoadStart = false;
    FIELDS(AdsHelper, adsAdmob, adsAdmobMy, adsAdmobMyLower, adsFb, adsIron, adsApplovinMax, adsApplovinMaxMy,
           adsApplovinMaxLow, adsMyTarget, adsMyYandex, adsToponMe, ImgBgBanner, bgFullGift, obWaitAd, OpenAdIdAndroid,
           LowPoint4LogVipAds, StepPoint4LogVipAds, isFullLoadStart, isGiftLoadStart, adsAdmobLower, AdmobAppID4Android,
           AdmobAppID4iOS, OpenAdIdiOS)

    void Awake() override;
    void Start() override;
    void Update() override;
    void OnPause(bool paused) override;
    /// Starts the networks and the first preloads, once.
    void initAds();

    // Full-screen ads. A refusal is only a return value. The callback of a show that started hears AD_SHOW when the ad
    // appears, at the end the outcome of a rewarded ad, and last one state for which IsAdEnd holds; never inside the
    // call.

    GiftResult showGift(GiftRequest request);
    bool showFull(FullAdRequest request);
    /// The low-floor interstitial alone, without pacing or counting: for the first ad of a start.
    bool showFullLowPriority(const std::string& placement, AdCallBack callback);
    bool checkFullWillShow(FullAdRequest request) const;
    /// 0 when no app-open ad may show; else 1, or for the first open its configured mode.
    int isShowOpenAds(bool isShowFirst) const { return pacing.isShowOpenAds(isShowFirst); }

    void loadFull4ThisTurn(FullLoadRequest request) override;
    void loadGift4ThisTurn(const std::string& placement, int level, AdCallBack cb = {}) override;
    /// The second interstitial.
    void loadFull2(const std::string& placement, int level, AdCallBack cb = {}) {
        loads.loadFull2(placement, level, std::move(cb));
    }
    /// A rewarded kind that is shown as an interstitial. Only a refusal is answered.
    void loadFullRw4ThisTurn(const std::string& placement, int level, AdCallBack cb = {}) {
        loads.loadFullRw4ThisTurn(WithPrefix("full_", placement), level, std::move(cb));
    }
    /// The repeat list counts only with `isAll`.
    bool isFull4Show(const std::string& placement, bool isAll) const;
    bool isGift4Show(const std::string& placement, bool isAll) const;
    bool isFull24Show(const std::string& placement) const { return loads.isFull24Show(WithPrefix("full_", placement)); }
    /// The low-floor interstitial counts only with `incluseImg`.
    bool hasFullLoaded(const std::string& placement, bool incluseImg) const {
        return loads.hasFullLoaded(WithPrefix("full_", placement), incluseImg);
    }
    bool isDisableAds(AdGroup group) const { return currConfig.isDisableAds(group); }
    /// For a full-screen ad that is shown past the coordinator: as AdStage has it.
    void setIsAdsShowing(bool isShow) { stage.setIsAdsShowing(isShow); }
    int count4AdShowing() const { return stage.count4AdShowing(); }
    /// Every network forgets its interstitial and its rewarded ad.
    void clearCurrAds(const std::string& placement);

    // Banners

    void showBanner(BannerRequest request) override { banners.showBanner(std::move(request)); }
    bool showBannerCollapse(BannerRequest request) override { return banners.showBannerCollapse(std::move(request)); }
    void showBannerRect(const RectBannerRequest& request) override { banners.showBannerRect(request); }
    void loadNativeCl4NextShow(const std::string& placement) override { banners.loadNativeCl4NextShow(placement); }
    void hideBanner(bool isOnlyBn = false) override { banners.hideBanner(isOnlyBn); }
    void hideBannerCollapse(bool isDestroy = false) override { banners.hideBannerCollapse(isDestroy); }
    void hideBannerRect() override { banners.hideBannerRect(); }
    void hideOtherBanner(int typeAdsShow) override { banners.hideOtherBanner(typeAdsShow); }
    void prebannerwhenCloseNtCl() override { banners.prebannerwhenCloseNtCl(); }
    void loadBanner(const BannerRequest& request) { banners.loadBanner(request); }
    void loadBannerCollapse(const BannerRequest& request) { banners.loadBannerCollapse(request); }
    void destroyBanner() { banners.destroyBanner(); }
    void hideNtCl() { banners.hideNtCl(); }
    void loadRectNt(const std::string& placement) { banners.loadRectNt(placement); }
    void showRectNt(const RectNativeRequest& request) { banners.showRectNt(request); }
    void hideRectNt() { banners.hideRectNt(); }
    void showNative(const std::string& placement, Component* view, int dfShow = 1) {
        banners.showNative(placement, view, dfShow);
    }
    void onBannerLoadOk(int) override { banners.onBannerLoadOk(); }
    void onBannerLoadFail(int) override { banners.onBannerLoadFail(); }
    void onAdsInitSuc() override { banners.onAdsInitSuc(); }
    /// In pixels.
    static float getBannerSize(float dp);

    // Configuration

    AdCfPlacement* getCfAdsPlacement(const std::string& placement, int dfValue) override {
        return rules.getCfAdsPlacement(placement, dfValue);
    }
    /// Stores currConfig and puts it in force.
    void configWithRegion(bool isFromRemote);
    /// Attribution has answered: with true, rules that waited for this campaign are put in force.
    void checkCampain(bool isCheck);
    /// Called after a level, which may have moved the player into another special condition.
    void checkChangeSpecialCon();

    /// The enabled adapter that serves an AdCode; nullptr when there is none.
    AdsBase* getAdsFromId(int code) const { return networks.getAdsFromId(code); }

    // The pieces

    AdNetworks networks{currConfig};
    PlacementRules rules;
    AdPacing pacing{currConfig};
    AdStage stage;
    ShowCounter counter;
    FullScreenLoads loads{currConfig, networks, pacing};
    FullScreenShows shows{*this, networks, pacing, loads, stage, counter};
    AdBanners banners{*this, networks};

  private:
    void RegisterAdapters();
    void ListenToAnalytics();
    void RebuildLists();
    Task loadStart();
    bool IsFullStartFar() const;

    AdsRemoteConfig remote{*this};
    bool isCheckLoadFullStart = false;  // a preload waits for fullTimeStart to come near
};
