// Who plays on in copies of the game, to find out where its hints lead.
#include "app/play/player.h"

#include <algorithm>
#include <cstdlib>

#include "engine/base/numbers.h"
#include "engine/platform/system.h"
#include "tests/support/game_test.h"

TEST_F(GameTest, WhatAPlayerDidIsKnownAlsoFromACopyThatBreaksDown) {
    ASSERT_TRUE(Startup::EnterLevel("Level/Level903"));
    Player player;
    ASSERT_TRUE(player.AwaitTurn());
    // Drops whatever was recorded while waiting for the turn, so that the list below holds just
    // the steps of this test.
    player.done.clear();
    // Do stops at the first step that is not possible: Jug is absent from the list below.
    EXPECT_FALSE(player.Do("tap Cup; tap NoSuchThing; tap Jug"));
    player.Wait(0.5);
    EXPECT_TRUE(player.Do("press Key"));
    player.LetGo();
    EXPECT_EQ(player.done, (Steps{"tap Cup", "wait 0.50", "press Key", "release"}));

    std::string lastWords;
    const auto breakDown = []() -> std::string {
        Player(Player::Tells::EachStep).Do("tap Cup; press Key; tap NoSuchThing");
        std::abort();
    };
    // The copy aborts, so InCopy reports failure, yet the steps told one by one before that have
    // reached lastWords.
    EXPECT_FALSE(System::InCopy(breakDown, &lastWords));
    EXPECT_EQ(Player::Told(lastWords), (Steps{"tap Cup", "press Key", "release"}));
    EXPECT_EQ(std::ranges::count_if(Split(lastWords, '\n'), Player::IsTold), 5) << "with what was not possible";
}
