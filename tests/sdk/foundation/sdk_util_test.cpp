/*
 * Checks helpers that turn plain values into others: timestamps into dates, numbers into short
 * texts, screen shapes into device kinds and countries into languages. Most cases are tables of
 * input and expected output, with the limits among them. Settings and the device are shared
 * globals, so a test that changes them has to put them back for the next.
 */
#include "sdk/foundation/sdk_util.h"

#include <gtest/gtest.h>

#include "engine/platform/settings_store.h"
#include "engine/screen/display.h"
#include "sdk/foundation/device/country_code_util.h"
#include "sdk/namespaces.h"

TEST(SdkUtil, ReadsSecondsAndMillisecondsAsTheSameMoment) {
    // The size of the number tells seconds from milliseconds, while toTimestamp always answers in
    // milliseconds. The fields are packed into one number for comparing: 13:04:05 becomes 130405.
    DateTime date = SdkUtil::timeStamp2DateTime(1709211845);
    EXPECT_EQ(SdkUtil::toTimestamp(date), 1709211845000);
    EXPECT_EQ(SdkUtil::toTimestamp(SdkUtil::timeStamp2DateTime(1709211845678)), 1709211845678);
    EXPECT_EQ(date.year * 10000 + date.month * 100 + date.day, 20240229);
    EXPECT_EQ(date.hour * 10000 + date.minute * 100 + date.second, 130405);

    // -1 is read as a second before the epoch, hence -1000. Values beyond the calendar are held to
    // the years 1 and 9999.
    EXPECT_EQ(SdkUtil::toTimestamp(SdkUtil::timeStamp2DateTime(-1)), -1000);
    EXPECT_EQ(SdkUtil::timeStamp2DateTime(INT64_MAX).year, 9999);
    EXPECT_EQ(SdkUtil::timeStamp2DateTime(INT64_MIN).year, 1);
}

TEST(SdkUtil, TheStoreForKeysOfOnesOwnKeepsWhatItIsGiven) {
    PlayerPrefsBase& prefs = PlayerPrefsBase::Instance();
    EXPECT_EQ(std::tuple(prefs.getInt("n", 3), prefs.getFloat("f", 0.5f), prefs.getString("t", "none")),
              std::tuple(3, 0.5f, "none"));
    // Reading with a default must not store that default.
    EXPECT_FALSE(prefs.HasKey("n"));
    prefs.setInt("n", 4);
    prefs.setFloat("f", 1.5f);
    prefs.setString(prefs.getKey("t"), "text");
    // Read through settings, which shows that both use the same store and the same key names.
    EXPECT_EQ(std::tuple(settings.GetInt("n"), settings.GetFloat("f"), settings.GetText("t")),
              std::tuple(4, 1.5f, "text"));
    settings.DeleteAll();
}

TEST(SdkUtil, CountsDays) {
    DateTime newYear{2025, 1, 1, 0, 30}, eve{2024, 12, 31, 23, 0}, earlier{2024, 12, 30, 23, 30};
    // The two forms count differently. With timestamps, 23:30 to 23:00 on the next date is one day
    // though just 23.5 hours pass, and the step from day 366 into the new year counts as none.
    // With dates, 25 hours across two midnights give 1, and 23.5 hours backwards give 0.
    EXPECT_EQ(SdkUtil::SubDay(SdkUtil::toTimestamp(newYear), SdkUtil::toTimestamp(eve)), 0) << "a leap year's last day";
    EXPECT_EQ(SdkUtil::SubDay(SdkUtil::toTimestamp(eve), SdkUtil::toTimestamp(earlier)), 1);
    EXPECT_EQ(SdkUtil::SubDay(newYear, earlier), 1);
    EXPECT_EQ(SdkUtil::SubDay(earlier, eve), 0);
}

TEST(SdkUtil, WritesNumbersShort) {
    // Short forms begin at 10000 and are cut, not rounded: 999999 gives 999K and 2999999 gives 2M.
    // A negative amount is written in full.
    for (auto [money, text] : {std::pair<int64_t, const char*>{-20000, "-20000"},
                               {9999, "9999"},
                               {10000, "10K"},
                               {999999, "999K"},
                               {2999999, "2M"},
                               {1000000000, "1B"}})
        EXPECT_EQ(SdkUtil::convertMoneyToString(money), text);
    EXPECT_EQ(SdkUtil::formatNumber(999), "999");
    EXPECT_EQ(SdkUtil::formatNumber(-999), "-999");
    EXPECT_EQ(SdkUtil::converMoney(1234567), "1.234.567");
    // Drops the last three digits from a large amount and groups the rest, so 1234567 becomes
    // 1.234, but 950 stays whole.
    EXPECT_EQ(SdkUtil::converMoneyK(1234567), "1.234");
    EXPECT_EQ(SdkUtil::converMoneyK(950), "950");
    // 3725 seconds are 1 hour, 2 minutes and 5 seconds. Minutes and seconds take two digits, the
    // hours as many as they need.
    EXPECT_EQ(SdkUtil::int2TimeString(3725), "1:02:05");
    EXPECT_EQ(SdkUtil::int2TimeString(36000), "10:00:00");
}

TEST(SdkUtil, KnowsTabletsByTheirShape) {
    // A copy of the global device, put back at the end because the cases overwrite its size and
    // density.
    Device before = device;
    auto shape = [](float width, float height) {
        device.screenSize = {width, height};
        return std::pair(SdkUtil::isiPad(), SdkUtil::isFold());
    };
    // Long side to short side is what matters, whichever way the screen is turned: 1.33 is both,
    // 1.6 a tablet only, 1.78 neither. A width of 0 must not count as either.
    EXPECT_EQ(shape(1536, 2048), std::pair(true, true));
    EXPECT_EQ(shape(1600, 1000), std::pair(true, false));
    EXPECT_EQ(shape(1080, 1920), std::pair(false, false));
    EXPECT_EQ(shape(0, 1920), std::pair(false, false));

    device.dotsPerInch = 320;
    device.screenSize = {1080, 1920};
    // Android's base density is 160 dots per inch, so at 320 a banner of 50 takes 50 * 320 / 160 =
    // 100 pixels.
    EXPECT_EQ(SdkUtil::GetSizeBanner(50), 100);
    EXPECT_EQ(SdkUtil::getHeightBanner(), 120);
    EXPECT_EQ(AdsHelper::getBannerSize(50), 100);
    const Vector2 origin = SdkUtil::ScreenOriginSize();
    // The argument is a percentage of the original size, rounded down. That original is remembered
    // from the first look, so changing the window doesn't shift the base for a later change.
    SdkUtil::setScreenResolution(50);
    EXPECT_EQ(display.WindowSize(), (Vector2{std::floor(origin.x / 2), std::floor(origin.y / 2)}));
    EXPECT_EQ(SdkUtil::ScreenOriginSize(), origin) << "as it was first seen";

    device.dotsPerInch = 0;
    // A density of 0 stands for an unknown one and gives 264, while a tiny one is raised to 0.75.
    EXPECT_EQ(SdkUtil::ScreenDpi(), 264);
    device.dotsPerInch = 0.5f;
    EXPECT_EQ(SdkUtil::ScreenDpi(), 0.75f);
    device = before;
}

TEST(CountryCodeUtil, GuessesTheLanguageOfACountry) {
    // Upper and lower case are treated alike; an unknown or empty country gives "default".
    for (auto [country, language] : {std::pair("VN", "vi"),
                                     {"vn", "vi"},
                                     {"IN", "hi"},
                                     {"ES", "es"},
                                     {"PH", "en"},
                                     {"BR", "pt"},
                                     {"XQ", "default"},
                                     {"", "default"}})
        EXPECT_EQ(CountryCodeUtil::getLanguageCodeFromCountryCode(country), language) << country;
    EXPECT_EQ(CountryCodeUtil::convertToCountryCode("ZH-HANS"), "cn");
    EXPECT_EQ(CountryCodeUtil::convertToCountryCode("EN"), "en");
}

TEST(SdkNames, AlsoStandInTheirNamespaces) {
    // Written under the qualified name and read under the plain one, so both must mean the same
    // object.
    voruri::sdk::PlayerPrefsBase::Instance().setInt("stars", 3);
    EXPECT_EQ(PlayerPrefsBase::Instance().getInt("stars", 0), 3);
    EXPECT_EQ(MyJson::JsonDecoder::DecodeText("[3]").Items().size(), 1u);
    Java::ForgetClasses();
    EXPECT_THROW(voruri::plugin::Android::GameHelperAndroid::isVn(), JavaError) << "there is no device";
}
