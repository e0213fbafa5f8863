// String formatting with placeholders, such as "{0} ({1}/{2})". Independent of the locale.
//
// A number takes a form after a colon: {0:000} at least three digits, {0:0.00} two decimals, {0:0.00%} of a hundred,
// {0:N0} groups of three digits parted by commas, {0:F2} decimals, {0:D2} digits.
#pragma once

#include <concepts>
#include <span>
#include <string>
#include <string_view>

class FormatArgument {
  public:
    FormatArgument(std::string_view text) : text(text) {}
    FormatArgument(const std::string& text) : text(text) {}
    FormatArgument(const char* text) : text(text) {}
    FormatArgument(std::integral auto value) : text(std::to_string(value)), isNumber(true) {
        if constexpr (std::same_as<decltype(value), bool>) *this = value ? "True" : "False";
    }
    FormatArgument(float value);
    FormatArgument(double value);

    std::string text;  // of a number: all its decimals, without an exponent
    bool isNumber = false;
};

/// A placeholder without an argument or with an unknown format is left as it is, so that any text from a table is safe.
std::string FormatList(std::string_view pattern, std::span<const FormatArgument> arguments);

template <class... Arguments>
std::string Format(std::string_view pattern, const Arguments&... arguments) {
    const FormatArgument list[] = {FormatArgument(arguments)..., FormatArgument("")};
    return FormatList(pattern, std::span(list, sizeof...(arguments)));
}
