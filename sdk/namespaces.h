// The SDK's names in their namespaces, for code that has some of its own that are alike:
//
//     #include "sdk/namespaces.h"
//     voruri::sdk::SDKManager::Instance->...
#pragma once

#include "sdk/ads/ads_helper.h"
#include "sdk/ads/game_ads_helper_bridge.h"
#include "sdk/ads/networks/ad_bridges.h"
#include "sdk/ads/networks/admob/ads_admob_my.h"
#include "sdk/analytics/apps_flyer_helper_script.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/sdk_log_event_manager.h"
#include "sdk/foundation/device/game_helper_android.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/json_decoder.h"
#include "sdk/foundation/player_prefs_base.h"
#include "sdk/foundation/player_prefs_util.h"
#include "sdk/foundation/sdk_util.h"
#include "sdk/startup/sdk_manager.h"

namespace voruri::sdk {
namespace AnalyticCommonParam = ::AnalyticCommonParam;
namespace FIRParserOtherConfig = ::FIRParserOtherConfig;
namespace GameRes = ::GameRes;
namespace PlayerPrefsUtil = ::PlayerPrefsUtil;
namespace SdkUtil = ::SdkUtil;
using ::AdsAdmobMy, ::AdsAdmobMyBridge, ::AdsAdmobMyLowBridge, ::AdsFbMyBridge, ::AdsMaxMyBridge, ::AdsMyTargetBridge,
    ::AdsMyYandexBridge;
using ::AdsBase, ::AdsHelper, ::GameAdsHelperBridge;
using ::AFMediationNetwork, ::AppsFlyerHelperScript, ::FIRhelper, ::QueueLogFir;
using ::GameHelper, ::PlayerPrefsBase, ::SDKManager;
}  // namespace voruri::sdk

namespace voruri::plugin::Android {
namespace GameHelperAndroid = ::GameHelperAndroid;
}

namespace MyJson {
using ::JsonDecoder, ::JsonValue;
}
