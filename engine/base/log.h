// What the game says about itself. Errors fail a scripted play.
#pragma once

#include <functional>
#include <string_view>

enum class LogLevel { Debug, Warning, Error };

void Log(LogLevel level, std::string_view text);
inline void LogDebug(std::string_view text) { Log(LogLevel::Debug, text); }
inline void LogWarning(std::string_view text) { Log(LogLevel::Warning, text); }
inline void LogError(std::string_view text) { Log(LogLevel::Error, text); }

/// Errors logged since the start, on any thread.
int LoggedErrors();
/// Debug lines are shown only when asked for.
void ShowDebugLog(bool shown);
/// Hears every line before it is printed, on the thread that logs it; an empty function removes it.
void ListenToLog(std::function<void(LogLevel, std::string_view)> listener);
