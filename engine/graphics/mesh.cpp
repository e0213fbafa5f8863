/*
 * Builds triangles for textured, coloured shapes by appending to two lists: corners, and indices
 * in threes. Each shape counts its indices from the number of corners present when it starts, so
 * shapes pile up in one mesh until Clear. Simple outlines become fans, while soft edges, dents and
 * lines join their corners in strips or grids. Indices are cut to 16 bits, so a mesh must stay
 * within 65,536 corners.
 */
#include "engine/graphics/mesh.h"

#include <array>

namespace {

Vector2 Unit(Vector2 v) {
    float length = v.Length();
    // Points that coincide have no direction; a fixed one avoids dividing by zero.
    return length > 0 ? v / length : Vector2{1, 0};
}
constexpr Vector2 TurnedLeft(Vector2 v) { return {-v.y, v.x}; }

/// Where a clock's hand that has gone this part of its round meets the edge of the square from {0, 0} to {1, 1}.
Vector2 HandOnSquare(float part) {
    const float angle = part * 2 * Pi;
    const Vector2 hand = {std::sin(angle), std::cos(angle)};
    // Dividing by the longer component stretches the hand to the edge: part 0 gives {0.5, 1}, part
    // 0.125 the corner {1, 1}, part 0.25 {1, 0.5}.
    return Vector2{0.5f, 0.5f} + hand * (0.5f / std::max(std::abs(hand.x), std::abs(hand.y)));
}

Vector2 Inside(const Rect& rect, Vector2 part) { return rect.min + rect.Size() * part; }

}  // namespace

Rect RevealedSide(Reveal reveal, float part) {
    switch (reveal) {
        case Reveal::Leftwards:
            return {{1 - part, 0}, {1, 1}};
        case Reveal::Upwards:
            return {{0, 0}, {1, part}};
        case Reveal::Downwards:
            return {{0, 1 - part}, {1, 1}};
        default:
            return {{0, 0}, {part, 1}};
    }
}

void Mesh::Clear() {
    corners.clear();
    indices.clear();
}

// Takes every corner from `first` to the end of the list, so it has to run before another shape
// adds its own. Fewer than three corners give no triangle.
void Mesh::AddFan(size_t first) {
    for (size_t i = first + 2; i < corners.size(); ++i)
        for (size_t index : {first, i - 1, i}) indices.push_back(uint16_t(index));
}

void Mesh::AddQuad(const Rect& at, Color color, const Rect& texture) {
    const size_t first = corners.size();
    corners.push_back({at.min, texture.min, color});
    corners.push_back({{at.max.x, at.min.y}, {texture.max.x, texture.min.y}, color});
    corners.push_back({at.max, texture.max, color});
    corners.push_back({{at.min.x, at.max.y}, {texture.min.x, texture.max.y}, color});
    AddFan(first);
}

void Mesh::AddSoftQuad(const Rect& at, Color color, float softness) {
    // The fade is centred on the edge: a side from 0 to 10 with softness 4 is solid from 2 to 8
    // and gone at -2 and 12. The cap keeps the inner quad from turning inside out.
    const Vector2 size = at.Size(), half = {std::min(softness, size.x) / 2, std::min(softness, size.y) / 2};
    const Vector2 edge = {half.x / size.x, half.y / size.y};
    const size_t first = corners.size();
    AddQuad({at.min + half, at.max - half}, color, {edge, Vector2{1, 1} - edge});
    AddQuad({at.min - half, at.max + half}, color.WithAlpha(0));
    indices.resize(indices.size() - 6);  // the outer corners only end the four sides
    for (size_t i = 0; i < 4; ++i) {
        // Corner i of the inner quad pairs with i + 4 of the outer one, as AddQuad adds both in
        // the same order; the remainder closes the ring after the fourth side.
        const size_t inner = first + i, next = first + (i + 1) % 4;
        for (size_t index : {inner, next, inner + 4, next, inner + 4, next + 4}) indices.push_back(uint16_t(index));
    }
}

void Mesh::AddRevealed(const Rect& at, Reveal reveal, float part, Color color) {
    if (part <= 0) return;
    // Depends on the order of the enum: the round kinds must start at Clockwise.
    const bool round = reveal >= Reveal::Clockwise;
    if (part >= 1 || !round) {
        const Rect shown = RevealedSide(reveal, std::min(part, 1.0f));
        AddQuad({Inside(at, shown.min), Inside(at, shown.max)}, color, shown);
        return;
    }
    const size_t first = corners.size();
    auto add = [&](Vector2 point) {
        if (reveal == Reveal::CounterClockwise) point.x = 1 - point.x;
        corners.push_back({Inside(at, point), point, color});
    };
    add({0.5f, 0.5f});
    if (reveal == Reveal::Outwards) {
        constexpr int steps = 64;  // a multiple of 8 meets the corners
        // Half the diagonal is about 0.707, so a part near 1 reaches the corners.
        const float radius = part * 0.71f;
        for (int i = 0; i <= steps; ++i) {
            const Vector2 edge = HandOnSquare(float(i) / steps) - Vector2{0.5f, 0.5f};
            // The circle is cut off at the square: at part 0.8 the radius is 0.568, which is held
            // to 0.5 at the middle of a side but not towards the corners.
            add(Vector2{0.5f, 0.5f} + edge * std::min(1.0f, radius / edge.Length()));
        }
        return AddFan(first);
    }
    add(HandOnSquare(0));
    // Corners that the hand has passed must be in the fan, or its outline would cut across them:
    // part 0.3 adds only the one at 0.125.
    for (float corner : {0.125f, 0.375f, 0.625f, 0.875f})
        if (corner < part) add(HandOnSquare(corner));
    add(HandOnSquare(part));
    AddFan(first);
}

void Mesh::AddDented(const Rect& at, const Dent& dent, Color color) {
    constexpr int cuts = 16;
    auto cut = [&](float from, float to, float middle) {
        std::vector<float> lines{from};
        for (int i = 0; i <= cuts; ++i) {
            const float line = middle + dent.radius * (2 * float(i) / cuts - 1);
            // Strictly inside, so that the rectangle's own sides are not doubled and the lines
            // keep rising. A dent beyond the rectangle adds none.
            if (line > from && line < to) lines.push_back(line);
        }
        lines.push_back(to);
        return lines;
    };
    const auto columns = cut(at.min.x, at.max.x, dent.middle.x), rows = cut(at.min.y, at.max.y, dent.middle.y);
    const size_t first = corners.size();
    for (float y : rows)
        for (float x : columns) {
            const Vector2 point{x, y}, way = point - dent.middle;
            const bool isEdge = x == at.min.x || x == at.max.x || y == at.min.y || y == at.max.y;
            // Falls from 1 in the middle to 0 at the radius, and squared it levels out there. With
            // radius 2 and depth 0.4, a point 1 away has 0.75, squared 0.5625, and moves 0.225
            // outwards.
            const float far = way.Length() / dent.radius, inside = std::max(0.0f, 1 - far * far);
            const Vector2 moved = isEdge ? Vector2{} : way * (dent.depth * inside * inside);
            // The texture goes by the place before the move, which is what bends the picture.
            corners.push_back({point + moved, (point - at.min) * Vector2{1 / at.Size().x, 1 / at.Size().y}, color});
        }
    for (size_t row = 0; row + 1 < rows.size(); ++row)
        for (size_t column = 0; column + 1 < columns.size(); ++column) {
            const size_t below = first + row * columns.size() + column, above = below + columns.size();
            for (size_t index : {below, below + 1, above, below + 1, above, above + 1})
                indices.push_back(uint16_t(index));
        }
}

void Mesh::AddFrame(const Rect& at, Vector2 size, Edges borders, Color color) {
    const Vector2 room = at.Size(), taken = borders.Size();
    // Borders that do not fit shrink together: 20 + 20 in a width of 30 are scaled by 0.75, unless
    // the height asks for less. The tiny minimum keeps zero borders from dividing by zero.
    const Edges shown =
        borders * std::min({1.0f, room.x / std::max(taken.x, 1e-6f), room.y / std::max(taken.y, 1e-6f)});
    const Rect inner = shown.Inside(at);
    const std::array x = {at.min.x, inner.min.x, inner.max.x, at.max.x};
    const std::array y = {at.min.y, inner.min.y, inner.max.y, at.max.y};
    // From the unshrunk borders, so that a narrow frame squeezes its corners instead of cropping
    // them.
    const std::array u = {0.0f, borders.left / size.x, 1 - borders.right / size.x, 1.0f};
    const std::array v = {0.0f, borders.bottom / size.y, 1 - borders.top / size.y, 1.0f};
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            AddQuad({{x[column], y[row]}, {x[column + 1], y[row + 1]}}, color,
                    {{u[column], v[row]}, {u[column + 1], v[row + 1]}});
}

void Mesh::AddLine(std::span<const Vector2> points, float width, Color color, float softness) {
    if (points.size() < 2) return;
    // Width 4 with softness 2 is solid to 1 and gone at 3 from the centre line. A line thinner
    // than its softness has no solid core.
    const float inner = std::max(0.0f, (width - softness) / 2), outer = inner + softness;
    const size_t first = corners.size();
    // A cut across the stroke: four corners from its left to its right edge, the outer two seen through.
    auto addCut = [&](Vector2 center, Vector2 along, Vector2 left) {
        const Color faded = color.WithAlpha(0);
        corners.push_back({center + (along + left) * outer, {}, faded});
        corners.push_back({center + (along + left) * inner, {}, color});
        corners.push_back({center + (along - left) * inner, {}, color});
        corners.push_back({center + (along - left) * outer, {}, faded});
    };
    constexpr int CutsInEnd = 5;

    // 1. The round start, from its tip.
    const Vector2 start = Unit(points[1] - points[0]);
    // The angle stops at 72 degrees, since the cut at 90 is the first point's own. At 0 both edges
    // meet in the tip.
    for (int i = 0; i < CutsInEnd; ++i) {
        const float angle = Pi / 2 * float(i) / CutsInEnd;
        addCut(points[0], start * -std::cos(angle), TurnedLeft(start) * std::sin(angle));
    }

    // 2. One cut a point, halfway between the directions of its two sides, and wider in a bend.
    for (size_t i = 0; i < points.size(); ++i) {
        const Vector2 before = Unit(i > 0 ? points[i] - points[i - 1] : points[1] - points[0]);
        const Vector2 after = i + 1 < points.size() ? Unit(points[i + 1] - points[i]) : before;
        const Vector2 left = Unit(TurnedLeft(before + after));
        // Dividing by the cosine of half the turn keeps the width in a bend: a right angle needs
        // 1.41. The floor of 0.5 limits sharp bends to twice the width.
        addCut(points[i], {}, left / std::max(0.5f, Dot(left, TurnedLeft(before))));
    }

    // 3. The round end.
    const Vector2 end = Unit(points.back() - points[points.size() - 2]);
    // Counts down to finish at the tip: the strips join each cut to the one added next, so cuts
    // must follow the stroke.
    for (int i = CutsInEnd - 1; i >= 0; --i) {
        const float angle = Pi / 2 * float(i) / CutsInEnd;
        addCut(points.back(), end * std::cos(angle), TurnedLeft(end) * std::sin(angle));
    }

    // 4. Three strips between neighbouring cuts.
    for (size_t cut = first; cut + 4 < corners.size(); cut += 4)
        for (size_t edge = cut; edge < cut + 3; ++edge)
            for (size_t index : {edge, edge + 1, edge + 4, edge + 1, edge + 4, edge + 5})
                indices.push_back(uint16_t(index));
}
