// The player's persistent key-value store, of ints, floats and strings.
#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/base/data.h"

/// Main thread only. Until Open is called, values are kept in memory.
class SettingsStore {
  public:
    SettingsStore();
    ~SettingsStore();

    /// Of a damaged file, kept as "<path>.damaged", all that can still be read is taken over; what cannot, from the
    /// copy that the last KeepCopy has left as "<path>.copy". A missing file begins as that copy.
    void Open(const std::string& path);
    /// A key that is stored with all that began as a copy, and so may have forgotten something: whoever makes up for
    /// that deletes it.
    static constexpr const char* beganAsCopy = "settings_began_as_copy";
    /// False while what was opened takes no changes, such as on a full disk. They are kept in memory, and tried again.
    bool CanSave() const;
    /// Names a data file with the shipped defaults for keys that were never stored.
    void UseDefaults(std::string_view dataPath) { shipped = Data::Load(dataPath); }

    /// Returns the fallback for a missing key, and for a value of another type.
    int GetInt(std::string_view key, int fallback = 0) const;
    int64_t GetInt64(std::string_view key, int64_t fallback = 0) const;
    float GetFloat(std::string_view key, float fallback = 0) const;
    std::string GetText(std::string_view key, std::string_view fallback = "") const;
    bool Has(std::string_view key) const;
    /// Whatever its type: what is stored, else the shipped default.
    std::optional<std::string> Written(std::string_view key) const;

    void SetInt(std::string_view key, int64_t value);
    void SetFloat(std::string_view key, float value);
    void SetText(std::string_view key, std::string_view value);
    /// For hands that do not know its type: in this run, every read finds it.
    void Write(std::string_view key, std::string_view value);
    void Delete(std::string_view key);
    void DeleteAll();

    /// Commits all changes in one transaction; called at the end of every frame. They then survive a kill.
    void Flush();
    /// Flushes and checkpoints the journal, which takes some milliseconds: call it between levels.
    void Checkpoint();
    /// Also writes the copy, which can take a tenth of a second: call it when nobody looks.
    void KeepCopy();

  private:
    struct Storage;
    void Save();
    /// SQLITE_OK, or why there is still no database to write to.
    int Reopen();

    std::unique_ptr<Storage> storage;
    Data shipped;
};
extern SettingsStore settings;

/// One stored value with its key and default: read it like a variable, assign to store it.
///     inline Setting<int> musicVolume{"music_volume", 100};
template <class T>
class Setting {
    using Fallback = std::conditional_t<std::is_same_v<T, std::string>, std::string_view, T>;

  public:
    constexpr Setting(const char* key, Fallback fallback) : key(key), fallback(fallback) {}
    Setting(const Setting&) = delete;

    operator T() const { return Get(); }
    T Get() const {
        if constexpr (std::is_same_v<T, bool>)
            return settings.GetInt(key, fallback) == 1;
        else if constexpr (std::is_same_v<T, int>)
            return settings.GetInt(key, fallback);
        else if constexpr (std::is_same_v<T, int64_t>)
            return settings.GetInt64(key, fallback);
        else if constexpr (std::is_same_v<T, float>)
            return settings.GetFloat(key, fallback);
        else
            return settings.GetText(key, fallback);
    }
    void operator=(const T& value) {
        if constexpr (std::is_same_v<T, float>)
            settings.SetFloat(key, value);
        else if constexpr (std::is_same_v<T, std::string>)
            settings.SetText(key, value);
        else
            settings.SetInt(key, value);
    }
    /// Stays within the range of int, whatever was stored.
    void operator+=(int change)
        requires std::is_same_v<T, int>
    {
        using Range = std::numeric_limits<int>;
        *this = int(std::clamp<int64_t>(int64_t(Get()) + change, Range::min(), Range::max()));
    }

    const char* const key;
    const Fallback fallback;
};
