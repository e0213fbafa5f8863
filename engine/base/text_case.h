// Capitals as each language writes them: a Turkish "i" becomes "İ", a German "ß" becomes "SS".
// A language is given by its code, such as "tr".
#pragma once

#include <string>
#include <string_view>

std::string UpperCase(std::string_view text, std::string_view language);
std::string LowerCase(std::string_view text, std::string_view language);
/// The first letter as a capital, even behind an opening "¿" or quote; the rest stays.
std::string CapitalizeFirst(std::string_view text, std::string_view language);
