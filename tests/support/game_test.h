// The whole game without a display: for tests of views and of what follows a level.
#pragma once

#include <gtest/gtest.h>

#include "app/startup.h"
#include "core/davir_game_ctrl.h"
#include "core/player/ab_test_configure.h"
#include "core/player/user_data.h"
#include "engine/base/files.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "engine/screen/input.h"
#include "engine/widgets/button.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/foundation/mutil_language.h"
#include "sdk/foundation/player_prefs_util.h"
#include "sdk/stand_ins/ad_plugin.h"
#include "tests/support/world.h"

// Builds the game from the same data and seed for each test and resets the world afterwards, so
// that no test inherits levels, settings or ads from another.
class GameTest : public testing::Test {
  protected:
    void SetUp() override {
        Startup::Prepare({.dataFolders = {"data", "build/made", "tests/data"}, .seed = 1, .ads = Startup::Ads::All});
        settings.SetInt("first_launch_game", 1);
        ABTestConfigure::CF_001 = std::string("{}");
        Startup::LoadGameAlone();
        game = DavirGameCtrl::Instance.Get();
        // A rewarded ad is ready within a few frames, and closes by itself after a second.
        StandIns::AdPlugin().loadSeconds = 0;
        StandIns::AdPlugin().showSeconds = 1;
        AdsHelper::Instance->currConfig.giftDeltatime = 0;
        AdsHelper::Instance->initAds();
        AdsHelper::Instance->loadGift4ThisTurn("default", 1);
    }
    void TearDown() override { ResetWorld(); }

    // Sixty frames make a second. The half rounds to the nearest frame, because a product such as
    // 2 / 60.0 * 60 might otherwise be cut down to one frame too few.
    static void Wait(double seconds) { Startup::Step(int(seconds * 60 + 0.5)); }

    /// Only what a test puts there.
    void ForgetLevels() {
        for (auto list : {&DataCtrl::levels, &DataCtrl::levelStorys, &DataCtrl::levels_Event})
            (game->DataController.Get()->*list).data.clear();
    }
    static void Fill(Levels& catalogue, const std::vector<int>& ids, GameModeState mode = GameModeState::Normal) {
        // Index counts from 1 and goes on from what the catalogue holds: ids 7 and 9 in an empty
        // one get 1 and 2, and a later call continues with 3.
        for (int id : ids)
            catalogue.data.push_back({.Id = id, .Index = int(catalogue.data.size()) + 1, .gameModeState = mode});
    }
    template <class T>
    T& Open(PopupState state) {
        return *game->UIController->ShowPopup<T>(state);
    }
    bool IsOpen(PopupState state) const { return game->UIController->IsOpen(state); }
    /// As a finger would, unless something covers it.
    static void Tap(const Object& thing) {
        // The place is worked out once, before the press, so the finger lifts where it went down
        // even if the thing moves in the two frames between. The last frame lets the release take
        // effect.
        const Vector2 place = Camera::Main()->ToScreen(thing.Position());
        input.Press(0, place);
        Wait(2 / 60.0);
        input.Release(0, place);
        Wait(1 / 60.0);
    }
    static void Tap(const Component& view, std::string_view button) { Tap(*view.object->FindBelow(button)); }

    DavirGameCtrl* game = nullptr;
};
