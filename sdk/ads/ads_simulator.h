// Ads without a network: a plain view stands for the advertisement, and closing it pays the reward.
#pragma once

#include <map>

#include "engine/scene/waiting.h"
#include "sdk/services.h"

class AdsSimulator : public Ads, public Waiter {
  public:
    /// Without one, an ad closes by itself after a second.
    AdView* view = nullptr;

    int showGift(const std::string& placement, int level, AdCallBack callback) override;
    /// Leaves the player in peace for half a minute after an ad, unless the request says otherwise.
    bool showFull(const FullAdRequest& request) override;
    int flagShow(const std::string& placement, int defaultFlag) override;

  private:
    void Begin(AdKind kind, AdCallBack callback);
    void Open();
    void Close();
    void Tell(AD_State state) const;

    AdKind kind = AdKind::Full;
    AdCallBack callback;
    bool isShowing = false;
    double lastFullAt = -1e9;
    std::map<std::string, int> flags;
};
