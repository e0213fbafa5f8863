/*
 * Takes messages from the platform side and turns them into calls on AdsHelper, FIRhelper and
 * GameAroundAds. Awake registers the receivers. App-open messages pass through the ads' queue
 * before their handler runs; consent and tracking answers do not. The message showOpenAd leads to
 * _showOpenAds, which asks MayShowOnResume, freezes the game and tries an app-open ad, an
 * interstitial or both. A started app-open ad leaves its report function in reportAppOpenAd,
 * through which the later dismiss or failure message ends the show and resumes the game.
 */
#include "sdk/ads/game_ads_helper_bridge.h"

#include <utility>

#include "engine/base/format.h"
#include "engine/base/numbers.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/ads/base/ad_clock.h"
#include "sdk/ads/base/ads_process_cb.h"
#include "sdk/ads/base/game_around_ads.h"
#include "sdk/analytics/apps_flyer_helper_script.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/device/game_helper_android.h"
#include "sdk/foundation/device/java_bridge.h"
#include "sdk/foundation/game_res.h"

COMPONENT(GameAdsHelperBridge, Component)

namespace {

using Fields = std::vector<std::string_view>;

// The placement is whatever is on top when the message is handled; the default serves while there
// is no GameAroundAds.
AdInfo AppOpenAd(std::string_view unit, std::string_view source) {
    return {GameAroundAds::Instance ? GameAroundAds::Instance->currPlacement : AdsBase::PLOpenDefault, "openad",
            "admob", std::string(unit), FIRhelper::getAdsourceAdmob(source)};
}

/// Unit, source, precision, currency, value in micros.
void ReportRevenue(AdsHelper& helper, const Fields& fields) {
    // The caller must have checked for five fields. An unreadable value counts as 0, and the
    // events are still sent. The precision, fields[2], is not passed on.
    const AdInfo ad = AppOpenAd(fields[0], fields[1]);
    const auto micros = ParseNumber<int64_t>(fields[4]).value_or(0);
    for (auto event : {"show_ads_full_open", "show_ads_full_resume", "show_ads_full_imp_0_oad"})
        FIRhelper::logEvent(event);
    FIRhelper::logEventAdsPaidAdmob(ad.placement, ad.adFormat, ad.adNetwork, ad.adUnitId, micros, micros,
                                    std::string(fields[3]));
    helper.onAdImpresstion(ad, float(double(micros) / 1e9), micros);
}

void OnTrackingAnswered(const std::string& status) {
    LogDebug("mysdk: GameAdsHelperBridge requestIDFACallBack=" + status);
    // An answer without a 3 is stored as -1; an empty one leaves the stored choice alone. initAds
    // and checkStartAF follow in either case, after the choice is stored.
    const bool isAllowed = status.find('3') != status.npos;
    if (!status.empty()) settings.SetInt("user_allow_track_ads", isAllowed ? 1 : -1);
    if (isAllowed) GameHelper::getAdsIdentify();
    if (AdsHelper::Instance) AdsHelper::Instance->initAds();
    if (AppsFlyerHelperScript::Instance) AppsFlyerHelperScript::Instance->checkStartAF();
}

bool ShowResumeInterstitial(bool reloadsAppOpenAd) {
    const auto onState = [reloadsAppOpenAd](AD_State state) {
        GameAroundAds::OnAdState(state);
        if (reloadsAppOpenAd && IsAdEnd(state)) GameHelper::loadAppOpenAd();
    };
    // The time gap and the call count between interstitials are both off here; MayShowOnResume has
    // applied a gap of its own.
    return AdsHelper::Instance->showFull({.placement = AdsBase::PLFullResume,
                                          .level = GameRes::GetLevel(Level_type::Common),
                                          .callback = onState,
                                          .isCheckDeltaTime = false,
                                          .isAllowShow2 = false,
                                          .ischecknumover = false});
}

}  // namespace

void GameAdsHelperBridge::Awake() {
    // A second instance registers no receivers, so messages are not handled twice.
    if (Instance) return;
    Instance = this;
    GameHelper::OnNoConsentForm.Add(this, onNotShowCMP);
    object->name = "GameAdsHelperBridge";
    ReceiveAppOpenAd();
    ReceiveConsent();
    Java::Receive(*this, "requestIDFACallBack", OnTrackingAnswered);
    Java::Receive(*this, "sendFlagCheckMaxAdsErr", [](auto&) { GameHelperAndroid::sendFlagCheckMaxAdsErr(); });
    Java::Receive(*this, "gameIsResignActive", [](auto&) { LogDebug("GameAdsHelperBridge gameIsResignActive"); });
    Java::Receive(*this, "gameIsBecomeActive", [](auto&) {
        if (!AdsHelper::Instance) return LogDebug("mysdk: ads GameAdsHelperBridge gameIsBecomeActive AdsHelper null");
        AdStage& stage = AdsHelper::Instance->stage;
        LogDebug(Format("mysdk: ads GameAdsHelperBridge gameIsBecomeActive={0}", stage.count4AdShowing()));
        stage.OnAppActive();
    });
}

// Consent

void GameAdsHelperBridge::onshowCmp() { settings.SetInt("mem_show_CMP", 1); }

void GameAdsHelperBridge::ReceiveConsent() {
    for (std::string platform : {"Android", "iOS"}) {
        Java::Receive(*this, platform + "CBOnShowCMP", [platform](const std::string& text) {
            LogDebug("mysdk: GameAdsHelperBridge " + platform + "CBOnShowCMP");
            onshowCmp();
            CBRequestGDPR(0, text);
        });
        Java::Receive(*this, platform + "CBCMP", [platform](const std::string& text) {
            LogDebug("mysdk: GameAdsHelperBridge " + platform + "CBCMP=" + text);
            CBRequestGDPR(1, text);
        });
    }
}

// The app-open ad

void GameAdsHelperBridge::ReceiveAppOpenAd() {
    // These go through the ads' queue, to stay in order with the networks' reports. Their fields are joined by ";".
    const auto receive = [this](const char* message, std::string logged,
                                std::function<void(AdsHelper&, Fields)> handler) {
        Java::Receive(*this, message, [=, this](const std::string& text) {
            // The queued step holds its own copy of the text, because the fields are views into
            // it; a handler that keeps a field must copy it. The step is dropped if this object is
            // gone, and AdsHelper is looked up only when it runs.
            AdsProcessCB::Enqueue(this, [=] {
                LogDebug("ads open" + logged + "=" + text);
                if (AdsHelper::Instance) handler(*AdsHelper::Instance, Split(text, ';'));
            });
        });
    };
    receive("showOpenAd", " call _showOpenAds", [this](AdsHelper&, Fields) { _showOpenAds(); });
    receive("onAppOpenAdImpression", " onImpressionOpenNative", [](AdsHelper&, Fields) {});
    receive("onAppOpenAdLoad", "ad onOpenAdLoad",
            [](AdsHelper& helper, Fields fields) { helper.onAdLoad(AppOpenAd(fields.empty() ? "" : fields[0], "")); });
    receive("onAppOpenAdLoadResult", " onLoadOpenAd", [](AdsHelper& helper, Fields fields) {
        // The fields are result, unit and source: "1;unit;source" is a successful load, another
        // first field a failed one.
        if (fields.size() >= 3) helper.onAdLoadResult(AppOpenAd(fields[1], fields[2]), fields[0] == "1");
    });
    receive("onAppOpenAdPaidEvent", " onPaidOpenNative", [](AdsHelper& helper, Fields fields) {
        if (fields.size() >= 5) ReportRevenue(helper, fields);
    });
    receive("onAppOpenAdClicked", " onClickedOpenNative", [](AdsHelper& helper, Fields fields) {
        helper.onAdClick(fields.size() >= 2 ? AppOpenAd(fields[0], fields[1]) : AppOpenAd("", ""));
    });
    receive("onAppOpenAdShowFailed", " onShowFailedOpenNative", [this](AdsHelper& helper, Fields fields) {
        // The end is reported before the fields are counted, so a short message still lets the
        // game resume.
        Answer(reportAppOpenAd, AD_SHOW_FAIL);
        if (fields.size() >= 3) helper.onAdShowEnd(AppOpenAd(fields[0], fields[1]), false, std::string(fields[2]));
    });
    receive("onAppOpenAdDismiss", " onDismissOpenNative", [this](AdsHelper& helper, Fields fields) {
        Answer(reportAppOpenAd, AD_CLOSE);
        if (fields.size() >= 2) helper.onAdShowEnd(AppOpenAd(fields[0], fields[1]), true);
    });
}

void GameAdsHelperBridge::_showOpenAds() {
    if (!MayShowOnResume()) return;
    GameAroundAds* game = GameAroundAds::Instance.Get();
    if (!game) return;
    const int type = AdsHelper::Instance->currConfig.OpenAdShowtype;
    const bool isShown = game->FreezeWhile([&] {
        const std::string& placement = AdsBase::PLFullResume;
        // Type 0 tries the app-open ad alone, 2 falls back to the interstitial, 3 tries them the
        // other way round, and other values use the interstitial alone. The second ad is asked for
        // only if the first is refused.
        return type == 0   ? ShowAppOpenAd(placement)
               : type == 2 ? ShowAppOpenAd(placement) || ShowResumeInterstitial(true)
               : type == 3 ? ShowResumeInterstitial(false) || ShowAppOpenAd(placement)
                           : ShowResumeInterstitial(false);
    });
    if (!isShown && type == 3) GameHelper::loadAppOpenAd();
    if (!isShown) return;

    tShowAppOpenAd = AdClock::Now();
    game->showWait4ShowFull();
    // The overlay counts down by gameTime.delta, while this close waits on the ads' queue, whose
    // delay runs out at time scale 0 too. As game is the owner, the step is dropped with it.
    AdsProcessCB::Enqueue(game, [game] { game->closeWaitShowFull(); }, 5);
}

bool GameAdsHelperBridge::MayShowOnResume() {
    // The instance must exist; the showOpenAd handler has checked it.
    const AdsHelper& helper = *AdsHelper::Instance;
    const int64_t gap = helper.currConfig.OpenAdDelTimeOpen * int64_t(1000);
    const bool isTooEarly = AdClock::Now() - tShowAppOpenAd < gap;
    if (isTooEarly) LogDebug("ads open _showOpenAds not met delta time show");
    const bool isAllowShow = !isTooEarly && helper.isShowOpenAds(false) > 0;
    const bool isAdsShowing = helper.count4AdShowing() > 0;
    LogDebug(Format("ads open _showOpenAds isAdsShowing={0} isAllowShow={1}", isAdsShowing, isAllowShow));
    if (!isAllowShow) return false;
    // Reading the veto also lifts it, so it blocks one resume. It comes after the return above, so
    // that a resume refused anyway does not use it up.
    const bool isVetoed = GameHelper::Instance && !std::exchange(GameHelper::Instance->isAlowShowAppOpenAd, true);
    return !isVetoed && !isAdsShowing;
}

bool GameAdsHelperBridge::ShowAppOpenAd(const std::string& placement) {
    AdsHelper& helper = *AdsHelper::Instance;
    const auto start = [this](const AdShowRef& show) {
        if (!GameHelper::showAppOpenAd()) return false;
        reportAppOpenAd = ReportsTo(show);
        // The receivers above report no opening, so it is reported here, once the platform has
        // accepted. It goes through the queue, because the record must not be told inside its own
        // request.
        reportAppOpenAd(AD_SHOW);
        return true;
    };
    const auto onState = [self = Ref<GameAdsHelperBridge>(this)](AD_State state) {
        // Cleared at the end, so that a late message cannot report on a finished show. The Ref
        // covers a bridge destroyed in the meantime.
        if (self && IsAdEnd(state)) self->reportAppOpenAd = {};
        GameAroundAds::OnAdState(state);
    };
    if (!helper.stage.MakeRoom() || !helper.stage.Open({AdKind::OpenAd, placement}, {.start = start}, onState))
        return false;
    helper.onAdShowStart({placement, "openad", "admob", helper.OpenAdIdAndroid, ""});
    return true;
}
