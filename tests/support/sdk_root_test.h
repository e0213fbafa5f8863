// The shipped SDK root with its stand-ins, and no game.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/base/files.h"
#include "engine/platform/device.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "engine/screen/input.h"
#include "engine/widgets/button.h"
#include "sdk/foundation/device/java_bridge.h"
#include "sdk/foundation/mutil_language.h"
#include "sdk/foundation/service_settings.h"
#include "sdk/stand_ins/ad_plugin.h"
#include "sdk/stand_ins/stand_ins.h"
#include "sdk/startup/sdk_manager.h"
#include "tests/support/recorded_events.h"
#include "tests/support/world.h"

class SdkRootTest : public testing::Test, public Trackable {
  protected:
    static constexpr int64_t noon = 1798286400000;

    void SetUp() override {
        Files::SetDataFolders({"data", "build/made", "tests/data"});
        Files::SetHome(testing::TempDir());
        MutilLanguage::Instance().initRes();
        device = {};
        device.UseSteppedClock(noon);
        Java::OnCall.Add(this, [this](const JavaCall& call) { pluginCalls.push_back(call.Text()); });
    }
    void TearDown() override {
        SDKManager::showsSplash = false;
        ResetWorld();
    }

    /// Also restarts: only the settings are kept. The first frame has not run yet, and no ad will load.
    void Launch(bool showsSplash = false) {
        scene.Clear();
        pluginCalls.clear();
        StandIns::Install();
        StandIns::AdPlugin().fill = AdPluginControls::Fill::None;
        SDKManager::showsSplash = showsSplash;
        Instantiate("sdk.yaml", scene.Root());
        sdk = SDKManager::Instance;
        sdk->gameScene = "sdk/empty-game.yaml";
    }
    static void Wait(double seconds) {
        for (int frames = int(seconds * 60 + 0.5); frames > 0; --frames) {
            device.Step(1 / 60.0);
            scene.Frame(1 / 60.0);
        }
    }
    /// The first active object of this name, or nullptr.
    static Object* Shown(std::string_view name) {
        const Object* found = nullptr;
        scene.Root().Visit(false, [&](const Object& object) {
            if (!found && object.name == name) found = &object;
        });
        return const_cast<Object*>(found);
    }
    static void Click(std::string_view button) { Ref<Object>(Shown(button))->Get<Button>()->Click(); }
    /// How many calls to the device began with this text.
    int Called(std::string_view start) const {
        return int(std::ranges::count_if(pluginCalls, [&](auto& call) { return call.starts_with(start); }));
    }

    Ref<SDKManager> sdk;
    std::vector<std::string> pluginCalls;
    RecordedEvents events{"engine_analytics"};
};
