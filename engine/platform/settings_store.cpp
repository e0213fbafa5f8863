#include "engine/platform/settings_store.h"

#include <sqlite3.h>

#include <filesystem>
#include <map>
#include <set>
#include <variant>

#include "engine/base/log.h"
#include "engine/base/main_thread.h"

SettingsStore settings;

namespace {
using Value = std::variant<int, float, std::string>;

struct CloseDatabase {
    void operator()(sqlite3* database) const { sqlite3_close_v2(database); }
};
struct Finish {
    void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using Statement = std::unique_ptr<sqlite3_stmt, Finish>;

bool Run(sqlite3* database, const char* sql) {
    return sqlite3_exec(database, sql, nullptr, nullptr, nullptr) == SQLITE_OK;
}

Statement Prepare(sqlite3* database, const char* sql) {
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v3(database, sql, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr);
    return Statement(statement);
}

std::string_view TextOf(sqlite3_stmt* row, int column) {
    auto text = static_cast<const char*>(sqlite3_column_blob(row, column));
    return {text ? text : "", size_t(sqlite3_column_bytes(row, column))};
}

void Bind(sqlite3_stmt* statement, int place, std::string_view text) {
    sqlite3_bind_text(statement, place, text.data(), int(text.size()), SQLITE_STATIC);
}

void SetAside(const std::string& path) {
    // The journal belongs to the damaged file: left behind, it would be played into the new one.
    for (const char* part : {"", "-wal", "-shm"}) {
        std::error_code missing;
        std::filesystem::rename(path + part, path + ".damaged" + part, missing);
    }
}
}  // namespace

struct SettingsStore::Storage {
    std::map<std::string, Value, std::less<>> values;
    std::set<std::string, std::less<>> changed;  // keys to write with the next flush, deleted ones among them
    bool isFailing = false;                      // said once, not every frame

    std::unique_ptr<sqlite3, CloseDatabase> database;
    Statement write, erase;

    /// SQLITE_OK, or why the file could not be read whole.
    int Load(const std::string& path) {
        sqlite3* opened = nullptr;
        sqlite3_open_v2(path.c_str(), &opened, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, nullptr);
        database.reset(opened);
        sqlite3_busy_timeout(opened, 1000);

        bool isReady = Run(opened,
                           "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;"
                           "PRAGMA wal_autocheckpoint = 10000;"
                           "CREATE TABLE IF NOT EXISTS settings (key TEXT PRIMARY KEY, value) WITHOUT ROWID");
        if (!isReady) return sqlite3_errcode(opened);

        auto check = Prepare(opened, "PRAGMA quick_check(1)");
        if (sqlite3_step(check.get()) != SQLITE_ROW) return sqlite3_errcode(opened);
        if (TextOf(check.get(), 0) != "ok") return SQLITE_CORRUPT;

        if (int problem = ReadRows(); problem != SQLITE_OK) return problem;

        write = Prepare(opened, "INSERT INTO settings VALUES (?1, ?2) ON CONFLICT (key) DO UPDATE SET value = ?2");
        erase = Prepare(opened, "DELETE FROM settings WHERE key = ?");
        return write && erase ? SQLITE_OK : sqlite3_errcode(opened);
    }

    /// For a disk that takes no writes. The journal's index then lives in memory, which needs exclusive locking, which
    /// needs no file lock here; where even the journal cannot be opened, the main file is read alone.
    void ReadOnly(const std::string& path) {
        std::string uri = "file:";
        for (char letter : path)
            uri += letter == '%' ? "%25" : letter == '?' ? "%3F" : letter == '#' ? "%23" : std::string(1, letter);
        for (const char* mode : {"?vfs=unix-none", "?immutable=1"}) {
            sqlite3* opened = nullptr;
            sqlite3_open_v2((uri + mode).c_str(), &opened, SQLITE_OPEN_READONLY | SQLITE_OPEN_URI, nullptr);
            database.reset(opened);
            const bool isRead = Run(opened, "PRAGMA locking_mode = EXCLUSIVE") && ReadRows() == SQLITE_OK;
            Close();
            if (isRead) return;
        }
    }

    int ReadRows() {
        auto rows = Prepare(database.get(), "SELECT key, value FROM settings");
        if (!rows) return sqlite3_errcode(database.get());
        int step = SQLITE_ERROR;
        while ((step = sqlite3_step(rows.get())) == SQLITE_ROW) Take(rows.get());
        return step == SQLITE_DONE ? SQLITE_OK : sqlite3_errcode(database.get());
    }

    void Take(sqlite3_stmt* row) {
        std::string key(TextOf(row, 0));
        switch (sqlite3_column_type(row, 1)) {
            case SQLITE_INTEGER:
                values[key] = sqlite3_column_int(row, 1);
                break;
            case SQLITE_FLOAT:
                values[key] = float(sqlite3_column_double(row, 1));
                break;
            case SQLITE_TEXT:
                values[key] = std::string(TextOf(row, 1));
                break;
        }
    }

    void Close() {
        write.reset();
        erase.reset();
        database.reset();
    }

    template <class T>
    const T* Find(std::string_view key) const {
        AssertMainThread("A setting");
        auto found = values.find(key);
        return found == values.end() ? nullptr : std::get_if<T>(&found->second);
    }

    void Set(std::string_view key, Value value) {
        AssertMainThread("A setting");
        auto found = values.find(key);
        if (found == values.end())
            values.emplace(key, std::move(value));
        else if (found->second != value)
            found->second = std::move(value);
        else
            return;
        changed.emplace(key);
    }

    bool Write(const std::string& key) {
        auto found = values.find(key);
        sqlite3_stmt* statement = found == values.end() ? erase.get() : write.get();
        Bind(statement, 1, key);
        if (found != values.end()) {
            const Value& value = found->second;
            if (auto whole = std::get_if<int>(&value)) sqlite3_bind_int(statement, 2, *whole);
            if (auto number = std::get_if<float>(&value)) sqlite3_bind_double(statement, 2, *number);
            if (auto text = std::get_if<std::string>(&value)) Bind(statement, 2, *text);
        }
        bool isWritten = sqlite3_step(statement) == SQLITE_DONE;
        sqlite3_reset(statement);
        return isWritten;
    }

    bool WriteChanges() {
        if (!Run(database.get(), "BEGIN IMMEDIATE")) return false;
        for (auto& key : changed)
            if (!Write(key)) return false;
        return Run(database.get(), "COMMIT");
    }
};

SettingsStore::SettingsStore() : storage(std::make_unique<Storage>()) {}
SettingsStore::~SettingsStore() { Flush(); }

void SettingsStore::Open(const std::string& path) {
    Flush();
    storage = std::make_unique<Storage>();
    int problem = storage->Load(path);
    const bool hasOtherShape = problem == SQLITE_ERROR;  // our statements do not fit its table
    if (problem == SQLITE_CORRUPT || problem == SQLITE_NOTADB || hasOtherShape) {
        LogWarning("the settings are damaged: set aside as " + path + ".damaged, begun anew");
        storage = std::make_unique<Storage>();
        SetAside(path);
        problem = storage->Load(path);
    }
    if (problem == SQLITE_OK) return;
    storage->Close();
    storage->ReadOnly(path);
    LogWarning("nothing can be saved: " + path + ": " + sqlite3_errstr(problem));
}

int SettingsStore::GetInt(std::string_view key, int fallback) const {
    auto value = storage->Find<int>(key);
    return value ? *value : shipped[key].Int().value_or(fallback);
}

float SettingsStore::GetFloat(std::string_view key, float fallback) const {
    auto value = storage->Find<float>(key);
    return value ? *value : float(shipped[key].Number().value_or(fallback));
}

std::string SettingsStore::GetText(std::string_view key, std::string_view fallback) const {
    if (auto value = storage->Find<std::string>(key)) return *value;
    const Data& other = shipped[key];
    return other.kind == Data::Text ? other.text : std::string(fallback);
}

bool SettingsStore::Has(std::string_view key) const {
    AssertMainThread("A setting");
    return storage->values.contains(key);
}

void SettingsStore::SetInt(std::string_view key, int value) { storage->Set(key, value); }
void SettingsStore::SetFloat(std::string_view key, float value) { storage->Set(key, value); }
void SettingsStore::SetText(std::string_view key, std::string_view value) { storage->Set(key, std::string(value)); }

void SettingsStore::Delete(std::string_view key) {
    AssertMainThread("A setting");
    auto found = storage->values.find(key);
    if (found == storage->values.end()) return;
    storage->changed.insert(found->first);
    storage->values.erase(found);
}

void SettingsStore::DeleteAll() {
    AssertMainThread("A setting");
    for (auto& [key, value] : storage->values) storage->changed.insert(key);
    storage->values.clear();
}

void SettingsStore::Flush() {
    if (storage->changed.empty() || !storage->database) return;
    bool isWritten = storage->WriteChanges();
    if (isWritten) {
        storage->changed.clear();
    } else {
        if (!storage->isFailing) LogWarning(std::string("settings wait: ") + sqlite3_errmsg(storage->database.get()));
        Run(storage->database.get(), "ROLLBACK");
    }
    storage->isFailing = !isWritten;
}

void SettingsStore::Checkpoint() {
    Flush();
    if (storage->database) Run(storage->database.get(), "PRAGMA wal_checkpoint(TRUNCATE)");
}
