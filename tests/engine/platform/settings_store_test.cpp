/*
 * A store is opened on a file in a folder of its own, filled, closed or killed, and opened again
 * to see what it kept. Kills are real: a child process sets values and leaves without closing, so
 * the newest values are only in the journal beside the file. Other tests spoil the bytes, limit
 * the space, take away the rights or change the table from a second connection. In each case the
 * store has to answer with what can still be had, and save again as soon as it can.
 */
#include "engine/platform/settings_store.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sqlite3.h>
#include <sys/ptrace.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <random>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"

namespace fs = std::filesystem;

/// The fifth of every database, as on a worn disk.
class UnreadablePage {
  public:
    // The replacement is made in SQLite's table of system calls, which the whole process shares,
    // so it affects each database read while this object lives. Passing null puts the usual call
    // back.
    UnreadablePage() { vfs->xSetSystemCall(vfs, "pread64", reinterpret_cast<sqlite3_syscall_ptr>(Read)); }
    ~UnreadablePage() { vfs->xSetSystemCall(vfs, "pread64", nullptr); }

  private:
    static ssize_t Read(int file, void* bytes, size_t size, off_t at) {
        // Only a read that begins exactly at byte 16384 fails, which is the fifth page of 4096
        // bytes. Everything else goes to the real pread.
        if (at != 4 * 4096) return pread(file, bytes, size, at);
        errno = EIO;
        return -1;
    }
    // Initialised before the body of the constructor runs, which already needs it.
    sqlite3_vfs* const vfs = sqlite3_vfs_find(nullptr);
};

class SettingsStoreTest : public testing::Test {
  protected:
    void SetUp() override {
        // The process number keeps test programs that run side by side apart. A forked child does
        // not set up again and so uses the folder of its parent.
        folder = fs::temp_directory_path() / ("settings_" + std::to_string(getpid()));
        fs::create_directories(folder);
        path = folder / "settings.db";
    }
    void TearDown() override { fs::remove_all(folder); }

    /// In each file, as on a full disk.
    static void LeaveRoom(rlim_t bytes) {
        // A write beyond the limit raises this signal, which would end the process. When it is
        // ignored, the write fails with an error instead.
        signal(SIGXFSZ, SIG_IGN);
        rlimit room{};
        getrlimit(RLIMIT_FSIZE, &room);
        // Only the soft limit changes, so the same process can raise it again later, up to the
        // hard one.
        room.rlim_cur = std::min(bytes, room.rlim_max);
        setrlimit(RLIMIT_FSIZE, &room);
    }
    // Works through a connection of its own, beside any store that has the file open.
    static void Execute(const std::string& file, const char* sql) {
        sqlite3* database = nullptr;
        sqlite3_open(file.c_str(), &database);
        EXPECT_EQ(sqlite3_exec(database, sql, nullptr, nullptr, nullptr), SQLITE_OK) << sqlite3_errmsg(database);
        sqlite3_close(database);
    }
    /// In a process of its own. Whether it could save.
    bool PlayUntilKilled(int stars) const {
        const pid_t player = fork();
        if (player == 0) {
            SettingsStore store;
            store.Open(path);
            store.SetInt("stars", stars);
            store.Flush();
            // Leaves without running the destructor of the store, so nothing is tidied up and the
            // journal stays as after a kill. The exit code tells the parent whether saving worked.
            _exit(store.CanSave() ? 0 : 1);
        }
        // If waiting fails, the -1 remains and counts as not saved.
        int status = -1;
        waitpid(player, &status, 0);
        return status == 0;
    }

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
        // This and the next line come after the last Flush, so the destructor has to save them.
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
    // A value set as an int does not answer as text, so the fallback comes back.
    EXPECT_EQ(store.GetText("coins", "a number"), "a number");

    // What Write stores can be read as text and, if all of it is a number, as a number too. "3,7"
    // is not one, so GetFloat gives its fallback 9 and not 3.
    for (auto value : {"3", "0.5", "3,7"}) {
        store.Write("list", value);
        EXPECT_EQ(store.GetText("list"), value);
        EXPECT_EQ(store.Written("list"), value);
        EXPECT_EQ(store.GetFloat("list", 9), value == std::string("3") ? 3 : value == std::string("0.5") ? 0.5f : 9);
    }
    store.Write("list", "4");
    EXPECT_EQ(store.GetInt("list"), 4);
}

TEST_F(SettingsStoreTest, ShippedValuesAnswerUntilTheKeyIsStored) {
    std::ofstream(folder / "shipped.yaml") << "lives: 3\nspeed: 2\nname: 007\n";
    Files::SetDataFolders({folder});
    SettingsStore store;
    store.UseDefaults("shipped.yaml");
    store.Open(path);
    EXPECT_EQ(store.GetInt("lives", 9), 3);
    EXPECT_EQ(store.GetFloat("speed", 9), 2);
    // Stays text with its zeros and does not become 7.
    EXPECT_EQ(store.GetText("name"), "007");
    EXPECT_EQ(store.GetInt("other", 9), 9);
    EXPECT_EQ(store.Written("lives"), "3");
    EXPECT_FALSE(store.Written("other"));
    // A stored 0 counts as stored and hides the shipped 3.
    store.SetInt("lives", 0);
    EXPECT_EQ(store.GetInt("lives", 9), 0);
    EXPECT_EQ(store.Written("lives"), "0");
    store.SetFloat("speed", 0.1f);
    // The shortest text that gives the same float, not the longer digits of its exact value.
    EXPECT_EQ(store.Written("speed"), "0.1");
    // The data folders are shared by the process, and this one is about to be deleted.
    Files::SetDataFolders({});
}

// A child saves a growing number and reports each one through a pipe once it is flushed, until it
// is killed at a random moment. If 41 was reported and the kill came after the flush of 42, the
// store holds 42, which is fine; 40 would mean a loss.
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
                // Done from time to time so that a kill can also fall into a checkpoint.
                if (frame % 50 == 0) store.Checkpoint();
                if (write(frames[1], &frame, sizeof frame) != sizeof frame) _exit(1);
            }
        }
        // The parent must close its own writing end, or the loop that empties the pipe would wait
        // forever after the child is dead.
        close(frames[1]);
        int seen = 0;
        // Waits for the first frame, so that the kill does not come before the store is open.
        ASSERT_EQ(read(frames[0], &seen, sizeof seen), ssize_t(sizeof seen));
        usleep(std::uniform_int_distribution(0, 3000)(random));
        ::kill(player, SIGKILL);
        waitpid(player, nullptr, 0);
        // Empties the pipe. At its end read returns 0 and leaves seen alone, so it holds the last
        // number reported.
        while (read(frames[0], &seen, sizeof seen) == sizeof seen) {
        }
        close(frames[0]);

        SettingsStore store;
        store.Open(path);
        // The next child counts on from here, so an old value cannot pass for a new one.
        started = store.GetInt("frame");
        ASSERT_GE(started, seen);
        // Both keys were set before the same Flush and must be kept or lost together.
        ASSERT_EQ(store.GetText("again"), std::to_string(started)) << "half a frame was kept";
    }
}

TEST_F(SettingsStoreTest, ADamagedStoreIsSetAsideAndWhatItHoldsTakenOver) {
    constexpr int keys = 500;
    // The first run leaves its values in the copy and the second puts newer ones into the store,
    // so a value tells which of the two files it was rescued from.
    const auto change = [&](int value) {
        SettingsStore store;
        store.Open(path);
        for (int i = 0; i < keys; ++i)
            store.SetText("key" + std::to_string(i), NumberText(value) + std::string(40, 'x'));
        if (value == 1) store.KeepCopy();
    };
    change(1);
    change(2);
    const std::string whole = *Files::Read(path), copy = *Files::Read(path + ".copy");
    // Starts from the undamaged bytes of both files each time, so the cases do not add up.
    const auto damage = [&](const std::function<void(std::string&)>& spoil) {
        std::string bytes = whole;
        spoil(bytes);
        Files::Write(path, bytes);
        Files::Write(path + ".copy", copy);
    };
    /// How many values are those of the last run, and of the one before.
    const auto count = [&] {
        SettingsStore store;
        store.Open(path);
        std::array<int, 2> found{};
        for (int i = 0; i < keys; ++i)
            for (int run : {1, 2})
                found[size_t(run - 1)] +=
                    store.GetText("key" + std::to_string(i)) == NumberText(run) + std::string(40, 'x');
        // Written after the rescue, to show that the new store can be saved to; the next opening
        // looks for it.
        store.SetInt("level", 3);
        return found;
    };
    // Fills 3000 bytes in the middle and leaves the length as it was.
    const auto hole = [](std::string& bytes) { bytes.replace(bytes.size() / 2, 3000, 3000, 'Z'); };

    // These two are sound databases without a single setting: one has the right table but no rows,
    // the other lacks the table. Both must count as lost, just like bytes that are no database.
    Execute(folder / "empty", "CREATE TABLE settings (key TEXT PRIMARY KEY, value) WITHOUT ROWID");
    Execute(folder / "other", "CREATE TABLE other (key)");
    for (const std::string& lost : {std::string(), std::string("S"), std::string("no database at all"),
                                    *Files::Read(folder / "empty"), *Files::Read(folder / "other")}) {
        damage([&](auto& bytes) { bytes = lost; });
        EXPECT_EQ(count()[0], keys) << "the copy";
        SettingsStore store;
        store.Open(path);
        EXPECT_EQ(store.GetInt("level"), 3);
    }
    damage([](auto&) {});
    fs::remove(path);
    EXPECT_EQ(count()[0], keys) << "a missing file begins as the copy";
    damage([](auto& bytes) { bytes.resize(bytes.size() / 2); });
    // The half that is left gives the newest values and the copy fills in the rest. The one key at
    // the cut may be missing, so 499 of 500 are enough.
    const auto [older, newest] = count();
    EXPECT_GE(older + newest, keys - 1) << "one was cut in two";
    // The fifth page is written over the seventh. The keys of the overwritten page have to come
    // from the copy, and none may be missing.
    damage([](auto& bytes) { bytes.replace(6 * 4096, 4096, bytes, 4 * 4096, 4096); });
    const auto [fromCopy, fromPages] = count();
    EXPECT_EQ(fromCopy + fromPages, keys) << "a page was written to the wrong place";
    EXPECT_GT(fromPages, keys * 2 / 3);
    damage([](auto&) {});
    {
        const UnreadablePage worn;
        const int whole = count()[1];
        EXPECT_GT(whole, keys * 2 / 3) << "the disk cannot read a page";
        // Fewer than all shows that the page really could not be read; otherwise the check above
        // would prove nothing.
        EXPECT_LT(whole, keys);
    }
    damage(hole);
    EXPECT_GT(count()[1], keys * 2 / 3);
    damage(hole);
    // Removed after damage, which has just written it again.
    fs::remove(path + ".copy");
    EXPECT_GT(count()[1], keys * 2 / 3) << "also without a copy";
    EXPECT_TRUE(fs::exists(path + ".damaged"));

    // A fixed seed, so that a failing round fails again in the next run.
    std::mt19937 random(1);
    for (int home = 0; home < 60; ++home) {
        damage([&](auto& bytes) {
            for (int i = 0; i < 3; ++i) bytes[random() % bytes.size()] = char(random());
        });
        const auto found = count();
        // Each of the three spoiled bytes may cost one key at most, which leaves 497.
        EXPECT_GE(found[0] + found[1], keys - 3) << "home " << home;
    }
}

TEST_F(SettingsStoreTest, AStoreThatWasPutBackWinsOverTheJournalThatOutlivedTheOther) {
    const auto stars = [&] {
        SettingsStore store;
        store.Open(path);
        return store.GetInt("stars");
    };
    EXPECT_TRUE(PlayUntilKilled(1));
    EXPECT_EQ(stars(), 1);
    // The store was opened and closed just before, so the file holds the 1 by itself, without a
    // journal.
    fs::copy(path, folder / "backup");
    EXPECT_TRUE(PlayUntilKilled(2));
    // If there were no journal with the 2 in it, the rest of the test would show nothing.
    ASSERT_GT(fs::file_size(path + "-wal"), 0u);
    fs::copy(folder / "backup", path, fs::copy_options::overwrite_existing);
    std::string logged;
    ListenToLog([&](LogLevel, std::string_view text) { logged = text; });
    EXPECT_EQ(stars(), 1);
    EXPECT_TRUE(logged.starts_with("the settings were replaced"));

    logged = "";
    // The journal now holds only a changed user_version. That belongs to this very file, so it
    // must not be taken for a replaced one, and nothing may be logged.
    if (const pid_t player = fork(); player == 0) {  // killed when it has only numbered its run
        sqlite3* database = nullptr;
        sqlite3_open(path.c_str(), &database);
        _exit(sqlite3_exec(database, "PRAGMA user_version = 7", nullptr, nullptr, nullptr));
    } else {
        waitpid(player, nullptr, 0);
    }
    ASSERT_GT(fs::file_size(path + "-wal"), 0u);
    EXPECT_EQ(stars(), 1);
    EXPECT_EQ(logged, "");
    // The listener refers to a local variable, so it has to go before the test returns.
    ListenToLog({});
}

TEST_F(SettingsStoreTest, OnlyItsOwnerCanReadIt) {
    // The file exists before the store sees it, with wider rights, so the store has to narrow them
    // and not merely create its own files well.
    std::ofstream(path).close();
    fs::permissions(path, fs::perms(0644));
    for (int run = 0; run < 2; ++run) {
        SettingsStore store;
        store.Open(path);
        store.SetText("key", "secret");
        store.Flush();
        // Looked at while the store is open, so that files that exist only during a run are
        // checked too.
        for (auto& file : fs::directory_iterator(folder))
            EXPECT_EQ(file.status().permissions(), fs::perms(0600)) << file.path();
    }
}

TEST_F(SettingsStoreTest, WithoutAPlaceToWriteItStillAnswers) {
    SettingsStore store;
    store.Open(folder / "missing" / "settings.db");
    store.SetInt("coins", 3);
    store.Flush();
    EXPECT_EQ(store.GetInt("coins"), 3);
    EXPECT_FALSE(store.CanSave());
}

TEST(Setting, ReadsLikeAVariable) {
    // The variables work on the settings shared by the whole process, so they are emptied before
    // and after.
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

TEST_F(SettingsStoreTest, WhatATableOfAnotherShapeHoldsIsTakenOver) {
    // The first table lacks the primary key. In the second the columns have other names, and the
    // value is still found.
    for (auto table : {"settings (key TEXT, value)", "settings (name TEXT PRIMARY KEY, number) WITHOUT ROWID"}) {
        fs::remove_all(folder);
        fs::create_directories(folder);
        const std::string sql = std::string("CREATE TABLE ") + table + "; INSERT INTO settings VALUES ('coins', 3)";
        Execute(path, sql.c_str());
        // The first round reads the 3 from the foreign table and stores 4. The second finds the 4,
        // so the new table is in use by then.
        for (int coins : {3, 4}) {
            SettingsStore store;
            store.Open(path);
            EXPECT_EQ(store.GetInt("coins"), coins) << table;
            store.SetInt("coins", coins + 1);
        }
        EXPECT_TRUE(fs::exists(path + ".damaged"));
    }
}

TEST_F(SettingsStoreTest, WhatIsStoredIsReadWhereNothingCanBeWritten) {
    auto fillDisk = [] {
        LeaveRoom(0);
        return true;
    };
    auto loseRights = [&] {
        // The child may go on as another user, who must be able to pass through the temporary
        // folder to reach this one.
        fs::permissions(folder.parent_path(), fs::perms::group_exec | fs::perms::others_exec, fs::perm_options::add);
        for (auto& file : fs::directory_iterator(folder)) fs::permissions(file, fs::perms(0444));
        fs::permissions(folder, fs::perms(0555));
        constexpr uid_t nobody = 65534;
        // Root may write whatever the rights say, so it has to become another user first. That
        // cannot be undone, which is one reason why this runs in a child.
        return geteuid() != 0 || setuid(nobody) == 0;
    };
    auto succeedsInChild = [](const std::function<bool()>& work) {
        const pid_t child = fork();
        // The result travels as the exit code. _exit keeps the child from running the rest of the
        // test program.
        if (child == 0) _exit(work() ? 0 : 1);
        int status = -1;
        waitpid(child, &status, 0);
        return status == 0;
    };
    // After a kill the newest values are in the journal alone.
    for (bool wasKilled : {false, true}) {
        for (std::function<bool()> hinder : {std::function<bool()>(fillDisk), {loseRights}}) {
            // The rights were taken from the folder on disk, so they are still missing after the
            // child has ended and must be given back before the files can be removed.
            fs::permissions(folder, fs::perms::owner_all, fs::perm_options::add);
            for (auto& file : fs::directory_iterator(folder)) fs::remove(file);
            ASSERT_TRUE(succeedsInChild([&] {
                SettingsStore store;
                store.Open(path);
                store.SetInt("stars", 7);
                store.Flush();
                // Skips the destructor of the store. Without a kill the function returns and the
                // store is closed in order.
                if (wasKilled) _exit(0);
                return true;
            }));
            EXPECT_TRUE(succeedsInChild([&] {
                SettingsStore store;
                // The hindrance must be in place before Open, so that the opening itself has to
                // cope with it.
                if (!hinder()) return false;
                store.Open(path);
                return store.GetInt("stars") == 7;
            })) << (wasKilled ? "after a kill" : "after a clean exit");
        }
    }
    // Otherwise TearDown could not delete the files.
    fs::permissions(folder, fs::perms::owner_all, fs::perm_options::add);
}

TEST_F(SettingsStoreTest, ARescueThatIsCutOffAnywhereLosesNothing) {
    constexpr int keys = 300;
    for (int run : {1, 2}) {
        SettingsStore store;
        store.Open(path);
        // Values of the first run are all 1s and those of the second all 2s, so the first
        // character tells where a value came from.
        for (int i = 0; i < keys; ++i) store.SetText("key" + std::to_string(i), std::string(60, char('0' + run)));
        if (run == 1) store.KeepCopy();
    }
    std::string bytes = *Files::Read(path);
    bytes.replace(bytes.size() / 2, 3000, 3000, 'Z');
    Files::Write(path, bytes);

    const pid_t player = fork();
    if (player == 0) {
        // The child lets its parent trace it and stops itself, so the parent is in control before
        // the store is opened.
        ptrace(PTRACE_TRACEME, 0, nullptr, nullptr);
        raise(SIGSTOP);
        SettingsStore store;
        store.Open(path);
        _exit(0);
    }
    // The files as a kill at each system call would leave them.
    std::vector<std::map<std::string, std::string>> kills;
    for (int status = 0; waitpid(player, &status, 0) == player && WIFSTOPPED(status);) {
        std::map<std::string, std::string> files;
        for (auto& file : fs::directory_iterator(folder)) files[file.path().filename()] = *Files::Read(file.path());
        // Most system calls change no file, so a state is kept only if it differs from the last
        // one.
        if (kills.empty() || kills.back() != files) kills.push_back(files);
        // Lets the child run to the next entry into or return from a system call. The loop ends
        // when the child exits instead of stopping.
        ptrace(PTRACE_SYSCALL, player, nullptr, nullptr);
    }
    // Makes sure that the rescue was caught at work and not just seen from its beginning and end.
    EXPECT_GT(kills.size(), 10u);
    for (auto& killed : kills) {
        // The files of the state before must go, or they would mix with the ones written next.
        for (auto& file : fs::directory_iterator(folder)) fs::remove(file);
        for (auto& [name, content] : killed) Files::Write(folder / name, content);
        SettingsStore store;
        store.Open(path);
        int found = 0, newest = 0;
        for (int i = 0; i < keys; ++i) {
            const std::string value = store.GetText("key" + std::to_string(i));
            found += !value.empty();
            newest += value.starts_with('2');
        }
        EXPECT_EQ(found, keys) << "kill " << &killed - &kills[0] << " of " << kills.size();
        // More than 200 of 300 must come from the damaged file. An old copy alone would give all
        // keys but none of the newest values.
        EXPECT_GT(newest, keys * 2 / 3);
    }
}

TEST_F(SettingsStoreTest, WhatCouldNotBeSavedAtTheStartIsSavedLater) {
    const auto damage = [&] {
        std::string bytes = *Files::Read(path);
        bytes.replace(bytes.size() / 2, 3000, 3000, 'Z');
        Files::Write(path, bytes);
    };
    int stars = 0;
    for (bool isDamaged : {false, true}) {
        // None of the three limits has room for the text of 30000 bytes set below, so saving must
        // fail under each of them, though at different points.
        for (rlim_t room : {RLIM_INFINITY, rlim_t(0), rlim_t(4096), rlim_t(20000), RLIM_INFINITY}) {
            SCOPED_TRACE(room);
            SettingsStore store;
            if (isDamaged) damage();
            // Set after the damage is done, because that writes the file too.
            LeaveRoom(room);
            store.Open(path);
            // Carries on from the round before, so it also proves that what was saved late did
            // reach the file.
            EXPECT_EQ(store.GetInt("stars"), stars);
            store.SetInt("stars", ++stars);
            store.SetText("long", std::string(30000, 'x'));
            store.Flush();
            EXPECT_EQ(store.CanSave(), room == RLIM_INFINITY);
            LeaveRoom(RLIM_INFINITY);
            // The store does not have to try again at each Flush, but it must have succeeded
            // within 60 of them.
            for (int frame = 0; frame < 60; ++frame) store.Flush();
            EXPECT_TRUE(store.CanSave());
        }
    }
}

TEST_F(SettingsStoreTest, WhatIsLostWhileTheGameRunsIsWrittenAgain) {
    {
        SettingsStore store;
        store.Open(path);
        store.SetInt("stars", 1);
        store.SetInt("coins", 5);
        store.Flush();
        // The table goes away behind the back of the open store, and with it the coins that were
        // already saved.
        Execute(path, "DROP TABLE settings");
        store.SetInt("stars", 2);
        store.Flush();
        EXPECT_TRUE(store.CanSave());
    }
    SettingsStore store;
    store.Open(path);
    EXPECT_EQ(store.GetInt("stars"), 2);
    // Coins was not set again after the loss, so the store must have written it once more from
    // what it remembers.
    EXPECT_EQ(store.GetInt("coins"), 5);
}

TEST_F(SettingsStoreTest, AnotherProgramThatReadsItCostsNothing) {
    // Creates the file and its table, so that the reader has something to select from.
    SettingsStore().Open(path);
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    const pid_t reader = fork();
    if (reader == 0) {
        sqlite3* database = nullptr;
        sqlite3_open(path.c_str(), &database);
        // BEGIN alone takes no lock; the SELECT starts the read. The transaction stays open, so
        // the reader holds on to its view of the file until it is killed.
        sqlite3_exec(database, "BEGIN; SELECT * FROM settings", nullptr, nullptr, nullptr);
        close(ready[1]);
        for (;;) pause();
    }
    close(ready[1]);
    char none;
    // Nothing is ever written to the pipe. The read returns 0 once both writing ends are closed,
    // which the child does only after its SELECT.
    ASSERT_EQ(read(ready[0], &none, 1), 0);
    close(ready[0]);
    // Both runs must be able to save while the reader is there, and the second also finds the
    // journal that the first left behind.
    EXPECT_TRUE(PlayUntilKilled(2));
    EXPECT_TRUE(PlayUntilKilled(3));
    kill(reader, SIGKILL);
    // Waits until the reader is really gone, and its locks with it, before the store is opened for
    // the last check.
    waitpid(reader, nullptr, 0);
    SettingsStore store;
    store.Open(path);
    EXPECT_EQ(store.GetInt("stars"), 3);
}
