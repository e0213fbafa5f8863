// Sets the texts of views, by key or literally. A null label is ignored.
#pragma once

#include <string>
#include <string_view>

#include "engine/widgets/label.h"
#include "sdk/foundation/text_mutil.h"

namespace UIExtention {

/// Follows the player's language from now on. The arguments fill "{0}", "{1}"... An empty key changes nothing.
template <class... Arguments>
void SetText(Label* text, std::string_view key, StateCapText cap = StateCapText::None, const Arguments&... arguments) {
    if (!text || key.empty()) return;
    auto localized = text->Get<TextMutil>();
    if (!localized) localized = &text->object->Add<TextMutil>();
    localized->setText(key, cap, {FormatArgument(arguments)...});
}
/// The same in every language.
void SetValue(Label* text, std::string value);

/// Of the values from one place to another, both included, as far as there are any.
template <class Numbers>
int SumRange(const Numbers& numbers, int min, int max) {
    int sum = 0, place = 0;
    for (int number : numbers) {
        if (place >= min && place <= max) sum += number;
        ++place;
    }
    return sum;
}
/// -1 when none is meant.
template <class Collection, class Predicate>
int IndexOf(const Collection& collection, const Predicate& isMeant) {
    int place = 0;
    for (auto& one : collection) {
        if (isMeant(one)) return place;
        ++place;
    }
    return -1;
}

}  // namespace UIExtention
