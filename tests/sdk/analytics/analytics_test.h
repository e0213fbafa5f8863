// The analytics services on the stepped clock, with the stand-ins behind them.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/base/files.h"
#include "engine/base/json_writer.h"
#include "engine/platform/device.h"
#include "engine/platform/http.h"
#include "engine/scene/scene.h"
#include "sdk/analytics/apps_flyer_helper_script.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/game_state.h"
#include "sdk/analytics/log_event_manager.h"
#include "sdk/analytics/sdk_log_event_manager.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/main_thread_dispatcher.h"
#include "sdk/foundation/service_settings.h"
#include "sdk/stand_ins/stand_ins.h"
#include "tests/support/recorded_events.h"

// Being Trackable lets a test register listeners with the fixture itself as their owner.
class AnalyticsTest : public testing::Test, public Trackable {
  protected:
    using Names = std::vector<std::string>;
    /// Saturday, 26 December 2026, noon UTC.
    static constexpr int64_t startTime = 1798286400000, minute = 60000, day = 1440 * minute;

    void SetUp() override {
        settings.DeleteAll();
        // The reset has to come before the country and language are set, or it would undo them.
        Services::Reset();
        settings.SetText("mem_countryCode", "us");
        Services::language = "en";
        device.UseSteppedClock(startTime);
        StandIns::Install();
        Files::SetHome(TempFile("home"));
    }
    void TearDown() override {
        scene.Clear();
        Services::Reset();
        StandIns::Install();
        settings.DeleteAll();
        Http::SimulateReachability({});
        // The reader is global and a test may have replaced it with one that refers to its own
        // data, so a plain one is put back.
        ReadGameState = [] { return GameState(); };
        std::filesystem::remove_all(Files::Home());
    }

    /// Starts the services, as a new run does; the settings stay.
    virtual void Launch() {
        // Removes the components of the previous run, so pointers into it, sdk included, are stale
        // until they are fetched again. Because settings are kept, a second Launch acts as the
        // next start on the same device.
        scene.Clear();
        StandIns::Install();
        sdk = &scene.Root().AddChild("Sdk");
        sdk->Add<MainThreadDispatcher>();
        sdk->Add<FIRhelper>();
        sdk->Add<GameHelper>();
        sdk->Add<AppsFlyerHelperScript>();
        sdk->Add<LogInGame::LogEventManager>();
        sdk->Add<voruri::sdk::LogEventManager>();
    }

    static void Wait(double seconds) {
        // Adding 0.5 rounds to the nearest frame of 0.05 seconds: Wait(0.9) gives 18 frames, and
        // anything below 0.025 gives none.
        for (int frames = int(seconds * 20 + 0.5); frames > 0; --frames) {
            device.Step(0.05);
            scene.Frame(0.05);
        }
    }
    // Shifts the wall clock relative to its present time without running a frame, so
    // MoveClock(day) brings the next day at once.
    static void MoveClock(int64_t milliseconds) { device.SetWallClock(device.UnixMilliseconds() + milliseconds); }

    static std::string TempFile(const std::string& name) { return std::filesystem::temp_directory_path() / name; }
    static std::string FileWith(const std::string& name, const std::string& content) {
        Files::Write(Files::Home() + "/" + name, content);
        return Files::Home() + "/" + name;
    }
    /// Launches with these remote values, and waits until they are applied.
    void Fetch(const TextParams& values) {
        JsonWriter json;
        for (auto& [key, value] : values) json.Add(key, value);
        // The path must be set before Launch, so that the new run finds the values when it
        // fetches.
        Services::remote_config = FileWith("remote.json", json.Text());
        Launch();
        Wait(0.6);
    }

    Object* sdk = nullptr;
    RecordedEvents analytics{"analytics"}, engineAnalytics{"engine_analytics"}, attribution{"attribution"};
};
