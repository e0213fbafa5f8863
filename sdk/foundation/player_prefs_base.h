// The settings store, for SDK services that use keys of their own.
#pragma once

#include "engine/platform/settings_store.h"

// Hands reads and writes straight on to the global settings store and keeps no values itself, so
// its keys share one space with all other users of that store. Instance creates the single object
// on first use. The view from getKey is the caller's own key, valid only as long as that text
// lives.
class PlayerPrefsBase {
  public:
    static PlayerPrefsBase& Instance() {
        static PlayerPrefsBase instance;
        return instance;
    }

    int getInt(std::string_view key, int fallback) const { return settings.GetInt(key, fallback); }
    float getFloat(std::string_view key, float fallback) const { return settings.GetFloat(key, fallback); }
    std::string getString(std::string_view key, std::string_view fallback) const {
        return settings.GetText(key, fallback);
    }
    void setInt(std::string_view key, int value) { settings.SetInt(key, value); }
    void setFloat(std::string_view key, float value) { settings.SetFloat(key, value); }
    void setString(std::string_view key, std::string_view value) { settings.SetText(key, value); }

    bool HasKey(std::string_view key) const { return settings.Has(key); }
    std::string_view getKey(std::string_view key) const { return key; }

  private:
    PlayerPrefsBase() = default;
};
