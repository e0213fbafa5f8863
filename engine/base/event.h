// Multicast events: raised over a snapshot, each subscription tied to its subscriber. Main thread only.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/base/log.h"
#include "engine/base/main_thread.h"
#include "engine/base/ref.h"

template <class... Arguments>
class Event {
  public:
    using Handler = std::function<void(Arguments...)>;

    void Add(Trackable* subscriber, Handler handler) {
        AssertMainThread("An event");
        subscriptions.push_back(std::make_shared<Subscription>(subscriber, std::move(handler)));
    }
    template <class Subscriber, class Base>
    void Add(Subscriber* subscriber, void (Base::*method)(Arguments...)) {
        Add(subscriber, Handler([subscriber, method](Arguments... values) { (subscriber->*method)(values...); }));
    }
    /// Removes all handlers that this subscriber added.
    void Remove(const Trackable* subscriber) {
        AssertMainThread("An event");
        std::erase_if(subscriptions, [&](auto& entry) {
            if (entry->subscriber != subscriber) return false;
            return entry->removed = true;
        });
    }
    void Clear() {
        AssertMainThread("An event");
        for (auto& entry : subscriptions) entry->removed = true;
        subscriptions.clear();
    }
    /// Skips handlers that are removed meanwhile or whose subscriber is destroyed. One that throws is logged, and the
    /// rest are still called.
    void operator()(Arguments... values) {
        AssertMainThread("An event");
        std::erase_if(subscriptions, [](auto& entry) { return !entry->subscriber; });
        const auto snapshot = subscriptions;
        for (auto& entry : snapshot)
            if (!entry->removed && entry->subscriber) CallLogged("event handler", [&] { entry->handler(values...); });
    }
    bool IsEmpty() const { return subscriptions.empty(); }

  private:
    struct Subscription {
        Subscription(Trackable* by, Handler handler) : subscriber(by), handler(std::move(handler)) {}
        Ref<Trackable> subscriber;
        Handler handler;
        bool removed = false;
    };
    std::vector<std::shared_ptr<Subscription>> subscriptions;
};
