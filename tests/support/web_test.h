// The SDK's web services in a player's folder of their own, and a server on loopback.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/base/files.h"
#include "engine/platform/device.h"
#include "engine/platform/http.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/scene.h"
#include "sdk/analytics/log_event_api.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/service_settings.h"
#include "sdk/foundation/web/api_manager.h"
#include "sdk/foundation/web/down_load_util.h"
#include "sdk/stand_ins/stand_ins.h"
#include "tests/support/loopback_server.h"
#include "tests/support/world.h"

class WebTest : public testing::Test {
  protected:
    static constexpr int64_t beginning = 1798286400000;

    // The folder is wiped and made the home, and the settings are emptied, before Launch, so the
    // services start without what an earlier test left.
    void SetUp() override {
        std::filesystem::remove_all(home);
        Files::SetHome(home);
        settings.DeleteAll();
        device.UseSteppedClock(beginning);
        Http::SetPatience(60);
        StandIns::Install();
        Launch();
    }
    // The objects go here, while the server and the fixture's other members still exist.
    void TearDown() override {
        Kill();
        Http::SetPatience(2);
        Http::SimulateReachability({});
        ResetWorld();
    }

    // Kill followed by Launch plays a restart: the scene is built anew while home and settings
    // stay as they were. sdk points into the scene, so after Kill it must not be used until Launch
    // has set it again.
    void Launch() {
        sdk = &scene.Root().AddChild("Sdk");
        sdk->Add<ImageLoader>();
        sdk->Add<DownLoadUtil>();
        sdk->Add<Myapi::ApiManager>();
        sdk->Add<GameHelper>();
    }
    /// Nothing gets a chance to save.
    static void Kill() {
        Myapi::LogEventApi::Forget();
        scene.Clear();
    }
    // Rounds to whole frames of 0.02 seconds: Wait(0.5) steps 25 times, and Wait(0.005) not at
    // all. The clock moves before the scene does.
    static void Wait(double seconds) {
        for (int frame = 0; frame < std::lround(seconds / 0.02); ++frame) {
            device.Step(0.02);
            scene.Frame(0.02);
        }
    }
    /// A picture that is known by its width.
    static std::string Png(int width) { return Bitmap(width, 2).EncodePng(); }
    std::vector<std::string> Paths() const {
        std::vector<std::string> paths;
        for (auto& request : server.Requests()) paths.push_back(request.path);
        return paths;
    }

    using Texts = std::vector<std::string>;
    const std::string home = testing::TempDir() + "web_test";
    LoopbackServer server;
    Object* sdk = nullptr;
};
