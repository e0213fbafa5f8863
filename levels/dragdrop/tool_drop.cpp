/*
 * Shows a tool working on its target, then clears what lay over it. A match starts
 * DebrisDrop::Clear, which plays the tool for a second, opens the covered collider and slides the
 * content away. OnBroken therefore runs before that slide and OnUncovered after it.
 */
#include "levels/dragdrop/tool_drop.h"

#include "core/audio/audio_ctrl.h"
#include "engine/animation/tween.h"

namespace DragDrop {

Task Slap(Waiter& /*target*/, Ref<Object> slipper, Ref<Particles> smoke) {
    constexpr float beat = 0.2f;
    slipper->Show();
    AudioCtrl::Instance().PlayOneShot("slap");
    co_await Seconds(beat);
    for (int puff = 0; puff < 3; ++puff) {
        smoke->Play();
        co_await Seconds(beat);
    }
    slipper->Hide();
}

void ToolDrop::StartTool(const std::string& parameter) {
    SetTouchable(false);
    animator->object->Show();
    animator->SetBool(parameter, true);
    PlayClip(0);
}

void ToolDrop::PlayClip(size_t index) const {
    // A clip missing from the list stays silent: with one clip, index 1 plays nothing.
    if (index < audioClips.size()) AudioCtrl::Instance().PlayOneShot(audioClips[index]);
}

void DebrisDrop::Initialize(Level& level) {
    ToolDrop::Initialize(level);
    boxDebris->Off();
}

Task DebrisDrop::Clear(InputLock /*busy*/) {
    StartTool("atk");
    co_await Seconds(1);
    animator->object->Hide();
    OnBroken();
    co_await MoveTo(*contentMove, posEnd->Position(), 0.25f).Ease(Ease::Linear);
    PlayClip(1);
    OnUncovered();
}

}  // namespace DragDrop

COMPONENT(DragDrop::ToolDrop, Item::ItemDropBase)
COMPONENT(DragDrop::DebrisDrop, DragDrop::ToolDrop)
