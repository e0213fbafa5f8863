/*
 * Reads Android's API level through the Java bridge, and makes up a player name when the settings
 * hold none.
 */
#include "sdk/foundation/device/plugin_util.h"

#include "engine/base/numbers.h"
#include "engine/base/random.h"
#include "engine/platform/settings_store.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/device/java_bridge.h"

namespace SdkUtil {

int getAndroidBuildVersion() {
    try {
        return Java::GetStatic<int>("android.os.Build$VERSION", "SDK_INT");
    } catch (const JavaError&) {
        return 0;
    }
}

std::string genPlayerName() {
    std::string name = settings.GetText("mem_name_player");
    if (!name.empty()) return name;
    auto letter = [] { return char(RandomInt('a', 'z')); };
    // The number is the clock's seconds modulo 10000, so it starts over after less than three
    // hours and names can repeat.
    return std::string("Player_") + letter() + letter() + NumberText(GameHelper::CurrentTimeMilisReal() / 1000 % 10000);
}

}  // namespace SdkUtil
