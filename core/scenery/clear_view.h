// What a bubble or a toast should not cover.
#pragma once

#include <functional>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/scene/component.h"

/// On a picture that tells the player something, such as a menu or a recipe: it is worth as much as a face.
class Clue : public Component {};

class ClearView {
  public:
    /// Of the faces, the clues and the things to touch that are to be seen now.
    explicit ClearView(const Object& level);

    void Add(const Rect& area, float weight) { worthSeeing.push_back({area, weight}); }
    /// How much a panel would hide there: 1 is a whole thing, and 2 a whole face.
    float HiddenBy(const Rect& panel) const;

    /// Where a panel costs least. The first place is the usual one: it is left only for one that costs clearly less,
    /// and not while it hides little.
    static Vector2 FindPlace(const std::vector<Vector2>& places, float tolerable,
                             const std::function<float(Vector2)>& costAt);

  private:
    struct Part {
        Rect area;
        float weight;
    };
    std::vector<Part> worthSeeing;
};
