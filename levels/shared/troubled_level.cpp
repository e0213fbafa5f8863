/*
 * The first trouble in list order whose object is active answers for the hint; with none active
 * the staged level does.
 */
#include "levels/shared/troubled_level.h"

#include <algorithm>

Hint* TroubledLevel::GetHint() {
    auto trouble = std::ranges::find_if(troubles, [](auto& each) { return each->object->IsActive(); });
    return trouble == troubles.end() ? StagedLevel::GetHint() : (*trouble)->GetHint();
}

COMPONENT(TroubledLevel, StagedLevel)
