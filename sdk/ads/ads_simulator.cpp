/*
 * Plays one pretend ad at a time. showGift and showFull refuse it or book it through Begin; Open
 * and Close then run from a timer or the view and report to the stored callback. isShowing stays
 * set from the booking to the close, so a request in between is refused.
 */
#include "sdk/ads/ads_simulator.h"

#include "engine/platform/device.h"
#include "engine/platform/sound.h"

namespace {
constexpr int alreadyShowing = -3;
constexpr double secondsBetweenFullAds = 30;
}  // namespace

int AdsSimulator::showGift(const std::string&, int, AdCallBack heard) {
    if (isShowing) return alreadyShowing;
    Begin(AdKind::Gift, std::move(heard));
    return 0;
}

bool AdsSimulator::showFull(const FullAdRequest& request) {
    bool isTooSoon = request.isCheckDeltaTime && device.Now() - lastFullAt < secondsBetweenFullAds;
    if (isShowing || isTooSoon) return false;
    Begin(AdKind::Full, request.callback);
    return true;
}

int AdsSimulator::flagShow(const std::string& placement, int defaultFlag) {
    // The first flag given for a placement stays: after 2, a later default of 0 still returns 2. A
    // negative default is looked up but not stored.
    if (defaultFlag >= 0) return flags.emplace(placement, defaultFlag).first->second;
    auto known = flags.find(placement);
    return known == flags.end() ? defaultFlag : known->second;
}

// The caller first gets its answer, and stops the game's time; the ad follows on the device's clock.
void AdsSimulator::Begin(AdKind wanted, AdCallBack heard) {
    kind = wanted;
    callback = std::move(heard);
    isShowing = true;
    AfterReal(0, [this] { Open(); });
}

void AdsSimulator::Open() {
    Sound::SetPaused("ad", true);
    Tell(AD_SHOW);
    if (!view) return AfterReal(1, [this] { Close(); });
    Ref<AdsSimulator> self = this;
    view->show(kind, [self] {
        if (self) self->Close();
    });
}

void AdsSimulator::Close() {
    if (!isShowing) return;
    if (kind == AdKind::Gift) Tell(AD_REWARD_OK);
    // The gap counts from the close, and a gift does not start it.
    if (kind == AdKind::Full) lastFullAt = device.Now();
    isShowing = false;
    Sound::SetPaused("ad", false);
    auto heard = std::exchange(callback, {});  // what follows may ask for the next ad
    if (heard) heard(AD_CLOSE);
}

void AdsSimulator::Tell(AD_State state) const {
    if (callback) callback(state);
}
