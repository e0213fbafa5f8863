/*
 * Moves a thing between its cell in the item bar and the scene. The cell's content and the dragged
 * picture take turns: one is hidden when the other is shown. Initialize must run first, since the
 * later methods use the cell and the picture unchecked.
 */
#include "core/items/item_drag_32.h"

namespace DragDrop {

void ItemDrag_32::Initialize(ItemBarCell& cell, const ContentItemDrag& item) {
    uIItemDrag = &cell;
    content = Display().Get<Picture>();
    Display().Hide();
    idTarget = item.idTarget;
    count = item.count;
    col2Ds = item.col2Ds;
    OpenTargets(false);
    SetSprite(item.sprite);
}

void ItemDrag_32::SetSprite(std::shared_ptr<Art> sprite) { content->art = std::move(sprite); }

void ItemDrag_32::BeginDrag() {
    // A hop still running would go on setting the local position during the drag.
    hop.Stop();
    Display().SetLocalPosition({});
    ItemDrag_DragDrop::BeginDrag();
    Display().Show();
    uIItemDrag->ShowContent(false);
    uIItemDrag->ActiveHor(false);
}

void ItemDrag_32::ResetDrag() {
    ItemDrag_DragDrop::ResetDrag();
    ReturnToCell();
    uIItemDrag->ActiveHor(true);
}

void ItemDrag_32::ReturnToCell() {
    Display().SetLocalPosition({});  // its cell may have moved with the bar
    Display().Hide();
    uIItemDrag->ShowContent(true);
}

void ItemDrag_32::AskToBeDragged() {
    constexpr float height = 230, seconds = 0.65f;
    BringToFront();
    Display().Show();
    uIItemDrag->ShowContent(false);
    // The height is a parabola: 0 at both ends, 172.5 at a quarter of the time and 230 halfway.
    hop = Change(*this, "hop", 0, 1, seconds,
                 [this](float part) { Display().SetLocalPosition({0, height * 4 * part * (1 - part)}); });
    hop.Ease(Ease::Linear).OnDone(this, [this] {
        PutBack();
        ReturnToCell();
    });
}

void ItemDrag_32::ActionEnd() {
    ItemDrag_DragDrop::ActionEnd();
    // With a count of 2, the first use leaves 1 and gives the thing back; the second leaves 0,
    // ends the drag and hides the cell.
    if (--count > 0) {
        GiveBack();
    } else {
        EndDrag();
        uIItemDrag->object->Hide();
    }
    uIItemDrag->ActiveHor(true);
}

}  // namespace DragDrop

COMPONENT(DragDrop::ItemDrag_32, DragDrop::ItemDrag_DragDrop)
