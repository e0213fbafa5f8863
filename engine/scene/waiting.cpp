/*
 * Keeps suspended coroutines and delayed calls in two lists and moves them on in two steps:
 * Advance counts their time down and marks what is due, then Continue resumes or calls it and
 * drops what has finished. Waiter adds to these lists through the global waits, and its destructor
 * ends whatever it still owns there.
 */
#include "engine/scene/waiting.h"

#include <algorithm>

#include "engine/base/log.h"

Waits waits;

void Run::Resume() {
    due = false;
    // The handle is taken out first, because the coroutine may park itself in the same field
    // again. If it was stopped while running, it is destroyed below at the co_await it has
    // reached.
    if (!stopped) std::exchange(paused, {}).resume();
    if (stopped) return Stop();
    if (ended)
        for (auto& outer : std::exchange(outers, {})) outer->Resume();
}

void Run::Stop() {
    if (ended) return;
    stopped = true;
    if (paused) std::exchange(paused, {}).destroy();
    for (auto& outer : std::exchange(outers, {})) outer->Stop();
}

void Waits::Advance(Clock clock, double seconds) {
    // A wait for another coroutine has infinite seconds left and so never falls due here; that run
    // resumes it.
    for (auto& run : runs)
        if (run->paused && run->left.clock == clock) run->due = (run->left.seconds -= seconds) < rounding;
    for (auto& call : calls)
        if (call->left.clock == clock) call->due = (call->left.seconds -= seconds) < rounding;
}

void Waits::Continue() {
    // The count is fixed beforehand, so calls added by a function wait for the next round.
    for (size_t i = 0, count = calls.size(); i < count; ++i) {
        auto call = calls[i];
        if (!call->due || call->dropped) continue;
        call->due = false;
        call->dropped = call->repeat < 0;
        // Adding keeps the overshoot: at -0.02 with a repeat of 0.5, the next call is due in 0.48,
        // so the rhythm does not drift.
        call->left.seconds += call->repeat;
        try {
            call->function();
        } catch (...) {
            // The owner is null if the function has destroyed it, see Stop.
            if (call->owner) call->owner->OnException(std::current_exception());
        }
    }
    std::erase_if(calls, [](auto& call) { return call->dropped; });

    for (size_t i = 0; i < runs.size(); ++i)  // by index: what goes on may start more
        if (auto run = runs[i]; run->due || (run->stopped && run->paused)) run->Resume();
    std::erase_if(runs, [](auto& run) { return run->ended; });
}

void Waits::Stop(const Waiter& owner, bool forGood) {
    for (size_t i = 0; i < runs.size(); ++i)
        if (auto run = runs[i]; run->owner == &owner && !run->ended && (forGood || run->endsWhenHidden)) run->Stop();
    if (!forGood) return;
    // Calls are only marked, not erased, because Continue may be walking the list.
    for (auto& call : calls)
        if (call->owner == &owner) {
            call->dropped = true;
            call->owner = nullptr;
        }
}

void Waits::Add(Call call) {
    AssertMainThread("A wait");
    calls.push_back(std::make_shared<Call>(std::move(call)));
}

std::shared_ptr<Run> Waits::Add(Waiter& owner, bool endsWhenHidden) {
    AssertMainThread("A wait");
    owner.hasWaited = true;
    return runs.emplace_back(std::make_shared<Run>(Run{&owner, endsWhenHidden}));
}

void Waits::Cancel(const Waiter& owner, std::string_view name) {
    for (auto& call : calls)
        if (call->owner == &owner && call->name == name) call->dropped = true;
}

size_t Waits::Count() const {
    return size_t(std::count_if(runs.begin(), runs.end(), [](auto& run) { return !run->ended; }) +
                  std::count_if(calls.begin(), calls.end(), [](auto& call) { return !call->dropped; }));
}

Waiter::~Waiter() { StopWaiting(true); }

void Waiter::After(std::string name, double seconds, std::function<void()> call) {
    hasWaited = true;
    waits.Add(Waits::Call{this, std::move(name), {Clock::Game, seconds}, -1, std::move(call)});
}

void Waiter::AfterReal(double seconds, std::function<void()> call) {
    hasWaited = true;
    waits.Add(Waits::Call{this, {}, {Clock::Real, seconds}, -1, std::move(call)});
}

void Waiter::Every(std::string name, double firstSeconds, double seconds, std::function<void()> call) {
    hasWaited = true;
    waits.Add(Waits::Call{this, std::move(name), {Clock::Game, firstSeconds}, seconds, std::move(call)});
}

void Waiter::CancelCalls(std::string_view name) { waits.Cancel(*this, name); }

void Waiter::OnException(std::exception_ptr thrown) noexcept {
    CallLogged("a routine or delayed call", [&] { std::rethrow_exception(thrown); });
}
