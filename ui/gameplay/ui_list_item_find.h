// The strip of things to find. Each one that is found flies from the level into its cell.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/widgets/image.h"
#include "engine/widgets/scroll_view.h"

/// What flies, with a picture of the thing if there is one. It is gone when it arrives.
class FxFindItem : public Component {
  public:
    float speed = 8;  // world units a second
    Ref<Image> icon;

    void SetIcon(std::shared_ptr<Art> picture);
    /// To wherever the goal is by then.
    void Fly(Object& goal, std::function<void()> callback);
    void FlyFor(Object& goal, float seconds, std::function<void()> callback = {});

    FIELDS(FxFindItem, speed, icon)
};

class UIItemFind : public Component {
  public:
    int Id = -1;
    Ref<Image> icon;   // what was found
    Ref<Image> other;  // the outline of what is still to be found
    Color unFilledColor, filledColor;

    void Set(int newId, std::shared_ptr<Art> sprite);
    void SetIcon(std::shared_ptr<Art> sprite);
    void FillIcon(int id);
    void Pop();

    FIELDS(UIItemFind, icon, other, unFilledColor, filledColor)
    REQUIRED(UIItemFind, icon, other)
};

class UIListItemFind : public Component {
  public:
    Ref<Object> contentScrollView;
    Ref<UIItemFind> uiItemFindPrf;
    Ref<ScrollView> scrollRect;

    /// Empty and hidden, for a new level.
    void Active();
    void AddCountItem(int count);
    void AddCountItems(const std::vector<std::shared_ptr<Art>>& sprites);
    /// Into the next cell that is still empty.
    void AutoSCR(FxFindItem& fxFindItem, std::shared_ptr<Art> iconItem);
    /// Into the cell with this number.
    void MoveHorNormal(FxFindItem& fxFindItem, int id);
    /// Makes the cells as small as it takes to see them all at once; where that is too small, they scroll instead.
    void LateUpdate() override;

    FIELDS(UIListItemFind, contentScrollView, uiItemFindPrf, scrollRect)
    REQUIRED(UIListItemFind, contentScrollView, uiItemFindPrf, scrollRect)

  private:
    UIItemFind& AddCell();
    /// Brings that cell into view.
    UIItemFind* ScrollTo(size_t index);

    std::vector<Ref<UIItemFind>> uiItemFinds;
    int curIdx = -1;  // filled last by AutoSCR
};
