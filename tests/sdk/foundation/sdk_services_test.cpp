/*
 * Covers the queue that carries work to the main thread and the stored levels and balances of the
 * player. Other threads add functions to MainThreadDispatcher, and its component in the scene runs
 * them during a frame. GameRes changes a balance at once or, given a delay, after some frames.
 * Each test ends with ResetWorld, since scene and settings are shared.
 */
#include <gtest/gtest.h>

#include <thread>

#include "engine/platform/settings_store.h"
#include "engine/scene/scene.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/main_thread_dispatcher.h"
#include "tests/support/world.h"

class SdkServicesTest : public testing::Test {
  protected:
    void TearDown() override { ResetWorld(); }
};

TEST_F(SdkServicesTest, WorkOfOtherThreadsIsDoneInTheNextFrame) {
    std::thread::id done;
    // Joined at once, so the work is certainly queued before the first frame. With no dispatcher
    // in the scene it waits, and the first frame after one is added runs it.
    std::thread([&] { MainThreadDispatcher::Enqueue([&] { done = std::this_thread::get_id(); }); }).join();
    scene.Frame(0.02);
    EXPECT_EQ(done, std::thread::id()) << "nobody is there to do it yet";
    scene.Root().AddChild("Sdk").Add<MainThreadDispatcher>();
    scene.Frame(0.02);
    EXPECT_EQ(done, std::this_thread::get_id());
}

TEST_F(SdkServicesTest, WinsRaiseTheCommonLevelToo) {
    GameRes::SetLevel(Level_type::Common, 12);
    // A level never set counts as 1, so Normal becomes 2, and the win takes Common from 12 to 13.
    GameRes::IncreaseLevel(Level_type::Normal);
    EXPECT_EQ(GameRes::GetLevel(Level_type::Common), 13);
    EXPECT_EQ(GameRes::GetLevel(Level_type::Normal), 2);
}

TEST_F(SdkServicesTest, BalancesChangeNowOrLaterButNeverFallBelowZero) {
    scene.Root().AddChild("Sdk").Add<MainThreadDispatcher>();
    auto gold = [] { return GameRes::getRes(RES_type::GOLD, 0); };
    EXPECT_EQ(gold(), 0);
    // A default above zero becomes the balance: after asking with 30, asking with 0 gives 30 too.
    EXPECT_EQ(GameRes::getRes(RES_type::GOLD, 30), 30);
    EXPECT_EQ(gold(), 30);

    // isAddRes only asks whether the change fits. AddRes also answers false for -50 out of 30, but
    // leaves the balance at 0.
    EXPECT_FALSE(GameRes::isAddRes(RES_type::GOLD, -50));
    EXPECT_FALSE(GameRes::AddRes(RES_type::GOLD, -50, "hint", false));
    EXPECT_EQ(gold(), 0);
    EXPECT_TRUE(GameRes::AddRes(RES_type::GOLD, 2000000000, "gift", false));
    // The sum of 4000000000 doesn't fit an int, so it is held to 2147483647 instead of wrapping
    // round.
    EXPECT_TRUE(GameRes::AddRes(RES_type::GOLD, 2000000000, "gift", false));
    EXPECT_EQ(gold(), 2147483647);

    std::pair<int, int> heard;
    EXPECT_TRUE(
        GameRes::AddRes(RES_type::HEART, 5, "gift", false, 0.1f, [&](int from, int to) { heard = {from, to}; }));
    // At 0.08 seconds the delay of 0.1 has not passed, so the balance is unchanged. Three more
    // frames make 0.32, and the callback has heard the change from 0 to 5.
    scene.Frame(0.08);
    EXPECT_EQ(GameRes::getRes(RES_type::HEART, 0), 0);
    for (int i = 0; i < 3; ++i) scene.Frame(0.08);
    EXPECT_EQ(GameRes::getRes(RES_type::HEART, 0), 5);
    EXPECT_EQ(heard, std::pair(0, 5));
}
