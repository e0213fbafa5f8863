/*
 * Keeps the scene's list of enabled renderers and the keys by which they are sorted. Changing a
 * key only marks the drawing order as stale; no sorting is done here.
 */
#include "engine/graphics/renderer.h"

#include <map>

#include "engine/scene/scene.h"

void Renderer::OnEnable() {
    scene.renderers.push_back(this);
    scene.isDrawingOrderStale = true;
}

void Renderer::OnDisable() {
    std::erase(scene.renderers, this);
    // Both lists hold plain pointers, so neither may keep this one.
    std::erase(scene.masks, this);
}

void Renderer::SetLayer(int sortingLayer) {
    // The |= keeps a mark that an earlier change has set.
    scene.isDrawingOrderStale |= layer.rank != sortingLayer;
    layer.rank = sortingLayer;
}

void Renderer::SetOrder(int sortingOrder) {
    scene.isDrawingOrderStale |= order != sortingOrder;
    order = sortingOrder;
}

void SortingLayer::Read(Reader&, const Data& name) { rank = Renderer::LayerNamed(name.text); }

int Renderer::LayerNamed(const std::string& name) {
    static std::map<std::string, int> layers{{"Default", 0}};
    // A known name keeps its rank; a new one gets the count so far, so the first after "Default"
    // gets 1.
    return layers.emplace(name, int(layers.size())).first->second;
}

Rect Renderer::Bounds() const {
    Rect local = LocalBounds();
    auto& world = object->World();
    Rect bounds{world * local.min, world * local.min};
    // Under a rotation any corner can be the outermost, so all four count.
    for (Vector2 corner : {local.max, Vector2{local.min.x, local.max.y}, Vector2{local.max.x, local.min.y}})
        bounds.Include(world * corner);
    return bounds;
}

void SortingGroup::SetOrder(int sortingOrder) {
    order = sortingOrder;
    scene.isDrawingOrderStale = true;
}
void SortingGroup::SetLayer(int sortingLayer) {
    layer.rank = sortingLayer;
    scene.isDrawingOrderStale = true;
}

COMPONENT(Renderer, Component)
COMPONENT(SortingGroup, Component)
