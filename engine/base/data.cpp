#include "engine/base/data.h"

#include <yaml-cpp/yaml.h>

#include <charconv>
#include <map>
#include <mutex>

#include "engine/base/files.h"
#include "engine/base/log.h"

namespace {
std::mutex loading;
Files::Kept<std::map<std::string, std::unique_ptr<Data>, std::less<>>> loaded;

Data Convert(const YAML::Node& node, const std::shared_ptr<const std::string>& file) {
    Data data;
    data.file = file;
    data.line = node.Mark().line + 1;
    if (node.IsScalar()) {
        data.kind = Data::Text;
        data.text = node.Scalar();
    } else if (node.IsSequence()) {
        data.kind = Data::List;
        for (auto item : node) data.items.push_back(Convert(item, file));
    } else if (node.IsMap()) {
        data.kind = Data::Map;
        for (auto entry : node) {
            std::string name = entry.first.IsScalar() ? entry.first.Scalar() : "";
            if (data.Has(name))
                LogError(*file + ":" + std::to_string(entry.first.Mark().line + 1) + ": '" + name +
                         "' stands here twice");
            data.names.push_back(std::move(name));
            data.items.push_back(Convert(entry.second, file));
        }
    }
    return data;
}

template <class Number>
std::optional<Number> Parsed(std::string_view text) {
    if (text.starts_with('+')) text.remove_prefix(1);
    Number value{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc{} || end != text.data() + text.size()) return {};
    return value;
}
}  // namespace

Data Data::Parse(std::string_view yaml, std::string fileName) {
    auto file = std::make_shared<const std::string>(std::move(fileName));
    try {
        return Convert(YAML::Load(std::string(yaml)), file);
    } catch (const YAML::Exception& exception) {
        LogError(*file + ":" + std::to_string(exception.mark.line + 1) + ": " + exception.msg);
        return {};
    }
}

const Data& Data::Load(std::string_view dataPath) {
    std::lock_guard held(loading);
    if (auto known = loaded->find(dataPath); known != loaded->end()) return *known->second;
    auto data = std::make_unique<Data>();
    if (auto path = Files::Find(dataPath))
        *data = Parse(Files::Read(*path).value_or(""), std::string(dataPath));
    else
        LogError("no data file " + std::string(dataPath));
    return *((*loaded)[std::string(dataPath)] = std::move(data));
}

void Data::Forget(const std::string& dataFolder) {
    std::lock_guard held(loading);
    std::erase_if(*loaded, [prefix = dataFolder + "/"](auto& entry) { return entry.first.starts_with(prefix); });
}

const Data* Data::Find(std::string_view name) const {
    for (size_t i = 0; i < names.size(); ++i)
        if (names[i] == name) return &items[i];
    return nullptr;
}

const Data& Data::operator[](std::string_view name) const {
    static const Data none;
    auto found = Find(name);
    return found ? *found : none;
}

std::optional<int> Data::Int() const { return kind == Text ? Parsed<int>(text) : std::nullopt; }
std::optional<double> Data::Number() const { return kind == Text ? Parsed<double>(text) : std::nullopt; }
std::optional<bool> Data::Bool() const {
    if (text == "true" || text == "yes") return true;
    if (text == "false" || text == "no") return false;
    return {};
}
