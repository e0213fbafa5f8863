// What only the device knows.
#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/component.h"

class GameHelper : public Component {
  public:
    inline static Ref<GameHelper> Instance;

    std::string countryCode;  // lower case; "default" when it is not known
    std::string deviceid, AdsIdentify;

    /// Milliseconds since 1970.
    static int64_t CurrentTimeMilisReal();
    /// This device has no tracking permission to ask for; only that it was asked is remembered.
    static void requestIDFA();

    void Awake() override;
};
