/*
 * Builds small levels from inline scene text and checks what reaching or dropping things does to
 * points, positions and visibility. Each test starts its scene with Play, moves things with Drag
 * or SetPosition, lets game time run with Pass, and reads the result through Look or currentPoint.
 */
#include "core/level/staged_level.h"
#include "tests/support/kit_stage.h"

namespace {

using EggHuntTest = KitStage;

TEST_F(EggHuntTest, AnEggThatIsReachedDuringAPauseIsTakenAfterIt) {
    auto& level = Play(R"(
object: Level
components: [LevelConfiguration: {}, LevelEvent8: {}]
children:
  - {object: Rabbit, tag: Player, collider: {size: [1, 1]}}
  - {object: Bird, at: [3, 0], collider: {size: [1, 1]}}
  - {object: Egg, at: [3, 0], collider: {size: [1, 1], isTrigger: true}, components: [Easter6_Egg: {PickActions: [ShowObject: Egg]}]}
)");
    // The Rabbit starts at the origin and the Egg three units away, so their colliders, one unit
    // wide, do not touch and no point is given yet.
    Pass(0.1f);
    EXPECT_EQ(level.currentPoint, 0);
    level.Pause();
    Thing("Rabbit").SetPosition({3, 0});
    Pass(0.1f);
    EXPECT_EQ(level.currentPoint, 0);
    // Nothing is moved again after this, so the point can only come from the overlap that was made
    // during the pause.
    level.Resume();
    Pass(0.5f);
    EXPECT_EQ(level.currentPoint, 1);
}

TEST_F(EggHuntTest, WhateverIsDroppedOnTheMoundStartsTheDig) {
    auto& level = Play(R"(
object: Level
components: [LevelConfiguration: {}, DragDrop::LevelEventLv3: {levelLength: 2, rabbitImg_Lv: Rabbit}]
children:
  - {object: Rabbit, at: [9, 9], character: {who: {}}, components: [DragDrop::RabbitImg_lv3: Rabbit]}
  - {object: Rake, collider: {size: [1, 1]}, components: [DragDrop::Drag_event_lv3: {idTarget: 2}]}
  - object: Mound
    at: [3, 0]
    collider: {size: [1, 1]}
    components: [DragDrop::Drop_event_lv3: {id: 1, activeObj: Egg, shovel: Shovel, shovelAnimator: Shovel, shovelFx: Earth}]
  - {object: Egg, at: [3, -1]}
  - {object: Shovel, hidden: true, components: [Animator: {clips: {still: {}}}]}
  - {object: Earth, hidden: true, particles: {}}
)");
    Drag("Rake", "Mound");
    // The Rake has idTarget 2 and the Mound id 1, yet the dig starts, and the Rake is back at the
    // origin where it began.
    EXPECT_EQ(Look("Rake.at"), "0.0 0.0");
    EXPECT_EQ(Look("Shovel.shown"), "yes");
    EXPECT_EQ(Look("Egg.shown"), "no");
    Pass(2.1f);
    // Three answers joined in order: Shovel no, Mound no, Egg yes.
    EXPECT_EQ(Look("Shovel.shown") + Look("Mound.shown") + Look("Egg.shown"), "nonoyes");
    EXPECT_EQ(level.currentPoint, 0);
}

TEST_F(EggHuntTest, ACarrotStaysWhereItIsLetGoAndInsideItsFence) {
    Play(R"(
object: Level
components: [LevelConfiguration: {}, DragDrop::LevelEventLv3: {levelLength: 2, rabbitImg_Lv: Rabbit}]
children:
  - {object: Fence, scale: 4, picture: {art: cup}}
  - object: Rabbit
    at: [1.5, 1.5]
    collider: {size: [0.2, 0.2]}
    character: {who: {animations: {idle: {}, move: {}}}}
    components: [Body: {gravityScale: 0}, DragDrop::RabbitImg_lv3: Rabbit, DragDrop::Rabbit_event_lv3: {rabbitImg: Rabbit, boundingBox: Fence}]
  - object: Carrot
    at: [0, -1.5]
    collider: {size: [0.5, 0.5]}
    components: [DragDrop::Carrot_event_lv3: {rabbit: Rabbit, rabbitImg: Rabbit, boundingBox: Fence, hanging: Lure, reach: 1, lift: 2, grip: Grip}]
    children:
      - {object: Lure}
      - {object: Grip, collider: {size: [0.5, 0.5], enabled: false}, components: [DragDrop::Carrot_event_lv3: {displayObject: Carrot, rabbit: Rabbit, rabbitImg: Rabbit, boundingBox: Fence}]}
  - {object: Near, at: [-1, 1]}
  - {object: Far, at: [1, -1]}
  - {object: Outside, at: [-4, 1]}
)");
    Drag("Carrot", "Near");
    const std::string place = Look("Carrot.at");
    Pass(5);
    EXPECT_EQ(Look("Carrot.at") + ", " + Look("Rabbit.at"), place + ", " + place);
    // The Lure hangs above the Carrot by its lift: Near has y 1, plus 2 gives 3.
    EXPECT_EQ(Look("Lure.at"), "-1.0 3.0");  // out of his reach
    // The Grip names the Carrot as its displayObject, so dragging the Grip moves the Carrot. Its
    // collider is disabled in the scene and must have been enabled by now for the drag to work.
    Drag("Grip", "Far");                     // under him, where it was let go
    Pass(5);
    EXPECT_EQ(Look("Carrot.at").substr(0, 3) + ", " + Look("Rabbit.at").substr(0, 3), "1.0, 1.0");
    Drag("Lure", "Outside");
    Pass(5);
    // Outside lies at x -4, but the Fence, scaled to 4 around the origin, ends at -2, so the
    // Carrot is held there. Four characters are compared because of the minus sign.
    EXPECT_EQ(Look("Carrot.at").substr(0, 4), "-2.0");
}

}  // namespace
