// Switches and counters that outlast a run, each under one key. What begins with cf_ holds the last values that remote
// configuration delivered. Until the first delivery data/settings.yaml decides, which has the game's own level order
// and star times, and the defaults here stand only for keys that it leaves out.
#pragma once

#include "engine/platform/settings_store.h"

namespace PlayerPrefsUtil {

// Binds each stored value to a key, a type and a default, as global objects that any code can read
// or assign. They are inline, so all files that include this header share one object for each. The
// stored value hangs on the key text and not on the variable's name: renaming a variable is
// harmless, while changing a key leaves the old value behind. The list below gives levels 1 to 91
// without a gap. Its pieces join into one text, so each line but the last must end in a comma, or
// "16:35" and "17:48" would run together.
inline constexpr std::string_view starTimes =
    "1:60, 2:50, 3:50, 4:82, 5:35, 6:38, 7:34, 8:39, 9:53, 10:51, 11:47, 12:47, 13:63, 14:68, 15:66, 16:35, "
    "17:48, 18:46, 19:51, 20:44, 21:49, 22:52, 23:63, 24:54, 25:61, 26:46, 27:46, 28:71, 29:69, 30:47, "
    "31:61, 32:58, 33:81, 34:61, 35:60, 36:48, 37:59, 38:42, 39:63, 40:62, 41:44, 42:54, 43:58, 44:40, "
    "45:52, 46:64, 47:44, 48:60, 49:48, 50:60, 51:60, 52:60, 53:60, 54:60, 55:60, 56:60, 57:60, 58:60, "
    "59:60, 60:60, 61:60, 62:60, 63:60, 64:60, 65:60, 66:60, 67:60, 68:60, 69:70, 70:60, 71:60, 72:60, "
    "73:60, 74:95, 75:60, 76:60, 77:60, 78:60, 79:60, 80:90, 81:65, 82:60, 83:60, 84:60, 85:60, 86:60, "
    "87:70, 88:60, 89:85, 90:60, 91:60";

// Levels: comma lists of ids, and pairs "level:seconds" or "level,difficulty;".
inline Setting<std::string> cf_level{
    "cf_level",
    "84,62,50,49,52,54,53,55,56,57,59,58,60,46,48,51,61,63,64,65,66,67,68,70,69,71,72,73,74,75,76,77,79,80,"
    "81,78,85,86,87,88,89,91"};
inline Setting<std::string> cf_level_ver3{"cf_level_ver3", ""};
// This and the next setting use the same key, so one delivered list serves both. Their defaults
// come from the same constant and have to stay equal, or the two would disagree until a value is
// stored.
inline Setting<std::string> cf_star_level{"cf_star_level", starTimes};
inline Setting<std::string> cf_star_level_Fantasy{"cf_star_level", starTimes};
// Here the comma stands inside a pair and the semicolon between pairs, unlike the star times with
// their colon and comma. "3,3" gives level 3 the difficulty 3; the other levels listed have 0, and
// a level such as 5 isn't listed at all.
inline Setting<std::string> cf_difficulty_level{
    "cf_difficulty_level",
    "2,0;3,3;4,0;6,0;7,0;8,0;9,0;11,0;13,0;19,0;20,0;21,0;23,0;27,0;32,0;35,0;36,0;37,0;38,0;62,0"};
inline Setting<std::string> cf_level_new{"cf_level_new", "50,51,52,53,54,55,56,57,58,59,60"};
// The ids aren't sorted: 58 comes before 22. Code that reads such a list can't rely on rising
// numbers.
inline Setting<std::string> cf_level_hot{"cf_level_hot", "20,30,41,58,22,23"};
// This list and cf_star_level_special have blanks after their commas, which cf_level and
// cf_level_new don't, so whatever splits them has to cope with both forms.
inline Setting<std::string> cf_level_special{"cf_level_special", "32, 33, 37, 38, 39, 40, 41, 43, 44, 45"};
// Plain numbers without a level before them, unlike cf_star_level. There are ten, as many as the
// ids in cf_level_special, and they rise by 21 from 18 to 207.
inline Setting<std::string> cf_star_level_special{"cf_star_level_special",
                                                  "18, 39, 60, 81, 102, 123, 144, 165, 186, 207"};
inline Setting<float> cf_show_level_special{"cf_show_level_special", 0};
inline Setting<int> cf_level_scenario_id{"cf_level_scenario_id", 1};

// Play.
inline Setting<int> cf_timeDelayPlayGame{"cf_timeDelayPlayGame", 0};
inline Setting<int> cf_timeStuckToShowHintRecommendation{"cf_timeStuckToShowHintRecommendation", 20};
inline Setting<int> cf_interact{"cf_interact", 0};
inline Setting<int> cf_viet_nam_time{"cf_viet_nam_time", 0};
// Android and iOS have a key each, so a delivery can set them apart.
inline Setting<int> cf_menu_screen_android{"cf_menu_screen_android", 0};
inline Setting<int> cf_menu_screen_ios{"cf_menu_screen_ios", 0};

// End of a level: layout of the win and lose popups, rating.
inline Setting<int> cf_show_ads_end_game{"cf_show_ads_end_game", 0};
inline Setting<int> cf_show_rect{"cf_show_rect", 0};
inline Setting<int> cf_count_show_rect{"cf_count_show_rect", 0};
inline Setting<int> cf_show_btn_next{"cf_show_btn_next", 0};
inline Setting<int> cf_send_rate{"cf_send_rate", 0};
inline Setting<int> cf_show_rate_pass_level{"cf_show_rate_pass_level", 0};
// A text and not a number, because it holds several levels: 3, 7 and 12.
inline Setting<std::string> cf_level_show_rate{"cf_level_show_rate", "3,7,12"};
inline Setting<int> cf_count_level_show_rate{"cf_count_level_show_rate", 10};

// Events and offers. A prize table has four groups: chances, chances in fever time, hint stages, stages in fever time.
inline Setting<int> cf_show_level_event{"cf_show_level_event", 0};
inline Setting<int> cf_promotional{"cf_promotional", 0};
inline Setting<float> cf_time_show_promotional{"cf_time_show_promotional", 2};
inline Setting<float> cf_show_event_lucky{"cf_show_event_lucky", 0};
inline Setting<float> cf_action_event_lucky{"cf_action_event_lucky", 1};
// Bars part the groups and commas the entries. Both groups of chances have seven entries that add
// up to 100, such as 5 + 7.5 + 7.5 + 15 + 15 + 25 + 25, so raising one means lowering another.
// Both groups of stages have four entries, here from the highest to the lowest: 10, 5, 3, 1.
inline Setting<std::string> cf_event_action1{"cf_event_action1",
                                             "5,7.5,7.5,15,15,25,25|10,15,15,20,20,10,10|10,5,3,1|15,7,5,3"};
// Built like cf_event_action1, with chances that add up to 100 as well, but its stages rise: 1, 3,
// 5, 10. The two tables can't be swapped without regard to that order.
inline Setting<std::string> cf_event_action2{"cf_event_action2",
                                             "50,15,15,7.5,7.5,2.5,2.5|20,20,20,15,15,5,5|1,3,5,10|3,5,7,15"};
inline Setting<int> cf_enable_unlock_all_level{"cf_enable_unlock_all_level", 1};
inline Setting<int> cf_number_of_ads_to_unlock_all_level{"cf_number_of_ads_to_unlock_all_level", 3};

// The player's own counters.
inline Setting<int> count_show_end_game{"count_show_end_game", 0};
inline Setting<int> count_level_win{"count_level_win", 0};
// Starts at 1, while the two counters above start at 0.
inline Setting<int> levelEvent{"levelEvent", 1};
// Worded as a negative, so its default has to be true: a new player has nothing stored and must
// count as one who never opened the popup.
inline Setting<bool> haveNeverOpenedHintPopup{"haveNeverOpenedHintPopup", true};
// Belongs to the player, unlike cf_enable_unlock_all_level, which is a delivered value. Changing
// one leaves the other as it is.
inline Setting<bool> unlock_all_level{"unlock_all_level", false};

// Nothing here uses these; what shares the settings from outside this repository may.
inline Setting<int> AudioMusicSetting{"Audio_Music_Setting", 0};
inline Setting<int> AudioSoundSetting{"Audio_Sound_Setting", 0};
inline Setting<bool> AudioSetting{"audio_setting", true};
inline Setting<int> countTurningLevel{"count_turning_level", 0};
inline Setting<int> currentModeGame{"current_game_mode", 0};
inline Setting<int> countTheme{"count_theme", 0};
inline Setting<int> firstTime{"first_time", 0};
inline Setting<int> countShowTutorial{"count_show_tutorial", 0};
inline Setting<int> countLose{"count_lose", 0};
inline Setting<int> countPlayNormal{"countPlayNormal", 0};
inline Setting<int> MusicSetting{"key_config_music", 1};
inline Setting<int> VibrationSetting{"key_config_vibrate", 1};
inline Setting<int> GraphicSetting{"GraphicSetting", 0};
inline Setting<int> countShowSupply{"count_show_supply", 0};
inline Setting<int> Count4Hard3{"Count4Hard3", 0};
inline Setting<int> Count4Hard4{"Count4Hard4", 0};
inline Setting<int> IsSecondPlay{"is_second_play", 0};
inline Setting<int> IsMoveFollowATouch{"IsMoveFollowATouch", 0};
inline Setting<float> maxMoveWhen1{"maxMoveWhen1", 0.8f};
inline Setting<int> firstTimeShowAgeChange{"firstTimeShowAgeChange", 0};
inline Setting<int> firstTimeShowchooseLanguage{"firstTimeShowchooseLanguage", 0};
inline Setting<int> isTutVehicle{"isTutVehicle", 0};
inline Setting<int> isSpecialTerrain{"isSpecialTerrain", 0};
inline Setting<int> CLBannerReloadTime{"banner_collapse_time", 60};
inline Setting<std::string> CF_CollapseBanner{"cf_cl_banner", "3,45"};
inline Setting<int> PlayJumpMode{"play_jump_mode_value", 0};
inline Setting<int> LandmarkPoint{"land_mark_point_value", 0};
inline Setting<int> AccumulatePoint{"accumulate_point_value", 0};
inline Setting<int> IndexValuePlayJumpMode{"index_play_jump_mode_value", 0};
inline Setting<int> IndexValueLandmarkPoint{"index_land_mark_point_value", 0};
inline Setting<int> IndexValueAccumulatePoint{"index_accumulate_point_value", 0};
inline Setting<int> CountWarning{"count_warning", 0};

}  // namespace PlayerPrefsUtil
