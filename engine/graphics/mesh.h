// Triangles to draw: corners with a place, a point of the texture and a colour.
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

/// The part of the square from {0, 0} to {1, 1} that a reveal from one side shows.
Rect RevealedSide(Reveal reveal, float part);

struct Mesh {
    std::vector<Corner> corners;
    std::vector<uint16_t> indices;  // three a triangle, either way round

    void Clear();

    void AddQuad(const Rect& at, Color color = {}, const Rect& texture = Whole);
    /// Its edges fade out over `softness`, best one screen pixel: turned ones would be jagged.
    void AddSoftQuad(const Rect& at, Color color, float softness);
    /// Only the part of a picture that is revealed so far, from 0 to 1.
    void AddRevealed(const Rect& at, Reveal reveal, float part, Color color = {});
    /// A picture whose four borders keep their width while its middle stretches: panels, buttons, bars.
    /// The picture has `size` when nothing stretches; all in the units of `at`. Where they have no room they shrink.
    void AddFrame(const Rect& at, Vector2 size, Edges borders, Color color = {});
    /// One colour without a picture. The outline has no dents.
    void AddPolygon(std::span<const Vector2> outline, Color color);
    /// A stroke with round ends. Its edges fade out over `softness`, best one screen pixel.
    void AddLine(std::span<const Vector2> points, float width, Color color, float softness);

    static constexpr Rect Whole = {{0, 0}, {1, 1}};

  private:
    void AddFan(size_t first);
};
