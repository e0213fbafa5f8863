// Words that a touched thing says about itself (see views/pieces/tip.yaml). They leave after a while, and with the view
// that they belong to.
#pragma once

#include "engine/scene/description.h"

class Tip : public Component {
  public:
    float seconds = 4;

    /// In place of the one told before.
    void Tell();
    void OnEnable() override;
    void OnDisable() override;

    FIELDS(Tip, seconds)
    OPERATIONS(Tip, Tell)

  private:
    static inline Ref<Tip> last;
};
