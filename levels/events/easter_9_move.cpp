// Travels along a path; a loop begins anew from where the first run set out.
#include <optional>

#include "core/items/item_motions.h"

class Easter9_Move : public Item::ItemMovePath {
  public:
    void Do() override {
        auto moved = root.Of(*object);
        const auto places = Places();
        if (!moved || places.empty()) return;
        if (!startPosition) startPosition = moved->Position();
        StopTweens(*moved);
        moved->SetPosition(*startPosition);
        MoveAlong(*moved, places, duration).Ease(ease).OnDone(this, [this] {
            if (isLoop)
                Do();
            else
                Undo();
        });
    }

  private:
    std::optional<Vector2> startPosition;
};
COMPONENT(Easter9_Move, Item::ItemMovePath)
