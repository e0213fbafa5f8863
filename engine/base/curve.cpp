/*
 * Builds and samples a number that changes from key to key. Set keeps the keys sorted by time,
 * Finish derives a slope for each key from its neighbours, and At finds the two keys around a time
 * and blends them by the ease of the earlier one. Set and Stretch belong before Finish, as they
 * leave the slopes and the length as they were.
 */
#include "engine/base/curve.h"

#include <algorithm>

#include "engine/base/geometry.h"
#include "engine/base/log.h"

KeyEase ReadKeyEase(const Data& data) {
    static constexpr std::pair<const char*, KeyEase> eases[] = {
        {"linear", KeyEase::Linear}, {"hold", KeyEase::Hold}, {"in", KeyEase::In}, {"out", KeyEase::Out}};
    for (auto [name, ease] : eases)
        if (data.text == name) return ease;
    LogError(data.Where() + ": there is no ease '" + data.text + "'");
    // Smooth has no name in the table; an unknown or empty text ends up here after the error.
    return KeyEase::Smooth;
}

void Curve::Set(Key key) {
    auto later = std::find_if(keys.begin(), keys.end(), [&](auto& one) { return one.time >= key.time; });
    if (later != keys.end() && later->time == key.time)
        *later = key;
    else
        keys.insert(later, key);
}

void Curve::Stretch(float factor) {
    for (auto& key : keys) key.time *= factor;
}

/// Slopes that never overshoot: flat where the curve turns, smooth in between.
void Curve::Finish(float wholeLength, bool isOnce) {
    length = wholeLength;
    once = isOnce;
    size_t count = keys.size();
    for (size_t i = 0; i < count; ++i) {
        keys[i].slope = 0;
        if (once && (i == 0 || i + 1 == count)) continue;
        auto &before = keys[(i + count - 1) % count], &after = keys[(i + 1) % count];
        float left = keys[i].time - before.time + (i == 0 ? length : 0);
        float right = after.time - keys[i].time + (i + 1 == count ? length : 0);
        if (left <= 0 || right <= 0) continue;
        float rise = (keys[i].value - before.value) / left, next = (after.value - keys[i].value) / right;
        // A harmonic mean weighted by the gaps, which leans to the flatter side: with both gaps 1,
        // rises of 1 and 3 give 6 / (3 / 1 + 3 / 3) = 1.5, not 2.
        if (rise * next > 0)
            keys[i].slope = 3 * (left + right) / ((2 * right + left) / rise + (right + 2 * left) / next);
    }
}

float Curve::At(float time) const {
    if (keys.empty()) return 0;
    size_t next = 0;
    while (next < keys.size() && keys[next].time <= time) ++next;
    if (once && next == 0) return keys.front().value;
    if (once && next == keys.size()) return keys.back().value;

    // In a loop the stretch across the end is one span: with keys at 0.2 and 0.8 and length 1,
    // time 0.1 has start 0.8 - 1 = -0.2, span 0.4 and part 0.75.
    auto &from = keys[(next + keys.size() - 1) % keys.size()], &to = keys[next % keys.size()];
    float start = from.time - (next == 0 ? length : 0);
    float span = to.time + (next == keys.size() ? length : 0) - start;
    float part = span > 0 ? (time - start) / span : 1, rest = 1 - part;
    switch (from.ease) {
        case KeyEase::Hold:
            return from.value;
        case KeyEase::In:
            return Mix(from.value, to.value, part * part);
        case KeyEase::Out:
            return Mix(from.value, to.value, 1 - rest * rest);
        case KeyEase::Linear:
            return Mix(from.value, to.value, part);
        case KeyEase::Smooth:
            break;
    }
    // A cubic Hermite spline; the slopes are per unit of time, hence the factor span.
    return from.value * rest * rest * (1 + 2 * part) + to.value * part * part * (3 - 2 * part) +
           span * part * rest * (from.slope * rest - to.slope * part);
}
