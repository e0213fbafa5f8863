// The maker's device plugin and the few classes of the phone's own system that the SDK calls.
#pragma once

namespace StandIns {

/// Country and language come from the service settings or the locale, the ids are random and stored, and what a
/// phone would do (vibrate, notify, review, share) is logged. Country, advertising id and consent arrive by message.
/// Its app-open ad is in app_open_stand_in.h.
void InstallDevice();

}  // namespace StandIns
