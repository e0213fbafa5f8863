/*
 * Fills numbered places in a pattern with arguments that were turned into text beforehand. The
 * pattern is scanned once from left to right; each place is split into an index and a form, and
 * the form is read into digit counts and flags. Numbers are then laid out by editing their decimal
 * text, so no floating-point arithmetic or locale takes part. Whatever cannot be read makes its
 * step return nothing, and the scan copies the brace as plain text.
 */
#include "engine/base/format.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>

#include "engine/base/numbers.h"

namespace {

struct NumberForm {
    int digits = 1;
    std::optional<int> decimals;  // none: as many as the number has
    bool grouped = false;
    bool percent = false;
};

std::optional<NumberForm> ReadLetterForm(std::string_view form) {
    // Clearing this bit turns an ASCII letter into its capital, so "n0" and "N0" mean the same.
    const char letter = char(form[0] & ~0x20);
    std::optional<int> count;
    if (form.size() > 1) {
        count = ParseNumber<int>(form.substr(1));
        if (!count || *count < 0 || *count > 99) return {};
    }
    if (letter == 'N') return NumberForm{.decimals = count.value_or(2), .grouped = true};
    if (letter == 'F') return NumberForm{.decimals = count.value_or(2)};
    // The decimals stay unset, so a fraction is kept in full: 7.5 with "D2" becomes "07.5".
    if (letter == 'D') return NumberForm{.digits = count.value_or(1)};
    return {};
}

std::optional<NumberForm> ReadForm(std::string_view form) {
    if (form.empty()) return NumberForm{};
    if (form[0] != '0') return ReadLetterForm(form);

    NumberForm read;
    read.percent = form.ends_with('%');
    if (read.percent) form.remove_suffix(1);
    // Without a point this is the form's length, so "000" gives three digits and zero decimals,
    // which rounds to a whole number. "0.00%" gives one digit, two decimals and percent.
    const size_t point = std::min(form.find('.'), form.size());
    const std::string_view decimals = form.substr(std::min(point + 1, form.size()));
    const auto isZeros = [](std::string_view digits) { return digits.find_first_not_of('0') == digits.npos; };
    if (!isZeros(form.substr(0, point)) || !isZeros(decimals)) return {};
    read.digits = int(point);
    read.decimals = int(decimals.size());
    return read;
}

// Halves go up, as on paper: the shortest decimals of a number are rounded, not its binary value.
std::string WriteNumber(std::string number, const NumberForm& form) {
    const bool negative = number.starts_with('-');
    if (negative) number.erase(0, 1);
    const size_t point = std::min(number.find('.'), number.size());
    std::string decimals = number.substr(std::min(point + 1, number.size()));
    std::string whole = number.substr(0, point);

    if (form.percent) {
        // Multiplies by 100 by moving two decimals over: 0.125 turns from "0" and "125" into "012"
        // and "5", and then loses the leading zero. The last digit always stays, so zero remains
        // "0".
        decimals.resize(std::max<size_t>(decimals.size(), 2), '0');
        whole += decimals.substr(0, 2);
        decimals.erase(0, 2);
        whole.erase(0, std::min(whole.find_first_not_of('0'), whole.size() - 1));
    }
    if (form.decimals) {
        const size_t count = size_t(*form.decimals);
        const bool up = decimals.size() > count && decimals[count] >= '5';
        decimals.resize(count, '0');
        // The extra zero in front takes a carry and stops the loop over the nines. For 9.995 with
        // two decimals, "0999" becomes "1000", which splits into "10" and "00". Without a carry
        // that far, the zero is cut off again.
        std::string digits = "0" + whole + decimals;
        size_t last = digits.size() - 1;
        for (; up && digits[last] == '9'; --last) digits[last] = '0';
        if (up) ++digits[last];
        whole = digits.substr(digits[0] == '0', digits.size() - count - (digits[0] == '0'));
        decimals = digits.substr(digits.size() - count);
    }
    // Tested after rounding, so that -0.001 with two decimals gives "0.00" without a minus.
    const bool isZero = (whole + decimals).find_first_not_of('0') == std::string::npos;
    if (int(whole.size()) < form.digits) whole.insert(0, size_t(form.digits) - whole.size(), '0');
    // Goes from right to left so that the positions still to come do not shift: "1234567" becomes
    // "1234,567", then "1,234,567". Stopping above 0 avoids a comma in front.
    for (int i = int(whole.size()) - 3; form.grouped && i > 0; i -= 3) whole.insert(size_t(i), ",");

    return (negative && !isZero ? "-" : "") + whole + (decimals.empty() ? "" : "." + decimals) +
           (form.percent ? "%" : "");
}

// Kept per type because the shortest digits that identify a value depend on it: 0.1f gives "0.1",
// but widened to double it would give a long tail.
template <class Number>
std::string AllDecimals(Number value) {
    char text[1100];  // the smallest double has that many decimals
    return {text, std::to_chars(text, text + sizeof text, value, std::chars_format::fixed).ptr};
}

std::optional<std::string> Fill(std::string_view place, std::span<const FormatArgument> arguments) {
    const size_t colon = std::min(place.find(':'), place.size());
    const std::string_view index = place.substr(0, colon);
    // Checked before parsing so that signs and spaces do not pass for an index.
    if (index.empty() || index.find_first_not_of("0123456789") != index.npos) return {};
    const auto number = ParseNumber<size_t>(index);
    if (!number || *number >= arguments.size()) return {};
    const auto form = ReadForm(place.substr(std::min(colon + 1, place.size())));
    if (!form) return {};
    const FormatArgument& argument = arguments[*number];
    // A form has no effect on text, but an unreadable one has already left the place unfilled.
    return argument.isNumber ? WriteNumber(argument.text, *form) : argument.text;
}

}  // namespace

// Infinity and NaN count as text, since WriteNumber expects nothing but digits, a point and a
// minus.
FormatArgument::FormatArgument(float value) : text(AllDecimals(value)), isNumber(std::isfinite(value)) {}
FormatArgument::FormatArgument(double value) : text(AllDecimals(value)), isNumber(std::isfinite(value)) {}

std::string FormatList(std::string_view pattern, std::span<const FormatArgument> arguments) {
    std::string text;
    while (!pattern.empty()) {
        const size_t open = std::min(pattern.find('{'), pattern.size());
        text += pattern.substr(0, open);
        pattern.remove_prefix(open);
        const size_t close = pattern.find('}');
        // With 7 as the argument, "{{0}" first tries "{0" as a place, fails, copies one brace and
        // then fills "{0}", giving "{7". Filled text is not scanned again, so braces in an
        // argument stay as they are.
        const auto filled = close == pattern.npos ? std::nullopt : Fill(pattern.substr(1, close - 1), arguments);
        if (filled) text += *filled;
        // An opening brace that starts no place may still stand before one that does.
        else
            text += pattern.substr(0, 1);
        pattern.remove_prefix(filled ? close + 1 : std::min<size_t>(1, pattern.size()));
    }
    return text;
}
