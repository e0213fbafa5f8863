/*
 * Hooks a listener into googletest that empties the shared engine state around each test and turns
 * logged errors into failures. Collect gathers error texts as they are logged, TakeErrors hands
 * them over and notes the log's own count, and the end of a test compares that count with the
 * current one. Higher layers add their resets to a list that ResetWorld runs last.
 */
#include "tests/support/world.h"

#include <gtest/gtest.h>

#include <mutex>
#include <utility>
#include <vector>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/platform/device.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/scene.h"
#include "engine/screen/display.h"
#include "engine/screen/input.h"

namespace {

// A local static exists from the first call on, so other files can register from their own static
// initialisers in whatever order these run.
std::vector<void (*)()>& LayerResets() {
    static std::vector<void (*)()> resets;
    return resets;
}

std::mutex errorsLock;
std::string errors;
int errorsTaken = 0;  // counted apart from the texts, which a test with its own log listener does not collect

void Collect(LogLevel level, std::string_view text) {
    std::lock_guard lock(errorsLock);
    if (level == LogLevel::Error) errors += std::string(text) + "\n";
}

class WorldKeeper : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        ListenToLog(Collect);
        ResetWorld();
        SeedRandom(1);
    }
    // The world is emptied before the counts are compared, so errors logged while things are torn
    // down fail the test too.
    void OnTestEnd(const testing::TestInfo&) override {
        ResetWorld();
        EXPECT_EQ(gameTime.Holders(), "") << "the time stands still for good";
        if (LoggedErrors() != errorsTaken)
            ADD_FAILURE() << "Errors were logged. If the test means them, call ExpectErrors() from "
                             "tests/support/world.h.\n"
                          << TakeErrors();
        ListenToLog({});
    }
};
// Runs before main. The listeners take ownership of the keeper.
const bool isAdded = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new WorldKeeper);
    return true;
}();

}  // namespace

void ResetWorld() {
    scene.Clear();
    input.Clear();
    display.ReserveStrips(0, 0);
    display.SetWindowSize({1080, 1920});
    device.acceleration = {0, -1, 0};
    device.isCharging = false;
    settings.DeleteAll();
    Files::SetDataFolders({});
    for (auto reset : LayerResets()) reset();
}

bool AddToWorldReset(void (*reset)()) {
    LayerResets().push_back(reset);
    return true;
}

std::string TakeErrors() {
    std::lock_guard lock(errorsLock);
    errorsTaken = LoggedErrors();
    return std::exchange(errors, "");
}

void ExpectErrors(std::initializer_list<std::string_view> parts) {
    const std::string logged = TakeErrors();
    for (auto part : parts)
        if (logged.find(part) == logged.npos) ADD_FAILURE() << "no error says \"" << part << "\"; logged:\n" << logged;
}
