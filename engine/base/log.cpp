/*
 * Counts errors, passes each message to an optional listener and then prints it to stderr. The
 * debug switch affects printing only, so a listener hears debug messages even while they are
 * hidden.
 */
#include "engine/base/log.h"

#include <atomic>
#include <cstdio>
#include <exception>
#include <mutex>
#include <string>

namespace {
std::atomic<int> errors;
std::atomic<bool> debugShown;
// Recursive because a listener may itself log or call ListenToLog on the same thread. The lock
// also guards isInListener, which keeps such nested messages from calling the listener again; they
// are still printed.
std::recursive_mutex listenerLock;
std::function<void(LogLevel, std::string_view)> listener;
bool isInListener = false;

void CallListener(LogLevel level, std::string_view text) {
    std::lock_guard lock(listenerLock);
    if (!listener || isInListener) return;
    isInListener = true;
    CallLogged("log listener", [&, copy = listener] { copy(level, text); });  // it may replace itself
    isInListener = false;
}
}  // namespace

void Log(LogLevel level, std::string_view text) {
    if (level == LogLevel::Error) ++errors;
    CallListener(level, text);
    if (level == LogLevel::Debug && !debugShown) return;
    const char* word = level == LogLevel::Error ? "error: " : level == LogLevel::Warning ? "warning: " : "";
    std::fprintf(stderr, "%s%.*s\n", word, int(text.size()), text.data());
}

void LogException(std::string_view where) {
    try {
        // Rethrows the exception being handled to learn its type, so this must be called from
        // within a catch block; elsewhere the program would terminate.
        throw;
    } catch (const std::exception& exception) {
        LogError(std::string(where) + ": " + exception.what());
    } catch (...) {
        LogError(std::string(where) + ": an unknown exception");
    }
}

int LoggedErrors() { return errors; }
void ShowDebugLog(bool shown) { debugShown = shown; }
void ListenToLog(std::function<void(LogLevel, std::string_view)> heard) {
    std::lock_guard lock(listenerLock);
    listener = std::move(heard);
}
