#include "engine/platform/settings_store.h"

#include <sqlite3.h>

#include <filesystem>
#include <map>
#include <set>
#include <variant>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/main_thread.h"

SettingsStore settings;

namespace {
using Value = std::variant<int64_t, float, std::string>;
using Values = std::map<std::string, Value, std::less<>>;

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

std::string CopyOf(const std::string& path) { return path + ".copy"; }

void Rename(const std::string& from, const std::string& to) {
    std::error_code missing;
    std::filesystem::rename(from, to, missing);
}

void SetAside(const std::string& path) {
    // The journal belongs to the damaged file: left behind, it would be played into the new one.
    for (const char* part : {"", "-wal", "-shm"}) Rename(path + part, path + ".damaged" + part);
}

uint32_t BigEndian(std::string_view file, size_t at) {
    uint32_t number = 0;
    for (size_t i = at; i < at + 4 && i < file.size(); ++i) number = number << 8 | uint8_t(file[i]);
    return number;
}

/// A journal that outlived its database, in whose place another one was put: it would be played into that one. Both
/// hold the run's number, at the same place of their first page.
bool IsOfOtherDatabase(std::string_view journal, std::string_view database) {
    constexpr size_t header = 32, frameHeader = 24, runNumber = 60;
    const size_t page = BigEndian(journal, 8);
    bool isNumbered = false;
    for (size_t frame = header; page && frame + frameHeader + page <= journal.size(); frame += frameHeader + page) {
        if (BigEndian(journal, frame) != 1) continue;
        if (BigEndian(journal, frame + frameHeader + runNumber) == BigEndian(database, runNumber)) return false;
        isNumbered = true;
    }
    return isNumbered;
}

void SetAsideOtherJournal(const std::string& path) {
    const std::string journal = Files::Read(path + "-wal").value_or("");
    if (journal.empty() || !IsOfOtherDatabase(journal, Files::Read(path).value_or(""))) return;
    LogWarning("the settings were replaced: the journal of the earlier ones is set aside");
    Rename(path + "-wal", path + ".replaced-wal");
}

/// A file that is missing, or empty as a machine's crash may leave it, begins as the copy from the last start.
void ReplaceLost(const std::string& path) {
    std::error_code none;
    const bool isLost = !std::filesystem::exists(path, none) || std::filesystem::file_size(path, none) == 0;
    if (!isLost || !std::filesystem::exists(CopyOf(path), none)) return;
    SetAside(path);
    if (std::filesystem::copy_file(CopyOf(path), path, none))
        LogWarning("the settings were lost: " + path + " begins as its copy");
}

bool IsDamage(int problem) {
    const bool hasOtherShape = problem == SQLITE_ERROR;  // our statements do not fit its table
    return problem == SQLITE_CORRUPT || problem == SQLITE_NOTADB || hasOtherShape;
}
}  // namespace

struct SettingsStore::Storage {
    Values values;
    std::set<std::string, std::less<>> changed;  // keys to write with the next flush, deleted ones among them
    bool isFailing = false;                      // said once, not every frame

    std::unique_ptr<sqlite3, CloseDatabase> database;
    Statement write, erase, number;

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
        if (!write) return sqlite3_errcode(opened);
        erase = Prepare(opened, "DELETE FROM settings WHERE key = ?");
        return erase ? SQLITE_OK : sqlite3_errcode(opened);
    }

    /// Gives this run its number, which every transaction repeats, so that the journal shows it too; and keeps a copy.
    void BeginRun(const std::string& copy) {
        constexpr const char* checkpoint = "PRAGMA wal_checkpoint(TRUNCATE)";
        int run = 0;
        sqlite3_randomness(sizeof run, &run);
        Run(database.get(), checkpoint);
        Run(database.get(), "PRAGMA synchronous = OFF");  // the start waits for no disk
        number = Prepare(database.get(), ("PRAGMA user_version = " + std::to_string(run)).c_str());
        NumberJournal();
        Run(database.get(), checkpoint);
        KeepCopy(copy);
        Run(database.get(), "PRAGMA synchronous = NORMAL");
    }
    void NumberJournal() {
        sqlite3_step(number.get());
        sqlite3_reset(number.get());
    }

    void KeepCopy(const std::string& path) {
        const std::string unfinished = path + ".new";
        std::error_code missing;
        std::filesystem::remove(unfinished, missing);
        Files::KeepPrivate(unfinished);
        auto copy = Prepare(database.get(), "VACUUM INTO ?");
        Bind(copy.get(), 1, unfinished);
        if (sqlite3_step(copy.get()) == SQLITE_DONE) Rename(unfinished, path);
    }

    /// What the pages that are whole hold: up to the damage from both ends, and the known keys between.
    void ReadRemains(const std::string& path) {
        sqlite3* opened = nullptr;
        sqlite3_open_v2(path.c_str(), &opened, SQLITE_OPEN_READWRITE, nullptr);
        database.reset(opened);
        Run(opened, "PRAGMA writable_schema = ON");  // reads on past damage in the schema
        if (ReadRows() != SQLITE_OK) {
            ReadRows(" ORDER BY 1 DESC");
            ReadKnownKeys();
        }
        Close();
    }
    void ReadKnownKeys() {
        auto one = Prepare(database.get(), "SELECT * FROM settings WHERE key = ?");
        if (!one) return;
        for (auto& [key, value] : Values(values)) {
            Bind(one.get(), 1, key);
            if (sqlite3_step(one.get()) == SQLITE_ROW) Take(one.get());
            sqlite3_reset(one.get());
        }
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

    int ReadRows(const std::string& order = "") {
        auto rows = Prepare(database.get(), ("SELECT * FROM settings" + order).c_str());
        if (!rows) return sqlite3_errcode(database.get());
        int step = SQLITE_ERROR;
        while ((step = sqlite3_step(rows.get())) == SQLITE_ROW) Take(rows.get());
        return step == SQLITE_DONE ? SQLITE_OK : sqlite3_errcode(database.get());
    }

    void Take(sqlite3_stmt* row) {
        std::string key(TextOf(row, 0));
        switch (sqlite3_column_type(row, 1)) {
            case SQLITE_INTEGER:
                values[key] = sqlite3_column_int64(row, 1);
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
        number.reset();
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
            if (auto whole = std::get_if<int64_t>(&value)) sqlite3_bind_int64(statement, 2, *whole);
            if (auto number = std::get_if<float>(&value)) sqlite3_bind_double(statement, 2, *number);
            if (auto text = std::get_if<std::string>(&value)) Bind(statement, 2, *text);
        }
        bool isWritten = sqlite3_step(statement) == SQLITE_DONE;
        sqlite3_reset(statement);
        return isWritten;
    }

    bool WriteChanges() {
        if (!Run(database.get(), "BEGIN IMMEDIATE")) return false;
        NumberJournal();
        for (auto& key : changed)
            if (!Write(key)) return false;
        return Run(database.get(), "COMMIT");
    }
};

SettingsStore::SettingsStore() : storage(std::make_unique<Storage>()) {}
SettingsStore::~SettingsStore() { Flush(); }

void SettingsStore::Open(const std::string& path) {
    Flush();
    ReplaceLost(path);
    SetAsideOtherJournal(path);
    Files::KeepPrivate(path);
    storage = std::make_unique<Storage>();
    int problem = storage->Load(path);
    if (IsDamage(problem)) problem = Recover(path);
    if (problem == SQLITE_OK) {
        storage->BeginRun(CopyOf(path));
        return;
    }
    storage->Close();
    storage->ReadOnly(path);
    storage->isFailing = true;
    LogWarning("nothing can be saved: " + path + ": " + sqlite3_errstr(problem));
}

int SettingsStore::Recover(const std::string& path) {
    storage = std::make_unique<Storage>();
    storage->ReadRemains(CopyOf(path));
    storage->ReadRemains(path);
    const Values remains = std::move(storage->values);
    LogWarning("the settings are damaged: set aside as " + path + ".damaged; " + std::to_string(remains.size()) +
               " values are taken over");
    storage = std::make_unique<Storage>();
    SetAside(path);
    Files::KeepPrivate(path);
    const int problem = storage->Load(path);
    for (auto& [key, value] : remains) storage->Set(key, value);
    if (problem == SQLITE_OK) Flush();
    return problem;
}

bool SettingsStore::CanSave() const { return !storage->isFailing; }

int SettingsStore::GetInt(std::string_view key, int fallback) const {
    using Range = std::numeric_limits<int>;
    return int(std::clamp<int64_t>(GetInt64(key, fallback), Range::min(), Range::max()));
}

int64_t SettingsStore::GetInt64(std::string_view key, int64_t fallback) const {
    auto value = storage->Find<int64_t>(key);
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

void SettingsStore::SetInt(std::string_view key, int64_t value) { storage->Set(key, value); }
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
