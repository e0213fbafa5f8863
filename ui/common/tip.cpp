/*
 * Hides a told tip after its seconds; telling hides the last one first, even itself, restarting
 * the time.
 */
#include "ui/common/tip.h"

#include "engine/scene/object.h"

void Tip::Tell() {
    if (last) last->object->Hide();
    last = this;
    object->Show();
}

void Tip::OnEnable() {
    CancelCalls("Leave");
    After("Leave", seconds, [this] { object->Hide(); });
}
void Tip::OnDisable() { object->Hide(); }

COMPONENT(Tip, Component)
