// Takes two pictures of each level of the catalogue, for its card in the menu: as it begins, and as its win.play ends.
//
//     card_pictures OUT_FOLDER CODE_FOLDER DATA_FOLDER [DATA_FOLDER...]
//
// Only what has changed since is taken again: a level's own folder or code, or the pictures that many levels show. A
// level may bring its own: `linkSprite` in its card.yaml.
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <iostream>
#include <thread>

#include "app/play/play.h"
#include "app/startup.h"
#include "core/acting/by_default.h"
#include "core/davir_game_ctrl.h"
#include "core/level/level.h"
#include "core/player/level_folders.h"
#include "engine/animation/skeleton.h"
#include "engine/base/files.h"
#include "engine/base/random.h"
#include "engine/graphics/occlusion.h"
#include "engine/graphics/painter.h"
#include "engine/platform/device.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/scene.h"
#include "engine/screen/input.h"

namespace fs = std::filesystem;

namespace {

constexpr Vector2 pixels = {252, 248};  // of the card's window
constexpr Vector2 phone = {540, 960};   // the plays aim by its pixels
constexpr float partSeen = 0.44f;       // of what it shows of the level as it begins
constexpr unsigned sameForAll = 7;      // seed: no picture depends on which others are taken

/// What of the world a picture shows.
struct View {
    Vector2 middle;
    float halfHeight;
};

/// As an empty object of this name in the level says; its scale may bring the viewer nearer.
std::optional<View> OwnView(const Object& level, const char* name, float halfHeight) {
    auto view = level.FindBelow(name);
    if (!view) return {};
    return View{view->Position(), halfHeight * view->LocalScale().x};
}

/// Around the first character, or the middle of the room. Rooms that are larger than others are seen from further off.
View BeginningOf(const Object& level) {
    const float halfHeight = Camera::Main()->Size() * partSeen, distance = Camera::Main()->Size() / 5;
    if (auto own = OwnView(level, "CardView", halfHeight)) return *own;
    auto people = level.GetAllBelow<Skeleton>(false);
    if (people.empty()) return {Vector2{0, -0.6f} * distance, halfHeight};
    const Vector2 place = people[0]->Bounds().Center() / distance;
    return {Vector2{std::clamp(place.x, -0.6f, 0.6f), std::clamp(place.y + 0.3f, -2.0f, 2.0f)} * distance, halfHeight};
}

/// Of the figures that nothing covers.
std::vector<Rect> WhoIsSeen(const Object& level) {
    std::vector<Rect> bodies;
    for (auto somebody : level.GetAllBelow<Skeleton>(false)) {
        const Rect body = somebody->Bounds();
        const Vector2 chest = body.Center(), face = {chest.x, (chest.y + body.max.y) / 2};
        if (Acting::ThingAt(level, face) == somebody || Acting::ThingAt(level, chest) == somebody)
            bodies.push_back(body);
    }
    return bodies;
}

float SharedArea(const Rect& a, const Rect& b) {
    const Vector2 size = Common(a, b).Size();
    return std::max(size.x, 0.f) * std::max(size.y, 0.f);
}

/// As wide as the phone, and at its middle, or so much higher or lower as shows more of the people.
View EndingOf(const Object& level) {
    const Rect seen = Camera::Main()->View();
    const Vector2 size = {seen.Size().x, seen.Size().x * pixels.y / pixels.x};
    if (auto own = OwnView(level, "EndingView", size.y / 2)) return *own;
    const auto people = WhoIsSeen(level);
    auto seenIn = [&](const Rect& view) {
        float all = 0;
        for (auto& body : people) all += SharedArea(body, view);
        return all;
    };
    constexpr float worthOfMiddle = 0.3f;  // of all that can be seen of them
    const float farthest = (seen.Size().y - size.y) / 2;
    Vector2 best = seen.Center();
    float most = seenIn(Rect::Around(best, size));
    for (float part = -1; part < 1.01f; part += 0.05f) {
        const Vector2 middle = seen.Center() + Vector2{0, part * farthest};
        const float worth = seenIn(Rect::Around(middle, size)) - std::abs(part) * worthOfMiddle * seenIn(seen);
        if (worth > most) best = middle;
        most = std::max(most, worth);
    }
    return {best, size.y / 2};
}

/// In a room only what is said stands in boxes; on a card nobody could read it.
void HideSpeech(const Object& level) {
    level.Visit(false, [](const Object& object) {
        if (object.GetBox()) const_cast<Object&>(object).Hide();
    });
}

/// The level's current frame without the interface.
bool TakePicture(Painter& painter, const Object& level, const View& view, const fs::path& file) {
    HideSpeech(level);
    UICtrl::Instance->object->Hide();
    auto& camera = *Camera::Main();
    device.screenSize = pixels;
    camera.object->SetPosition(view.middle);
    camera.SetSize(view.halfHeight);
    bool isDrawn = painter.Begin(pixels, camera.WorldToScreen(), camera.background);
    if (isDrawn) {
        scene.Draw(painter);
        isDrawn = painter.Read().SavePng(file);
        painter.End();
    }
    device.screenSize = phone;
    UICtrl::Instance->object->Show();
    return isDrawn;
}

bool TakeBeginning(Painter& painter, const DataOfLevel& level, const fs::path& file) {
    SeedRandom(sameForAll);
    // Loaded but not begun: an opening scene would cover the room.
    DavirGameCtrl::Instance->LevelCtrl->LoadNewLevel(level, [](bool) {}, false);
    Startup::Step(30);
    auto current = DavirGameCtrl::CurrentLevel();
    return current && TakePicture(painter, *current->object, BeginningOf(*current->object), file);
}

/// The frame in which the card of the win opens. A level whose win.play fails, as while it is being changed, keeps the
/// picture that it has.
void TakeEnding(Painter& painter, const DataOfLevel& level, const fs::path& file) {
    const std::string folder = LevelFolders::Of(level);
    const auto play = Files::Find(LevelFolders::File(folder, "win.play"));
    if (!play) return;
    input.Cancel();  // of a play that has failed
    UICtrl::Instance->CloseAllPopups();
    settings.DeleteAll();  // a play expects a new player
    UserData::Forget();
    SeedRandom(sameForAll);
    Startup::EnterLevel(folder);
    bool isTaken = false;
    Play({.file = *play,
          .afterFrame =
              [&] {
                  if (isTaken || !UICtrl::Instance->IsOpen(PopupState::Win)) return;
                  const Object& won = *DavirGameCtrl::CurrentLevel()->object;
                  isTaken = TakePicture(painter, won, EndingOf(won), file);
              }})
        .Run();
}

/// Of a file, or of anything in a folder.
fs::file_time_type LastChange(const fs::path& place) {
    auto last = fs::last_write_time(place);
    if (fs::is_directory(place))
        for (auto& entry : fs::recursive_directory_iterator(place)) last = std::max(last, entry.last_write_time());
    return last;
}

/// When what a level's pictures show was last changed.
class Changes {
  public:
    Changes(const fs::path& code, const fs::path& data) {
        for (auto shared : {"art/props", "art/rooms", "characters", "clips.yaml", "effects"})
            ofAll = std::max(ofAll, LastChange(data / shared));
        for (auto& file : fs::recursive_directory_iterator(code)) {
            // The class of a level begins with the name of its folder: "// Level/Level81: Goat yoga".
            std::string slashes, folder;
            std::ifstream(file.path()) >> slashes >> folder;
            if (folder.ends_with(':')) folder.pop_back();
            auto [last, isNew] = ofCode.emplace(folder, file.last_write_time());
            last->second = std::max(last->second, file.last_write_time());
        }
    }
    fs::file_time_type Last(const std::string& folder) const {
        const fs::path level = *Files::Find(LevelFolders::File(folder));
        const auto ofFolder = std::max(ofAll, LastChange(level.parent_path()));
        const auto code = ofCode.find(folder);
        return code == ofCode.end() ? ofFolder : std::max(ofFolder, code->second);
    }

  private:
    fs::file_time_type ofAll = fs::file_time_type::min();  // of what many levels show
    std::map<std::string, fs::file_time_type> ofCode;      // by the level's folder
};

/// Every so manieth level's pictures, where they are due.
bool TakeShare(unsigned first, unsigned every, const fs::path& out, const Changes& changes,
               const std::vector<std::string>& dataFolders) {
    Startup::Prepare({.dataFolders = dataFolders, .screenSize = phone});
    Startup::LaunchToMenu();
    Painter painter;
    bool isDone = true;
    unsigned number = 0;
    for (auto& [level, cardFolder] : LevelFolders::ReadCards()) {
        const std::string folder = LevelFolders::Of(level);
        if (number++ % every != first || level.draft || !Files::Find(LevelFolders::File(folder))) continue;
        auto isDue = [&](const fs::path& picture) {
            return !fs::exists(picture) || fs::last_write_time(picture) < changes.Last(folder);
        };
        const fs::path beginning = out / (LevelFolders::CardPicture(level, false) + ".png");
        const fs::path ending = out / (LevelFolders::CardPicture(level, true) + ".png");
        if (isDue(beginning)) isDone &= TakeBeginning(painter, level, beginning);
        if (isDue(ending)) TakeEnding(painter, level, ending);
    }
    Startup::Shutdown();
    return isDone;
}

}  // namespace

int main(int count, char** arguments) {
    if (count < 4) {
        std::cerr << "card_pictures OUT_FOLDER CODE_FOLDER DATA_FOLDER [DATA_FOLDER...]\n";
        return 2;
    }
    const fs::path out = fs::path(arguments[1]) / "art" / "cards";
    fs::create_directories(out);
    const Changes changes(arguments[2], arguments[3]);
    // The game plays one level at a time, thus a game for each core.
    const unsigned games = std::max(1u, std::thread::hardware_concurrency());
    for (unsigned game = 0; game < games; ++game)
        if (fork() == 0) return TakeShare(game, games, out, changes, {arguments + 3, arguments + count}) ? 0 : 1;
    bool isDone = true;
    for (int result; wait(&result) > 0;) isDone &= result == 0;
    return isDone ? 0 : 1;
}
