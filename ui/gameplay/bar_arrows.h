// Arrows at the ends of a bar or a page, shown where it can scroll further; a tap scrolls there.
#pragma once

#include "engine/widgets/scroll_view.h"

class BarArrows : public Component {
  public:
    Ref<ScrollView> strip;
    Ref<Object> toStart, toEnd;

    void GoTo(float end);
    void LateUpdate() override;

    FIELDS(BarArrows, strip, toStart, toEnd)
    REQUIRED(BarArrows, strip, toStart, toEnd)
    OPERATIONS(BarArrows, GoTo)

  private:
    float Position() const;  // from 0 at the start to 1 at the end
};
