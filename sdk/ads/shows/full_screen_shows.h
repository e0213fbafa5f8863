// A full-screen request from its checks to the ad on the stage. Placements have their prefix.
#pragma once

#include "sdk/ads/networks/ad_networks.h"
#include "sdk/ads/rules/ad_pacing.h"
#include "sdk/ads/shows/ad_stage.h"
#include "sdk/ads/shows/full_screen_loads.h"
#include "sdk/ads/shows/show_counter.h"

class FullScreenShows {
  public:
    /// With 1 when an interstitial has started, with 2 for a rewarded ad.
    inline static Event<int> CBShowFullGift;

    FullScreenShows(AdsCoordinator& coordinator, AdNetworks& networks, AdPacing& pacing, FullScreenLoads& loads,
                    AdStage& stage, const ShowCounter& counter)
        : coordinator(coordinator),
          config(coordinator.currConfig),
          networks(networks),
          pacing(pacing),
          loads(loads),
          stage(stage),
          counter(counter) {}

    /// A backdrop behind full-screen ads, if the scene has one.
    Ref<Object> bgFullGift;
    /// An interstitial has started in this run.
    bool isShowFulled = false;

    bool showFull(FullAdRequest request);
    GiftResult showGift(const GiftRequest& request);
    /// Whether showFull would start an ad now. The call is not counted.
    bool checkFullWillShow(const FullAdRequest& request) const;

    /// Tells the debug log why a request got no ad.
    static void LogRefusal(const std::string& placement, std::string_view reason);
    static constexpr std::string_view forbiddenByRule = "its placement's rule forbids it (cf_ads_placement)";

    /// Whether two network names belong to one ad network.
    static bool checkAdShowIsSame(std::string_view namefg1, std::string_view fullgiftadnet);

  private:
    /// A second interstitial, as the first ad of the call asks for it.
    struct Second {
        std::string placement;
        int level;
        bool followsInterstitial;
        bool isAllowed;
        bool isHideBtClose, isAutoCloseWhenClick;
        bool isWaitAd;
        bool ischecknumover = false;
        bool isDuringPlay = false;
    };

    bool PassesRules(FullAdRequest& request);
    bool showFullCircle(const FullAdRequest& request, Clocks clocks);
    bool StartFull(int code, const FullAdRequest& request, const FullShowOptions& options, Clocks clocks);
    std::vector<int> RewardedKindsInFront(int fullRwType) const;

    bool showGiftCircle(const GiftRequest& request);
    bool StartGift(AdSource source, const GiftRequest& request, float timeDelay, bool isHighPriority);
    bool HasHighPriorityGift(const std::string& placement) const;
    std::string giftWillShow(const std::string& placement) const;

    bool WantsSecond(const Second& second, bool isAfterClose) const;
    void ShowSecondAtOnce(const Second& second, const std::string& firstNetwork);
    void showFull2(const Second& second, int timeNtDl, const std::string& firstNetwork);
    bool showFull2Circle(const Second& second, int timeNtDl, const std::string& firstNetwork);
    std::string full2WillShow(const std::string& placement, int level) const;

    bool Start(AdSource source, const std::string& placement, const FullShowOptions& options, bool isWaitAd,
               AdStage::Ad ad, AdCallBack callback = {});
    void showTransFullGift();
    void HideCovers();

    AdsCoordinator& coordinator;
    const ObjectAdsCf& config;
    AdNetworks& networks;
    AdPacing& pacing;
    FullScreenLoads& loads;
    AdStage& stage;
    const ShowCounter& counter;
};
