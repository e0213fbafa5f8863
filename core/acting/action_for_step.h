// Step lists: sequences of acts, authored in data.
//
//     DragDoneActions:
//       - PlayNormalSound: splash        # an act: see core/acting/act.h
//       - ShowObject: Ripples
//       - Delay: 0.4
//       - Fly: [Cup, Shelf, sound: whoosh]   # any act can begin with a sound
//       - AddPoint                       # anything else is a call: of the level itself,
//       - Door.Open                      # or of a named object
#pragma once

#include <functional>
#include <vector>

#include "core/acting/act.h"

namespace Item {

/// One act in a list; a copied tree gets its own.
class ActionForStep {
  public:
    /// Null while there is nothing to do.
    using TypeOfAction = const Acting::ActKind*;
    TypeOfAction type = nullptr;
    bool hasBegun = false;  // since its list was last started

    ActionForStep() = default;
    /// A step built in code: runs the call, then waits so many seconds of real time. It runs even in a cancelled list.
    ActionForStep(std::function<void()> _do, float seconds);

    /// Ends when the list may go on. `isListCancelled` may cut it short.
    Task Do(Acting::IsCancelled isListCancelled = [] { return false; }) const;
    void Stop() { isCancelled = true; }
    bool IsCancelled() const { return isCancelled; }
    bool IsAtLastStep() const { return !act || act->IsAtLastStep(); }
    bool IsTold() const { return !act || act->IsTold(playing.IsRunning()); }

    void Read(Reader& reader, const Data& data);
    void CopyFrom(const ActionForStep& from, const Copies& copies);

  private:
    std::shared_ptr<Acting::Act> sound, act;
    mutable Handle playing;
    bool isCancelled = false;  // permanent
};
using StepList = std::vector<ActionForStep>;

namespace ActionForStepManager {
/// Runs the steps in order as a Task of the component: it is cancelled when that is destroyed, not when it is hidden.
/// Steps up to the first wait run inside this call. The list must outlive the component.
Task DoAll(Component& owner, std::reference_wrapper<StepList> list, std::function<void()> callback = {});
/// The same, and every step counts as stopped once `isCancelled` says so.
Task DoUntil(Waiter& owner, std::reference_wrapper<StepList> list, Acting::IsCancelled isCancelled,
             std::function<void()> callback = {});
/// Jumps to where the list leads, without a sound or a word: for what is put right while nobody looks.
void Skip(Waiter& owner, std::reference_wrapper<StepList> list);
/// Whether its last step has begun, and the last one of that, where it is made of steps.
bool IsAtLast(const StepList& list);
/// Whether the lists that it has set going are over too, except where they only repeat something.
bool IsTold(const StepList& list);
/// Permanently: the list never plays again.
void StopAll(StepList& list);
}  // namespace ActionForStepManager

}  // namespace Item
