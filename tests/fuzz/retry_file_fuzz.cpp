// Whatever the retry file and an event's body hold, a restart finds the same records again, and the new one too.
#include "engine/platform/device.h"
#include "sdk/analytics/log_event_api.h"
#include "sdk/foundation/service_settings.h"
#include "tests/support/fuzz_home.h"

using namespace Myapi;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const FuzzHome home;
    const std::string text(reinterpret_cast<const char*>(data), size);
    device.UseSteppedClock(1798286400000);
    Services::event_log_address = "x" + text.substr(size / 2);
    Files::Write(home.path + "/log.dat", text + "\n1;s;" + text);

    LogEventApi::Forget();
    const size_t before = LogEventApi::Instance().WaitingCount();
    LogEventApi::Instance().LogEvent(MyEventLog::login, text);
    LogEventApi::Forget();
    if (LogEventApi::Instance().WaitingCount() != before + 1) __builtin_trap();
    LogEventApi::Instance().pushMemLog();
    return 0;
}
