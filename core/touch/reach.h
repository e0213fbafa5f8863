// What a finger reaches.
#pragma once

class Object;

/// How far a fingertip reaches around its middle, in the world.
float FingerRadius();

/// For things that stay where they are let go: slides the thing towards the middle of the view while a finger could not
/// take it there: outside the view, or under the controls of the gameplay screen. Call it every frame in which nothing
/// else moves the thing.
void StayInReach(Object& thing);
