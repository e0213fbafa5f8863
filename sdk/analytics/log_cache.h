// The event log's queue of lines that the server has not confirmed yet. It lives in the settings store, a key for each
// line, so that adding one costs the same however many wait.
#pragma once

#include <string>

namespace LogInGame::LogCache {

/// Beyond this many the oldest line is dropped: some 500 levels of play, and under 2 MB.
constexpr int capacity = 2000;
/// Lines in one request.
constexpr int batchSize = 100;

/// Takes over the records of "logs_cache", where a whole queue may be stored as one JSON array. A text that does not
/// parse counts as empty.
void CarryOver();

void Append(const std::string& line);
/// Lines that wait.
int Size();

struct Batch {
    std::string body;  // the oldest lines, joined by "\n"; empty when none waits
    int end = 0;       // the queue's position behind them
};
/// The lines stay in the queue until Confirm.
Batch Oldest();
void Confirm(int end);

/// Removes the first line with this sequence id.
void Remove(int sequenceId);

}  // namespace LogInGame::LogCache
