/*
 * The pointer is never null, and Serve takes no ownership: a service must outlive its use here.
 */
#include "sdk/services.h"

namespace {
Ads noAds;
Ads* currentAds = &noAds;
}  // namespace

Ads& ads() { return *currentAds; }
void Serve(Ads* service) { currentAds = service ? service : &noAds; }
