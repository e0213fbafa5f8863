/*
 * Decides whether, when and how often other processors run. Results answer a key or a condition
 * through GetResult and latch HasResult, so that one is not handed out twice, while checkpoints
 * and collect points are flags that the condition classes read. The timed classes turn a call, or
 * the passing of frames, into a later run of their steps. Completing a checkpoint or losing is
 * passed on to the Level found above the processor's object, and without such a level that part is
 * skipped.
 */
#include "core/processors/control_processors.h"

#include <algorithm>

#include "core/level/level.h"

namespace Processable {

// Results

bool ResultProcessor::GetResult(int key) { return key == Key && !std::exchange(HasResult, true); }

// HasResult is cleared after the steps have run, so the result does not stay marked as chosen
// between two drops.
void LoopSuccessProcessor::Do() {
    SuccessProcessor::Do();
    HasResult = false;
}

// Marks

void SaveCheckpointProcessor::Do() {
    // The flag is set before the level is asked, so that its check can already find this step
    // done.
    IsCompleted = true;
    if (auto level = object->GetAbove<Level>()) level->CheckIsCompleted();
}

void NotifyLoseLevelProcessor::Do() {
    auto level = object->GetAbove<Level>();
    // A level that is already ending keeps the result it has. The result is set before
    // TryToFinish, which therefore runs with Lose in place.
    if (!level || level->IsEnding()) return;
    level->SetResult(LevelResult::Lose);
    level->TryToFinish();
}

// Conditions

bool AreAllCompleted(const Checkpoints& checkpoints) {
    // An empty reference counts as completed, so a missing checkpoint cannot block the rest.
    return std::all_of(checkpoints.begin(), checkpoints.end(),
                       [](auto& checkpoint) { return !checkpoint || checkpoint->IsCompleted; });
}

// The assignment inside the condition latches the answer. With Key 3 and one checkpoint open,
// GetResult(3) gives true once and false afterwards. While all are completed HasResult stays
// false, so a later call tests again.
bool CheckCompleteAllLoseProcessor::GetResult(int key) {
    return key == Key && !HasResult && (HasResult = !AreAllCompleted(saveCheckpointProcessors));
}

// Latches only on success: a call made too early leaves HasResult false and can be repeated.
bool CheckSavePointConditionProcessor::GetResult() {
    return !HasResult && (HasResult = AreAllCompleted(saveCheckpointProcessors));
}
// GetResult is virtual, so a subclass can add its own condition and keep this Do.
void CheckSavePointConditionProcessor::Do() {
    if (GetResult()) ResultProcessor::Do();
}

void ConditionProcessor::Do() {
    // The comparison acts as an exclusive or: with isReverseCondition set, the steps run exactly
    // when Holds() is false.
    if (Holds() != isReverseCondition) ForEach(Steps(), &Processor::Do);
}

// True for an empty list, and empty references are passed over.
bool CheckCollectPointsProcessor::Holds() const {
    return std::all_of(collectPoints.begin(), collectPoints.end(),
                       [](auto& point) { return !point || point->IsCollected; });
}
// False for an empty list, unlike the test for collect points.
bool CheckAnyGameObjectsIsActivatedProcessor::Holds() const {
    return std::any_of(gameObjects.begin(), gameObjects.end(), [](auto& one) { return one && one->IsActive(); });
}

void DoActivatedProcessorsProcessor::Do() {
    for (auto& processor : otherProcessors) {
        // Entries that are empty or inactive do not use up the single run: with doMany false and
        // the first of three inactive, the second runs if it is active, and the third is not
        // reached.
        if (!processor || !processor->object->IsActive()) continue;
        processor->Do();
        if (!doMany) return;
    }
}

void SwitchingProcessor::Initialize() {
    RootProcessor::Initialize();
    state = defaultState;
}
void SwitchingProcessor::Do() {
    // The branch is picked before the flip. With defaultState false the calls run the false
    // branch, then the true one, then the false one again. A missing branch still takes its turn,
    // and the base Do follows on every call.
    auto& branch = state ? trueStateProcessor : falseStateProcessor;
    if (branch) branch->Do();
    state = !state;
    RootProcessor::Do();
}

// Time

void LoopProcessor::Initialize() {
    count = 0;
    timer = 0;
    stop = false;
}
void LoopProcessor::Update() {
    if (stop) return;
    timer += gameTime.delta;
    if (timer < time) return;
    // The excess over the interval is dropped, so there is at most one run per Update, and a time
    // of 0 gives one on each Update.
    timer = 0;
    // count is at least 1 here, so a maxAmount of 0 is not matched. With 3, the third pass sets
    // stop and still runs Do. Since stop is set before Do, steps that call Initialize can start
    // the loop anew.
    stop = ++count == maxAmount;
    Do();
}

void DelayProcessor::Do() {
    if (delay <= 0) return DelayDo();
    // Dropping the pending call first is what makes a repeated Do restart the delay instead of
    // adding a second run. The lambda holds the value from HoldClockOf for as long as the call is
    // pending.
    CancelCalls("DelayDo");
    After("DelayDo", delay, [this, acted = Stage::HoldClockOf(*object)] { DelayDo(); });
}
void DelayProcessor::Undo() {
    if (!enableDelayUndo || delay <= 0) return DelayUndo();
    CancelCalls("DelayDo");
    After("DelayUndo", delay, [this, acted = Stage::HoldClockOf(*object)] { DelayUndo(); });
}

void DelayActionProcessors::Do() {
    // Nothing is cancelled here, so two calls in quick succession run the steps twice.
    After("DelayAction", durtion, [this, acted = Stage::HoldClockOf(*object)] { ForEach(processors, &Processor::Do); });
}

// Initializing also runs the processor, and in that order, so that it is prepared before its Do.
// Awake comes through here too.
void DoOnAwakeProcessor::Initialize() {
    if (anyProcessor) anyProcessor->Initialize();
    Do();
}
void DoOnAwakeProcessor::Do() {
    if (anyProcessor) anyProcessor->Do();
}
void DoOnAwakeProcessor::Undo() {
    if (anyProcessor) anyProcessor->Undo();
}

}  // namespace Processable

bool CheckSaveCheckpointAndGameObjectConditionProcessor::GetResult() {
    // The object is tested first because the base test latches HasResult. In the other order,
    // complete checkpoints with an inactive object would use up the single run.
    return targetGameObject && targetGameObject->IsActive() && CheckSavePointConditionProcessor::GetResult();
}

// The second name is not always the direct C++ base: NotifyLoseLevelProcessor derives from
// DoOnlyProcessor but is listed under Processor.
COMPONENT(Processable::ResultProcessor, Processable::RootProcessor)
COMPONENT(Processable::SuccessProcessor, Processable::ResultProcessor)
COMPONENT(Processable::FailProcessor, Processable::ResultProcessor)
COMPONENT(Processable::LoopSuccessProcessor, Processable::SuccessProcessor)
COMPONENT(Processable::WinProcessor, Processable::RootProcessor)
COMPONENT(Processable::LoseProcessor, Processable::RootProcessor)
COMPONENT(Processable::SaveCheckpointProcessor, Processable::Processor)
COMPONENT(Processable::SaveCollectPointProcessor, Processable::Processor)
COMPONENT(Processable::NotifyLoseLevelProcessor, Processable::Processor)
COMPONENT(Processable::CheckCompleteAllLoseProcessor, Processable::FailProcessor)
COMPONENT(Processable::CheckSavePointConditionProcessor, Processable::ResultProcessor)
COMPONENT(CheckSaveCheckpointAndGameObjectConditionProcessor, Processable::CheckSavePointConditionProcessor)
COMPONENT(Processable::ConditionProcessor, Processable::Processor)
COMPONENT(Processable::CheckCollectPointsProcessor, Processable::ConditionProcessor)
COMPONENT(Processable::CheckAnyGameObjectsIsActivatedProcessor, Processable::ConditionProcessor)
COMPONENT(Processable::DoActivatedProcessorsProcessor, Processable::Processor)
COMPONENT(Processable::SwitchingProcessor, Processable::RootProcessor)
COMPONENT(Processable::LoopProcessor, Processable::RootProcessor)
COMPONENT(Processable::DelayProcessor, Processable::Processor)
COMPONENT(Processable::DelayActionProcessors, Processable::Processor)
COMPONENT(Processable::DoOnAwakeProcessor, Processable::Processor)
COMPONENT(Processable::DoBoundActionProcessor, Processable::Processor)
