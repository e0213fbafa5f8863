// What an adapter keeps for each placement: its waterfall of ad units, and how far its ad has come.
#pragma once

#include <any>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/ref.h"
#include "sdk/ads/base/ad_show.h"

/// One ad unit of a waterfall.
struct AdECPMItem {
    std::string adsId;
    std::string adnetname;  // the network that filled it
    bool isLoading = false, isLoaded = false;
    int64_t timeShow = 0;  // when the banner on screen got this ad, in seconds
    // No adapter here needs the rest.
    int64_t time4Count = 0, countTimeShow = 0;
    double revenue = 0;
    std::any adObject;
};

/// A waterfall: ad units in the order in which they are tried, no two alike.
struct AdECPMs {
    int idxHighPriority = -1;  // the units up to this position are high priority
    int idxCurrEcpm = 0;       // being loaded, or loaded last
    std::vector<AdECPMItem> list;

    /// Appends the ids of a ";" list, except those under 4 characters and those already there.
    void listFromDstring(std::string_view secmps);
    /// Puts these ids first and keeps the earlier ones as a tail. Every unit keeps its state.
    void replaceIds(std::string_view secmps);
    /// Such a list of its own.
    std::string Ids() const;
    /// Takes the other's positions and ids, as fresh units.
    void coppyIdSFrom(const AdECPMs& other);
    bool isContainAdId(std::string_view adid) const;
    /// nullptr for an id that is not in the list.
    AdECPMItem* find(std::string_view adid);
};

/// How far a placement's ad has come. Every phase but the first ends by itself, so that whatever a network loses,
/// refuses or never answers costs one turn.
enum class AdPhase {
    Idle,
    Loading,  // a unit was asked for; it counts as failed after AdWalk::secondsToLoad
    Loaded,   // a full-screen ad is replaced after FullScreenWalk::secondsToKeep
    Showing,  // the ad is used up; another may be loaded after 11 s
};

/// Hold a record by Ref across frames: its table may be rebuilt.
struct AdPlacementBase : Trackable {
    AdPlacementBase();

    int64_t idPl;       // unique among all records
    int64_t tLoad = 0;  // unused: AdReports times the loads
    std::string placement;
    std::string loadPl;          // the name that asked for the current load
    std::string unitId;          // being loaded, or loaded last
    int countLoad = 0;           // passes over the waterfall made by the current load
    bool isAdHigh = false;       // the current unit is high priority
    bool isCheckNewIds = false;  // already compared with newly configured ids
    AdECPMs adECPM;
    AdCallBack cbLoad;

    void Enter(AdPhase next);
    bool isLoading() const { return phase == AdPhase::Loading; }
    bool isloaded() const { return phase == AdPhase::Loaded; }
    /// Queues a step that is dropped if the record has entered a phase by then, be it the same one again.
    void Later(std::function<void()> step, float seconds = 0);

    // An id that is not in the waterfall changes nothing.
    void setObjectAd4Id(std::string_view idloaded, std::any adOb);
    void setStateAd4Id(std::string_view idAd, bool isUnitLoading, bool isUnitLoaded, std::string_view nameNet,
                       std::optional<double> revenue = {});
    bool containAdsId(std::string_view idAd) const { return adECPM.isContainAdId(idAd); }
    /// Takes the other's name and ids.
    void coppyFrom(const AdPlacementBase& other);

  protected:
    AdPhase phase = AdPhase::Idle;
    int64_t phaseBegan = 0;  // in ms

  private:
    int phaseNumber = 0;
};

/// Of the full-screen kinds.
struct AdPlacementFull : AdPlacementBase {
    AdShowRef show;  // the last one that the plugin has accepted. It may outlast its phase

    void setShowing(bool isShow) { Enter(isShow ? AdPhase::Showing : AdPhase::Idle); }
    /// Lapses after 11 s, so that a show without an end does not block the record.
    bool getShowing();
};

struct AdPlacementBanner : AdPlacementBase {
    std::string showPl;       // the name that asked for the current show
    bool isShow = false;      // the game wants it visible
    bool isRealShow = false;  // the network's view is visible
    int posBanner = 0;
};

struct AdPlacementNative : AdPlacementBanner {
    bool hasLoaded = false;     // at least once
    bool flagCountShow = true;  // the next show is still to be counted

    /// Takes `isShow` too.
    void coppyFrom(const AdPlacementNative& other);
};

/// One entry of a placement text: "full_default;full_win,0,unit1;unit2". The views point into that text.
struct PlacementEntry {
    std::vector<std::string_view> names;  // empty for an entry that is to be ignored
    int idxHighPriority = -1;
    std::string_view ids;

    /// nullopt when the index is not an integer.
    static std::optional<PlacementEntry> Parse(std::string_view data);
};

/// The records of one ad kind by name, in the order in which they were added.
template <class Record>
class PlacementTable {
  public:
    Record* find(std::string_view name) const {
        for (auto& record : records)
            if (record->placement == name) return record.get();
        return nullptr;
    }
    Record* find(std::string_view name, std::string_view fallback) const {
        Record* found = find(name);
        return found ? found : find(fallback);
    }
    Record& findOrAdd(std::string_view name) {
        if (Record* found = find(name)) return *found;
        records.push_back(std::make_unique<Record>());
        records.back()->placement = name;
        return *records.back();
    }

    /// Reads one entry of a placement text (they are joined by "#"). False, with nothing changed, when its index is
    /// not an integer; other malformed entries are ignored.
    bool addAdPlacement(std::string_view data, bool isReplaceIds) {
        const auto entry = PlacementEntry::Parse(data);
        if (!entry) return false;
        for (auto name : entry->names) {
            AdECPMs& waterfall = findOrAdd(name).adECPM;
            waterfall.idxHighPriority = entry->idxHighPriority;
            if (isReplaceIds)
                waterfall.replaceIds(entry->ids);
            else
                waterfall.listFromDstring(entry->ids);
        }
        return true;
    }

    /// Reads a whole placement text. An entry with a bad index is logged and skipped.
    void addAdPlacements(std::string_view text, bool isReplaceIds) {
        for (auto entry : Split(text, '#'))
            if (!addAdPlacement(entry, isReplaceIds))
                LogWarning("mysdk: ads a placement entry has a bad index: " + std::string(entry));
    }

    auto begin() const { return records.begin(); }
    auto end() const { return records.end(); }
    size_t size() const { return records.size(); }
    void clear() { records.clear(); }

  private:
    std::vector<std::unique_ptr<Record>> records;
};

/// The coordinator's show rule for one placement name.
struct AdCfPlacement {
    int flagShow = 2;  // 0 or less forbids it; for an interstitial, this minus 1 is its FullAdChoice
    int lvStart = -1;
    int maxShow = 100;  // at one level
    int delTime = 5;    // seconds between two shows
    int numOver = 1;
    int apply_interval = 0;  // 1: the call count between collapsible banners applies too
    int typeAd = 0;

    int64_t timeShow = 0;   // of the last show, in seconds
    int lv4countShow = -1;  // the level whose shows are counted
    int countshow = 0;
};
