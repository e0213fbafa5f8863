// What a content server offers: catalog.json beside a folder for each label. tools/make_catalog.mjs writes it.
//
//     {"labels": {"winter": [{"name": "art/props/sled.svg", "size": 812, "sha256": "9f86…"}]}}
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "sdk/foundation/json_decoder.h"

struct ContentFile {
    std::string name;  // below the label's folder; also the data path that it lies over
    int64_t size = 0;
    std::string sha256;

    bool operator==(const ContentFile&) const = default;
};
using ContentFiles = std::vector<ContentFile>;

struct ContentCatalog {
    std::map<std::string, ContentFiles, std::less<>> labels;

    /// nullopt for a text that is no catalog. A label with an unsafe or malformed entry is logged and left out whole.
    static std::optional<ContentCatalog> Parse(std::string_view text);
    /// One label's list; nullopt if any entry is unsafe, malformed or repeated.
    static std::optional<ContentFiles> ParseFiles(const JsonValue& list);

    /// A relative path that stays inside its folder.
    static bool IsSafeName(std::string_view name);
    /// A single folder name.
    static bool IsSafeLabel(std::string_view label) { return IsSafeName(label) && label.find('/') == label.npos; }
};
