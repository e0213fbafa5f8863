// Adapters that reach no network and never enable themselves, so that configurations which name them keep working.
#include "sdk/ads/networks/ads_base.h"

namespace {

struct InertAdapter : AdsBase {
    void AdsAwake() override {}
    void InitAds() override {}
};

struct AdsIron : InertAdapter {
    std::string getname() const override { return "iron"; }
};

struct AdsToponMe : InertAdapter {
    std::string getname() const override { return "topon"; }
};

/// AdMob without a plugin. The coordinator registers AdsAdmobMy only beside it, and asks it for a banner when the
/// rotation is empty.
class AdsAdmob : public InertAdapter {
  public:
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
