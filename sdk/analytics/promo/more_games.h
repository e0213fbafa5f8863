// The list of the maker's other games that has pictures and playables.
#pragma once

#include <vector>

#include "sdk/analytics/promo/more_game_ob.h"

namespace MoreGames {

inline std::vector<MoreGameOb> list;
void Load();
void Save();
/// Fetches their pictures and playables into the cache.
void Download();

}  // namespace MoreGames
