// AdMob with its thirteen kinds. ads_admob_my.cpp holds its placements and full-screen kinds, and
// ads_admob_my_banners.cpp the kinds beside the game's picture.
#pragma once

#include "sdk/ads/networks/admob/admob_adapter.h"

class AdsAdmobMy : public AdmobAdapter {
  public:
    /// The impression of a high-priority banner or rectangle native may hide the other networks' banners.
    bool isBannerHigh = false;
    FIELDS(AdsAdmobMy, isBannerHigh)

    AdsAdmobMy() : AdmobAdapter("adsmobMy", AdsAdmobMyBridge::link) {}

    void Update() override;
    void onConfigChanged(bool isFromRemote) override;
    void ReportRevenue(const AdInfo& ad, const AdEvent& event, bool isShow2) override;

    bool showBanner(AdKind kind, const std::string& placement, const BannerOptions& options, AdCallBack cb) override;

  private:
    struct Placements;

    void AddKinds() override;
    void ServeFullScreenKinds();
    void ServeBannerKinds();
    void SetUp() override;
    void OnEvent(const AdEvent& event) override;

    void targetTing();
    void setTypeBnnt();
    void Build(const Placements& kind);
    bool HasNewIds(const Placements& kind);
    void checkFloorInitRemote();
    template <class Function>
    void WithTable(AdKind kind, Function function);

    void OnBannerEvent(const AdEvent& event);
    /// Starts no load and may show the previous ad again. The outcome goes to AdsCoordinator::CB4BnCl.
    bool showNtCl(const std::string& placement, const BannerOptions& options, AdCallBack cb);
    void OnCollapseEvent(const AdEvent& event);
    void OnNtClEvent(const AdEvent& event);
    void FallBackFromCollapse(const AdPlacementBanner& record);
    /// Asks the coordinator for a plain banner with the collapsible one's width and offset.
    void ShowPlainBanner(const std::string& placement, int pos);

    /// Of the last collapsible banner. A plain one that takes its place, or a closed native's, goes there too.
    BannerOptions collapsePlace{.width = float(BannerRequest().width)};

    // The collapsible banner
    float tShowBannerCl = -1;        // seconds since its reload timer started; -1 while stopped
    int flagChangecl2Nm = 0;         // its rule's flag. When it is collapsed, 1 restarts the timer, 2 makes it plain
    bool isShowingCollapse = false;  // an ad is on screen
    bool isCollapseFresh = false;    // loaded and not clicked since, so that an opening is its expansion
    int StatusClViewShow = 0;        // expanded views
};
