// Games built on the SDK know its two fronts by these names. A name that goes breaks them, although nothing here may
// use it.
#include "sdk/analytics/fir_helper.h"
#include "sdk/startup/sdk_manager.h"

namespace {

// Checks at compile time that the class behind front still has a member of this name that can be
// reached from here. Two forms are tried because neither covers everything: &T::name accepts an
// ordinary method or field but not a reference member, which front.name accepts. The template
// lambda matters, since only in a template does an absent name make the requirement false instead
// of being an error by itself. The last front is whichever variable is in scope where the macro is
// used.
#define OFFERS(name) \
    static_assert([]<class T>(T*) { return requires { &T::name; } || requires(T& front) { front.name; }; }(front));

// Only the type of this pointer counts. It is null and is not dereferenced, so no SDKManager has
// to be built.
constexpr SDKManager* front = nullptr;
FOR_EACH_NAME(OFFERS, CBFinishShowLanAge, CBPauseGame, flagTimeScale, flagNewDay, isAllowShowFirstOpen, counSessionGame,
              activeDay, mediaSource, mediaCampain, afAdset, afAd, afAdId, currPlacement, timeWhenGetOnline, timeOnline,
              timeEnterGame, timeEnterSession, splashLoadingCtr, updateGameController, listMoreGame, isCallShowSplash)
FOR_EACH_NAME(OFFERS, onPlayGame, onEndGame, onChangePlacement, onClickAd, showWait4ShowFull, closeWaitShowFull,
              showWaitCommon, onFirstAdShow, doShowFirst, checShowFirst, updateTimeSplash, loadMoreGame, saveMoreGame,
              downMoreGame, Screenshot, getDeviceId, getTimeSplash, changeFrameRate, checkShowCMP, ShowCMPiOS, showRate,
              isShowRate, checkConnection, showPopupNotConnection, showUpdate, onCloseLangAge, initNotify)

namespace Analytics {
// Hides the outer front inside this namespace, so the same macro now asks FIRhelper. Lists moved
// across the namespace border would be checked against the wrong class.
constexpr FIRhelper* front = nullptr;
FOR_EACH_NAME(OFFERS, idxOther, statusInitFir, playerName, gcm_id, gamePromoCurr, tMemPromo4Native, gameNtPromoCurr,
              t4tLoadrm, tStartFetch, isAdSkip, CBGetconfig, isFetchConfig, listWaitLog, AdmobRevenewDivide,
              isLogAdmobRevenueAppsFlyer, isLogAdmobRevenueAppsFlyerinMe, perPostAdVa, flagLog4CheckErr,
              perPostAdsNtSplash, perPostAdsNtFull2, ValueDailyAdRevenew, TroasTier, IdxTier, GroupTier1Code,
              GroupTier2Code, AdTopThreshold)
FOR_EACH_NAME(OFFERS, logEvent, _logEvent, setUserProperty, logEvent4CheckErr, DicParamsToParams, logTime4Firebase,
              SetActivePushNotificationsForUser, OnTokenReceived, OnMessageReceived, AndroidVersion,
              requestPermissionNoti, checkUpdate, checkCoty, checkcounty, checkand, callUpdateGcm)
FOR_EACH_NAME(OFFERS, logEventAdsPaidAdmob, logEventAdsPaidFb, logEventAdsPaidMax, logEventAdsPaidIron,
              getAdformatAdmob, getAdsourceAdmob, getAdsourceMax, getAdsourceIron, checkGroupTier, parThresholdTroas,
              parThresholdTop, calculatorDaily4Troas, getParamAdrevenue, logEventAdsPaid, logEventTroasAdrevenue,
              logCustomTcpa)
FOR_EACH_NAME(OFFERS, fetchDataConfig, fetchRemote, parserConfig, parserPromo, parserUpdateGame, parserMoregame,
              parserCfGame, getGamePromo, nextGamePromo, getGameHasIcon, getListGamePromo, downLoadIconPromoGame,
              onClickPromoGame, getGame4Native, nextPromo4Native, onclickNativePromo, checkOvertimePromoClick,
              getGameObFromData)
}  // namespace Analytics

}  // namespace
