// The plain remote values, a row each, in the order in which they are applied.
#include "engine/platform/settings_store.h"
#include "sdk/analytics/ad_revenue.h"
#include "sdk/analytics/ads_link.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/remote_config.h"
#include "sdk/foundation/device/game_helper.h"

namespace {

using RemoteConfig::Limit;
using RemoteConfig::Row;
using enum RemoteConfig::Kind;

// A null stored key makes StoredKey fall back to the remote one. Rows need it only where an effect
// follows.
constexpr const char* same = nullptr;
// Numbers outside are brought to the ends: 1500 is stored as 999 and -5 as -1.
constexpr Limit choice{-1, 999};  // a number without a meaning chooses nothing, so none is bent into one that has
// A single negative number becomes 0, but in a row of kind Numbers a negative entry refuses the
// whole list.
constexpr Limit count{};          // a huge one stands for "never"
// From nothing up to one full day.
constexpr Limit seconds{0, 86400};

// Immediate effects; each is given the settings key.

void TellAds(const char* key) { AdsLink::OnSwitchStored(key); }
// The field is a template argument, so each instance is a plain function that fits Row::effect.
// That takes a variable with static storage, such as a static member.
template <int& field>
void CopyInt(const char* key) {
    // Read back from the settings, so the field gets the number after its limit: with {0, 100}, a
    // remote 150 arrives as 100.
    field = settings.GetInt(key);
}
template <float& field>
void CopyFloat(const char* key) {
    // For a Percent row this is the stored fraction, so a remote 50 arrives as 0.5.
    field = settings.GetFloat(key);
}
void UseSingleThreshold(const char*) { AdRevenue::chooseDailyThreshold(); }
// The groups have to be parsed before the choice is made again. This row stands below the single
// threshold, so when both values come the choice runs twice, the second time with the new groups.
void UseGroupThresholds(const char* key) {
    AdRevenue::parThresholdTroas(settings.GetText(key));
    AdRevenue::chooseDailyThreshold();
}
void UseTopThresholds(const char* key) { AdRevenue::parThresholdTop(settings.GetText(key)); }
// Only 1 turns the check on; every other number the row allows, -1 included, counts as off.
void TellDevicePlugin(const char* key) { GameHelper::cfCheckAdErr(settings.GetInt(key) == 1); }

// With nothing stored the default of 2 lets the remote value in. Once the stored number is 0 or
// below, Mirror skips the row, so later remote values no longer change it.
bool IsTrackingNotAskedYet() { return settings.GetInt("lv_show_request_idfa", 2) > 0; }

// Click settings and excluded areas have no effect on purpose: they are stored, and no plugin is given them.
constexpr Row sdkSwitches[] = {
    {"level_show_request_IDFA_iOS", Int, {-1}, "lv_show_request_idfa", nullptr, IsTrackingNotAskedYet},
    {"cf_ads_placement", Object, {}, same, TellAds},
    {"LvShowRate", Numbers, count, "mem_lv_showrate"},
    {"cf_count_open_checkcon", Int, count},
    {"cf_lv_checkcon", Int, count},
    {"cf_adcanvas_enable", Int, choice},
    {"cf_adcanvas_alshow", Int, choice},
    {"cf_adcanvas_click", Int, {0, 255}},
    {"cf_adaudio_enable", Int, choice},
    {"cf_adaudio_deltatime", Int, seconds},
    {"cf_adaudio_cofull", Int, count},
    {"cf_flag_mylog", Int, choice, "mem_flag_log"},
    {"cf_url_mylog", Address, {}, "mem_url_log"},
    {"is_unload_when_lowmem", Int, choice},
    {"cf_per_post_adva", Int, {0, 100}, "mem_va_of_ad_postfir", CopyInt<AdRevenue::perPostAdVa>},
    {"time_splash_scr", Int, {2, 60}},  // seconds
    {"cf_show_first_open", Int, count},
    {"cf_count_show_aodiomob", Int, count},
    {"cf_time_close_ntfull", Int, {0, 60}},  // seconds until an ad can be closed
    {"cf_time_close_ntfull2", Int, {0, 60}},
    {"cf_show_langage", Int, choice},
    {"cf_use_native_cl", Int, choice},
    {"cf_bnnt_refresh", Int, seconds},
    {"cf_ntcl_closeclick", Int, choice, "cf_ntcl_clos_w_click"},
    {"cf_ss_show2_first", Int, count},
    {"cf_ntfull_fb_excluse", Text},
    {"cf_ntcl_fb_excluse", Text},
    {"cf_bnnt_showmedia", Int, choice, same, TellAds},
    {"cf_check_ad_err", Int, choice, same, TellDevicePlugin},
    {"flag_log_4check_err", Int, choice, same, CopyInt<FIRhelper::flagLog4CheckErr>},
    {"cf_threshold_troas", Int, {0, 1000000}, same, UseSingleThreshold},
    {"cf_threshold_troasgr", Numbers, {1, 1000000, 3}, same, UseGroupThresholds},
    {"cf_threshold_top", Numbers, {1, 1000000, 5}, same, UseTopThresholds},
    {"cf_splash_vn", Int, {-1, 86400}, "cf_show_splash_vn"},
    {"cf_post_ad_ntsplash", Percent, {0, 100}, same, CopyFloat<AdRevenue::perPostAdsNtSplash>},
    {"cf_post_ad_ntfull2", Percent, {0, 1}, same, CopyFloat<AdRevenue::perPostAdsNtFull2>},
    {"cf_ntcl_flic", Text, {}, "mem_cf_ntcl_flic"},
    {"cf_admob_targeting", Numbers, {0, 100, 3}, same, TellAds},
    {"cf_fb_per_post_ads", Int, {0, 200}, "fb_mem_per_post"},
    {"cf_logic_skip", Int, choice},
};

// These rows have no effects or conditions: they are stored, and readers pick them up from the
// settings. A limit with one number sets only the lowest, so {1} turns 0 into 1 and leaves the top
// at the largest int. Single numbers are cut, so a delay of 90 is stored as 60, but one pair or
// entry out of range refuses its whole text, and the stored one stays.
constexpr Row gameSettings[] = {
    {"cf_enable_reload_button", Flag},
    {"cf_001", LevelRules},
    {"cf_level_show_rate", Numbers},
    {"cf_show_ads_end_game", Int, choice},
    {"cf_show_rect", Int, choice},
    {"cf_count_show_rect", Int, count},
    {"cf_enable_log_data_bucket", Int, choice},
    {"cf_key_data_bucket", Text, {}, "log_api_key"},
    {"cf_show_rate_pass_level", Int, choice},
    {"cf_count_level_show_rate", Int, {1}},
    {"cf_send_rate", Int, choice},
    {"ab_test", Text},
    {"cf_star_level", Times, {1, 3600}},
    {"cf_interact", Int, choice},
    {"cf_show_btn_next", Int, choice},
    {"cf_menu_screen_ios", Int, choice},
    {"cf_level_new", Numbers},
    {"cf_level_hot", Numbers},
    {"cf_time_delay_play_game", Int, {0, 60}, "cf_timeDelayPlayGame"},  // seconds before a level can be touched
    {"cf_difficulty_level", Levels, {0, 100}},
    {"cf_timeStuckToShowHintRecommendation", Int, seconds},
    {"cf_show_level_event", Int, choice},
    {"cf_menu_screen_android", Int, choice},
    {"cf_promotional", Int, choice},
    {"cf_viet_nam_time", Int, choice},
    {"cf_time_show_promotional", IntAsFloat, seconds},
    {"cf_show_event_lucky", IntAsFloat, choice},
    {"cf_action_event_lucky", IntAsFloat, choice},
    {"cf_event_action1", Prizes, {0, 100}},  // per cent, and hints
    {"cf_event_action2", Prizes, {0, 100}},
    {"cf_level_scenario_id", Int, count},
    {"cf_show_level_special", IntAsFloat, choice},
    {"cf_enable_unlock_all_level", Int, {0, 1}},  // any but 0 makes the offer, and 1 alone keeps it
    {"cf_number_of_ads_to_unlock_all_level", Int, {1}},
    {"cf_star_level_special", Numbers},
    {"cf_level", Numbers},
};

}  // namespace

// Rows are applied from top to bottom, each effect before the next row is read, so moving a row
// can change what an effect finds in the settings.
void RemoteConfig::parserCfGame() { Mirror(sdkSwitches); }
void FIRParserOtherConfig::parserInGameConfig() { RemoteConfig::Mirror(gameSettings); }

// Works on stored values alone: no remote value is read, and neither conditions nor effects run,
// so fields filled by CopyInt or CopyFloat are not refreshed here. A row added to either table is
// covered without further work, but a changed stored key leaves the value under the old one
// unmended.
void RemoteConfig::MendStored() {
    Mend(sdkSwitches);
    Mend(gameSettings);
}
