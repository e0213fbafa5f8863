/*
 * Logs a banner's area as its corner and size, then passes it unchanged to the event's listeners.
 */
#include "sdk/ads/networks/ads_coordinator.h"

#include "engine/base/format.h"

COMPONENT(AdsCoordinator, Component)

void AdsCoordinator::onGetBanner(int adType, Rect area) {
    const Vector2 size = area.max - area.min;
    LogDebug(Format("aaaaa={0},{1},{2},{3}", area.min.x, area.min.y, size.x, size.y));
    CBGetHighBanner(adType, area);
}
