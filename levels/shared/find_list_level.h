// Hidden things that fly into the find list on the screen, to music of the level's own. All found wins.
//
//     components: [LevelHalloween15: {levelLength: 9, soundBG: cave_tune}]
#pragma once

#include "core/items/item_tap_find.h"
#include "core/level/staged_level.h"

class FindListLevel : public StagedLevel {
  public:
    Sound::Clip soundBG;

    FindListLevel() { listAtWin = ListAtEnd::Awaited; }
    void Initialize() override;
    void TryToBegin() override;

    HintOrder ListedHints() const override { return ByKey(InOrder(itemTaps)); }

    FIELDS(FindListLevel, soundBG)
};

/// With an `itemSprite` it is one of the things to find; without one it only runs its steps.
class FindListTap : public Item::ItemTapFind {
  public:
    void TapOn() override;
};
