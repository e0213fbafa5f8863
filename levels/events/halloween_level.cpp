/*
 * Slides an item sideways to local x -15 or 15 at constant speed; a null item is ignored.
 */
#include "levels/events/halloween_level.h"

#include "engine/animation/tween.h"

static void Leave(Ref<Object>& item, float x) {
    if (item) MoveLocalXTo(*item, x, 1).Ease(Ease::Linear);
}

void HalloweenLevel::MoveLeft(Ref<Object> item) { Leave(item, -15); }
void HalloweenLevel::MoveRight(Ref<Object> item) { Leave(item, 15); }

COMPONENT(HalloweenLevel, StagedLevel)
