/*
 * Turns the callbacks of Java ad plugins into AdEvent values and passes calls the other way.
 * Constant protocol tables describe the plugins: their callbacks, the meaning of each argument and
 * the kind codes. Connect builds a plugin with a proxy whose methods run Decode; Post then queues
 * the event on AdsProcessCB, from where it reaches the link's OnEvent. Links, proxies and message
 * receivers keep references into the tables, so the tables have to outlive them. An event carries
 * the connection number it was raised under and is dropped once that number has changed.
 */
#include "sdk/ads/networks/ad_bridges.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/scene/description.h"
#include "engine/scene/object.h"
#include "sdk/ads/base/ads_process_cb.h"
#include "sdk/ads/networks/ads_base.h"

COMPONENT(AdsAdmobMyBridge, Component)
COMPONENT(AdsAdmobMyLowBridge, Component)
COMPONENT(AdsFbMyBridge, Component)
COMPONENT(AdsMaxMyBridge, Component)
COMPONENT(AdsMyYandexBridge, Component)
COMPONENT(AdsMyTargetBridge, Component)

/// A plugin's names, and the callbacks of its Java interface.
struct AdPluginProtocol {
    // Unused holds a place in an argument list: Decode counts the value but does not read it.
    enum Argument { Code, Placement, Unit, Network, Error, Currency, Micros, Dollars, Unused };
    struct Callback {
        std::string method;
        std::optional<AdEvent::Type> type;  // nullopt: accepted and ignored
        std::vector<Argument> arguments;
        AdKind kind = AdKind::Full;  // this and the placement stand where the arguments do not say
        std::string placement = {};
        std::string message = {};  // the same callback as a message to the bridge's object
    };
    struct KindCode {
        int typeAds;
        AdKind kind;
    };

    std::string bridgeName, javaPackage, javaClass;
    std::vector<Callback> callbacks;
    // Decode drops an event whose code is not listed here. The list may stay empty when no
    // callback has a Code argument.
    std::vector<KindCode> kinds;
};

namespace {

using Callback = AdPluginProtocol::Callback;
using enum AdPluginProtocol::Argument;
using enum AdEvent::Type;

/// AdMob's callbacks. Those of Facebook and MAX differ only in their arguments.
std::vector<Callback> CodedCallbacks(bool namesNetwork, std::vector<Callback> differences = {}) {
    std::vector ad{Code, Placement, Unit};
    if (namesNetwork) ad.push_back(Network);
    // Serves onShowFail, where the error follows the network if there is one. onLoadFail spells
    // out its own list because it has no network in either case.
    auto failure = ad;
    failure.push_back(Error);
    std::vector<Callback> callbacks = {
        {"onLoaded", Loaded, ad},
        {"onLoadFail", LoadFail, {Code, Placement, Unit, Error}},
        {"onShowFail", FailedToShow, failure},
        {"onShowed", Showed, ad},
        {"onImpresstion", Impression, ad},
        {"onClick", Click, ad},
        {"onDismissed", Dismissed, ad},
        {"onRewarded", Reward, ad},
        {"onPaidEvent", Paid, {Code, Placement, Unit, Network, Unused, Currency, Micros}},
        {"onDesTroyAd", std::nullopt, {Code, Placement, Unit}},
    };
    // Replaces the whole entry, arguments included. Each difference must name a method from the
    // list above, as the result of find is dereferenced at once.
    for (auto& other : differences) *std::ranges::find(callbacks, other.method, &Callback::method) = other;
    return callbacks;
}

/// Yandex and myTarget have a method for each kind, and echo neither placement nor unit.
std::vector<Callback> CallbacksByKind() {
    std::vector<Callback> callbacks;
    // The word goes into both names: "Gift" with "Loaded" gives the method onGiftLoaded and the
    // message iOSCBGiftLoaded.
    const auto addKind = [&](const std::string& word, AdKind kind, const char* placement) {
        const bool isBanner = kind == AdKind::Banner;
        const auto add = [&](const char* name, AdEvent::Type type, std::vector<AdPluginProtocol::Argument> arguments) {
            std::string message = "iOSCB" + word + (type == Paid ? "Paid" : name);
            // The one message name that does not follow the pattern.
            if (message == "iOSCBFullLoadFail") message = "iOSCBonFullLoadFail";
            // ReceiveMessages skips an empty message, so clicks on Full and Gift ads arrive
            // through the proxy alone.
            if (type == Click && !isBanner) message.clear();
            callbacks.push_back({"on" + word + name, type, arguments, kind, placement, message});
        };
        add("Loaded", Loaded, {});
        add("LoadFail", LoadFail, {Error});
        add(isBanner ? "Open" : "Showed", Showed, {});
        add(isBanner ? "Close" : "Dismissed", Dismissed, {});
        add(isBanner ? "Impression" : "Impresstion", Impression, {});
        add("Click", Click, {});
        add("PaidEvent", Paid, {Unused, Currency, Micros});
        if (!isBanner) add("FailedToShow", FailedToShow, {Error});
        if (kind == AdKind::Gift) add("Reward", Reward, {});
    };
    addKind("Banner", AdKind::Banner, AdsBase::PLBnDefault.c_str());
    addKind("Full", AdKind::Full, AdsBase::PLFullDefault.c_str());
    addKind("Gift", AdKind::Gift, AdsBase::PLGiftDefault.c_str());
    return callbacks;
}

const AdPluginProtocol admob{"AdsAdmobMyBridge",
                             "adsmob",
                             "AdsAdmobMy",
                             CodedCallbacks(true),
                             {{0, AdKind::Banner},
                              {1, AdKind::CollapseBanner},
                              {2, AdKind::RectBanner},
                              {3, AdKind::NativeFull},
                              {4, AdKind::Full},
                              {5, AdKind::Gift},
                              {6, AdKind::NtCl},
                              {7, AdKind::OpenAd},
                              {10, AdKind::BnNt},
                              {11, AdKind::FullRwInter},
                              {12, AdKind::FullRwRw},
                              {13, AdKind::RectNt},
                              {30, AdKind::NativeIcFull}}};
// Copies the callbacks of admob and must stay below it, since objects in one file are initialized
// in the order of their definitions. Code 4 is its only kind: a callback with code 5, a Gift for
// admob, is dropped here.
const AdPluginProtocol admobLow{"AdsAdmobMyLowBridge", "adsmob", "AdsAdmobMy", admob.callbacks, {{4, AdKind::Full}}};
const AdPluginProtocol facebook{
    "AdsFbMyBridge", "adsfb", "AdsFbMy", CodedCallbacks(false), {{3, AdKind::NativeFull}, {30, AdKind::NativeIcFull}}};
// Two callbacks differ from AdMob's: onShowed has the network before the unit, and onPaidEvent
// takes eight values, of which the last is the amount in dollars.
const AdPluginProtocol maxMy{
    "AdsMaxMyBridge",
    "adsmax",
    "AdsMaxMy",
    CodedCallbacks(true, {{"onShowed", Showed, {Code, Placement, Network, Unit}},
                          {"onPaidEvent", Paid, {Code, Placement, Unit, Network, Unused, Unused, Unused, Dollars}}}),
    {{3, AdKind::NativeFull}, {7, AdKind::OpenAd}}};
const AdPluginProtocol yandex{"AdsMyYandexBridge", "myyandex", "AdsMyYandex", CallbacksByKind(), {}};
// Copies from yandex, so it has to be defined after it.
const AdPluginProtocol myTarget{"AdsMyTargetBridge", "mytarget", "AdsMyTarget", yandex.callbacks, {}};

/// On the plugin's thread. nullopt for a callback or a kind code that means nothing to the adapter.
std::optional<AdEvent> Decode(const AdPluginProtocol& protocol, const Callback& callback, const JavaArguments& values) {
    // Tested before the type, so a wrong count throws for an ignored callback as well. Past this
    // line one index is valid for both lists.
    if (values.size() != callback.arguments.size()) throw JavaError("wrong number of arguments");
    if (!callback.type) return {};
    // Starts with the callback's fixed kind and placement; Code and Placement arguments overwrite
    // them below.
    AdEvent event{.kind = callback.kind, .type = *callback.type, .placement = callback.placement};
    for (size_t i = 0; i < values.size(); ++i) {
        const auto meaning = callback.arguments[i];
        const JavaValue& value = values[i];
        if (meaning == Code) {
            // The same number can mean different things to different plugins, so the lookup stays
            // within this protocol. Code 7 is OpenAd for admob and unknown to facebook, where the
            // event is dropped.
            const auto known = std::ranges::find(protocol.kinds, value.As<int>(), &AdPluginProtocol::KindCode::typeAds);
            if (known == protocol.kinds.end()) return {};
            event.kind = known->kind;
        }
        if (meaning == Placement) event.placement = value.As<std::string>();
        if (meaning == Unit) event.adsId = value.As<std::string>();
        if (meaning == Network) event.adnet = value.As<JavaText>();
        if (meaning == Error) event.err = value.As<std::string>();
        if (meaning == Currency) event.currencyCode = value.As<std::string>();
        if (meaning == Micros) event.valueMicros = value.As<int64_t>();
        if (meaning == Dollars) event.value = value.As<double>();
    }
    return event;
}

// The second way in, beside the proxy. A message brings a single text, which lands in err whatever
// the event's type is; kind and placement come from the table.
void ReceiveMessages(Component& bridge, AdPluginLink& link, const AdPluginProtocol& protocol) {
    for (auto& callback : protocol.callbacks) {
        if (callback.message.empty()) continue;
        Java::Receive(bridge, callback.message, [&link, &callback](const std::string& text) {
            // The text is not parsed for an amount, so a Paid event from here would carry zero.
            if (callback.type == Paid) return;
            // Needs a callback with a type, which each entry made by CallbacksByKind has. The
            // connection number is the one current when the message arrives.
            link.Post({.kind = callback.kind, .type = *callback.type, .placement = callback.placement, .err = text});
        });
    }
}

}  // namespace

AdPluginLink AdsAdmobMyBridge::link{admob};
AdPluginLink AdsAdmobMyLowBridge::link{admobLow};
AdPluginLink AdsFbMyBridge::link{facebook};
AdPluginLink AdsMaxMyBridge::link{maxMy};
AdPluginLink AdsMyYandexBridge::link{yandex};
AdPluginLink AdsMyTargetBridge::link{myTarget};

void AdsMyYandexBridge::Awake() {
    // A bridge that did not connect registers no receivers, so its object does not feed the link a
    // second time.
    if (link.Connect(*this)) ReceiveMessages(*this, link, yandex);
}

void AdsMyTargetBridge::Awake() {
    if (link.Connect(*this)) ReceiveMessages(*this, link, myTarget);
}

bool AdPluginLink::Connect(Component& bridge) {
    if (Instance) return false;
    Instance = &bridge;
    bridge.object->name = protocol.bridgeName;
    // Has to come before MakeProxy, which copies the number into each handler. With the old
    // number, late events of the previous plugin could not be told from those of the new one.
    ++connection;
    // Cleared first, so that a missing class or a constructor that throws leaves no plugin, and
    // Invoke does not reach the former one.
    plugin = {};
    const std::string className = Format("voruri.plugin.myads.{0}.{1}", protocol.javaPackage, protocol.javaClass);
    if (Java::HasClass(className))
        CallLogged(protocol.bridgeName, [&] { plugin = Java::New(className, Java::Activity(), MakeProxy()); });
    // True even if no plugin was built: the bridge holds the link all the same, and loads are
    // answered by FailLoad.
    return true;
}

JavaObject AdPluginLink::MakeProxy() {
    auto proxy = JavaObject::Proxy(Format("voruri.plugin.myads.{0}.IF{1}", protocol.javaPackage, protocol.javaClass));
    for (auto& callback : protocol.callbacks)
        proxy.DefineUntyped(callback.method, [this, &callback, from = connection](const JavaArguments& values) {
            // Here `from` is the number at the time the proxy was made, not at the time of the
            // callback. That ties the event to its own plugin object.
            if (auto event = Decode(protocol, callback, values)) Post(std::move(*event), from);
            return JavaValue();
        });
    return proxy;
}

void AdPluginLink::Post(AdEvent event, int fromConnection) {
    AdsProcessCB::Enqueue([this, event = std::move(event), fromConnection] {
        // Tested when the queue runs rather than when the event is posted, because the bridge may
        // be destroyed or replaced in between.
        if (Instance && fromConnection == connection) OnEvent(event);
    });
}

std::optional<JavaValue> AdPluginLink::Invoke(const std::string& method, const JavaArguments& arguments) {
    // Stays nullopt without a bridge or plugin and when the call throws. Call reads that as not
    // taken, and Show as not shown.
    std::optional<JavaValue> result;
    if (Instance && plugin) CallLogged(protocol.bridgeName, [&] { result = plugin.Invoke(method, arguments); });
    return result;
}

void AdPluginLink::FailLoad(AdEvent ad) {
    ad.type = LoadFail;
    ad.err = "the plugin is not available";
    AdsProcessCB::Enqueue([this, ad, from = connection] {
        // Unlike Post, this does not ask for Instance: a load requested while there is no bridge
        // has to be answered too.
        if (from == connection) OnEvent(ad);
    });
}
