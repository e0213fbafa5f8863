// The game's own data on a stage of its own, with ads that come when the test wants them, and views that are tapped as
// a player would.
#pragma once

#include <gtest/gtest.h>

#include "core/davir_game_ctrl.h"
#include "core/services.h"
#include "core/user_data.h"
#include "engine/device.h"
#include "engine/files.h"
#include "engine/input.h"
#include "engine/label.h"
#include "engine/scene.h"
#include "engine/template.h"
#include "sdk/foundation/mutil_language.h"

/// An ad that comes when the test wants it.
struct LateAds : Ads {
    int answer = 0, asked = 0;
    AdCallBack heard;

    // Only keeps the callback, so the game goes on as if the ad were still showing. A second
    // request replaces the callback of the first.
    int showGift(const std::string&, int, AdCallBack callback) override {
        ++asked;
        heard = std::move(callback);
        return answer;
    }
    void Pay() const {
        // The reward is told before the closing, both through the callback of the latest request;
        // an ad must have been asked for.
        heard(AD_REWARD_OK);
        heard(AD_CLOSE);
    }
};

struct EventList : Analytics {
    std::vector<std::string> events;
    void logEvent(const std::string& name) override { events.push_back(name); }
    // Hints are kept by the place of their use alone, so `Count` finds them by `where`.
    void LogUseHints(const std::string&, const std::string& where, bool, int, int) override { events.push_back(where); }
    int Count(const std::string& name) const { return int(std::ranges::count(events, name)); }
};

class ViewsTest : public testing::Test {
  protected:
    void SetUp() override {
        Files::SetDataFolders({"data"});
        // From here on time moves only when `device.Step` is called, so pauses and dates don't
        // depend on how fast a test runs.
        device.UseSteppedClock(1798286400000);
        device.screenSize = {1080, 1920};
        device.safeArea = {{}, device.screenSize};
        settings.DeleteAll();
        // Must follow `DeleteAll`: what UserData holds in memory would otherwise outlive the
        // stored settings and leak from one test into the next.
        UserData::Forget();
        Serve(&lateAds);
        Serve(&log);
        MutilLanguage::Instance().setLang("en");
        Instantiate("scenes/game.yaml", scene.Root());
        // Six frames pass before the instances of the scene are fetched.
        Wait(0.1);
        game = DavirGameCtrl::Instance.Get();
        game->difficultyLevel->Initialize();
        ui = UICtrl::Instance.Get();
    }
    void TearDown() override {
        // The scene goes first, while the services and data folders that its objects may use are
        // still in place.
        scene.Clear();
        input.Clear();
        gameTime.scale = 1;
        // The ads and the log are members of the fixture and die with it, so the globals must let
        // go of them. The casts tell which service is meant.
        Serve(static_cast<Ads*>(nullptr));
        Serve(static_cast<Analytics*>(nullptr));
        MutilLanguage::Instance().setLang("en");
        Files::SetDataFolders({});
    }

    static void Wait(double seconds) {
        // Rounded to whole frames: 0.1 gives 6, 0.04 gives 2, and less than half a frame gives
        // none. The clock moves before each frame, so the frame sees the new time.
        for (int i = 0; i < int(seconds * 60 + 0.5); ++i) {
            device.Step(1 / 60.0);
            scene.Frame(1 / 60.0);
        }
    }

    PopupUI& Open(PopupState state) {
        auto popup = ui->ShowPopup(state);
        EXPECT_TRUE(popup);
        Wait(0.5);
        return *popup;
    }
    static Object& Part(const PopupUI& popup, const char* name) { return *popup.object->FindBelow(name); }
    static std::string Text(const PopupUI& popup, const char* name) { return Part(popup, name).Get<Label>()->text; }
    /// By finger, and again as fast as fingers are.
    static void TapTwice(const PopupUI& popup, const char* name) {
        // Worked out once, so the second tap hits the same spot even if the first has moved or
        // hidden the part. Both together take 8 frames.
        const Vector2 place = Camera::Main()->ToScreen(Part(popup, name).Position());
        for (int i = 0; i < 2; ++i) {
            input.Press(0, place);
            Wait(0.04);
            input.Release(0, place);
            Wait(0.04);
        }
    }

    LateAds lateAds;
    EventList log;
    DavirGameCtrl* game = nullptr;
    UICtrl* ui = nullptr;
};
