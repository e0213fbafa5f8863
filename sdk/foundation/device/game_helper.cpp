#include "sdk/foundation/device/game_helper.h"

#include "engine/base/text_case.h"
#include "engine/platform/device.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/description.h"
#include "sdk/foundation/mutil_language.h"

COMPONENT(GameHelper, Component)

int64_t GameHelper::CurrentTimeMilisReal() { return device.UnixMilliseconds(); }
void GameHelper::requestIDFA() { settings.SetInt("lv_show_request_idfa", -1); }

void GameHelper::Awake() {
    if (Instance) return;
    Instance = this;
    countryCode = device.countryCode.empty() ? "default" : LowerCase(device.countryCode, "en");
    MutilLanguage::Instance().initRes();
}
