// Levels whose scenes count in frames, on a phone that draws half as many.
#include "app/play/play.h"
#include "core/player/level_folders.h"
#include "tests/support/game_test.h"

TEST(SlowPhone, LevelsAreWonAsUsual) {
    for (const std::string folder : {"Level/Level40", "Level/Level43", "Level/Level71", "Level/Level85",
                                     "HomeDecor/Level75", "HomeDecor/Level76", "HomeDecor/Level89"}) {
        SCOPED_TRACE(folder);
        Startup::Prepare({.dataFolders = {"data", "build/made"}, .screenSize = {540, 960}, .framesPerSecond = 30});
        Startup::Launch({.level = folder});
        EXPECT_TRUE(Play({.file = *Files::Find(LevelFolders::File(folder, "win.play"))}).Run());
        ResetWorld();
    }
}
