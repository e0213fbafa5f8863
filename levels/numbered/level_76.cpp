// HomeDecor/Level76
#include "core/items/find_object_level.h"

/// Its list shows only how many there are.
class Level76 : public FindObjectLevel {};
COMPONENT(Level76, FindObjectLevel)
