// Lists in the settings and patterns in the text tables may come from outside: what does not parse is left out.
#include <cstddef>
#include <cstdint>

#include "core/player/ab_test_configure.h"
#include "core/player/data_ctrl.h"
#include "core/player/user_data.h"
#include "engine/base/format.h"
#include "engine/base/numbers.h"
#include "engine/base/text_case.h"
#include "sdk/analytics/apps_flyer_helper_script.h"
#include "sdk/foundation/device/country_code_util.h"
#include "sdk/foundation/player_prefs_util.h"

static void ReadAsSettings(const std::string& text) {
    // Pointers are listed so that the assignment reaches the static members themselves.
    for (auto setting : {&PlayerPrefsUtil::cf_difficulty_level, &PlayerPrefsUtil::cf_level_new,
                         &PlayerPrefsUtil::cf_star_level_special, &ABTestConfigure::CF_001})
        *setting = text;
    DifficultyLevel difficulty;
    difficulty.Initialize();
    difficulty.idDifficultyLevel(3);
    ABTestConfigure::Config_001();

    // Ids and stars are read as pairs, whichever of the two is broken.
    settings.SetText("user_unlocked_levels", text);
    // Taking the second half makes the two lists differ in length and in where they break: of 12
    // letters, the stars get the last 6.
    settings.SetText("user_stars_of_levels", text.substr(text.size() / 2));
    // What is in memory has to go first, or the texts just stored would not be read.
    UserData::Forget();
    for (int id : UserData::UnlockedLevels())
        if (UserData::GetLevelStarCount(id, GameModeState::Normal) > 3) __builtin_trap();
    UserData::LoadUserStars();
    // A level finished on top of broken lists has to be stored properly, so it is looked up after
    // memory is emptied once more.
    UserData::UpdateLevelProgress(7, 3, GameModeState::Normal);
    UserData::Forget();
    if (!UserData::IsCompletedLevel(7, GameModeState::Normal)) __builtin_trap();
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::string text(reinterpret_cast<const char*>(data), size);
    // Each number must survive being written and read exactly. A NaN would fail too, as it is
    // unequal to itself.
    for (float number : ParseNumbers<float>(text))
        if (ParseNumber<float>(NumberText(number)) != number) __builtin_trap();
    ReadAsSettings(text);
    // The results of these calls are ignored; it is enough that they return.
    AppsFlyerHelperScript::isMatchRules(12, text);
    CountryCodeUtil::getLanguageCodeFromCountryCode(text);
    Format(text, 12, -0.5, "three");
    // Turkish has its own rules for i with and without a dot, so it takes another path than
    // English.
    for (auto language : {"en", "tr"}) CapitalizeFirst(LowerCase(text, language), language);
    return 0;
}
