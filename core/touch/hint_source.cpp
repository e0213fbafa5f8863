#include "core/touch/hint_source.h"

bool HintSource::Applies() const {
    return hintIf.IsEmpty() || hintIf.Holds(*dynamic_cast<const Component&>(*this).object);
}

std::optional<bool> HintSource::IsDue() const {
    const auto can = CanBeDone();
    return can || hintIf.IsEmpty() ? can : true;
}

void HintSource::NoticeUndone() {
    if (hint.IsPassed && (IsForOnce() || !hintIf.IsEmpty()) && Applies() && IsDue() == true) hint.SetIsPassed(false);
}

COMPONENT(StepHint, Component)
