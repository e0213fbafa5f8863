/*
 * Packs texts with gzip and writes them to one file per name, or reads them back. The async calls
 * run the same SaveFile and LoadGame on another thread, so whatever these throw is kept in the
 * future. A file that Files::Read does not deliver gives an empty text, while bytes that cannot be
 * unpacked throw.
 */
#include "core/player/save_system.h"

#include <stdexcept>
#include <utility>

#include "engine/base/files.h"
#include "engine/base/gzip.h"
#include "engine/base/log.h"

std::string SaveSystem::GetSavePath(const std::string& fileName) { return Files::Home() + "/" + fileName + ".gz"; }

std::string SaveSystem::Compress(std::string_view data) { return Gzip(data); }
std::string SaveSystem::Decompress(std::string_view compressedData) {
    auto text = Gunzip(compressedData);
    if (!text) throw std::runtime_error("a saved text is damaged");
    return *text;
}

void SaveSystem::SaveFile(const std::string& fileName, const std::string& text) {
    std::string path = GetSavePath(fileName);
    if (!Files::Write(path, Compress(text))) throw std::runtime_error(path + " cannot be written");
    LogDebug("File Saved:" + path);
}

std::string SaveSystem::LoadGame(const std::string& fileName) {
    auto packed = Files::Read(GetSavePath(fileName));
    return packed ? Decompress(*packed) : "";
}

/// Runs the work on a thread of its own, once the work started before it has ended.
template <class Work>
static auto InTurn(Work work) {
    static std::shared_future<void> last;
    std::promise<void> done;
    auto previous = std::exchange(last, done.get_future().share());
    auto run = [work = std::move(work), previous, done = std::move(done)]() mutable {
        // This is wait() and not get(), because only the end of the earlier work matters here, and
        // get() would throw for a promise that was destroyed without a value.
        if (previous.valid()) previous.wait();
        const auto endsTurn =
            std::move(done);  // a promise that is destroyed wakes its waiter too, whatever work throws
        return work();
    };
    // The last copy of a future from std::async waits for its thread when it is destroyed, so a
    // caller that drops the result is held up until the work is done.
    return std::async(std::launch::async, std::move(run)).share();
}

std::shared_future<void> SaveSystem::SaveFileAsync(std::string fileName, std::string text) {
    return InTurn([fileName = std::move(fileName), text = std::move(text)] { SaveFile(fileName, text); });
}
std::shared_future<std::string> SaveSystem::LoadFileAsync(std::string fileName) {
    return InTurn([fileName = std::move(fileName)] { return LoadGame(fileName); });
}
