// Stores larger texts in compressed files in the player's home folder.
#pragma once

#include <future>
#include <string>

namespace SaveSystem {

std::string GetSavePath(const std::string& fileName);

/// In the gzip format.
std::string Compress(std::string_view data);
/// Throws when the bytes are damaged.
std::string Decompress(std::string_view compressedData);

/// Throws when the file cannot be written.
void SaveFile(const std::string& fileName, const std::string& text);
/// Empty when it was never saved. Throws when the file is damaged.
std::string LoadGame(const std::string& fileName);

// In the background, in the order of the calls. The future's get() throws what went wrong.
[[nodiscard]] std::shared_future<void> SaveFileAsync(std::string fileName, std::string text);
[[nodiscard]] std::shared_future<std::string> LoadFileAsync(std::string fileName);

}  // namespace SaveSystem
