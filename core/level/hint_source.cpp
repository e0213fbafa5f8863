/*
 * Registers StepHint with Component as its base, and does nothing else.
 */
#include "core/level/hint_source.h"

COMPONENT(StepHint, Component)
