// How a scene answers where its level has written no answer.
//
// What stands rocks on its foot and what hangs swings, with a sound that suits its stuff. What carries other things
// gives a little, with its top in place. Rooms and landscapes stay where they are, and are pressed in by the finger.
// Somebody looks at the finger, and laughs when it comes again. data/touch.yaml tells stuff and standing by name.
#pragma once

#include <vector>

#include "engine/base/geometry.h"
#include "engine/scene/description.h"

class Renderer;

namespace Acting {

/// `touched: Hangs`: how its object answers, where that is not seen from its name, size and place.
class Touched : public Component {
  public:
    enum class Way : int { ByItself, Stands, Hangs, Carries, Still };
    Way way = Way::ByItself;
    Ref<Object> partOf;  // answers for it: `touched: {partOf: Girl}`

    FIELDS(Touched, way, partOf)
};

/// The thing or the figure that is seen on top there, as a whole; nullptr on a backdrop.
Renderer* ThingAt(const Object& level, Vector2 place, const Object* except = nullptr);

/// Answers a tap on whatever is seen on top there, or on a thing whose area is larger than its picture.
void AnswerByDefault(const Object& level, Vector2 place, const Object* thing = nullptr);
/// For a thing that went back: whoever was offered it shows that he does not want it, and a thing that it was held to
/// moves. Never the same face twice in a row. `places` are where it counts as dropped, the best first.
void RefuseByDefault(const Object& level, const Object& offered, const std::vector<Vector2>& places);
/// As if to say that it can be taken up, or moved this way.
void Nudge(Object& thing, Vector2 direction);
/// Shakes a thing as it stands or hangs. Returns the time that it takes.
float Wiggle(Object& thing);

}  // namespace Acting
