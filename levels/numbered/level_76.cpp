// HomeDecor/Level76
#include <algorithm>

#include "core/items/find_object_level.h"
#include "core/level/screen_pieces.h"
#include "engine/scene/own.h"

/// Its list shows only how many there are.
class Level76 : public FindObjectLevel {
  public:
    std::vector<Ref<Object>> seats;  // in their order on the sledge

    void Initialize() override {
        if (!showsList) GetOrAdd<FindList>(*object);
        FindObjectLevel::Initialize();
    }
    /// Puts this seat where the first free one is, so that the row fills without gaps.
    void TakeSeat(Ref<Object> seat) {
        const auto free = seats.begin() + taken, own = std::find(free, seats.end(), seat);
        if (own == seats.end()) return;
        const Vector2 place = seat->LocalPosition();
        seat->SetLocalPosition((*free)->LocalPosition());
        (*free)->SetLocalPosition(place);
        std::swap(*free, *own);
        taken++;
    }

    FIELDS(Level76, seats)
    OPERATIONS(Level76, TakeSeat)

  private:
    int taken = 0;
};
COMPONENT(Level76, FindObjectLevel)
