// Dates, short number texts and the shape of the screen.
#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/log.h"
#include "engine/platform/device.h"

namespace SdkUtil {

// Time: counts since 1970, in UTC

int64_t CurrentTimeMilis();
/// Milliseconds to this date, whose fields are taken as they stand.
int64_t toTimestamp(const DateTime& date);
/// Takes seconds as well as milliseconds: above 1000000000000 it must be the latter.
DateTime timeStamp2DateTime(int64_t timestamp);
/// Days from the second date to the first by the calendar, a year counting 365 days; stamps as above.
int SubDay(int64_t timestamp1, int64_t timestamp2);
/// Whole days of 24 hours from the second date to the first.
int SubDay(const DateTime& date1, const DateTime& date2);
constexpr std::chrono::milliseconds MillisecondToTimeSpan(int64_t milliseconds) {
    return std::chrono::milliseconds(milliseconds);
}
/// yyyyMMdd as a number.
constexpr int DateNumber(const DateTime& date) { return date.year * 10000 + date.month * 100 + date.day; }
/// Whether today is another day than this one, as DateNumber gives it; true for 0 or less. A clock that was set back by
/// a day gives no new one. If the last day lies further ahead, it was never true.
bool IsNewDay(int lastDay);
/// Now, as "2026-12-26T12:00:00.0000000+01:00".
std::string LocalTimeText();
/// Parses such a text to milliseconds since 1970; nullopt when it is malformed.
std::optional<int64_t> ReadTimeText(const std::string& text);
/// 3725 gives "1:02:05".
std::string int2TimeString(int seconds);

// Number texts

/// "9999", "10K", "2M", "1B".
std::string convertMoneyToString(int64_t money);
/// "1.234.567"
std::string formatNumber(int number);
std::string converMoney(int64_t money);
/// Thousands alone from 1000 on: 1234567 gives "1.234".
std::string converMoneyK(int money);

/// At most this many characters, never cutting one in half.
std::string Shortened(std::string text, size_t characters);

// Device and screen

/// A squarish screen, as tablets have it.
bool isiPad();
/// Nearly square, as an unfolded phone.
bool isFold();
bool isDevicesStrong();
float ScreenDpi();
/// In pixels, for a height in points that a tablet replaces by its own.
float GetSizeBanner(float height);
float getHeightBanner();
/// The screen's size in pixels at the first call.
Vector2 ScreenOriginSize();
/// Full screen, at this percentage of that size.
void setScreenResolution(int percent);

// The SDK's own debug lines, silent in this build

constexpr bool isLog() { return false; }
inline void logd(std::string_view text) {
    if (isLog()) LogDebug(text);
}
inline void logW(std::string_view text) {
    if (isLog()) LogWarning(text);
}
inline void logE(std::string_view text) {
    if (isLog()) LogError(text);
}

}  // namespace SdkUtil
