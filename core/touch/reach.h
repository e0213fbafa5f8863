// What a finger reaches.
#pragma once

#include <vector>

#include "engine/base/geometry.h"

class BaseInteractableObject;
class Object;
class Renderer;

/// How far a fingertip reaches around its middle, in the world.
float FingerRadius();
/// Points around a place, the nearest first.
std::vector<Vector2> Around(Vector2 place, float radius);
/// Whether what is seen beside an item is a part of it, or carries it as a table does.
bool LiesOn(const Renderer* seen, const BaseInteractableObject& item);

/// For things that stay where they are let go: slides the thing towards the middle of the view while a finger could not
/// take it there: outside the view, or under the controls of the gameplay screen. Call it every frame in which nothing
/// else moves the thing.
void StayInReach(Object& thing);
