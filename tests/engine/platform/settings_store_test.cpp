#include "engine/platform/settings_store.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <functional>
#include <random>

#include "engine/base/files.h"

namespace fs = std::filesystem;

class SettingsStoreTest : public testing::Test {
  protected:
    void SetUp() override {
        folder = fs::temp_directory_path() / ("settings_" + std::to_string(getpid()));
        fs::create_directories(folder);
        path = folder / "settings.db";
    }
    void TearDown() override { fs::remove_all(folder); }

    fs::path folder;
    std::string path;
};

TEST_F(SettingsStoreTest, RemembersEveryKindAcrossRuns) {
    {
        SettingsStore store;
        store.Open(path);
        store.SetInt("coins", -7);
        store.SetFloat("volume", 0.1f);
        store.SetText("name", std::string("Zoë\0'; DROP TABLE settings; --", 30));
        store.SetInt("gone", 1);
        store.Flush();
        store.Delete("gone");
        store.SetInt("coins", 12);
    }
    SettingsStore store;
    store.Open(path);
    EXPECT_EQ(store.GetInt("coins"), 12);
    EXPECT_EQ(store.GetFloat("volume"), 0.1f);
    EXPECT_EQ(store.GetText("name"), std::string("Zoë\0'; DROP TABLE settings; --", 30));
    EXPECT_FALSE(store.Has("gone"));
    EXPECT_EQ(store.GetInt("gone", 5), 5);
    EXPECT_EQ(store.GetText("coins", "a number"), "a number");
}

TEST_F(SettingsStoreTest, ShippedValuesAnswerUntilTheKeyIsStored) {
    std::ofstream(folder / "shipped.yaml") << "lives: 3\nspeed: 2\nname: 007\n";
    Files::SetDataFolders({folder});
    SettingsStore store;
    store.UseDefaults("shipped.yaml");
    store.Open(path);
    EXPECT_EQ(store.GetInt("lives", 9), 3);
    EXPECT_EQ(store.GetFloat("speed", 9), 2);
    EXPECT_EQ(store.GetText("name"), "007");
    EXPECT_EQ(store.GetInt("other", 9), 9);
    store.SetInt("lives", 0);
    EXPECT_EQ(store.GetInt("lives", 9), 0);
    Files::SetDataFolders({});
}

TEST_F(SettingsStoreTest, NoKillLosesWhatWasSetAFrameBefore) {
    std::mt19937 random(7);
    int started = 0;
    for (int kill = 0; kill < 100; ++kill) {
        int frames[2];
        ASSERT_EQ(pipe(frames), 0);
        pid_t player = fork();
        if (player == 0) {
            SettingsStore store;
            store.Open(path);
            for (int frame = started + 1;; ++frame) {
                store.SetInt("frame", frame);
                store.SetText("again", std::to_string(frame));
                store.Flush();
                if (frame % 50 == 0) store.Checkpoint();
                if (write(frames[1], &frame, sizeof frame) != sizeof frame) _exit(1);
            }
        }
        close(frames[1]);
        int seen = 0;
        ASSERT_EQ(read(frames[0], &seen, sizeof seen), ssize_t(sizeof seen));
        usleep(std::uniform_int_distribution(0, 3000)(random));
        ::kill(player, SIGKILL);
        waitpid(player, nullptr, 0);
        while (read(frames[0], &seen, sizeof seen) == sizeof seen) {
        }
        close(frames[0]);

        SettingsStore store;
        store.Open(path);
        started = store.GetInt("frame");
        ASSERT_GE(started, seen);
        ASSERT_EQ(store.GetText("again"), std::to_string(started)) << "half a frame was kept";
    }
}

TEST_F(SettingsStoreTest, ADamagedStoreIsSetAsideAndPlayGoesOn) {
    auto fill = [&] {
        SettingsStore store;
        store.Open(path);
        for (int i = 0; i < 500; ++i) store.SetText("key" + std::to_string(i), std::string(40, 'x'));
    };
    fill();
    std::string whole = *Files::Read(path);
    std::string holed = whole;
    holed.replace(whole.size() / 2, 3000, 3000, '\x5a');

    for (const std::string& damaged : {std::string("no database at all"), holed, whole.substr(0, whole.size() / 2)}) {
        fs::remove_all(folder);
        Files::Write(path, damaged);
        {
            SettingsStore store;
            store.Open(path);
            EXPECT_FALSE(store.Has("key1"));
            store.SetInt("level", 3);
        }
        SettingsStore store;
        store.Open(path);
        EXPECT_EQ(store.GetInt("level"), 3);
        EXPECT_EQ(Files::Read(path + ".damaged"), damaged);
    }
}

TEST_F(SettingsStoreTest, WithoutAPlaceToWriteItStillAnswers) {
    SettingsStore store;
    store.Open(folder / "missing" / "settings.db");
    store.SetInt("coins", 3);
    store.Flush();
    EXPECT_EQ(store.GetInt("coins"), 3);
}

TEST(Setting, ReadsLikeAVariable) {
    settings.DeleteAll();
    Setting<int> wins{"wins", 2};
    Setting<bool> isNew{"is_new", true};
    Setting<std::string> order{"order", "1,2"};
    EXPECT_EQ(wins, 2);
    EXPECT_TRUE(isNew);
    wins = wins + 1;
    isNew = false;
    order = "2,1";
    EXPECT_EQ(settings.GetInt("wins"), 3);
    EXPECT_FALSE(isNew);
    EXPECT_EQ(order.Get(), "2,1");

    settings.SetInt("is_new", 2);
    EXPECT_FALSE(isNew) << "only 1 is true";
    settings.DeleteAll();
}

TEST_F(SettingsStoreTest, AStoreOfAnotherShapeIsSetAside) {
    // Renames a column in the stored schema.
    {
        SettingsStore store;
        store.Open(path);
    }
    std::string bytes = *Files::Read(path);
    bytes.replace(bytes.find("value)"), 5, "other");
    Files::Write(path, bytes);
    {
        SettingsStore store;
        store.Open(path);
        store.SetInt("coins", 3);
    }
    EXPECT_TRUE(fs::exists(path + ".damaged"));
    SettingsStore store;
    store.Open(path);
    EXPECT_EQ(store.GetInt("coins"), 3);
}

TEST_F(SettingsStoreTest, WhatIsStoredIsReadWhereNothingCanBeWritten) {
    auto fillDisk = [] {
        signal(SIGXFSZ, SIG_IGN);
        const rlimit noRoom{0, 0};
        return setrlimit(RLIMIT_FSIZE, &noRoom) == 0;
    };
    auto loseRights = [&] {
        fs::permissions(folder.parent_path(), fs::perms::group_exec | fs::perms::others_exec, fs::perm_options::add);
        for (auto& file : fs::directory_iterator(folder)) fs::permissions(file, fs::perms(0444));
        fs::permissions(folder, fs::perms(0555));
        constexpr uid_t nobody = 65534;
        return geteuid() != 0 || setuid(nobody) == 0;
    };
    auto succeedsInChild = [](const std::function<bool()>& work) {
        const pid_t child = fork();
        if (child == 0) _exit(work() ? 0 : 1);
        int status = -1;
        waitpid(child, &status, 0);
        return status == 0;
    };
    // After a kill the newest values are in the journal alone.
    for (bool wasKilled : {false, true}) {
        for (std::function<bool()> hinder : {std::function<bool()>(fillDisk), {loseRights}}) {
            fs::permissions(folder, fs::perms::owner_all, fs::perm_options::add);
            for (auto& file : fs::directory_iterator(folder)) fs::remove(file);
            ASSERT_TRUE(succeedsInChild([&] {
                SettingsStore store;
                store.Open(path);
                store.SetInt("stars", 7);
                store.Flush();
                if (wasKilled) _exit(0);
                return true;
            }));
            EXPECT_TRUE(succeedsInChild([&] {
                SettingsStore store;
                if (!hinder()) return false;
                store.Open(path);
                return store.GetInt("stars") == 7;
            })) << (wasKilled ? "after a kill" : "after a clean exit");
        }
    }
    fs::permissions(folder, fs::perms::owner_all, fs::perm_options::add);
}
