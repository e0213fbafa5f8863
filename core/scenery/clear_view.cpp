/*
 * Rates how much of a scene a panel would cover and picks a place for it. The constructor collects
 * weighted rectangles of the scene as it is at that moment, and HiddenBy adds up the covered
 * shares. FindPlace is independent of them and compares places by the cost function it is given.
 */
#include "core/scenery/clear_view.h"

#include "engine/animation/skeleton.h"
#include "engine/physics/collider.h"
#include "engine/scene/description.h"

ClearView::ClearView(const Object& level) {
    constexpr float face = 2, thing = 1, faceShare = 0.45f;
    for (auto figure : level.GetAllBelow<Skeleton>(false)) {
        Rect head = figure->Bounds();
        // Keeps the top 45 percent of the figure as its face: bounds from 0 to 10 become 5.5 to
        // 10.
        head.min.y = Mix(head.max.y, head.min.y, faceShare);
        Add(head, face);
    }
    for (auto clue : level.GetAllBelow<Clue>(false))
        if (auto seen = clue->Get<Renderer>()) Add(seen->Bounds(), face);
    for (auto collider : level.GetAllBelow<Collider>(false)) {
        const auto corners = collider->IsOn() ? collider->Outline() : std::vector<Vector2>();
        if (corners.empty()) continue;
        Rect area{corners[0], corners[0]};
        for (auto corner : corners) area.Include(corner);
        Add(area, thing);
    }
}

float ClearView::HiddenBy(const Rect& panel) const {
    float hidden = 0;
    for (auto& [area, weight] : worthSeeing) {
        const Vector2 size = area.Size(), covered = Common(area, panel).Size();
        // Both sides must be positive, since two negative ones would multiply to a false overlap.
        // A face covered by half adds 2 * 0.5 = 1.
        if (covered.x > 0 && covered.y > 0) hidden += weight * covered.x * covered.y / (size.x * size.y);
    }
    return hidden;
}

Vector2 ClearView::FindPlace(const std::vector<Vector2>& places, float tolerable,
                             const std::function<float(Vector2)>& costAt) {
    constexpr float clearlyLess = 0.5f;
    // Needs at least one place.
    Vector2 best = places.front();
    float least = costAt(best);
    if (least <= tolerable) return best;
    // With a first cost of 3, another place must cost less than 1.5 to be chosen; after that the
    // cheapest wins.
    least *= clearlyLess;
    for (auto place : places)
        if (const float cost = costAt(place); cost < least) {
            least = cost;
            best = place;
        }
    return best;
}

COMPONENT(Clue, Component)
