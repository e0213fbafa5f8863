// Logging. An error fails a scripted play.
#pragma once

#include <functional>
#include <string_view>

enum class LogLevel { Debug, Warning, Error };

void Log(LogLevel level, std::string_view text);
inline void LogDebug(std::string_view text) { Log(LogLevel::Debug, text); }
inline void LogWarning(std::string_view text) { Log(LogLevel::Warning, text); }
inline void LogError(std::string_view text) { Log(LogLevel::Error, text); }

/// Inside a catch block: logs the current exception as an error, after "where: ".
void LogException(std::string_view where);
/// Calls the function, and logs what it throws.
template <class Function>
void CallLogged(std::string_view where, const Function& function) {
    try {
        function();
    } catch (...) {
        LogException(where);
    }
}

/// Errors logged since the start, on any thread.
int LoggedErrors();
/// Debug lines are shown only when asked for.
void ShowDebugLog(bool shown);
/// The listener gets every line before it is printed, on the thread that logs it; an empty function removes it. It may
/// log, and is not called for its own lines.
void ListenToLog(std::function<void(LogLevel, std::string_view)> listener);
