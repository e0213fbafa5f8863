// Typed reads of the activated remote values, and tables that mirror them into the settings store. Only parsers read
// here; everything else reads the mirrors, which survive restarts.
#pragma once

#include <cstdint>
#include <limits>
#include <span>
#include <stdexcept>
#include <string>

#include "sdk/foundation/json_decoder.h"

namespace RemoteConfig {

/// A value is not of the kind that its parser expects. FIRhelper::parserConfig catches and logs it.
struct Malformed : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Empty for a key that is absent.
std::string Text(const std::string& key);
/// These throw Malformed, for an absent key too.
int64_t Integer(const std::string& key);
double Number(const std::string& key);
/// The value decoded as a JSON object; null for an absent key. Throws Malformed for any other text.
JsonValue Object(const std::string& key);

/// Also true for a member that is null.
bool Has(const JsonValue& object, std::string_view member);
/// Required members of a JSON object; they throw Malformed. An integer may be given as a number or a numeric text.
const JsonValue& MemberIn(const JsonValue& object, std::string_view member);
int IntegerIn(const JsonValue& object, std::string_view member);
/// The fallback answers for a member that is absent.
int IntegerIn(const JsonValue& object, std::string_view member, int fallback);
std::string TextIn(const JsonValue& object, std::string_view member);
const JsonValue::List& ListIn(const JsonValue& object, std::string_view member);
/// The members of a value that must be an object; `name` is for the message.
const JsonValue::Members& Members(const JsonValue& value, std::string_view name);

/// How a remote text is read and stored.
enum class Kind {
    Text,
    Int,
    IntAsFloat,  // a fraction is malformed
    Percent,     // any number, stored as a float a hundredth of it
    Flag,        // 1 for "1", else 0; never malformed
};

struct Limit {
    double lowest = std::numeric_limits<int>::min(), highest = std::numeric_limits<int>::max();
};

struct Row {
    const char* remoteKey;
    Kind kind;
    const char* storedKey = nullptr;  // nullptr: the remote key
    /// Called after the value was stored.
    void (*effect)(const char* storedKey) = nullptr;
    Limit limit = {};  // numbers are clamped to it
    /// The row is skipped while this answers false.
    bool (*condition)() = nullptr;
};

/// Stores the rows' values in order, skipping absent ones. Throws Malformed at the first bad one.
void Mirror(std::span<const Row> rows);

}  // namespace RemoteConfig
