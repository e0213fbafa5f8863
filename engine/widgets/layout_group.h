// Boxes in a row, a column or a grid.
//
//     row: {spacing: 12, padding: [20, 10]}
//     column: {spacing: 12, align: top}
//     grid: {columns: 4, spacing: 20}
//
// Hidden boxes leave no gap. Where its own box has no size, it is as large as what it holds; else `align` says where
// that stands inside. Boxes that fill share what room is left.
#pragma once

#include "engine/widgets/box.h"

class LayoutGroup : public Component, public Sized, public Arranger {
  public:
    Edges padding;
    Vector2 spacing;
    Anchor align;

    bool Places(const Box& child) const override;

    FIELDS(LayoutGroup, padding, spacing, align)

  protected:
    std::vector<Box*> Shown() const;
};

class LineLayout : public LayoutGroup {
  public:
    bool followsReading = false;  // of a row: begins at the right where the player's language does

    Vector2 NeededSize(float width) const override;
    void Arrange(const Rect& area) override;

  protected:
    explicit LineLayout(bool isUpright) : isUpright(isUpright) {}

  private:
    // Along the line, and across it.
    float& Along(Vector2& v) const { return isUpright ? v.y : v.x; }
    float& Across(Vector2& v) const { return isUpright ? v.x : v.y; }
    bool FillsAlong(const Box& box) const { return isUpright ? box.GetAnchor().fillsY : box.GetAnchor().fillsX; }
    /// What is 0 in the room does not matter.
    std::vector<Vector2> Sizes(const std::vector<Box*>& boxes, Vector2 room) const;
    Vector2 Total(const std::vector<Vector2>& sizes) const;

    bool isUpright;
};

class HorizontalLayout : public LineLayout {
  public:
    HorizontalLayout() : LineLayout(false) {}

    FIELDS(HorizontalLayout, followsReading)
};

class VerticalLayout : public LineLayout {
  public:
    VerticalLayout() : LineLayout(true) {}
};

/// Rows of equal cells, from the top left. The last row is aligned like the whole.
class GridLayout : public LayoutGroup {
  public:
    int columns = 0;  // 0: as many as have room
    Vector2 cell;     // 0: the largest box's

    Vector2 NeededSize(float width) const override;
    void Arrange(const Rect& area) override;

    FIELDS(GridLayout, columns, cell)

  private:
    Vector2 CellSize(const std::vector<Box*>& boxes) const;
    int ColumnsIn(float width, float cellWidth, int count) const;
};
