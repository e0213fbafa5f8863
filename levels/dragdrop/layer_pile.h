// A pile whose layers drop in from above, one for each thing that is added.
#pragma once

#include "engine/animation/tween.h"
#include "engine/graphics/picture.h"

namespace DragDrop {

class LayerPile {
  public:
    std::vector<Ref<Picture>> spriteRenderers;  // the layers, bottom first, each authored at its place in the pile

    int LayerCount() const { return int(spriteRenderers.size()); }
    int LayersLeft() const { return LayerCount() - filled; }

  protected:
    void HideLayers();
    /// Shows the next layer with this picture and lets it fall into place. Does nothing when the pile is full.
    void DropLayer(std::shared_ptr<Art> sprite, const Trackable& owner, std::function<void(Object& layer)> onLanded);
    /// The topmost layer; nullptr while there is none.
    Object* TopLayer() const { return filled ? spriteRenderers[size_t(filled - 1)]->object : nullptr; }
    /// Hides the topmost layer, and makes room for another.
    void RemoveTopLayer();

  private:
    int filled = 0;
};

}  // namespace DragDrop
