// Callbacks for services that answer on threads of their own.
#pragma once

#include "sdk/foundation/main_thread_dispatcher.h"

/// A callback for any thread. It queues its arguments for the main thread, where the method is called on the class's
/// `Instance` if there still is one.
template <class Service, class... Arguments>
auto OnMainThread(void (Service::*method)(Arguments...)) {
    return [method](std::remove_cvref_t<Arguments>... values) {
        MainThreadDispatcher::Enqueue([=] {
            if (Service* service = Service::Instance.Get()) (service->*method)(values...);
        });
    };
}
