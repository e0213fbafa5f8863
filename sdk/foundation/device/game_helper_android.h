// The calls of the maker's device plugin, one function each. All throw JavaError when the plugin fails.
#pragma once

#include <cstdint>
#include <string>

namespace GameHelperAndroid {

inline constexpr const char* gameUtil = "voruri.plugin.util.GameUtil";
inline constexpr const char* timeUtil = "voruri.plugin.util.TimeUtil";
/// The scene object that the plugin sends the country and the advertising id to: the one that holds GameHelper.
inline constexpr const char* receiver = "Sdk";

// Facts. A missing answer is an empty text.

int isVn();
std::string getCountryCode(bool isRequestPermission);
std::string getDetectedCountryCode();
std::string getLanguageCode();
/// Answered by the message "HandleGetAdsIdentify".
void getAdsIdentify();
int getFreeMem();
int64_t CurrentTimeMilisReal();
void ScreenInfo();

// Ads and consent

/// `adSkipCode` is a character code.
void configAppOpenAd(int timeBg, int adSkipCode);
void loadAppOpenAd(const std::string& adUnitId);
bool isAppOpenAdLoaded();
bool showAppOpenAd();
void showCMP(bool istest);
void fixbugBanner();
void sendFlagCheckMaxAdsErr();
void cfCheckAdErr(bool isCheck);

// Local notifications

void setupEnviromentNotify(const std::string& nameAc, const std::string& nameIcon);
void setupLocalNotifyNotify(const std::string& dataNoti);
/// Returns the notification's id.
int pushNotify(int timeFireInseconds, const std::string& title, const std::string& msg);
void cancelNoti(const std::string& ids);

// Actions

void Vibrate(int amplitude, int milliseconds);
void appReview();
void switchFlash(bool isOn);
/// The system's view intent. Use GameHelper::gotoLink, which checks the address.
void OpenUrl(const std::string& url);
/// The system's send intent; `url` may be empty.
void Share(const std::string& body, const std::string& subject, const std::string& url, const std::string& mimeType,
           bool chooser, const std::string& chooserText);

}  // namespace GameHelperAndroid
