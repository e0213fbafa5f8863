/*
 * Picks the camera target at setup, fits the level to it when play starts, and goes back to scale
 * 1 behind the closing comic.
 */
#include "levels/story/item_bar_story.h"

#include "core/scenery/cam_ctrl.h"
#include "engine/screen/input.h"
#include "engine/widgets/widget.h"
#include "sdk/foundation/sdk_util.h"

void ItemBarStory::Initialize() {
    StoryLevel::Initialize();
    if (ipadTargetCam && SdkUtil::isiPad()) targetCam = ipadTargetCam;
}

void ItemBarStory::PlayGame() {
    StoryLevel::PlayGame();
    isScaleLevel = true;
    if (auto camera = CamCtrl::Instance; camera && targetCam) camera->ScaleLevelToFitCamera(*targetCam, *object);
    // Read after the fit, because this is the scale that OnWon restores.
    oldScale = object->LocalScale();
}

/// Unseen: the ending's last picture stays until the comic has covered it.
Task ItemBarStory::ScaleBack() {
    // BeforeEndScene runs ahead of the comic's Init and ShowCutScene, so the first look at its
    // alpha has to wait a frame.
    co_await NextFrame();
    const auto comic = endScene ? endScene->Get<CanvasGroup>() : nullptr;
    while (comic && comic->alpha < 1) co_await NextFrame();
    // Without a closing comic, FinishLevel has already run during the awaited frame.
    if (!IsCompleted()) object->SetLocalScale({1, 1});
}

void VM_10_ItemDrop::OnMatch(Item::NumberedDrag&) {
    if (standIn) {
        standIn->SetPosition(input.PointerInWorld());
        standIn->Show();
    }
    Item::ActionForStepManager::DoAll(*this, DropInActions);
}

COMPONENT(ItemBarStory, StoryLevel)
COMPONENT(VM_10_ItemDrop, Item::ItemDropBase)
