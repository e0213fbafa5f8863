#include "core/player/save_system.h"

#include <stdexcept>

#include "engine/base/files.h"
#include "engine/base/gzip.h"
#include "engine/base/log.h"

std::string SaveSystem::GetSavePath(const std::string& fileName) { return Files::Home() + "/" + fileName + ".gz"; }

void SaveSystem::SaveFile(const std::string& fileName, const std::string& text) {
    std::string path = GetSavePath(fileName);
    if (!Files::Write(path, Gzip(text))) throw std::runtime_error(path + " cannot be written");
    LogDebug("File Saved:" + path);
}

std::string SaveSystem::LoadGame(const std::string& fileName) {
    auto packed = Files::Read(GetSavePath(fileName));
    if (!packed) return {};
    auto text = Gunzip(*packed);
    if (!text) throw std::runtime_error(GetSavePath(fileName) + " is damaged");
    return *text;
}

std::future<void> SaveSystem::SaveFileAsync(std::string fileName, std::string text) {
    return std::async(std::launch::async, SaveFile, std::move(fileName), std::move(text));
}
std::future<std::string> SaveSystem::LoadFileAsync(std::string fileName) {
    return std::async(std::launch::async, LoadGame, std::move(fileName));
}
