// Objects made from data files, and copies of live ones.
//
//     object: Ring                     # its name
//     from: props/ring.yaml            # optional: begin with another file's object and change what stands here
//     at: [-2, 1.5]                    # also: angle, scale, hidden, tag
//     picture: ring-buoy               # a component in its short form
//     components: [Item::ItemDrag: {idTarget: 1}]
//     children: [...]
#pragma once

#include <memory>
#include <string_view>

#include "engine/scene/object.h"

class Data;

/// None, with a message, when there is no such file. The active part wakes inside the call.
Object* Instantiate(std::string_view dataPath, Object& parent);
/// A tree that is not yet part of the scene. Names that it refers to outside itself are looked up around `place`.
std::unique_ptr<Object> BuildObject(const Data& data, std::string_view dataFolder);
/// Builds it for the data check, which also reports empty REQUIRED fields and runs the classes' Validate functions.
std::unique_ptr<Object> BuildAndValidate(const Data& data, std::string_view dataFolder);
/// A copy beside the original with the values that its classes describe; inner references follow the copy.
Object& Clone(const Object& original, Object& parent);
