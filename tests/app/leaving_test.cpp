// A level may be left at any moment, and nothing of it stays behind.
#include <gtest/gtest.h>

#include <set>

#include "app/startup.h"
#include "core/audio/audio_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "core/level/level.h"
#include "core/player/level_folders.h"
#include "engine/animation/tween.h"
#include "engine/base/random.h"
#include "engine/scene/scene.h"
#include "engine/screen/input.h"

namespace {

// A snapshot of what a level could leave running or standing, taken before and after each visit
// and compared as a whole.
struct Left {
    size_t waits, tweens;
    // Paths can repeat, and a multiset notices a second object of the same path where a set would
    // not.
    std::multiset<std::string> objects;
    std::vector<std::string> sounds;
    Vector2 camera;
    bool operator==(const Left&) const = default;
};

Left WhatIsThere() {
    std::multiset<std::string> objects;
    // Inactive objects in the pools are waiting for reuse, so their number may grow with play. A
    // pooled object that is still active counts as left behind.
    auto isKeptInPool = [](const Object& object) {
        return !object.IsActive() && object.Path().starts_with("Game/Pools");
    };
    scene.Root().Visit(true, [&](const Object& object) {
        if (!isKeptInPool(object)) objects.insert(object.Path());
    });
    return {::waits.Count(), ::tweens.Count(), objects, Sound::Playing(), Camera::Main()->object->Position()};
}

// Lets a failed comparison print both snapshots readably, with each object on its own line.
std::ostream& operator<<(std::ostream& out, const Left& left) {
    out << left.waits << " waits, " << left.tweens << " tweens, sounds:";
    for (auto& sound : left.sounds) out << " " << sound;
    out << ", objects:";
    for (auto& object : left.objects) out << "\n    " << object;
    return out;
}

void PlaySomewhat(const std::string& level) {
    auto& controller = *DavirGameCtrl::Instance->LevelCtrl;
    // Leaves only this helper when it fails; the caller goes on.
    ASSERT_TRUE(Startup::EnterLevel(level));

    auto anywhere = [] { return Vector2{RandomFloat(0, 1080), RandomFloat(200, 1500)}; };
    // The level can end under these touches, so its presence is checked before each one.
    for (int touches = RandomInt(0, 12); touches-- && controller.currentLevel;) {
        input.Press(0, anywhere());
        Startup::Step(3);
        input.Move(0, anywhere());
        Startup::Step(RandomInt(2, 20));
        input.Release(0, anywhere());
        Startup::Step(RandomInt(1, 60));
    }
    if (RandomInt(0, 2) == 0 && controller.currentLevel) controller.OnSkipLevel();
    Startup::Step(RandomInt(0, 200));
}

TEST(Leaving, ALevelAtAnyMomentLeavesNothingBehind) {
    // Without the menu, which has motions of its own.
    Startup::Prepare({.dataFolders = {"data", "build/made"}});
    Startup::LoadGameAlone();
    Startup::Step(60);
    const auto levels = LevelFolders::All();

    auto leave = [] {
        // Closing takes effect at the end of a frame. Without the step, GetPopup would find the
        // same popup again and the loop would not end.
        while (auto popup = UICtrl::Instance->GetPopup<PopupUI>()) {
            UICtrl::Instance->ClosePopup(popup);
            Startup::Step();  // it is destroyed at the end of the frame
        }
        DavirGameCtrl::Instance->LevelCtrl->UnloadLevel();
        AudioCtrl::Instance().PlayMusic("BG1", 0.25f, true);  // an event's levels have another
        UICtrl::Instance->DeactivateAllScreen();
        input.Clear();
        Startup::Step(60);  // the screen's own small motions end
    };
    PlaySomewhat(levels.at(0));  // the screens that stay are there from now on
    leave();
    // The measure is taken after one visit, not before it, so that what the first level creates
    // for good is not held against later ones.
    const Left before = WhatIsThere();
    // At least 100 rounds, and at least one for each level. With 40 levels, round 45 plays
    // levels[5] with seed 45.
    for (size_t moment = 0; moment < std::max<size_t>(100, levels.size()); ++moment) {
        // The seed printed on failure gives the same random choices again.
        SeedRandom(unsigned(moment));
        auto& level = levels[moment % levels.size()];
        PlaySomewhat(level);
        leave();
        ASSERT_EQ(WhatIsThere(), before) << "after " << level << " with seed " << moment;
        // A level left while paused must not leave time standing still.
        ASSERT_FALSE(gameTime.IsStill()) << "after " << level << " with seed " << moment;
    }
}

}  // namespace
