// What core asks of popups that it opens itself.
#pragma once

#include "core/level/hint.h"
#include "core/player/data_ctrl.h"

class LoadingPopup {
  public:
    virtual ~LoadingPopup() = default;
    /// Below 0 seconds: its own time. Without autoFadeOut it waits for FadeOut.
    virtual void Begin(float seconds, bool autoFadeOut) = 0;
    virtual void FadeOut() = 0;
};

/// Won or lost.
class ResultPopup {
  public:
    virtual ~ResultPopup() = default;
    virtual void SetDataOfLevel(const DataOfLevel& level) = 0;
    virtual void SetStars(int /*stars*/) {}
    virtual void SetFinalMessage(const FinalMessage& message) = 0;
};
