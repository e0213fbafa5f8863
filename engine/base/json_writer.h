// JSON texts to store or send, their members in the order in which they were added.
//     JsonWriter().Add("event", "win").Add("level", 3).Text()
#pragma once

#include <concepts>
#include <span>
#include <string>
#include <string_view>

#include "engine/base/numbers.h"

class JsonWriter {
  public:
    JsonWriter& Add(std::string_view name, std::string_view value) { return AddJson(name, Quoted(value)); }
    JsonWriter& Add(std::string_view name, const char* value) { return Add(name, std::string_view(value)); }
    JsonWriter& Add(std::string_view name, std::same_as<bool> auto value) {
        return AddJson(name, value ? "true" : "false");
    }
    template <std::integral Integer>
        requires(!std::same_as<Integer, bool>)
    JsonWriter& Add(std::string_view name, Integer value) {
        return AddJson(name, NumberText(value));
    }
    /// JSON has no infinity or NaN: they become null.
    JsonWriter& Add(std::string_view name, std::floating_point auto value) {
        return AddJson(name, std::isfinite(value) ? NumberText(value) : "null");
    }
    JsonWriter& Add(std::string_view name, const JsonWriter& object) { return AddJson(name, object.Text()); }
    JsonWriter& Add(std::string_view name, std::span<const JsonWriter> list);

    std::string Text() const { return "{" + members + "}"; }

  private:
    static std::string Quoted(std::string_view text);
    JsonWriter& AddJson(std::string_view name, std::string_view json);

    std::string members;
};
