// The order of the levels in the book, which also decides which level a win opens.
#pragma once

#include <vector>

#include "core/player/data_ctrl.h"
#include "engine/platform/settings_store.h"

namespace MenuOrder {

/// Numbers the levels of one of the book's two lists (`DataOfLevel::Index`) and returns them in that order. The story
/// is told as it stands in the catalogue. Of the other levels, those that remote configuration lists come first; one
/// that it switches off gets 0 and is left out.
std::vector<DataOfLevel*> Arrange(DataCtrl& catalogue, bool isStory);
/// A star on the level at one place here opens the story at the next place in the book, whatever stands before that.
/// Remote configuration decides.
std::vector<DataOfLevel*> StoryOpeners(DataCtrl& catalogue);
/// Where the player reads on, also when the game is left in the middle of a level.
enum Chapter : int { Neither, Stories, Puzzles };
inline Setting<int> lastChapter{"book_last_chapter", Neither};
/// The level after this one in its list; nullptr after the last, and for a level that is in no menu.
DataOfLevel* Next(DataCtrl& catalogue, const DataOfLevel& level);

}  // namespace MenuOrder
