// For scenes that are wider than the view.
#pragma once

#include "core/views/hint.h"
#include "engine/scene/object.h"

/// The first hint of what can be seen and done now; nullptr when all that is out of sight.
Hint* HintInView(const Object& level);
