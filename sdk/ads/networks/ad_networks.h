// The adapters by code, what each code of a rotation stands for, and whose turn it is.
#pragma once

#include <map>
#include <vector>

#include "sdk/ads/networks/ad_rotation.h"
#include "sdk/ads/networks/ads_base.h"

/// A full-screen kind of one adapter. Without an adapter it has no ad and shows none.
struct AdSource {
    AdsBase* adapter = nullptr;
    AdKind kind = AdKind::Full;

    explicit operator bool() const { return adapter != nullptr; }
    /// As AdsBase::getLoaded.
    int Loaded(const std::string& placement) const { return adapter ? adapter->getLoaded(kind, placement) : 0; }
    std::string NetName() const { return adapter->getNetName(kind); }
    /// Answers AD_LOAD_FAIL without an adapter, and when the adapter throws.
    void Load(const std::string& placement, AdCallBack cb = {}) const;
};

class AdNetworks {
  public:
    explicit AdNetworks(ObjectAdsCf& config) : config(config) {}

    void Register(int code, AdsBase& adapter) { listAds.push_back({code, &adapter}); }
    /// In the order of registration.
    std::vector<AdsBase*> All() const;
    /// Enabled or not; nullptr when there is none.
    AdsBase* Registered(int code) const;
    AdsBase* Admob() const { return Registered(AdCode::Admob); }
    /// The enabled adapter that serves the code; nullptr when there is none.
    AdsBase* getAdsFromId(int code) const;

    // What a code stands for
    AdSource ForFullShow(int code) const;
    AdSource ForFullLoad(int code) const;
    /// For the question whether an ad is ready, which knows natives and interstitials only.
    AdSource ForReadiness(int code) const;
    AdSource ForFull2(int code) const;
    AdSource ForGift(int code) const { return {getAdsFromId(code), AdKind::Gift}; }
    using Resolve = AdSource (AdNetworks::*)(int code) const;
    AdKind AdmobNativeKind() const { return config.fullNtIsIc == 1 ? AdKind::NativeIcFull : AdKind::NativeFull; }

    // A source that has not served is asked after all others: for a minute, and twice as long after each further time
    // in a row. Having no ad is no fault.

    void Rate(const AdSource& source, bool hasServed);
    /// The places of these codes, in the order in which they are to be asked.
    std::vector<size_t> ReliableFirst(const std::vector<int>& codes, Resolve resolve) const;

    /// Drops the codes that no enabled adapter serves from the configuration's full-screen rotations, and gives an
    /// empty circle a network.
    void initLists();
    /// The banner rotation as codes of registered adapters. Its circle may be empty.
    StepLists BannerSteps() const;
    /// The rotation of the level's range, else the common one.
    const StepLists& FullSteps(int level) const;
    /// The same for a show: entering a new range restarts the circle.
    const StepLists& EnterFullSteps(int level);

    AdRotation full, full2, gift, banner;

  private:
    struct Entry {
        int code;
        Ref<AdsBase> adapter;
    };
    AdsBase* Enabled(int code) const;
    void Filter(StepLists& steps, std::initializer_list<int> aliases) const;
    std::vector<int> Mediators() const;

    struct Failures {
        int inRow = 0;
        int64_t until = 0;  // in ms
    };

    ObjectAdsCf& config;
    std::vector<Entry> listAds;
    std::map<std::pair<const AdsBase*, AdKind>, Failures> failures;
    int lvFullStepStart = -1, lvFullStepEnd = -1;
};
