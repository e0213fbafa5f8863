// HomeDecor/Level75
#include "core/items/find_object_level.h"

// Plays entirely by the rules of FindObjectLevel, adding only a component type.
class Level75 : public FindObjectLevel {};
COMPONENT(Level75, FindObjectLevel)
