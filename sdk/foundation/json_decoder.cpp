/*
 * Turns JSON text into a tree of JsonValue and reads values out of it with conversions. Decode
 * sets a Lexer on the text and a Parser on the Lexer. The Parser looks ahead at the next token,
 * then either consumes it or calls the reader for a string or number, and recurses for objects and
 * arrays. Errors travel as a Failure up to Decode, which turns them into a null and a message. The
 * accessors of JsonValue fall back to defaults or shared empty values, so lookups can be chained
 * without checks.
 */
#include "sdk/foundation/json_decoder.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <unordered_map>

#include "engine/base/numbers.h"

namespace {
constexpr int deepestNesting = 200;  // far beyond honest data, far below the end of the stack

enum class Token {
    None,
    Null,
    True,
    False,
    Colon,
    Comma,
    String,
    Number,
    CurlyOpen,
    CurlyClose,
    SquaredOpen,
    SquaredClose
};

// The lead byte tells the length and each following byte carries six bits: U+20AC takes the third
// case and becomes E2 82 AC.
void AppendUtf8(std::string& text, char32_t c) {
    auto lead = [&](int bits, int shift) { text += char(bits | c >> shift); };
    auto follow = [&](int shift) { text += char(0x80 | (c >> shift & 0x3F)); };
    if (c < 0x80) return lead(0, 0);
    if (c < 0x800) return lead(0xC0, 6), follow(0);
    if (c < 0x10000) return lead(0xE0, 12), follow(6), follow(0);
    lead(0xF0, 18), follow(12), follow(6), follow(0);
}

// A cursor over the text, which it does not own: the text must outlive it. LookAhead skips blanks
// but leaves the index on the token's first character, where ParseString and ParseNumber expect
// it.
class Lexer {
  public:
    explicit Lexer(std::string_view json) : json(json) {}

    // Grows as blanks are skipped; Decode reads it to place an error.
    int lineNumber = 1;

    Token LookAhead() {
        SkipBlanks();
        // None stands both for the end of the text and for a character that begins no token.
        // NextToken does not move past it, so a caller has to stop there.
        if (index == json.size()) return Token::None;
        switch (json[index]) {
            case '"':
                return Token::String;
            case '{':
                return Token::CurlyOpen;
            case '}':
                return Token::CurlyClose;
            case '[':
                return Token::SquaredOpen;
            case ']':
                return Token::SquaredClose;
            case ':':
                return Token::Colon;
            case ',':
                return Token::Comma;
            case 't':
                return Follows("true") ? Token::True : Token::None;
            case 'f':
                return Follows("false") ? Token::False : Token::None;
            case 'n':
                return Follows("null") ? Token::Null : Token::None;
            case '-':
                return Token::Number;
            default:
                return json[index] >= '0' && json[index] <= '9' ? Token::Number : Token::None;
        }
    }

    /// Consumes the token; a string or a number is left to its own reader.
    Token NextToken() {
        Token token = LookAhead();
        switch (token) {
            case Token::None:
            case Token::String:
            case Token::Number:
                break;
            case Token::Null:
            case Token::True:
                index += 4;
                break;
            case Token::False:
                index += 5;
                break;
            default:
                ++index;
        }
        return token;
    }

    /// None when the text ends first.
    std::optional<std::string> ParseString() {
        std::string text;
        // Steps over the opening quote first, so LookAhead must have returned String just before.
        for (++index; index < json.size();) {
            char c = json[index++];
            if (c == '"') return text;
            if (c != '\\')
                text += c;
            else if (!ParseEscape(text))
                return {};
        }
        return {};
    }

    double ParseNumber() {
        // Takes the whole run of characters that can occur in a number. After a Number token that
        // is at least one, so the index moves on even when the run does not parse and counts as 0.
        size_t end = std::min(json.find_first_not_of("0123456789+-.eE", index), json.size());
        auto number = ::ParseNumber<double>(json.substr(index, end - index));
        index = end;
        return number.value_or(0);
    }

  private:
    bool Follows(std::string_view word) const { return json.substr(index).starts_with(word); }

    void SkipBlanks() {
        constexpr std::string_view blanks = " \t\r\n";
        for (; index < json.size() && blanks.find(json[index]) != blanks.npos; ++index)
            lineNumber += json[index] == '\n';
    }

    bool ParseEscape(std::string& text) {
        if (index == json.size()) return false;
        char c = json[index++];
        if (c == 'u') return ParseCodePoint(text);
        // A letter and its meaning share a position in the two texts: n is at 5 in the first, the
        // line feed at 5 in the second.
        constexpr std::string_view letters = "\"\\/bfnrt", meanings = "\"\\/\b\f\n\r\t";
        // An unknown escape adds nothing. If its character has several UTF-8 bytes, the following
        // ones go too, or they would be left in the text as a broken character.
        if (size_t place = letters.find(c); place != letters.npos)
            text += meanings[place];
        else  // dropped, with all its bytes
            while (index < json.size() && (json[index] & 0xC0) == 0x80) ++index;
        return true;
    }

    std::optional<char32_t> ParseUnit() {
        auto digits = json.substr(index, 4);
        unsigned unit = 0;
        // from_chars stops at the first character that is no hex digit, so the end shows whether
        // all four were read. On failure the index stays where it was.
        auto end = std::from_chars(digits.data(), digits.data() + digits.size(), unit, 16).ptr;
        if (digits.size() < 4 || end != digits.data() + 4) return {};
        index += 4;
        return unit;
    }

    /// Characters beyond the first 65536 come as two units; half a pair is shown as the replacement character.
    bool ParseCodePoint(std::string& text) {
        auto unit = ParseUnit();
        if (!unit) return false;
        char32_t c = *unit;
        // A first unit of a pair counts only with a second right behind it: D83D and DE00 give
        // 0x10000 + (0x3D << 10) + 0x200 = 0x1F600.
        if (c >= 0xD800 && c < 0xDC00 && Follows("\\u")) {
            size_t afterFirst = std::exchange(index, index + 2);
            auto second = ParseUnit();
            if (second && *second >= 0xDC00 && *second < 0xE000)
                c = 0x10000 + ((c - 0xD800) << 10) + (*second - 0xDC00);
            else
                index = afterFirst;
        }
        AppendUtf8(text, c >= 0xD800 && c < 0xE000 ? 0xFFFD : c);
        return true;
    }

    std::string_view json;
    size_t index = 0;
};

// Thrown by the Parser and caught in Decode, so it does not reach callers.
struct Failure {
    const char* reason;
};

// Descends recursively, with one call of ParseValue for each value. A Parser is used for one text
// only: after a Failure its depth is not wound back.
class Parser {
  public:
    explicit Parser(Lexer& lexer) : lexer(lexer) {}

    JsonValue ParseValue() {
        switch (lexer.LookAhead()) {
            case Token::String:
                return JsonValue(ParseString());
            case Token::Number:
                return JsonValue(lexer.ParseNumber());
            case Token::CurlyOpen:
                return Nested(&Parser::ParseObject);
            case Token::SquaredOpen:
                return Nested(&Parser::ParseArray);
            case Token::True:
                lexer.NextToken();
                return JsonValue(true);
            case Token::False:
                lexer.NextToken();
                return JsonValue(false);
            case Token::Null:
                lexer.NextToken();
                return JsonValue();
            default:
                throw Failure{"Unable to parse value"};
        }
    }

  private:
    JsonValue Nested(JsonValue (Parser::*parse)()) {
        // Each level uses stack, so depth is limited: 200 open brackets pass and the next one
        // throws.
        if (++depth > deepestNesting) throw Failure{"Nested too deeply"};
        lexer.NextToken();
        JsonValue value = (this->*parse)();
        --depth;
        return value;
    }

    std::string ParseString() {
        auto text = lexer.ParseString();
        if (!text) throw Failure{"Lexical error ocurred"};
        return std::move(*text);
    }

    /// Whether another entry follows; commas are skipped wherever they stand.
    bool HasNext(Token closing) {
        while (lexer.LookAhead() == Token::Comma) lexer.NextToken();
        if (lexer.LookAhead() == Token::None) throw Failure{"Invalid token"};
        // A wrong closing bracket counts as an entry here and fails in the caller: in [1}
        // ParseValue throws at the brace. Since commas are not required, [1 2,,3] has three items.
        if (lexer.LookAhead() != closing) return true;
        lexer.NextToken();
        return false;
    }

    JsonValue ParseObject() {
        JsonValue::Members members;
        std::unordered_map<std::string, size_t> places;
        while (HasNext(Token::CurlyClose)) {
            if (lexer.LookAhead() != Token::String) throw Failure{"Invalid token"};
            std::string key = ParseString();
            if (lexer.NextToken() != Token::Colon) throw Failure{"Invalid token; expected ':'"};
            JsonValue value = ParseValue();
            // A repeated key keeps its first place and takes the last value: {"a":1,"b":2,"a":3}
            // gives a = 3, then b = 2. Indices are stored because growing the vector would
            // invalidate pointers into it.
            auto [place, isNew] = places.emplace(key, members.size());
            if (isNew)
                members.emplace_back(std::move(key), std::move(value));
            else
                members[place->second].second = std::move(value);
        }
        return JsonValue(std::move(members));
    }

    JsonValue ParseArray() {
        JsonValue::List items;
        while (HasNext(Token::SquaredClose)) items.push_back(ParseValue());
        return JsonValue(std::move(items));
    }

    Lexer& lexer;
    int depth = 0;
};
}  // namespace

JsonValue JsonDecoder::Decode(std::string_view text) {
    errorMessage.clear();
    // Declared outside the try block, so that the handler can still read the line number.
    Lexer lexer(text);
    try {
        // Stops after the first value, so text behind it is not looked at. A null result may also
        // be a plain null in the text; errorMessage tells the two apart.
        return Parser(lexer).ParseValue();
    } catch (const Failure& failure) {
        errorMessage = std::string("Error: '") + failure.reason + "' at line " + std::to_string(lexer.lineNumber);
        return {};
    }
}

bool JsonValue::Bool(bool fallback) const {
    if (auto flag = std::get_if<bool>(&content)) return *flag;
    if (IsNumber()) return Number() != 0;
    // Only the exact words count among texts; any other text, and a null, list or object, gives
    // the fallback.
    return Text() == "true" || (Text() != "false" && fallback);
}

double JsonValue::Number(double fallback) const {
    if (auto number = std::get_if<double>(&content)) return *number;
    return ParseNumber<double>(Text()).value_or(fallback);
}

int JsonValue::Int(int fallback) const {
    using Range = std::numeric_limits<int>;
    // Clamped while still a double, because converting a number outside int's range is undefined:
    // 3e9 gives 2147483647, and -2.7 gives -2.
    return int(std::clamp(Number(fallback), double(Range::min()), double(Range::max())));
}

std::optional<int64_t> JsonValue::Whole() const {
    // Up to 2^53 a double holds whole numbers exactly; beyond that it skips some. The fallback of
    // 0.5 is a fraction, so a value that is no number fails the test below and gives nullopt.
    constexpr double most = 1LL << std::numeric_limits<double>::digits, none = 0.5;
    const double number = Number(none);
    if (number != std::trunc(number) || std::abs(number) > most) return {};
    return int64_t(number);
}

std::string JsonValue::Text(std::string_view fallback) const {
    auto text = std::get_if<std::string>(&content);
    return text ? *text : std::string(fallback);
}

std::string JsonValue::ScalarText() const {
    if (auto flag = std::get_if<bool>(&content)) return *flag ? "true" : "false";
    if (!IsNumber()) return Text();
    // The shortest form of 100000 is "1e+05", which does not read as an integer.
    const double number = Number();
    // The bound of 1e18 keeps the conversion within int64_t, which ends near 9.2e18.
    return number == std::trunc(number) && std::abs(number) < 1e18 ? NumberText(int64_t(number)) : NumberText(number);
}

const JsonValue::List& JsonValue::Items() const {
    // Static, because a reference is returned and must stay valid after the call. Entries and both
    // operators do the same.
    static const List none;
    auto items = std::get_if<List>(&content);
    return items ? *items : none;
}

const JsonValue::Members& JsonValue::Entries() const {
    static const Members none;
    auto members = std::get_if<Members>(&content);
    return members ? *members : none;
}

const JsonValue& JsonValue::operator[](std::string_view key) const {
    static const JsonValue null;
    auto& members = Entries();
    // Searches from the front in the order of the text, so the cost grows with the number of
    // members.
    auto found = std::find_if(members.begin(), members.end(), [&](auto& member) { return member.first == key; });
    return found == members.end() ? null : found->second;
}

const JsonValue& JsonValue::operator[](size_t index) const {
    static const JsonValue null;
    auto& items = Items();
    return index < items.size() ? items[index] : null;
}
