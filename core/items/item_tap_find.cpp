/*
 * The first tap gives the picture to the FindList above, if there is one, before the tap's own
 * steps run, and then counts a point.
 */
#include "core/items/item_tap_find.h"

#include "core/level/own_level.h"
#include "core/level/screen_pieces.h"
#include "engine/graphics/picture.h"

void Item::ItemTapFind::TapOn() {
    if (std::exchange(isComplete, true)) return;
    auto own = Get<ArtRenderer>();
    if (auto list = object->GetAbove<FindList>())
        list->Collect(object->Position(), itemSprite || !own ? itemSprite : own->art);
    ItemTap::TapOn();
    OwnLevel::AddPoint(*object);
}

COMPONENT(Item::ItemTapFind, Item::ItemTap)
