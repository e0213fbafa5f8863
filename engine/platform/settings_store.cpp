#include "engine/platform/settings_store.h"

#include <sqlite3.h>

#include <filesystem>
#include <map>
#include <set>
#include <variant>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/main_thread.h"
#include "engine/base/numbers.h"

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

bool Rename(const std::string& from, const std::string& to) {
    std::error_code failed;
    std::filesystem::rename(from, to, failed);
    return !failed;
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

/// A journal that outlived its database, in whose place another one was put, would be played into that one. Both hold
/// the run's number, at the same place of their first page. One that holds nothing else is of a run that was killed
/// when it had just begun.
void SetAsideOtherJournal(const std::string& path) {
    constexpr size_t header = 32, frameHeader = 24, runNumber = 60;
    const std::string journal = Files::Read(path + "-wal").value_or("");
    if (journal.empty()) return;
    const uint32_t run = BigEndian(Files::Read(path).value_or(""), runNumber);
    const size_t page = BigEndian(journal, 8);
    bool isNumbered = false, holdsValues = false;
    for (size_t frame = header; page && frame + frameHeader + page <= journal.size(); frame += frameHeader + page) {
        const bool isFirstPage = BigEndian(journal, frame) == 1;
        if (isFirstPage && BigEndian(journal, frame + frameHeader + runNumber) == run) return;
        (isFirstPage ? isNumbered : holdsValues) = true;
    }
    if (!isNumbered) return;
    if (holdsValues) LogWarning("the settings were replaced: the journal of the earlier ones is set aside");
    Rename(path + "-wal", path + ".replaced-wal");
}

/// A file that is missing, or empty as a machine's crash may leave it, begins as its copy.
void ReplaceLost(const std::string& path) {
    std::error_code none;
    const bool isLost = !std::filesystem::exists(path, none) || std::filesystem::file_size(path, none) == 0;
    if (!isLost || !std::filesystem::exists(CopyOf(path), none)) return;
    std::filesystem::remove(path, none);
    SetAside(path);
    Rename(CopyOf(path), path);
    LogWarning("the settings begin as their copy: " + path);
}

bool IsDamage(int problem) {
    const bool hasOtherShape = problem == SQLITE_ERROR;  // our statements do not fit its table
    return problem == SQLITE_CORRUPT || problem == SQLITE_NOTADB || hasOtherShape;
}
}  // namespace

struct SettingsStore::Storage {
    std::string path;  // empty where nothing can be stored
    Values values;
    std::set<std::string, std::less<>> changed;  // keys to write with the next flush, deleted ones among them
    bool isCopied = false;                       // as it is
    bool isFailing = false;                      // said once, not every frame
    int flushes = 0;                             // while failing

    std::unique_ptr<sqlite3, CloseDatabase> database;
    Statement write, erase, number;

    /// SQLITE_OK, or why nothing can be saved yet. What is stored is read all the same.
    int Begin() {
        ReplaceLost(path);
        SetAsideOtherJournal(path);
        Files::KeepPrivate(path);
        std::error_code none;
        const bool wasClosed = !std::filesystem::exists(path + "-wal", none);
        int problem = Load();
        if (IsDamage(problem))
            problem = Recover();
        else if (problem != SQLITE_OK)
            ReadStored();
        if (problem != SQLITE_OK) {
            Close();
            return problem;
        }
        BeginRun();
        const bool hasCopy = wasClosed && std::filesystem::exists(CopyOf(path), none);
        if (!hasCopy && !values.empty()) KeepCopy();
        return problem;
    }

    /// SQLITE_OK, or why the file could not be read whole.
    int Load() {
        if (int problem = Connect(path, "WAL")) return problem;
        auto check = Prepare(database.get(), "PRAGMA integrity_check(1)");
        if (sqlite3_step(check.get()) != SQLITE_ROW) return sqlite3_errcode(database.get());
        if (TextOf(check.get(), 0) != "ok") return SQLITE_CORRUPT;
        if (int problem = ReadRows()) return problem;
        std::error_code none;
        const bool isLost = values.empty() && std::filesystem::exists(CopyOf(path), none);
        return isLost ? SQLITE_CORRUPT : SQLITE_OK;
    }

    int Connect(const std::string& file, const std::string& journal) {
        constexpr int patience = 200;  // ms, while another program holds the file
        sqlite3* opened = nullptr;
        sqlite3_open_v2(file.c_str(), &opened, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, nullptr);
        database.reset(opened);
        sqlite3_busy_timeout(opened, patience);
        const std::string begin = "PRAGMA journal_mode = " + journal +
                                  "; PRAGMA synchronous = NORMAL; PRAGMA wal_autocheckpoint = 10000;"
                                  "CREATE TABLE IF NOT EXISTS settings (key TEXT PRIMARY KEY, value) WITHOUT ROWID";
        if (!Run(opened, begin.c_str())) return sqlite3_errcode(opened);
        write = Prepare(opened, "INSERT INTO settings VALUES (?1, ?2) ON CONFLICT (key) DO UPDATE SET value = ?2");
        if (!write) return sqlite3_errcode(opened);
        erase = Prepare(opened, "DELETE FROM settings WHERE key = ?");
        return erase ? SQLITE_OK : sqlite3_errcode(opened);
    }

    /// Begins anew with all that can still be read; what cannot, comes from the copy. Until all that is on the disk as
    /// the new copy, the damaged file stays in its place.
    int Recover() {
        Close();
        values.clear();
        Read(CopyOf(path));
        Read(path);
        if (int problem = KeepCopy()) return problem;
        LogWarning("the settings are damaged: set aside as " + path + ".damaged; " + std::to_string(values.size()) +
                   " values are taken over");
        SetAside(path);
        ReplaceLost(path);
        return Load();
    }

    /// Gives this run its number, which every transaction repeats, so that the journal shows it too. It counts only
    /// once it is in the main file, out of which another program that reads may keep it.
    void BeginRun() {
        auto read = Prepare(database.get(), "PRAGMA user_version");
        sqlite3_step(read.get());
        const int earlier = sqlite3_column_int(read.get(), 0);
        read.reset();
        int run = 0;
        sqlite3_randomness(sizeof run, &run);
        Run(database.get(), "PRAGMA synchronous = OFF");  // the start waits for no disk
        if (!(EmptyJournal() && Number(run) && EmptyJournal())) Number(earlier);
        Run(database.get(), "PRAGMA synchronous = NORMAL");
    }
    bool Number(int run) {
        number = Prepare(database.get(), ("PRAGMA user_version = " + std::to_string(run)).c_str());
        return NumberJournal();
    }
    bool NumberJournal() {
        sqlite3_step(number.get());
        return sqlite3_reset(number.get()) == SQLITE_OK;
    }
    /// Into the main file. False if another program hinders it.
    bool EmptyJournal() {
        auto checkpoint = Prepare(database.get(), "PRAGMA wal_checkpoint(TRUNCATE)");
        return sqlite3_step(checkpoint.get()) == SQLITE_ROW && sqlite3_column_int(checkpoint.get(), 0) == 0;
    }

    /// Replaces the copy once the new one is whole on the disk. SQLITE_OK, or why it is not.
    int KeepCopy() {
        const std::string unfinished = CopyOf(path) + ".new";
        std::error_code none;
        std::filesystem::remove(unfinished, none);
        Files::KeepPrivate(unfinished);
        Storage copy;
        int problem = copy.Connect(unfinished, "OFF");
        if (problem == SQLITE_OK) {
            copy.Become(values);
            copy.Set(beganAsCopy, 1);
            problem = copy.WriteChanges();
        }
        copy.Close();
        if (problem == SQLITE_OK && !Rename(unfinished, CopyOf(path))) problem = SQLITE_CANTOPEN;
        isCopied = problem == SQLITE_OK;
        if (!isCopied) std::filesystem::remove(unfinished, none);
        return problem;
    }

    /// What can be read of what is stored. If that is nothing, it is not replaced by what begins without it.
    void ReadStored() {
        Close();
        values.clear();
        std::error_code none;
        const std::string file = std::filesystem::exists(path, none) ? path : CopyOf(path);
        if (!Read(file) && std::filesystem::exists(file, none)) path.clear();
    }

    /// Takes over what the pages that are whole hold: up to the damage from both ends, and the known keys between.
    /// Works on a disk that takes no writes: the journal's index then lives in memory, which needs exclusive locking,
    /// which needs no file lock here. Where even the journal cannot be opened, the main file is read alone.
    bool Read(const std::string& file) {
        std::string uri = "file:";
        for (char letter : file)
            uri += letter == '%' ? "%25" : letter == '?' ? "%3F" : letter == '#' ? "%23" : std::string(1, letter);
        for (const char* mode : {"?vfs=unix-none", "?immutable=1"}) {
            sqlite3* opened = nullptr;
            sqlite3_open_v2((uri + mode).c_str(), &opened, SQLITE_OPEN_READONLY | SQLITE_OPEN_URI, nullptr);
            database.reset(opened);
            // Reads on past damage in the schema.
            Run(opened, "PRAGMA locking_mode = EXCLUSIVE; PRAGMA writable_schema = ON");
            const int problem = ReadRows();
            ReadRows(" ORDER BY 1 DESC");
            ReadKnownKeys();
            Close();
            if (problem == SQLITE_OK || IsDamage(problem)) return true;
        }
        return false;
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

    /// Takes over these values, and no others stay.
    void Become(const Values& others) {
        for (auto& [key, value] : values)
            if (!others.contains(key)) changed.insert(key);
        std::erase_if(values, [&](auto& entry) { return !others.contains(entry.first); });
        for (auto& [key, value] : others) Set(key, value);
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

    /// SQLITE_OK, or why they still wait.
    int WriteChanges() {
        bool isWritten = Run(database.get(), "BEGIN IMMEDIATE");
        if (isWritten && number) NumberJournal();
        for (auto& key : changed) isWritten = isWritten && Write(key);
        if (isWritten && Run(database.get(), "COMMIT")) {
            changed.clear();
            isCopied = false;
            return SQLITE_OK;
        }
        const int problem = sqlite3_errcode(database.get());
        Run(database.get(), "ROLLBACK");
        return problem;
    }
};

SettingsStore::SettingsStore() : storage(std::make_unique<Storage>()) {}
SettingsStore::~SettingsStore() { Save(); }

void SettingsStore::Open(const std::string& path) {
    Save();
    storage = std::make_unique<Storage>();
    storage->path = path;
    const int problem = storage->Begin();
    storage->isFailing = problem != SQLITE_OK;
    if (storage->isFailing) LogWarning("nothing can be saved: " + path + ": " + sqlite3_errstr(problem));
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

std::optional<std::string> SettingsStore::Written(std::string_view key) const {
    if (auto whole = storage->Find<int64_t>(key)) return NumberText(*whole);
    if (auto number = storage->Find<float>(key)) return NumberText(*number);
    const Data& other = shipped[key];
    const bool isKnown = Has(key) || other.kind == Data::Text;
    return isKnown ? std::optional(GetText(key)) : std::nullopt;
}

void SettingsStore::Write(std::string_view key, std::string_view value) {
    if (auto whole = ParseNumber<int64_t>(value))
        SetInt(key, *whole);
    else if (auto number = ParseNumber<float>(value))
        SetFloat(key, *number);
    else
        SetText(key, value);
    // Whoever reads it as another type gets the default.
    shipped.kind = Data::Map;
    auto name = std::ranges::find(shipped.names, key);
    if (name == shipped.names.end()) {
        name = shipped.names.emplace(name, key);
        shipped.items.emplace_back().kind = Data::Text;
    }
    shipped.items[size_t(name - shipped.names.begin())].text = value;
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
    constexpr int flushesPerTry = 60;  // a second: a try may take a while
    if (!storage->isFailing || ++storage->flushes % flushesPerTry == 0) Save();
}

void SettingsStore::Save() {
    if (storage->changed.empty() || storage->path.empty()) return;
    int problem = storage->database ? storage->WriteChanges() : SQLITE_CANTOPEN;
    if (!storage->database || IsDamage(problem)) problem = Reopen();
    if (problem != SQLITE_OK && !storage->isFailing)
        LogWarning(std::string("settings wait: ") + sqlite3_errstr(problem));
    storage->isFailing = problem != SQLITE_OK;
}

int SettingsStore::Reopen() {
    storage->Close();
    auto reopened = std::make_unique<Storage>();
    reopened->path = storage->path;
    if (int problem = reopened->Begin()) return problem;
    reopened->Become(storage->values);
    storage = std::move(reopened);
    return storage->WriteChanges();
}

void SettingsStore::Checkpoint() {
    Save();
    if (storage->database) storage->EmptyJournal();
}

void SettingsStore::KeepCopy() {
    Checkpoint();
    if (storage->database && !storage->isCopied) storage->KeepCopy();
}
