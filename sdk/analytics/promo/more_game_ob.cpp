/*
 * Turns one game into a line of "name:value" parts separated by "," and back. Values are encoded
 * so that they hold neither "," nor ";", which separate the parts of a game and the games of a
 * list. Decoding reverses this exactly.
 */
#include "sdk/analytics/promo/more_game_ob.h"

#include "engine/base/format.h"
#include "engine/base/numbers.h"

namespace {
// Only these codes are decoded, so an address keeps its own, such as "%20". A "%" is encoded only where it would
// otherwise read as one of them.
constexpr std::pair<char, std::string_view> codes[] = {{',', "%2C"}, {';', "%3B"}, {'%', "%25"}};

/// The character whose code begins the text; 0 for none.
char CodedAtStart(std::string_view text) {
    for (auto [character, code] : codes)
        if (text.starts_with(code)) return character;
    return 0;
}

// "a,b%2C%20" becomes "a%2Cb%252C%20": the "%" before "2C" is encoded, or it would come back as a
// comma, while "%20" stays as it is.
std::string Encoded(std::string_view value) {
    std::string text;
    for (; !value.empty(); value.remove_prefix(1)) {
        std::string_view piece = value.substr(0, 1);
        for (auto [character, code] : codes)
            if (value[0] == character && (character != '%' || CodedAtStart(value))) piece = code;
        text += piece;
    }
    return text;
}

std::string Decoded(std::string_view text) {
    std::string value;
    while (!text.empty()) {
        // What was decoded isn't looked at again, so "%252C" yields "%2C" and not a comma.
        const char coded = CodedAtStart(text);
        value += coded ? coded : text[0];
        text.remove_prefix(coded ? 3 : 1);
    }
    return value;
}
}  // namespace

std::string MoreGameOb::ToString() const {
    return Format("name:{0},icon:{1},gid:{2},play:{3},stic:{4},ads:{5}", Encoded(gameName), Encoded(icon),
                  Encoded(gameId), playOnClient, isStatic, Encoded(playAbleAds)) +
           (linkStore.empty() ? "" : ",link:" + Encoded(linkStore));
}

bool MoreGameOb::fromString(std::string_view text) {
    const auto parts = Split(text, ',');
    if (text.size() <= 10 || parts.size() < 5) return false;
    for (std::string_view part : parts) {
        // Cuts at the first colon only: "icon:a:b" has the value "a:b". Without a colon, npos + 1
        // is 0, so the prefix is empty and the part is ignored.
        const std::string_view prefix = part.substr(0, part.find(':') + 1), value = part.substr(prefix.size());
        if (prefix == "name:") gameName = Decoded(value);
        if (prefix == "icon:") icon = Decoded(value);
        if (prefix == "gid:") gameId = Decoded(value);
        if (prefix == "ads:") playAbleAds = Decoded(value);
        if (prefix == "link:") linkStore = Decoded(value);
        if (prefix != "play:" && prefix != "stic:") continue;
        const auto number = ParseNumber<int>(value);
        // Fields read so far stay set, so a caller should discard the game on false.
        if (!number) return false;
        (prefix == "play:" ? playOnClient : isStatic) = *number;
    }
    return true;
}
