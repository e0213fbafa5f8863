// Finds what of a frame need not be painted: where a picture is transparent, and where something opaque covers it.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "engine/base/geometry.h"

constexpr bool Contains(const Rect& outer, const Rect& inner) {
    return outer.Contains(inner.min) && outer.Contains(inner.max);
}

using Pixel = std::array<uint8_t, 4>;  // RGBA, with alpha multiplied in

/// What is known of a picture without looking at its pixels again, in coarse cells.
class Sketch {
  public:
    struct Look {
        std::optional<Pixel> plain;  // it has only this colour
        bool isSolid = false;        // nothing is seen through it
    };

    Sketch() = default;
    /// The pixels are RGBA in rows from the top, with alpha multiplied in.
    Sketch(int width, int height, const std::vector<uint8_t>& pixels);
    /// Of all that smooth scaling shows in this part of the picture, from {0, 0} at its lower left to {1, 1}.
    Look In(const Rect& part) const;

  private:
    static constexpr int CellSide = 4;  // in pixels
    // In place of one colour; no pixel without alpha has a colour.
    static constexpr Pixel Mixed = {1, 0, 0, 0}, MixedSolid = {2, 0, 0, 0};

    int width = 0, height = 0, columns = 0;
    std::vector<Pixel> cells;
};

/// A picture or a plain colour on a parallelogram.
struct Quad {
    Affine place;                    // of the unit square, in pixels of the screen, y down
    Rect texture;                    // the part of the picture that it shows
    const Sketch* sketch = nullptr;  // none: a plain colour
    bool isOpaque = false;           // where the picture is
    bool hasFadedEdge = false;       // up to a pixel outside
};

/// Knows the screen in tiles.
class Occlusion {
  public:
    struct Part {
        Rect area;                   // whole pixels
        std::optional<Pixel> plain;  // what the picture is there, if it has only one colour
    };

    void Begin(Vector2 screen);

    /// Called from the topmost quad down: adds parts, apart from each other, outside which nothing is seen of it.
    void Add(const Quad& quad, const Rect& clip, std::vector<Part>& parts);
    /// Whether something opaque lies over all of this.
    bool Covers(const Rect& area) const;

    /// The last layer, counted from 0, on which something was put that lies under this.
    size_t LayerUnder(const Rect& area) const;
    void Put(const Rect& area, size_t layer);

  private:
    struct Tile {
        bool isCovered = false;
        size_t layer = 0;
    };
    /// What one quad shows in a tile.
    struct Shown {
        enum { Nothing, Something, Taken } what = Nothing;  // taken: it belongs to a part
        std::optional<Pixel> plain;
        bool operator==(const Shown&) const = default;
    };
    struct Span {
        int left, top, right, bottom;
    };
    Span TilesIn(const Rect& area) const;
    Rect AreaOf(const Span& span) const;
    void Join(const Span& span, const Rect& clip, std::vector<Part>& parts);

    Vector2 screen;
    int columns = 0, rows = 0;
    std::vector<Tile> tiles;
    std::vector<Shown> shown;
};
