// The service settings that hold the ad units of a fresh install, until remote configuration brings others.
#pragma once

#include "sdk/foundation/service_settings.h"

namespace Services {

// Each entry pairs a name, spelled like its variable, with a text value. `inline` gives the whole
// program one object per entry, however many sources include this header. AdsHelper::Awake copies
// admob_openad into OpenAdIdAndroid when that is empty, so a scene that fills the field keeps its
// own id.
inline Entry<std::string> admob_openad{"admob_openad", "admob-openad"};
inline Entry<std::string> admob_banner{"admob_banner", "admob-banner"};
inline Entry<std::string> admob_bnnt{"admob_bnnt", "admob-bnnt"};
inline Entry<std::string> admob_ntcl{"admob_ntcl", "admob-ntcl"};
inline Entry<std::string> admob_ntcl_win_lose{"admob_ntcl_win_lose", "admob-ntcl-win-lose"};
inline Entry<std::string> admob_rect{"admob_rect", "admob-rect"};
inline Entry<std::string> admob_rectnt{"admob_rectnt", "admob-rectnt"};
inline Entry<std::string> admob_native{"admob_native", "admob-native"};
inline Entry<std::string> admob_ntfull{"admob_ntfull", "admob-ntfull"};
inline Entry<std::string> admob_nticfull{"admob_nticfull", "admob-nticfull"};
inline Entry<std::string> admob_full{"admob_full", "admob-full"};
inline Entry<std::string> admob_full_splash{"admob_full_splash", "admob-full-splash"};
inline Entry<std::string> admob_gift{"admob_gift", "admob-gift"};
// Digits here are still text, as these entries hold std::string like the others.
inline Entry<std::string> mytarget_banner{"mytarget_banner", "1000001"};
inline Entry<std::string> mytarget_full{"mytarget_full", "1000002"};
inline Entry<std::string> mytarget_gift{"mytarget_gift", "1000003"};
inline Entry<std::string> yandex_banner{"yandex_banner", "yandex-banner"};
inline Entry<std::string> yandex_full{"yandex_full", "yandex-full"};
inline Entry<std::string> yandex_gift{"yandex_gift", "yandex-gift"};

}  // namespace Services
