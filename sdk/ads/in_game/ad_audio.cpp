/*
 * Decides when an audio ad may play and which adapter gets the turn. AdAudioHelper sets Instance
 * in Awake and builds its rotation in Start. The static show calls pass through AdThatIsDue, which
 * checks the gap, the interstitial count and the switch before getAd picks an adapter. The
 * adapters here log the call and return nullptr; a report through onShowAd restarts the gap.
 */
#include "sdk/ads/in_game/ad_audio.h"

#include "engine/base/format.h"
#include "sdk/ads/base/ad_clock.h"
#include "sdk/ads/rules/ad_pacing.h"

COMPONENT(BaseAdAudio, InGameAdNetwork)
COMPONENT(OdeeoAd, BaseAdAudio)
COMPONENT(AudiomobAd, BaseAdAudio)
COMPONENT(AdAudioHelper, AdNetworkHub)

namespace {
Setting<int> audioEnabled{"cf_adaudio_enable", 1};
Setting<int> gapSeconds{"cf_adaudio_deltatime", 90};

BaseAdAudio* PlayNothing(const std::string& call) {
    LogDebug("mysdk: adau " + call);
    return nullptr;
}
}  // namespace

// The adapters

BaseAdAudio* OdeeoAd::show(Canvas*, Box*) { return PlayNothing("Odeeo show1"); }
BaseAdAudio* OdeeoAd::show(int, int, int) { return PlayNothing("Odeeo show2"); }

void OdeeoAd::OnInitializationSuccess() {
    LogDebug("mysdk: adau Odeeo OnInitializationSuccess");
    isInit = true;
}

void OdeeoAd::OnInitializationFailed(int errorCode, const std::string& message) {
    LogDebug(Format("mysdk: adau Odeeo OnInitializationFailed={0}, msg={1}", errorCode, message));
    isInit = false;
}

BaseAdAudio* AudiomobAd::show(Canvas*, Box*) { return PlayNothing("AudiomobAd show1"); }
BaseAdAudio* AudiomobAd::show(int, int, int) { return PlayNothing("AudiomobAd show2"); }
// With the default limit of 3, counts 0, 1 and 2 pass and 3 is refused, so getAd moves on to the
// next turn.
bool AudiomobAd::isShow() const { return CountShow < AdAudioHelper::CfCountShowAudioMob; }

void AudiomobAd::hideAds() {
    if (eventSys) eventSys->Hide();
}

// The manager

void AdAudioHelper::Awake() {
    if (Instance) return object->Destroy();
    Instance = this;
    WakeAdapters();
}

void AdAudioHelper::Start() {
    if (Instance != this) return;
    const std::string list = settings.GetText("cf_list_adaudio", "0,1,0");
    LogDebug("mysdk: adau AdAudioHelper initListAdAu=" + list);
    BuildRotation(list, audioEnabled == 1);
    StartAdapters();
}

void AdAudioHelper::show(int xOffset, int yOffset, int size) {
    if (auto adapter = AdThatIsDue(3)) adapter->show(xOffset, yOffset, size);
}

void AdAudioHelper::show(Canvas* cv, Box* rectTf) {
    if (auto adapter = AdThatIsDue(0)) adapter->show(cv, rectTf);
}

BaseAdAudio* AdAudioHelper::AdThatIsDue(int defaultInterstitials) {
    const int shown = AdPacing::countFull4Point, threshold = settings.GetInt("cf_adaudio_cofull", defaultInterstitials);
    LogDebug(Format("mysdk: adau AdAudioHelper show cofuu={0}, cf={1}", shown, threshold));
    // Instance is tested first because isOverTimeShow is called through it. The comparison is
    // strict: with a threshold of 3, a count of 3 is refused and 4 passes.
    const bool isDue = Instance && Instance->isOverTimeShow() && shown > threshold && audioEnabled == 1;
    if (isDue) return Instance->getAd();
    if (Instance) LogDebug(Format("mysdk: adau AdAudioHelper show cf time={0}", Instance->isOverTimeShow()));
    return nullptr;
}

BaseAdAudio* AdAudioHelper::getAd() {
    // One try per rotation entry ends the search when all of them refuse, and an empty rotation
    // gives nullptr at once.
    for (size_t tries = ListTypeAdUse.size(); tries > 0; --tries)
        if (auto& adapter = dynamic_cast<BaseAdAudio&>(TakeTurn()); adapter.isShow()) return &adapter;
    return nullptr;
}

void AdAudioHelper::hide() {
    if (!Instance) return;
    for (auto adapter : Instance->Adapters<BaseAdAudio>()) adapter->hideAds();
}

void AdAudioHelper::close() {
    if (!Instance) return;
    for (auto adapter : Instance->Adapters<BaseAdAudio>()) adapter->close();
}

void AdAudioHelper::onShowAd(BaseAdAudio&) { tShowAd = AdClock::Now(); }

// The setting is in seconds and the clock in milliseconds: 90 becomes 90000, and exactly 90000
// already passes. The 64-bit factor keeps a large setting from overflowing int.
bool AdAudioHelper::isOverTimeShow() const { return AdClock::Now() - tShowAd >= gapSeconds * int64_t(1000); }
