// The SDK's helpers that ask the device's plugin; the others are in sdk/foundation/sdk_util.h.
#pragma once

#include <string>

namespace SdkUtil {

/// The API level; 0 where it cannot be read.
int getAndroidBuildVersion();

/// The stored name, or a new one such as "Player_qx4711", which is not stored.
std::string genPlayerName();

}  // namespace SdkUtil
