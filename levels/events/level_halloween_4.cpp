// EventHallowen/Level4: A find-object level without a list: every find flies to the counter.
#include "core/items/find_object_level.h"

class LevelHalloween4 : public FindObjectLevel {
  public:
    LevelHalloween4() { pointsFly = true; }
};
COMPONENT(LevelHalloween4, FindObjectLevel)
