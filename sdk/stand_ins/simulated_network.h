// The simulated ad plugin behind one plugin object: its loaded ads and its views, in no network's own words.
#pragma once

#include <map>
#include <memory>
#include <optional>

#include "sdk/stand_ins/ad_plugin.h"

class SimulatedNetwork : public std::enable_shared_from_this<SimulatedNetwork> {
  public:
    struct Callback {
        SimulatedAd ad;
        AdPluginControls::Event event;
        std::string adSource;
        double revenue;
    };
    /// Called on the stand-ins' thread.
    using Sender = std::function<void(const Callback&)>;

    SimulatedNetwork(int network, Sender send) : network(network), send(std::move(send)) {}

    // An ad is known by its kind and a key: the placement, for MAX the unit, for myTarget and Yandex nothing.

    void Load(AdKind kind, const std::string& key, const std::string& unit);
    bool Has(AdKind kind, const std::string& key) const { return loaded.contains({kind, key}); }
    void Forget(AdKind kind, const std::string& key) { loaded.erase({kind, key}); }
    bool ShowFullScreen(AdKind kind, const std::string& key);

    /// The view appears as soon as its ad has loaded. Returns whether it has.
    bool ShowView(AdKind kind, const std::string& key, const SimulatedAdPlace& place);
    void HideView(AdKind kind);
    /// Hides the view and drops the ads of its kind.
    void DestroyView(AdKind kind);
    bool IsViewWanted(AdKind kind, const std::string& key) const;

  private:
    struct LoadedAd {
        SimulatedAd ad;
        bool isCounted = false;  // its impression
    };
    struct View {
        std::string key;
        SimulatedAdPlace place;
        std::optional<SimulatedAd> shown;
    };

    SimulatedAd Describe(AdKind kind, const std::string& key, const std::string& unit) const;
    bool Refresh(AdKind kind);
    /// `before` runs on the main thread, ahead of whatever the callback queues there.
    void Send(const SimulatedAd& ad, AdPluginControls::Step step, std::function<void(SimulatedNetwork&)> before = {});
    SimulatedAdInput FullScreenInput(const SimulatedAd& ad);
    SimulatedAdInput BannerInput(const SimulatedAd& ad);

    const int network;
    const Sender send;
    std::map<std::pair<AdKind, std::string>, LoadedAd> loaded;
    std::map<AdKind, View> wanted;
};
