/*
 * Gathers helpers for dates, number texts and screen measures. The date functions meet in
 * toTimestamp and timeStamp2DateTime, which do no time zone conversion: a DateTime of local time
 * gives a count as if it were UTC, and LocalTimeText gets the zone's distance from just that. The
 * screen functions read the device's values, and isiPad also decides the banner sizes.
 */
#include "sdk/foundation/sdk_util.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>

#include "engine/base/format.h"
#include "engine/base/numbers.h"
#include "engine/platform/system.h"
#include "engine/window.h"

namespace SdkUtil {
namespace {
using namespace std::chrono;

sys_days DayOf(const DateTime& date) { return sys_days(year(date.year) / date.month / date.day); }

int DayOfYear(const DateTime& date) { return int((DayOf(date) - sys_days(year(date.year) / January / 1)).count()) + 1; }

// Compares the longer side with the shorter, so turning the device changes nothing. 2048 x 1536
// gives 1.33 and passes both limits used below, 1920 x 1080 gives 1.78 and passes neither. An
// unknown size of 0 answers false.
bool IsSquarer(float sidesRatio) {
    auto [shorter, longer] = std::minmax({device.screenSize.x, device.screenSize.y});
    return shorter > 0 && longer / shorter < sidesRatio;
}

std::string Grouped(int64_t number) {
    std::string text = NumberText(number);
    int first = number < 0 ? 1 : 0;
    // Works from the right, so earlier places stay valid: 1234567 becomes 1234.567 and then
    // 1.234.567. For negative numbers first is 1, which keeps -123 from becoming "-.123".
    for (int place = int(text.size()) - 3; place > first; place -= 3) text.insert(size_t(place), ".");
    return text;
}
}  // namespace

int64_t CurrentTimeMilis() { return device.UnixMilliseconds(); }

int64_t toTimestamp(const DateTime& date) {
    auto time = hours(date.hour) + minutes(date.minute) + seconds(date.second) + milliseconds(date.millisecond);
    return (DayOf(date) + time).time_since_epoch().count();
}

DateTime timeStamp2DateTime(int64_t timestamp) {
    constexpr int64_t latestSeconds = 1000000000000;
    constexpr sys_time<milliseconds> earliest = sys_days(year(1) / 1 / 1), end = sys_days(year(10000) / 1 / 1);
    // Values above 1000000000000 count as milliseconds, the others as seconds: 1700000000 and
    // 1700000000000 give the same moment. The lower bound keeps the multiplication from
    // overflowing.
    int64_t count = timestamp > latestSeconds ? timestamp : std::max(timestamp, -latestSeconds) * 1000;
    auto moment = std::clamp(sys_time<milliseconds>(milliseconds(count)), earliest, end - 1ms);

    // Rounds down, also before 1970, so the time of day is never negative: -1 millisecond is
    // 23:59:59.999 of the day before.
    auto day = floor<days>(moment);
    year_month_day date(day);
    hh_mm_ss time(moment - day);
    return {int(date.year()),
            int(unsigned(date.month())),
            int(unsigned(date.day())),
            int(time.hours().count()),
            int(time.minutes().count()),
            int(time.seconds().count()),
            int(time.subseconds().count())};
}

int SubDay(int64_t timestamp1, int64_t timestamp2) {
    DateTime date1 = timeStamp2DateTime(timestamp1), date2 = timeStamp2DateTime(timestamp2);
    return (date1.year - date2.year) * 365 + DayOfYear(date1) - DayOfYear(date2);
}

// Whole days, cut towards zero: 47 hours give 1 and -23 hours give 0. For calendar days both times
// have to be midnight, as in IsNewDay.
int SubDay(const DateTime& date1, const DateTime& date2) {
    return int((toTimestamp(date1) - toTimestamp(date2)) / milliseconds(days(1)).count());
}

bool IsNewDay(int lastDay) {
    const DateTime now = device.LocalTime(), today{now.year, now.month, now.day};
    // The number is year * 10000 + month * 100 + day; zero or less means that no day is known,
    // which counts as new.
    const int days = lastDay <= 0 ? 1 : SubDay(today, DateTime{lastDay / 10000, lastDay / 100 % 100, lastDay % 100});
    // A date one day back, as after a flight westward, isn't a new day, but two days back is.
    return days != 0 && days != -1;
}

std::string LocalTimeText() {
    const DateTime now = device.LocalTime();
    // Rounding to minutes absorbs the moment between the two clock readings.
    const long minutesAhead = std::lround(double(toTimestamp(now) - CurrentTimeMilis()) / 60000);
    // The sign is written apart, so -210 minutes become "-03:30" and not a minus in both parts.
    const long distance = std::abs(minutesAhead);
    return Format("{0:0000}-{1:00}-{2:00}T{3:00}:{4:00}:{5:00}.{6:000}0000", now.year, now.month, now.day, now.hour,
                  now.minute, now.second, now.millisecond) +
           Format("{0}{1:00}:{2:00}", minutesAhead < 0 ? "-" : "+", distance / 60, distance % 60);
}

std::optional<int64_t> ReadTimeText(const std::string& text) {
    DateTime date;
    int fraction = 0, hoursAhead = 0, minutesAhead = 0;
    char sign = 0;
    int read = std::sscanf(text.c_str(), "%4d-%2d-%2dT%2d:%2d:%2d.%7d%c%2d:%2d", &date.year, &date.month, &date.day,
                           &date.hour, &date.minute, &date.second, &fraction, &sign, &hoursAhead, &minutesAhead);
    const bool isDate = (year(date.year) / date.month / date.day).ok();
    if (read != 10 || !isDate || (sign != '+' && sign != '-')) return {};
    const int64_t ahead = (hoursAhead * 60 + minutesAhead) * 60000;
    // Seven digits of fraction are expected, so 1230000 / 10000 gives 123 milliseconds. Taking off
    // the distance leads to UTC: 12:00 at +07:00 is 05:00.
    return toTimestamp(date) + fraction / 10000 - (sign == '-' ? -ahead : ahead);
}

std::string int2TimeString(int seconds) {
    // Hours aren't wrapped into days: 3725 gives 1:02:05 and 90000 gives 25:00:00.
    return Format("{0}:{1:D2}:{2:D2}", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

std::string convertMoneyToString(int64_t money) {
    // The division cuts and doesn't round: 1999999 shows as 1M. Thousands are shortened only from
    // 10000 on, so 9999 stays in full.
    if (money >= 1000000000) return NumberText(money / 1000000000) + "B";
    if (money >= 1000000) return NumberText(money / 1000000) + "M";
    if (money >= 10000) return NumberText(money / 1000) + "K";
    return NumberText(money);
}

std::string Shortened(std::string text, size_t characters) {
    for (size_t place = 0; place < text.size(); ++place) {
        // In UTF-8 the further bytes of a character begin with the bits 10. Cutting only before
        // other bytes never splits a character.
        const bool beginsCharacter = (text[place] & 0xC0) != 0x80;
        if (beginsCharacter && characters-- == 0) return text.substr(0, place);
    }
    return text;
}

std::string formatNumber(int number) { return Grouped(number); }
std::string converMoney(int64_t money) { return Grouped(money); }
std::string converMoneyK(int money) { return Grouped(money >= 1000 ? money / 1000 : money); }

bool isiPad() { return IsSquarer(1.65f); }
bool isFold() { return IsSquarer(1.45f); }
bool isDevicesStrong() { return device.memoryMegabytes > 3999; }

float ScreenDpi() {
    constexpr float usual = 264;
    const float density = device.dotsPerInch;
    // A density above 1 is used as it is, one up to 1 is multiplied by 1.5, and 0 or less gives
    // way to 264.
    const float usable = density > 1 ? density : density > 0 ? density * 1.5f : usual;
    LogDebug(Format("mysdk: Android dpi={0}", density));
    LogDebug(Format("mysdk: screen dpi={0}", usable));
    return usable;
}

float GetSizeBanner(float height) { return (isiPad() ? 90 : height) * device.dotsPerInch / 160; }
float getHeightBanner() { return ScreenDpi() * (isiPad() ? 100 : 60) / 160; }

Vector2 ScreenOriginSize() {
    // Keeps the size found at the first call, so percentages don't build on each other: 75 of a
    // width of 1080 gives 810 however often it is set.
    static const Vector2 first = device.screenSize;
    return first;
}

void setScreenResolution(int percent) {
    const Vector2 origin = ScreenOriginSize();
    SetResolution({float(int(origin.x) * percent / 100), float(int(origin.y) * percent / 100)});
}

}  // namespace SdkUtil
