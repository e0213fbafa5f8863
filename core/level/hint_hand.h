// The tutorial hand shows the step of a hint that the player has read, until that is done. Once the whole solution was
// opened, it shows each next step to who seems to be at a loss.
#pragma once

#include "core/touch/hint_source.h"

class Level;

class HintHand {
  public:
    /// Every frame.
    void Update(Level& level, const std::vector<HintSource*>& sources);
    /// Until the next one; an empty one hides the hand.
    void Show(const HandMove& move);

  private:
    HandMove FindMove(Level& level, const std::vector<HintSource*>& sources) const;

    HandMove shown;
    double touchedAt = 0;
};
