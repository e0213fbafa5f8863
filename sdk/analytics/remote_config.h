// Typed reads of the activated remote values, and tables that mirror them into the settings store. Only parsers read
// here; everything else reads the mirrors, which survive restarts.
#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <span>
#include <stdexcept>
#include <string>

#include "sdk/foundation/json_decoder.h"

namespace RemoteConfig {

/// A value is not of the kind that its parser expects.
struct Malformed : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Runs a parser, or what reads one value. A Malformed, or a plugin's error, is logged and ends that alone: what was
/// read before and comes after takes effect.
void LeaveOutIfBad(const std::function<void()>& read);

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
/// For what only has to differ or to rise, such as a date with the time.
int64_t VersionIn(const JsonValue& object, std::string_view member);
/// Kept within the range of int.
int IntegerIn(const JsonValue& object, std::string_view member);
/// The fallback answers for a member that is absent.
int IntegerIn(const JsonValue& object, std::string_view member, int fallback);
std::string TextIn(const JsonValue& object, std::string_view member);
const JsonValue::List& ListIn(const JsonValue& object, std::string_view member);
/// The members of a value that must be an object; `name` is for the message.
const JsonValue::Members& Members(const JsonValue& value, std::string_view name);

/// How a remote text is read and stored. One that is not of its kind changes nothing.
enum class Kind {
    Text,
    Int,
    IntAsFloat,  // a fraction is malformed
    Percent,     // any number, stored as a float a hundredth of it
    Flag,        // 1 for "1", else 0; never malformed
    Object,      // in JSON
    LevelRules,  // in JSON: {"configOffLevel": "3,7", "configTimeOfLevels": {"12": 45}}; a bad time is left out later
    Address,     // https, or loopback
    Numbers,     // "3,7,12"; whole ones
    Times,       // "1:60, 2:50"
    Levels,      // "2,0;3,3"
    Prizes,      // "5,7.5|10,15|10,5|15,7": as many numbers in the second group as in the first, and so on
};

struct Limit {
    /// A single number is brought to the nearest allowed one, which is logged. A list with any other is malformed. None
    /// is tighter than it takes to keep the game playable.
    double lowest = 0, highest = std::numeric_limits<int>::max();
    /// Of a list's entries.
    size_t fewest = 1;
};

struct Row {
    const char* remoteKey;
    Kind kind;
    Limit limit = {};
    const char* storedKey = nullptr;  // nullptr: the remote key
    /// Called after the value was stored.
    void (*effect)(const char* storedKey) = nullptr;
    /// The row is skipped while this answers false.
    bool (*condition)() = nullptr;
};

/// Stores the rows' values in order, skipping absent ones and leaving out bad ones.
void Mirror(std::span<const Row> rows);
/// Brings what is stored under the rows' keys within their limits; a bad text gives way to the shipped one.
void Mend(std::span<const Row> rows);

/// The SDK's switches; the game's are FIRParserOtherConfig's.
void parserCfGame();
/// Mends all that an earlier version of the game has stored unchecked.
void MendStored();

}  // namespace RemoteConfig
