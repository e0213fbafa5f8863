/*
 * Places the child boxes of an object in a line or a grid, inside its padding. NeededSize tells
 * how much room they take and Arrange puts them there; both begin with Shown and use the same
 * sizing helpers, so that measuring and placing agree. Rows and columns share their measuring code
 * through Along and Across, while a grid works from a single cell size.
 */
#include "engine/widgets/layout_group.h"

#include <algorithm>

#include "engine/widgets/label.h"

bool LayoutGroup::Places(const Box& child) const { return !child.IsFree(); }

std::vector<Box*> LayoutGroup::Shown() const {
    std::vector<Box*> shown;
    for (auto& child : object->Children())
        if (child->GetBox() && Places(*child->GetBox()) && child->IsShown() && !child->IsDying())
            shown.push_back(child->GetBox());
    return shown;
}

// Rows and columns

std::vector<Vector2> LineLayout::Sizes(const std::vector<Box*>& boxes, Vector2 room) const {
    std::vector<Vector2> sizes;
    Vector2 roomAcross = room;
    // Boxes are measured with only the room across the line; its length is shared out afterwards.
    Along(roomAcross) = 0;
    int filling = 0;
    for (auto box : boxes) {
        sizes.push_back(box->SizeIn(roomAcross));
        filling += FillsAlong(*box);
    }
    // When NeededSize asks, the length along the line is 0, and boxes that fill keep their own
    // size.
    if (!filling || Along(room) <= 0) return sizes;

    Vector2 taken = Total(sizes);
    for (size_t i = 0; i < boxes.size(); ++i)
        if (FillsAlong(*boxes[i])) Along(taken) -= Along(sizes[i]);
    // Total includes the gaps. In a row 300 wide with spacing 10, one box of 80 and two that fill,
    // taken is 80 + 20 = 100, so each gets 200 / 2 = 100. If the others already need more than the
    // room, the share is 0.
    const float share = std::max(0.f, Along(room) - Along(taken)) / float(filling);
    for (size_t i = 0; i < boxes.size(); ++i)
        if (FillsAlong(*boxes[i])) Along(sizes[i]) = share;
    return sizes;
}

Vector2 LineLayout::Total(const std::vector<Vector2>& sizes) const {
    Vector2 total;
    for (auto size : sizes) {
        Along(total) += Along(size);
        Across(total) = std::max(Across(total), Across(size));
    }
    // Copied because Along needs a reference it could write to, and spacing is const here.
    Vector2 gap = spacing;
    if (!sizes.empty()) Along(total) += Along(gap) * float(sizes.size() - 1);
    return total;
}

Vector2 LineLayout::NeededSize(float width) const {
    const float room = width > 0 && isUpright ? width - padding.Size().x : 0;
    return Total(Sizes(Shown(), {room, 0})) + padding.Size();
}

void LineLayout::Arrange(const Rect& area) {
    const Rect inner = padding.Inside(area);
    auto boxes = Shown();
    // Only the order is reversed, so the placing below can run from the left for both reading
    // directions.
    if (followsReading && ReadsFromRight(Label::playerLanguage)) std::reverse(boxes.begin(), boxes.end());
    const auto sizes = Sizes(boxes, inner.Size());
    const Vector2 slack = inner.Size() - Total(sizes);
    // Runs along the line: from the left, or from the top.
    Vector2 next = isUpright ? Vector2{inner.min.x, inner.max.y - slack.y * (1 - align.point.y)}
                             : Vector2{inner.min.x + slack.x * align.point.x, inner.min.y};
    for (size_t i = 0; i < boxes.size(); ++i) {
        Vector2 corner = next;
        if (isUpright) {
            corner.x += (inner.Size().x - sizes[i].x) * align.point.x;
            // A corner is the lower left one and y points up, so a column first steps down by the
            // box's height: from 100, a box of 30 spans 70 to 100, and with spacing 10 the next
            // begins at 60.
            corner.y -= sizes[i].y;
            next.y -= sizes[i].y + spacing.y;
        } else {
            corner.y += (inner.Size().y - sizes[i].y) * align.point.y;
            next.x += sizes[i].x + spacing.x;
        }
        boxes[i]->Put({corner, corner + sizes[i]});
    }
}

// Grids

Vector2 GridLayout::CellSize(const std::vector<Box*>& boxes) const {
    if (cell.x > 0 && cell.y > 0) return cell;
    Vector2 largest = cell;
    for (auto box : boxes) {
        const Vector2 size = box->SizeIn({});
        if (cell.x <= 0) largest.x = std::max(largest.x, size.x);
        if (cell.y <= 0) largest.y = std::max(largest.y, size.y);
    }
    return largest;
}

int GridLayout::ColumnsIn(float width, float cellWidth, int count) const {
    if (columns > 0) return columns;
    if (width <= 0 || cellWidth + spacing.x <= 0) return std::max(1, count);
    // There is one gap fewer than columns, so one spacing is added to the width: 320 with cells of
    // 100 and spacing 10 gives 330.01 / 110, so 3. The 0.01 keeps rounding from losing a column
    // that just fits.
    return std::max(1, int((width + spacing.x + 0.01f) / (cellWidth + spacing.x)));
}

Vector2 GridLayout::NeededSize(float width) const {
    const auto boxes = Shown();
    const int count = int(boxes.size());
    if (!count) return padding.Size();
    const Vector2 size = CellSize(boxes);
    // Limited to the count, so that two boxes in a grid of four columns are measured as two wide.
    const int perRow = std::min(count, ColumnsIn(width - padding.Size().x, size.x, count));
    const Vector2 cells{float(perRow), float((count + perRow - 1) / perRow)};
    return cells * (size + spacing) - spacing + padding.Size();
}

void GridLayout::Arrange(const Rect& area) {
    const Rect inner = padding.Inside(area);
    const auto boxes = Shown();
    const int count = int(boxes.size());
    const Vector2 size = CellSize(boxes), step = size + spacing;
    const int perRow = ColumnsIn(inner.Size().x, size.x, count), rows = (count + perRow - 1) / perRow;
    const float slackY = inner.Size().y - (float(rows) * step.y - spacing.y);
    for (int i = 0; i < count; ++i) {
        // Seven boxes at three a row leave one in the last row, whose larger slack is then aligned
        // by itself.
        const int row = i / perRow, inRow = std::min(perRow, count - row * perRow);
        const float slackX = inner.Size().x - (float(inRow) * step.x - spacing.x);
        const Vector2 corner{inner.min.x + slackX * align.point.x + float(i % perRow) * step.x,
                             inner.max.y - slackY * (1 - align.point.y) - float(row) * step.y - size.y};
        // A box smaller than its cell stands in the middle: 60 x 40 in a cell of 100 x 100 moves
        // in by 20 and 30.
        const Vector2 own = boxes[size_t(i)]->SizeIn(size), rest = size - own;
        boxes[size_t(i)]->Put({corner + rest / 2, corner + rest / 2 + own});
    }
}

COMPONENT(LayoutGroup, Component)
COMPONENT(HorizontalLayout, LayoutGroup)
SHORT_FORM(HorizontalLayout, "row", spacing)
COMPONENT(VerticalLayout, LayoutGroup)
SHORT_FORM(VerticalLayout, "column", spacing)
COMPONENT(GridLayout, LayoutGroup)
SHORT_FORM(GridLayout, "grid", columns)
