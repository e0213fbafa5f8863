#include "core/touch/hint_source.h"

#include <utility>

bool HintSource::Applies() const {
    return hintIf.IsEmpty() || hintIf.Holds(*dynamic_cast<const Component&>(*this).object);
}

std::optional<bool> HintSource::IsDue() const {
    const auto can = CanBeDone();
    return can || hintIf.IsEmpty() ? can : true;
}

void HintSource::Watch() { hasBegun |= Applies(); }

void HintSource::NoticeUndone() {
    if (!hint.IsPassed || (hintIf.IsEmpty() && !WasUndone())) return;
    // What was used before there was anything to do, and can be used again, was used for something else.
    if (hasBegun ? Applies() && IsDue() == true : CanBeDone() == true) hint.SetIsPassed(false);
}

void StepHint::NoticeUndone() {
    const bool applies = Applies();
    if (hasBegun && !applies && !hint.IsPassed) hint.IsPassed = isOver = true;
    if (applies && std::exchange(isOver, false)) hint.IsPassed = false;
    HintSource::NoticeUndone();
}

COMPONENT(StepHint, Component)
