// A shelf packer for texture atlases. Freed space is reused.
#pragma once

#include <optional>
#include <vector>

class Packer {
  public:
    struct Slot {
        int x = 0, y = 0, width = 0, height = 0;
    };

    Packer(int width, int height) : width(width), shelves{{0, height, {{0, width}}}} {}

    /// nullopt when it does not fit.
    std::optional<Slot> Take(int width, int height);
    void Free(const Slot& slot);

  private:
    struct Span {
        int x, width;
    };
    struct Shelf {
        int y, height;
        std::vector<Span> free;  // from left to right, never touching
    };

    bool IsUnused(const Shelf& shelf) const { return shelf.free.size() == 1 && shelf.free[0].width == width; }
    Shelf* FindShelf(int width, int height, int tallest);

    int width;
    std::vector<Shelf> shelves;  // from top to bottom, without gaps
};
