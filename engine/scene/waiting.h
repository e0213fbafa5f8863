// Coroutines and delayed calls, bound to the component that owns them.
//
//     struct Door : Component {
//         Routine Open(int times) {
//             Creak();                  // runs inside the call
//             co_await Seconds(0.5);
//             co_await Swing(times);    // another routine
//         }
//     };
//     door.Open(2);                     // drop the result, or keep it to Stop() the routine
//
// A Routine ends when its object is hidden; a Task continues. Neither outlives its component. One that is stopped from
// inside runs to its next co_await. A coroutine that awaits a stopped one ends with it. A wait of 0 ends in the next
// frame.
#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/base/ref.h"

enum class Clock { Game, Real, FrameEnd };

struct Pause {
    Clock clock;
    double seconds;
};
inline Pause Seconds(double seconds) { return {Clock::Game, seconds}; }
inline Pause RealSeconds(double seconds) { return {Clock::Real, seconds}; }
inline Pause NextFrame() { return {Clock::Game, 0}; }
inline Pause EndOfFrame() { return {Clock::FrameEnd, 0}; }

class Waiter;

/// One started routine or task, shared by its coroutine, its handles and the list of waits.
struct Run {
    Waiter* owner;
    bool endsWhenHidden;
    std::coroutine_handle<> paused = {};  // set only while it is suspended: a running coroutine is never destroyed
    Pause left = {};
    bool due = false, stopped = false, ended = false;
    std::vector<std::shared_ptr<Run>> outers = {};  // the coroutines that await this one

    void Resume();
    void Stop();
};

/// All that waits, in the order it was started. One frame:
///     Advance(Game, ..) and Advance(Real, ..) first, so that a wait begun in this frame ends in the next
///     Continue() after Update
///     Advance(FrameEnd, 0) and Continue() at the end, before destroyed objects go
class Waits {
  public:
    void Advance(Clock clock, double seconds);
    void Continue();
    /// Ends the owner's routines; when it is being destroyed, also its tasks and delayed calls.
    void Stop(const Waiter& owner, bool forGood);
    std::shared_ptr<Run> Add(Waiter& owner, bool endsWhenHidden);

    struct Call {
        Waiter* owner;
        std::string name;
        Pause left;
        double repeat;  // seconds to the next time; below 0 once only
        std::function<void()> function;
        bool due = false, dropped = false;
    };
    void Add(Call call);
    void Cancel(const Waiter& owner, std::string_view name);

    /// Routines, tasks and delayed calls that still wait.
    size_t Count() const;

  private:
    static constexpr double rounding = 1e-6;  // five steps of 0.1 s are not quite 0.5 s
    std::vector<std::shared_ptr<Run>> runs;
    std::vector<std::shared_ptr<Call>> calls;
};
extern Waits waits;

/// Base of everything that can own coroutines and delayed calls.
class Waiter : public Trackable {
  public:
    ~Waiter() override;

    /// A delayed call in game time; it continues while the object is hidden and is cancelled with its owner.
    void After(double seconds, std::function<void()> call) { After({}, seconds, std::move(call)); }
    /// The same under a name to cancel it by; several of one name may be pending.
    void After(std::string name, double seconds, std::function<void()> call);
    /// In real time, so it continues at time scale 0.
    void AfterReal(double seconds, std::function<void()> call);
    void Every(std::string name, double firstSeconds, double seconds, std::function<void()> call);
    void CancelCalls(std::string_view name);

    /// Ends its routines; with the flag, its tasks and delayed calls too.
    void StopWaiting(bool forGood) {
        if (hasWaited) waits.Stop(*this, forGood);
    }
    /// Whether a routine may start now; on a hidden object it is logged and skipped.
    virtual bool CanRunRoutines() const { return true; }
    virtual void OnException(std::exception_ptr thrown) noexcept;

  private:
    friend class Waits;
    bool hasWaited = false;
};

struct Handle {
    std::shared_ptr<Run> run;

    bool IsRunning() const { return run && !run->ended && !run->stopped; }
    void Stop() const {
        if (run) run->Stop();
    }
};

template <bool EndsWhenHidden>
struct Started : Handle {
    struct promise_type {
        std::shared_ptr<Run> run;

        // C++ makes a member coroutine's promise from its object: that binds the two.
        template <class Owner, class... Arguments>
        explicit promise_type(Owner& owner, Arguments&...) : run(waits.Add(owner, EndsWhenHidden)) {
            run->stopped = EndsWhenHidden && !static_cast<const Waiter&>(owner).CanRunRoutines();
        }
        ~promise_type() { run->ended = true; }

        struct Begin {
            bool refused;
            bool await_ready() const noexcept { return !refused; }
            void await_suspend(std::coroutine_handle<> self) const noexcept { self.destroy(); }
            void await_resume() const noexcept {}
        };
        Started get_return_object() { return {{run}}; }
        Begin initial_suspend() noexcept { return {run->stopped}; }
        std::suspend_never final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() {
            if (!run->stopped) run->owner->OnException(std::current_exception());
        }

        struct Park {
            Run& run;
            bool ready;
            bool await_ready() { return ready; }
            void await_suspend(std::coroutine_handle<> self) { run.paused = self; }
            void await_resume() {}
        };
        Park await_transform(Pause pause) {
            run->left = pause;
            return {*run, false};
        }
        Park await_transform(const Handle& other) {
            if (!other.run || (other.run->ended && !other.run->stopped)) return {*run, true};
            run->left = {Clock::Game, std::numeric_limits<double>::infinity()};
            run->stopped |= other.run->stopped;
            other.run->outers.push_back(run);
            return {*run, false};
        }
    };
};
using Routine = Started<true>;
using Task = Started<false>;

/// Rejects at compile time the arguments that would dangle after the first suspension.
template <bool EndsWhenHidden, class Owner, class... Arguments>
struct std::coroutine_traits<Started<EndsWhenHidden>, Owner, Arguments...> {
    static_assert(std::is_convertible_v<std::remove_reference_t<Owner>*, Waiter*>,
                  "what waits is a member function, not a lambda: captures do not live on");
    static_assert(!((std::is_reference_v<Arguments> || std::is_pointer_v<Arguments>) || ...),
                  "what waits takes its arguments by value");
    using promise_type = typename Started<EndsWhenHidden>::promise_type;
};
