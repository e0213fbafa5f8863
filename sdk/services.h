// The ads that the game asks for. Each call returns at once; answers come later, on the main thread. Without a service
// ads are refused.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/base/event.h"
#include "sdk/ads/ad_types.h"

class Ads {
  public:
    virtual ~Ads() = default;

    /// 0: it shows, and the callback tells how it goes; below 0: refused, without a callback.
    virtual int showGift(const std::string& /*placement*/, int /*level*/, AdCallBack) { return -2; }
    virtual void loadGift4ThisTurn(const std::string& /*placement*/, int /*level*/) {}
    /// True: it shows; false: refused, without a callback.
    virtual bool showFull(const FullAdRequest&) { return false; }
    virtual void loadFull4ThisTurn(const std::string& /*placement*/, int /*level*/) {}
    /// The show flag of a placement's rule; one without a rule gets this default, and none at all when it is negative.
    virtual int flagShow(const std::string& /*placement*/, int defaultFlag) { return defaultFlag; }

    virtual void showBanner(const BannerRequest&) {}
    virtual void hideBanner() {}
    virtual void hideBannerCollapse() {}
    virtual void showBannerRect(const RectBannerRequest&) {}
    virtual void hideBannerRect() {}
    /// Of the collapsible banner, with its placement.
    Event<std::string, AD_State> CB4BnCl;
};

/// Draws the full-screen ads of the simulator.
class AdView {
  public:
    virtual ~AdView() = default;
    /// Covers the screen until the player closes it.
    virtual void show(AdKind kind, std::function<void()> onClose) = 0;
};

/// The service in use.
Ads& ads();
/// nullptr restores the one that refuses.
void Serve(Ads* service);
