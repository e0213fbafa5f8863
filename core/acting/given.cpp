/*
 * Finds `$name` marks in the data of a step list and puts a caller's values in their places.
 * NamesTaken and Give walk the same tree of texts, names and items, and both rely on FindTaken to
 * cut out one mark at a time. The replacing is done on a copy, so the same steps can be given
 * other values later.
 */
#include "core/acting/given.h"

#include <algorithm>
#include <cctype>

#include "engine/scene/description.h"

namespace Acting {

/// The first `$name` in a text, or nothing.
static std::string_view FindTaken(std::string_view text) {
    for (size_t at = text.find('$'); at != text.npos; at = text.find('$', at + 1)) {
        size_t end = at + 1;
        while (end < text.size() && std::islower(static_cast<unsigned char>(text[end]))) ++end;
        // A `$` with no small letter after it is passed over as plain text.
        if (end > at + 1) return text.substr(at, end - at);
    }
    return {};
}

static void CollectTaken(std::string_view text, std::vector<std::string>& names) {
    for (auto name = FindTaken(text); !name.empty(); name = FindTaken(text)) {
        text.remove_prefix(size_t(name.end() - text.begin()));
        name.remove_prefix(1);
        if (!std::ranges::count(names, name)) names.emplace_back(name);
    }
}
static void CollectTaken(const Data& steps, std::vector<std::string>& names) {
    CollectTaken(steps.text, names);
    for (size_t i = 0; i < steps.items.size(); ++i) {
        if (i < steps.names.size()) CollectTaken(steps.names[i], names);
        CollectTaken(steps.items[i], names);
    }
}
std::vector<std::string> NamesTaken(const Data& steps) {
    std::vector<std::string> names;
    CollectTaken(steps, names);
    return names;
}

static std::string GiveParts(const Data& where, std::string_view text, const Data& values) {
    std::string given;
    for (auto name = FindTaken(text); !name.empty(); name = FindTaken(text)) {
        auto& value = values[name.substr(1)];
        if (value.kind != Data::Text)
            Reader::Problem(where, "a plain text is expected for '" + std::string(name) + "'");
        // With `who` as Girl, `$who.hand_r` becomes Girl here, and the rest, `.hand_r`, follows
        // after the loop. Inserted text is not searched again.
        given.append(text.begin(), name.begin()).append(value.text);
        text.remove_prefix(size_t(name.end() - text.begin()));
    }
    return given.append(text);
}

Data Give(const Data& steps, const Data& values) {
    // A text that is nothing but a mark becomes the value itself, of whatever kind; this is how a
    // list gets in.
    if (auto name = FindTaken(steps.text); !name.empty() && name == steps.text) return values[name.substr(1)];
    Data given = steps;
    given.text = GiveParts(steps, steps.text, values);
    for (auto& name : given.names) name = GiveParts(steps, name, values);
    for (auto& item : given.items) item = Give(item, values);
    return given;
}

}  // namespace Acting
