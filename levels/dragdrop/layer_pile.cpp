/*
 * Fills a fixed list of pictures from the bottom up; `filled` is both the number in use and the
 * index of the next one.
 */
#include "levels/dragdrop/layer_pile.h"

#include <algorithm>

#include "core/acting/gesture.h"

namespace DragDrop {

void LayerPile::HideLayers() {
    for (auto& layer : spriteRenderers) layer->object->Hide();
    filled = 0;
}

void LayerPile::DropLayer(std::shared_ptr<Art> sprite, const Trackable& owner, std::function<void(Object&)> onLanded) {
    constexpr float height = 10, seconds = 0.5f;
    if (LayersLeft() == 0) return;
    // Counted before it lands, so another drop meanwhile takes the next layer.
    auto& picture = *spriteRenderers[size_t(filled++)];
    picture.art = std::move(sprite);
    Ref<Object> layer = picture.object;
    // Read before the layer is raised, as this is where the fall ends.
    const Vector2 place = layer->LocalPosition();
    layer->Show();
    layer->SetLocalPosition(place + Vector2{0, height});
    MoveLocalYTo(*layer, place.y, seconds).OnDone(&owner, [layer, onLanded] {
        Acting::PlayGesture(*layer, "land");
        onLanded(*layer);
    });
}

void LayerPile::RemoveTopLayer() {
    if (auto layer = TopLayer()) layer->Hide();
    filled = std::max(0, filled - 1);
}

}  // namespace DragDrop
