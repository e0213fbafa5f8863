// A move of a scene, such as `drag Cup to Girl` or `tap Bell`. core/items/moves.h lays it out.
#pragma once

#include "core/touch/interactable.h"

namespace Acting {

/// On the item that is used, which is there only for this, or on a part of it. Its children stand for its lines: the
/// first whose condition holds is shown. One that lets the player do it has an `onUse:` list.
class PlayerMove : public Component {
  public:
    Ref<Object> thing;    // that is dragged; none where the place itself is touched
    Ref<Collider> place;  // if that is no thing: while it is off, nothing can be done there
    std::vector<Condition> lines;

    /// What the scene says about using an item with this thing, or by itself; nullptr where it says nothing.
    static const PlayerMove* Of(const Object& item, const BaseDraggableObject* thing);
    /// nullptr while it cannot be done.
    Object* Line() const;

    void Start() override { LateUpdate(); }
    void LateUpdate() override;

    FIELDS(PlayerMove, thing, place, lines)
};

/// Whether the item may be used now.
inline bool IsAllowed(const Object& item, const BaseDraggableObject* thing = nullptr) {
    auto move = PlayerMove::Of(item, thing);
    return !move || move->Line();
}

}  // namespace Acting
