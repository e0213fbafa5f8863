/*
 * Decides whether a stored update notice is due and raises OnDue or OnWithdrawn accordingly.
 * parserUpdateGame copies the remote notice into the settings and ends in checkUpdate, which works
 * from those settings, so a notice outlasts a restart. An optional notice is used up once it is
 * shown and waits for the next remote value; one with another status stays stored and comes up at
 * each check that it passes.
 */
#include "sdk/analytics/update_notice.h"

#include "engine/platform/settings_store.h"
#include "sdk/analytics/remote_config.h"
#include "sdk/analytics/remote_fetch.h"
#include "sdk/foundation/build_number.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/sdk_util.h"
#include "sdk/foundation/service_settings.h"

namespace UpdateNotice {

void checkUpdate() {
    constexpr int optionalUpdate = 1, minutesBetweenNotices = 1800;
    const int version = settings.GetInt("update_ver", buildNumber), status = settings.GetInt("update_status");
    const std::string gameId = settings.GetText("update_gameid", Services::package_id.Get());
    const std::string link = settings.GetText("update_link");

    const DateTime date = device.LocalTime();
    const int today = SdkUtil::SubDay(date, DateTime{.year = date.year}) + 1 + date.year * 365;
    const int firstDay = settings.GetInt("update_day_install", -1);
    // A first run, or a clock set back behind the stored day, starts the count at today, so days
    // is never below 0.
    if (firstDay < 0 || firstDay > today) settings.SetInt("update_day_install", today);
    const int days = today - settings.GetInt("update_day_install");
    // It may have been taken back, and nobody can update without a connection.
    const bool isUnconfirmed = status != optionalUpdate && RemoteFetch::isFetchConfig != 1;
    if (status == 0 || isUnconfirmed || version <= buildNumber || days < settings.GetInt("update_day_cf"))
        return OnWithdrawn();

    const int64_t minute = GameHelper::CurrentTimeMilisReal() / 60000;
    const int64_t minutesSince =
        minute - settings.GetInt("update_memtime_show");  // below 0 after a clock was set right
    // The wait is 30 hours and holds only if the last notice was shown by this build or a higher
    // one: after an update from 4 to 5, the stored 4 no longer keeps a notice back.
    const bool wasShownLately =
        settings.GetInt("update_ver_show") >= buildNumber && minutesSince >= 0 && minutesSince <= minutesBetweenNotices;
    if (status == optionalUpdate && wasShownLately) return;
    // Nothing is recorded on this way out, so a notice that finds no listener stays due.
    if ((gameId.size() <= 3 && link.size() < 11) || OnDue.IsEmpty()) return;

    OnDue(version, status, gameId, link, settings.GetText("update_title"), settings.GetText("update_des"));
    if (status != optionalUpdate) return;
    settings.SetInt("update_status", 0);
    settings.SetInt("update_ver_show", buildNumber);
    settings.SetInt("update_memtime_show", minute);
}

void parserUpdateGame() {
    const JsonValue notice = RemoteConfig::Object("cf_game_update_android");
    if (notice.IsNull()) {
        settings.SetInt("update_status", 0);
        return OnWithdrawn();
    }
    const int status = RemoteConfig::IntegerIn(notice, "status");
    const int version = RemoteConfig::IntegerIn(notice, "version");
    const int day = notice["day"].IsNull() ? 0 : RemoteConfig::IntegerIn(notice, "day");

    // The integers are all read before this first write, since a malformed one throws and must
    // leave the stored notice whole.
    settings.SetInt("update_ver", version);
    settings.SetInt("update_status", status);
    settings.SetInt("update_day_cf", day);
    settings.SetText("update_gameid", notice["gameid"].Text(Services::package_id.Get()));
    // Without a link that opens, the player is sent to the store: a notice may have no other way out.
    const std::string link = notice["link"].Text();
    settings.SetText("update_link", GameHelper::CanOpen(link) ? link : "");
    settings.SetText("update_title", notice["title"].Text());
    settings.SetText("update_des", notice["des"].Text());
    checkUpdate();
}

}  // namespace UpdateNotice
