/*
 * Moves the tunables of the ads between the settings store, the remote values and the record in
 * memory, driven by one table of rules. Loading fills a field from its stored value or default,
 * then lets the rule's parse function turn a text into lists or numbers. Reading remote values
 * touches the fields whose keys are present and puts the old text back when the new one cannot be
 * parsed. Saving stores what differs from the default. The lists are derived from the texts, so a
 * changed text needs its parse function to run again.
 */
#include "sdk/ads/rules/object_ads_cf.h"

#include <algorithm>
#include <array>
#include <climits>

#include "engine/base/format.h"
#include "engine/base/json_writer.h"
#include "engine/base/numbers.h"
#include "engine/platform/settings_store.h"
#include "sdk/ads/base/ad_types.h"
#include "sdk/ads/rules/ad_units.h"
#include "sdk/ads/rules/player_time.h"
#include "sdk/analytics/remote_config.h"
#include "sdk/foundation/device/game_helper.h"

namespace {

/// Of a list, such a part alone is left out.
void LogUnreadable(std::string_view part, const char* reader = "") {
    LogWarning(Format("mysdk: {0}fromStringData ex=this cannot be read: \"{1}\"", reader, part));
}

// Empty pieces are skipped without a log, since StepLists::Text ends its lists with a comma.
// "6,,x,3" gives 6 and 3 and logs x.
std::vector<int> Integers(std::string_view list) {
    std::vector<int> numbers;
    for (auto entry : Split(list, ',')) {
        if (const auto number = ParseNumber<int>(entry))
            numbers.push_back(*number);
        else if (!entry.empty())
            LogUnreadable(entry);
    }
    return numbers;
}

}  // namespace

bool StepLists::Parse(std::string_view text) {
    // Works on a copy, so a text without any code leaves both lists untouched. When one group has
    // a code, an empty other group does clear its list: "cir:6#re:" gives circle 6 and no repeat.
    StepLists read = *this;
    bool hasCode = false;
    const auto take = [&](std::vector<int>& codes, std::string_view list) {
        codes = Integers(list);
        hasCode |= !codes.empty();
    };
    for (auto group : Split(text, '#')) {
        if (group.starts_with("cir:")) take(read.circle, group.substr(4));
        if (group.starts_with("re:")) take(read.repeat, group.substr(3));
    }
    if (hasCode) *this = std::move(read);
    return hasCode;
}

// Circle 6,3 and repeat 0 become "cir:6,3,#re:0,". Parse passes over the empty piece after the
// last comma.
std::string StepLists::Text() const {
    std::string text = "cir:";
    for (int code : circle) text += NumberText(code) + ",";
    text += "#re:";
    for (int code : repeat) text += NumberText(code) + ",";
    return text;
}

namespace {

using Cf = ObjectAdsCf;
using enum Cf::Remote;

constexpr const char* defaultSteps = "cir:6#re:0";
constexpr const char* defaultFullSteps = "cir:6#re:0,10,20";

// Limits: a day suffices for every gap. A rule of an active day switches interstitials off with a longer one.
constexpr int mostSeconds = 86400, mostDaySeconds = 100000, most = 1000000;

/// The nearest allowed number.
int Limited(std::string_view key, int number, int lowest, int highest) {
    // The key serves only the log, so loading passes the settings key and readRemote the remote
    // one. The lowest must not be above the highest, which std::clamp requires.
    const int limited = std::clamp(number, lowest, highest);
    if (limited != number) LogWarning(Format("mysdk: ads {0} cannot be {1}, so it is {2}", key, number, limited));
    return limited;
}

// The separator goes between items only, so a list built from nothing stays empty and counts as
// switched off.
void Append(std::string& list, char separator, std::string_view item) {
    if (!list.empty()) list += separator;
    list += item;
}

// Lets a stray comma pass: "1,3," counts as two fields.
std::vector<std::string_view> NonEmpty(std::vector<std::string_view> pieces) {
    std::erase(pieces, "");
    return pieces;
}

// From stored texts to records. Each answers false when nothing can be read, and then leaves the good ones of before.
// An empty text switches a list off.

template <class List>
bool Replace(List& list, List read, std::string_view text) {
    // One readable entry is enough to replace the list: "0,x" leaves just 0 in it, while "x" alone
    // is refused.
    if (read.empty() && !text.empty()) return false;
    list = std::move(read);
    return true;
}

// Returns false so that a parse function can log and fail in one expression.
bool LogUnusable(std::string_view reader) {
    LogWarning(Format("mysdk: ObjectAdsCf {0} ex=this has nothing that can be used", reader));
    return false;
}

/// "1,9,3;10,20,2"
std::vector<IntervalLevelShowfull> Intervals(std::string_view text) {
    std::vector<IntervalLevelShowfull> intervals;
    for (auto record : Split(text, ';')) {
        const auto n = ParseNumbers<int>(record);
        // Both counts are checked, the pieces and the numbers among them. The start must be below
        // the end, so "5,5,3" is left out, whereas 0 calls are allowed.
        if (Split(record, ',').size() == 3 && n.size() == 3 && n[0] < n[1] && n[2] >= 0)
            intervals.push_back({n[0], n[1], n[2]});
        else
            LogUnreadable(record);
    }
    return intervals;
}

bool ParseCollapseIntervals(Cf& cf) {
    if (!Replace(cf.clListIntervalShow, Intervals(cf.clIntervalnumover), cf.clIntervalnumover))
        return LogUnusable("parserIntervalnumover isfull-False");
    // Rebuilds the text from the records that were read, so what is saved later has no unreadable
    // parts: "1,9,3;bad" becomes "1,9,3". This must follow the successful Replace, as a refused
    // text has to stay whole until readRemote restores the last one.
    cf.clIntervalnumover.clear();
    for (auto& [start, end, delta] : cf.clListIntervalShow)
        Append(cf.clIntervalnumover, ';', Format("{0},{1},{2}", start, end, delta));
    return true;
}
// Unlike the collapsible intervals, the text stays as it came, so an unreadable record in it is
// logged again at the next load.
bool ParseFullIntervals(Cf& cf) {
    return Replace(cf.fullListIntervalShow, Intervals(cf.fullIntervalnumover), cf.fullIntervalnumover) ||
           LogUnusable("parserIntervalnumover isfull-True");
}

// An empty text is accepted by this and the next two, yet it leaves the rotation as it was. A
// rotation without codes is filled by applyFallbacks.
bool ParseBannerSteps(Cf& cf) { return cf.parseSteps(cf.stepShowBanner, cf.bnSteps) || cf.stepShowBanner.empty(); }
bool ParseFullSteps(Cf& cf) { return cf.parseSteps(cf.stepShowFull, cf.fullSteps) || cf.stepShowFull.empty(); }
bool ParseGiftSteps(Cf& cf) { return cf.parseSteps(cf.stepShowGift, cf.giftSteps) || cf.stepShowGift.empty(); }
// Goes straight to StepLists::Parse, so the swap of codes in parseSteps does not reach the second
// interstitial, and applyFallbacks does not fill it either.
bool ParseFull2Steps(Cf& cf) { return cf.full2Steps.Parse(cf.full2StepShow) || cf.full2StepShow.empty(); }

bool ParseNativeCodes(Cf& cf) { return Replace(cf.nativeStepShow, Integers(cf.stepShowNative), cf.stepShowNative); }
bool ParseExcludedCodes(Cf& cf) {
    return Replace(cf.fullExcluseShowRunning, Integers(cf.excluseFullrunning), cf.excluseFullrunning);
}

/// "1;9;cir:0&10;20;cir:6#re:0"
bool ParseLevelSteps(Cf& cf) {
    // Records are split at "&" because ";" already separates the fields and "#" the groups inside
    // a rotation.
    std::vector<StepLevelShowfull> levels;
    for (auto record : Split(cf.fullStepLevel, '&')) {
        const auto fields = Split(record, ';');
        const auto start = fields.size() == 3 ? ParseNumber<int>(fields[0]) : std::nullopt;
        const auto end = fields.size() == 3 ? ParseNumber<int>(fields[1]) : std::nullopt;
        // Starts empty for each record, so a missing group inherits nothing: "1;9;cir:0" has no
        // repeat codes.
        StepLists steps;
        if (start && end && steps.Parse(fields[2]))
            levels.push_back({*start, *end, steps});
        else
            LogUnreadable(record, "StepLevelShowfull ");
    }
    return Replace(cf.fullListStepLevelShow, std::move(levels), cf.fullStepLevel);
}

bool ParseFullRw(Cf& cf) {
    // The order here is the order of the numbers in the text: "-1,2,5,90,90,240" sets fullRwType
    // to -1, fullRwNumSession to 2 and, at the end, fullRwDeltatime to 240.
    const std::array targets = {&cf.fullRwType,      &cf.fullRwNumSession,  &cf.fullRwNumTotal,
                                &cf.fullRwTimeStart, &cf.fullRwTimeSession, &cf.fullRwDeltatime};
    const auto numbers = Integers(cf.cfFullRw);
    // With fewer than six numbers none is assigned. Integers drops what it cannot read, so
    // "-1,2,x,90,90,240" yields five and is refused. An empty text passes and keeps the present
    // numbers; numbers after the sixth are ignored.
    if (numbers.size() < targets.size()) return cf.cfFullRw.empty() || LogUnusable("parserFullStepLevelShow");
    for (size_t i = 0; i < targets.size(); ++i) *targets[i] = numbers[i];
    return true;
}

/// "1,3,60,2;4,9,30,1": first day, last day, gap, calls. Of several that cover today, the last is chosen.
bool ParseDayActive(Cf& cf) {
    // Starts from nothing and reports success in any case, so a text without a usable record
    // switches the conditions off.
    cf.fullDayActiveCon.clear();
    cf.fullDayActiveIdx = -1;
    const int today = PlayerTime::Now().activeDay;
    for (auto record : Split(cf.fullDayActive, ';')) {
        const auto fields = NonEmpty(Split(record, ','));
        if (fields.size() != 4) continue;
        // A field that is no number counts as 0, so the record stays with that value.
        const auto field = [&](int i) { return ParseNumber<int>(fields[i]).value_or(0); };
        // The index is taken before the record is added, when the size equals the position it will
        // get. On day 5 the example above gives index 1.
        if (field(0) <= today && today <= field(1)) cf.fullDayActiveIdx = int(cf.fullDayActiveCon.size());
        // The gap is limited before it is turned into ms: at most 100000 * 1000, which still fits
        // an int. Remote gaps and calls arrive here unlimited.
        cf.fullDayActiveCon.push_back(
            {field(0), field(1), std::clamp(field(2), 0, mostDaySeconds) * 1000, std::clamp(field(3), 0, most)});
    }
    return true;
}

// Reads the remote list and the stored text alike. Each item has its own LeaveOutIfBad call and is
// added as the last step, so one that fails leaves the others in place. The delta is in ms in both
// sources, hence the limit of 86400 * 1000 without any scaling.
std::vector<SpecialConditionShow> SpecialConditions(const JsonValue& list) {
    std::vector<SpecialConditionShow> conditions;
    for (auto& item : list.Items())
        RemoteConfig::LeaveOutIfBad([&] {
            RemoteConfig::Members(item, "special_con");
            const auto integer = [&](const char* key) { return RemoteConfig::IntegerIn(item, key, 0); };
            conditions.push_back({integer("start"), integer("end"),
                                  Limited("delta", integer("delta"), 0, mostSeconds * 1000), item["full"].Text(),
                                  item["gift"].Text()});
        });
    return conditions;
}
bool ParseSpecial(Cf& cf) {
    // Succeeds even when no condition comes out; the list is then empty.
    cf.listSpecialShow = SpecialConditions(JsonDecoder::DecodeText(cf.specialData));
    return true;
}

// From remote values to stored texts

/// Which of two that overlap holds is not fixed.
void LogOverlaps(const std::vector<std::vector<int>>& ranges) {
    // Compares each pair once. Two ranges overlap when each begins no later than the other ends,
    // so 1 to 5 and 5 to 9 share day 5. Every range must hold its first and last day.
    for (auto one = ranges.begin(); one != ranges.end(); ++one)
        for (auto earlier = ranges.begin(); earlier != one; ++earlier)
            if (one->front() <= earlier->back() && earlier->front() <= one->back())
                LogWarning(Format("mysdk: ads cf_day_active: the days {0} to {1} and {2} to {3} overlap",
                                  earlier->front(), earlier->back(), one->front(), one->back()));
}

/// {"1,3;7,9": {"dtShow": 60, "dCall": 2}}
std::string DayActiveText(Cf& cf, const JsonValue& days) {
    // An object without entries changes nothing, because the present text is handed back.
    if (RemoteConfig::Members(days, "cf_day_active").empty()) return cf.fullDayActive;
    std::string text;
    std::vector<std::vector<int>> all;
    for (auto& [ranges, pacing] : days.Entries()) {
        const int gap = RemoteConfig::IntegerIn(pacing, "dtShow", 0);
        const int calls = RemoteConfig::IntegerIn(pacing, "dCall", 0);
        for (auto range : Split(ranges, ';')) {
            // One key may name several ranges that share a pacing. The example above becomes
            // "1,3,60,2;7,9,60,2".
            const auto n = ParseNumbers<int>(range);
            // A range may be a single day, such as "4,4", but must end on day 1 or later.
            if (NonEmpty(Split(range, ',')).size() != 2 || n.size() != 2 || n[1] < n[0] || n[1] <= 0) {
                LogUnreadable(range);
                continue;
            }
            all.push_back(n);
            Append(text, ';', Format("{0},{1},{2},{3}", n[0], n[1], gap, calls));
        }
    }
    // Runs after all keys have been collected, so that ranges under different keys are compared
    // too.
    LogOverlaps(all);
    return text;
}

/// {"type": 0, "data": [{"start": 0, "end": 3, "delta": 60000, "full": "cir:0"}]}
std::string SpecialText(Cf& cf, const JsonValue& special) {
    // Here an object without entries does clear the text, unlike in DayActiveText, and specialType
    // keeps its value.
    if (RemoteConfig::Members(special, "special_con").empty()) return {};
    // The type sits in the same JSON object as the conditions, so it is set from here. Its own
    // rule has the table None and serves just loading and saving.
    cf.specialType = RemoteConfig::IntegerIn(special, "type", 0);
    std::string items;
    // Going through the records and back to text keeps unreadable items out of the settings and
    // stores the delta as limited.
    for (auto& condition : SpecialConditions(special["data"])) {
        JsonWriter item;
        item.Add("start", condition.startCon).Add("end", condition.endCon).Add("delta", condition.deltal4Show);
        // The shortest rotation with a code, such as "re:0", has four characters, so anything
        // shorter is not worth storing.
        if (condition.stepFull.size() >= 4) item.Add("full", condition.stepFull);
        if (condition.stepGift.size() >= 4) item.Add("gift", condition.stepGift);
        Append(items, ',', item.Text());
    }
    return items.empty() ? "" : "[" + items + "]";
}

// The record is not needed, but the signature has to match Rule::fromRemote.
std::string PlacementsText(Cf&, const JsonValue& placements) { return Cf::PlacementText(placements); }

// The rules

struct Rule {
    const char* storedKey;
    Cf::Remote table;
    const char* remoteKey;

    // The builders below set either number or text, never both, and loading, saving and reading
    // remote values branch on which one it is.
    int Cf::* number = nullptr;
    int defaultNumber = 0;
    int lowest = -1, highest = most, scale = 1;  // of the remote value; it is kept times the scale

    std::string Cf::* text = nullptr;
    const char* defaultText = "";  // {0} and {1} are the units
    // Pointers rather than values, so that building the table reads no entry and the ids are
    // fetched at each use.
    std::array<const Services::Entry<std::string>*, 2> units = {};
    bool (*parse)(Cf&) = nullptr;  // after the text has changed; false when nothing of it can be read
    std::string (*fromRemote)(Cf&, const JsonValue&) = nullptr;  // where the remote value is not the text itself
    bool isSaved = true;
};

Rule Int(int Cf::* field, const char* storedKey, int fallback, Cf::Remote table, const char* remoteKey) {
    return {.storedKey = storedKey, .table = table, .remoteKey = remoteKey, .number = field, .defaultNumber = fallback};
}
/// In seconds, and kept in ms.
Rule Gap(int Cf::* field, const char* storedKey, int fallback, Cf::Remote table, const char* remoteKey) {
    // The fallback is already in ms while the remote value is in seconds: fullDeltatime starts at
    // 30000, and a remote 45 is kept as 45000.
    Rule rule = Int(field, storedKey, fallback, table, remoteKey);
    rule.lowest = 0;
    rule.highest = mostSeconds;
    rule.scale = 1000;
    return rule;
}
// Without a parse function the text is used as it is. Without fromRemote the remote value has to
// be the text itself.
Rule Text(std::string Cf::* field, const char* storedKey, const char* fallback, Cf::Remote table, const char* remoteKey,
          bool (*parse)(Cf&), std::string (*fromRemote)(Cf&, const JsonValue&) = nullptr) {
    return {.storedKey = storedKey,
            .table = table,
            .remoteKey = remoteKey,
            .text = field,
            .defaultText = fallback,
            .parse = parse,
            .fromRemote = fromRemote};
}
// The fallback may name the units as {0} and {1}. The table is Placements for all of these, and
// PlacementsText turns the JSON object into a text.
Rule Units(std::string Cf::* field, const char* storedKey, const char* fallback, decltype(Rule::units) units,
           const char* remoteKey) {
    Rule rule = Text(field, storedKey, fallback, Placements, remoteKey, nullptr, PlacementsText);
    rule.units = units;
    return rule;
}
// The whole default is the one unit id, with no name or index around it as in a placement text.
Rule Floor(std::string Cf::* field, const char* storedKey, const Services::Entry<std::string>& unit, Cf::Remote table,
           const char* remoteKey) {
    Rule rule = Text(field, storedKey, "{0}", table, remoteKey, nullptr);
    rule.units = {&unit};
    return rule;
}
// Saving passes over such a rule altogether, neither deleting nor writing its key, while loading
// still looks the key up.
Rule NeverSaved(Rule rule) {
    rule.isSaved = false;
    return rule;
}

using namespace Services;

// Field, settings key, default, remote table and key. Remote keys are read in this order.
// clang-format off
const Rule rules[] = {
    Int(&Cf::maskAdsStatus, "cf_mask_ads_status", 15, Region, "maskAdsStatus"),

    Int(&Cf::timeReloadBanner, "cf_time_reload_banner", 36000, Region, "bnReload"),
    Int(&Cf::timeChangeCl2Banner, "cf_time_change_banner", 15, Region, "bnChangeCl"),
    Int(&Cf::timeAutoReloadBanner, "cf_time_autoreload_banner", -1, Region, "bnAutoReload"),
    Int(&Cf::timeAutoReloadBannerCl, "cf_time_autoreload_bannercl", -1, Region, "bnclAutoReload"),
    Int(&Cf::typeAutoReloadBannerCl, "cf_type_autoreload_bannercl", 0, Region, "bnclTypeAutoReload"),
    Int(&Cf::verShowBanner, "android_build_ver_show_bn", 0, Region, "Sdk_version_show_banner"),
    Text(&Cf::stepShowBanner, "cf_step_banner", defaultSteps, Region, "step_show_banner", ParseBannerSteps),
    Int(&Cf::bnSessionShow, "cf_bn_sesion_show", 1, Region, "bn_session_start"),
    Int(&Cf::bnTimeStartShow, "cf_bn_tstart_show", 0, Region, "bn_time_start"),
    Text(&Cf::clIntervalnumover, "cf_clNumover", "", Region, "interval_showcl", ParseCollapseIntervals),
    NeverSaved(Text(&Cf::stepShowNative, "cf_step_native", "0,10", Region, "step_show_native", ParseNativeCodes)),

    Int(&Cf::fullTotalOfday, "cf_fullTotalOfday", 200, Region, "fullTotalOfday"),
    Int(&Cf::fullLevelStart, "cf_fullLevelStart", 1, Region, "fullLevelStart"),
    Int(&Cf::fullSessionStart, "cf_fullSessionStart", 1, Region, "fullSessionStart"),
    Int(&Cf::fullTimeStart, "cf_fullTimeStart", 0, Region, "fullTimeStart"),
    Int(&Cf::fullFlagFor2vscl, "cf_fullFlagFor2vscl", 7, Region, "fullFlagFor2vscl"),
    Int(&Cf::fullNtIsIc, "cf_fullNtIsIc", 1, Region, "fullNtIsIc"),
    Int(&Cf::fullDefaultNumover, "cf_fulldefaultnumover", 1, Region, "defaultFullNumover"),
    Int(&Cf::fullKeepPace, "cf_full_keep_pace", 0, Region, "fullKeepPace"),
    Int(&Cf::fullShowPlaying, "cf_fullShowPlaying", 0, Region, "fullShowPlaying"),
    Text(&Cf::excluseFullrunning, "cf_full_excluse_run", "", Region, "fullExcluseRun", ParseExcludedCodes),
    Gap(&Cf::fullDeltatime, "cf_fullDeltatime", 30000, Region, "fullDeltatime"),
    Gap(&Cf::fullImgDeltatime, "cf_fullImgDeltatime", 90000, Region, "fullImgDeltatime"),
    Int(&Cf::typeLoadStart, "cf_type_full_start", 1, None, ""),
    Int(&Cf::isLoadMaxLow, "cf_load_maxlow", 0, Region, "loadMaxLow"),
    Text(&Cf::fullIntervalnumover, "cf_fullNumover", "", Region, "interval_showfull", ParseFullIntervals),
    Text(&Cf::fullStepLevel, "cf_fullsteplevel", "", Region, "steplevel_showfull", ParseLevelSteps),
    Text(&Cf::stepShowFull, "cf_step_full", defaultFullSteps, Region, "step_show_full", ParseFullSteps),
    Text(&Cf::cfFullRw, "cf_fullrw", "-1,2,5,90,90,240", Region, "logic_fullrw", ParseFullRw),
    Int(&Cf::fullDeltaLose, "cf_full_deltalose", 1, Region, "deltaLose"),
    Gap(&Cf::fullDeltaTime4Gift, "cf_full_deltatfugift", 0, Region, "deltaTimeFullGift"),
    Gap(&Cf::fullDeltaTimeAfterGift, "cf_full_after_gift", 0, Region, "fullAfterGift"),
    Text(&Cf::fullDayActive, "cf_full_dayactive", "", Region, "cf_day_active", ParseDayActive, DayActiveText),

    Int(&Cf::giftTotalOfday, "cf_giftTotalOfday", 200, Region, "giftTotalOfday"),
    Gap(&Cf::giftDeltatime, "cf_giftDeltatime", 5000, Region, "giftDeltatime"),
    Text(&Cf::stepShowGift, "cf_step_gift", defaultSteps, Region, "step_show_gift", ParseGiftSteps),

    Int(&Cf::specialType, "cf_special_type", 0, None, ""),
    Text(&Cf::specialData, "cf_special_data", "", Region, "special_con", ParseSpecial, SpecialText),

    Int(&Cf::OpenAdShowtype, "cf_open_ad_type", 3, Region, "cf_open_ad_typen"),
    Int(&Cf::OpenAdShowat, "cf_open_ad_showat", 1, Region, "cf_open_ad_showat"),
    Int(&Cf::OpenAdIsShowFirstOpen, "cf_open_ad_show_firstopen", 1, Region, "cf_open_ad_show_firstopen"),
    Int(&Cf::OpenAdDelTimeOpen, "cf_open_ad_deltime", 30, Region, "cf_open_ad_deltime"),
    Int(&Cf::OpenAdTimeShowStart, "cf_open_ad_timestart", 0, Region, "cf_open_ad_timestart"),
    Int(&Cf::OpenadLvshow, "cf_open_ad_level_show", 1, Region, "cf_open_ad_level_show"),
    Int(&Cf::OpenAdTimeWaitShowFirst, "cf_open_ad_wait_first", 60, Region, "cf_open_ad_wait_first"),
    Int(&Cf::OpenAdTimeBg, "cf_open_ad_tbg", 20, Region, "cf_open_ad_timebg"),
    Int(&Cf::typeMyopenAd, "cf_type_myopenad", 0, Region, "cf_type_myopenad"),

    Int(&Cf::full2LevelStart, "cf_full2LevelStart", 1, Region2, "full2LevelStartn"),
    Int(&Cf::full2Starttime, "cf_full2Starttime", 0, Region2, "full2StartTime"),
    Int(&Cf::full2Sessiontime, "cf_full2Sessiontime", 3600, Region2, "full2SessionTime"),
    Int(&Cf::full2CountFull, "cf_full2CountFull", 0, Region2, "full2CountFull"),
    Gap(&Cf::full2Deltatime, "cf_full2Deltatime", 30000, Region2, "full2Deltatime"),
    Int(&Cf::full2TypeShow, "cf_full2TypeShow", 3, Region2, "full2TypeShow"),
    Int(&Cf::full2Flag4VN, "cf_full2Flag4VN", 0, Region2, "full2FlagVn"),
    Int(&Cf::full2Numover, "cf_full2numover", 1, Region2, "full2Numover"),
    Text(&Cf::full2StepShow, "cf_full2StepShow", "cir:20#re:60,61,21,10", Region2, "full2Step", ParseFull2Steps),

    Units(&Cf::adCfPlacementOpen, "cf_placement_openad", "openad_default,-1,{0}", {&admob_openad}, "cf_openad"),
    Units(&Cf::adCfPlacementBanner, "cf_placement_banner", "bn_default,-1,{0}", {&admob_banner}, "cf_banner"),
    Units(&Cf::adCfPlacementBnNt, "cf_placement_bnnt", "bn_default,-1,{0}", {&admob_bnnt}, "cf_native_bn"),
    Units(&Cf::adCfPlacementNattiveCl, "cf_placement_ntcl", "cl_default,-1,{0}#cl_win_lose2,-1,{1}",
          {&admob_ntcl, &admob_ntcl_win_lose}, "cf_native_cl"),
    Units(&Cf::adCfPlacementCollapse, "cf_placement_collapse", "cl_default,-1,", {}, "cf_banner_collapse"),
    Units(&Cf::adCfPlacementRect, "cf_placement_rect", "rect_splash,-1,{0}", {&admob_rect}, "cf_banner_rect"),
    Units(&Cf::adCfPlacementRectNt, "cf_placement_rectnt", "rectnt_default,-1,{0}", {&admob_rectnt}, "cf_rect_native"),
    Units(&Cf::adCfPlacementNative, "cf_placement_native", "nt_default,-1,{0}", {&admob_native}, "cf_native"),
    Units(&Cf::adCfPlacementNtFull, "cf_placement_ntfull", "full_default,-1,{0}", {&admob_ntfull}, "cf_nativefull"),
    Units(&Cf::adCfPlacementNtIcFull, "cf_placement_nticfull", "full_default,-1,{0}", {&admob_nticfull},
          "cf_nativeicfull"),
    Units(&Cf::adCfPlacementFull, "cf_placement_full", "full_default,-1,{0}#full_splash,-1,{1}",
          {&admob_full, &admob_full_splash}, "cf_full"),
    Units(&Cf::adCfPlacementFullRwInter, "cf_placement_fullrwinter", "full_default,-1,", {}, "cf_fullRwInter"),
    Units(&Cf::adCfPlacementFullRwRw, "cf_placement_fullrwrw", "full_default,-1,", {}, "cf_fullRwRw"),
    Units(&Cf::adCfPlacementGift, "cf_placement_gift", "gift_default,-1,{0}", {&admob_gift}, "cf_gift"),

    Floor(&Cf::mytargetStepFloorECPMBanner, "mytarget_banner_floor_ecpm", mytarget_banner, MyTarget, "cf_banner"),
    Floor(&Cf::mytargetStepFloorECPMFull, "mytarget_full_floor_ecpm", mytarget_full, MyTarget, "cf_full"),
    Floor(&Cf::mytargetStepFloorECPMGift, "mytarget_gift_floor_ecpm", mytarget_gift, MyTarget, "cf_gift"),
    Floor(&Cf::yandexStepFloorECPMBanner, "yandex_banner_floor_ecpm", yandex_banner, Yandex, "cf_banner"),
    Floor(&Cf::yandexStepFloorECPMFull, "yandex_full_floor_ecpm", yandex_full, Yandex, "cf_full"),
    Floor(&Cf::yandexStepFloorECPMGift, "yandex_gift_floor_ecpm", yandex_gift, Yandex, "cf_gift"),
};
// clang-format on

/// Which AdsRemoteConfig takes from the same objects.
constexpr std::string_view otherRemoteKeys[] = {
    "cf_open_newlogicn", "cf_logic_iron",     "is_log_admob_va2af", "is_log_admob_va2af_me", "ad_va_divide",
    "cf_ntfull_click",   "cf_ntfbfull_click", "cf_nt_dayclick",     "cf_full_img",           "cf_immersive",
};

// Built anew at each call, so it follows the present unit ids.
// "full_default,-1,{0}#full_splash,-1,{1}" becomes
// "full_default,-1,ca-app-pub-0/full#full_splash,-1,ca-app-pub-0/full-splash" while the entries
// hold their built-in values. A missing unit is replaced by an empty text.
std::string DefaultText(const Rule& rule) {
    const auto unit = [&](int i) { return rule.units[i] ? rule.units[i]->Get() : std::string(); };
    return Format(rule.defaultText, unit(0), unit(1));
}

std::string RemoteText(const Rule& rule, Cf& cf, const JsonValue& values) {
    const JsonValue& value = values[rule.remoteKey];
    if (rule.fromRemote) return rule.fromRemote(cf, value);
    // For the floor lists a JSON null is a valid way to empty the list; for the other tables it
    // goes to TextIn like any value.
    const bool nullClears = rule.table == MyTarget || rule.table == Yandex;
    return nullClears && value.IsNull() ? "" : RemoteConfig::TextIn(values, rule.remoteKey);
}

}  // namespace

void ObjectAdsCf::loadFromPlayerPrefs() {
    for (auto& rule : rules) {
        // The settings hold the scaled number, so the limits are scaled as well: a gap may be up
        // to 86400000 there.
        if (rule.number)
            this->*rule.number = Limited(rule.storedKey, settings.GetInt(rule.storedKey, rule.defaultNumber),
                                         rule.lowest * rule.scale, rule.highest * rule.scale);
        if (rule.text) this->*rule.text = settings.GetText(rule.storedKey, DefaultText(rule));
        // The result is not needed here. A text that cannot be read leaves its list as it was, and
        // applyFallbacks then fills the rotations that have no code.
        if (rule.parse) rule.parse(*this);
    }
    applyFallbacks();
    // Comes last because it needs full2Flag4VN as loaded and overrides two other loaded values.
    checkFlagVn();
}

/// What is as the game ships it is not stored, so that the rules of a later version reach every player.
void ObjectAdsCf::saveAllConfig() {
    // Repeated here because readRemote may have changed the flag or the two values that depend on
    // it.
    checkFlagVn();
    for (auto& rule : rules) {
        const char* key = rule.storedKey;
        if (!rule.isSaved) continue;
        // The old value must go first. Otherwise the reads below would compare with it instead of
        // the default, and a value that has returned to its default would stay stored.
        settings.Delete(key);
        if (rule.number && settings.GetInt(key, rule.defaultNumber) != this->*rule.number)
            settings.SetInt(key, this->*rule.number);
        if (rule.text && settings.GetText(key, DefaultText(rule)) != this->*rule.text)
            settings.SetText(key, this->*rule.text);
    }
}

void ObjectAdsCf::coppyFromOther(const RegionRules& other) {
    const int ownVersion = verShowBanner;
    // Copies the RegionRules part alone; placements, floor lists, the second interstitial and the
    // country of this record stay.
    RegionRules::operator=(other);
    verShowBanner = ownVersion;
    // The other's lists may have been filtered, or replaced by a special condition.
    for (auto parse : {ParseBannerSteps, ParseFullSteps, ParseGiftSteps}) parse(*this);
    applyFallbacks();
}

void ObjectAdsCf::readRemote(Remote table, const JsonValue& values) {
    // Knows the keys of this table and those that another reader takes from the same objects, so
    // neither causes a warning.
    const auto isRule = [&](const std::string& key) {
        return std::ranges::count(otherRemoteKeys, key) ||
               std::ranges::any_of(rules, [&](auto& rule) { return rule.table == table && rule.remoteKey == key; });
    };
    for (auto& [key, value] : values.Entries())
        if (!isRule(key)) LogWarning(Format("mysdk: ads there is no rule {0}", key));

    for (auto& rule : rules) {
        // An absent key leaves its field alone, so an object with a single key changes a single
        // rule.
        if (rule.table != table || !RemoteConfig::Has(values, rule.remoteKey)) continue;
        RemoteConfig::LeaveOutIfBad([&] {
            if (rule.number) {
                const int number = RemoteConfig::IntegerIn(values, rule.remoteKey);
                // Limited in the remote unit first and scaled afterwards, so the product stays
                // within an int.
                this->*rule.number = Limited(rule.remoteKey, number, rule.lowest, rule.highest) * rule.scale;
                return;
            }
            // RemoteText runs before the exchange takes place. It can therefore still read the old
            // text, as DayActiveText does, and if it throws, the field has not been touched.
            const std::string last = std::exchange(this->*rule.text, RemoteText(rule, *this, values));
            if (!rule.parse || rule.parse(*this)) return;
            // The parse functions that fail keep their earlier records, so with the old text back
            // the two agree again.
            this->*rule.text = last;
            // Thrown inside LeaveOutIfBad, so it ends this rule and the loop goes on with the
            // next.
            throw RemoteConfig::Malformed(Format("{0} is no list", rule.remoteKey));
        });
    }
}

std::string ObjectAdsCf::BuiltInText(std::string ObjectAdsCf::* field) {
    // Searches by member pointer, so the field itself is the key. A text that has no rule gives an
    // empty result.
    const auto rule = std::ranges::find(rules, field, &Rule::text);
    return rule == std::end(rules) ? "" : DefaultText(*rule);
}

std::string ObjectAdsCf::PlacementText(const JsonValue& placements) {
    std::string text;
    for (auto& [name, units] : RemoteConfig::Members(placements, "cf_ids_placement")) {
        // Without an index the entry gets -1, as in the built-in texts. The "full_a" example in
        // the header becomes "full_a,0,id1;id2", and further entries follow after "#".
        const int index = RemoteConfig::IntegerIn(units, "idx_high_priority", -1);
        Append(text, '#', Format("{0},{1},{2}", name, index, RemoteConfig::TextIn(units, "list")));
    }
    return text;
}

// The text is taken by value, so the swap below changes the rotation and not the text that gets
// stored.
bool ObjectAdsCf::parseSteps(std::string text, StepLists& steps) const {
    const bool prefersIron = statusLogicIron == 1 && countrycode == "ru";
    if (prefersIron && text.starts_with("cir:8")) {
        text = Replaced(text, "cir:8", "cir:3");
        // Keeps 8 in the rotation when the swap removed the only one, now at the end of the last
        // group: "cir:8,6#re:0" becomes "cir:3,6#re:0,8", and a bare "cir:8" becomes "cir:3,8".
        if (text.find('8') == text.npos) text += ",8";
    }
    return steps.Parse(text);
}

void ObjectAdsCf::applyFallbacks() {
    // A rotation counts as empty only when both its lists are, so one with repeat codes alone is
    // kept. After this call each of the three has at least one code.
    if (bnSteps.IsEmpty()) bnSteps.Parse(defaultSteps);
    if (fullSteps.IsEmpty()) fullSteps.Parse(defaultFullSteps);
    if (giftSteps.IsEmpty()) giftSteps.Parse(defaultSteps);
}

void ObjectAdsCf::checkFlagVn() {
    // The two numbers are compared bit by bit: 6 and 2 share a bit, 4 and 2 do not. With the
    // default of 0 nothing is overridden.
    if ((GameHelper::getFlagVn() & full2Flag4VN) <= 0) return;
    full2TypeShow = 0;
    full2Sessiontime = 1800;
    LogDebug(Format("mysdk: ads full in nc ta={0}, cf={1}", GameHelper::getFlagVn(), full2Flag4VN));
}

void ObjectAdsCf::checkDayActive() {
    // Works on the records that are already parsed, so the choice can follow the active day
    // without reading the text again.
    const int today = PlayerTime::Now().activeDay;
    const auto found = std::ranges::find_if(
        fullDayActiveCon, [&](auto& condition) { return condition.dayStart <= today && today <= condition.dayEnd; });
    // -1 stands for no match, and getDayImpact turns it into nullptr.
    fullDayActiveIdx = found == fullDayActiveCon.end() ? -1 : int(found - fullDayActiveCon.begin());
}

const StepLevelShowfull* ObjectAdsCf::GetStepLevelShowfull(int level) const {
    // The first range that covers the level wins, so the order in the text matters. The pointer
    // leads into the list and must not be kept once that list is replaced.
    for (auto& range : fullListStepLevelShow)
        if (range.startlevel <= level && level <= range.endLevel) return &range;
    return nullptr;
}

const DayActiveCondition* ObjectAdsCf::getDayImpact() const {
    // As a size_t, -1 becomes the largest value, so one comparison rules out both no choice and an
    // index past the end.
    return size_t(fullDayActiveIdx) < fullDayActiveCon.size() ? &fullDayActiveCon[fullDayActiveIdx] : nullptr;
}
