/*
 * Carries web requests from the main thread to a libcurl worker and their responses back. Send
 * checks a request, lists it as pending and hands its shared State to Exchanges, whose thread
 * drives the running transfers in one loop. When a transfer ends, the worker fills in the response
 * and only then sets `isFinished`. Deliver, called once a frame, takes finished and abandoned
 * requests off the pending list and calls back on the main thread. Cancelling only sets a flag and
 * wakes the worker, which ends the transfer itself.
 */
#include "engine/platform/http.h"

#include <arpa/inet.h>
#include <curl/curl.h>
#include <ifaddrs.h>
#include <net/if.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <fstream>
#include <mutex>
#include <thread>

#include "engine/base/encoding.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/ref.h"
#include "engine/platform/device.h"

/// Shared by both threads. The worker owns `response` until it sets `isFinished`.
struct HttpTransfer::State {
    HttpRequest request;
    HttpResponse response;
    // Atomic because the main thread may read the progress while the worker is still adding to it.
    std::atomic<uint64_t> receivedBytes = 0;
    std::atomic<bool> isFinished = false, isCancelled = false;
    bool isDelivered = false;  // main thread only
};

namespace {
using State = HttpTransfer::State;
using RealClock = std::chrono::steady_clock;

constexpr long connectSeconds = 15, stalledSeconds = 30, maxRedirects = 5;
// 262144 bytes for the headers of a whole exchange, those of its redirects included, as the count
// is not reset between responses.
constexpr size_t maxHeaderBytes = 256 << 10;

RealClock::duration Duration(double seconds) {
    return std::chrono::duration_cast<RealClock::duration>(std::chrono::duration<double>(seconds));
}

struct Address {
    bool isWeb = false, isHttps = false, isLoopback = false;
};

// Uses the parser that the transfer uses, so that "http://127.0.0.1@elsewhere/" is seen for what it is.
Address Examine(const std::string& url) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parsed(curl_url(), curl_url_cleanup);
    // c_str() ends at a zero byte, so an address containing one would be examined only in part; it
    // is rejected like one that does not parse. The empty result has isWeb false, which Refusal
    // turns into an error.
    if (url.find('\0') != url.npos || curl_url_set(parsed.get(), CURLUPART_URL, url.c_str(), 0)) return {};
    const auto part = [&](CURLUPart which) {
        char* text = nullptr;
        // A part that is absent leaves `text` null, which becomes an empty string.
        curl_url_get(parsed.get(), which, &text, 0);
        const std::string copy = text ? text : "";
        curl_free(text);
        return copy;
    };
    const std::string scheme = part(CURLUPART_SCHEME), host = part(CURLUPART_HOST);
    in_addr number{};
    const bool isLoopbackNumber = inet_pton(AF_INET, host.c_str(), &number) == 1 && ntohl(number.s_addr) >> 24 == 127;
    return {scheme == "http" || scheme == "https", scheme == "https",
            isLoopbackNumber || host == "localhost" || host == "[::1]"};
}

bool HasControlCharacter(const HttpFields& headers) {
    // A line break within a name or value would begin another header line. The bytes are compared
    // unsigned, so those of UTF-8 text, from 128 up, are not taken for negative and pass.
    return std::ranges::any_of(headers, [](auto& header) {
        return std::ranges::any_of(header.first + header.second, [](unsigned char byte) { return byte < ' '; });
    });
}

/// One request as libcurl runs it, on the thread of Exchanges only.
class Exchange {
  public:
    explicit Exchange(std::shared_ptr<State> shared) : state(std::move(shared)) {
        const HttpRequest& request = state->request;
        SetAddress(request);
        SetLimits(request);
        SetContent(request);
        Set(CURLOPT_WRITEFUNCTION, &Exchange::OnBody);
        Set(CURLOPT_WRITEDATA, this);
        Set(CURLOPT_HEADERFUNCTION, &Exchange::OnHeader);
        Set(CURLOPT_HEADERDATA, this);
        // An existing file is emptied here, before the server has answered.
        if (!request.saveTo.empty()) file.open(request.saveTo, std::ios::binary | std::ios::trunc);
    }
    // libcurl holds the address of this object for its callbacks, so it must neither move nor be
    // copied.
    Exchange(const Exchange&) = delete;
    ~Exchange() {
        // The handle refers to the form and the header list, so it has to go before them.
        curl_easy_cleanup(handle);
        curl_mime_free(form);
        curl_slist_free_all(headers);
    }

    // Settles the outcome, also for a cancelled transfer. A more specific error already set by a
    // callback is kept over libcurl's general one, and the HTTP status is looked at last: a
    // complete answer with status 404 has 404 / 100 = 4 and fails as "HTTP status 404".
    void Finish(CURLcode result) {
        HttpResponse& response = state->response;
        long status = 0;
        curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
        response.status = int(status);
        const std::string& path = state->request.saveTo;
        if (!path.empty()) {
            // Closing writes out what is still buffered and may fail too, so the stream is tested
            // only afterwards. A file that could not be opened is also noticed here.
            file.close();
            if (!file) response.error = "The file could not be written";
            response.sha256 = digest.Finish();
        }
        if (response.error.empty() && result != CURLE_OK) response.error = curl_easy_strerror(result);
        if (response.error.empty() && status / 100 != 2) response.error = "HTTP status " + std::to_string(status);
        response.ok = response.error.empty();
        if (!response.ok && !path.empty()) std::remove(path.c_str());
    }

    CURL* const handle = curl_easy_init();
    // Keeps the request alive as long as the handle, which reads the body straight from it.
    const std::shared_ptr<State> state;

  private:
    // curl_easy_setopt is variadic and converts nothing, so a value must have the exact type its
    // option expects: a long where an int would look the same, or curl_off_t for a large size.
    template <class Value>
    void Set(CURLoption option, Value value) {
        curl_easy_setopt(handle, option, value);
    }

    void SetAddress(const HttpRequest& request) {
        const Address address = Examine(request.url);
        Set(CURLOPT_URL, request.url.c_str());
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_REDIR_PROTOCOLS_STR, address.isHttps || request.isPrivate ? "https" : "http,https");
        // A redirect could carry the secret headers to another server. Not followed, it ends the
        // request with its own status, such as 302, and so counts as a failure.
        Set(CURLOPT_FOLLOWLOCATION, long(request.secretHeaders.empty()));
        Set(CURLOPT_MAXREDIRS, maxRedirects);
        // A post that turned into a GET would succeed without having delivered its body.
        Set(CURLOPT_POSTREDIR, long(CURL_REDIR_POST_301 | CURL_REDIR_POST_302));
        if (address.isLoopback) Set(CURLOPT_PROXY, "");
    }

    void SetLimits(const HttpRequest& request) {
        // Without this libcurl may use signals for its timeouts, which do not suit a program with
        // several threads.
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_QUICK_EXIT, 1L);  // wait for no name server, on leaving the game or when another request is due
        Set(CURLOPT_CONNECTTIMEOUT, connectSeconds);
        Set(CURLOPT_LOW_SPEED_LIMIT, 1000L);  // bytes a second: a trickle must not hold up what waits behind it
        Set(CURLOPT_LOW_SPEED_TIME, stalledSeconds);
        // Rounded up because 0 would mean no limit: 0.0005 s is half a millisecond and becomes 1.
        if (request.timeoutSeconds > 0) Set(CURLOPT_TIMEOUT_MS, long(std::ceil(request.timeoutSeconds * 1000)));
    }

    void SetContent(const HttpRequest& request) {
        Set(CURLOPT_ACCEPT_ENCODING, "");  // all: some servers compress whether asked or not
        // A name without a value removes the header. libcurl would otherwise send "Expect:
        // 100-continue" with larger posts and wait for the server's consent before sending the
        // body.
        headers = curl_slist_append(headers, "Expect:");
        // The list copies each string, so the temporary ones built here may go.
        for (auto* fields : {&request.headers, &request.secretHeaders})
            for (auto& [name, value] : *fields) headers = curl_slist_append(headers, (name + ": " + value).c_str());
        Set(CURLOPT_HTTPHEADER, headers);
        if (request.body) {
            // With the size given, the body may contain zero bytes, and an empty one is still
            // posted. libcurl does not copy the body; a request that has one ignores its form
            // fields.
            Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body->size()));
            Set(CURLOPT_POSTFIELDS, request.body->data());
        } else if (!request.formTexts.empty() || !request.formFiles.empty()) {
            form = curl_mime_init(handle);
            for (auto& [name, text] : request.formTexts) curl_mime_data(AddPart(name), text.data(), text.size());
            for (auto& [name, path] : request.formFiles) curl_mime_filedata(AddPart(name), path.c_str());
            Set(CURLOPT_MIMEPOST, form);
        }
    }

    curl_mimepart* AddPart(const std::string& name) {
        curl_mimepart* part = curl_mime_addpart(form);
        curl_mime_name(part, name.c_str());
        return part;
    }

    size_t RefuseAsTooLarge() {
        // Returning 0 for a piece that is not empty makes libcurl stop with a general write error;
        // Finish keeps the text set here instead.
        state->response.error = "The response is too large";
        return 0;
    }

    static size_t OnBody(char* bytes, size_t, size_t count, Exchange* self) {
        State& state = *self->state;
        // Tested before the piece is stored, so the body never grows past the limit. With 8388000
        // of 8388608 bytes received, a piece of 1000 is refused whole.
        if (state.receivedBytes + count > state.request.maxResponseBytes) return self->RefuseAsTooLarge();
        state.receivedBytes += count;
        if (state.request.saveTo.empty()) {
            state.response.body.append(bytes, count);
            return count;
        }
        self->digest.Add({bytes, count});
        // A failed write, as on a full disk, returns 0 and ends the transfer at once.
        return self->file.write(bytes, std::streamsize(count)) ? count : 0;
    }

    static size_t OnHeader(char* bytes, size_t, size_t count, Exchange* self) {
        self->headerBytes += count;
        if (self->headerBytes > maxHeaderBytes) return self->RefuseAsTooLarge();
        // libcurl calls this once for each header line, the status line included.
        auto& headers = self->state->response.headers;
        const std::string_view line(bytes, count);
        if (line.starts_with("HTTP/")) {
            headers.clear();  // those of a redirect
        } else if (const size_t colon = line.find(':'); colon != line.npos) {
            // Splits at the first colon, so a value such as an address keeps its own. Names are
            // lowered for lookup, and of repeated headers the last one wins.
            std::string name(line.substr(0, colon));
            for (char& letter : name) letter = char(std::tolower(static_cast<unsigned char>(letter)));
            headers[name] = Trimmed(line.substr(colon + 1));
        }
        return count;
    }

    curl_slist* headers = nullptr;
    curl_mime* form = nullptr;
    std::ofstream file;
    Sha256 digest;
    size_t headerBytes = 0;
};

/// Runs all exchanges side by side on one thread, which the first request starts.
class Exchanges {
  public:
    static Exchanges& Instance() {
        static Exchanges exchanges;
        return exchanges;
    }

    void Add(std::shared_ptr<State> state) {
        std::lock_guard held(lock);
        added.push_back(std::move(state));
        // The worker may be asleep in its poll for up to a minute, so it has to be woken to see
        // the new entry.
        Wake();
    }
    // May be called from any thread. A wakeup that comes before the poll is not lost: the next
    // poll then returns at once.
    void Wake() { curl_multi_wakeup(multi); }
    void WaitFor(const State& state, RealClock::time_point deadline) {
        std::unique_lock held(lock);
        // End sets `isFinished` under the same lock, so it cannot slip in between the test and the
        // wait. Returns at the deadline even if the request is still running.
        finished.wait_until(held, deadline, [&] { return state.isFinished.load(); });
    }

  private:
    Exchanges() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        multi = curl_multi_init();
        // Started last, because Run uses `multi` and the other members immediately.
        thread = std::thread([this] { Run(); });
    }
    ~Exchanges() {
        // The flag comes before the wakeup, so that the loop sees it on waking, and `multi` is
        // freed only when the thread no longer uses it.
        isStopping = true;
        Wake();
        thread.join();
        curl_multi_cleanup(multi);
    }

    void Run() {
        while (!isStopping) {
            EndCancelled();
            StartAdded();
            int count = 0;
            curl_multi_perform(multi, &count);
            // End receives copies of the handle and the result, since removing the handle makes
            // the message invalid.
            while (const CURLMsg* message = curl_multi_info_read(multi, &count))
                End(message->easy_handle, message->data.result);
            // Sleeps until a socket is ready, one of libcurl's own timers runs out or Wake is
            // called; the minute is only an upper bound.
            curl_multi_poll(multi, nullptr, 0, 60'000, nullptr);
        }
        while (!running.empty()) End(running.begin()->first, CURLE_ABORTED_BY_CALLBACK);
    }

    void StartAdded() {
        std::unique_lock held(lock);
        // Takes the whole list and frees the lock before setting up transfers, which may open
        // files, so that Add on the main thread does not wait for that.
        const auto states = std::exchange(added, {});
        held.unlock();
        for (auto& state : states) {
            if (state->isCancelled) continue;
            auto exchange = std::make_unique<Exchange>(state);
            CURL* handle = exchange->handle;
            running[handle] = std::move(exchange);
            curl_multi_add_handle(multi, handle);
        }
    }

    void EndCancelled() {
        for (auto next = running.begin(); next != running.end();) {
            // Steps on before End erases the current entry; iterators to the other entries of a
            // map stay valid.
            auto& [handle, exchange] = *next++;
            if (exchange->state->isCancelled) End(handle, CURLE_ABORTED_BY_CALLBACK);
        }
    }

    void End(CURL* handle, CURLcode result) {
        // Keeps the exchange alive to the end of this function, so its handle is cleaned up after
        // it has left `multi`.
        const auto exchange = std::move(running.extract(handle).mapped());
        curl_multi_remove_handle(multi, handle);
        exchange->Finish(result);
        std::lock_guard held(lock);
        // Set only after Finish, because from then on the main thread may read the response.
        exchange->state->isFinished = true;
        finished.notify_all();
    }

    CURLM* multi = nullptr;
    // Keyed by handle, since that is how libcurl reports which transfer has ended.
    std::map<CURL*, std::unique_ptr<Exchange>> running;  // worker thread only
    std::mutex lock;
    std::condition_variable finished;
    std::vector<std::shared_ptr<State>> added;
    std::atomic<bool> isStopping = false;
    std::thread thread;
};

/// The main thread's side of a request.
struct Pending {
    std::shared_ptr<State> state;
    // No value means there never was an owner; a Ref that has become null means the owner was
    // destroyed, which abandons the request.
    std::optional<Ref<Trackable>> owner;
    std::function<void(const HttpResponse&)> done;
    RealClock::time_point sentAt;

    bool IsAbandoned() const { return state->isCancelled || (owner && !*owner); }
};

std::vector<Pending> pending;
double patience = 2;
std::optional<Reachability> simulatedReachability;

/// Why a request may not leave; empty when it may.
std::string Refusal(const HttpRequest& request) {
    if (request.url.empty()) return "No address is set";
    const Address address = Examine(request.url);
    if (!address.isWeb) return "The address is not http or https";
    // Secret headers make a request private even if the flag is not set; it may then use plain
    // http on loopback only.
    const bool isPrivate = request.isPrivate || !request.secretHeaders.empty();
    if (isPrivate && !address.isHttps && !address.isLoopback) return "A private request needs https";
    if (HasControlCharacter(request.headers) || HasControlCharacter(request.secretHeaders))
        return "A header is malformed";
    // Some versions of libcurl would send nothing for it, and succeed.
    for (auto& [name, path] : request.formFiles)
        if (!std::ifstream(path)) return "A file to send cannot be read";
    if (simulatedReachability == Reachability::None) return "There is no network";
    return {};
}

void WaitForDueResponses(double frameSeconds) {
    // Shared by all requests, so several slow ones together hold up a frame no longer than one
    // would. With a patience of 2 s, a request sent 0.5 s ago is waited for up to 1.5 s more, but
    // one sent 3 s ago only until the end of this frame.
    const auto frameEnd = RealClock::now() + Duration(frameSeconds);
    for (const Pending& request : pending)
        if (!request.state->isFinished && !request.IsAbandoned())
            Exchanges::Instance().WaitFor(*request.state, std::max(frameEnd, request.sentAt + Duration(patience)));
}

void CallBack(const Pending& request) {
    // Set before the call, so that inside the callback the handle already gives the response and
    // no longer counts as running.
    request.state->isDelivered = true;
    if (request.done) CallLogged("web response", [&] { request.done(request.state->response); });
}

Reachability MachineReachability() {
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0) return Reachability::LocalNetwork;  // unknown: let requests try
    Reachability best = Reachability::None;
    for (const ifaddrs* entry = interfaces; entry; entry = entry->ifa_next) {
        // An interface may be listed without an address.
        const int family = entry->ifa_addr ? entry->ifa_addr->sa_family : AF_UNSPEC;
        const bool isUp = (entry->ifa_flags & IFF_RUNNING) && !(entry->ifa_flags & IFF_LOOPBACK);
        if (!isUp || (family != AF_INET && family != AF_INET6)) continue;
        const std::string_view name = entry->ifa_name;
        const bool isModem = name.starts_with("ww") || name.starts_with("rmnet");
        // Relies on the order of the enum: with both a modem and another interface up,
        // LocalNetwork wins.
        best = std::max(best, isModem ? Reachability::Carrier : Reachability::LocalNetwork);
    }
    freeifaddrs(interfaces);
    return best;
}
}  // namespace

// Stays true after the worker has finished, until Deliver hands the response over.
bool HttpTransfer::IsRunning() const { return state && !state->isDelivered && !state->isCancelled; }
uint64_t HttpTransfer::ReceivedBytes() const { return state ? state->receivedBytes.load() : 0; }

const HttpResponse& HttpTransfer::Response() const {
    static const HttpResponse missing = [] {
        HttpResponse response;
        response.error = "There is no response";
        return response;
    }();
    // Until delivery the worker may still be writing the response, so the placeholder is returned;
    // a transfer cancelled before delivery keeps it for good.
    return state && state->isDelivered ? state->response : missing;
}

void HttpTransfer::Cancel() const {
    // The exchange makes a second call do nothing.
    if (!state || state->isCancelled.exchange(true)) return;
    // A refused request is already marked finished, so cancelling it does not start the worker.
    if (!state->isFinished) Exchanges::Instance().Wake();
}

namespace Http {

HttpTransfer Send(HttpRequest request, const Trackable* owner, std::function<void(const HttpResponse&)> done) {
    const auto state = std::make_shared<State>();
    // Checked before the request is moved away, and written before the worker can see the state.
    state->response.error = Refusal(request);
    state->request = std::move(request);
    pending.push_back({state, {}, std::move(done), RealClock::now()});
    if (owner) pending.back().owner = owner;
    if (state->response.error.empty()) {
        Exchanges::Instance().Add(state);
    } else {
        // A refused request takes the same way through Deliver, so its callback does not run
        // inside Send either.
        state->isFinished = true;
    }
    return HttpTransfer(state);
}

void Deliver(double frameSeconds) {
    if (pending.empty()) return;
    if (device.IsStepped() && patience > 0) WaitForDueResponses(frameSeconds);
    std::vector<Pending> due;
    // Emptying the list first lets callbacks send new requests: they join the new list and wait
    // for a later frame. Unfinished requests return to it in their old order.
    for (Pending& request : std::exchange(pending, {}))
        (request.state->isFinished || request.IsAbandoned() ? due : pending).push_back(std::move(request));
    for (const Pending& request : due) {
        // Asked again because a callback earlier in this loop may have cancelled this request or
        // destroyed its owner.
        if (request.IsAbandoned()) {
            HttpTransfer(request.state).Cancel();
        } else {
            CallBack(request);
        }
    }
}

void SetPatience(double seconds) { patience = seconds; }

void CancelAll() {
    for (const Pending& request : std::exchange(pending, {})) HttpTransfer(request.state).Cancel();
}

bool IsPrivate(std::string_view url) {
    const Address address = Examine(std::string(url));
    // The same condition that Refusal applies to private requests.
    return address.isHttps || (address.isWeb && address.isLoopback);
}

Reachability NetworkReachability(std::string_view url) {
    // The simulated state comes first, so it also covers loopback.
    if (simulatedReachability) return *simulatedReachability;
    if (!url.empty() && Examine(std::string(url)).isLoopback) return Reachability::LocalNetwork;
    static Reachability known;
    static RealClock::time_point knownUntil;
    // The interfaces are listed at most once a second; `knownUntil` starts at the clock's zero, so
    // the first call lists them.
    if (RealClock::now() >= knownUntil) {
        known = MachineReachability();
        knownUntil = RealClock::now() + Duration(1);
    }
    return known;
}

void SimulateReachability(std::optional<Reachability> reachability) { simulatedReachability = reachability; }

std::string FormEncoded(const HttpFields& fields) {
    std::string text;
    for (auto& [name, value] : fields) text += (text.empty() ? "" : "&") + UrlEscape(name) + "=" + UrlEscape(value);
    return text;
}

std::optional<int64_t> ParseDate(const std::string& text) {
    const time_t seconds = curl_getdate(text.c_str(), nullptr);
    // curl_getdate returns -1 for text it cannot read, so dates before 1970 give no value either.
    if (seconds < 0) return {};
    return seconds;
}

}  // namespace Http
