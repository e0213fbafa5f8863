#include "sdk/stand_ins/stand_ins.h"

#include "engine/platform/worker.h"
#include "sdk/foundation/device/java_bridge.h"
#include "sdk/stand_ins/ad_plugin.h"
#include "sdk/stand_ins/analytics_stand_ins.h"
#include "sdk/stand_ins/device_stand_ins.h"
#include "sdk/stand_ins/storage_stand_in.h"

namespace StandIns {
namespace {
// Constructed after the queues that its answers go to, so that it stops before they are destroyed.
Worker& SharedWorker() {
    static Worker worker;
    return worker;
}
}  // namespace

void Install(bool hasAdPlugin) {
    SharedWorker().Clear();
    Java::ForgetClasses();
    InstallDevice();
    InstallAnalytics();
    InstallStorage();
    if (hasAdPlugin)
        InstallAds();
    else
        RemoveAds();
}

void Later(double seconds, std::function<void()> answer) { SharedWorker().Post(std::move(answer), seconds); }

}  // namespace StandIns
