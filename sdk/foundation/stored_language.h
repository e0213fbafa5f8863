#pragma once

#include "engine/platform/settings_store.h"

/// The code that MutilLanguage::setLang was last given; empty before any language was chosen.
inline Setting<std::string> storedLanguage{"mem_set_lang", ""};
