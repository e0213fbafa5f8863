// How plays refer to objects on screen.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/geometry.h"

class Object;

/// The one active object that is meant; throws a message that lists the choices when there is none or several:
/// "Door", "Hall/Door", "Door#2", "Door(red-door)" by picture or text.
Object& FindOnScreen(std::string_view name);
/// All objects of that name, hidden ones too.
std::vector<Object*> FindAnywhere(std::string_view name);
/// The world position that a finger aims at: the centre of its collider or picture.
Vector2 TouchPlace(const Object& object);
/// All texts and pictures on screen by name, one a line.
std::string CaptionsOnScreen();
