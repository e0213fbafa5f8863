// Triangle meshes: vertices with a position, a texture coordinate and a colour.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/geometry.h"

struct Corner {
    Vector2 at;
    Vector2 texture;  // from {0, 0} at the picture's lower left to {1, 1} at its upper right
    Color color;
};

/// How a picture appears bit by bit: from one side to the other, like a clock's hand from the top, or in a growing
/// circle.
enum class Reveal : int { Rightwards, Leftwards, Upwards, Downwards, Clockwise, CounterClockwise, Outwards };

/// The visible part of the unit square in a reveal from one side.
Rect RevealedSide(Reveal reveal, float part);

/// Where something presses a picture: it swells there, and shrinks with a negative depth. In the picture's units.
struct Dent {
    Vector2 middle;
    float radius = 0, depth = 0;
};

struct Mesh {
    std::vector<Corner> corners;
    std::vector<uint16_t> indices;  // three a triangle, in either winding

    void Clear();

    void AddQuad(const Rect& at, Color color = {}, const Rect& texture = Whole);
    /// An antialiased quad: its edges fade out over `softness`, ideally one screen pixel.
    void AddSoftQuad(const Rect& at, Color color, float softness);
    /// Only the part of a picture that is revealed so far, from 0 to 1.
    void AddRevealed(const Rect& at, Reveal reveal, float part, Color color = {});
    /// The picture's edges stay where they are.
    void AddDented(const Rect& at, const Dent& dent, Color color = {});
    /// A nine-slice: the four borders keep their width while the middle stretches. `size` is the unstretched size; all
    /// is in the units of `at`. Borders shrink where they have no room.
    void AddFrame(const Rect& at, Vector2 size, Edges borders, Color color = {});
    /// A stroke with round ends. Its edges fade out over `softness`, best one screen pixel.
    void AddLine(std::span<const Vector2> points, float width, Color color, float softness);

    static constexpr Rect Whole = {{0, 0}, {1, 1}};

  private:
    void AddFan(size_t first);
};
