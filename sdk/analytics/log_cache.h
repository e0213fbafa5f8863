// The outbox of the game's own event log. Its lines live in the settings store, a key for each, so that a line is
// stored together with what it tells of, and adding one costs the same however many wait.
#pragma once

#include "sdk/analytics/outbox.h"

namespace LogInGame {

class LogCache : public Myapi::Outbox {
  public:
    static inline Setting<bool> isLogOn{"cf_enable_log_data_bucket", true};
    /// Some 500 levels of play, and under 2 MB.
    static constexpr int capacity = 2000;

    /// Takes up the stored lines.
    LogCache();
    void Append(std::string line) { saveLog("", std::move(line)); }
    /// Removes the line with this sequence id.
    void Remove(int sequenceId);

  private:
    void CarryOver();
    void Store(const Myapi::ObjectLog& newest) override;
    void StoreChanges(const Records& gone, const Records& refused) override;
    void StoreRange();
    const Trackable* Post(const Records& records) override;
    Task Send(std::string address, std::string body);
};

}  // namespace LogInGame
