// Adapters that reach no network and never enable themselves, so that configurations which name them keep working.
#include "engine/base/format.h"
#include "sdk/ads/networks/ads_base.h"

namespace {

struct InertAdapter : AdsBase {
    void AdsAwake() override {}
    void InitAds() override {}

    void loadBanner(AdKind kind, const std::string& placement, AdCallBack cb) override {
        LogDebug(Format(refusal, placement, "loadBanner", adsType));
        AdsBase::loadBanner(kind, placement, std::move(cb));
    }
    bool showBanner(AdKind kind, const std::string& placement, const BannerOptions& how, AdCallBack cb) override {
        LogDebug(Format(refusal, placement, "showBanner", adsType));
        return AdsBase::showBanner(kind, placement, how, std::move(cb));
    }

  protected:
    explicit InertAdapter(const char* refusal) : refusal(refusal) {}

  private:
    const char* const refusal;  // the log's line for a placement, a call and the network's code
};

struct AdsIron : InertAdapter {
    AdsIron() : InertAdapter("ads bn {0} iron {1} not init") {}
    std::string getname() const override { return "iron"; }
};

struct AdsToponMe : InertAdapter {
    AdsToponMe() : InertAdapter("ads bn Topon tryLoadBanner not enable") {}
    std::string getname() const override { return "topon"; }
};

/// AdMob without a plugin. The coordinator registers AdsAdmobMy only beside it, and asks it for a banner when the
/// rotation is empty.
class AdsAdmob : public InertAdapter {
  public:
    AdsAdmob() : InertAdapter("ads bn {0} admob{2} {1} not enable") {}
    std::string getname() const override { return "adsmob"; }

    void InitAds() override {
        if (adsType != AdCode::Admob) {
            dicPLBanner.findOrAdd(PLFullDefault).adECPM.listFromDstring(bannerId);
            dicPLCl.findOrAdd(PLFullDefault).adECPM.listFromDstring(bannerCollapseId);
        } else {
            Build(dicPLBanner, &ObjectAdsCf::adCfPlacementBanner, !advhelper->currConfig.adCfPlacementBanner.empty());
            Build(dicPLCl, &ObjectAdsCf::adCfPlacementCollapse, false);
            Build(dicPLRect, &ObjectAdsCf::adCfPlacementRect, false);
        }
        Build(dicPLFull, &ObjectAdsCf::adCfPlacementFull, true);
        Build(dicPLGift, &ObjectAdsCf::adCfPlacementGift, true);
        fullAdNetwork = giftAdNetwork = "admob";
    }

  private:
    template <class Record>
    void Build(PlacementTable<Record>& table, std::string ObjectAdsCf::* field, bool addsDefault) {
        table.clear();
        table.addAdPlacements(advhelper->currConfig.*field, true);
        const std::string builtIn = ObjectAdsCf::BuiltInText(field);
        if (addsDefault) table.addAdPlacement(builtIn.substr(0, builtIn.find('#')), false);
    }
};

}  // namespace

COMPONENT(AdsIron, AdsBase)
COMPONENT(AdsToponMe, AdsBase)
COMPONENT(AdsAdmob, AdsBase)
