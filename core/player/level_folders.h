// Where levels lie below data/levels/, and the cards that put them into the catalogue.
//
// A level's folder is "<Group>/Level<id>". The group decides its menu and its mode. A level of the group `Level` may
// have variants by difficulty in `Level1`, `Level2`...; they share one card.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/player/data_ctrl.h"

namespace LevelFolders {

struct Card {
    DataOfLevel level;
    std::string folder;  // of its card.yaml, such as "Level/Level52"
};

/// Of all levels, drafts included, ascending by id. Reads no level.yaml.
std::vector<Card> ReadCards();
/// The card that a level's folder belongs to; nullopt when it has none.
std::optional<Card> CardOf(std::string_view folder);
/// The folder that is played for a catalogue entry, at the configured difficulty.
std::string Of(const DataOfLevel& level);
/// The data path of a file in a level's folder.
std::string File(std::string_view folder, std::string_view name = "level.yaml");

/// The name of the picture that the build takes of a level for its card: as it begins, or as a win ends it.
std::string CardPicture(const DataOfLevel& level, bool isWon);
/// A picture that a card names: the level's own, or a shared one. nullptr when there is none.
std::shared_ptr<Art> PictureOf(const DataOfLevel& level, const std::string& name);

/// Every folder that has a level.yaml.
std::vector<std::string> All();
/// The folder that "Level52" or "LevelStory/Level1" means. Logs an error when there is none, or several.
std::optional<std::string> Find(std::string_view name);

}  // namespace LevelFolders
