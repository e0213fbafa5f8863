/*
 * Connects the app to the messaging service, keeps the last token and the user's wish in the
 * settings store, and spaces out the requests for Android's notification permission. The
 * constructor restores the token of an earlier run; Begin then registers both callbacks, wrapped
 * in OnMainThread, and applies the stored wish again, so analyticsServices.messaging must be set
 * by then. The permission request is static and depends on none of this.
 */
#include "sdk/analytics/push_messages.h"

#include "engine/base/format.h"
#include "engine/platform/settings_store.h"
#include "sdk/analytics/on_main_thread.h"
#include "sdk/foundation/device/java_bridge.h"
#include "sdk/foundation/device/plugin_util.h"
#include "sdk/foundation/sdk_util.h"

namespace {
Setting<std::string> pushToken{"get_gcm_id", ""};
Setting<bool> wantsPush{"is_enable_push_notification", true};
}  // namespace

PushMessages::PushMessages() : gcm_id(pushToken) {}

void PushMessages::Begin() {
    Instance = this;
    analyticsServices.messaging->Listen(
        {OnMainThread(&PushMessages::OnTokenReceived), OnMainThread(&PushMessages::OnMessageReceived)});
    // Subscribes or unsubscribes anew at each start, from the wish as it was last stored.
    SetActivePushNotificationsForUser(wantsPush);
}

void PushMessages::SetActivePushNotificationsForUser(bool active) {
    wantsPush = active;
    analyticsServices.messaging->SetSubscribed("/topics/all", active, [active] {
        LogDebug(active ? "Subscribed to notifications" : "Unsubscribed from notifications");
    });
}

void PushMessages::OnTokenReceived(const std::string& token) {
    // An empty token must not wipe the one that an earlier run stored.
    if (token.empty()) return;
    gcm_id = token;
    pushToken = token;
    LogDebug("mysdk: fir Token: (not shown)");
}

void PushMessages::OnMessageReceived(const PushMessage& message) {
    LogDebug("fir OnMessageReceived a new message");
    if (!message.from.empty()) LogDebug("fir OnMessageReceived from: " + message.rawData);
    if (!message.data.empty()) LogDebug("fir OnMessageReceived data:");
    for (auto& [key, value] : message.data) LogDebug(Format("fir OnMessageReceived {0}: {1}", key, value));
}

// Asked at the first start, then after one day, twice after two days, and from then on after five.
void PushMessages::requestPermissionNoti() {
    constexpr const char* permission = "android.permission.POST_NOTIFICATIONS";
    constexpr int firstLevelThatAsks = 33, granted = 0, secondsPerDay = 86400;
    if (SdkUtil::getAndroidBuildVersion() < firstLevelThatAsks) return;
    if (Java::Activity().Call<int>("checkSelfPermission", permission) == granted) return;

    const int count = settings.GetInt("mem_count_req_noti");
    // A count of 0 or 1 waits one day, 2 or 3 two days, and 4 or more five.
    const int days = count < 2 ? 1 : (count < 4 ? 2 : 5);
    const int64_t now = SdkUtil::CurrentTimeMilis() / 1000;
    if (now - settings.GetInt64("mem_t_req_noti") < days * secondsPerDay) return;
    // Written before the dialog is opened, so a refused or ignored request counts like an answered
    // one.
    settings.SetInt("mem_t_req_noti", now);
    settings.SetInt("mem_count_req_noti", int64_t(count) + 1);
    Java::Activity().Call("requestPermissions", permission);
}
