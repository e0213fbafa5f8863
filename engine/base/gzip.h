// Compression in the gzip format.
#pragma once

#include <optional>
#include <string>
#include <string_view>

std::string Gzip(std::string_view text);
/// nullopt when the bytes are damaged.
std::optional<std::string> Gunzip(std::string_view packed);
