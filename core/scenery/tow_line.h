// A rope or a cable between two things that move.
//
//     - object: Cable
//       components: [Line: {points: [[0, 0], [0, 0], [0, 0], [0, 0]]}, TowLine: {from: Lamp, to: Plug, length: 3}]
#pragma once

#include "engine/scene/description.h"

/// Spreads the points of the Line on its object from one thing to the other.
class TowLine : public Component {
  public:
    Ref<Object> from, to;
    float length = 0;  // it hangs down as long as the two are nearer; 0 is always taut

    void LateUpdate() override;

    FIELDS(TowLine, from, to, length)
    REQUIRED(TowLine, from, to)
};
