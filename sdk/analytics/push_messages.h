// Push messages: the device's token, the maker's topic, and the permission to notify.
#pragma once

#include <string>

#include "engine/base/ref.h"
#include "sdk/analytics/analytics_services.h"

class PushMessages : public Trackable {
  public:
    static inline Ref<PushMessages> Instance;

    PushMessages();
    /// The last push token.
    std::string gcm_id;

    /// The services are ready.
    void Begin();
    void SetActivePushNotificationsForUser(bool active);
    static void requestPermissionNoti();

    void OnTokenReceived(const std::string& token);
    void OnMessageReceived(const PushMessage& message);
};
