// Whatever the remote configuration says about ads is refused or put in force, stored, read back and used.
// The first byte chooses where the rest stands: as a whole remote value, as a region key, or as rules.
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "engine/base/json_writer.h"
#include "engine/base/numbers.h"
#include "engine/platform/device.h"
#include "sdk/analytics/remote_config.h"
#include "sdk/stand_ins/stand_ins.h"
#include "tests/support/scripted_ads.h"

namespace {

// The first key has a second role: every form but the whole remote value puts its rules under it.
constexpr const char* keys[] = {"ads_region_android", "ads_region2_android",   "admob_defaultid_android",
                                "cf_ids_placement",   "mytarget_ad_placement", "yandex_ad_placement"};
constexpr const char* textRules[] = {"step_show_banner", "interval_showcl",   "step_show_native",
                                     "fullExcluseRun",   "interval_showfull", "steplevel_showfull",
                                     "step_show_full",   "logic_fullrw",      "step_show_gift"};
constexpr const char* numberRules[] = {"fullDeltatime",  "fullTimeStart",      "deltaLose",         "deltaTimeFullGift",
                                       "fullLevelStart", "defaultFullNumover", "cf_open_newlogicn", "ad_va_divide"};

// These outlive a single input, since the setup happens once and the services keep a pointer to
// the remote values.
FixedRemoteConfig remote;
ScriptedAds script;
ObjectAdsCf defaults;

// The helper made by Build also marks that the setup is done, so later inputs return at once.
void StartOnce() {
    if (script.helper) return;
    settings.SetText("mem_af_media_campain", "fb_abc_x1");
    device.UseSteppedClock(1798286400000);
    StandIns::Install();
    analyticsServices.remoteConfig = &remote;
    script.Build();
    // Being registered while the program runs, this is called before the globals finished by then
    // are destroyed.
    std::atexit([] { scene.Clear(); });
    script.onShow = [](AdKind, AdCallBack) { return false; };
    scene.Frame(0);
    script.helper->onAdsInitSuc();
    // Copied after the first frame and the end of the ads' start, this is the state to which each
    // input returns.
    defaults = script.helper->currConfig;
}

// The remainder of the first byte by six picks the form, and for a whole value the quotient picks
// the key: 12 gives form 0 and key 12 / 6 = 2, admob_defaultid_android.
std::map<std::string, std::string> RemoteValues(int form, const std::string& text) {
    // The rules are pasted in as they are, so a text used as a bare value may be a number, a list
    // or something that breaks the whole.
    const auto regions = [](const std::string& rules) { return "{\"default\": " + rules + "}"; };
    JsonWriter rules;
    switch (form % 6) {
        case 0:
            return {{keys[form / 6 % std::size(keys)], text}};
        case 1:
            return {{keys[0], regions("{\"cf_day_active\": " + text + "}")}};
        case 2:
            return {{keys[0], regions("{\"special_con\": " + text + "}")}};
        // Here the text is the name of the region, and the rule under it is a fixed one.
        case 3:
            return {{keys[0], JsonWriter().Add(text, rules.Add("step_show_gift", "cir:0")).Text()}};
        case 4:
            for (auto key : textRules) rules.Add(key, text);
            return {{keys[0], regions(rules.Text())}};
        default:
            for (auto key : numberRules) rules.Add(key, text);
            return {{keys[0], regions(rules.Text())}};
    }
}

// A fresh object has to find as many entries in each of the three lists as were stored. Just the
// counts are compared, not the entries.
void CheckThatItReadsBack(ObjectAdsCf& config) {
    config.saveAllConfig();
    ObjectAdsCf restarted;
    restarted.loadFromPlayerPrefs();
    if (restarted.listSpecialShow.size() != config.listSpecialShow.size() ||
        restarted.fullDayActiveCon.size() != config.fullDayActiveCon.size() ||
        restarted.clListIntervalShow.size() != config.clListIntervalShow.size())
        __builtin_trap();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    const std::string text(reinterpret_cast<const char*>(data + 1), size - 1);
    StartOnce();
    AdsHelper& ads = *script.helper;
    // Without these resets an input could fail because of those before it, and would not fail when
    // run alone.
    ads.currConfig = defaults;
    ads.rules = {};
    // Assigning through the base replaces the scripted part alone, so the helper stays. The answer
    // to shows is carried over, and the other scripted members go back to their defaults.
    static_cast<AdScript&>(script) = {.onShow = script.onShow};

    remote.values = RemoteValues(data[0], text);
    AdsRemoteConfig parser(ads);
    // Malformed is the one accepted refusal; another exception would end the run. The calls below
    // are made either way, on whatever is in force by then.
    try {
        parser.Parse();
    } catch (const RemoteConfig::Malformed&) {
    }
    parser.checkCampain(true);
    if (text.starts_with('{')) ads.rules.parserConfigAdsPlacement(text);
    PlacementTable<AdPlacementFull>().addAdPlacement(text, true);

    ads.pacing.checkSpecialCon(true);
    ads.networks.initLists();
    ads.showFull({.placement = "win", .level = 5, .countLose = 2});
    ads.showGift({.placement = "hint", .level = 5});
    ads.showBanner({.placement = "win", .flagCollapse = 1});
    // The size includes the first byte, so this is reached with texts of 15, 31, 47 and so on
    // letters.
    if (size % 16 == 0) CheckThatItReadsBack(ads.currConfig);  // storing is slow
    return 0;
}
