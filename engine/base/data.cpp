/*
 * Turns YAML text into a tree of Data values and keeps the loaded trees by path. Load looks in the
 * kept map first, then finds and reads a file and hands its text to Parse, where a YamlReader
 * pulls events from libyaml and builds the tree recursively. The reader's methods share one
 * current event and a failure flag: once the flag is set, no more events come, the recursion
 * unwinds and the result is an empty value. The lookups at the end work on the finished tree.
 */
#include "engine/base/data.h"

#include <yaml.h>

#include <map>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/main_thread.h"
#include "engine/base/nearest.h"
#include "engine/base/numbers.h"

namespace {
// The transparent std::less<> lets Load search with a string_view without building a string.
Files::Kept<std::map<std::string, std::unique_ptr<Data>, std::less<>>> loaded;

/// Builds the tree from the parser's events.
class YamlReader {
  public:
    YamlReader(std::string_view yaml, std::shared_ptr<const std::string> file) : file(std::move(file)) {
        yaml_parser_initialize(&parser);
        // The parser keeps a pointer into the text and copies nothing, so the text must outlive
        // the reader.
        yaml_parser_set_input_string(&parser, reinterpret_cast<const unsigned char*>(yaml.data()), yaml.size());
        yaml_parser_set_encoding(&parser, YAML_UTF8_ENCODING);
    }
    ~YamlReader() {
        yaml_event_delete(&event);
        yaml_parser_delete(&parser);
    }
    // The parser and the event own memory of libyaml, which a copy would free a second time.
    YamlReader(const YamlReader&) = delete;
    YamlReader& operator=(const YamlReader&) = delete;

    /// A value of kind None when the text is empty or no YAML.
    Data ReadDocument() {
        while (Next() && event.type != YAML_DOCUMENT_START_EVENT)
            if (event.type == YAML_STREAM_END_EVENT) return {};
        Next();
        Data data = ReadValue();
        return hasFailed ? Data() : data;
    }

  private:
    bool Next() {
        // Frees the previous event, so what is needed from it must be copied out before the next
        // call. After a failure the event stays empty and the result false, which ends the loops
        // in ReadList and ReadMap.
        yaml_event_delete(&event);
        if (hasFailed) return false;
        if (yaml_parser_parse(&parser, &event)) return true;
        std::string problem = parser.problem ? parser.problem : "no memory";
        if (problem.ends_with("expected key") || problem.ends_with("'-' indicator"))
            problem += "; is this indented as its neighbours are?";
        Fail(parser.problem_mark.line, problem);
        return false;
    }

    void Fail(size_t line, const std::string& problem) {
        // libyaml counts lines from zero.
        LogError(*file + ":" + std::to_string(line + 1) + ": " + problem);
        hasFailed = true;
    }

    /// What begins with the current event, which is its last one afterwards.
    Data ReadValue() {
        constexpr int deepest = 100;
        // Names count as well: {a: 1} makes three values, the map, the name and the number.
        CountValues(1);
        // Each level of nesting is a level of recursion here, so the limit guards the stack.
        if (depth >= deepest) Fail(event.start_mark.line, "nested too deeply");
        if (hasFailed) return {};
        ++depth;
        Data data = ReadContent();
        --depth;
        return data;
    }

    Data ReadContent() {
        Data data;
        data.file = file;
        data.line = int(event.start_mark.line) + 1;
        switch (event.type) {
            case YAML_SCALAR_EVENT:
                ReadText(data);
                break;
            case YAML_SEQUENCE_START_EVENT:
                ReadList(data);
                break;
            case YAML_MAPPING_START_EVENT:
                ReadMap(data);
                break;
            case YAML_ALIAS_EVENT:
                return ReadAlias();
            default:
                break;
        }
        return data;
    }

    void ReadText(Data& data) {
        const auto& scalar = event.data.scalar;
        data.text.assign(reinterpret_cast<const char*>(scalar.value), scalar.length);
        const bool isNull = data.text.empty() || data.text == "~" || data.text == "null";
        // Only an unquoted null gets kind None; "null", "~" or "" in quotes stays Text.
        if (scalar.style == YAML_PLAIN_SCALAR_STYLE && isNull)
            data.text.clear();
        else
            data.kind = Data::Text;
        Keep(Name(scalar.anchor), data);
    }

    void ReadList(Data& data) {
        const std::string anchor = Name(event.data.sequence_start.anchor);
        data.kind = Data::List;
        while (Next() && event.type != YAML_SEQUENCE_END_EVENT) data.items.push_back(ReadValue());
        // Kept only when complete, so an alias inside the list cannot stand for the list itself.
        Keep(anchor, data);
    }

    void ReadMap(Data& data) {
        const std::string anchor = Name(event.data.mapping_start.anchor);
        data.kind = Data::Map;
        // names[i] belongs to items[i], which Find relies on. A name that stands twice is logged
        // and both entries stay; Find returns the first.
        while (Next() && event.type != YAML_MAPPING_END_EVENT) {
            Data name = ReadValue();
            if (data.Has(name.text)) LogError(name.Where() + ": '" + name.text + "' stands here twice");
            Next();
            data.names.push_back(std::move(name.text));
            data.items.push_back(ReadValue());
        }
        Keep(anchor, data);
    }

    Data ReadAlias() {
        const auto kept = anchors.find(Name(event.data.alias.anchor));
        if (kept != anchors.end()) {
            // Counted before the copy is made, so one that would exceed the limit is refused
            // first. The copy keeps the line of the anchor, not that of the alias.
            CountValues(ValuesIn(kept->second));
            return hasFailed ? Data() : kept->second;
        }
        Fail(event.start_mark.line, "there is no anchor '" + Name(event.data.alias.anchor) + "'");
        return {};
    }

    /// An alias counts with all that it stands for: a few that hold one another would fill the memory.
    void CountValues(int more) {
        constexpr int most = 500'000;
        if (!hasFailed && (count += more) > most) Fail(event.start_mark.line, "the file holds too much");
    }
    static int ValuesIn(const Data& data) {
        int values = 1;
        for (const Data& item : data.items) values += ValuesIn(item);
        return values;
    }
    static std::string Name(const yaml_char_t* name) { return name ? reinterpret_cast<const char*>(name) : ""; }
    void Keep(const std::string& anchor, const Data& data) {
        // An anchor set again replaces the earlier value for the aliases after it.
        if (!anchor.empty()) anchors[anchor] = data;
    }

    std::shared_ptr<const std::string> file;
    yaml_parser_t parser{};
    yaml_event_t event{};
    std::map<std::string, Data> anchors;
    bool hasFailed = false;
    int depth = 0, count = 0;  // of values
};
}  // namespace

Data Data::Parse(std::string_view yaml, std::string fileName) {
    return YamlReader(yaml, std::make_shared<const std::string>(std::move(fileName))).ReadDocument();
}

static void ReportMissing(std::string_view dataPath) {
    // For units/frog.yaml, slash is 5 and name 6, so the text compared is "frog" and the folder
    // "units". Without a dot the length is far too large and substr cuts it at the end.
    const size_t slash = dataPath.rfind('/'), name = slash == dataPath.npos ? 0 : slash + 1;
    Nearest nearest(dataPath.substr(name, dataPath.rfind('.') - name));
    if (name) nearest.AmongFiles(dataPath.substr(0, slash), {".yaml"});
    LogError("no data file " + std::string(dataPath) + nearest.Question());
}

const Data& Data::Load(std::string_view dataPath) {
    // The map has no lock of its own.
    AssertMainThread("Data");
    if (auto known = loaded->find(dataPath); known != loaded->end()) return *known->second;
    auto data = std::make_unique<Data>();
    if (!Files::Find(dataPath)) ReportMissing(dataPath);
    // Goes on to the next depth while the result is None, so a file that is empty, broken or
    // unreadable gives way to the next one found.
    for (int depth = 0; data->kind == None; ++depth) {
        const auto path = Files::Find(dataPath, depth);
        if (!path) break;
        if (const auto yaml = Files::Read(*path))
            *data = Parse(*yaml, std::string(dataPath));
        else
            LogError(*path + " cannot be read");
    }
    // A missing file is kept too, as an empty value, so its error is not repeated at each Load.
    // The reference holds until Forget drops the entry.
    return *((*loaded)[std::string(dataPath)] = std::move(data));
}

void Data::Forget(const std::string& dataFolder) {
    AssertMainThread("Data");
    // The slash keeps neighbours apart: forgetting "ui" leaves "uix/a.yaml" alone. References that
    // Load gave out for the dropped entries dangle afterwards.
    std::erase_if(*loaded, [prefix = dataFolder + "/"](auto& entry) { return entry.first.starts_with(prefix); });
}

std::string Data::Where() const { return (file ? *file : std::string("?")) + ":" + std::to_string(line); }

const Data* Data::Find(std::string_view name) const {
    for (size_t i = 0; i < names.size(); ++i)
        if (names[i] == name) return &items[i];
    return nullptr;
}

const Data& Data::operator[](std::string_view name) const {
    // One shared empty value stands in for a missing name, so lookups can be chained:
    // data["a"]["b"] works without an "a".
    static const Data none;
    auto found = Find(name);
    return found ? *found : none;
}

// The kind is all that counts here, so a number in quotes is parsed too.
std::optional<int> Data::Int() const { return kind == Text ? ParseNumber<int>(text) : std::nullopt; }
std::optional<double> Data::Number() const { return kind == Text ? ParseNumber<double>(text) : std::nullopt; }
std::optional<bool> Data::Bool() const {
    if (text == "true" || text == "yes") return true;
    if (text == "false" || text == "no") return false;
    return {};
}
