#include "sdk/services.h"

namespace {
Analytics silentAnalytics;
Ads noAds;
Analytics* currentAnalytics = &silentAnalytics;
Ads* currentAds = &noAds;
}  // namespace

Analytics& analytics() { return *currentAnalytics; }
Ads& ads() { return *currentAds; }
void Serve(Analytics* service) { currentAnalytics = service ? service : &silentAnalytics; }
void Serve(Ads* service) { currentAds = service ? service : &noAds; }
