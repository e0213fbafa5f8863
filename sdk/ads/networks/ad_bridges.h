// The scene components that own the Java ad plugins. An adapter calls and hears its plugin through the bridge's `link`.
#pragma once

#include "engine/scene/component.h"
#include "sdk/ads/networks/ad_event.h"
#include "sdk/foundation/device/java_bridge.h"

struct AdPluginProtocol;

/// Without a bridge or a plugin, and when a call throws, loads fail, shows answer false and the rest does nothing.
class AdPluginLink {
  public:
    explicit AdPluginLink(const AdPluginProtocol& protocol) : protocol(protocol) {}

    /// The first bridge to wake, or the next one after it was destroyed. Any other is inert.
    Ref<Component> Instance;
    /// Every callback of the plugin, clicks included, raised from AdsProcessCB.
    Event<const AdEvent&> OnEvent;

    /// Renames the bridge's object and constructs the plugin. False when another bridge is connected.
    bool Connect(Component& bridge);
    /// Queues an event as if the plugin had sent it.
    void Post(AdEvent event) { Post(std::move(event), connection); }

    /// Whether the plugin has taken the call.
    template <class... Arguments>
    bool Call(const std::string& method, const Arguments&... arguments) {
        return Invoke(method, {JavaValue(arguments)...}).has_value();
    }
    template <class... Arguments>
    bool Show(const std::string& method, const Arguments&... arguments) {
        return Invoke(method, {JavaValue(arguments)...}) == JavaValue(true);
    }
    /// `ad` names the load, for the failure that is reported when the plugin cannot be asked.
    template <class... Arguments>
    void Load(const AdEvent& ad, const std::string& method, const Arguments&... arguments) {
        if (!Call(method, arguments...)) FailLoad(ad);
    }

  private:
    std::optional<JavaValue> Invoke(const std::string& method, const JavaArguments& arguments);
    void FailLoad(AdEvent ad);
    void Post(AdEvent event, int fromConnection);
    JavaObject MakeProxy();

    const AdPluginProtocol& protocol;
    JavaObject plugin;
    int connection = 0;  // counts plugin objects, so that an earlier one's callbacks are dropped
};

struct AdsAdmobMyBridge : Component {
    static AdPluginLink link;
    void Awake() override { link.Connect(*this); }
};

/// A second object of AdMob's plugin class, heard for interstitials only.
struct AdsAdmobMyLowBridge : Component {
    static AdPluginLink link;
    void Awake() override { link.Connect(*this); }
};

struct AdsFbMyBridge : Component {
    static AdPluginLink link;
    void Awake() override { link.Connect(*this); }
};

struct AdsMaxMyBridge : Component {
    static AdPluginLink link;
    void Awake() override { link.Connect(*this); }
};

/// This one and the next also take their callbacks as messages such as "iOSCBFullLoaded".
struct AdsMyYandexBridge : Component {
    static AdPluginLink link;
    void Awake() override;
};

struct AdsMyTargetBridge : Component {
    static AdPluginLink link;
    void Awake() override;
};
