/*
 * Registers AdsCoordinator as a Component; AdsHelper extends it.
 */
#include "sdk/ads/ads_coordinator.h"

COMPONENT(AdsCoordinator, Component)
