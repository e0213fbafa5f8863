/*
 * Flies a found item to its cell in a strip and marks the cell on arrival. Cells are filled either
 * in the order of finding, through AutoSCR, or by index, through MoveHorNormal. Both scroll the
 * strip to the cell first, and both destroy the flying object, at once if there is no cell for it.
 * LateUpdate resizes the cells to suit the width of the view.
 */
#include "ui/gameplay/ui_list_item_find.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/tween.h"
#include "engine/scene/template.h"

// Flying

void FxFindItem::SetIcon(std::shared_ptr<Art> picture) {
    if (icon && picture) icon->art = std::move(picture);
}

void FxFindItem::Fly(Object& goal, std::function<void()> callback) {
    // A speed of 0 or less makes the flight take no time instead of dividing by it.
    FlyFor(goal, speed > 0 ? Distance(object->Position(), goal.Position()) / speed : 0, std::move(callback));
}

void FxFindItem::FlyFor(Object& goal, float seconds, std::function<void()> callback) {
    auto approach = [this, from = object->Position(), goal = Ref<Object>(&goal)](float part) {
        // The goal's position is read anew at each step, because the strip may scroll or resize
        // during the flight. If the goal is gone, the item stays where it is until the time is up.
        if (goal) object->SetPosition(Mix(from, goal->Position(), part));
    };
    Change(*this, "flight", 0, 1, seconds, approach)
        .Ease(Ease::Linear)
        .OnDone(this, [this, callback = std::move(callback)] {
            // The callback comes before the object that carries this component is destroyed.
            if (callback) callback();
            object->Destroy();
        });
}

// Cells

void UIItemFind::Set(int newId, std::shared_ptr<Art> sprite) {
    Id = newId;
    other->art = std::move(sprite);
    other->SetColor(unFilledColor);
    other->object->Show();
    icon->object->Hide();
}

void UIItemFind::SetIcon(std::shared_ptr<Art> sprite) {
    icon->art = std::move(sprite);
    icon->object->Show();
    other->object->Hide();
}

void UIItemFind::FillIcon(int id) {
    icon->object->Hide();
    other->object->Show();
    // The color changes only for the cell's own id. AddCountItems uses the index as id, which is
    // what MoveHorNormal passes.
    if (id == Id) other->SetColor(filledColor);
}

void UIItemFind::Pop() {
    object->SetLocalScale({1.25f, 1.25f});
    ScaleTo(*object, {1, 1}, 0.35f).Ease(Ease::OutBack);
}

// The strip

void UIListItemFind::Active() {
    object->Hide();
    DestroyAll(uiItemFinds);
    // AutoSCR raises this before use, so the first item found goes to cell 0.
    curIdx = -1;
}

UIItemFind& UIListItemFind::AddCell() {
    object->Show();
    auto& cell = *Clone(*uiItemFindPrf->object, *contentScrollView).Get<UIItemFind>();
    uiItemFinds.push_back(&cell);
    return cell;
}

void UIListItemFind::AddCountItem(int count) {
    while (count-- > 0) AddCell();
}

void UIListItemFind::AddCountItems(const std::vector<std::shared_ptr<Art>>& sprites) {
    for (size_t i = 0; i < sprites.size(); ++i) AddCell().Set(int(i), sprites[i]);
}

UIItemFind* UIListItemFind::ScrollTo(size_t index) {
    const float ratio = float(index) / float(uiItemFinds.size());
    // Cells near either end snap to it: of 10 cells, index 2 scrolls to 0, 5 to 0.5 and 8 to 1.
    // The index must be valid and the strip not empty, which both callers check.
    scrollRect->SetHorizontalPosition(ratio <= 0.25f ? 0 : ratio >= 0.7 ? 1 : ratio);
    return uiItemFinds[index].Get();
}

void UIListItemFind::AutoSCR(FxFindItem& fxFindItem, std::shared_ptr<Art> iconItem) {
    if (curIdx + 1 >= int(uiItemFinds.size())) return fxFindItem.object->Destroy();
    // The index moves on at the start of the flight, so two items in the air at once get different
    // cells.
    Ref<UIItemFind> cell = ScrollTo(size_t(++curIdx));
    fxFindItem.Fly(*cell->object, [cell, iconItem] {
        // Active may have destroyed the cells while the item was flying.
        if (!cell) return;
        cell->SetIcon(iconItem);
        cell->Pop();
    });
}

void UIListItemFind::MoveHorNormal(FxFindItem& fxFindItem, int id) {
    if (id < 0 || id >= int(uiItemFinds.size())) return fxFindItem.object->Destroy();
    Ref<UIItemFind> cell = ScrollTo(size_t(id));
    fxFindItem.Fly(*cell->object, [cell, id] {
        if (!cell) return;
        cell->FillIcon(id);
        cell->Pop();
    });
}

void UIListItemFind::LateUpdate() {
    constexpr float largest = 142, smallest = 86;
    if (uiItemFinds.empty()) return;
    const float count = float(uiItemFinds.size()), size = uiItemFinds.front()->object->GetBox()->Size().x;
    // What the cells do not fill is spacing: 5 cells of 142 in a content of 750 leave 40. A view
    // of 600 then fits cells of 112. A view of 400 would need 72, below the smallest, so they take
    // the full 142 and the strip scrolls.
    const float gaps = contentScrollView->GetBox()->Size().x - count * size;
    const float fitting = (scrollRect->object->GetBox()->Size().x - gaps) / count;
    const float wanted = fitting < smallest ? largest : std::min(fitting, largest);
    // Small differences are ignored, so that the sizes are not set again in every frame.
    if (std::abs(wanted - size) < 0.5f) return;
    for (auto& cell : uiItemFinds) cell->object->GetBox()->SetSize({wanted, wanted});
}

COMPONENT(FxFindItem, Component)
COMPONENT(UIItemFind, Component)
COMPONENT(UIListItemFind, Component)
