// Processors that run others: in turn, later, again and again, or on a condition; and the marks that conditions read.
#pragma once

#include "core/acting/condition.h"
#include "core/acting/processor.h"

namespace Processable {

// A drop target's results, chosen by the dropped item's key

class ResultProcessor : public RootProcessor {
  public:
    int Key = 0;
    bool HasResult = false;  // it has been chosen

    /// True once for its key.
    virtual bool GetResult(int key);

    FIELDS(ResultProcessor, Key)
};
class SuccessProcessor : public ResultProcessor {};
class FailProcessor : public ResultProcessor {};

/// Succeeds every time.
class LoopSuccessProcessor : public SuccessProcessor {
  public:
    void Do() override;
    bool GetResult(int key) override { return HasResult = key == Key; }
};

class WinProcessor : public RootProcessor {};
class LoseProcessor : public RootProcessor {};

// Marks

/// A step of the level, which is won when all are done.
class SaveCheckpointProcessor : public Processor, public Acting::Doable {
  public:
    bool IsCompleted = false;

    void Initialize() override {}
    void Do() override;
    void Undo() override { IsCompleted = false; }
    bool IsDone() const override { return IsCompleted; }
};

/// Read by CheckCollectPointsProcessor alone.
class SaveCollectPointProcessor : public Processor {
  public:
    bool IsCollected = false;

    void Initialize() override {}
    void Do() override { IsCollected = true; }
    void Undo() override { IsCollected = false; }
};

class NotifyLoseLevelProcessor : public DoOnlyProcessor {
  public:
    void Do() override;
};

using Checkpoints = std::vector<Ref<SaveCheckpointProcessor>>;
/// True for an empty list.
bool AreAllCompleted(const Checkpoints& checkpoints);

// Conditions

/// Matches only while one of its checkpoints is still open.
class CheckCompleteAllLoseProcessor : public FailProcessor {
  public:
    Checkpoints saveCheckpointProcessors;

    bool GetResult(int key) override;

    FIELDS(CheckCompleteAllLoseProcessor, saveCheckpointProcessors)
};

/// Runs once, the first time after all its checkpoints are complete.
class CheckSavePointConditionProcessor : public ResultProcessor {
  public:
    Checkpoints saveCheckpointProcessors;

    void Initialize() override {}
    void Do() override;
    void Undo() override {}

    FIELDS(CheckSavePointConditionProcessor, saveCheckpointProcessors)

  protected:
    using ResultProcessor::GetResult;
    virtual bool GetResult();
};

/// Base of those that run their steps on a condition. Undo is unconditional.
class ConditionProcessor : public Processor {
  public:
    bool isReverseCondition = false;

    void Initialize() override {}
    void Do() override;
    void Undo() override { ForEach(Steps(), &Processor::Undo); }

    FIELDS(ConditionProcessor, isReverseCondition)

  protected:
    virtual bool Holds() const = 0;
    virtual const Processors& Steps() const = 0;
};

/// Runs when all points are collected.
class CheckCollectPointsProcessor : public ConditionProcessor {
  public:
    Processors doProcessors;
    std::vector<Ref<SaveCollectPointProcessor>> collectPoints;

    void Awake() override { ForEach(doProcessors, &Processor::Initialize); }

    FIELDS(CheckCollectPointsProcessor, doProcessors, collectPoints)

  protected:
    bool Holds() const override;
    const Processors& Steps() const override { return doProcessors; }
};

/// Runs when one of the objects is active.
class CheckAnyGameObjectsIsActivatedProcessor : public ConditionProcessor {
  public:
    std::vector<Ref<Object>> gameObjects;
    Processors processors;

    FIELDS(CheckAnyGameObjectsIsActivatedProcessor, gameObjects, processors)

  protected:
    bool Holds() const override;
    const Processors& Steps() const override { return processors; }
};

/// Runs the first processor whose object is active, or all such.
class DoActivatedProcessorsProcessor : public DoOnlyProcessor {
  public:
    Processors otherProcessors;
    bool doMany = false;

    void Do() override;

    FIELDS(DoActivatedProcessorsProcessor, otherProcessors, doMany)
};

/// One branch, then the other, in turn.
class SwitchingProcessor : public RootProcessor {
  public:
    bool defaultState = false;
    Ref<RootProcessor> falseStateProcessor, trueStateProcessor;

    void Initialize() override;
    void Do() override;

    FIELDS(SwitchingProcessor, defaultState, falseStateProcessor, trueStateProcessor)

  private:
    bool state = false;
};

// Time

/// Starts by itself when it is first shown.
class LoopProcessor : public RootProcessor {
  public:
    int maxAmount = 0;  // repetitions; 0 for ever
    float time = 0;     // seconds between them

    void Initialize() override;
    void Update() override;

    FIELDS(LoopProcessor, maxAmount, time)

  private:
    int count = 0;
    float timer = 0;
    bool stop = false;
};

/// Runs its steps after a delay; another call restarts the delay.
class DelayProcessor : public Processor {
  public:
    float delay = 0;
    Processors processors;
    bool enableDelayUndo = false;  // Undo is delayed too, and cancels a pending Do

    void Initialize() override { ForEach(processors, &Processor::Initialize); }
    void Do() override;
    void Undo() override;
    virtual void DelayDo() { ForEach(processors, &Processor::Do); }
    virtual void DelayUndo() { ForEach(processors, &Processor::Undo); }
    void SetTimeDelay(float value) { delay = value; }

    FIELDS(DelayProcessor, delay, processors, enableDelayUndo)
    OPERATIONS(DelayProcessor, SetTimeDelay)
};

/// Runs its steps after a delay, once for every call.
class DelayActionProcessors : public DoOnlyProcessor {
  public:
    float durtion = 0;
    Processors processors;

    void Do() override;

    FIELDS(DelayActionProcessors, durtion, processors)
};

class DoOnAwakeProcessor : public Processor {
  public:
    Ref<Processor> anyProcessor;

    void Awake() override { Initialize(); }
    void Initialize() override;
    void Do() override;
    void Undo() override;

    FIELDS(DoOnAwakeProcessor, anyProcessor)
};

/// Any operations that data can call.
class DoBoundActionProcessor : public DoOnlyProcessor {
  public:
    Calls action;

    void Do() override { action(); }

    FIELDS(DoBoundActionProcessor, action)
};

}  // namespace Processable

/// Runs when its checkpoints are complete and an object is active.
class CheckSaveCheckpointAndGameObjectConditionProcessor : public Processable::CheckSavePointConditionProcessor {
  public:
    Ref<Object> targetGameObject;

    FIELDS(CheckSaveCheckpointAndGameObjectConditionProcessor, targetGameObject)

  protected:
    bool GetResult() override;
};
