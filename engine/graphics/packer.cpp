#include "engine/graphics/packer.h"

#include <algorithm>
#include <limits>

Packer::Shelf* Packer::FindShelf(int slotWidth, int slotHeight, int tallest) {
    Shelf* best = nullptr;
    for (auto& shelf : shelves) {
        const bool fits = shelf.height >= slotHeight && shelf.height <= tallest &&
                          std::ranges::any_of(shelf.free, [&](Span span) { return span.width >= slotWidth; });
        if (fits && (!best || shelf.height < best->height)) best = &shelf;
    }
    return best;
}

std::optional<Packer::Slot> Packer::Take(int slotWidth, int slotHeight) {
    // 1. A shelf of about this height, so that little room is lost above the slot.
    Shelf* shelf = FindShelf(slotWidth, slotHeight, slotHeight + slotHeight / 4 + 4);

    // 2. Otherwise a new shelf, cut from an unused one, otherwise whatever is tall enough.
    if (!shelf) {
        auto unused = std::ranges::find_if(
            shelves, [&](const Shelf& s) { return IsUnused(s) && s.height >= slotHeight && slotWidth <= width; });
        if (unused != shelves.end()) {
            Shelf rest{unused->y + slotHeight, unused->height - slotHeight, unused->free};
            unused->height = slotHeight;
            if (rest.height > 0) unused = shelves.insert(unused + 1, rest) - 1;
            shelf = &*unused;
        } else {
            shelf = FindShelf(slotWidth, slotHeight, std::numeric_limits<int>::max());
        }
    }
    if (!shelf) return {};

    // 3. The slot is the left part of the first free span that has the width.
    auto span = std::ranges::find_if(shelf->free, [&](Span s) { return s.width >= slotWidth; });
    Slot slot{span->x, shelf->y, slotWidth, slotHeight};
    span->x += slotWidth;
    span->width -= slotWidth;
    if (span->width == 0) shelf->free.erase(span);
    return slot;
}

void Packer::Free(const Slot& slot) {
    auto shelf = std::ranges::find(shelves, slot.y, &Shelf::y);

    // 1. Put the span back and join it with free neighbours.
    auto& free = shelf->free;
    auto span = free.insert(std::ranges::find_if(free, [&](Span s) { return s.x > slot.x; }), {slot.x, slot.width});
    if (auto next = span + 1; next != free.end() && span->x + span->width == next->x) {
        span->width += next->width;
        free.erase(next);
    }
    if (span != free.begin() && (span - 1)->x + (span - 1)->width == span->x) {
        (span - 1)->width += span->width;
        free.erase(span);
    }

    // 2. Neighbouring shelves without any slot become one again.
    if (!IsUnused(*shelf)) return;
    if (auto next = shelf + 1; next != shelves.end() && IsUnused(*next)) {
        shelf->height += next->height;
        shelves.erase(next);
    }
    if (shelf != shelves.begin() && IsUnused(*(shelf - 1))) {
        (shelf - 1)->height += shelf->height;
        shelves.erase(shelf);
    }
}
