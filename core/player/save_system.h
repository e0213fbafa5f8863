// Larger texts in files of their own, packed, beside the player's settings.
#pragma once

#include <future>
#include <string>

namespace SaveSystem {

std::string GetSavePath(const std::string& fileName);

/// Throws when the file cannot be written.
void SaveFile(const std::string& fileName, const std::string& text);
/// Empty when it was never saved. Throws when the file is damaged.
std::string LoadGame(const std::string& fileName);

// On a thread of their own; what goes wrong is thrown by the future's get().
[[nodiscard]] std::future<void> SaveFileAsync(std::string fileName, std::string text);
[[nodiscard]] std::future<std::string> LoadFileAsync(std::string fileName);

}  // namespace SaveSystem
