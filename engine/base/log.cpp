#include "engine/base/log.h"

#include <atomic>
#include <cstdio>
#include <mutex>

namespace {
std::atomic<int> errors;
std::atomic<bool> debugShown;
std::mutex listenerLock;
std::function<void(LogLevel, std::string_view)> listener;
}  // namespace

void Log(LogLevel level, std::string_view text) {
    if (level == LogLevel::Error) ++errors;
    {
        std::lock_guard lock(listenerLock);
        if (listener) listener(level, text);
    }
    if (level == LogLevel::Debug && !debugShown) return;
    const char* word = level == LogLevel::Error ? "error: " : level == LogLevel::Warning ? "warning: " : "";
    std::fprintf(stderr, "%s%.*s\n", word, int(text.size()), text.data());
}

int LoggedErrors() { return errors; }
void ShowDebugLog(bool shown) { debugShown = shown; }
void ListenToLog(std::function<void(LogLevel, std::string_view)> heard) {
    std::lock_guard lock(listenerLock);
    listener = std::move(heard);
}
