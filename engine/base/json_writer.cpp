#include "engine/base/json_writer.h"

#include <nlohmann/json.hpp>

std::string JsonWriter::Quoted(std::string_view text) {
    return nlohmann::json(text).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

JsonWriter& JsonWriter::AddJson(std::string_view name, std::string_view json) {
    if (!members.empty()) members += ",";
    members.append(Quoted(name)).append(":").append(json);
    return *this;
}

JsonWriter& JsonWriter::Add(std::string_view name, std::span<const JsonWriter> list) {
    std::string items;
    for (auto& item : list) items += (items.empty() ? "" : ",") + item.Text();
    return AddJson(name, "[" + items + "]");
}
