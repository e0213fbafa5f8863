// A lenient JSON reader: it tolerates missing commas, bad numbers and trailing text.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

/// A JSON value. Asking for what is not there gives the fallback or a null, never an error.
class JsonValue {
  public:
    using List = std::vector<JsonValue>;
    using Members = std::vector<std::pair<std::string, JsonValue>>;  // in the order of the text

    JsonValue() = default;
    template <class T>
    explicit JsonValue(T content) : content(std::move(content)) {}

    bool IsNull() const { return content.index() == 0; }
    bool IsNumber() const { return std::holds_alternative<double>(content); }
    bool IsText() const { return std::holds_alternative<std::string>(content); }
    bool IsList() const { return std::holds_alternative<List>(content); }
    bool IsObject() const { return std::holds_alternative<Members>(content); }

    // What reads as one, such as the text "12" or a 1 for true, counts too.
    bool Bool(bool fallback = false) const;
    double Number(double fallback = 0) const;
    /// Cut towards zero and kept within the range of int.
    int Int(int fallback = 0) const;
    /// nullopt for a fraction, and for a number that is too large to be exact.
    std::optional<int64_t> Whole() const;
    std::string Text(std::string_view fallback = "") const;
    /// A text as it is, a number or boolean as JSON writes it; empty for anything else.
    std::string ScalarText() const;

    const List& Items() const;
    const Members& Entries() const;
    const JsonValue& operator[](std::string_view key) const;
    const JsonValue& operator[](size_t index) const;

  private:
    std::variant<std::monostate, bool, double, std::string, List, Members> content;
};

class JsonDecoder {
  public:
    /// Null when the text does not parse.
    static JsonValue DecodeText(std::string_view text) { return JsonDecoder().Decode(text); }
    JsonValue Decode(std::string_view text);

    /// Of the last Decode; empty after a success.
    std::string errorMessage;
};
