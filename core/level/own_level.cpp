/*
 * Finds a piece's level, dispatcher or controller by searching upward from the piece on every
 * call, so a piece stores no pointer to them. Outside a level, play and input count as on and a
 * point is dropped.
 */
#include "core/level/own_level.h"

#include "core/level/level_controller.h"
#include "core/level/staged_level.h"
#include "core/touch/interact_handler.h"

namespace OwnLevel {

bool IsPlaying(const Object& piece) {
    auto level = piece.GetAbove<Level>();
    return !level || (level->IsStarted() && !level->IsPaused && !level->IsEnding());
}

InteractHandler* Dispatcher(const Object& piece) { return piece.GetAbove<InteractHandler>(); }

LevelController* Controller(const Object& piece) {
    auto level = piece.GetAbove<Level>();
    return level ? level->controller.Get() : nullptr;
}

bool IsInputOn(const Object& piece) {
    auto dispatcher = Dispatcher(piece);
    return IsPlaying(piece) && (!dispatcher || dispatcher->GetActive());
}

void AddPoint(const Object& piece) {
    if (auto level = piece.GetAbove<StagedLevel>()) level->AddPoint();
}

}  // namespace OwnLevel
