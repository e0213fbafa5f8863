/*
 * Keeps one rule per placement name in a map that is filled from JSON text and, on demand, by
 * getCfAdsPlacement. Reload chooses the text, erases the placements it names and has
 * parserConfigAdsPlacement build them anew. The show counters live in the same entries, so a text
 * equal to the last one must leave them alone.
 */
#include "sdk/ads/rules/placement_rules.h"

#include <algorithm>

#include "engine/base/files.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/platform/settings_store.h"
#include "sdk/analytics/remote_config.h"

namespace {
constexpr std::pair<const char*, int AdCfPlacement::*> ruleKeys[] = {
    {"flag", &AdCfPlacement::flagShow},  {"lv", &AdCfPlacement::lvStart},
    {"num", &AdCfPlacement::maxShow},    {"del_time", &AdCfPlacement::delTime},
    {"over", &AdCfPlacement::numOver},   {"apply_interval", &AdCfPlacement::apply_interval},
    {"type_ad", &AdCfPlacement::typeAd},
};
}

// An existing rule is returned as it is, whatever dfValue says. The map keeps its entries in
// place, so the pointer stays good until Reload erases that name.
AdCfPlacement* PlacementRules::getCfAdsPlacement(const std::string& name, int dfValue) {
    if (dfValue < 0 && !listAdCf.contains(name)) return nullptr;
    return &listAdCf.try_emplace(name, AdCfPlacement{.flagShow = dfValue}).first->second;
}

void PlacementRules::parserConfigAdsPlacement(std::string_view text) {
    constexpr int most = 1000000;
    const JsonValue groups = JsonDecoder::DecodeText(text);
    for (auto& [group, values] : groups.Entries()) {
        auto names = Split(group, ',');
        std::erase(names, "");
        if (names.empty() || !values.IsObject()) {
            LogWarning(Format("mysdk: ads helper parserConfigAdsPlacement ex=this is no rule: \"{0}\"", group));
            continue;
        }
        for (auto& [key, value] : values.Entries())
            if (!std::ranges::count(ruleKeys, key, [](auto& row) { return std::string_view(row.first); }))
                LogWarning(Format("mysdk: ads there is no rule {0}", key));
        AdCfPlacement& rule = listAdCf[std::string(names[0])];
        // Values are clamped one by one: 5000000 becomes 1000000 and -7 becomes -1.
        for (auto [key, field] : ruleKeys)
            RemoteConfig::LeaveOutIfBad(
                [&] { rule.*field = std::clamp(RemoteConfig::IntegerIn(values, key, rule.*field), -1, most); });
        for (auto name : names) listAdCf.try_emplace(std::string(name), rule);
    }
}

void PlacementRules::Reload() {
    std::string text = settings.GetText("cf_ads_placement");
    if (const auto shipped = Files::Find("cfadsplacement.json"); shipped && text.empty())
        text = Files::Read(*shipped).value_or("");
    if (text == inForce) return;
    // What it names begins anew, or the placements of a group would keep what an earlier text said of them.
    const JsonValue groups = JsonDecoder::DecodeText(text);
    // The erasing is finished before the parsing starts; done group by group, it would delete
    // copies that an earlier group had just made.
    for (auto& [group, values] : groups.Entries())
        for (auto name : Split(group, ',')) listAdCf.erase(std::string(name));
    parserConfigAdsPlacement(text);
    inForce = text;
}

void PlacementRules::resetCfAdsPlacement() {
    for (auto& [name, rule] : listAdCf) rule.countshow = 0;
}
