/*
 * Shows an arrow only where the strip can still scroll, and glides to an end when told.
 */
#include "ui/gameplay/bar_arrows.h"

#include "engine/animation/tween.h"

float BarArrows::Position() const {
    return strip->vertical ? 1 - strip->VerticalPosition() : strip->HorizontalPosition();
}

void BarArrows::LateUpdate() {
    const Vector2 over = strip->content->GetBox()->Size() - strip->object->GetBox()->Size();
    const bool isLong = (strip->vertical ? over.y : over.x) > 0;
    const float position = Position();
    // Small margins keep an arrow from lingering at its end: at 0.01 the start counts as reached.
    toStart->SetShown(isLong && position > 0.02f);
    toEnd->SetShown(isLong && position < 0.98f);
}

void BarArrows::GoTo(float end) {
    Change(*strip, "position", Position(), end, 0.35f, [this](float now) {
        // The strip may vanish during the glide.
        if (strip) strip->vertical ? strip->SetVerticalPosition(1 - now) : strip->SetHorizontalPosition(now);
    });
}

COMPONENT(BarArrows, Component)
