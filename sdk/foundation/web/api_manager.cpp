/*
 * Turns the get and post forms into one HttpRequest for Send, which either answers from the cache
 * while offline or goes to the network and passes on the outcome. Caching takes two separate
 * options: isCache writes a good reply to a file, and isgetCache lets a later request read it.
 * getTimeOnline uses Http directly and leaves both the cache and replyStatus alone.
 */
#include "sdk/foundation/web/api_manager.h"

#include "engine/base/encoding.h"
#include "engine/base/files.h"
#include "engine/scene/description.h"
#include "sdk/foundation/sdk_util.h"
#include "sdk/foundation/service_settings.h"
#include "sdk/foundation/web/down_load_util.h"

COMPONENT(Myapi::ApiManager, Component)

namespace Myapi {
namespace {
// Shared by saveCache and Send, so a reply such as "{}" is neither stored nor served.
constexpr size_t shortestCached = 6;
// Delays a cached answer, so that callers get it in a later frame, as they would a real one.
constexpr double cachedReplySeconds = 0.2;
}  // namespace

void ApiManager::Awake() {
    if (!Instance) Instance = this;
}

const std::string& ApiManager::baseAppUrl() { return Services::api_address.Get(); }

void ApiManager::getRequest(const std::string& url, Callback callback, RequestOptions options) {
    Send({url}, std::move(callback), options);
}

void ApiManager::postRequest(const std::string& url, Callback callback, RequestOptions options) {
    Send({url, ""}, std::move(callback), options);
}

void ApiManager::postRequest(const std::string& url, const std::string& data, Callback callback,
                             RequestOptions options) {
    // Separators are escaped too: "a=1&b=2" arrives as one text, not as two fields. Use the
    // overload with fields for those.
    Send({url, UrlEscape(data)}, std::move(callback), options);
}

void ApiManager::postRequest(const std::string& url, const std::vector<uint8_t>& data, Callback callback,
                             RequestOptions options) {
    Send({url, std::string(data.begin(), data.end()), {{"Content-Type", "application/json"}}}, std::move(callback),
         options);
}

void ApiManager::postRequest(const std::string& url, const HttpFields& fields, const HttpFields& files,
                             Callback callback, RequestOptions options) {
    if (files.empty()) return Send({url, Http::FormEncoded(fields)}, std::move(callback), options);
    Send({.url = url, .formTexts = fields, .formFiles = files}, std::move(callback), options);
}

void ApiManager::Send(HttpRequest request, Callback callback, RequestOptions options) {
    if (!callback) callback = [](bool, const std::string&) {};
    // Copied because the request is moved away before the reply is cached under this address.
    const std::string url = request.url;
    if (options.isgetCache && Http::NetworkReachability(url) == Reachability::None) {
        const std::string cached = getCache(url);
        if (cached.size() >= shortestCached) return After(cachedReplySeconds, [=] { callback(true, cached); });
    }
    request.isPrivate = true;  // the maker's servers are told who the player is
    if (options.timeout > 0) request.timeoutSeconds = options.timeout;
    Http::Send(std::move(request), this, [=, this](const HttpResponse& response) {
        // Set before the callback, which may read it.
        replyStatus = response.status;
        callback(response.ok, response.ok ? response.body : response.error);
        if (response.ok && options.isCache) saveCache(url, response.body);
    });
}

void ApiManager::getTimeOnline(std::function<void(bool, int64_t)> callback) {
    Http::Send({Services::time_address.Get()}, this, [callback](const HttpResponse& response) {
        const auto date = response.headers.find("date");
        const auto seconds = date == response.headers.end() ? std::nullopt : Http::ParseDate(date->second);
        if (!response.ok || !seconds) return callback(false, -1);
        // The local clock's offset from UTC. The two clocks are read one after the other, so the
        // difference can be slightly off; rounding to minutes turns 25199.999 s into 420 minutes,
        // exactly seven hours.
        const std::chrono::milliseconds zone(SdkUtil::toTimestamp(device.LocalTime()) - device.UnixMilliseconds());
        callback(true, (*seconds + 60 * std::chrono::round<std::chrono::minutes>(zone).count()) * 1000);
    });
}

std::string ApiManager::getCache(const std::string& url) {
    const auto text = Files::Read(DownLoadUtil::CacheFileOf(url, DataKind::Text));
    if (!text) LogDebug("mysdk: ApiManager-getCache err=There is no cached reply");
    return text.value_or("");
}

void ApiManager::saveCache(const std::string& url, const std::string& text) {
    if (url.size() < shortestCached || text.size() < shortestCached) return;
    if (!Files::Write(DownLoadUtil::CacheFileOf(url, DataKind::Text), text))
        LogWarning("mysdk: ApiManager-saveCache err=The file could not be written");
}

}  // namespace Myapi
