// Plays a clip on any object, on top of its own clips and tweens; the object needs no ClipPlayer. Figures strike poses.
#pragma once

#include <memory>
#include <string>

#include "engine/animation/clip.h"
#include "engine/animation/skeleton.h"
#include "engine/animation/tween.h"

namespace Acting {

/// Replaces the gesture that the object is making. Returns the clip's length in seconds.
float PlayGesture(Object& object, std::shared_ptr<const Clip> clip);
/// By its name in clips.yaml.
float PlayGesture(Object& object, const std::string& name);
/// Jumps up from wherever it is, on top of its gesture and of whatever else moves or carries it.
void PlayHop(Object& object, float height, int hops, float seconds);

/// An animation for some seconds, over whatever the figure is doing; after that it goes on with that. A newer one
/// replaces it. Completing the tween ends it early.
Tween PlayPose(Skeleton& who, const std::string& pose, float seconds);

}  // namespace Acting
