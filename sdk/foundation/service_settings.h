// Where the outside services are and how their stand-ins behave: data/services.yaml, or the file of --services.
// A new setting is a row in the table below and a line in data/services.yaml, which explains each.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/data.h"

namespace Services {

/// Sets every setting from this file on disk, and to its default where the file does not name it. An unknown key or a
/// value of the wrong kind is logged as an error with its line, and gives false.
bool Load(const std::string& path);
/// Sets every setting to its default.
void Reset();
/// A file named by a setting, as a path on disk: a relative name starts at the folder of the services file.
std::string PathOf(std::string_view fileName);

/// Registers a key. `set` takes nullptr for the default, and answers false for a value of the wrong kind.
void Register(const char* key, std::function<bool(const Data*)> set);

/// Read it like a variable, from any thread; it changes only before the SDK wakes. Tests assign to it.
template <class T>
class Entry {
  public:
    explicit Entry(const char* key, T fallback = {}) : value(fallback) {
        Register(key, [this, fallback](const Data* data) {
            auto read = data ? Read(*data) : fallback;
            value = read.value_or(fallback);
            return read.has_value();
        });
    }
    Entry(const Entry&) = delete;

    const T& Get() const { return value; }
    operator const T&() const { return value; }
    void operator=(T other) { value = std::move(other); }

  private:
    static std::optional<T> Read(const Data& data) {
        if constexpr (std::is_same_v<T, bool>)
            return data.Bool();
        else if constexpr (std::is_same_v<T, int>)
            return data.Int();
        else if constexpr (std::is_same_v<T, double>)
            return data.Number();
        else
            return data.kind == Data::Text ? std::optional(data.text) : std::nullopt;
    }

    T value;
};

// The device.
inline Entry<std::string> country{"country"};
inline Entry<std::string> language{"language"};
inline Entry<int> api_level{"api_level"};
inline Entry<std::string> consent{"consent"};
inline Entry<bool> open_links{"open_links"};
inline Entry<bool> debug_overlays{"debug_overlays"};
inline Entry<std::string> package_id{"package_id", "com.velmora.puzzle"};
inline Entry<std::string> app_name{"app_name", "Puzzle Book"};
inline Entry<std::string> app_version{"app_version", "5"};
inline Entry<std::string> main_activity{"main_activity", "com.velmora.puzzle.MainActivity"};
inline Entry<std::string> store_site{"store_site", "https://play.google.com"};
inline Entry<std::string> fanpage_site{"fanpage_site", "https://www.facebook.com"};

// The web.
inline Entry<std::string> api_address{"api_address"};
inline Entry<std::string> content_address{"content_address"};
inline Entry<std::string> event_log_address{"event_log_address"};
inline Entry<int> game_id{"game_id"};
inline Entry<std::string> time_address{"time_address"};
inline Entry<std::string> profile_picture_address{"profile_picture_address"};

// Analytics, remote configuration and attribution.
inline Entry<std::string> remote_config{"remote_config"};
inline Entry<std::string> ingest_address{"ingest_address"};
inline Entry<std::string> ingest_key{"ingest_key"};
inline Entry<std::string> attribution{"attribution"};
inline Entry<std::string> attribution_host{"attribution_host"};
inline Entry<std::string> attribution_key{"attribution_key"};
inline Entry<std::string> attribution_app_id{"attribution_app_id"};
inline Entry<std::string> connectivity_address{"connectivity_address"};
inline Entry<double> analytics_ready_after{"analytics_ready_after", 0.1};

}  // namespace Services
