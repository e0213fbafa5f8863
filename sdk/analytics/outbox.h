// What a server has not accepted yet: kept until it has, and posted oldest first, one request at a time. Both event
// logs are outboxes; they differ in where they store what waits, in how they post it, and in what their server answers
// to what it accepts.
//
// Whose failure a failure was shows in what the server accepts next. If that has failed before, the server was in
// trouble, and nothing changes. If it is something else, then what has failed meanwhile was refused: it waits behind
// all others, longer each time, and is given up once it is days old. After some failures the newest is tried too,
// which may have many that the server refuses before it. What failed because the server was busy, or gave no answer,
// was never refused: it only waits.
#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/platform/settings_store.h"
#include "engine/scene/waiting.h"

namespace Myapi {

/// An event that the server has not accepted yet.
struct ObjectLog {
    int64_t logId = 0;  // when it was recorded, in ms
    std::string url, jsonData;
    int tryCount = 0;  // refusals

    // Not stored
    int position = 0;        // in the order of recording; gaps are allowed
    bool wasPosted = false;  // in this run
    bool isInDoubt = false;  // has failed since the server last accepted anything
    bool wasPutOff = false;  // its last failure was no refusal
    int delays = 0;          // for that reason
    double waitsUntil = 0;   // after a refusal or delay, on the device's clock: the date may jump

    /// The line that it is stored as.
    std::string toString() const;
    static std::optional<ObjectLog> fromData(std::string_view line);
};

class Outbox : public Waiter {
  public:
    /// Events that were given up, or dropped because too many waited; of both logs, since the install.
    static inline Setting<int> givenUp{"log_events_given_up", 0};
    static constexpr int enoughRefusals = 4;

    /// Posts what waits, until all is accepted or the server seems to be in trouble.
    void SendWaiting();
    size_t WaitingCount() const { return listQueueLog.size(); }

  protected:
    using Record = std::shared_ptr<ObjectLog>;
    using Records = std::vector<Record>;

    /// Beyond the capacity, the oldest tenth is dropped.
    Outbox(int capacity, size_t mostPerPost) : capacity(capacity), mostPerPost(mostPerPost), perPost(mostPerPost) {}

    /// Puts a stored line back into the queue, unless it is damaged or hopeless.
    void Restore(std::string_view line, int position);
    /// Records an event.
    void saveLog(std::string url, std::string jsonData);
    /// Only those that still wait.
    void removeLogwhenLogOkOrOvertime(const Records& gone) { Change(gone, {}); }

    virtual void Store(const ObjectLog& newest) = 0;
    /// Some records have left the queue, and others were refused.
    virtual void StoreChanges(const Records& gone, const Records& refused) = 0;
    /// Begins one request, which calls Answered in a later frame unless the returned object is destroyed before.
    /// Returns nullptr when nothing can be posted now.
    virtual const Trackable* Post(const Records& records) = 0;
    enum class Answer { Yes, No, Later };
    /// What a request says that has failed with this status, or with 0 and no answer at all.
    static Answer AnswerOfFailure(int status);
    /// The error tells why it was not accepted.
    void Answered(Answer answer, const std::string& error);

    std::deque<Record> listQueueLog;

  private:
    void PostNext();
    Records NextRecords() const;
    void OnAccepted(const Records& accepted);
    void OnFailure(const Records& failed);
    void Refuse(const Records& records);
    void Change(const Records& gone, const Records& refused);
    static void GiveUp(size_t count);

    const int capacity;
    const size_t mostPerPost;
    size_t perPost;                        // fewer after a failure
    int failures = 0, enoughFailures = 0;  // in a row
    Records posted;                        // in the request that is under way
    Ref<Trackable> underWay;               // who will answer it
};

}  // namespace Myapi
