// Plays a clip on any object, on top of its own clips and tweens; the object needs no ClipPlayer.
#pragma once

#include <memory>
#include <string>

#include "engine/animation/clip.h"

namespace Acting {

/// Replaces the gesture that the object is making. Returns the clip's length in seconds.
float PlayGesture(Object& object, std::shared_ptr<const Clip> clip);
/// By its name in clips.yaml.
float PlayGesture(Object& object, const std::string& name);

}  // namespace Acting
