/*
 * Keeps events in a stored queue and posts them to a server, one request at a time. saveLog adds
 * and stores a record, SendWaiting starts the posting, and each answer leads through Answered to
 * the next request, until nothing is due or too many failures came in a row. Success lets requests
 * grow and a failure cuts them down to one record, so that a record the server refuses can be told
 * from a server in trouble. Refused records wait before they are tried again, and are given up
 * once they are old.
 */
#include "sdk/analytics/outbox.h"

#include <algorithm>
#include <cmath>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/platform/device.h"
#include "sdk/foundation/device/game_helper.h"

namespace Myapi {
namespace {
constexpr std::string_view separator = ";s;";
// So many failures in a row end the posting until the next event: more where the server has just accepted something.
constexpr int fewFailures = 3, manyFailures = 10;
constexpr int64_t oldAgeMilliseconds = 3 * 24 * 3600 * 1000;

/// A server may mend what it refuses, but not after days.
bool IsHopeless(const ObjectLog& record) {
    // logId is the time of creation in milliseconds, so it also gives the record's age. Both
    // conditions must hold: a recent record is not hopeless however often it was refused.
    return record.tryCount >= Outbox::enoughRefusals &&
           record.logId < GameHelper::CurrentTimeMilisReal() - oldAgeMilliseconds;
}

bool Contains(const std::vector<std::shared_ptr<ObjectLog>>& records, const std::shared_ptr<ObjectLog>& record) {
    return std::ranges::find(records, record) != records.end();
}

/// Rewrites what would break a stored line.
std::string FitForLine(std::string text, std::string_view semicolon) {
    std::ranges::replace_if(text, [](char c) { return c == '\n' || c == '\r'; }, ' ');
    // Replacing the first semicolon of a separator is enough to break it. In a url, "a;s;s;b"
    // becomes "a%3Bs%3Bs;b": the search goes on from the same place, so it also finds a separator
    // that overlapped the first. In a JSON string the escape is read back as a semicolon.
    for (size_t at = text.find(separator); at != text.npos; at = text.find(separator, at))
        text.replace(at, 1, semicolon);
    return text;
}
}  // namespace

// Delays, doubts and waiting times are not stored, so they start anew after a restart.
std::string ObjectLog::toString() const { return Format("{0};s;{1};s;{2};s;{3}", logId, tryCount, url, jsonData); }

std::optional<ObjectLog> ObjectLog::fromData(std::string_view line) {
    std::vector<std::string_view> parts;
    for (size_t end; (end = line.find(separator)) != line.npos; line.remove_prefix(end + separator.size()))
        parts.push_back(line.substr(0, end));
    if (parts.size() != 3) return {};
    const auto logId = ParseNumber<int64_t>(parts[0]);
    const auto tryCount = ParseNumber<int>(parts[1]);
    if (!logId || !tryCount) return {};
    return ObjectLog{*logId, std::string(parts[2]), std::string(line), *tryCount};
}

// The queue

void Outbox::Restore(std::string_view line, int position) {
    auto record = ObjectLog::fromData(line);
    if (!record) {
        if (!line.empty()) LogWarning("mysdk: ex=An event that was stored cannot be read");
        return;
    }
    if (IsHopeless(*record)) {
        givenUp += 1;
        return;
    }
    // A stored count may be out of range, and NextRecords takes 0 to mean that the record was not
    // refused.
    record->tryCount = std::clamp(record->tryCount, 0, enoughRefusals);
    record->position = position;
    record->wasPosted = true;
    listQueueLog.push_back(std::make_shared<ObjectLog>(std::move(*record)));
}

void Outbox::saveLog(std::string url, std::string jsonData) {
    const int position = listQueueLog.empty() ? 0 : listQueueLog.back()->position + 1;
    // Measures the span of positions, not the number of records, as removed records leave gaps.
    // Were capacity 1000, a new record at 1000 with the oldest at 0 would push out up to 100 of
    // the oldest. The first test keeps front() from being called on an empty queue.
    if (position > 0 && position - listQueueLog.front()->position >= capacity) {
        const size_t count = std::min(listQueueLog.size(), size_t(capacity / 10));
        removeLogwhenLogOkOrOvertime({listQueueLog.begin(), listQueueLog.begin() + count});
        GiveUp(count);
    }
    listQueueLog.push_back(std::make_shared<ObjectLog>(ObjectLog{.logId = GameHelper::CurrentTimeMilisReal(),
                                                                 .url = FitForLine(std::move(url), "%3B"),
                                                                 .jsonData = FitForLine(std::move(jsonData), "\\u003b"),
                                                                 .position = position}));
    Store(*listQueueLog.back());
}

// Any of them may have been dropped while it was being posted.
void Outbox::Change(const Records& gone, const Records& refused) {
    Records removed, changed;
    std::erase_if(listQueueLog, [&](const Record& record) {
        if (Contains(refused, record)) changed.push_back(record);
        if (!Contains(gone, record)) return false;
        removed.push_back(record);
        return true;
    });
    if (!removed.empty() || !changed.empty()) StoreChanges(removed, changed);
}

void Outbox::GiveUp(size_t count) {
    if (count == 0) return;
    givenUp += int(count);
    LogWarning(Format("mysdk: LogEvent {0} given up, {1} since the install", count, givenUp.Get()));
}

// Posting

void Outbox::SendWaiting() {
    if (underWay) return;
    failures = 0;
    enoughFailures = fewFailures;
    PostNext();
}

void Outbox::PostNext() {
    posted = NextRecords();
    if (!posted.empty()) underWay = Post(posted);
}

// What was refused comes last, and alone. After a failure, what is in doubt stays out of the way, and the last try is
// the newest's.
Outbox::Records Outbox::NextRecords() const {
    const double now = device.Now();
    const bool isLastTry = failures + 1 == enoughFailures;
    Records next;
    Record refused;
    for (const Record& record : listQueueLog) {
        if ((record->isInDoubt && failures > 0) || record->waitsUntil > now) continue;
        if (record->tryCount == 0 && isLastTry)
            next = {record};
        else if (record->tryCount == 0)
            next.push_back(record);
        else if (!refused)
            refused = record;
        // On the last try each later record replaces the one before, so the loop has to run to the
        // end of the queue.
        if (next.size() == perPost && !isLastTry) break;
    }
    if (next.empty() && refused) next.push_back(refused);
    return next;
}

Outbox::Answer Outbox::AnswerOfFailure(int status) {
    constexpr int firstOther = 300, busy[] = {408, 425, 429, 502, 503, 504};
    // 503 asks for another try later, while 400 and 500 count as a refusal. A failure with a
    // status below 300 is no refusal either.
    return status < firstOther || std::ranges::count(busy, status) ? Answer::Later : Answer::No;
}

void Outbox::Answered(Answer answer, const std::string& error) {
    const bool isAccepted = answer == Answer::Yes;
    // The request and its records are cleared first, because the handlers below may post again and
    // set both anew.
    underWay = nullptr;
    const Records records = std::exchange(posted, {});
    const bool isRetry = std::exchange(records.front()->wasPosted, true);
    LogDebug(Format("LogEvent {0} {1}", isRetry ? "try" : "new", isAccepted ? "ok" : "err"));
    if (isAccepted) return OnAccepted(records);
    LogWarning("mysdk: events wait for another try: " + error);
    for (const Record& record : records) record->wasPutOff = answer == Answer::Later;
    OnFailure(records);
}

void Outbox::OnAccepted(const Records& accepted) {
    failures = 0;
    enoughFailures = manyFailures;
    perPost = std::min(perPost * 10, mostPerPost);
    // Read before the doubts are cleared. If a doubted record is now accepted, its failure was not
    // its own fault, so the other doubted ones are not blamed either. If none was in doubt, the
    // server takes other records, and the doubted ones count as refused.
    const bool wasInTrouble = std::ranges::any_of(accepted, &ObjectLog::isInDoubt, &Record::operator*);
    removeLogwhenLogOkOrOvertime(accepted);
    Records doubted;
    for (const Record& record : listQueueLog)
        if (std::exchange(record->isInDoubt, false)) doubted.push_back(record);
    if (!wasInTrouble) Refuse(doubted);
    PostNext();
}

// The first failure may be a hiccup, or the fault of any record in the request: the oldest is tried again, alone.
void Outbox::OnFailure(const Records& failed) {
    const Record& oldest = failed.front();
    // When ten records fail together, none is in doubt yet. The oldest then fails alone and is
    // doubted, and the newest gets the third and last try of fewFailures.
    if (failed.size() == 1 && failures > 0) {
        // What was refused before comes last: nothing may follow it that the server could accept.
        const bool isRefusedAgain = oldest->tryCount > 0 && enoughFailures == manyFailures;
        oldest->isInDoubt = !isRefusedAgain;
        if (isRefusedAgain) Refuse(failed);
    }
    perPost = 1;
    if (++failures < enoughFailures) PostNext();
}

void Outbox::Refuse(const Records& records) {
    Records waiting, hopeless;
    for (const Record& record : records) {
        // Delays and refusals are counted apart, so a busy server does not bring a record closer
        // to being given up. The wait is 10, then 100 and so on, with enoughRefusals as the
        // highest power.
        const int times = record->wasPutOff ? ++record->delays : ++record->tryCount;
        record->waitsUntil = device.Now() + std::pow(10, std::min(times, enoughRefusals));
        (record->wasPutOff || !IsHopeless(*record) ? waiting : hopeless).push_back(record);
    }
    Change(hopeless, waiting);
    GiveUp(hopeless.size());
}

}  // namespace Myapi
