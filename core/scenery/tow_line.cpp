/*
 * Lays the points of a Line along a parabola between two objects, hanging lower the more length
 * there is to spare.
 */
#include "core/scenery/tow_line.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/picture.h"

void TowLine::LateUpdate() {
    const Ref<Line> line = Get<Line>();
    if (!line || !from || !to || line->points.size() < 2) return;
    const Vector2 start = from->Position(), end = to->Position();
    const float apart = Distance(start, end);
    // For a length of 5 and ends 3 apart this is 2, the drop at the middle; beyond the length it
    // is 0.
    const float sag = std::sqrt(std::max(length * length - apart * apart, 0.f)) / 2;
    const size_t last = line->points.size() - 1;
    for (size_t i = 0; i <= last; ++i) {
        const float part = float(i) / float(last);
        line->SetWorldPoint(i, Mix(start, end, part) - Vector2{0, 4 * part * (1 - part) * sag});
    }
}

COMPONENT(TowLine, Component)
