// Plain items that show, hide and open things: use them from data, or derive from them where a level adds its own.
//
//     - Item::PlainDrag: {idTarget: 1, dropColliders: [Bin, Cat], disableColliders: CatToDrag}
//     - Item::PlainDrop: {id: 1, showObjs: EggInBin, isAddPoint: true}
//     - Item::PlainTap: {sound: click, hideObjs: Closed, showObjs: Open, isDisableCollider: true}
#pragma once

#include <vector>

#include "core/items/item_bases.h"
#include "core/touch/collider_group.h"

namespace Item {

class PlainDrag : public ItemDragBase {
  public:
    std::vector<Ref<Collider>> dropColliders;     // on only while it is dragged
    std::vector<Ref<Collider>> disableColliders;  // off while it is dragged, and then as they were

    void ActionEnd() override;

    FIELDS(PlainDrag, dropColliders, disableColliders)
    OPERATIONS(PlainDrag, SetOriginPosition)

  protected:
    void OpenTargets(bool isOpen) override;
    std::vector<Ref<Collider>> Targets() const override {
        auto all = dropColliders;
        all.push_back(box2D);
        return all;
    }

  private:
    ColliderMemory closed;
};

/// The reaction that the three below share, in the order of its fields.
struct PlainReaction {
    std::vector<Sound::Clip> sound;  // one or several
    bool isDisableCollider = false;  // the item's own: it works once
    std::vector<Ref<Object>> hideObjs, showObjs;
    std::vector<Ref<Collider>> enableColliders;
    bool isAddPoint = false;

    void React(Object& item) const;
    /// As it is before the reaction.
    void ShowBefore() const;
};

class PlainDrop : public ItemDropBase, public PlainReaction {
  public:
    FIELDS(PlainDrop, sound, isDisableCollider, hideObjs, showObjs, enableColliders, isAddPoint)

  protected:
    void OnMatch(NumberedDrag&) override { React(*object); }
};

class PlainTap : public ItemTapBase, public PlainReaction {
  public:
    void TapOn() override;

    FIELDS(PlainTap, sound, isDisableCollider, hideObjs, showObjs, enableColliders, isAddPoint)
};

class PlainSwipe : public BaseSwipeableObject, public PlainReaction {
  public:
    PlainSwipe() { isDisableCollider = true; }
    void SuccessSwipe() override;

    FIELDS(PlainSwipe, sound, isDisableCollider, hideObjs, showObjs, enableColliders, isAddPoint)
};

}  // namespace Item
