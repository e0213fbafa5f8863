// Web requests. They run on a worker thread; everything here is called, and calls back, on the main thread.
//
//     Http::Send({.url = address + "/push", .body = lines, .secretHeaders = {{"X-API-KEY", key}}}, this,
//                [this](const HttpResponse& response) { if (response.ok) ... });
//
// Only http and https are spoken, redirects included; certificates are checked, and https never redirects to http.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

class Trackable;

using HttpFields = std::vector<std::pair<std::string, std::string>>;

struct HttpRequest {
    std::string url;
    /// With a body, even an empty one, it is a POST; a form unless a Content-Type header says otherwise.
    std::optional<std::string> body = {};
    HttpFields headers = {};
    /// Keys and tokens. Such a request is refused unless it is https or loopback, and follows no redirect.
    HttpFields secretHeaders = {};
    /// For what others must neither read nor change on the way: refused too unless it is https or loopback.
    bool isPrivate = false;
    /// POST of a multipart form in place of `body`: texts by field name, then file paths by field name.
    HttpFields formTexts = {}, formFiles = {};
    /// For the whole exchange; at 0 only connecting and standing still are limited.
    double timeoutSeconds = 30;
    size_t maxResponseBytes = 8 << 20;
    /// Streams the body into this file instead of memory. The folder must exist; a failed request leaves no file.
    std::string saveTo = {};
};

struct HttpResponse {
    bool ok = false;  // arrived whole, with a status of 200 to 299
    int status = 0;   // 0 when no server answered
    std::string body;
    std::map<std::string, std::string> headers;  // names in lower case
    std::string sha256;                          // of a body that was saved to a file
    std::string error;                           // holds neither address nor headers, so it may be logged
};

/// A request under way. Dropping the handle does not cancel it.
class HttpTransfer {
  public:
    struct State;
    HttpTransfer() = default;
    explicit HttpTransfer(std::shared_ptr<State> state) : state(std::move(state)) {}

    /// From Send until the frame that delivers the response.
    bool IsRunning() const;
    /// Valid once it has stopped running.
    const HttpResponse& Response() const;
    uint64_t ReceivedBytes() const;
    /// The callback is not called.
    void Cancel() const;

  private:
    std::shared_ptr<State> state;
};

enum class Reachability { None, Carrier, LocalNetwork };

namespace Http {

/// Calls back once, in a later frame, also when the request is refused or its address is empty.
/// The request is cancelled when `owner` is destroyed; nullptr is for callers that live as long as the process.
HttpTransfer Send(HttpRequest request, const Trackable* owner, std::function<void(const HttpResponse&)> done = {});

/// Called by the scene in every frame. On the real clock it never waits. On the stepped clock a response is due in
/// the next frame, which waits for it, so that plays stay exact; once a server has taken longer than the patience,
/// frames go on without it, at the pace of real time.
void Deliver(double frameSeconds);
/// 2 s at first. At 0 no frame waits at all, for tests of servers that do not answer.
void SetPatience(double seconds);
void CancelAll();

/// From the machine's network interfaces. Given an address on loopback, that is always reachable.
Reachability NetworkReachability(std::string_view url = {});
/// Overrides the machine's state, for tests and plays; while it is None every request fails. nullopt ends it.
void SimulateReachability(std::optional<Reachability> reachability);

/// Whether a private request may go to this address.
bool IsPrivate(std::string_view url);

/// "a=1&b=2", escaped: a query or a form body.
std::string FormEncoded(const HttpFields& fields);
/// Seconds since 1970 of a date header.
std::optional<int64_t> ParseDate(const std::string& text);

}  // namespace Http
