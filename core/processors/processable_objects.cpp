/*
 * Runs processor trees in answer to taps, swipes, drags, drops and rubbing. Items and targets are
 * matched by an integer key: Accepts tells whether a target would take an item, while DropIn
 * chooses a result and runs it. Targets with their own order override the choice in CheckSuccess
 * and, where needed, the running in ProcessSuccess. A rubbable adds up movement in OnRub between
 * BeginRub and EndRub until it completes once.
 */
#include "core/processors/processable_objects.h"

#include <algorithm>

#include "core/processors/scene_processors.h"
#include "core/touch/reactions.h"
#include "engine/platform/device.h"
#include "engine/screen/input.h"

using Processable::ProcessableDraggableObject;
using Processable::SuccessProcessor;

namespace Processable {

static void Do(const Ref<RootProcessor>& tree) {
    if (tree) tree->Do();
}

// Tap and swipe

void ProcessableTapInteractObject::TapOn() { Processable::Do(rootProcessor); }

bool ProcessableSwipeObject::IsCorrectSwipe() const {
    // Without this, None would fall through to the horizontal check and could be compared with a
    // None from there.
    if (swipeDirection == SwipeDirection::None) return false;
    const bool isUpright = swipeDirection == SwipeDirection::Up || swipeDirection == SwipeDirection::Down;
    const bool isCorrect = swipeDirection == (isUpright ? CheckVerticalSwipe() : CheckHorizontalSwipe());
    const Vector2 way = beginPosition - endPosition;
    LogDebug(Format(isUpright ? "Swipe Result: {0}, difY: {1}" : "Swipe Result: {0}, difX: {1}",
                    isCorrect ? "True" : "False", isUpright ? way.y : way.x));
    return isCorrect;
}
void ProcessableSwipeObject::SuccessSwipe() {
    BaseSwipeableObject::SuccessSwipe();
    Processable::Do(rootProcessor);
}

// Drag

void ProcessableDraggableObject::Awake() {
    // Set before the base wakes, so that its Awake already finds the child as the thing to
    // display.
    if (moveObject) displayObject = moveObject;
    BaseDraggableObject::Awake();
}
void ProcessableDraggableObject::BeginDrag() {
    BaseDraggableObject::BeginDrag();
    Processable::Do(rootProcessor);
}
void ProcessableDraggableObject::ResetDrag() {
    BaseDraggableObject::ResetDrag();
    if (rootProcessor) rootProcessor->Undo();
    // The child returns to the origin of its parent, wherever the drag left it.
    if (moveObject) moveObject->SetLocalPosition({});
}

// Drop

bool ProcessableDroppableObject::CheckKey(int key) const {
    auto first = [key](auto& results) {
        return std::find_if(results.begin(), results.end(), [&](auto& one) { return one && one->Key == key; });
    };
    // The first success with the key settles the answer. Failures are asked only when no success
    // has that key, which is the reverse of the order in DropIn.
    if (auto success = first(successProcessors); success != successProcessors.end()) return !(*success)->HasResult;
    auto fail = first(failProcessors);
    return fail != failProcessors.end() && !(*fail)->HasResult;
}

bool ProcessableDroppableObject::Accepts(const BaseDraggableObject& dropped) const {
    auto item = dynamic_cast<const ProcessableDraggableObject*>(&dropped);
    return item && CheckKey(item->Key);
}

template <class Result>
static Result* Choose(const std::vector<Ref<Result>>& results, int key) {
    // Unlike CheckKey, this goes on past a result that has the key but whose GetResult declines,
    // and takes the next one that agrees.
    for (auto& result : results)
        if (result && result->GetResult(key)) return result.Get();
    return nullptr;
}
SuccessProcessor* ProcessableDroppableObject::CheckSuccess(int key) { return Choose(successProcessors, key); }

SuccessProcessor* ProcessableDroppableObject::SuccessAt(int index) const {
    // The sign is tested before the cast, since a negative index would become a huge size_t. An
    // empty list asked for its last entry passes -1 and gets nullptr.
    return index >= 0 && size_t(index) < successProcessors.size() ? successProcessors[size_t(index)].Get() : nullptr;
}

// Returns true only when a result ran. The base takes the item in before the result's processors
// start. An item without a match is told to stay there, and one that is no
// ProcessableDraggableObject is refused untouched.
bool ProcessableDroppableObject::DropIn(BaseDraggableObject& dropped) {
    auto item = dynamic_cast<ProcessableDraggableObject*>(&dropped);
    if (!item) return false;
    if (auto fail = Choose(failProcessors, item->Key)) {
        BaseDroppableObject::DropIn(dropped);
        fail->Do();
    } else if (auto success = CheckSuccess(item->Key)) {
        BaseDroppableObject::DropIn(dropped);
        ProcessSuccess(*success);
    } else {
        item->StayThere();
        return false;
    }
    return true;
}

}  // namespace Processable

// Targets with an order of their own

SuccessProcessor* ProcessableDroppableLv_2::CheckSuccess(int key) {
    // Each call moves index on, so ask only once per drop. It starts at -1: the first item with
    // key 0 or 1 gets entry 0, the second entry 1. Key 8 gets the last entry whatever the count,
    // and past the end the drop is refused.
    if (key == 0 || key == 1) return SuccessAt(++index);
    return key == 8 ? SuccessAt(int(successProcessors.size()) - 1) : nullptr;
}
void ProcessableDroppableLv_2::ProcessSuccess(SuccessProcessor& result) {
    const Vector2 finger = input.PointerInWorld();
    if (&result.Host() == result.object) {
        result.object->SetPosition(finger);
    } else {
        // A result written in place has no object that is seen: what it shows goes there instead.
        for (auto& step : result.doProcessors) {
            auto show = dynamic_cast<Processable::ShowGameObjectProcessor*>(step.Get());
            // HideGameObjectProcessor derives from the showing one, so the first cast accepts it
            // too; what is to be hidden must not be moved.
            if (!show || dynamic_cast<Processable::HideGameObjectProcessor*>(show)) continue;
            if (auto shown = show->target.Of(show->Host())) shown->SetPosition(finger);
        }
    }
    // Runs after the placing, so that what it shows appears at the finger at once.
    result.Do();
}

SuccessProcessor* ProcessableDroppableTrashLv_2::CheckSuccess(int key) {
    // Two counters share one list. Keys 0 and 1 start from 2, so their first item gets entry 3 and
    // the next entry 4; keys 3 to 5 start from -1 and get entries 0, 1 and 2 in turn.
    if (key == 0 || key == 1) return SuccessAt(++indexBin);
    if (key >= 3 && key <= 5) return SuccessAt(++indexPaper);
    return key == 8 ? SuccessAt(int(successProcessors.size()) - 1) : nullptr;
}

SuccessProcessor* ProcessableDroppableSpecial::CheckSuccess(int key) {
    // The base only decides whether the key matches; the entry it finds is not the one that runs.
    // With index 0, a match at entry 2 still runs entry 0.
    return ProcessableDroppableObject::CheckSuccess(key) ? SuccessAt(index) : nullptr;
}
void ProcessableDroppableSpecial::ProcessSuccess(SuccessProcessor& result) {
    result.Do();
    // Moves on only after a success has run, so a refused drop does not skip an entry.
    ++index;
}

// Rub

void ProcessableRubbableObject::Awake() {
    BaseInteractableObject::Awake();
    BeTouchable(InteractionType::Rub);
    auto sound = Get<CustomizedLoopSoundProcessor>();
    if (!sound) return;
    OnStart.Add(sound, &CustomizedLoopSoundProcessor::Play);
    OnStop.Add(sound, &CustomizedLoopSoundProcessor::Stop);
    // Completion silences the loop while the finger may still be down. EndRub stops it again
    // later, which does nothing then.
    OnComplete.Add(sound, &CustomizedLoopSoundProcessor::Stop);
}

void ProcessableRubbableObject::SetDraggedObject(ProcessableDraggableObject& tool) {
    if (CheckKey(tool.Key)) processableDraggableObject = &tool;
}

void ProcessableRubbableObject::SetProgress(float part) {
    progress = part;
    for (auto& processor : progressProcessors)
        if (processor) processor->Do(part);
}

void ProcessableRubbableObject::BeginRub() {
    IsBeingRub = true;
    // Without resetOnLoseFocus the distance of earlier strokes is kept and this one adds to it.
    if (resetOnLoseFocus) sqrRubDistance = 0;
    OnStart();
}

void ProcessableRubbableObject::OnRub(Vector2 screen) {
    constexpr float viewHeight = 960;  // of the pixels that it counts in
    if (IsDone) return;
    if (fxGameObject) fxGameObject->Show();
    // Scales to a view 960 high, so the effort is alike on different screens: on one 1920 high, 40
    // pixels become 20. The exchange stores the new position while handing back the old one.
    const Vector2 step = (screen - std::exchange(lastPosition, screen)) * (viewHeight / device.screenSize.y);
    // Squares are summed step by step: one step of 20 adds 400, two steps of 10 only 200. With
    // requiredRubDistance 100 the goal is 10000, so the step of 20 brings progress to 0.04.
    sqrRubDistance += Dot(step, step);
    float required = requiredRubDistance * requiredRubDistance;
    // A required distance of 0 completes at the first move and avoids dividing by zero.
    SetProgress(required > 0 ? std::min(1.f, sqrRubDistance / required) : 1);
    if (progress < 1) return;
    // Set before the reactions run, so that an OnRub they cause returns at once and EndRub keeps
    // the full progress.
    IsDone = wasUsed = true;
    if (completeProcessor) completeProcessor->Do();
    if (processableDraggableObject) processableDraggableObject->UseUp();
    OnComplete();
    Acting::AnswerUse(*object);
}

void ProcessableRubbableObject::EndRub() {
    IsBeingRub = false;
    if (fxGameObject) fxGameObject->Hide();
    // An unfinished rub falls back to 0 and its progress processors are told so; a finished one
    // stays at 1.
    if (resetOnLoseFocus && !IsDone) {
        sqrRubDistance = 0;
        SetProgress(0);
    }
    OnStop();
}

void CustomizedLoopSoundProcessor::Play() {
    if (audioSource && !audioSource->IsPlaying()) audioSource->Play();
}
void CustomizedLoopSoundProcessor::Stop() {
    if (audioSource && audioSource->IsPlaying()) audioSource->Stop();
}

COMPONENT(Processable::ProcessableTapInteractObject, BaseTappableObject)
COMPONENT(Processable::ProcessableSwipeObject, BaseSwipeableObject)
COMPONENT(Processable::ProcessableDraggableObject, BaseDraggableObject)
COMPONENT(Processable::ProcessableDroppableObject, BaseDroppableObject)
COMPONENT(ProcessableDroppableLv_2, Processable::ProcessableDroppableObject)
COMPONENT(ProcessableDroppableTrashLv_2, Processable::ProcessableDroppableObject)
COMPONENT(ProcessableDroppableSpecial, Processable::ProcessableDroppableObject)
COMPONENT(ProcessableRubbableObject, BaseInteractableObject)
COMPONENT(CustomizedLoopSoundProcessor, Component)
