#include "ui/gameplay/ui_list_item_drag.h"

#include "core/davir_game_ctrl.h"
#include "core/level/level_drag_drop.h"
#include "engine/scene/template.h"
#include "engine/screen/input.h"

// Cells

void UIItemDrag::Initialize(UIListItemDrag& list, const ContentItemDrag& item) {
    uIListItemDrag = &list;
    contentItemDrag = item;
    content->art = item.sprite;
    itemDrag_32->Initialize(*this, item);
}

void UIItemDrag::UseUp() {
    if (uIListItemDrag->IsLong()) return object->Hide();
    ShowContent(false);
    itemDrag_32->object->Hide();
    if (auto background = object->Get<Image>()) background->color.a = 0;
}

void UIItemDrag::ActiveHor(bool active) { uIListItemDrag->ActiveHor(active); }

void UIItemDrop::Initialize(UIListItemDrag& list, const ContentItemDrop& place) {
    uIListItemDrag = &list;
    contentItemDrop = place;
    content->art = place.sprite;
    id = place.idTarget;
    hint = place.hint;
}

void UIItemDrop::OnMatch(Item::NumberedDrag&) {
    object->Hide();
    uIListItemDrag->SetActiveDrag(contentItemDrop.idDrag, true);
    if (auto level = dynamic_cast<DragDrop::LevelDragDrop*>(DavirGameCtrl::CurrentLevel())) level->AddProcess();
}

// The bar

void UIListItemDrag::Active() {
    object->Hide();
    DestroyAll(uiItemDrags);
    DestroyAll(uiItemDrops);
    ActiveHor(true);
}

template <class Cell, class Content>
static void AddCells(UIListItemDrag& list, const Cell& original, const std::vector<Content>& contents,
                     std::vector<Ref<Cell>>& cells) {
    list.object->Show();
    for (auto& content : contents) {
        auto cell = Clone(*original.object, *list.contentScrollView).template Get<Cell>();
        cell->Initialize(list, content);
        cells.push_back(cell);
    }
}

void UIListItemDrag::AddCountItemDrag(const std::vector<ContentItemDrag>& contentItemDrags) {
    CloseGaps();
    AddCells(*this, *uiItemDragPrf, contentItemDrags, uiItemDrags);
    scrollRect->SetHorizontalPosition(0);
}
void UIListItemDrag::AddCountItemDrop(const std::vector<ContentItemDrop>& contentItemDrops) {
    AddCells(*this, *uiItemDropPrf, contentItemDrops, uiItemDrops);
}

void UIListItemDrag::CloseGaps() {
    for (auto& cell : uiItemDrags)
        if (cell && cell->IsUsedUp()) cell->object->Hide();
}

void UIListItemDrag::SetActiveDrag(int id, bool state) {
    if (state) CloseGaps();
    for (auto& cell : uiItemDrags)
        if (cell && cell->contentItemDrag.idTarget == id) cell->object->SetShown(state);
}
void UIListItemDrag::DeactiveDrags(const std::vector<int>& idDrags) {
    for (int id : idDrags) SetActiveDrag(id, false);
}

std::vector<Hint*> UIListItemDrag::GetHints() const {
    std::vector<Hint*> hints;
    for (auto& cell : uiItemDrops)
        if (auto hint = cell ? cell->GetHint() : nullptr) hints.push_back(hint);
    return hints;
}
Hint* UIListItemDrag::GetHint() const {
    for (auto& cell : uiItemDrops)
        if (auto hint = cell && !cell->hint.IsPassed ? cell->GetHint() : nullptr) return hint;
    return nullptr;
}

// Scrolling

Vector2 UIListItemDrag::FingerPlace() const { return object->World().Inverse() * input.PointerInWorld(); }

void UIListItemDrag::ActiveHor(bool active) {
    scrollRect->SetHorizontal(active);
    grip.reset();
    if (!active && IsLong()) grip = FingerPlace();
}

bool UIListItemDrag::IsLong() const {
    return contentScrollView->GetBox()->Size().x > scrollRect->object->GetBox()->Size().x;
}

/// A finger that takes an entry of a long bar and moves sideways means to scroll: the entry goes back.
void UIListItemDrag::Update() {
    constexpr float meantDistance = 30;
    if (!grip || Distance(FingerPlace(), *grip) < meantDistance) return;
    const Vector2 way = FingerPlace() - *grip;
    grip.reset();
    auto level = DavirGameCtrl::CurrentLevel();
    if (level && std::abs(way.x) > 2 * std::abs(way.y)) level->ResetInteractHandler();
}

COMPONENT(UIItemDrag, Component)
COMPONENT(UIItemDrop, Item::ItemDropBase)
COMPONENT(UIListItemDrag, Component)
