// What a piece needs of the level that its object is part of, whatever the level's family.
#pragma once

class InteractHandler;
class LevelController;
class Object;

namespace OwnLevel {
/// Begun, and neither paused nor ending. True outside any level.
bool IsPlaying(const Object& piece);
/// Its touch dispatcher, or nullptr.
InteractHandler* Dispatcher(const Object& piece);
/// Who runs its level, or nullptr.
LevelController* Controller(const Object& piece);
/// Playing, with the touch dispatcher on: the start delay is over and no reaction is running. True outside any level.
bool IsInputOn(const Object& piece);
/// Counts one step, as the level's own items would.
void AddPoint(const Object& piece);
}  // namespace OwnLevel
