// HomeDecor/Level76
#include "core/items/find_object_level.h"
#include "core/level/screen_pieces.h"

class Level76 : public FindObjectLevel {
  public:
    /// Its list shows only how many there are.
    void Initialize() override {
        if (!Get<FindList>()) object->Add<FindList>();
        FindObjectLevel::Initialize();
    }
};
COMPONENT(Level76, FindObjectLevel)
