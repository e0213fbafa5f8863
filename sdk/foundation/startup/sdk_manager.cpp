#include "sdk/foundation/startup/sdk_manager.h"

#include "engine/base/files.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/description.h"
#include "engine/scene/template.h"

COMPONENT(SDKManager, Component)

void SDKManager::Awake() {
    if (Instance) return object->Destroy();
    Instance = this;
}

void SDKManager::Start() {
    if (Instance == this) After(0, [] { CBFinishShowLanAge(0); });
}

bool SDKManager::showRate() {
    constexpr const char* popup = "views/Popup/PopupRate.yaml";
    if (settings.GetInt("is_show_rate") == 1 || !Files::Find(popup)) return false;
    return Instantiate(popup, object->Root()) != nullptr;
}
