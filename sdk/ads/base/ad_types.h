// The words that the game, the ads coordinator and the network adapters share.
#pragma once

#include <functional>
#include <string>
#include <string_view>

/// What a load or a show reports. The states ending in 2 come from a second interstitial.
enum AD_State : int {
    AD_NONE,
    AD_LOAD_FAIL,
    AD_LOAD_OK,
    AD_LOAD_OK_WAIT,
    AD_SHOW_FAIL,
    AD_SHOW,
    AD_SHOW_MISS_CB,  // the network is late with the outcome; the show is not over
    AD_REWARD_FAIL,
    AD_REWARD_OK,
    AD_CLOSE,
    AD_LOAD_FROM_EXIST,
    AD_SHOW_FAIL2,
    AD_SHOW2,
    AD_CLOSE2,
};
/// Whether a show is over with this state.
constexpr bool IsAdEnd(AD_State state) {
    return state == AD_CLOSE || state == AD_SHOW_FAIL || state == AD_CLOSE2 || state == AD_SHOW_FAIL2;
}

/// Called on the main thread.
using AdCallBack = std::function<void(AD_State)>;
/// Calls it unless it is empty. It is taken by value, because the call may replace the original.
inline void Answer(AdCallBack callback, AD_State state) {
    if (callback) callback(state);
}

enum AD_BANNER_POS : int { TOP, BOTTOM, CENTER, TOPDOWN };
enum App_Open_ad_Orien : int { Orien_Portraid, Orien_Landscape };

enum class AdKind {
    // Beside the game's picture
    Banner,
    CollapseBanner,  // opens large, and can be collapsed
    RectBanner,      // medium rectangle
    BnNt,            // banner-sized native
    RectNt,          // rectangle native
    Native,          // native inside a layout of the game
    NtCl,            // collapsible native
    // Full screen
    OpenAd,        // app-open
    NativeFull,    // full-screen native
    NativeIcFull,  // the same in the icon layout
    Full,          // interstitial
    FullRwInter,   // rewarded interstitial, shown as an interstitial
    FullRwRw,      // rewarded ad, shown as an interstitial
    Gift,          // rewarded
};
constexpr bool IsRewarded(AdKind kind) {
    return kind == AdKind::FullRwInter || kind == AdKind::FullRwRw || kind == AdKind::Gift;
}
constexpr bool IsFullScreenNative(AdKind kind) { return kind == AdKind::NativeFull || kind == AdKind::NativeIcFull; }
/// The natives beside the game's picture.
constexpr bool IsSmallNative(AdKind kind) {
    return kind == AdKind::BnNt || kind == AdKind::RectNt || kind == AdKind::Native || kind == AdKind::NtCl;
}
constexpr bool IsFullScreen(AdKind kind) {
    return IsRewarded(kind) || IsFullScreenNative(kind) || kind == AdKind::OpenAd || kind == AdKind::Full;
}

/// The codes of the rotation texts, such as "cir:6#re:0,10,20".
namespace AdCode {
enum : int {
    // Adapters
    Admob = 0,
    Facebook = 1,
    Iron = 3,
    Max = 6,
    MyTarget = 8,
    Yandex = 9,
    AdmobLow = 10,
    MaxLow = 11,
    Topon = 12,
    MaxMy = 60,  // MAX over the maker's plugin; in a rotation, its full-screen native
    // Other kinds of those adapters
    AdmobNative = 20,
    AdmobOpen = 21,
    AdmobRwInter = 24,
    AdmobRwRw = 25,
    IronGift = 30,
    MaxMyOpen = 61,
    MaxGift = 62,
    FacebookNative = 70,
    FacebookNative2 = 71,
};
}  // namespace AdCode

inline std::string WithPrefix(std::string_view prefix, std::string_view placement) {
    return std::string(placement.starts_with(prefix) ? "" : prefix).append(placement);
}

inline std::string Replaced(std::string text, std::string_view part, std::string_view with) {
    for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + with.size()))
        text.replace(at, part.size(), with);
    return text;
}

// Requests. A placement may be given without its kind's prefix. `dfFlagShow` is the show flag of a placement that has
// no rule yet: 0 forbids it, a negative one leaves it without a rule. `lvShow` -1 is the player's level.

/// A plain or collapsible banner. Sizes are in dp; negative ones leave the choice to the network.
struct BannerRequest {
    std::string placement;
    AD_BANNER_POS location = BOTTOM;
    App_Open_ad_Orien orien = Orien_Portraid;
    int flagCollapse = 0;  // above 0: collapsible; 2 keeps its close button
    int width = -2, maxH = -2;
    float dxCenter = 0;
    int dfFlagShow = 1;
    int lvShow = -1;
};

struct RectBannerRequest {
    std::string placement;
    AD_BANNER_POS location = BOTTOM;
    float width = 0, maxH = 300;
    float dxCenter = 0, dyVertical = 0.11f;  // fractions of the screen
    int dfFlagShow = 1;
};

struct RectNativeRequest {
    std::string placement;
    int pos = 0, orien = 0;
    float width = 0, height = 0, dx = 0, dy = 0;
};

/// Which ads an interstitial is taken from. Remote rules say it in one number.
struct FullAdChoice {
    int imageList = 0;         // 1 to 7: a fixed list of image ads, in place of the rotation
    int rewardedInFront = -1;  // a fullRwType, whose rewarded kinds are tried before the rotation

    bool isRotation() const { return imageList == 0 && rewardedInFront < 0; }
    FullAdChoice(int typeShowImg = 0)
        : imageList(typeShowImg >= 1 && typeShowImg <= 7 ? typeShowImg : 0),
          rewardedInFront(typeShowImg >= 10 ? typeShowImg - 10 : -1) {}
};

/// Showing an interstitial.
struct FullAdRequest {
    std::string placement;
    int level = 0;
    int countLose = 0;  // losses at this level; 0 when the break is no loss
    AdCallBack callback;
    bool isCheckDeltaTime = true;  // apply the gap between interstitials
    bool isAllowShow2 = true;      // a second interstitial may follow
    FullAdChoice typeShowImg = 0;
    int typeShowOnPlaying = 0;   // 1: it interrupts play; 2: and leaves the pacing clocks alone
    bool isWaitAd = false;       // a second of the wait overlay comes first
    bool isHideBtClose = false;  // of full-screen natives
    bool ischecknumover = true;  // apply the call count between interstitials
};

/// Preloading an interstitial.
struct FullLoadRequest {
    std::string placement;
    bool isSplash = false;
    int level = 0;
    int typeImg = 0;  // above 0, only these: 1 AdMob's full-screen native, 2 the low-floor interstitial
    bool ischecknumover = true;
    AdCallBack callback;
};

/// Showing a rewarded ad.
struct GiftRequest {
    std::string placement;
    int level = 0;
    AdCallBack callback;
    bool isShowWait = false;  // a second of the wait overlay comes first
    // For a second interstitial
    bool isHideBtClose = false;
    bool isAllowShow2 = true;
    bool isautoClosentfullwhenClick = true;
};

enum class GiftResult : int { Showing = 0, Paced = -1, NoAd = -2, AnotherAdShowing = -3, Disabled = -4 };
