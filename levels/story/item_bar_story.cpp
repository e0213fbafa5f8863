#include "levels/story/item_bar_story.h"

#include "core/scenery/cam_ctrl.h"
#include "engine/screen/input.h"
#include "sdk/foundation/sdk_util.h"

void ItemBarStory::Initialize() {
    StoryLevel::Initialize();
    if (ipadTargetCam && SdkUtil::isiPad()) targetCam = ipadTargetCam;
}

void ItemBarStory::PlayGame() {
    StoryLevel::PlayGame();
    isScaleLevel = true;
    if (auto camera = CamCtrl::Instance; camera && targetCam) camera->ScaleLevelToFitCamera(*targetCam, *object);
    oldScale = object->LocalScale();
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
