// The item bar: things to drag into the level, and places that take things from it.
#pragma once

#include <optional>
#include <vector>

#include "core/items/item_drag_32.h"
#include "core/views/gameplay_screen.h"
#include "engine/widgets/image.h"
#include "engine/widgets/scroll_view.h"

class UIListItemDrag;

class UIItemDrag : public ItemBarCell {
  public:
    Ref<Image> content;
    Ref<DragDrop::ItemDrag_32> itemDrag_32;
    ContentItemDrag contentItemDrag;

    void Initialize(UIListItemDrag& list, const ContentItemDrag& item);
    void ShowContent(bool shown) override { content->object->SetShown(shown); }
    void ActiveHor(bool active) override;
    /// While it is hidden, its place stays free.
    void OnEnable() override;
    void OnDisable() override;

    FIELDS(UIItemDrag, content, itemDrag_32)
    REQUIRED(UIItemDrag, content, itemDrag_32)

  private:
    Ref<UIListItemDrag> uIListItemDrag;
    Ref<Box> gap;
    double shownAt = 0;
};

/// A drop slot. The matching item puts the entries that were hidden until then in its place.
class UIItemDrop : public Item::ItemDropBase {
  public:
    Ref<Image> content;
    ContentItemDrop contentItemDrop;

    using ItemDropBase::Initialize;
    void Initialize(UIListItemDrag& list, const ContentItemDrop& place);

    FIELDS(UIItemDrop, content)
    REQUIRED(UIItemDrop, content)

  protected:
    void OnMatch(Item::NumberedDrag&) override;

  private:
    Ref<UIListItemDrag> uIListItemDrag;
};

class UIListItemDrag : public Component {
  public:
    Ref<Object> contentScrollView;
    Ref<UIItemDrag> uiItemDragPrf;
    Ref<UIItemDrop> uiItemDropPrf;
    Ref<ScrollView> scrollRect;

    /// Empty and hidden, for a new level.
    void Active();
    void AddCountItemDrag(const std::vector<ContentItemDrag>& contentItemDrags);
    void AddCountItemDrop(const std::vector<ContentItemDrop>& contentItemDrops);
    /// All entries for this target.
    void SetActiveDrag(int id, bool state);
    void DeactiveDrags(const std::vector<int>& idDrags);
    /// Shows the entries for this target where the cell was.
    void Replace(const Object& cell, int idDrag);
    void HideWhenEmpty();
    /// Leaves the place of a hidden cell free, so that no other entry slides under a finger that taps again. A bar that
    /// scrolls closes up once the finger has been away for a while.
    Box& KeepPlace(const Object& cell);
    std::vector<Hint*> GetHints() const;
    /// The first hint that is not passed, or nullptr.
    Hint* GetHint() const;
    /// Off while an entry is dragged.
    void ActiveHor(bool active);

    void Update() override;

    FIELDS(UIListItemDrag, contentScrollView, uiItemDragPrf, uiItemDropPrf, scrollRect)
    REQUIRED(UIListItemDrag, contentScrollView, uiItemDragPrf, uiItemDropPrf, scrollRect)

  private:
    Vector2 FingerPlace() const;
    bool IsLong() const;
    void ScrollInstead();
    void CloseUp();

    std::vector<Ref<UIItemDrag>> uiItemDrags;
    std::vector<Ref<UIItemDrop>> uiItemDrops;
    std::vector<Ref<Box>> gaps;
    double touchedAt = 0;
    std::optional<Vector2> grip;  // where a touch began on an entry, until it is known to be a drag or a scroll
};
