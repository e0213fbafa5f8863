// Views for the simulated ad plugin that draw nothing, and hold a full-screen ad open until the test ends it.
#pragma once

#include "sdk/stand_ins/ad_plugin.h"

struct HeldAds : SimulatedAdViews {
    std::vector<SimulatedAd> shown;
    SimulatedAdInput input;  // of the last one

    ~HeldAds() override { StandIns::AdPlugin().views = nullptr; }
    void ShowFullScreen(const SimulatedAd& ad, SimulatedAdInput given) override {
        shown.push_back(ad);
        input = std::move(given);
    }
    void ShowBanner(const SimulatedAd&, const SimulatedAdPlace&, SimulatedAdInput) override {}
    void HideBanner(const SimulatedAd&) override {}
};
