// Base of the acts that change one object over some time.
#pragma once

#include "core/acting/act.h"
#include "core/touch/input_lock.h"
#include "engine/animation/tween.h"

namespace Acting {

/// On a thing that vanishes: whether something has shown it again meanwhile.
class Vanishing : public Component {
  public:
    bool isCalledBack = false;
};
void Show(Object& thing);

class ObjectAct : public Act {
  public:
    Ref<Object> what;
    float time = 0.4f;  // seconds
    Ease ease = Ease::InOutQuad;

  protected:
    /// Shows the object. An item that a drop has used up comes back where it was let go, and cannot be dragged again.
    void Reveal() const;
    /// The same for an act that changes a thing where it is: what was seen before and is hidden now stays hidden.
    void RevealIfNew() const;
    void TakeFromFinger() const;
    /// While it is on its way, or about to be gone.
    InputLock KeepFromFingers() const;
    /// Waits for `seconds`, also where a newer tween takes over, so that the rest of the list is never lost.
    /// `atEnd` is called only if this tween reaches its end. The lock ends with the wait.
    Task Await(Tween tween, float seconds, IsCancelled isCancelled, std::function<void()> atEnd = {},
               InputLock lock = {});
};

}  // namespace Acting
