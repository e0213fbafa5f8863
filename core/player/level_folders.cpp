/*
 * Maps between level folders on disk and catalogue entries. PlaceOf turns a folder into a group
 * and an id, CardFolder and ReadCard go from there to the card, and Of leads back from an entry to
 * the folder to play. Groups are told apart by the address of their constants, so they are passed
 * by reference or pointer; a copy would equal none of them.
 */
#include "core/player/level_folders.h"

#include <algorithm>

#include "engine/base/files.h"
#include "engine/base/format.h"
#include "engine/base/nearest.h"
#include "engine/base/numbers.h"

namespace LevelFolders {
namespace {

constexpr std::string_view root = "levels/", prefix = "Level";

struct Group {
    std::string_view name;
    GameModeState mode;  // of a card that names none
    bool isOfEvent;
};
constexpr Group normal{"Level", GameModeState::Normal, false}, story{"LevelStory", GameModeState::Story, false},
    otherModes{"HomeDecor", GameModeState::HomeDecor, false}, event{"EventHallowen", GameModeState::Normal, true};

const Group& GroupOf(const DataOfLevel& level) {
    if (level.isOfEvent) return event;
    if (level.gameModeState == GameModeState::Story) return story;
    return level.gameModeState == GameModeState::Normal ? normal : otherModes;
}

/// 52 for "Level52".
std::optional<int> NumberOf(std::string_view name) {
    if (!name.starts_with(prefix)) return {};
    auto number = ParseNumber<int>(name.substr(prefix.size()));
    // Writing the number back must give the same text, so "Level052" is refused: it parses to 52,
    // which is written "52".
    return number && name.substr(prefix.size()) == std::to_string(*number) ? number : std::nullopt;
}

struct Place {
    const Group* group;
    int id;
    bool operator==(const Place&) const = default;
};

std::optional<Place> PlaceOf(std::string_view folder) {
    auto names = Split(folder, '/');
    auto id = names.size() == 2 ? NumberOf(names[1]) : std::nullopt;
    if (!id) return {};
    // "Level2/Level52" is the normal level 52 at another difficulty, so it yields the same place
    // as "Level/Level52".
    if (NumberOf(names[0])) return Place{&normal, *id};
    for (auto group : {&normal, &story, &otherModes, &event})
        if (names[0] == group->name) return Place{group, *id};
    return {};
}

std::vector<std::string> FoldersWith(std::string_view file) {
    std::vector<std::string> folders;
    for (auto& group : Files::Subfolders("levels"))
        for (auto& path : Files::Subfolders(group))
            if (auto folder = path.substr(root.size()); Files::Find(File(folder, file))) folders.push_back(folder);
    return folders;
}

/// The folder of the card for the level at this place.
std::optional<std::string> CardFolder(const Place& place) {
    // The card may lie with any variant, so all groups are searched; the first in listing order
    // that has one wins.
    for (auto& group : Files::Subfolders("levels")) {
        std::string folder = group.substr(root.size()) + "/Level" + std::to_string(place.id);
        if (PlaceOf(folder) == place && Files::Find(File(folder, "card.yaml"))) return folder;
    }
    return {};
}

std::optional<Card> ReadCard(const std::string& folder) {
    auto place = PlaceOf(folder);
    if (!place) {
        LogError(File(folder, "card.yaml") +
                 ":1: a level's folder is Level<id> in Level, LevelStory, HomeDecor or EventHallowen");
        return {};
    }
    // Set before the card is read: a card without a mode keeps its group's, while Id and isOfEvent
    // are not among the fields read and so always come from the folder.
    Card card{{.Id = place->id, .gameModeState = place->group->mode, .isOfEvent = place->group->isOfEvent}, folder};
    auto& data = Data::Load(File(folder, "card.yaml"));
    Reader reader{nullptr, std::string(root) + folder};
    ReadValue(reader, data, card.level);
    auto& proper = GroupOf(card.level);
    // A card in HomeDecor that names Story is refused, as Of would later look for its level in
    // LevelStory.
    if (&proper == place->group) return card;
    Reader::Problem(data["gameModeState"], "a level of this mode belongs in " + std::string(proper.name));
    return {};
}

}  // namespace

std::string File(std::string_view folder, std::string_view name) {
    return std::string(root) + std::string(folder) + "/" + std::string(name);
}

std::vector<Card> ReadCards() {
    std::vector<Card> cards;
    for (auto& folder : FoldersWith("card.yaml"))
        if (auto card = ReadCard(folder)) cards.push_back(std::move(*card));
    // Levels of different groups may share an id; the stable sort keeps those in listing order.
    std::ranges::stable_sort(cards, {}, [](auto& card) { return card.level.Id; });
    return cards;
}

std::optional<Card> CardOf(std::string_view folder) {
    auto place = PlaceOf(folder);
    auto cardFolder = place ? CardFolder(*place) : std::nullopt;
    return cardFolder ? ReadCard(*cardFolder) : std::nullopt;
}

std::string Of(const DataOfLevel& level) {
    if (!level.folder.empty()) return level.folder;
    auto& group = GroupOf(level);
    const std::string name = "/Level" + std::to_string(level.Id), plain = std::string(group.name) + name;
    if (&group != &normal) return plain;
    int difficulty = DifficultyLevel::Instance ? DifficultyLevel::Instance->idDifficultyLevel(level.Id) : 0;
    std::string harder = std::string(group.name) + std::to_string(difficulty) + name;
    // With difficulty 2, level 52 plays from Level2/Level52 if that has a level.yaml. Otherwise
    // the plain folder is tried, then the one that holds the card; the plain name is the last
    // resort, so the caller gets a path even when no folder exists.
    if (difficulty && Files::Find(File(harder))) return harder;
    return Files::Find(File(plain)) ? plain : CardFolder({&normal, level.Id}).value_or(plain);
}

std::string CardPicture(const DataOfLevel& level, bool isWon) {
    auto& group = GroupOf(level);
    // LevelProgress builds its stored key for skipped levels from this name, so a changed format
    // would orphan the marks already saved.
    const std::string_view menu = &group == &event ? "event-" : &group == &story ? "story-" : "";
    return Format("card-{0}{1}{2}", menu, level.Id, isWon ? "-won" : "");
}

std::shared_ptr<Art> PictureOf(const DataOfLevel& level, const std::string& name) {
    return name.empty() ? nullptr : Art::Find(name, "levels/" + Of(level));
}

std::vector<std::string> All() { return FoldersWith("level.yaml"); }

std::optional<std::string> Find(std::string_view name) {
    while (name.ends_with('/')) name.remove_suffix(1);
    // The leading slash lets only whole names match: "Story/Level1" does not find
    // "LevelStory/Level1". Plain "Level1" fits both "Level/Level1" and "LevelStory/Level1", and if
    // both exist it is reported as ambiguous.
    const std::string wanted = "/" + std::string(name);
    auto found = All();
    // The name may be the end of a folder, or a path on disk that ends in one.
    std::erase_if(found,
                  [&](auto& folder) { return !("/" + folder).ends_with(wanted) && !wanted.ends_with("/" + folder); });
    if (found.size() == 1) return found[0];
    std::string choices;
    for (auto& folder : found) choices += " " + folder;
    LogError(found.empty() ? "there is no level '" + std::string(name) + "'; each is a folder in data/levels" +
                                 Nearest(name).Among(All()).Question()
                           : "the level '" + std::string(name) + "' could be any of:" + choices);
    return {};
}

}  // namespace LevelFolders
