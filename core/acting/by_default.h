// How a scene answers where its level has written no answer.
//
// A thing that is touched rocks on its foot, with a sound that suits its stuff (data/touch.yaml). Somebody looks at the
// finger, and laughs when it comes again. Backdrops keep silent.
#pragma once

#include "engine/base/geometry.h"

class Object;
class Renderer;

namespace Acting {

/// The thing, person or animal that is seen on top there, as a whole; nullptr on a backdrop. `except` is looked
/// through.
Renderer* ThingAt(const Object& level, Vector2 place, const Object* except = nullptr);

/// Answers a tap on whatever is seen on top there.
void AnswerByDefault(const Object& level, Vector2 place);
/// For a thing that went back: whoever was offered it shows that he does not want it, and a thing that it was held to
/// rocks. Never the same face twice in a row.
void RefuseByDefault(const Object& level, const Object& offered, Vector2 place);

}  // namespace Acting
