// The SDK's share of ResetWorld.
#include "sdk/foundation/mutil_language.h"
#include "sdk/foundation/service_settings.h"
#include "tests/support/world.h"

// Static initialization registers this, so no test has to call it by name.
static const bool isAdded = AddToWorldReset([] {
    Services::Reset();
    MutilLanguage::Instance().initRes();
    MutilLanguage::Instance().UseTextsOf("");
});
