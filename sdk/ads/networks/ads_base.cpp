/*
 * Common ground of the network adapters: unit ids, placement records and reloads after a close.
 * Awake fills the id fields before it hands over to AdsAwake, so an adapter finds them ready
 * there. A lookup goes from the kind to its table and from the placement's name to a record, with
 * the kind's default as the fallback. The close handlers queue a delayed call back into the
 * coordinator.
 */
#include "sdk/ads/networks/ads_base.h"

#include <stdexcept>

#include "engine/base/format.h"
#include "engine/platform/settings_store.h"
#include "sdk/ads/base/ads_process_cb.h"

COMPONENT(AdsBase, Component)

namespace {
// Both close handlers pass this delay to Enqueue; the header promises the same 2 s to adapters.
constexpr float reloadSeconds = 2;

// Being noreturn, it lets the default cases of the three table switches end without a return
// value.
[[noreturn]] void ThrowWrongKind(AdKind kind) {
    throw std::logic_error(Format("ad kind {0} has another type of placement record", int(kind)));
}
}  // namespace

void AdsBase::Awake() {
    appId = android_app_id;
    bannerId = settings.GetText(StoredIdKey("bn"), android_bn_id);
    bannerCollapseId = android_bncl_id;
    nativeId = android_native_id;
    nativeFullId = android_native_full_id;
    fullId = settings.GetText(StoredIdKey("full"), android_full_id);
    giftId = settings.GetText(StoredIdKey("gift"), android_gift_id);
    // Cleared before AdsAwake runs, because the adapter switches itself on there; the other order
    // would wipe its choice.
    isEnable = false;
    adsFullSubType = adsType;
    AdsAwake();
}

// With adsType 6 and kind "bn" the key is mem_df6_bn_id, so adapters with different codes keep
// separate ids. A change to the format orphans the ids already stored.
std::string AdsBase::StoredIdKey(std::string_view kind) const { return Format("mem_df{0}_{1}_id", adsType, kind); }

// A refused id leaves both the field and the stored copy as they were: "abc" is refused and "abcd"
// is taken. An empty id is refused too, so an id can't be cleared this way.
void AdsBase::SetId(std::string& field, std::string_view kind, const std::string& id) {
    if (id.size() < 4) return LogWarning(Format("mysdk: ads {0}'s {1} id is too short to be one", getname(), kind));
    field = id;
    settings.SetText(StoredIdKey(kind), id);
}
void AdsBase::setBannerId(const std::string& id) { SetId(bannerId, "bn", id); }
void AdsBase::setFullId(const std::string& id) { SetId(fullId, "full", id); }
void AdsBase::setGiftId(const std::string& id) { SetId(giftId, "gift", id); }

// Defaults

int AdsBase::getLoaded(AdKind kind, const std::string& placement) {
    // Looks the record up as a show would, so an interstitial placement counts as loaded when
    // another record of its table has an ad. The result is 0 or 1; an adapter that tells
    // high-priority units apart has to override this.
    const AdPlacementFull* record = getPlFull(kind, placement, true);
    return record && record->isloaded();
}

std::string AdsBase::getNetName(AdKind kind) const {
    switch (kind) {
        case AdKind::FullRwInter:
            return fullRwInterAdNetwork;
        case AdKind::FullRwRw:
            return fullRwRwAdNetwork;
        case AdKind::Gift:
            return giftAdNetwork;
        default:
            return fullAdNetwork;
    }
}

// Placements

PlacementTable<AdPlacementFull>& AdsBase::fullTable(AdKind kind) {
    switch (kind) {
        case AdKind::OpenAd:
            return dicPLOpenAd;
        case AdKind::NativeFull:
            return dicPLNtFull;
        case AdKind::NativeIcFull:
            return dicPLNtIcFull;
        case AdKind::Full:
            return dicPLFull;
        case AdKind::FullRwInter:
            return dicPLFullRwInter;
        case AdKind::FullRwRw:
            return dicPLFullRwRw;
        case AdKind::Gift:
            return dicPLGift;
        default:
            ThrowWrongKind(kind);
    }
}

PlacementTable<AdPlacementBanner>& AdsBase::bannerTable(AdKind kind) {
    switch (kind) {
        case AdKind::Banner:
            return dicPLBanner;
        case AdKind::CollapseBanner:
            return dicPLCl;
        case AdKind::RectBanner:
            return dicPLRect;
        default:
            ThrowWrongKind(kind);
    }
}

PlacementTable<AdPlacementNative>& AdsBase::nativeTable(AdKind kind) {
    switch (kind) {
        case AdKind::Native:
            return dicPLNative;
        case AdKind::BnNt:
            return dicPLBnNt;
        case AdKind::NtCl:
            return dicPLNativeCl;
        case AdKind::RectNt:
            return dicPLRectNt;
        default:
            ThrowWrongKind(kind);
    }
}

AdPlacementFull* AdsBase::getPlFull(AdKind kind, const std::string& placement, bool is4Show) {
    const auto& table = fullTable(kind);
    // Rewarded ads ignore is4Show: an ad under another placement is not offered in its place.
    if (kind == AdKind::Gift) return table.find(placement, PLGiftDefault);
    if (kind == AdKind::OpenAd) {
        // Interstitial names are accepted here: "full_resume" is cut to "resume" before it gets
        // the app-open prefix.
        const std::string bare = placement.starts_with("full_") ? placement.substr(5) : placement;
        return table.find(WithPrefix("openad_", bare), PLOpenDefault);
    }

    const std::string name = IsFullScreenNative(kind) ? WithPrefix("full_", placement) : placement;
    // The second interstitial has a default of its own, and the general default is the last
    // resort: an unknown "full_2_x" tries full_2_default and then full_default.
    AdPlacementFull* found = table.find(name, name.starts_with("full_2_") ? PLFull2Default : PLFullDefault);
    if (!found) found = table.find(PLFullDefault);
    if (!is4Show || (found && found->isloaded())) return found;
    // When no record has an ad, found keeps the unloaded record from the lookup, or nullptr if
    // there was none.
    for (auto& record : table)
        if (record->isloaded()) found = record.get();
    return found;
}

AdPlacementBanner* AdsBase::getPlBanner(AdKind kind, const std::string& placement) {
    // A kind that is no banner also gets the rectangle's default here, but bannerTable then
    // throws.
    const auto& fallback = kind == AdKind::Banner           ? PLBnDefault
                           : kind == AdKind::CollapseBanner ? PLClDefault
                                                            : PLRectDefault;
    return bannerTable(kind).find(placement, fallback);
}

AdPlacementNative* AdsBase::getPlNt(AdKind kind, const std::string& placement) {
    // BnNt and NtCl share their default names with the plain and the collapsible banner; the
    // records stay apart because the tables differ.
    const auto& fallback = kind == AdKind::Native ? PLNtDefault
                           : kind == AdKind::BnNt ? PLBnDefault
                           : kind == AdKind::NtCl ? PLClDefault
                                                  : PLRectNtDefault;
    return nativeTable(kind).find(placement, fallback);
}

// Reloads

void AdsBase::onFullClose(const std::string& placement) {
    AdsCoordinator* helper = advhelper.Get();
    if (!helper) return;
    // The switch only chooses what is loaded, not whether: when it is off, or after the splash ad,
    // the default placement is loaded instead.
    const std::string name = helper->isFullLoadWhenClose && placement != PLFullSplash ? placement : PLFullDefault;
    // The name is captured by value because the caller's string may be gone after the delay. The
    // level is read when the task runs, so a show made meanwhile counts.
    auto reload = [helper, name] {
        helper->loadFull4ThisTurn({.placement = name, .level = helper->levelCurr4Full, .ischecknumover = false});
    };
    AdsProcessCB::Enqueue(helper, reload, reloadSeconds);
}

void AdsBase::onGiftClose(const std::string& placement) {
    AdsCoordinator* helper = advhelper.Get();
    // Unlike the interstitial's, this switch decides whether there is a reload at all.
    if (!helper || !helper->isGiftLoadWhenClose) return;
    auto reload = [helper, placement] { helper->loadGift4ThisTurn(placement, helper->levelCurr4Gift); };
    AdsProcessCB::Enqueue(helper, reload, reloadSeconds);
}
