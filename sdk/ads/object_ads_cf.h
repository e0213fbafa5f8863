// Every tunable of the ads, for one country and campaign. Times are in seconds unless they say ms.
#pragma once

#include <string>

struct ObjectAdsCf {
    // Banners
    int timeReloadBanner = 0;
    int timeChangeCl2Banner = 0;                               // until a collapsible banner becomes a plain one
    int timeAutoReloadBanner = 0, timeAutoReloadBannerCl = 0;  // -1: never
    int typeAutoReloadBannerCl = 0;

    // Placement texts: entries such as "full_default;full_win,0,unit1;unit2", joined by "#"
    std::string adCfPlacementOpen, adCfPlacementBanner, adCfPlacementCollapse, adCfPlacementRect, adCfPlacementBnNt,
        adCfPlacementNattiveCl, adCfPlacementRectNt, adCfPlacementNative, adCfPlacementNtFull, adCfPlacementNtIcFull,
        adCfPlacementFull, adCfPlacementFullRwInter, adCfPlacementFullRwRw, adCfPlacementGift;

    // Floor lists: unit ids in priority order, joined by ";"
    std::string mytargetStepFloorECPMBanner, mytargetStepFloorECPMFull, mytargetStepFloorECPMGift,
        yandexStepFloorECPMBanner, yandexStepFloorECPMFull, yandexStepFloorECPMGift;
};
