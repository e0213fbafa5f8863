// One ad network as the coordinator sees it. Everything runs on the main thread: a plugin's callbacks go through
// AdsProcessCB first.
//
// A load answers AD_LOAD_OK or AD_LOAD_FAIL, possibly inside the call. A show returns whether it started, and then
// reports as AdShow has it. By default a kind fails to load and does not show.
#pragma once

#include <string>

#include "engine/scene/component.h"
#include "engine/scene/description.h"
#include "sdk/ads/base/ad_placement.h"
#include "sdk/ads/networks/ads_coordinator.h"

/// How an ad beside the game's picture is to be shown; each kind reads what it needs. Sizes are in dp.
struct BannerOptions {
    int pos = BOTTOM;  // an AD_BANNER_POS
    float width = 0, height = 0;
    float dx = 0, dy = 0;  // fractions of the screen
    int orien = Orien_Portraid;
    bool highP = false;          // plain banner: from a high-priority unit only
    bool isHideBtClose = false;  // collapsible native
};

// A kind's own names for the calls below, such as loadFull, showFull, getFullLoaded and getFullNetName.
#define FULL_SCREEN_AD(Kind)                                                                             \
    void load##Kind(const std::string& placement, AdCallBack cb = {}) {                                  \
        loadFullScreen(AdKind::Kind, placement, std::move(cb));                                          \
    }                                                                                                    \
    bool show##Kind(const std::string& placement, const FullShowOptions& how = {}, AdCallBack cb = {}) { \
        return showFullScreen(AdKind::Kind, placement, how, std::move(cb));                              \
    }                                                                                                    \
    int get##Kind##Loaded(const std::string& placement) { return getLoaded(AdKind::Kind, placement); }   \
    std::string get##Kind##NetName() const { return getNetName(AdKind::Kind); }

// Such as loadRectBanner, showRectBanner, hideRectBanner and destroyRectBanner.
#define BANNER_AD(Kind)                                                                                    \
    void load##Kind(const std::string& placement, AdCallBack cb = {}) {                                    \
        loadBanner(AdKind::Kind, placement, std::move(cb));                                                \
    }                                                                                                      \
    bool show##Kind(const std::string& placement, const BannerOptions& options = {}, AdCallBack cb = {}) { \
        return showBanner(AdKind::Kind, placement, options, std::move(cb));                                \
    }                                                                                                      \
    void hide##Kind() { hideBanner(AdKind::Kind); }                                                        \
    void destroy##Kind() { destroyBanner(AdKind::Kind); }

class AdsBase : public Component {
  public:
    inline static const std::string PLOpenDefault = "openad_default", PLFullSplash = "full_splash",
                                    PLFullResume = "full_resume", PLBnDefault = "bn_default",
                                    PLClDefault = "cl_default", PLRectDefault = "rect_default",
                                    PLNtDefault = "nt_default", PLRectNtDefault = "rectnt_default",
                                    PLFullDefault = "full_default", PLFull2Default = "full_2_default",
                                    PLGiftDefault = "gift_default";

    /// The coordinator also sets it when it registers the adapter.
    Ref<AdsCoordinator> advhelper;
    int adsType = 0;    // an AdCode
    int toTryLoad = 1;  // passes over a waterfall before a load fails
    std::string android_app_id, android_bn_id, android_bncl_id, android_native_id, android_native_full_id,
        android_full_id, android_gift_id;
    FIELDS(AdsBase, advhelper, adsType, toTryLoad, android_app_id, android_bn_id, android_bncl_id, android_native_id,
           android_native_full_id, android_full_id, android_gift_id)

    /// The coordinator uses enabled adapters only, and filters its rotations when it starts: set it in AdsAwake.
    bool isEnable = false;
    int adsFullSubType = 0;  // the code of the network that filled the last interstitial; nothing reads it yet

    /// The ids in use: the authored ones, or the last ones from remote configuration.
    std::string appId, bannerId, bannerCollapseId, nativeId, nativeFullId, fullId, giftId;
    /// In force at once, and stored. An id under 4 characters is ignored.
    void setBannerId(const std::string& id);
    void setFullId(const std::string& id);
    void setGiftId(const std::string& id);

    // Life cycle

    void Awake() final;
    virtual std::string getname() const = 0;
    /// The end of Awake. The coordinator may not have woken yet.
    virtual void AdsAwake() = 0;
    /// Starts the network's SDK. Called once, when the coordinator starts.
    virtual void InitAds() = 0;
    /// The coordinator's currConfig has changed: rebuild placements and floor lists from it.
    virtual void onConfigChanged(bool /*isFromRemote*/) {}
    /// A new placement text for the low-floor AdMob adapter.
    virtual void initIdLow(const std::string& /*placements*/) {}

    // The kinds for which IsFullScreen holds

    virtual void loadFullScreen(AdKind, const std::string& /*placement*/, AdCallBack cb) { Answer(cb, AD_LOAD_FAIL); }
    virtual bool Show(const AdShowRef&) { return false; }
    bool showFullScreen(AdKind kind, const std::string& placement, const FullShowOptions& how, AdCallBack cb) {
        return Show(std::make_shared<AdShow>(AdShow{kind, placement, how, std::move(cb)}));
    }
    /// 0: nothing is loaded; 1: an ad is; 2: one from a high-priority unit. The default reads the record.
    virtual int getLoaded(AdKind kind, const std::string& placement);
    /// The network that filled the loaded ad. The natives and the app-open ad answer with the interstitial's.
    virtual std::string getNetName(AdKind kind) const;
    virtual void clearCurrFull(const std::string& /*placement*/) {}
    virtual void clearCurrGift(const std::string& /*placement*/) {}

    // The kinds beside the game's picture. A show returns true when the ad is on screen at once, and reports its load
    // through the callback.

    virtual void loadBanner(AdKind, const std::string& /*placement*/, AdCallBack cb) { Answer(cb, AD_LOAD_FAIL); }
    virtual bool showBanner(AdKind, const std::string& /*placement*/, const BannerOptions&, AdCallBack cb) {
        Answer(cb, AD_LOAD_FAIL);
        return false;
    }
    virtual void hideBanner(AdKind) {}
    /// Hides it too.
    virtual void destroyBanner(AdKind) {}

    // Each kind by its name

    FULL_SCREEN_AD(OpenAd)
    FULL_SCREEN_AD(NativeFull)
    FULL_SCREEN_AD(NativeIcFull)
    FULL_SCREEN_AD(Full)
    FULL_SCREEN_AD(FullRwInter)
    FULL_SCREEN_AD(FullRwRw)
    FULL_SCREEN_AD(Gift)
    BANNER_AD(Banner)
    BANNER_AD(CollapseBanner)
    BANNER_AD(RectBanner)
    BANNER_AD(BnNt)
    BANNER_AD(RectNt)
    BANNER_AD(NtCl)

    // For the adapter itself and its walks

    PlacementTable<AdPlacementFull> dicPLOpenAd, dicPLNtFull, dicPLNtIcFull, dicPLFull, dicPLFullRwInter, dicPLFullRwRw,
        dicPLGift;
    PlacementTable<AdPlacementBanner> dicPLBanner, dicPLCl, dicPLRect;
    PlacementTable<AdPlacementNative> dicPLNative, dicPLBnNt, dicPLNativeCl, dicPLRectNt;
    /// Each for the kinds of its record type.
    PlacementTable<AdPlacementFull>& fullTable(AdKind kind);
    PlacementTable<AdPlacementBanner>& bannerTable(AdKind kind);
    PlacementTable<AdPlacementNative>& nativeTable(AdKind kind);

    /// The placement's record, else the kind's default one, else nullptr. With `is4Show`, an interstitial kind whose
    /// record has no ad gives the last record that has one.
    AdPlacementFull* getPlFull(AdKind kind, const std::string& placement, bool is4Show = false);
    AdPlacementBanner* getPlBanner(AdKind kind, const std::string& placement);
    AdPlacementNative* getPlNt(AdKind kind, const std::string& placement);

    /// Call these when an ad has closed: 2 s later the coordinator loads the next one, as its switches say.
    void onFullClose(const std::string& placement);
    void onGiftClose(const std::string& placement);

    /// What getNetName answers.
    std::string fullAdNetwork, fullRwInterAdNetwork, fullRwRwAdNetwork, giftAdNetwork;

  private:
    std::string StoredIdKey(std::string_view kind) const;
    void SetId(std::string& field, std::string_view kind, const std::string& id);
};

#undef FULL_SCREEN_AD
#undef BANNER_AD
