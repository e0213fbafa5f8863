// Acts that decide which steps run, and when.
#include "core/characters/speaker.h"
#include "core/level/staged_level.h"
#include "core/processors/control_processors.h"
#include "core/touch/reactions.h"
#include "engine/scene/own.h"
#include "engine/scene/template.h"

namespace Acting {
namespace {

using Item::StepList;
using Item::ActionForStepManager::DoUntil;
using Item::ActionForStepManager::IsAtLast;

class Delay : public Act {
  public:
    float duration = 0;

    Task Play(IsCancelled isCancelled) override { return Pass(*this, duration, isCancelled); }
    FIELDS(Delay, duration)
};

class ListAct : public Act {
  public:
    static constexpr bool takesList = true;
    StepList steps;

    bool IsAtLastStep() const override { return IsAtLast(steps); }
    bool IsTold(bool) const override { return Item::ActionForStepManager::IsTold(steps); }
};

/// Each entry is a step, or a list of steps in order.
class BranchAct : public Act {
  public:
    static constexpr bool takesList = true;
    std::vector<StepList> steps;

    bool IsTold(bool) const override { return std::ranges::all_of(steps, Item::ActionForStepManager::IsTold); }
};

/// Side by side; ends with the longest.
class Together : public BranchAct {
  public:
    Task Play(IsCancelled isCancelled) override {
        std::vector<Task> branches;
        for (auto& branch : steps) branches.push_back(DoUntil(*this, branch, isCancelled));
        for (auto& branch : branches) co_await branch;
    }
    bool IsAtLastStep() const override { return std::ranges::all_of(steps, IsAtLast); }
    FIELDS(Together, steps, wait)
};

/// The next entry each time; the last one from then on, or the first again.
class InTurn : public BranchAct {
  public:
    bool loops = false;

    Task Play(IsCancelled isCancelled) override {
        if (steps.empty()) co_return;
        const size_t index = loops ? played % steps.size() : std::min(played, steps.size() - 1);
        ++played;
        co_await DoUntil(*this, steps[index], isCancelled);
    }
    FIELDS(InTurn, steps, loops, wait)

  private:
    size_t played = 0;
};

/// In order, while the list around it goes on.
class Meanwhile : public ListAct {
  public:
    Meanwhile() { wait = false; }
    Task Play(IsCancelled isCancelled) override { return DoUntil(*this, steps, isCancelled); }
    FIELDS(Meanwhile, steps)
};

class Repeat : public Act {
  public:
    static constexpr size_t required = 2;
    int times = 0;
    StepList steps;

    Task Play(IsCancelled isCancelled) override {
        constexpr int mostAtOnce = 50;  // rounds that take no time: thousands would hold the picture up
        for (int i = 1; i <= times; ++i) {
            co_await DoUntil(*this, steps, isCancelled);
            if (i % mostAtOnce == 0 && !isCancelled()) co_await NextFrame();  // a skipped list waits for nothing
        }
    }
    bool IsTold(bool) const override { return true; }
    FIELDS(Repeat, times, steps, wait)
};

/// The player only watches, or leaves alone what takes part. The countdown goes on.
class WithoutInput : public ListAct {
  public:
    std::vector<Ref<Object>> of;  // without it: of the whole scene

    Task Play(IsCancelled isCancelled) override {
        std::vector<InputLock> locks;
        for (auto& held : of)
            if (held) locks.push_back(InputLock::On({held.Get()}));
        if (of.empty()) locks.push_back(InputLock::OnScene(*stage));
        co_await DoUntil(*this, steps, isCancelled);
    }
    FIELDS(WithoutInput, steps, of, wait)
};

/// A correct step, which counts when its list is over.
class Step : public ListAct {
  public:
    std::optional<int> number;  // where the level tells its steps apart

    Task Play(IsCancelled isCancelled) override {
        const ActedStep step(*stage, number);
        co_await DoUntil(*this, steps, isCancelled);
        step.Count();
    }
    FIELDS(Step, steps, number, wait)
};

/// A step that is opened in one list and counted in another.
class StepBetweenLists : public Component {
  public:
    std::optional<ActedStep> open;
    bool isCounted = false;  // by some list of the scene
};

class OpenStep : public Act {
  public:
    Ref<Object> what;

    void CheckNames(const Data& where) const override {
        if (what && !GetOrAdd<StepBetweenLists>(*what).isCounted)
            Reader::Problem(where, "no list counts this step: `CountStep: " + what->name + "`");
    }
    Task Play(IsCancelled) override {
        if (!what) return {};
        auto& step = GetOrAdd<StepBetweenLists>(*what);
        if (!step.open) step.open.emplace(*stage);
        return {};
    }
    FIELDS(OpenStep, what)
};

class CountStep : public Act {
  public:
    Ref<Object> what;

    void Check(const Data&) override {
        if (what) GetOrAdd<StepBetweenLists>(*what).isCounted = true;
    }
    Task Play(IsCancelled) override {
        auto step = what ? what->Get<StepBetweenLists>() : nullptr;
        if (step && step->open) std::exchange(step->open, std::nullopt)->Count();
        return {};
    }
    FIELDS(CountStep, what)
};

/// The list that another object has under `steps:`. What else is given are the values that it takes.
class Do : public Act {
  public:
    Ref<NamedSteps> list;

    static std::shared_ptr<Act> Read(Reader& reader, const Data& written) {
        const Data all = NameValues(written, {"list", "value"}, 1, false);
        Data own{.kind = Data::Map, .file = written.file, .line = written.line}, values = own;
        for (size_t i = 0; i < all.names.size(); ++i) {
            auto& part = all.names[i] == "list" || all.names[i] == "wait" ? own : values;
            part.names.push_back(all.names[i]);
            part.items.push_back(all.items[i]);
        }
        auto act = std::make_shared<Do>();
        ReadFields(reader, own, *act);
        OnceAllIsRead([=] {
            if (act->list) act->list = &act->list->With(reader, values);
        });
        return act;
    }
    Task Play(IsCancelled isCancelled) override {
        // The list's own component runs it, and may outlive this step.
        auto isOver = [self = Ref<Act>(this), isCancelled] { return self && isCancelled(); };
        if (list) co_await list->PlayUntil(isOver);
    }
    bool IsAtLastStep() const override { return !list || IsAtLast(list->steps); }
    bool IsTold(bool) const override {
        if (!list || std::exchange(isAsked, true)) return true;
        const bool isTold = Item::ActionForStepManager::IsTold(list->steps);
        isAsked = false;
        return isTold;
    }
    FIELDS(Do, list, wait)

  private:
    mutable bool isAsked = false;  // a list may run itself
};

/// The first line that holds: `When: {Snail.home: [..], not Key: Cheer, else: [..]}`
class When : public Act {
  public:
    static constexpr bool takesList = true;

    struct Line {
        Condition condition;
        StepList steps;
        FIELDS(Line, condition, steps)
    };
    std::vector<Line> lines;

    static std::shared_ptr<Act> Read(Reader& reader, const Data& written) {
        if (written.kind != Data::Map)
            Reader::Problem(written, "lines are expected: `When: {Snail.home: [..], else: [..]}`");
        Data all{.kind = Data::List, .file = written.file, .line = written.line};
        for (size_t i = 0; i < written.names.size(); ++i) {
            Data steps = InSteps(written.items[i]);
            Data condition{.kind = Data::Text, .text = written.names[i], .file = steps.file, .line = steps.line};
            all.items.push_back({.kind = Data::Map,
                                 .names = {"condition", "steps"},
                                 .items = {condition, steps},
                                 .file = steps.file,
                                 .line = steps.line});
        }
        return ReadAct<When>(reader, all);
    }
    void Check(const Data& where) override {
        for (auto& line : lines) line.condition.Validate(where);
    }

    Task Play(IsCancelled isCancelled) override {
        const auto found = std::ranges::find_if(lines, [&](auto& line) { return line.condition.Holds(*stage); });
        now = size_t(found - lines.begin());
        return found == lines.end() ? Task() : DoUntil(*this, found->steps, isCancelled);
    }
    bool IsAtLastStep() const override { return now >= lines.size() || IsAtLast(lines[now].steps); }
    bool IsTold(bool) const override {
        return now >= lines.size() || Item::ActionForStepManager::IsTold(lines[now].steps);
    }
    FIELDS(When, lines, wait)

  private:
    size_t now = 0;  // the line that held when it was last asked
};

class Until : public Act {
  public:
    Condition condition;
    float atMost = 10;  // seconds: what never comes holds up no ending

    void Check(const Data& where) override { condition.Validate(where); }
    Task Play(IsCancelled isCancelled) override {
        return Pass(*this, atMost, [=, this] { return isCancelled() || condition.Holds(*stage); });
    }
    FIELDS(Until, condition, atMost)
};

/// Until the bubbles and voices below an object are over, or all of the level.
class UntilSaid : public Act {
  public:
    static constexpr size_t required = 0;
    Ref<Object> who;

    Task Play(IsCancelled isCancelled) override {
        const Ref<Object> heard = who ? who : stage;
        while (heard && !isCancelled() && Speaker::IsAnyoneSpeaking(*heard)) co_await NextFrame();
    }
    FIELDS(UntilSaid, who)
};

class Unlock : public Act {
  public:
    static constexpr bool takesList = true;
    std::vector<Ref<Locked>> what;

    Task Play(IsCancelled) override {
        for (auto& lock : what)
            if (lock) lock->SetEnabled(locks);
        co_return;
    }
    FIELDS(Unlock, what)

  protected:
    bool locks = false;
};

class Lock : public Unlock {
  public:
    Lock() { locks = true; }
    FIELDS(Lock, what)
};

ACT(Delay)
ACT(Together)
ACT(InTurn)
ACT(Meanwhile)
ACT(Repeat)
ACT(WithoutInput)
ACT(Step)
ACT(OpenStep)
ACT(CountStep)
[[maybe_unused]] const bool isDoKnown = ActKinds().emplace("Do", ActKind{Do::Read, CopyAct<Do>}).second;
[[maybe_unused]] const bool isWhenKnown = ActKinds().emplace("When", ActKind{When::Read, CopyAct<When>}).second;
ACT(Until)
ACT(UntilSaid)
ACT(Unlock)
ACT(Lock)

}  // namespace
}  // namespace Acting
