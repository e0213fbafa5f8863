// A level, as those see it who act on it and need to know no more.
#pragma once

#include <memory>

#include "engine/scene/object.h"

/// Base of every level.
class Stage : public Component {
  public:
    /// Whoever acts something that the player has begun keeps this until it is over. The clock lets it end before it
    /// runs out: it may be the last step, and must not run on into a losing ending. Step lists keep it by themselves.
    std::shared_ptr<const void> HoldClock() const { return clockHold; }
    /// The same for a piece of a level. Nothing outside one.
    static std::shared_ptr<const void> HoldClockOf(const Object& piece) {
        auto stage = piece.GetAbove<Stage>();
        return stage ? stage->HoldClock() : nullptr;
    }

    /// Steps that are counted.
    virtual int Points() const { return 0; }

  protected:
    bool IsClockHeld() const { return clockHold.use_count() > 1; }

  private:
    std::shared_ptr<const void> clockHold = std::make_shared<int>();
};
