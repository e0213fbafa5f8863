// The interface's button sounds.
#pragma once

#include "core/audio/audio_ctrl.h"

namespace UISounds {

inline void Tap() { AudioCtrl::Instance().PlayUIOneShot("ui_button_tap", 0.75f); }
inline void Close() { AudioCtrl::Instance().PlayUIOneShot("ui_popup_close", 0.75f); }

}  // namespace UISounds
