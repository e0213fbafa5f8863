/*
 * Finds the move that fits an item and a dragged thing, and keeps the first line whose condition
 * holds as the one shown.
 */
#include "core/touch/move.h"

#include "core/touch/reactions.h"

namespace Acting {

const PlayerMove* PlayerMove::Of(const Object& item, const BaseDraggableObject* thing) {
    // A move on the item itself wins, whatever its thing; those on children must match the thing,
    // or have none for a touch.
    if (auto own = item.Get<PlayerMove>()) return own;
    for (auto& child : item.Children())
        if (auto move = child->Get<PlayerMove>(); move && move->thing == (thing ? thing->object : nullptr)) return move;
    return nullptr;
}

Object* PlayerMove::Line() const {
    for (auto& line : object->Children())
        if (line->IsShown() && line->Get<OnUse>()) return line.get();
    return nullptr;
}

void PlayerMove::LateUpdate() {
    // A place that is off counts as a line already found, so the loop hides every line it reaches.
    bool isFound = place && !place->IsOn();
    for (size_t i = 0; i < lines.size() && i < object->Children().size(); ++i) {
        Object& line = *object->Children()[i];
        const bool isFirst = !isFound && lines[i].Holds(*object);
        isFound |= isFirst;
        line.SetShown(isFirst);
    }
    if (auto tapped = Get<BaseTappableObject>()) tapped->SetTouchable(Line());
}

}  // namespace Acting

COMPONENT(Acting::PlayerMove, Component)
