// Scripted reactions without code: trees of steps, authored in data, that can be done and undone.
//
//     rootProcessor:
//       - HideGameObjectProcessor: Curtain
//       - MoveObjectProcessor: {target: Sun, moveLocalY: 3, duration: 1}
//       - DelayProcessor: {delay: 1, processors: [PlaySharedSoundProcessor: yeah, SaveCheckpointProcessor]}
//       - FinalShow                      # the tree on another object
//       - Fly: [Cup, Shelf]              # an act, as in step lists
//       - Door.Open: 2                   # anything else is a call, as in step lists
//
// A tree runs to its end inside one call; what a step starts, such as a tween, runs on after that.
#pragma once

#include <vector>

#include "engine/scene/description.h"

namespace Processable {

class Processor : public Component {
  public:
    /// Records the state that Undo restores. May be called again.
    virtual void Initialize() = 0;
    virtual void Do() = 0;
    virtual void Undo() = 0;

    /// The object on which it is authored.
    Object& Host() const;

    OPERATIONS(Processor, Do, Undo)
};

using Processors = std::vector<Ref<Processor>>;
/// Visits them in order, each with its descendants; null entries are skipped.
void ForEach(const Processors& processors, void (Processor::*operation)());

/// A list of steps. They are initialised when its object wakes, and again with every tree around it.
class RootProcessor : public Processor {
  public:
    Processors doProcessors;

    void Awake() override { Initialize(); }
    void Initialize() override { ForEach(doProcessors, &Processor::Initialize); }
    void Do() override { ForEach(doProcessors, &Processor::Do); }
    void Undo() override { ForEach(doProcessors, &Processor::Undo); }

    FIELDS(RootProcessor, doProcessors)
};

/// Base of the processors that have no state to record or restore.
class DoOnlyProcessor : public Processor {
  public:
    void Initialize() override {}
    void Undo() override {}
};

/// Driven by a progress value from 0 to 1.
class ProgressProcessor : public Processor {
  public:
    using Processor::Do;
    virtual void Do(float progress) = 0;
};

/// Builds a processor that is authored inline, on the object being read; a list becomes a tree of class `root`. `find`
/// takes one that stands on another object.
Processor* ReadProcessor(Reader& reader, const Data& data, const std::type_info& root,
                         Processor* (*find)(const Reader& reader, const Data& data));

}  // namespace Processable

template <std::derived_from<Processable::Processor> T>
void ReadValue(Reader& reader, const Data& data, Ref<T>& value) {
    constexpr bool isAnyKind = std::is_same_v<T, Processable::Processor>;
    auto read = Processable::ReadProcessor(
        reader, data, isAnyKind ? typeid(Processable::RootProcessor) : typeid(T),
        [](const Reader& from, const Data& name) -> Processable::Processor* { return from.FindComponent<T>(name); });
    value = dynamic_cast<T*>(read);
    if (read && !value) Reader::Problem(data, "a processor of another kind is expected here");
}
