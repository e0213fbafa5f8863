// A number that changes over time, from key to key.
#pragma once

#include <vector>

#include "engine/base/data.h"

/// The interpolation after a key. Smooth is a spline that is flat at extremes.
enum class KeyEase { Smooth, Linear, Hold, In, Out };
/// `linear`, `hold`, `in` or `out`.
KeyEase ReadKeyEase(const Data& data);

class Curve {
  public:
    struct Key {
        float time, value;
        KeyEase ease = KeyEase::Smooth;
        float slope = 0;
    };

    /// Replaces the key at the same time.
    void Set(Key key);
    /// Times are multiplied by this.
    void Stretch(float factor);
    /// Call once all keys are set. A curve that is not `once` wraps from its last key to its first.
    void Finish(float length, bool once);
    float At(float time) const;

  private:
    std::vector<Key> keys;
    float length = 1;
    bool once = false;
};
