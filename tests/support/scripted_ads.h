// The coordinator over small scripted adapters, one for each network code.
#pragma once

#include <map>

#include "engine/base/format.h"
#include "engine/scene/scene.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/ads/base/ads_process_cb.h"
#include "sdk/ads/game_ads_helper_bridge.h"
#include "sdk/analytics/analytics_services.h"

/// What the adapters were asked, and the callbacks that a test answers through.
struct AdScript {
    std::vector<std::string> calls;  // such as "show 6 Full"
    std::vector<AdCallBack> shows, loads, banners;
    /// When set, it decides every show and reports for it.
    std::function<bool(AdKind, AdCallBack)> onShow;

    /// The calls of one verb since the last Take, without it: "6 Full, 0 Gift".
    std::string Take(const std::string& verb) {
        std::string text;
        for (auto& call : std::exchange(calls, {}))
            if (call.starts_with(verb + " ")) text += (text.empty() ? "" : ", ") + call.substr(verb.size() + 1);
        return text;
    }
};

class ScriptedAdapter : public AdsBase {
  public:
    AdScript* script = nullptr;
    int loaded = 1;  // the answer of getLoaded, for every kind
    bool refusesShows = false, failsLoads = false, hasNativeCollapse = false;

    std::string getname() const override { return "scripted"; }
    void AdsAwake() override { isEnable = true; }
    void InitAds() override {}
    int getLoaded(AdKind, const std::string&) override { return loaded; }

    void loadFullScreen(AdKind kind, const std::string&, AdCallBack cb) override {
        Note("load", kind);
        if (failsLoads) return Answer(cb, AD_LOAD_FAIL);
        if (cb) script->loads.push_back(cb);
    }
    bool Show(const AdShowRef& show) override {
        if (script->onShow) return script->onShow(show->kind, ReportsTo(show));
        if (refusesShows) return false;
        Note("show", show->kind);
        script->shows.push_back(ReportsTo(show));
        return true;
    }

    void loadBanner(AdKind kind, const std::string&, AdCallBack) override { Note("load", kind); }
    bool showBanner(AdKind kind, const std::string&, const BannerOptions&, AdCallBack cb) override {
        if (kind == AdKind::NtCl && !hasNativeCollapse) return false;
        Note("show", kind);
        if (kind == AdKind::NtCl) return true;
        script->banners.push_back(cb);
        if (failsLoads) Answer(cb, AD_LOAD_FAIL);
        return false;
    }
    void hideBanner(AdKind kind) override { Note("hide", kind); }
    void destroyBanner(AdKind kind) override { Note("destroy", kind); }

  private:
    void Note(const char* verb, AdKind kind) const {
        script->calls.push_back(Format("{0} {1} {2}", verb, adsType, ValueNames<AdKind>()[int(kind) + 1]));
    }
};

struct ScriptedAds : AdScript {
    Ref<AdsHelper> helper;
    std::map<int, Ref<ScriptedAdapter>> adapters;

    /// Adds the queue, the bridge, the adapters and the coordinator to the scene; they wake inside the call.
    void Build() {
        auto root = std::make_unique<Object>("ScriptedAds");
        root->Add<AdsProcessCB>();
        root->AddChild("Bridge").Add<GameAdsHelperBridge>();
        helper = &root->Add<AdsHelper>();
        const std::pair<int, Ref<AdsBase> AdsHelper::*> slots[] = {
            {AdCode::Admob, &AdsHelper::adsAdmobMy},       {AdCode::Facebook, &AdsHelper::adsFb},
            {AdCode::Iron, &AdsHelper::adsIron},           {AdCode::Max, &AdsHelper::adsApplovinMax},
            {AdCode::Yandex, &AdsHelper::adsMyYandex},     {AdCode::AdmobLow, &AdsHelper::adsAdmobMyLower},
            {AdCode::MaxMy, &AdsHelper::adsApplovinMaxMy},
        };
        for (auto [code, slot] : slots) {
            auto& adapter = root->Add<ScriptedAdapter>();
            adapter.adsType = code;
            adapter.script = this;
            adapters[code] = &adapter;
            (*helper).*slot = &adapter;
        }
        helper->adsAdmob = helper->adsAdmobMy;
        scene.Root().Adopt(std::move(root));
    }
};

/// Remote values that count as fetched and activated while it is installed.
struct FixedRemoteConfig : RemoteConfigService {
    std::map<std::string, std::string> values;

    std::string GetValue(const std::string& key) const override {
        const auto found = values.find(key);
        return found == values.end() ? "" : found->second;
    }
};
