#include "ui/gameplay/bar_arrows.h"

#include "engine/animation/tween.h"

void BarArrows::LateUpdate() {
    const bool isLong = strip->content->GetBox()->Size().x > strip->object->GetBox()->Size().x;
    const float position = strip->HorizontalPosition();
    toStart->SetShown(isLong && position > 0.02f);
    toEnd->SetShown(isLong && position < 0.98f);
}

void BarArrows::GoTo(float end) {
    Change(*strip, "position", strip->HorizontalPosition(), end, 0.35f, [this](float now) {
        if (strip) strip->SetHorizontalPosition(now);
    });
}

COMPONENT(BarArrows, Component)
