/*
 * Fills the item bar with entries to drag and slots to drop on, and keeps its layout steady while
 * they come and go. A hidden entry or a matched slot can leave a gap of its own size, which the
 * entry removes when it returns. Each frame the bar checks whether a touch on an entry was meant
 * as a scroll, and closes old gaps once it has been left alone. It hides itself when neither
 * entries nor slots are shown.
 */
#include "ui/gameplay/ui_list_item_drag.h"

#include "core/davir_game_ctrl.h"
#include "core/level/level_drag_drop.h"
#include "engine/animation/tween.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "engine/screen/input.h"

// Cells

void UIItemDrag::Initialize(UIListItemDrag& list, const ContentItemDrag& item) {
    uIListItemDrag = &list;
    contentItemDrag = item;
    content->art = item.sprite;
    itemDrag_32->Initialize(*this, item);
}

void UIItemDrag::ActiveHor(bool active) { uIListItemDrag->ActiveHor(active); }
void UIItemDrag::OnEnable() {
    shownAt = gameTime.now;
    if (gap) gap->object->Destroy();
}
void UIItemDrag::OnDisable() {
    // An entry enabled and disabled at the same game time has equal times here, and so leaves no
    // gap.
    const bool hasBeenSeen = gameTime.now > shownAt;  // not one that waits for its slot from the beginning
    if (!object->IsShown() && hasBeenSeen) gap = &uIListItemDrag->KeepPlace(*object);
    uIListItemDrag->HideWhenEmpty();
}

void UIItemDrop::Initialize(UIListItemDrag& list, const ContentItemDrop& place) {
    uIListItemDrag = &list;
    contentItemDrop = place;
    content->art = place.sprite;
    id = place.idTarget;
    hint = place.hint;
}

void UIItemDrop::OnMatch(Item::NumberedDrag&) {
    object->Hide();
    uIListItemDrag->Replace(*object, contentItemDrop.idDrag);
    // This must follow Replace, which may show new entries; checked earlier, the bar could be
    // hidden just before they appear.
    uIListItemDrag->HideWhenEmpty();
    if (auto level = dynamic_cast<DragDrop::LevelDragDrop*>(DavirGameCtrl::CurrentLevel())) level->AddProcess();
}

// The bar

void UIListItemDrag::Active() {
    object->Hide();
    DestroyAll(uiItemDrags);
    DestroyAll(uiItemDrops);
    DestroyAll(gaps);
    // Gives scrolling back and forgets a touch left over from the level before.
    ActiveHor(true);
}

template <class Cell, class Content>
static void AddCells(UIListItemDrag& list, const Cell& original, const std::vector<Content>& contents,
                     std::vector<Ref<Cell>>& cells) {
    // The bar is shown even if the contents are empty.
    list.object->Show();
    for (auto& content : contents) {
        auto cell = Clone(*original.object, *list.contentScrollView).template Get<Cell>();
        cell->Initialize(list, content);
        cells.push_back(cell);
    }
}

void UIListItemDrag::AddCountItemDrag(const std::vector<ContentItemDrag>& contentItemDrags) {
    DestroyAll(gaps);  // there is room for the new ones
    AddCells(*this, *uiItemDragPrf, contentItemDrags, uiItemDrags);
    scrollRect->SetHorizontalPosition(0);
}
void UIListItemDrag::AddCountItemDrop(const std::vector<ContentItemDrop>& contentItemDrops) {
    AddCells(*this, *uiItemDropPrf, contentItemDrops, uiItemDrops);
}

void UIListItemDrag::SetActiveDrag(int id, bool state) {
    for (auto& cell : uiItemDrags) {
        if (!cell || cell->contentItemDrag.idTarget != id) continue;
        cell->object->SetShown(state);
        // The bar may have hidden itself when it ran empty, so showing an entry must bring it
        // back. Hiding needs no such step, as the entry's OnDisable calls HideWhenEmpty.
        if (state) object->Show();
    }
}
void UIListItemDrag::HideWhenEmpty() {
    auto isShown = [](auto& cell) { return cell && cell->object->IsShown(); };
    if (std::ranges::none_of(uiItemDrags, isShown) && std::ranges::none_of(uiItemDrops, isShown)) object->Hide();
}
void UIListItemDrag::DeactiveDrags(const std::vector<int>& idDrags) {
    for (int id : idDrags) SetActiveDrag(id, false);
}

void UIListItemDrag::Replace(const Object& cell, int idDrag) {
    SetActiveDrag(idDrag, true);
    bool isReplaced = false;
    for (auto& entry : uiItemDrags) {
        if (!entry || entry->contentItemDrag.idTarget != idDrag) continue;
        entry->object->SetSiblingIndex(cell.SiblingIndex());
        isReplaced = true;
    }
    // With no entry to take the slot's place, a gap takes it, so that the neighbours stay where
    // they are.
    if (!isReplaced) KeepPlace(cell);
}

Box& UIListItemDrag::KeepPlace(const Object& cell) {
    auto& gap = contentScrollView->AddChild("Gap");
    gap.SetSiblingIndex(cell.SiblingIndex());
    gaps.push_back(&gap.Add<Box>());
    gaps.back()->SetSize(cell.GetBox()->Size());
    // A new gap counts as a touch and restarts the wait before the bar closes up.
    touchedAt = gameTime.now;
    return *gaps.back();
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

bool UIListItemDrag::IsLong() const {
    return contentScrollView->GetBox()->Size().x > scrollRect->object->GetBox()->Size().x;
}

void UIListItemDrag::ActiveHor(bool active) {
    scrollRect->SetHorizontal(active);
    grip.reset();
    // A bar that fits its view has nothing to scroll, so its touches are not followed and remain
    // drags.
    if (!active && IsLong()) grip = FingerPlace();
}

void UIListItemDrag::Update() {
    ScrollInstead();
    CloseUp();
}

void UIListItemDrag::CloseUp() {
    constexpr double calm = 1.5;
    constexpr float seconds = 0.25f;
    if (input.IsHeld()) touchedAt = gameTime.now;
    // Entries that came back have destroyed their gaps, which leaves empty references in the list.
    std::erase(gaps, nullptr);
    if (gaps.empty() || !IsLong() || gameTime.now - touchedAt < calm) return;
    auto gap = gaps.front();
    gaps.erase(gaps.begin());
    // Sets the clock so that the next gap starts when this one has closed: at time 10 it becomes
    // 8.75, and the wait of 1.5 is over at 10.25.
    touchedAt = gameTime.now - calm + seconds;  // one after the other
    const Vector2 size = gap->Size();
    Change(*gap, "width", size.x, 0, seconds, [gap, size](float width) {
        gap->SetSize({width, size.y});
    }).OnDone(this, [gap] { gap->object->Destroy(); });
}

/// A finger that takes an entry of a long bar and moves sideways means to scroll: the entry goes back.
void UIListItemDrag::ScrollInstead() {
    constexpr float meantDistance = 30;
    if (!grip || Distance(FingerPlace(), *grip) < meantDistance) return;
    const Vector2 way = FingerPlace() - *grip;
    // The choice is made once for each touch: after this, a drag can turn sideways without
    // becoming a scroll.
    grip.reset();
    auto level = DavirGameCtrl::CurrentLevel();
    // Sideways means more than twice as far across as up or down: 40 by 15 scrolls, 40 by 25 stays
    // a drag.
    if (level && std::abs(way.x) > 2 * std::abs(way.y)) level->ResetInteractHandler();
}

COMPONENT(UIItemDrag, Component)
COMPONENT(UIItemDrop, Item::ItemDropBase)
COMPONENT(UIListItemDrag, Component)
