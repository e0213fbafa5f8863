// What the player drags out of the item bar into the level. It returns to its cell until its uses are spent.
#pragma once

#include "core/items/drag_drop_items.h"
#include "core/views/gameplay_screen.h"
#include "engine/animation/tween.h"
#include "engine/graphics/picture.h"

namespace DragDrop {

class ItemDrag_32 : public ItemDrag_DragDrop {
  public:
    Ref<ItemBarCell> uIItemDrag;
    Ref<Picture> content;  // the picture that is dragged
    int count = 0;         // uses left

    using ItemDrag_DragDrop::Initialize;
    /// Takes no level: the drop target counts the step.
    void Initialize(ItemBarCell& cell, const ContentItemDrag& item);
    void SetSprite(std::shared_ptr<Art> sprite);

    void BeginDrag() override;
    void ResetDrag() override;
    void ActionEnd() override;
    /// Hops out of the bar, towards the scene.
    void AskToBeDragged() override;

    /// Switches the places where it can be dropped.
    void SetCollider(bool isOn) { OpenTargets(isOn); }

  protected:
    std::vector<Ref<Collider>> Targets() const override {
        auto all = col2Ds;
        all.push_back(box2D);
        return all;
    }

  private:
    void ReturnToCell();

    std::vector<Ref<Collider>> col2Ds;  // where it can be dropped
    Tween hop;
};

}  // namespace DragDrop
