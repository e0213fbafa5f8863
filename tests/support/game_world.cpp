// The game's share of ResetWorld.
#include "app/startup.h"
#include "core/player/user_data.h"
#include "tests/support/world.h"

static const bool isAdded = AddToWorldReset([] {
    Startup::Shutdown();
    UserData::Forget();
});
