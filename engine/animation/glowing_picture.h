// A picture that shines: a screen, a mirror, an ember.
//
//     glowing: {art: monitor, width: 2, pulseTo: 1, pulseSeconds: 1.75}    # instead of `picture:`; later
//     Monitor.SetGlow: 0
#pragma once

#include "engine/animation/tween.h"
#include "engine/graphics/picture.h"

class GlowingPicture : public Picture {
  public:
    float glow = 0;  // how much of its own light is added to it: 0 is the plain picture, 1 twice as bright
    float pulseTo = 0, pulseSeconds = 1;  // pulses from the start, unless pulseTo is 0

    /// Stops the pulse too.
    void SetGlow(float strength);
    /// From the present strength to this one and back, forever; the seconds are for one way.
    void Pulse(float strength, float seconds);

    void Start() override;
    void Draw(Painter& painter) override;

    FIELDS(GlowingPicture, glow, pulseTo, pulseSeconds)
    OPERATIONS(GlowingPicture, SetGlow, Pulse)

  private:
    Tween pulse;
};
