// Furnishing a room: what a piece does in the player's hand, and how the room counts and helps.
#include "levels/numbered/rooms/home_decor.h"

#include "tests/support/kit_stage.h"

namespace {

// Plays through furnishing a small room by simulated touches and checks where pieces come to rest,
// how they look there and what the room counts. The fixture builds and begins the level; a test
// then takes pieces out with Unpack, moves them with Carry, and lets time run with Pass before it
// looks at the result. Pieces exist only after Unpack: the shelf's cup comes first, the floor's
// pot second. The shelf starts closed, so a test that wants the cup to settle there has to open it
// with Active(true).
class HomeDecor : public KitStage {
  protected:
    HomeDecor() {
        level = Build(R"(
object: Level
components:
  - HD_LevelBase: {itemTap: Box, itemDrag: Piece, decoys: Hole}
children:
  - {object: Box, at: [3, -4], collider: {size: [1, 1]}, components: [Item::ItemTap: {TapOnActions: [Level.GenItemDrag: Box]}]}
  - object: Shelf
    at: [-2, 3]
    components: [HD_ItemDrop: {spriteRenderer: ShelfOutline, isActive: false, earlyActions: [Delay: 0.5]}]
    children: [{object: ShelfOutline, hidden: true, picture: {art: cup, width: 2, order: 7}}]
  - object: Floor
    at: [2, 3]
    components: [HD_ItemDrop: {spriteRenderer: FloorOutline, alsoAt: Friend, isPacked: false}]
    children: [{object: FloorOutline, hidden: true, picture: {art: pot, width: 1, order: 8}}]
  - object: Hole
    at: [-3.5, 0]
    components: [HD_ItemDrop: {spriteRenderer: Hole/Outline, earlyActions: [Turn: [Hole, 90, 0.1], Delay: 2]}]
    children: [{object: Outline, hidden: true, picture: {art: pot, width: 1}}]
  - {object: Friend, at: [3.5, 0], picture: {art: pot, width: 1}}
  - {object: Landing, at: [0, -3]}
  - {object: Piece, hidden: true, picture: hat, components: [HD_ItemDrag: {endActions: AddPoint}]}
)")
                    .Get<HD_LevelBase>();
        level->Initialize();
        level->TryToBegin();
        Pass(0.1);
    }

    HD_ItemDrag& Unpack() {
        Tap("Box");
        // The piece needs time to come out of the box; the one unpacked last is then taken from
        // the end of the level's list.
        Pass(0.6);
        return *level->Pieces().back();
    }
    /// The thing is held above the finger, and follows it softly.
    static void Carry(const HD_ItemDrag& piece, Vector2 place) {
        // The finger is aimed 2.2 below the wanted place, so for (0, 0) it moves to (0, -2.2). The
        // press itself is on the piece, or nothing would be picked up.
        constexpr Vector2 lift{0, 2.2f};
        Point(&Input::Press, piece.object->Position(), 2);
        Point(&Input::Move, place - lift, 60);
        Point(&Input::Release, place - lift, 2);
    }

    Ref<HD_LevelBase> level;
};

TEST_F(HomeDecor, APieceStaysWhereItIsLetGoUntilItsSpotTakesIt) {
    auto& cup = Unpack();
    const Vector2 shelf = Thing("Shelf").Position();
    Carry(cup, {0, 0});
    Pass(0.6);
    EXPECT_LT(cup.object->Position().Length(), 0.1f);
    // The remainder folds the angle into -180 to 180, so 335 counts as -25 and a lean to either
    // side passes.
    EXPECT_FLOAT_EQ(std::abs(std::remainder(cup.object->Angle(), 360)), 25) << "it leans where it does not belong";
    Carry(cup, shelf);
    EXPECT_FALSE(cup.isComplete) << "the spot is not open yet";
    Thing("Shelf").Get<HD_ItemDrop>()->Active(true);
    // 1.2 beside the open spot is too far and 0.8 is near enough. Completion is false in both
    // cases at first, so only IsDone tells them apart.
    Carry(cup, shelf + Vector2{1.2f, 0});
    EXPECT_FALSE(cup.isComplete);
    Carry(cup, shelf + Vector2{0.8f, 0});
    EXPECT_FALSE(cup.isComplete);
    EXPECT_TRUE(Thing("Shelf").Get<HD_ItemDrop>()->IsDone()) << "it is on its way";
    Pass(0.7);
    EXPECT_TRUE(cup.isComplete);
    EXPECT_EQ(cup.object->Position(), shelf);
    // The order 7 is that of the picture on ShelfOutline, and the point comes from the piece's
    // endActions.
    EXPECT_EQ(cup.spriteRenderer->Order(), 7);
    EXPECT_EQ(level->currentPoint, 1);
}

TEST_F(HomeDecor, ASpotWithoutAnOutlineHasAPieceAllTheSame) {
    Thing("Shelf").Get<HD_ItemDrop>()->spriteRenderer = nullptr;
    EXPECT_EQ(Unpack().spriteRenderer->art, nullptr);
    EXPECT_NE(Unpack().spriteRenderer->art, nullptr) << "the next one";
}

TEST_F(HomeDecor, APieceCanBeGivenToWhoeverWantsIt) {
    level->packedSize = 0.5f;
    auto &cup = Unpack(), &pot = Unpack();
    EXPECT_LT(cup.object->LocalScale().x, 0.5f);
    // The floor has isPacked: false, so its pot keeps scale 1 while the cup is shrunk.
    EXPECT_EQ(pot.object->LocalScale(), (Vector2{1, 1})) << "as large as it looked in the box";
    const Vector2 friends = Thing("Friend").Position();
    // Friend is named in the floor's alsoAt only. Both pieces are let go at the same place, and
    // just the pot may stay.
    Carry(cup, friends);
    Carry(pot, friends);
    Pass(1);
    EXPECT_FALSE(cup.isComplete);
    EXPECT_TRUE(pot.isComplete);
}

TEST_F(HomeDecor, WhatDoesNotStayGoesWithItsSpotAndThenDropsToTheFloor) {
    level->dropsToFloor = true;
    level->landings = {&Thing("Landing")};
    auto& cup = Unpack();
    Carry(cup, {0, 0});
    Pass(1);
    EXPECT_EQ(cup.object->Position(), Thing("Landing").Position());
    Carry(cup, Thing("Shelf").Position());
    Pass(0.2);
    // The spot is moved while it still holds the cup. Within 0.05 seconds the cup has to stand at
    // the new place, and only later drop to the landing.
    Thing("Shelf").SetPosition({1, 1});
    Pass(0.05);
    EXPECT_EQ(cup.object->Position(), (Vector2{1, 1})) << "blown off";
    Pass(1.5);
    EXPECT_EQ(cup.object->Position(), Thing("Landing").Position());
    EXPECT_EQ(level->currentPoint, 0);
}

TEST_F(HomeDecor, ADecoyIsBackInItsPlaceBeforeItTakesTheNextPiece) {
    level->dropsToFloor = true;
    auto &cup = Unpack(), &pot = Unpack();
    cup.object->SetPosition({0, -2});
    pot.object->SetPosition({2, -2});
    // With the lift taken off, the finger ends at (-3.5, 0), right on the hole, while the piece
    // hangs 2.2 above it.
    Carry(cup, {-3.5f, 2.2f});
    Carry(pot, {-3.5f, 2.2f});
    Pass(4);
    // Taking a piece turns the hole by 90 degrees. An angle of 0 shows that no turn is left over
    // after two pieces in quick succession.
    EXPECT_EQ(Thing("Hole").Angle(), 0);
}

TEST_F(HomeDecor, AHintForAPieceThatIsThrownOutBringsItHomeAtFullSize) {
    level->dropsToFloor = true;
    level->packedSize = 0.5f;
    Thing("Shelf").Get<HD_ItemDrop>()->Active(true);
    auto& cup = Unpack();
    Carry(cup, {-3.5f, 2.2f});
    Pass(0.5);
    // The hint comes 0.5 seconds after the throw, while the hole's Delay of 2 is still running.
    cup.PlayTut();
    Pass(4);
    EXPECT_TRUE(cup.isComplete);
    EXPECT_EQ(cup.object->LocalScale(), (Vector2{1, 1}));
}

TEST_F(HomeDecor, APauseEndsADragAndKeepsPiecesStill) {
    auto& cup = Unpack();
    cup.object->SetPosition({0, 0});
    Point(&Input::Press, {0, 0}, 2);
    level->Pause();
    // The place is read after the pause, so neither the rest of the old drag nor a new one may
    // change it.
    const Vector2 place = cup.object->Position();
    Point(&Input::Move, {-2, -2}, 30);
    Point(&Input::Release, {-2, -2}, 2);
    Carry(cup, {2, -2});
    EXPECT_EQ(cup.object->Position(), place);
    level->Resume();
    Carry(cup, {2, -2});
    EXPECT_NE(cup.object->Position(), place);
}

TEST_F(HomeDecor, TheLastPieceOutLiesOnTop) {
    auto &cup = Unpack(), &pot = Unpack();
    cup.object->SetPosition({0, 0});
    pot.object->SetPosition({0, 0});
    Carry(cup, {-2, -2});
    EXPECT_EQ(cup.object->Position(), Vector2{});
    EXPECT_LT(pot.object->Position().x, -1.9f);
    // Two pieces empty the box although there are three drops, since Hole is listed as a decoy.
    EXPECT_EQ(Look("Box.shown"), "no") << "it is empty";
}

TEST_F(HomeDecor, AHintPointsAtTheFirstSpotThatIsStillOpen) {
    Unpack().PlayTut();
    Thing("Shelf").Get<HD_ItemDrop>()->Active(true);
    Pass(3);
    AskFor(&DavirGameCtrl::isShowTut, *level);
    EXPECT_EQ(Look("FloorOutline.shown"), "yes");
}

TEST_F(HomeDecor, WhoHasFurnishedARoomNeedsNoOutlines) {
    Thing("Shelf").Get<HD_ItemDrop>()->Active(true);
    Unpack().PlayTut();
    auto& pot = Unpack();
    Point(&Input::Press, pot.object->Position(), 2);
    EXPECT_EQ(Look("FloorOutline.shown"), "yes");
    Point(&Input::Release, pot.object->Position(), 2);
    EXPECT_EQ(Look("FloorOutline.shown"), "no");
    pot.PlayTut();
    Pass(3);
    EXPECT_EQ(level->Result(), LevelResult::Win);
    // The setting is still 0 at the moment of the win and becomes 1 during the next 3.3 seconds.
    EXPECT_EQ(settings.GetInt("tut_fantasy"), 0);
    Pass(3.3f);
    EXPECT_EQ(settings.GetInt("tut_fantasy"), 1);
}

}  // namespace
