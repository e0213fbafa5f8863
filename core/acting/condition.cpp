#include "core/acting/condition.h"

#include "core/scenery/stage.h"

namespace Acting {

static bool IsSeen(const Ref<Object>& thing) { return thing && thing->IsActive(); }
static bool IsDone(const Ref<Object>& thing) {
    return !thing || std::ranges::any_of(thing->GetAll<Doable>(), &Doable::IsDone);  // or used up and destroyed
}

bool Condition::IsEmpty() const {
    return shown.empty() && hidden.empty() && done.empty() && notDone.empty() && points == 0;
}

bool Condition::Holds(const Object& piece) const {
    auto stage = points > 0 ? piece.GetAbove<Stage>() : nullptr;
    return std::ranges::all_of(shown, IsSeen) && std::ranges::none_of(hidden, IsSeen) &&
           std::ranges::all_of(done, IsDone) && std::ranges::none_of(notDone, IsDone) &&
           (points == 0 || (stage && stage->Points() >= points));
}

void Condition::Validate(const Data& where) const {
    for (auto list : {&done, &notDone})
        for (auto& thing : *list)
            if (thing && !thing->Get<Doable>())
                Reader::Problem(where, "'" + thing->name + "' is no item, named list or checkpoint");
}

}  // namespace Acting
