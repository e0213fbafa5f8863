/*
 * Loads the authored scenes, views, levels and characters through the game's own loaders and
 * leaves it to them to log what is wrong. Scenes whose root is a map are built as well, with the
 * texts of their folder chosen first. The catalogue of cards is looked through last, and the
 * verdict is the error count of the whole log.
 */
#include "app/check.h"

#include <cstdio>
#include <string>

#include "core/player/level_folders.h"
#include "engine/animation/skeleton_data.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/scene/description.h"
#include "engine/scene/template.h"
#include "sdk/foundation/mutil_language.h"

namespace {

std::string FolderOf(const std::string& path) { return path.substr(0, path.rfind('/')); }

void CheckScene(const std::string& path) {
    MutilLanguage::Instance().UseTextsOf(FolderOf(path));
    auto& data = Data::Load(path);
    if (data.kind == Data::Map) BuildObject(data, FolderOf(path));
}

/// What the menus offer must be there, and winnable.
void CheckCatalogue() {
    for (auto& card : LevelFolders::ReadCards())
        for (const char* file : {"level.yaml", "win.play"})
            if (!card.level.draft && !Files::Find(LevelFolders::File(card.folder, file)))
                LogError(LevelFolders::File(card.folder, "card.yaml") + ":1: a finished level needs a " + file);
}
}  // namespace

bool CheckData() {
    int count = 0;
    for (const char* folder : {"scenes", "views", "levels"})
        for (auto& path : Files::List(folder)) {
            // Below levels/ only level.yaml is a scene: levels/A/card.yaml is passed over here,
            // while views/a.yaml is taken.
            bool isScene = path.ends_with(".yaml") && (!path.starts_with("levels/") || path.ends_with("/level.yaml"));
            if (isScene) CheckScene(path), ++count;
        }
    for (auto& path : Files::List("characters"))
        if (path.ends_with(".yaml") && !path.ends_with("/names.yaml")) SkeletonData::Load(path), ++count;
    CheckCatalogue();
    std::printf("%d files read, %d mistakes\n", count, LoggedErrors());
    // Errors logged before this call count too.
    return LoggedErrors() == 0;
}
