#include "app/check.h"

#include <cstdio>
#include <string>

#include "core/player/data_ctrl.h"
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

void CheckPlays(const Data& list, const std::string& folder) {
    for (auto& level : list.items) {
        std::string home = "levels/" + folder + level["Id"].text;
        for (const char* file : {"/level.yaml", "/win.play"})
            if (!Files::Find(home + file))
                Reader::Problem(level, "the catalogue offers this level, but it has no " + home + file);
    }
}

/// What the menus offer must be there, and winnable.
void CheckCatalogue() {
    auto& lists = Data::Load("scenes/catalogue.yaml")["components"].items.at(0)["DataCtrl"];
    for (auto& level : lists["levels"].items) {
        bool isNormal = level["gameModeState"].text.empty() || level["gameModeState"].text == "Normal";
        Data one;
        one.items = {level};
        CheckPlays(one, isNormal ? "Level/Level" : "HomeDecor/Level");
    }
    CheckPlays(lists["levelStorys"], "LevelStory/Level");
    CheckPlays(lists["levels_Event"], "EventHallowen/Level");
}
}  // namespace

bool CheckData() {
    int count = 0;
    for (const char* folder : {"scenes", "views", "levels"})
        for (auto& path : Files::List(folder)) {
            bool isScene = path.ends_with(".yaml") && (!path.starts_with("levels/") || path.ends_with("/level.yaml"));
            if (isScene) CheckScene(path), ++count;
        }
    for (auto& path : Files::List("characters"))
        if (path.ends_with(".yaml") && !path.ends_with("/names.yaml")) SkeletonData::Load(path), ++count;
    CheckCatalogue();
    std::printf("%d files read, %d mistakes\n", count, LoggedErrors());
    return LoggedErrors() == 0;
}
