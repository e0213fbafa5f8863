/*
 * Reads a JSON catalog into lists of files by label, checking names, sizes and digests on the way.
 * One bad or repeated entry costs its whole label, while the other labels stay; a text without a
 * "labels" object gives no catalog at all.
 */
#include "sdk/foundation/web/content_catalog.h"

#include <algorithm>
#include <set>

#include "engine/base/log.h"
#include "engine/base/numbers.h"

namespace {
constexpr double largestFile = 1 << 30;
constexpr size_t longestName = 1024;

std::optional<ContentFile> ParseFile(const JsonValue& entry) {
    const std::string name = entry["name"].Text();
    // A missing size falls back to -1, which isSize refuses.
    const double size = entry["size"].Number(-1);
    std::string digest = entry["sha256"].Text();
    // Lowered first, so digests in capitals pass the check below and are kept in one form.
    for (char& digit : digest) digit = char(std::tolower(static_cast<unsigned char>(digit)));
    const bool isSize = size >= 0 && size <= largestFile && size == std::floor(size);
    const bool isDigest = digest.size() == 64 && digest.find_first_not_of("0123456789abcdef") == digest.npos;
    if (!ContentCatalog::IsSafeName(name) || !isSize || !isDigest) return {};
    return ContentFile{name, int64_t(size), digest};
}
}  // namespace

bool ContentCatalog::IsSafeName(std::string_view name) {
    const auto isForbidden = [](unsigned char c) { return c < ' ' || c == '\\'; };
    // Applied to each part between slashes: "a/../b" fails on its middle part and "a//b" on the
    // empty one.
    const auto isNoName = [](std::string_view part) { return part.empty() || part == "." || part == ".."; };
    return !name.empty() && name.size() <= longestName && std::ranges::none_of(name, isForbidden) &&
           std::ranges::none_of(Split(name, '/'), isNoName);
}

// An empty list is valid and gives no files; nullopt means refused.
std::optional<ContentFiles> ContentCatalog::ParseFiles(const JsonValue& list) {
    if (!list.IsList()) return {};
    ContentFiles files;
    std::set<std::string> names;
    for (const JsonValue& entry : list.Items()) {
        auto file = ParseFile(entry);
        if (!file || !names.insert(file->name).second) return {};
        files.push_back(std::move(*file));
    }
    return files;
}

std::optional<ContentCatalog> ContentCatalog::Parse(std::string_view text) {
    const JsonValue root = JsonDecoder::DecodeText(text);
    if (!root["labels"].IsObject()) return {};
    ContentCatalog catalog;
    for (auto& [label, list] : root["labels"].Entries()) {
        auto files = IsSafeLabel(label) ? ParseFiles(list) : std::nullopt;
        if (files) {
            catalog.labels[label] = std::move(*files);
        } else {
            // A label that fails its own check is logged as "?", which keeps its characters out of
            // the log.
            LogWarning("CDM: Refused the label " + (IsSafeLabel(label) ? label : "?") +
                       ": an entry is unsafe or malformed.");
        }
    }
    return catalog;
}
