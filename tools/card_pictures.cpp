// Takes a picture of each level of the catalogue as it begins, for its card in the menu:
//
//     card_pictures OUT_FOLDER DATA_FOLDER [DATA_FOLDER...]
//
// Pictures that are newer than their level's folder are left alone. A level may bring its own: `linkSprite` in its
// card.yaml.
#include <filesystem>
#include <iostream>

#include "app/startup.h"
#include "core/davir_game_ctrl.h"
#include "core/level/level.h"
#include "core/player/level_folders.h"
#include "core/player/level_progress.h"
#include "engine/animation/skeleton.h"
#include "engine/base/files.h"
#include "engine/graphics/painter.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"

namespace fs = std::filesystem;

namespace {

constexpr Vector2 pixels = {252, 248};  // of the card's window
constexpr float partSeen = 0.44f;       // of what a phone shows of the level

/// As the menus ask for it.
std::string PictureName(const LevelFolders::Card& card) {
    const char* prefix = card.level.isOfEvent                 ? "card-event-"
                         : LevelProgress::IsStory(card.level) ? "card-story-"
                                                              : "card-";
    return prefix + std::to_string(card.level.Id) + ".png";
}

/// A level's `CardView` may bring the viewer nearer, by a scale below 1.
float Closeness(const Object& level) {
    auto view = level.FindBelow("CardView");
    return view ? view->LocalScale().x : 1;
}

/// At the level's own `CardView`, or around the first character, or the middle of the room. Rooms that are larger than
/// others are seen from further off.
Vector2 WhereToLook(const Object& level, float distance) {
    if (auto view = level.FindBelow("CardView")) return view->Position();
    auto people = level.GetAllBelow<Skeleton>(false);
    if (people.empty()) return Vector2{0, -0.6f} * distance;
    const Vector2 place = people[0]->Bounds().Center() / distance;
    return Vector2{std::clamp(place.x, -0.6f, 0.6f), std::clamp(place.y + 0.3f, -2.0f, 2.0f)} * distance;
}

/// In a room only what is said stands in boxes; on a card nobody could read it.
void HideSpeech(const Object& level) {
    level.Visit(false, [](const Object& object) {
        if (object.GetBox()) const_cast<Object&>(object).Hide();
    });
}

bool TakePicture(Painter& painter, const Object& level, const fs::path& file) {
    HideSpeech(level);
    auto& camera = *Camera::Main();
    const Vector2 phone = std::exchange(device.screenSize, pixels);
    camera.object->SetPosition(WhereToLook(level, camera.Size() / 5));
    camera.SetSize(camera.Size() * partSeen * Closeness(level));
    bool isDrawn = painter.Begin(pixels, camera.WorldToScreen(), camera.background);
    if (isDrawn) {
        scene.Draw(painter);
        isDrawn = painter.Read().SavePng(file);
        painter.End();
    }
    device.screenSize = phone;
    return isDrawn;
}

bool IsFresh(const fs::path& picture, const fs::path& levelFolder) {
    if (!fs::exists(picture)) return false;
    for (auto& file : fs::recursive_directory_iterator(levelFolder))
        if (file.last_write_time() > fs::last_write_time(picture)) return false;
    return true;
}

}  // namespace

int main(int count, char** arguments) {
    if (count < 3) {
        std::cerr << "card_pictures OUT_FOLDER DATA_FOLDER [DATA_FOLDER...]\n";
        return 2;
    }
    const fs::path out = fs::path(arguments[1]) / "art" / "cards";
    fs::create_directories(out);
    Startup::Prepare({.dataFolders = {arguments + 2, arguments + count}});
    Startup::LaunchToMenu();
    auto& game = *DavirGameCtrl::Instance;
    game.UIController->object->Hide();

    Painter painter;
    bool isDone = true;
    int taken = 0;
    for (auto& card : LevelFolders::ReadCards()) {
        const fs::path picture = out / PictureName(card);
        const auto level = Files::Find(LevelFolders::File(LevelFolders::Of(card.level)));
        if (card.level.draft || !level || IsFresh(picture, fs::path(*level).parent_path())) continue;
        // Loaded but not begun: an opening scene would cover the room.
        game.LevelCtrl->LoadNewLevel(
            card.level, [](bool) {}, false);
        Startup::Step(30);
        auto current = DavirGameCtrl::CurrentLevel();
        isDone &= current && TakePicture(painter, *current->object, picture);
        ++taken;
    }
    if (taken) std::cerr << taken << " cards made\n";
    Startup::Shutdown();
    return isDone ? 0 : 1;
}
