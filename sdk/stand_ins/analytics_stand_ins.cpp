/*
 * Takes the place of the analytics, remote-configuration, messaging and attribution services for
 * as long as `installed` holds a value. Reports of events, topics and attribution all end in
 * Record, which raises OnRecorded and, if a file is open, appends a line to it. Callbacks are not
 * called from within the request but through Later, so callers meet the same delays as with a real
 * service. Remote values take two steps: Fetch stores them, and only Activate lets GetValue see
 * them.
 */
#include "sdk/stand_ins/analytics_stand_ins.h"

#include <fstream>
#include <map>
#include <mutex>
#include <optional>

#include "engine/base/encoding.h"
#include "engine/base/files.h"
#include "engine/base/json_writer.h"
#include "engine/base/log.h"
#include "engine/platform/device.h"
#include "engine/platform/http.h"
#include "sdk/foundation/json_decoder.h"
#include "sdk/foundation/service_settings.h"
#include "sdk/stand_ins/stand_ins.h"

namespace StandIns {
namespace {

constexpr double answerDelay = 0.1;

std::ofstream eventFile;

// Listeners hear of the event even when no file is kept. A line looks like
// {"time":...,"service":"messaging","event":"subscribe","params":{"topic":"news"}}, and "params"
// is left out when there are none.
void Record(const RecordedEvent& event) {
    OnRecorded(event);
    if (!eventFile.is_open()) return;
    JsonWriter line, params;
    line.Add("time", device.UnixMilliseconds()).Add("service", event.service).Add("event", event.name);
    for (auto& param : event.params) std::visit([&](auto& value) { params.Add(param.first, value); }, param.second);
    if (!event.params.empty()) line.Add("params", params);
    // Flushed line by line: the last ones before a crash matter most.
    eventFile << line.Text() << std::endl;
}

class AnalyticsStandIn : public AnalyticsService, public EngineAnalyticsService {
  public:
    void CheckAndFixDependencies(std::function<void(std::string)> answer) override {
        // A negative setting stands for a device without the service: the answer comes without
        // delay and is a failure. A setting of 2.5 answers `available` after 2.5 s.
        const double delay = Services::analytics_ready_after;
        const char* status = delay < 0 ? "UnavailableOther" : available;
        Later(std::max(delay, 0.0), [=] { answer(status); });
    }
    void LogEvent(const std::string& name, const ServiceParams& params) override {
        Record({"analytics", name, params});
    }
    void SetUserProperty(const std::string& name, const std::string& value) override {
        Record({"user_property", name, {{"value", value}}});
    }
    void CustomEvent(const std::string& name, const ServiceParams& params) override {
        Record({"engine_analytics", name, params});
    }
};

class RemoteConfigStandIn : public RemoteConfigService, public Trackable {
  public:
    // The setting chooses the source: empty fails after the usual delay, a text with "://" is
    // requested over HTTP, and anything else is the path of a file, read only when the delay is
    // over.
    void Fetch(std::function<void(bool)> done) override {
        const std::string source = Services::remote_config;
        if (source.empty()) return Later(answerDelay, [=] { done(false); });
        if (source.find("://") == source.npos)
            return Later(answerDelay, [=, values = values, path = Services::PathOf(source)] {
                done(values->Take(Files::Read(path), "its file cannot be read"));
            });

        Http::Send(
            {.url = source, .isPrivate = true, .maxResponseBytes = 1 << 20}, this,
            [=, this](const HttpResponse& response) {
                // The response is only valid for certain during this callback, so the delayed step
                // takes copies. It holds the shared values instead of `this`, and so does not need
                // the service to be there still.
                Later(answerDelay, [=, values = values] {
                    done(values->Take(response.ok ? std::optional(response.body) : std::nullopt, response.error));
                });
            });
    }

    void Activate(std::function<void()> done) override {
        // `done` runs after the copy, so a GetValue from within it already finds the new values.
        Later(0, [done, values = values] {
            values->Activate();
            done();
        });
    }

    std::string GetValue(const std::string& key) const override { return values->Get(key); }

  private:
    /// Filled on the stand-ins' thread, read on the main one.
    class Values {
      public:
        // Decodes before it takes the lock, and returns on a failure before it touches `fetched`,
        // so that the last good fetch can still be activated.
        bool Take(const std::optional<std::string>& text, const std::string& error) {
            const JsonValue object = JsonDecoder::DecodeText(text.value_or(""));
            if (!object.IsObject()) {
                LogWarning("mysdk: no remote configuration: " + (text ? "it is not a JSON object" : error));
                return false;
            }
            std::lock_guard held(lock);
            // A fetch replaces the one before instead of adding to it: after {"a":1,"b":2}, a
            // fetch of {"a":3} leaves only "a".
            fetched.clear();
            for (auto& [key, value] : object.Entries()) {
                // An object or list is warned of but still stored, as whatever ScalarText makes of
                // it, and does not fail the fetch.
                if (value.IsObject() || value.IsList()) LogWarning("mysdk: remote \"" + key + "\" is not a text");
                fetched[key] = value.ScalarText();
            }
            return true;
        }
        void Activate() {
            std::lock_guard held(lock);
            active = fetched;
        }
        // Returns a copy, since Activate may replace the map as soon as the lock is released. An
        // unknown key gives an empty text, so a caller cannot tell it from a key whose value is
        // empty.
        std::string Get(const std::string& key) {
            std::lock_guard held(lock);
            const auto found = active.find(key);
            return found == active.end() ? "" : found->second;
        }

      private:
        std::mutex lock;
        std::map<std::string, std::string> fetched, active;
    };
    // Shared with the delayed steps of Fetch and Activate, which can outlast this object when
    // Install replaces it.
    std::shared_ptr<Values> values = std::make_shared<Values>();
};

class MessagingStandIn : public MessagingService {
  public:
    void Listen(Listener added) override {
        listener = std::move(added);
        // The token is derived from the home folder, so it stays the same from run to run. The
        // callback is copied here, so StopListening does not call back a token that is on its way.
        Later(answerDelay, [onToken = listener.onToken, token = Sha256Hex(Files::Home())] { onToken(token); });
    }
    void StopListening() override { listener = {}; }
    void SetSubscribed(const std::string& topic, bool isSubscribed, std::function<void()> done) override {
        Record({"messaging", isSubscribed ? "subscribe" : "unsubscribe", {{"topic", topic}}});
        Later(answerDelay, std::move(done));
    }

    void Deliver(const PushMessage& message) const {
        // Without a listener the message is dropped, not kept for a later one.
        if (listener.onMessage) Later(0, [onMessage = listener.onMessage, message] { onMessage(message); });
    }

  private:
    Listener listener;
};

class AttributionStandIn : public AttributionService {
  public:
    void Initialize(Setup given) override { setup = std::move(given); }

    void Start() override {
        // The start is recorded even when the setting is empty; in that case no callback follows.
        // Otherwise `setup` is copied, and a later Initialize does not change who gets this
        // answer.
        Note("start", {});
        if (Services::attribution.Get().empty()) return;
        Later(answerDelay, [setup = setup, path = Services::PathOf(Services::attribution.Get())] {
            Answer(setup, Files::Read(path));
        });
    }

    void SendEvent(const std::string& name, const TextParams& params) override { Note(name, params); }

    void LogAdRevenue(const AdRevenue& ad, const TextParams& params) override {
        Note("ad_revenue", params,
             {{"monetization_network", ad.monetizationNetwork},
              {"mediation_network", int64_t(ad.mediationNetwork)},
              {"currency", ad.currency},
              {"amount", ad.amount}});
    }
    void LogCrossPromoteImpression(const std::string& appId, const std::string& campaign,
                                   const TextParams& params) override {
        Note("cross_promote_impression", params, {{"app_id", appId}, {"campaign", campaign}});
    }
    void LogCrossPromoteClick(const std::string& appId, const std::string& campaign,
                              const TextParams& params) override {
        Note("cross_promote_click", params, {{"app_id", appId}, {"campaign", campaign}});
    }

  private:
    // The call's own fields come first and the caller's after them. A name that is in both is
    // recorded twice.
    static void Note(const std::string& name, const TextParams& params, ServiceParams all = {}) {
        all.insert(all.end(), params.begin(), params.end());
        Record({"attribution", name, all});
    }

    /// The file is the conversion data. With a "deep_link_value" it is a deferred deep link as well.
    static void Answer(const Setup& setup, const std::optional<std::string>& text) {
        if (text && setup.onConversionData) setup.onConversionData(*text);
        if (!text && setup.onConversionFail) setup.onConversionFail("the attribution file cannot be read");

        // The deep link is reported after the conversion data, and also when there is no link or
        // no file: the game then gets a default DeepLink instead of waiting.
        // {"deep_link_value":"shop"} gives a Found one with that single entry.
        const std::string link = JsonDecoder::DecodeText(text.value_or(""))["deep_link_value"].Text();
        if (!setup.onDeepLink) return;
        setup.onDeepLink(link.empty() ? DeepLink() : DeepLink{DeepLink::Found, true, {{"deep_link_value", link}}});
    }

    Setup setup;
};

// Owns the services that `analyticsServices` points to, and clears those pointers before its
// members go. `analytics` is passed twice because it implements both analytics interfaces.
struct Installed {
    AnalyticsStandIn analytics;
    RemoteConfigStandIn remoteConfig;
    MessagingStandIn messaging;
    AttributionStandIn attribution;

    Installed() { analyticsServices = {&analytics, &analytics, &remoteConfig, &messaging, &attribution}; }
    ~Installed() { analyticsServices = {}; }
};
std::optional<Installed> installed;

}  // namespace

void InstallAnalytics() {
    eventFile.close();
    // The old services are destroyed before the new ones are built. The other way round, the old
    // destructor would clear the pointers that the new constructor had just set.
    installed.emplace();
}

void KeepEventsIn(const std::string& path) {
    // Opened for appending, so lines of earlier runs stay. InstallAnalytics closes the file, so
    // this has to be called after it.
    eventFile = std::ofstream(path, std::ios::app);
    if (!eventFile) LogWarning("events are not kept: cannot write " + path);
}

void DeliverPushMessage(PushMessage message) {
    if (installed) installed->messaging.Deliver(message);
}

}  // namespace StandIns
