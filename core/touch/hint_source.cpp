/*
 * Decides whether a hint's step is open, can be done now or was undone, and finds the move and the
 * picture that show it. Applies and IsDue judge from hintIf and CanBeDone; MoveNow and
 * NoticeUndone build on them. hasBegun stays set once Watch has seen the step apply.
 */
#include "core/touch/hint_source.h"

#include <algorithm>
#include <utility>

#include "engine/graphics/camera.h"
#include "engine/graphics/picture.h"

bool HintSource::Applies() const {
    return hintIf.IsEmpty() || hintIf.Holds(*dynamic_cast<const Component&>(*this).object);
}

std::optional<bool> HintSource::IsDue() const {
    // A known answer of CanBeDone wins, even false; an unknown one becomes true where hintIf is
    // authored, and else stays unknown.
    const auto can = CanBeDone();
    return can || hintIf.IsEmpty() ? can : true;
}

HandMove HintSource::MoveNow() const {
    if (IsDue() == false) return {};
    const HandMove move =
        hand.empty() ? FindMove() : HandMove{hand.front(), hand.size() > 1 ? hand.back() : Ref<Object>()};
    auto isSeen = [](const Ref<Object>& one) {
        return one->IsActive() && (one->IsInInterface() || Camera::Main()->View().Contains(one->Position()));
    };
    return move.thing && isSeen(move.thing) && (!move.place || isSeen(move.place)) ? move : HandMove();
}

std::shared_ptr<Art> HintSource::PictureOf(const Object& thing) {
    for (auto picture : thing.GetAllBelow<ArtRenderer>())
        if (picture->art && picture->GetColor().a > 0) return picture->art;
    return nullptr;
}

std::shared_ptr<Art> HintSource::Sign() const {
    auto own = PictureOf(*dynamic_cast<const Component&>(*this).object);
    return own || hand.empty() || !hand.front() ? own : PictureOf(*hand.front());
}

void HintSource::Watch() { hasBegun |= Applies(); }

void HintSource::NoticeUndone() {
    if (!hint.IsPassed || (hintIf.IsEmpty() && !WasUndone())) return;
    // What was used before there was anything to do, and can be used again, was used for something else.
    if (hasBegun ? Applies() && IsDue() == true : CanBeDone() == true) hint.SetIsPassed(false);
}

void StepHint::NoticeUndone() {
    const bool applies = Applies();
    // isOver marks a pass that was given here, so that the next line takes back such a pass, not
    // one from PassHint.
    if (hasBegun && !applies && !hint.IsPassed) hint.IsPassed = isOver = true;
    if (applies && std::exchange(isOver, false)) hint.IsPassed = false;
    HintSource::NoticeUndone();
}

COMPONENT(StepHint, Component)
