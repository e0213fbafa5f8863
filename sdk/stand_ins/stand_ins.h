// What answers in place of a phone's plugins and services. Only the application and tests include this folder.
#pragma once

#include <functional>

namespace StandIns {

/// Registers every stand-in under the name that a phone would have for it. Called before the SDK wakes, after the
/// service settings are loaded; calling it again starts them afresh and drops the answers that are still pending.
void Install(bool hasAdPlugin = true);

/// Runs an answer on the stand-ins' shared thread, never inside this call, after a delay on the device's clock. From
/// any thread. On the stepped clock the first frame at or past that time waits for it. The answer may only call a
/// proxy, send a message or enqueue: the scene, events and settings belong to the main thread.
void Later(double seconds, std::function<void()> answer);

}  // namespace StandIns
