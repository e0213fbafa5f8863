/*
 * Draws a picture once normally and then again as light for its glow, which is set directly or
 * swung by an endless tween.
 */
#include "engine/animation/glowing_picture.h"

#include <algorithm>

void GlowingPicture::SetGlow(float strength) {
    pulse.Stop();
    // Otherwise a later Start would begin the pulse again.
    pulseTo = 0;
    glow = strength;
}

void GlowingPicture::Pulse(float strength, float seconds) {
    pulse = Change(*this, "glow", glow, strength, seconds, [this](float value) { glow = value; })
                .Ease(Ease::InOutSine)
                .Loops(-1, LoopKind::BackAndForth);
}

void GlowingPicture::Start() {
    if (pulseTo != 0) Pulse(pulseTo, pulseSeconds);
}

void GlowingPicture::Draw(Painter& painter) {
    constexpr float strongest = 4;
    Picture::Draw(painter);
    // An additive pass adds the picture once at most.
    const Color plain = color;
    const bool wasLight = std::exchange(isLight, true);
    // A glow of 2.5 takes passes at 1, 1 and 0.5 of the alpha; 0 or less adds none.
    for (float left = std::min(glow, strongest); left > 0; --left) {
        color.a = plain.a * std::min(left, 1.f);
        Picture::Draw(painter);
    }
    color = plain;
    isLight = wasLight;
}

COMPONENT(GlowingPicture, Picture)
SHORT_FORM(GlowingPicture, "glowing", art)
