// The plain remote values, a row each, in the order in which they are applied.
#include "engine/platform/settings_store.h"
#include "sdk/analytics/ads_link.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/remote_config.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/startup/sdk_manager.h"

namespace {

using RemoteConfig::Row;
using enum RemoteConfig::Kind;
constexpr const char* same = nullptr;

// Immediate effects; each is given the settings key.

void TellAds(const char* key) { AdsLink::OnSwitchStored(key); }
template <int& field>
void CopyInt(const char* key) {
    field = settings.GetInt(key);
}
template <float& field>
void CopyFloat(const char* key) {
    field = settings.GetFloat(key);
}
void UseSingleThreshold(const char*) { FIRhelper::chooseDailyThreshold(); }
void UseGroupThresholds(const char* key) {
    FIRhelper::parThresholdTroas(settings.GetText(key));
    FIRhelper::chooseDailyThreshold();
}
void UseTopThresholds(const char* key) { FIRhelper::parThresholdTop(settings.GetText(key)); }
void UseSplashTime(const char* key) {
    if (SDKManager::Instance) SDKManager::Instance->updateTimeSplash(settings.GetInt(key));
}
void TellDevicePlugin(const char* key) { GameHelper::cfCheckAdErr(settings.GetInt(key) == 1); }

bool IsTrackingNotAskedYet() { return settings.GetInt("lv_show_request_idfa", 2) > 0; }

// Click settings and excluded areas have no effect on purpose: they are stored, and no plugin is given them.
constexpr Row sdkSwitches[] = {
    {"level_show_request_IDFA_iOS", Int, "lv_show_request_idfa", nullptr, {}, IsTrackingNotAskedYet},
    {"cf_ads_placement", Text, same, TellAds},
    {"LvShowRate", Text, "mem_lv_showrate"},
    {"cf_count_open_checkcon", Int},
    {"cf_lv_checkcon", Int},
    {"cf_adcanvas_enable", Int},
    {"cf_adcanvas_alshow", Int},
    {"cf_adcanvas_click", Int},
    {"cf_adaudio_enable", Int},
    {"cf_adaudio_deltatime", Int},
    {"cf_adaudio_cofull", Int},
    {"cf_flag_mylog", Int, "mem_flag_log"},
    {"cf_url_mylog", Text, "mem_url_log"},
    {"is_unload_when_lowmem", Int},
    {"cf_per_post_adva", Int, "mem_va_of_ad_postfir", CopyInt<FIRhelper::perPostAdVa>},
    {"time_splash_scr", Int, same, UseSplashTime},
    {"cf_show_first_open", Int},
    {"cf_count_show_aodiomob", Int, same, TellAds},
    {"cf_time_close_ntfull", Int},
    {"cf_time_close_ntfull2", Int},
    {"cf_show_langage", Int},
    {"cf_use_native_cl", Int, same, TellAds},
    {"cf_bnnt_refresh", Int},
    {"cf_ntcl_closeclick", Int, "cf_ntcl_clos_w_click"},
    {"cf_ss_show2_first", Int},
    {"cf_ntfull_fb_excluse", Text},
    {"cf_ntcl_fb_excluse", Text},
    {"cf_bnnt_showmedia", Int, same, TellAds},
    {"cf_check_ad_err", Int, same, TellDevicePlugin},
    {"flag_log_4check_err", Int, same, CopyInt<FIRhelper::flagLog4CheckErr>},
    {"cf_threshold_troas", Int, same, UseSingleThreshold},
    {"cf_threshold_troasgr", Text, same, UseGroupThresholds},
    {"cf_threshold_top", Text, same, UseTopThresholds},
    {"cf_splash_vn", Int, "cf_show_splash_vn"},
    {"cf_post_ad_ntsplash", Percent, same, CopyFloat<FIRhelper::perPostAdsNtSplash>, {0, 100}},
    {"cf_post_ad_ntfull2", Percent, same, CopyFloat<FIRhelper::perPostAdsNtFull2>, {0, 1}},
    {"cf_ntcl_flic", Text, "mem_cf_ntcl_flic"},
    {"cf_admob_targeting", Text, same, TellAds},
    {"cf_fb_per_post_ads", Int, "fb_mem_per_post", TellAds},
    {"cf_logic_skip", Int, same, TellAds},
};

constexpr Row gameSettings[] = {
    {"cf_enable_reload_button", Flag},
    {"cf_001", Text},
    {"cf_level_show_rate", Text},
    {"cf_show_ads_end_game", Int},
    {"cf_show_rect", Int},
    {"cf_count_show_rect", Int},
    {"cf_enable_log_data_bucket", Int},
    {"cf_key_data_bucket", Text, "log_api_key"},
    {"cf_show_rate_pass_level", Int},
    {"cf_count_level_show_rate", Int},
    {"cf_send_rate", Int},
    {"ab_test", Text},
    {"cf_star_level", Text},
    {"cf_interact", Int},
    {"cf_show_btn_next", Int},
    {"cf_menu_screen_ios", Int},
    {"cf_level_new", Text},
    {"cf_level_hot", Text},
    {"cf_time_delay_play_game", Int, "cf_timeDelayPlayGame"},
    {"cf_difficulty_level", Text},
    {"cf_timeStuckToShowHintRecommendation", Int},
    {"cf_show_level_event", Int},
    {"cf_menu_screen_android", Int},
    {"cf_promotional", Int},
    {"cf_viet_nam_time", Int},
    {"cf_time_show_promotional", IntAsFloat},
    {"cf_show_event_lucky", IntAsFloat},
    {"cf_action_event_lucky", IntAsFloat},
    {"cf_event_action1", Text},
    {"cf_event_action2", Text},
    {"cf_level_scenario_id", Int},
    {"cf_show_level_special", IntAsFloat},
    {"cf_enable_unlock_all_level", Int},
    {"cf_number_of_ads_to_unlock_all_level", Int},
    {"cf_star_level_special", Text},
    {"cf_level", Text},
};

}  // namespace

void FIRhelper::parserCfGame() { RemoteConfig::Mirror(sdkSwitches); }
void FIRParserOtherConfig::parserInGameConfig() { RemoteConfig::Mirror(gameSettings); }
