// What the managers of audio ads and of in-world canvases share: one adapter for each network, a rotation over them
// from a stored list, and the consent relay.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/scene/description.h"

class InGameAdNetwork : public Component {
  public:
    /// Its number in the rotation list.
    virtual int TypeCode() const = 0;

    // Called by the manager.
    virtual void onAwake() {}
    virtual void onStart() {}
    /// The consent form was shown, or will not be.
    virtual void onShowCmpNative() {}
    virtual void onCMPOK(const std::string& /*iABTCv2String*/) {}
};

class AdNetworkHub : public Component {
  public:
    std::vector<Ref<InGameAdNetwork>> listAdRes;
    FIELDS(AdNetworkHub, listAdRes)

    /// Type codes; empty while the kind is switched off.
    std::vector<int> ListTypeAdUse;
    /// A listener of GameAdsHelperBridge::CBRequestGDPR.
    void onShowCmp(int state, const std::string& des);

  protected:
    void WakeAdapters();
    /// Entries that name no adapter are skipped; a text without entries stands for all adapters.
    void BuildRotation(const std::string& text, bool isEnabled);
    void StartAdapters();
    /// The adapter whose turn it is; the rotation must not be empty.
    InGameAdNetwork& TakeTurn();

    template <class Adapter>
    std::vector<Adapter*> Adapters() const {
        std::vector<Adapter*> all;
        for (auto& [type, adapter] : listAdUse)
            if (auto own = dynamic_cast<Adapter*>(adapter.Get())) all.push_back(own);
        return all;
    }

  private:
    std::map<int, Ref<InGameAdNetwork>> listAdUse;
    size_t nextTurn = 0;
};
