// Reads the ads' remote values into the coordinator's configuration, for this device's country and campaign.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "sdk/ads/rules/object_ads_cf.h"

class AdsHelper;

class AdsRemoteConfig {
  public:
    explicit AdsRemoteConfig(AdsHelper& helper) : helper(helper) {}

    /// True when the configuration was touched. A bad value is left out alone.
    bool Parse();
    /// The campaign is known: takes the last waiting rules that match it, and forgets all. True when some did.
    bool checkCampain(bool isCheck);

    /// The first pattern in a region key, such as "us,fb_any_x1", that names this campaign. A pattern is the campaign's
    /// first part or "cany", then its second part or "any", then its third part or its media source.
    static std::optional<std::string> CampaignPart(std::string_view regionKey, std::string_view campaign);

  private:
    bool ReadRegions();
    void ReadDeviceRules(const JsonValue& rules);
    bool ReadByCountry(const char* remoteKey, ObjectAdsCf::Remote table);
    bool TakesCountry(const std::string& regionKey);
    void ReadDefaultIds();
    bool ReadPlacements();

    struct Waiting {
        std::string regionKey;
        RegionRules rules;
    };
    AdsHelper& helper;
    std::vector<Waiting> dicRegionWait4Campain;
};
