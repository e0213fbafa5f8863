#include "sdk/ads/networks/ads_coordinator.h"

COMPONENT(AdsCoordinator, Component)
