// EventHallowen/Level15: Hidden things, some of them on the move.
#include "levels/shared/find_list_level.h"

class LevelHalloween15 : public FindListLevel {};
COMPONENT(LevelHalloween15, FindListLevel)

class Halloween15_ItemTap : public FindListTap {};
COMPONENT(Halloween15_ItemTap, FindListTap)
