/*
 * Resolves the codes of ad rotations to an adapter and an ad kind, and keeps the rotations usable.
 * Meaning translates a code through a table, and the methods built on it adjust the kind to the
 * question asked, such as showing, loading or readiness. initLists rewrites the configured lists,
 * so adapters must be registered and their isEnable settled before it runs. ReliableFirst orders
 * codes by the failures that Rate records, which works only if both see the same adapter and kind
 * for a code.
 */
#include "sdk/ads/networks/ad_networks.h"

#include <algorithm>
#include <numeric>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "sdk/ads/base/ad_clock.h"

using namespace AdCode;

namespace {

/// The codes that stand for something other than their own adapter's interstitial.
struct Alias {
    int code, adapter;
    AdKind kind;
};
// MaxMy maps to its own adapter but is listed because its kind is a native, not the interstitial
// that Meaning assumes for codes not found here.
constexpr Alias aliasTable[] = {
    {AdmobNative, Admob, AdKind::NativeFull},
    {AdmobOpen, Admob, AdKind::OpenAd},
    {AdmobRwInter, Admob, AdKind::FullRwInter},
    {AdmobRwRw, Admob, AdKind::FullRwRw},
    {IronGift, Iron, AdKind::Gift},
    {MaxMy, MaxMy, AdKind::NativeFull},
    {MaxMyOpen, MaxMy, AdKind::OpenAd},
    {MaxGift, Max, AdKind::Gift},
    {FacebookNative, Facebook, AdKind::NativeFull},
    {FacebookNative2, Facebook, AdKind::NativeFull},
};

Alias Meaning(int code) {
    const auto found = std::ranges::find(aliasTable, code, &Alias::code);
    return found != std::end(aliasTable) ? *found : Alias{code, code, AdKind::Full};
}

}  // namespace

void AdSource::Load(const std::string& placement, AdCallBack cb) const {
    bool isAsked = false;
    if (adapter)
        CallLogged("ad load", [&] {
            adapter->loadFullScreen(kind, placement, cb);
            // Not reached when the adapter throws, so the callback is then answered below instead
            // of being left waiting.
            isAsked = true;
        });
    if (!isAsked) Answer(cb, AD_LOAD_FAIL);
}

std::vector<AdsBase*> AdNetworks::All() const {
    std::vector<AdsBase*> all;
    for (auto& entry : listAds)
        if (entry.adapter) all.push_back(entry.adapter.Get());
    return all;
}

AdsBase* AdNetworks::Registered(int code) const {
    // If a code is registered twice, the first registration wins.
    const auto found = std::ranges::find(listAds, code, &Entry::code);
    return found == listAds.end() ? nullptr : found->adapter.Get();
}

AdsBase* AdNetworks::Enabled(int code) const {
    AdsBase* adapter = Registered(code);
    return adapter && adapter->isEnable ? adapter : nullptr;
}

AdsBase* AdNetworks::getAdsFromId(int code) const { return Enabled(Meaning(code).adapter); }

AdSource AdNetworks::ForFullShow(int code) const {
    // For AdmobNative the configuration chooses between two native kinds. An open ad counts as
    // Full here, so AdmobOpen gives Admob's interstitial.
    const AdKind kind = code == AdmobNative ? AdmobNativeKind() : Meaning(code).kind;
    return {getAdsFromId(code), kind == AdKind::OpenAd ? AdKind::Full : kind};
}

AdSource AdNetworks::ForFullLoad(int code) const {
    AdSource source = ForFullShow(code);
    // IronGift, for example, is shown as Gift of the Iron adapter but loaded as its Full.
    if (source.kind == AdKind::Gift) source.kind = AdKind::Full;
    return source;
}

AdSource AdNetworks::ForReadiness(int code) const {
    AdSource source = ForFullShow(code);
    // Gift and the two rewarded AdMob kinds are asked about as Full; natives keep their kind.
    if (!IsFullScreenNative(source.kind)) source.kind = AdKind::Full;
    return source;
}

AdSource AdNetworks::ForFull2(int code) const {
    // Taken from Meaning, because ForFullShow would already have turned OpenAd into Full.
    if (Meaning(code).kind == AdKind::OpenAd) return {getAdsFromId(code), AdKind::OpenAd};
    const AdSource source = ForFullShow(code);
    // AdmobLow is the one interstitial let through. A code such as Iron gives an empty source.
    return IsFullScreenNative(source.kind) || code == AdmobLow ? source : AdSource{};
}

void AdNetworks::Rate(const AdSource& source, bool hasServed) {
    constexpr int64_t firstRest = 60000;
    constexpr int mostDoublings = 6;
    if (hasServed) {
        // One success forgets the whole row, so the next failure rests for a minute again.
        failures.erase({source.adapter, source.kind});
        return;
    }
    Failures& failed = failures[{source.adapter, source.kind}];
    // The shift uses the count before this failure: 60000 ms at first, then 120000, 240000 and so
    // on. From the seventh failure in a row it stays at 60000 << 6 = 3840000 ms, or 64 minutes.
    failed.until = AdClock::Now() + (firstRest << std::min(failed.inRow++, mostDoublings));
}

std::vector<size_t> AdNetworks::ReliableFirst(const std::vector<int>& codes, Resolve resolve) const {
    std::vector<size_t> places(codes.size());
    std::iota(places.begin(), places.end(), 0);
    // The partition is stable, so both groups keep the configured order: with the second of three
    // codes resting, the places are 0, 2, 1.
    std::ranges::stable_partition(places, [&](size_t place) {
        const AdSource source = (this->*resolve)(codes[place]);
        const auto failed = failures.find({source.adapter, source.kind});
        // A rest that has run out puts the source back among the first. Its entry stays until a
        // success, so the next failure still rests longer.
        return failed == failures.end() || failed->second.until <= AdClock::Now();
    });
    return places;
}

void AdNetworks::Filter(StepLists& steps, std::initializer_list<int> aliases) const {
    const auto isUnserved = [&](int code) {
        // A code is translated only if the caller lists it as an alias. Any other needs an enabled
        // adapter registered under that very number.
        if (std::ranges::count(aliases, code) ? getAdsFromId(code) : Enabled(code)) return false;
        LogWarning(Format("mysdk: ads no network here serves the code {0}", code));
        return true;
    };
    std::erase_if(steps.circle, isUnserved);
    std::erase_if(steps.repeat, isUnserved);
}

static std::string Listed(const StepLists& steps) {
    std::string codes;
    for (int code : steps.circle) codes += NumberText(code) + ",";
    for (int code : steps.repeat) codes += "_" + NumberText(code);
    return codes;
}

std::vector<int> AdNetworks::Mediators() const {
    std::vector<int> codes;
    for (int code : {Iron, Max})
        if (Enabled(code)) codes.push_back(code);
    return codes;
}

void AdNetworks::initLists() {
    Filter(config.fullSteps, {AdmobNative, AdmobRwInter, AdmobRwRw, FacebookNative, FacebookNative2});
    Filter(config.full2Steps, {AdmobNative, AdmobOpen, MaxMyOpen, FacebookNative, FacebookNative2});
    Filter(config.giftSteps, {});
    for (auto circle : {&config.fullSteps.circle, &config.giftSteps.circle}) {
        // Runs after the filters, since they can empty a circle. The mediators come first, and
        // Admob stands in when neither is enabled.
        if (circle->empty()) *circle = Mediators();
        if (circle->empty()) *circle = {AdCode::Admob};
    }
    LogDebug("mysdk: ads bn listbn=" + Listed(BannerSteps()));
    LogDebug("mysdk: ads full helper listfull=" + Listed(config.fullSteps));
    LogDebug("mysdk: ads full helper init ListFull323=" + Listed(config.full2Steps));
    LogDebug("mysdk: ads gift helper listgift=" + Listed(config.giftSteps));
}

StepLists AdNetworks::BannerSteps() const {
    // With no adapter enabled at all, registered ones are accepted, so the banner rotation does
    // not lose its codes for that reason.
    const bool isAnyEnabled = std::ranges::any_of(All(), &AdsBase::isEnable);
    const auto served = [&](const std::vector<int>& configured) {
        std::vector<int> codes;
        for (int code : configured) {
            if (code == AdmobNative && Registered(AdmobLow)) codes.push_back(AdmobLow);
            if (isAnyEnabled ? Enabled(code) : Registered(code)) codes.push_back(code);
        }
        return codes;
    };
    StepLists steps{served(config.bnSteps.circle), served(config.bnSteps.repeat)};
    if (steps.circle.empty()) steps.circle = Mediators();
    return steps;
}

const StepLists& AdNetworks::FullSteps(int level) const {
    // A range that has only repeat codes does not count and falls back to the common rotation.
    const StepLevelShowfull* range = config.GetStepLevelShowfull(level);
    return range && !range->steps.circle.empty() ? range->steps : config.fullSteps;
}

const StepLists& AdNetworks::EnterFullSteps(int level) {
    const StepLevelShowfull* range = config.GetStepLevelShowfull(level);
    if (!range || range->steps.circle.empty()) return config.fullSteps;
    if (range->startlevel != lvFullStepStart && range->endLevel != lvFullStepEnd) {
        full.Restart();
        lvFullStepStart = range->startlevel;
        lvFullStepEnd = range->endLevel;
    }
    return range->steps;
}
