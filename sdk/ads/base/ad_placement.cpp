/*
 * Keeps the waterfalls and load states of placement records, and reads the texts that configure
 * them. Enter moves a record on: it stamps the time and raises phaseNumber. Steps queued by Later
 * compare that number, so they lapse once the record has moved on. Unit state is written by id,
 * and a report for an unknown id is ignored.
 */
#include "sdk/ads/base/ad_placement.h"

#include <algorithm>
#include <utility>

#include "engine/base/numbers.h"
#include "sdk/ads/base/ad_clock.h"
#include "sdk/ads/base/ads_process_cb.h"
#include "sdk/foundation/sdk_util.h"

void AdECPMs::listFromDstring(std::string_view secmps) {
    for (auto id : Split(secmps, ';'))
        if (id.size() >= 4 && !isContainAdId(id)) list.push_back({.adsId = std::string(id)});
}

// With "aaaa;bbbb" in the list, replacing by "bbbb;cccc" gives bbbb, cccc, aaaa, and bbbb keeps
// its loaded state. The current index returns to 0, the first of the new ids.
void AdECPMs::replaceIds(std::string_view secmps) {
    auto earlier = std::exchange(list, {});
    idxCurrEcpm = 0;
    listFromDstring(secmps);
    for (auto& unit : earlier) {
        if (AdECPMItem* listed = find(unit.adsId))
            *listed = std::move(unit);
        else
            list.push_back(std::move(unit));
    }
}

std::string AdECPMs::Ids() const {
    std::string ids;
    for (auto& unit : list) ids += unit.adsId + ";";
    return ids;
}

void AdECPMs::coppyIdSFrom(const AdECPMs& other) {
    AdECPMs fresh{other.idxHighPriority, other.idxCurrEcpm, {}};
    for (auto& unit : other.list) fresh.list.push_back({.adsId = unit.adsId});
    *this = std::move(fresh);
}

bool AdECPMs::isContainAdId(std::string_view adid) const {
    return std::ranges::find(list, adid, &AdECPMItem::adsId) != list.end();
}

AdECPMItem* AdECPMs::find(std::string_view adid) {
    const auto found = std::ranges::find(list, adid, &AdECPMItem::adsId);
    return found == list.end() ? nullptr : &*found;
}

AdPlacementBase::AdPlacementBase() {
    static int64_t maxid = 0;
    // The clock alone could repeat: two records made at 5000 ms get 5000 and 5001. Ids also keep
    // growing if the clock is set back.
    maxid = std::max(SdkUtil::CurrentTimeMilis(), maxid + 1);
    idPl = maxid;
}

void AdPlacementBase::setObjectAd4Id(std::string_view idloaded, std::any adOb) {
    if (AdECPMItem* unit = adECPM.find(idloaded)) unit->adObject = std::move(adOb);
}

void AdPlacementBase::setStateAd4Id(std::string_view idAd, bool isUnitLoading, bool isUnitLoaded,
                                    std::string_view nameNet, std::optional<double> revenue) {
    AdECPMItem* unit = adECPM.find(idAd);
    if (!unit) return;
    unit->isLoading = isUnitLoading;
    unit->isLoaded = isUnitLoaded;
    unit->adnetname = nameNet;
    if (revenue) unit->revenue = *revenue;
}

void AdPlacementBase::coppyFrom(const AdPlacementBase& other) {
    placement = other.placement;
    adECPM.coppyIdSFrom(other.adECPM);
}

void AdPlacementBase::Enter(AdPhase next) {
    phase = next;
    phaseBegan = AdClock::Now();
    ++phaseNumber;
}

void AdPlacementBase::Later(std::function<void()> step, float seconds) {
    const auto unlessStale = [this, step = std::move(step), number = phaseNumber] {
        if (phaseNumber == number) step();
    };
    AdsProcessCB::Enqueue(this, unlessStale, seconds);
}

bool AdPlacementFull::getShowing() {
    constexpr int64_t longestShow = 11000;
    // The lapse happens only when someone asks. Entering Idle also cancels the steps queued during
    // the show.
    if (phase == AdPhase::Showing && AdClock::Now() - phaseBegan >= longestShow) Enter(AdPhase::Idle);
    return phase == AdPhase::Showing;
}

void AdPlacementNative::coppyFrom(const AdPlacementNative& other) {
    AdPlacementBase::coppyFrom(other);
    isShow = other.isShow;
}

std::optional<PlacementEntry> PlacementEntry::Parse(std::string_view data) {
    const auto fields = Split(data, ',');
    // An entry with two fields, or with ids under 6 characters, comes back without names, so the
    // table adds nothing and reports no error. Only a bad index gives nullopt.
    if (fields.size() != 3 || fields[2].size() < 6) return PlacementEntry{};
    const auto index = ParseNumber<int>(fields[1]);
    if (!index) return {};
    PlacementEntry entry{Split(fields[0], ';'), *index, fields[2]};
    std::erase_if(entry.names, [](std::string_view name) { return name.size() < 3; });
    return entry;
}
