/*
 * Appends members to one growing string, escaping names and text values; the braces are added only
 * when the text is asked for.
 */
#include "engine/base/json_writer.h"

#include <algorithm>
#include <nlohmann/json.hpp>

std::string JsonWriter::Quoted(std::string_view text) {
    // Most texts need no escaping, and the library's way is slow.
    const auto isPlain = [](char letter) { return letter >= ' ' && letter <= '~' && letter != '"' && letter != '\\'; };
    if (std::ranges::all_of(text, isPlain)) return '"' + std::string(text) + '"';
    // Bytes that are not valid UTF-8 become replacement characters, as the library would otherwise
    // throw. Valid non-ASCII letters stay unescaped.
    return nlohmann::json(text).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

JsonWriter& JsonWriter::AddJson(std::string_view name, std::string_view json) {
    if (!members.empty()) members += ",";
    // The value goes in verbatim, so it must already be JSON.
    members.append(Quoted(name)).append(":").append(json);
    return *this;
}

JsonWriter& JsonWriter::Add(std::string_view name, std::span<const JsonWriter> list) {
    std::string items;
    for (auto& item : list) items += (items.empty() ? "" : ",") + item.Text();
    return AddJson(name, "[" + items + "]");
}
