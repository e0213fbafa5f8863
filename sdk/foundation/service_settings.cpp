/*
 * Keeps a table from setting key to setter function, which each Entry joins when it is
 * constructed, and fills the settings from a file of key and value lines. Load puts all of them
 * back to their defaults first, so a reload keeps nothing from the previous file.
 */
#include "sdk/foundation/service_settings.h"

#include <filesystem>
#include <map>

#include "engine/base/files.h"
#include "engine/base/log.h"

namespace Services {
namespace {
std::filesystem::path folder;

auto& Setters() {
    // Created at first use, since entries register during static initialization, perhaps before
    // this file's own globals exist.
    static std::map<std::string, std::function<bool(const Data*)>> setters;
    return setters;
}

// Messages name the key alone: the value may be a secret.
void Set(const std::string& key, const Data& value) {
    auto setter = Setters().find(key);
    if (setter == Setters().end()) return LogError(value.Where() + ": there is no service setting '" + key + "'");
    // A key without a value is no error and keeps the default that Reset gave it.
    if (value.kind != Data::None && !setter->second(&value))
        LogError(value.Where() + ": '" + key + "' has a value of the wrong kind");
}
}  // namespace

void Register(const char* key, std::function<bool(const Data*)> set) { Setters()[key] = std::move(set); }

void Reset() {
    folder.clear();
    for (auto& [key, set] : Setters()) set(nullptr);
}

bool Load(const std::string& path) {
    Reset();
    folder = std::filesystem::path(path).parent_path();
    const int errorsBefore = LoggedErrors();
    const auto text = Files::Read(path);
    if (!text) LogError("there is no services file " + path);
    const Data file = Data::Parse(text.value_or(""), path);
    if (file.kind != Data::Map && file.kind != Data::None) LogError(file.Where() + ": 'key: value' lines are expected");
    for (size_t i = 0; i < file.names.size(); ++i) Set(file.names[i], file.items[i]);
    return LoggedErrors() == errorsBefore;
}

// An absolute fileName replaces the folder altogether, as path's operator/ does.
std::string PathOf(std::string_view fileName) { return (folder / fileName).string(); }

}  // namespace Services
