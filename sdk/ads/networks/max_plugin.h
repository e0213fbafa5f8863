// MAX's own plugin, as far as AdsMax uses it. Calls and events belong to the main thread.
#pragma once

#include <string>
#include <vector>

#include "engine/base/event.h"
#include "engine/base/geometry.h"
#include "sdk/ads/networks/ad_event.h"

/// Its kinds are Banner, Full and Gift.
class MaxPlugin {
  public:
    /// nullptr on a device without it: the SDK then never reports itself initialised, and every load fails.
    inline static MaxPlugin* current = nullptr;

    inline static Event<> OnInitialized;
    /// With a unit and no placement.
    inline static Event<const AdEvent&> OnEvent;

    static constexpr int topCenter = 1, bottomCenter = 7;

    virtual ~MaxPlugin() = default;

    virtual void SetParameter(const std::string& key, const std::string& value) = 0;
    virtual void SetUnitParameter(AdKind kind, const std::string& unit, const std::string& key,
                                  const std::string& value) = 0;
    virtual void SetKey(const std::string& sdkKey) = 0;
    virtual void Initialize(const std::vector<std::string>& units) = 0;
    virtual bool IsTablet() const = 0;
    virtual std::string CountryCode() const = 0;

    /// Of a full-screen kind. A show that cannot start reports FailedToShow.
    virtual void Load(AdKind kind, const std::string& unit) = 0;
    virtual void Show(AdKind kind, const std::string& unit) = 0;

    /// Also loads it.
    virtual void CreateBanner(const std::string& unit, int position) = 0;
    virtual void SetBannerWidth(const std::string& unit, float dp) = 0;
    virtual void MoveBanner(const std::string& unit, int position) = 0;
    virtual void ShowBanner(const std::string& unit) = 0;
    virtual void HideBanner(const std::string& unit) = 0;
    virtual void DestroyBanner(const std::string& unit) = 0;
    /// In dp, from the screen's top left.
    virtual Rect BannerArea(const std::string& unit) const = 0;
};
