// What the two AdMob adapters share.
#pragma once

#include "sdk/ads/networks/ad_bridges.h"
#include "sdk/ads/networks/network_adapter.h"

class AdmobAdapter : public NetworkAdapter {
  public:
    void ReportRevenue(const AdInfo& ad, const AdEvent& event, bool isShow2) override;

  protected:
    AdmobAdapter(std::string name, AdPluginLink& link);

    /// Reports `value` in place of the plugin's own figure.
    void ReportValue(const AdInfo& ad, const AdEvent& event, int64_t value);
    /// The interstitial; `code` ends its analytics event.
    void ServeInterstitial(int code);
    /// The plugin is never given a delay: the walk has waited it.
    decltype(FullScreenWalk::Options::show) ShowCall(std::string method) const;

    /// Gives the twin the original's units, which keep their state there; its other units move to the end.
    static void RenewTwin(AdPlacementBase& twin, const AdPlacementBase& original);
    /// "full_2_default" follows "full_default" unless the configured text names it.
    static void RenewSecondDefault(PlacementTable<AdPlacementFull>& table, const std::string& configured);

    AdPluginLink& link;
};
