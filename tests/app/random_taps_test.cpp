// Whatever two restless fingers do in menus, popups and levels: the game goes on, and pays once.
#include "engine/base/random.h"
#include "sdk/foundation/game_res.h"
#include "tests/support/game_test.h"

namespace {

class RandomTapsTest : public GameTest, public testing::WithParamInterface<unsigned> {
  protected:
    /// Two fingers tap and swipe anywhere.
    static void Fidget() {
        // Both fingers act within one call, with no frame between press and release.
        for (int finger : {0, 1}) {
            const Vector2 at = {RandomFloat(0, 1080), RandomFloat(0, 1920)};
            if (RandomInt(0, 3) == 0) continue;
            input.Press(finger, at);
            if (RandomInt(0, 1)) input.Move(finger, at + Vector2{RandomFloat(-300, 300), RandomFloat(-300, 300)});
            input.Release(finger, at);
        }
    }
};

TEST_P(RandomTapsTest, NeitherStopTheGameNorArePaidTwice) {
    constexpr int mostForAWin = 150;
    SeedRandom(GetParam());
    game->UIController->ShowScreen(ScreenState::MainMenuBook);
    auto gold = [] { return GameRes::getRes(RES_type::GOLD, 0); };
    double stopped = 0, loading = 0;
    int wins = 0;
    bool wasWon = false;
    // Ten simulated minutes in steps of a tenth of a second.
    for (double passed = 0; passed < 600; passed += 0.1) {
        Fidget();
        Wait(0.1);
        const bool isWon = IsOpen(PopupState::Win);
        // Counts only the moment at which the popup appears. A win popup open for 3 seconds is
        // seen about 30 times but adds one win.
        wins += isWon && !wasWon;
        wasWon = isWon;
        // Measures an unbroken stretch: one look at running time sets it back to 0. Short pauses
        // are thus allowed, and so is loading up to its own limit.
        stopped = gameTime.IsStill() ? stopped + 0.1 : 0;
        loading = IsOpen(PopupState::Loading) ? loading + 0.1 : 0;
        ASSERT_LT(stopped, 5) << "time stands still after " << passed;
        ASSERT_LT(loading, 10) << "loading never ends after " << passed;
        // The bound grows with the wins: no gold before the first, at most 300 after two. Being
        // paid twice for a win can break it.
        ASSERT_LE(gold(), wins * mostForAWin) << "after " << passed;
    }
    // Without a single win, the bound on gold would have tested nothing about paying.
    EXPECT_GT(wins, 0);
}

// The end of the range is excluded, which gives the 20 seeds from 1 to 20.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomTapsTest, testing::Range(1u, 21u));

}  // namespace
