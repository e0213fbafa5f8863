// The outside services behind analytics, remote configuration, push messages and attribution. Calls are made on the
// main thread and return at once. Callbacks come later, on a thread of the service, and may never come.
// The base classes do nothing: they are what is in use until the app installs others.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

/// Named values, in the order in which they were added.
template <class Value>
using NamedValues = std::vector<std::pair<std::string, Value>>;

/// Parameters of an event as callers give them: {{"level", 3}, {"mode", "story"}}.
using EventParams = NamedValues<std::variant<int, int64_t, float, double, std::string>>;
/// The kinds that the analytics service takes.
using ServiceParams = NamedValues<std::variant<int64_t, double, std::string>>;
using TextParams = NamedValues<std::string>;

class AnalyticsService {
  public:
    virtual ~AnalyticsService() = default;

    static constexpr const char* available = "Available";
    static constexpr const char* loginEvent = "login";

    /// Answers with a status name. Analytics, remote configuration and messaging may be used once it is `available`.
    virtual void CheckAndFixDependencies(std::function<void(std::string status)>) {}
    virtual void LogEvent(const std::string& /*name*/, const ServiceParams&) {}
    virtual void SetUserProperty(const std::string& /*name*/, const std::string& /*value*/) {}
};

/// A second receiver of events, which needs no start-up.
class EngineAnalyticsService {
  public:
    virtual ~EngineAnalyticsService() = default;
    virtual void CustomEvent(const std::string& /*name*/, const ServiceParams&) {}
};

class RemoteConfigService {
  public:
    virtual ~RemoteConfigService() = default;

    /// Always asks the source, never a cache.
    virtual void Fetch(std::function<void(bool isFetched)>) {}
    /// Makes the fetched values the ones that GetValue reads.
    virtual void Activate(std::function<void()>) {}
    /// Empty for a key that is absent.
    virtual std::string GetValue(const std::string& /*key*/) const { return {}; }
};

struct PushMessage {
    std::string from, rawData;
    TextParams data;
};

class MessagingService {
  public:
    virtual ~MessagingService() = default;

    struct Listener {
        std::function<void(std::string token)> onToken;
        std::function<void(PushMessage)> onMessage;
    };
    /// Registers the device, which produces a token.
    virtual void Listen(Listener) {}
    virtual void StopListening() {}
    virtual void SetSubscribed(const std::string& /*topic*/, bool /*isSubscribed*/, std::function<void()> /*done*/) {}
};

enum class AFMediationNetwork {
    GoogleAdMob = 1,
    IronSource = 2,
    ApplovinMax = 3,
    Custom = 13,
    DirectMonetization = 14
};

struct DeepLink {
    enum Status { Found, NotFound, Error } status = NotFound;
    bool isDeferred = false;
    TextParams entries;
};

class AttributionService {
  public:
    virtual ~AttributionService() = default;

    using TextCallback = std::function<void(std::string)>;
    struct Setup {
        bool isDebug = false;
        std::string host, devKey, appID;
        // The conversion listener; all empty when conversion data is not wanted.
        TextCallback onConversionData, onConversionFail, onAppOpen, onAppOpenFail;
        std::function<void(DeepLink)> onDeepLink;
    };
    struct AdRevenue {
        std::string monetizationNetwork;
        AFMediationNetwork mediationNetwork;
        std::string currency;
        double amount;
    };

    virtual void Initialize(Setup) {}
    /// Once per run. No callback comes before it.
    virtual void Start() {}
    virtual void SendEvent(const std::string& /*name*/, const TextParams&) {}
    virtual void LogAdRevenue(const AdRevenue&, const TextParams&) {}
    virtual void LogCrossPromoteImpression(const std::string& /*appId*/, const std::string& /*campaign*/,
                                           const TextParams&) {}
    virtual void LogCrossPromoteClick(const std::string& /*appId*/, const std::string& /*campaign*/,
                                      const TextParams&) {}
};

/// The services in use; none is ever null. Assigning `{}` restores those that do nothing.
struct AnalyticsServices {
    template <class Service>
    static inline Service inert;

    AnalyticsService* analytics = &inert<AnalyticsService>;
    EngineAnalyticsService* engineAnalytics = &inert<EngineAnalyticsService>;
    RemoteConfigService* remoteConfig = &inert<RemoteConfigService>;
    MessagingService* messaging = &inert<MessagingService>;
    AttributionService* attribution = &inert<AttributionService>;
};
inline AnalyticsServices analyticsServices;
