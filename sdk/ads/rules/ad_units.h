// The service settings that hold the ad units of a fresh install, until remote configuration brings others.
#pragma once

#include "sdk/foundation/service_settings.h"

namespace Services {

// Declares the entries from which the ad rules take the unit ids for their default texts. They are
// inline variables, so the source files that include them share the same objects, and an address
// taken in one is good in the others. The rule table in object_ads_cf.cpp keeps such addresses and
// calls Get when a default text is needed, so an entry that has changed by then gives its new
// value.
inline Entry<std::string> admob_openad{"admob_openad", "ca-app-pub-0/openad"};
inline Entry<std::string> admob_banner{"admob_banner", "ca-app-pub-0/banner"};
inline Entry<std::string> admob_bnnt{"admob_bnnt", "ca-app-pub-0/bnnt"};
inline Entry<std::string> admob_ntcl{"admob_ntcl", "ca-app-pub-0/ntcl"};
// Second unit of the default cf_placement_ntcl text, where it belongs to cl_win_lose2 and
// admob_ntcl to cl_default.
inline Entry<std::string> admob_ntcl_win_lose{"admob_ntcl_win_lose", "ca-app-pub-0/ntcl-win-lose"};
inline Entry<std::string> admob_rect{"admob_rect", "ca-app-pub-0/rect"};
inline Entry<std::string> admob_rectnt{"admob_rectnt", "ca-app-pub-0/rectnt"};
inline Entry<std::string> admob_native{"admob_native", "ca-app-pub-0/native"};
inline Entry<std::string> admob_ntfull{"admob_ntfull", "ca-app-pub-0/ntfull"};
inline Entry<std::string> admob_nticfull{"admob_nticfull", "ca-app-pub-0/nticfull"};
inline Entry<std::string> admob_full{"admob_full", "ca-app-pub-0/full"};
inline Entry<std::string> admob_full_splash{"admob_full_splash", "ca-app-pub-0/full-splash"};
inline Entry<std::string> admob_gift{"admob_gift", "ca-app-pub-0/gift"};
inline Entry<std::string> admob_immersive{"admob_immersive", "ca-app-pub-0/immersive"};
// The mytarget and yandex entries each serve as a whole default floor list, which is then a list
// of one unit.
inline Entry<std::string> mytarget_banner{"mytarget_banner", "1000001"};
inline Entry<std::string> mytarget_full{"mytarget_full", "1000002"};
inline Entry<std::string> mytarget_gift{"mytarget_gift", "1000003"};
inline Entry<std::string> yandex_banner{"yandex_banner", "yandex-banner"};
inline Entry<std::string> yandex_full{"yandex_full", "yandex-full"};
inline Entry<std::string> yandex_gift{"yandex_gift", "yandex-gift"};
inline Entry<std::string> admob_low_full{"admob_low_full", "ca-app-pub-0/low-full"};
inline Entry<std::string> facebook_ntfull{"facebook_ntfull", "facebook-ntfull"};
inline Entry<std::string> max_banner{"max_banner", "max-banner"};
inline Entry<std::string> max_full{"max_full", "max-full"};
inline Entry<std::string> max_gift{"max_gift", "max-gift"};
inline Entry<std::string> max_low_banner{"max_low_banner", "max-low-banner"};
inline Entry<std::string> max_low_full{"max_low_full", "max-low-full"};
inline Entry<std::string> max_low_gift{"max_low_gift", "max-low-gift"};
inline Entry<std::string> max_openad{"max_openad", "max-openad"};
inline Entry<std::string> max_ntfull{"max_ntfull", "max-ntfull"};
// This entry and the next are given a key but no built-in value.
inline Entry<std::string> max_sdk_key{"max_sdk_key"};
inline Entry<std::string> max_test_device{"max_test_device"};

}  // namespace Services
