/*
 * Registers StepHint as a component; its behaviour is all inline in the header.
 */
#include "core/views/hint_source.h"

COMPONENT(StepHint, Component)
