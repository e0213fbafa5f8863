// A level may be left at any moment, and nothing of it stays behind.
#include <gtest/gtest.h>

#include <set>

#include "core/audio/audio_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "core/player/user_data.h"
#include "engine/animation/tween.h"
#include "engine/base/files.h"
#include "engine/base/random.h"
#include "engine/platform/device.h"
#include "engine/platform/input.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"

namespace {

void Frames(int count) {
    while (count--) {
        device.Step(1 / 60.0);
        scene.Frame(1 / 60.0);
    }
}

struct Left {
    size_t waits, tweens;
    std::multiset<std::string> objects;
    std::vector<std::string> sounds;
    Vector2 camera;
    bool operator==(const Left&) const = default;
};

Left WhatIsThere() {
    std::multiset<std::string> objects;
    auto isKeptInPool = [](const Object& object) {
        return !object.IsActive() && object.Path().starts_with("Game/Pools");
    };
    scene.Root().Visit(true, [&](const Object& object) {
        if (!isKeptInPool(object)) objects.insert(object.Path());
    });
    return {::waits.Count(), ::tweens.Count(), objects, Sound::Playing(), Camera::Main()->object->Position()};
}

std::ostream& operator<<(std::ostream& out, const Left& left) {
    out << left.waits << " waits, " << left.tweens << " tweens, sounds:";
    for (auto& sound : left.sounds) out << " " << sound;
    out << ", objects:";
    for (auto& object : left.objects) out << "\n    " << object;
    return out;
}

/// Enters through the controller alone: the menu has motions of its own.
void PlaySomewhat(const DataOfLevel& level) {
    auto& controller = *DavirGameCtrl::Instance->LevelCtrl;
    UICtrl::Instance->ShowScreen(ScreenState::GamePlay);
    auto begin = [&](bool isLoaded) {
        ASSERT_TRUE(isLoaded);
        controller.Begin();
    };
    if (level.gameModeState == GameModeState::Story)
        controller.LoadNewLevelStory(level, begin, false);
    else
        controller.LoadNewLevel(level, begin, false);

    auto anywhere = [] { return Vector2{RandomFloat(0, 1080), RandomFloat(200, 1500)}; };
    for (int touches = RandomInt(0, 12); touches-- && controller.currentLevel;) {
        input.Press(0, anywhere());
        Frames(3);
        input.Move(0, anywhere());
        Frames(RandomInt(2, 20));
        input.Release(0, anywhere());
        Frames(RandomInt(1, 60));
    }
    if (RandomInt(0, 2) == 0 && controller.currentLevel) controller.OnSkipLevel();
    Frames(RandomInt(0, 200));
}

TEST(Leaving, ALevelAtAnyMomentLeavesNothingBehind) {
    Files::SetDataFolders({"data", "build/made"});
    device.UseSteppedClock(0);
    device.screenSize = {1080, 1920};
    settings.DeleteAll();
    UserData::Forget();
    Instantiate("scenes/game.yaml", scene.Root());
    Frames(60);
    auto& catalogue = *DavirGameCtrl::Instance->DataController;
    auto levels = catalogue.levels.data;
    levels.insert(levels.end(), catalogue.levelStorys.data.begin(), catalogue.levelStorys.data.end());

    auto leave = [] {
        while (auto popup = UICtrl::Instance->GetPopup<PopupUI>()) UICtrl::Instance->ClosePopup(popup);
        DavirGameCtrl::Instance->LevelCtrl->UnloadLevel();
        UICtrl::Instance->DeactivateAllScreen();
        gameTime.scale = 1;
        input.Clear();
        Frames(60);  // the screen's own small motions end
    };
    PlaySomewhat(levels.at(0));  // the screens that stay are there from now on
    leave();
    const Left before = WhatIsThere();
    for (int moment = 0; moment < 100; ++moment) {
        SeedRandom(unsigned(moment));
        auto& level = levels[size_t(moment) % levels.size()];
        PlaySomewhat(level);
        leave();
        ASSERT_EQ(WhatIsThere(), before) << "after level " << level.Id << " with luck " << moment;
    }
    scene.Clear();
    Files::SetDataFolders({});
}

}  // namespace
