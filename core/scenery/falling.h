// Something that is let go and falls out of the scene, through everything else.
//
//     - {object: Sandbag, picture: sack, components: [Falling: {gravityScale: 1.25}]}    # then: Sandbag.Fall
//
//     Display().Add<Falling>().Fall();
#pragma once

#include "engine/scene/description.h"

class Falling : public Component {
  public:
    float gravityScale = 1;
    float seconds = 2;  // after which its object is hidden

    /// From where it is now. Its tweens stop and its colliders go off.
    void Fall();

    FIELDS(Falling, gravityScale, seconds)
    OPERATIONS(Falling, Fall)
};
