// Starts the SDK, and then the game.
#pragma once

#include <string>

#include "engine/base/event.h"
#include "engine/scene/component.h"

class SDKManager : public Component {
  public:
    inline static Ref<SDKManager> Instance;
    /// The start signal, raised once with 0, when all that was loaded with the SDK has started.
    inline static Event<int> CBFinishShowLanAge;
    /// Set by start-up. When false, the start signal waits for neither the splash nor the popups of a first open.
    inline static bool showsSplash = false;

    std::string currPlacement;  // the screen or popup on top, as ads know it

    /// Asks the player for a rating; false when there is nothing to ask with.
    bool showRate();

    void Awake() override;
    void Start() override;
};
