/*
 * Checks authored data by loading and building it with the game's own code, and adds rules that
 * loading alone would not reveal. Verdicts come from the shared error count: a stage compares it
 * before and after, so whatever is logged in between counts against that stage. Shared data comes
 * first, then the files of the levels, and at last the levels without mistakes are started in the
 * game. When one level is named, shared data is left out.
 */
#include "app/check/check.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <filesystem>
#include <map>

#include "app/check/covered_things.h"
#include "app/startup.h"
#include "core/player/level_folders.h"
#include "engine/animation/skeleton_data.h"
#include "engine/base/files.h"
#include "engine/platform/sound.h"
#include "engine/scene/template.h"
#include "engine/screen/display.h"
#include "sdk/foundation/mutil_language.h"

namespace {

using LevelFolders::File;

/// A mistake of a file as a whole.
void Problem(const std::string& path, const std::string& text) { LogError(path + ":1: " + text); }

// Compares the error count around the call, so a check needs no result of its own and mistakes
// logged deep inside the loaders count as well.
bool Passes(const auto& check) {
    const int before = LoggedErrors();
    check();
    return LoggedErrors() == before;
}

void CheckScene(const std::string& path) {
    const std::string folder = path.substr(0, path.rfind('/'));
    MutilLanguage::Instance().UseTextsOf(folder);
    auto& data = Data::Load(path);
    // A file whose root is no map is only loaded, as there is no object to build from it.
    if (data.kind == Data::Map) BuildAndValidate(data, folder);
}

// Shared data

/// Pictures below art/ are found by name alone, so the second of a name could never be shown.
void CheckPictureNames() {
    std::map<std::string, std::string> paths;
    for (auto& path : Files::List("art")) {
        if (!path.ends_with(".svg") && !path.ends_with(".png")) continue;
        // The stem drops both folder and extension, so art/a/door.svg and art/b/door.png collide.
        // The map keeps the first path, so a third door is reported against the first as well.
        auto [first, isNew] = paths.emplace(std::filesystem::path(path).stem(), path);
        if (!isNew) Problem(path, "this picture has the same name as " + first->second);
    }
}

void CheckCatalogue() {
    std::map<std::pair<int, int>, std::string> taken;  // by menu and id
    int nextEventId = 1;
    for (auto& [level, folder] : LevelFolders::ReadCards()) {
        const std::string card = File(folder, "card.yaml");
        if (!Files::Find(File(folder))) Problem(card, "this card has no level.yaml");
        // The comparison gives 1 for a story level and 0 for the rest, so with 2 for events each
        // menu has its own ids: id 5 may occur once in each of the three.
        const int menu = level.isOfEvent ? 2 : level.gameModeState == GameModeState::Story;
        auto [first, isNew] = taken.emplace(std::pair(menu, level.Id), folder);
        if (!isNew) Problem(card, first->second + " has a card with the same id");

        if (!level.isOfEvent || level.draft) continue;
        // Each finished event level is compared with the one before it, so this relies on the
        // cards coming in ascending order of id. With ids 1, 2 and 4, the last is reported with
        // Level3 as missing; then 5 is expected, so one gap gives one report.
        if (level.Id != nextEventId)
            Problem(card, "finished event levels count from 1 without a gap, which would lock all later stops; Level" +
                              std::to_string(nextEventId) + " is missing or a draft");
        nextEventId = level.Id + 1;
    }
}

void CheckLevelMusic() {
    constexpr std::string_view path = "music/levels.yaml";
    if (!Files::Find(path)) return;
    auto& tunes = Data::Load(path);
    Reader reader{nullptr, "music"};
    for (size_t i = 0; i < tunes.names.size(); ++i) {
        Sound::Clip tune;
        // The clip itself is not used; it is read for the sake of the mistakes that the reader
        // reports.
        ReadValue(reader, tunes.items[i], tune);
        if (!Files::Find(File(tunes.names[i])))
            Reader::Problem(tunes.items[i], "there is no level '" + tunes.names[i] + "'");
    }
}

void CheckSharedData() {
    for (const char* folder : {"scenes", "views"})
        for (auto& path : Files::List(folder))
            if (path.ends_with(".yaml")) CheckScene(path);
    for (auto& path : Files::List("characters"))
        if (path.ends_with(".yaml") && !path.ends_with("/names.yaml")) SkeletonData::Load(path);
    CheckPictureNames();
    CheckCatalogue();
    CheckLevelMusic();
}

// One level

/// "?!" and "{0}/{1}" are the same in every language.
bool HasWords(std::string_view text) {
    // The letter is taken as unsigned char because std::isalpha is undefined for the negative
    // values that a plain char can hold in UTF-8 text.
    return std::ranges::any_of(text, [](unsigned char letter) { return std::isalpha(letter); });
}

// Gives the codes with a space before each, such as " de fr", ready to follow a colon, or an empty
// string when nothing is missing. English is never listed.
std::string MissingLanguages(const Data& entry) {
    if (entry.kind != Data::Map && !HasWords(entry.text)) return {};
    std::string missing;
    for (auto& language : Data::Load("languages.yaml").items) {
        auto& code = language["MultiLanguageKey"].text;
        if (code != "en" && entry[code].text.empty()) missing += " " + code;
    }
    return missing;
}

void CheckLanguages(const Data& entry) {
    std::string codes;
    for (auto& language : Data::Load("languages.yaml").items) codes += " " + language["MultiLanguageKey"].text;
    // The spaces around both sides make only whole codes match: "e" is not found in " en vi ",
    // though it is a part of "en".
    for (size_t i = 0; i < entry.names.size(); ++i)
        if ((codes + " ").find(" " + entry.names[i] + " ") == codes.npos)
            Reader::Problem(entry.items[i], "'" + entry.names[i] + "' is none of the languages:" + codes);
}

void CheckTexts(const std::string& folder, bool isDraft) {
    const std::string path = File(folder, "texts.yaml");
    if (!Files::Find(path)) return;
    MutilLanguage::Instance().UseTextsOf("");  // leaves the interface's texts
    auto& texts = Data::Load(path);
    for (size_t i = 0; i < texts.names.size(); ++i) {
        const std::string key = "'" + texts.names[i] + "'";
        // This has to be asked while the level's own texts are not in use, or each of its keys
        // could be found as its own rival.
        if (MutilLanguage::HasKey(texts.names[i]))
            Reader::Problem(texts.items[i], key + " is also a text of the interface, and would replace it");
        CheckLanguages(texts.items[i]);
        // A draft may lack translations, but a wrong language code is reported for drafts too.
        if (auto missing = MissingLanguages(texts.items[i]); !isDraft && !missing.empty())
            Reader::Problem(texts.items[i], key + " lacks these languages:" + missing);
    }
}

void CheckCardPictures(const LevelFolders::Card& card) {
    auto& level = card.level;
    // A card may leave any of these names empty; only a name that is given must lead to a picture.
    for (auto& name : {level.linkSprite, level.linkSpriteIos, level.linkWinSprite, level.linkLoseSprite})
        if (!name.empty() && !LevelFolders::PictureOf(level, name))
            Problem(File(card.folder, "card.yaml"), "there is no picture '" + name + "'");
}

void CheckLevelFiles(const std::string& folder) {
    std::optional<LevelFolders::Card> card;
    // A card that is there but broken has already logged its mistake, so the missing card is
    // reported only when reading it logged nothing.
    if (Passes([&] { card = LevelFolders::CardOf(folder); }) && !card)
        Problem(File(folder), "this level has no card.yaml; `draft: true` is enough for a start");
    // A level without a card is treated as a draft, so it is not also blamed for a missing
    // win.play or translations.
    const bool isDraft = !card || card->level.draft;
    if (!isDraft && !Files::Find(File(folder, "win.play"))) Problem(File(folder), "a finished level needs a win.play");
    if (card) CheckCardPictures(*card);
    CheckTexts(folder, isDraft);
    // This comes after the texts, since CheckTexts puts the level's own texts out of use and
    // CheckScene chooses them again before it builds.
    CheckScene(File(folder));
}

/// Starts each level in the game, on a phone of 9:16.
void CheckOpenings(const std::vector<std::string>& folders) {
    // With no level to start, launching the game is spared.
    if (folders.empty()) return;
    display.SetWindowSize({1080, 1920});
    Startup::LaunchToMenu();
    for (auto& folder : folders) {
        const int before = LoggedErrors();
        // The opening is played only if the level could be entered. Errors on the way do not
        // prevent the look for covered things; only a level that is not there does.
        const bool isEntered = Startup::EnterLevel(folder) && PlayOpening();
        if (LoggedErrors() != before) Problem(File(folder), "the errors above came as this level began");
        if (isEntered) CheckCoveredThings(Data::Load(File(folder)));
    }
}

}  // namespace

bool CheckData(std::string_view level) {
    const int before = LoggedErrors();
    std::vector<std::string> folders, soundFolders;
    if (level.empty()) {
        CheckSharedData();
        folders = LevelFolders::All();
    } else if (auto folder = LevelFolders::Find(level)) {
        folders = {*folder};
    }
    // Starting what is known to be broken would only repeat its mistakes.
    const bool canStart = LoggedErrors() == before;
    for (auto& folder : folders)
        if (Passes([&] { CheckLevelFiles(folder); }) && canStart) soundFolders.push_back(folder);
    CheckOpenings(soundFolders);

    std::printf("Levels checked: %zu. Mistakes: %d.\n", folders.size(), LoggedErrors() - before);
    return LoggedErrors() == before;
}
