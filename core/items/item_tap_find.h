// Something to find in a level with a FindList: at its first tap its picture flies into the list and a step is counted.
//
//     - Item::ItemTapFind: {hint: hint_2, TapOnActions: [HideObject: self]}
#pragma once

#include "core/items/step_items.h"
#include "engine/graphics/art.h"

namespace Item {

class ItemTapFind : public ItemTap {
  public:
    std::shared_ptr<Art> itemSprite;  // what flies; default: the object's own picture

    ItemTapFind() { disableColliderItself = true; }
    void TapOn() override;

    FIELDS(ItemTapFind, itemSprite)
};

}  // namespace Item
