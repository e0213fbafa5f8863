/*
 * Reads steps from authored data and plays lists of them in order. A step holds one act: its kind
 * is looked up by name, and what matches no kind is read as a call and wrapped as an act of its
 * own. Playing a step hands back a task, and the loop in `DoUntil` awaits it before it begins the
 * next step; `DoAll` and `Skip` both go through that loop. The flag `isSkipping` is shared by all
 * lists, and while it is set each step takes a shorter path through `Do`.
 */
#include "core/acting/action_for_step.h"

#include <algorithm>

#include "core/acting/condition.h"
#include "core/characters/delay_action.h"
#include "core/scenery/stage.h"
#include "engine/base/numbers.h"

namespace Item {
namespace {

/// What data calls in place of an act.
class Function : public Acting::Act {
  public:
    Calls function;

    Task Play(Acting::IsCancelled) override {
        // The empty task gives the list nothing to wait for, so the next step follows at once.
        function();
        return {};
    }
    FIELDS(Function, function)
};
const Acting::ActKind calls{nullptr, Acting::CopyAct<Function>};

class Custom : public Acting::Act {
  public:
    std::function<void()> _do;
    float doingDuration = 0;

    Task Play(Acting::IsCancelled) override {
        // Without a call the wait is left out too, whatever `doingDuration` says.
        if (!_do) co_return;
        _do();
        co_await RealSeconds(DelayAction::WholeMilliseconds(doingDuration));
    }
    FIELDS(Custom, _do, doingDuration)
};
const Acting::ActKind custom{nullptr, Acting::CopyAct<Custom>};

}  // namespace

// `Do` compares `type` with the address of `custom` to let these steps run in a cancelled list, so
// it has to point to that very object.
ActionForStep::ActionForStep(std::function<void()> _do, float seconds) : type(&custom) {
    auto built = std::make_shared<Custom>();
    built->_do = std::move(_do);
    built->doingDuration = seconds;
    act = built;
}

/// Scenes from elsewhere write `{type: Delay, duration: 0.4}` for `Delay: {duration: 0.4}`, also with the kind's
/// number.
static Data UnderItsName(const Data& step) {
    // The place in this list is the kind's number: `type: 11` reads like `type: Delay`. Inserting
    // or reordering entries changes what numbered scenes mean.
    static constexpr const char* kinds[] = {"ShowObject",
                                            "HideObject",
                                            "EnableCollider",
                                            "DisableCollider",
                                            "PlayNormalSound",
                                            "PlayMultilangSound",
                                            "ChangeSpineAnimation",
                                            "ChangeSpineSlotStatus",
                                            "ChangeSpineAttachment",
                                            "ChangeSpineSkin",
                                            "ShowTextMultilang",
                                            "Delay",
                                            "Function",
                                            "Custom",
                                            "ChangeAlphaSprite",
                                            "FillSprite",
                                            "FindItem",
                                            "PlayAnimator"};
    const auto number = ParseNumber<size_t>(step["type"].text);
    // A number past the end, or text that is no number, is kept as the name.
    const std::string type = number && *number < std::size(kinds) ? kinds[*number] : step["type"].text;
    // The call stands alone here, without a map around it, so that `Read` takes it like a call
    // written directly in the list.
    if (type == "Function") return step["function"];
    Data fields{.kind = Data::Map, .file = step.file, .line = step.line};
    for (size_t i = 0; i < step.names.size(); ++i) {
        if (step.names[i] == "type") continue;
        fields.names.push_back(step.names[i]);
        fields.items.push_back(step.items[i]);
    }
    return {.kind = Data::Map, .names = {type}, .items = {fields}, .file = step.file, .line = step.line};
}

/// Takes the sound out of `[Cup, Shelf, sound: whoosh]`.
static Data TakeSound(Data& values) {
    // In a list the sound sits in a map among the items, so the function calls itself on that map.
    // `[Cup, Shelf, sound: whoosh]` leaves `[Cup, Shelf]`: the map is empty afterwards and goes
    // too. The loop must end with that erasure, since `value` no longer refers to its item then.
    for (auto& value : values.items)
        if (values.kind == Data::List && value.kind == Data::Map && value.Has("sound")) {
            const Data sound = TakeSound(value);
            if (value.names.empty()) values.items.erase(values.items.begin() + (&value - values.items.data()));
            return sound;
        }
    const auto found = std::ranges::find(values.names, "sound");
    if (found == values.names.end()) return {};
    const auto item = values.items.begin() + (found - values.names.begin());
    // Copied before the erasure, which would destroy it. `names` and `items` run in parallel, so
    // both lose the same place.
    const Data sound = *item;
    values.items.erase(item);
    values.names.erase(found);
    return sound;
}

/// `Cheer` is short for `Do: Cheer`. Objects are written with a capital, as calls are, but only lists are done.
static bool IsList(const Reader& reader, const std::string& name) {
    auto list = reader.place && !name.empty() ? reader.place->Root().FindBelow(name) : nullptr;
    return list && list->Get<Acting::Doable>();
}

void ActionForStep::Read(Reader& reader, const Data& data) {
    if (data.Has("type")) return Read(reader, UnderItsName(data));
    // `Cheer` becomes `{Do: Cheer}`, which is a map and no text, so the second pass goes on to the
    // kinds below.
    if (data.kind == Data::Text && IsList(reader, data.text)) return Read(reader, Acting::InSteps(data).items[0]);
    type = Acting::FindActKind(data);
    if (type) {
        // An act written as a bare name gets empty values that still know their file and line.
        Data values = data.kind == Data::Map ? data.items[0] : Data{.file = data.file, .line = data.line};
        const bool isOwnValue = data.Has("Do");  // of a list that takes it
        // Has to come before the act is read, because `TakeSound` removes the sound from `values`
        // and the act then sees its own values alone.
        if (const Data heard = isOwnValue ? Data() : TakeSound(values); heard.kind)
            sound = Acting::ActKinds().at("PlayNormalSound").read(reader, heard);
        act = type->read(reader, values);
        return;
    }
    auto call = std::make_shared<Function>();
    // A copy, so that offering the kinds of acts as near names applies to this call and not to
    // what the caller reads next.
    Reader callReader = reader;
    callReader.offerSteps = [](Nearest& nearest) { nearest.Among(Acting::ActKinds()); };
    call->function.Read(callReader, data);
    type = &calls;
    act = call;
}

// The act is copied for the new step, while the sound is shared by both. `hasBegun` and `playing`
// are not taken over, but a stopped step stays stopped in its copy.
void ActionForStep::CopyFrom(const ActionForStep& from, const Copies& copies) {
    type = from.type;
    isCancelled = from.isCancelled;
    act = type ? type->copy(*from.act, copies) : nullptr;
    sound = from.sound;
}

/// While a list is skipped. Nothing waits then, so that this ends before any other list goes on.
static bool isSkipping = false;
static const Acting::IsCancelled atOnce = [] { return true; };

Task ActionForStep::Do(Acting::IsCancelled isListCancelled) const {
    // Acts that only tell something are left out; the others are played with a condition that says
    // from the start that they are over.
    if (isSkipping) return act && !act->OnlyTells() ? act->Play(atOnce) : Task();
    // Holds `this`, so the step must stay where it is in memory while its act can still ask.
    auto isOver = [this, isListCancelled] { return isCancelled || isListCancelled(); };
    if (!act || (type != &custom && isOver())) return {};
    // The task is dropped: the list never waits for the sound.
    if (sound) sound->Play(isOver);
    const Task task = act->Play(isOver);
    // Kept even if the list does not wait for this act, since `IsTold` asks whether it is still
    // running.
    playing = task;
    return act->wait ? task : Task();
}

Task ActionForStepManager::DoAll(Component& owner, std::reference_wrapper<StepList> list,
                                 std::function<void()> callback) {
    // A running coroutine keeps its arguments, and so this one keeps the clock waiting.
    auto whenDone = [acted = Stage::HoldClockOf(*owner.object), callback = std::move(callback)] {
        if (callback) callback();
    };
    return DoUntil(owner, list, [] { return false; }, std::move(whenDone));
}

Task ActionForStepManager::DoUntil(Waiter& /*owner*/, std::reference_wrapper<StepList> list,
                                   Acting::IsCancelled isCancelled, std::function<void()> callback) {
    auto& steps = list.get();
    // All are cleared before the first step, or `IsAtLast` would still see the last step's flag
    // from an earlier run.
    for (auto& step : steps) step.hasBegun = false;
    for (size_t i = 0; i < steps.size(); ++i) {
        // Set before the wait, so that `IsAtLast` is already right while the last step plays.
        steps[i].hasBegun = true;
        co_await steps[i].Do(isCancelled);
    }
    // Reached in a cancelled list as well: its steps return at once, and the loop runs through to
    // here.
    if (callback) callback();
}

void ActionForStepManager::Skip(Waiter& owner, std::reference_wrapper<StepList> list) {
    // The former value is put back afterwards. If an act skips another list meanwhile, the inner
    // call finds true and leaves true, and the rest of the outer list is still skipped.
    const bool wasSkipping = std::exchange(isSkipping, true);
    DoUntil(owner, list, atOnce);
    isSkipping = wasSkipping;
}

bool ActionForStepManager::IsAtLast(const StepList& list) {
    return list.empty() || (list.back().hasBegun && list.back().IsAtLastStep());
}

bool ActionForStepManager::IsTold(const StepList& list) { return std::ranges::all_of(list, &ActionForStep::IsTold); }

void ActionForStepManager::StopAll(StepList& list) {
    // Only sets flags. An act that is playing learns of it when it next asks its `isOver`.
    for (auto& step : list) step.Stop();
}

}  // namespace Item
