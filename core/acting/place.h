// Where a step sends something, as data writes it.
//
//     Shelf               an object, wherever it is when the step begins
//     Girl.hand_r         a bone of a character
//     [Shelf, 0, 0.4]     either of them, and so far beside it
//     [1.5, -2]           a point of the level; in a comic panel, in the pixels of the mover's parent
//     home                where the scene has put what travels (core/acts/travel_acts.cpp)
#pragma once

#include <string>

#include "engine/scene/description.h"

namespace Acting {

class Place {
  public:
    Ref<Object> object;
    std::string bone;
    Vector2 offset;  // without an object, the point itself
    bool isSet = false;
    Vector2 origin = {};  // in the object

    /// In the world. Numbers count in the coordinates of `frame`.
    Vector2 In(const Object& frame) const;

    void Read(Reader& reader, const Data& data);
    FIELDS(Place, object, bone, offset, isSet, origin)
};

/// The object in whose coordinates the numbers of a step on `mover` count.
const Object& FrameOf(const Object& mover, const Object& stage);

}  // namespace Acting
