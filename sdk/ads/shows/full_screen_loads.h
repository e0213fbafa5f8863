// Preloads the full-screen kinds along their rotations, and tells whether one is ready. Placements have their prefix.
#pragma once

#include "sdk/ads/networks/ad_networks.h"
#include "sdk/ads/rules/ad_pacing.h"

class FullScreenLoads : public Trackable {
  public:
    FullScreenLoads(const ObjectAdsCf& config, AdNetworks& networks, const AdPacing& pacing)
        : config(config), networks(networks), pacing(pacing) {}

    /// The networks were started. Before, preloads are dropped without an answer.
    bool isinitCall = false;
    /// Rewarded preloads also ask AdMob directly, until a show has found no ad while online.
    bool isFirstShowGift = true;
    /// The first-open rule: which loads the splash interstitial starts.
    int isNewlogFirtOpen = 24;
    /// When the app came back from the background, where no answer is heard. In ms.
    int64_t resumedAt = 0;

    void loadFull4ThisTurn(const FullLoadRequest& request);
    void loadFull2(const std::string& first, int level, AdCallBack cb = {});
    /// Only a refusal is answered.
    void loadFullRw4ThisTurn(const std::string& placement, int level, AdCallBack cb = {});
    void loadGift4ThisTurn(const std::string& placement, int level, AdCallBack cb = {});

    /// The repeat list counts with `isAll`, or when the circle is empty.
    bool isFull4Show(const std::string& placement, bool isAll) const;
    bool isGift4Show(const std::string& placement, bool isAll) const;
    /// The low-floor interstitial counts only with `incluseImg`.
    bool hasFullLoaded(const std::string& placement, bool incluseImg) const;
    bool isFull24Show(const std::string& placement) const;

    /// "full_win" and "gift_win" become "full_2_win".
    static std::string Full2Placement(const std::string& placement);

  private:
    using Resolve = AdNetworks::Resolve;
    void LoadFirst(const std::vector<int>& codes, Resolve resolve, const std::string& placement, AdCallBack cb = {});
    bool IsAnyLoaded(StepLists steps, bool isAll, Resolve resolve, const std::string& placement) const;
    void loadFullRwCircle(const std::string& placement);

    const ObjectAdsCf& config;
    AdNetworks& networks;
    const AdPacing& pacing;
};
