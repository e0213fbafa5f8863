// Multicast events: raised over a snapshot, each subscription tied to its subscriber.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/base/ref.h"

template <class... Arguments>
class Event {
  public:
    using Handler = std::function<void(Arguments...)>;

    void Add(Trackable* subscriber, Handler handler) {
        std::lock_guard held(lock);
        subscriptions.push_back(std::make_shared<Subscription>(subscriber, std::move(handler)));
    }
    template <class Subscriber, class Base>
    void Add(Subscriber* subscriber, void (Base::*method)(Arguments...)) {
        Add(subscriber, Handler([subscriber, method](Arguments... values) { (subscriber->*method)(values...); }));
    }
    /// Drops all that this subscriber added.
    void Remove(const Trackable* subscriber) {
        std::lock_guard held(lock);
        std::erase_if(subscriptions, [&](auto& entry) {
            if (entry->subscriber != subscriber) return false;
            return entry->removed = true;
        });
    }
    void Clear() {
        std::lock_guard held(lock);
        for (auto& entry : subscriptions) entry->removed = true;
        subscriptions.clear();
    }
    /// Handlers that are removed meanwhile, or whose subscriber is gone, are passed over.
    void operator()(Arguments... values) {
        std::vector<std::shared_ptr<Subscription>> snapshot;
        {
            std::lock_guard held(lock);
            std::erase_if(subscriptions, [](auto& entry) { return !entry->subscriber; });
            snapshot = subscriptions;
        }
        for (auto& entry : snapshot)
            if (!entry->removed && entry->subscriber) entry->handler(values...);
    }
    bool IsEmpty() const {
        std::lock_guard held(lock);
        return subscriptions.empty();
    }

  private:
    struct Subscription {
        Subscription(Trackable* by, Handler handler) : subscriber(by), handler(std::move(handler)) {}
        Ref<Trackable> subscriber;
        Handler handler;
        std::atomic<bool> removed = false;
    };
    mutable std::mutex lock;
    std::vector<std::shared_ptr<Subscription>> subscriptions;
};
