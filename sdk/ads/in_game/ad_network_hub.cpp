/*
 * Runs a set of ad adapters keyed by type code. WakeAdapters fills listAdUse from listAdRes and
 * has to come first, since the rotation, the start and the consent relay all read that map.
 * BuildRotation then picks the codes that TakeTurn walks in a circle.
 */
#include "sdk/ads/in_game/ad_network_hub.h"

#include "engine/base/numbers.h"
#include "engine/platform/settings_store.h"
#include "sdk/ads/game_ads_helper_bridge.h"

COMPONENT(InGameAdNetwork, Component)
COMPONENT(AdNetworkHub, Component)

void AdNetworkHub::WakeAdapters() {
    for (auto& adapter : listAdRes)
        if (!listAdUse.emplace(adapter->TypeCode(), adapter).second)
            LogError(adapter->object->Path() + ": this ad network has an adapter already");
    for (auto& [type, adapter] : listAdUse) adapter->onAwake();
    GameAdsHelperBridge::CBRequestGDPR.Add(this, &AdNetworkHub::onShowCmp);
}

void AdNetworkHub::BuildRotation(const std::string& text, bool isEnabled) {
    ListTypeAdUse.clear();
    if (!isEnabled) return;
    if (text.find_first_not_of(',') == text.npos)
        for (auto& adapter : listAdRes) ListTypeAdUse.push_back(adapter->TypeCode());
    for (int type : ParseNumbers<int>(text))
        if (listAdUse.contains(type)) ListTypeAdUse.push_back(type);
}

void AdNetworkHub::StartAdapters() {
    for (auto& [type, adapter] : listAdUse) adapter->onStart();
}

InGameAdNetwork& AdNetworkHub::TakeTurn() {
    // Checked before use because BuildRotation can shorten the list while nextTurn keeps its
    // value.
    if (nextTurn >= ListTypeAdUse.size()) nextTurn = 0;
    return *listAdUse.at(ListTypeAdUse.at(nextTurn++));
}

void AdNetworkHub::onShowCmp(int state, const std::string& des) {
    const bool isResult = state == 1 && des.size() > 5;
    if (isResult) settings.SetText("mem_iab_tcv2", des);
    // Goes over the whole map, so adapters left out of the rotation hear about consent too.
    for (auto& [type, adapter] : listAdUse) {
        if (state == 0) adapter->onShowCmpNative();
        if (isResult) adapter->onCMPOK(des);
    }
}
