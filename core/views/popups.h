// Interfaces of the popups that the core opens.
#pragma once

#include "core/player/data_ctrl.h"
#include "core/views/hint.h"

class LoadingPopup {
  public:
    virtual ~LoadingPopup() = default;
    /// A negative time selects the authored one. Without autoFadeOut it waits for FadeOut.
    virtual void Begin(float seconds, bool autoFadeOut) = 0;
    virtual void FadeOut() = 0;
};

/// The win or lose popup.
class ResultPopup {
  public:
    virtual ~ResultPopup() = default;
    virtual void SetDataOfLevel(const DataOfLevel& level) = 0;
    virtual void SetStars(int /*stars*/) {}
    virtual void SetFinalMessage(const FinalMessage& message) = 0;
};
