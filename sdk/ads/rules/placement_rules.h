// The show rule of each placement, by its name with the kind's prefix.
#pragma once

#include <map>
#include <string>

#include "sdk/ads/base/ad_placement.h"

class PlacementRules {
  public:
    /// A placement without a rule gets one with this show flag, or nullptr when that is negative.
    AdCfPlacement* getCfAdsPlacement(const std::string& name, int dfValue);
    /// {"full_win,full_lose": {"flag": 1, "lv": 5}}. The first name of a group takes the values; the others get a copy
    /// unless they have a rule. A bad value is left out alone.
    void parserConfigAdsPlacement(std::string_view text);
    /// Reads the text stored by remote configuration, else the data file "cfadsplacement.json" if there is one. What a
    /// new text does not name stays as it is.
    void Reload();
    /// Starts every rule's count of shows again.
    void resetCfAdsPlacement();

  private:
    std::map<std::string, AdCfPlacement> listAdCf;
    std::string inForce;  // the text that was read last
};
