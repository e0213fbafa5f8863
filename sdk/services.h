// The ads that the game asks for. Each call returns at once; answers come later, on the main thread. Without a service
// ads are refused.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/base/event.h"

/// How an ad request goes.
enum AD_State : int {
    AD_NONE,
    AD_LOAD_FAIL,
    AD_LOAD_OK,
    AD_LOAD_OK_WAIT,
    AD_SHOW_FAIL,
    AD_SHOW,
    AD_SHOW_MISS_CB,
    AD_REWARD_FAIL,
    AD_REWARD_OK,
    AD_CLOSE,
    AD_LOAD_FROM_EXIST,
    AD_SHOW_FAIL2,
    AD_SHOW2,
    AD_CLOSE2,
};
using AdCallBack = std::function<void(AD_State)>;

enum AD_BANNER_POS : int { TOP, BOTTOM, CENTER, TOPDOWN };

struct BannerRequest {
    std::string placement;
    AD_BANNER_POS location = BOTTOM;
    int flagCollapse = 0;
    int width = -2, maxH = -2;
    float dxCenter = 0;
    int dfFlagShow = 1;
    int lvShow = -1;
};
struct RectBannerRequest {
    std::string placement;
    AD_BANNER_POS location = BOTTOM;
    float width = 0, maxH = 300;
    float dxCenter = 0, dyVertical = 0.11f;
    int dfFlagShow = 1;
};
struct FullAdRequest {
    std::string placement;
    int level = 0;
    int countLose = 0;
    AdCallBack callback;
    bool isCheckDeltaTime = true;
    bool isAllowShow2 = true;
};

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

enum class AdKind { Full, Gift };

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
