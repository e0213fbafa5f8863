// Decoding of pictures that a server sent. Defined in bitmap.cpp.
#pragma once

#include "engine/graphics/bitmap.h"

/// PNG and JPEG only, refused before decoding when a side is above 4096. From any thread.
std::optional<Bitmap> DecodeUntrustedPicture(std::string_view fileContent);
