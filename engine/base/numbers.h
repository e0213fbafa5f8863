// Parsing and writing of numbers, colours and lists, such as "1:60, 2:50". Independent of the locale.
#pragma once

#include <charconv>
#include <cmath>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/geometry.h"

inline std::string_view Trimmed(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n";
    size_t first = text.find_first_not_of(blanks);
    return first == text.npos ? text.substr(0, 0) : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

/// The pieces between the separators, empty ones included; an empty text has none.
inline std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> pieces;
    while (!text.empty()) {
        size_t end = text.find(separator);
        pieces.push_back(text.substr(0, end));
        if (end == text.npos) break;
        text.remove_prefix(end + 1);
        if (text.empty()) pieces.push_back(text);
    }
    return pieces;
}

/// Surrounding blanks are allowed; any other text, or a number out of range, gives nullopt.
template <class Number>
std::optional<Number> ParseNumber(std::string_view text) {
    text = Trimmed(text);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    Number value{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc{} || end != text.data() + text.size()) return {};
    if constexpr (std::is_floating_point_v<Number>)
        if (!std::isfinite(value)) return {};
    return value;
}

/// The numbers of a list; invalid entries are skipped.
template <class Number>
std::vector<Number> ParseNumbers(std::string_view text, char separator = ',') {
    std::vector<Number> numbers;
    for (auto piece : Split(text, separator))
        if (auto number = ParseNumber<Number>(piece)) numbers.push_back(*number);
    return numbers;
}

/// The shortest text that reads back as the same number.
template <class Number>
std::string NumberText(Number value) {
    char text[64];
    return {text, std::to_chars(text, text + sizeof text, value).ptr};
}

/// "#RRGGBB" or "#RRGGBBAA".
inline std::optional<Color> ParseColor(std::string_view text) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return {};
    uint32_t number = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), number, 16);
    if (error != std::errc{} || end != text.data() + text.size()) return {};
    if (text.size() == 7) number = number << 8 | 0xFF;
    const auto part = [&](int shift) { return float(number >> shift & 0xFF) / 255; };
    return Color{part(24), part(16), part(8), part(0)};
}

/// "12,5,7"
template <class Number>
std::string JoinNumbers(const std::vector<Number>& numbers) {
    std::string text;
    for (auto number : numbers) text += (text.empty() ? "" : ",") + NumberText(number);
    return text;
}
