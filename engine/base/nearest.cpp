/*
 * Guesses which known name a mistyped one was meant to be, by counting the mistakes between them.
 * Each offered name is compared whole and by its last part, and replaces the best so far only with
 * fewer mistakes, or with as many and a better agreement. The mistyped text is held as a view, so
 * it must outlive the object.
 */
#include "engine/base/nearest.h"

#include <algorithm>
#include <cctype>
#include <tuple>
#include <vector>

#include "engine/base/files.h"

/// Letters that are missing, surplus, wrong or swapped with their neighbour. Capitals do not matter.
static size_t Mistakes(std::string_view a, std::string_view b) {
    auto same = [](unsigned char one, unsigned char other) { return std::tolower(one) == std::tolower(other); };
    std::vector<size_t> before, last(b.size() + 1), row(b.size() + 1);
    for (size_t j = 0; j <= b.size(); ++j) row[j] = j;
    for (size_t i = 1; i <= a.size(); ++i) {
        // Three rows of the table are enough: the current one, the one above, and the one above
        // that, which a swap of two neighbours needs.
        before = std::move(last);
        last = row;
        row[0] = i;
        for (size_t j = 1; j <= b.size(); ++j) {
            row[j] = std::min({last[j] + 1, row[j - 1] + 1, last[j - 1] + !same(a[i - 1], b[j - 1])});
            if (i > 1 && j > 1 && same(a[i - 1], b[j - 2]) && same(a[i - 2], b[j - 1]))
                row[j] = std::min(row[j], before[j - 2] + 1);
        }
    }
    return row.back();
}

/// Whether the letters are only in disorder; how many agree from the beginning on, and back from the end.
static std::tuple<bool, size_t, size_t> Agreement(std::string_view a, std::string_view b) {
    return {std::ranges::is_permutation(a, b), std::ranges::mismatch(a, b).in1 - a.begin(),
            std::mismatch(a.rbegin(), a.rend(), b.rbegin(), b.rend()).first - a.rbegin()};
}

// One more than is believed: a name of 8 letters starts at 4, so up to 3 mistakes are accepted.
Nearest::Nearest(std::string_view mistyped) : mistyped(mistyped), mistakes(2 + mistyped.size() / 4) {}

Nearest& Nearest::Offer(std::string_view name) {
    if (name.empty()) return *this;
    for (std::string_view part : {name, name.substr(name.find_last_of(":/") + 1)}) {
        const size_t longer = std::max(part.size(), mistyped.size()), shorter = std::min(part.size(), mistyped.size());
        if (longer - shorter > mistakes) continue;
        const size_t found = Mistakes(mistyped, part);
        // A distance as long as the longer text amounts to replacing all of it.
        if (found > mistakes || found >= longer) continue;
        const auto agreed = Agreement(mistyped, part);
        // A tie needs a strictly better agreement, and the starting limit itself is refused while
        // there is no best.
        if (found == mistakes && (best.empty() || agreed <= agreement)) continue;
        mistakes = found;
        agreement = agreed;
        best = name;
    }
    return *this;
}

Nearest& Nearest::AmongFiles(std::string_view dataFolder, std::initializer_list<std::string_view> endings) {
    if (dataFolder.empty()) return *this;
    for (std::string_view path : Files::List(dataFolder))
        for (auto ending : endings)
            if (path.ends_with(ending)) {
                path.remove_suffix(ending.size());
                Offer(path.substr(path.rfind('/') + 1));
                break;
            }
    return *this;
}

std::string Nearest::Question() const { return best.empty() ? "" : ". Did you mean '" + best + "'?"; }
