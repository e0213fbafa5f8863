// A chapter that is played from the item bar. It is scaled to the view while it is played, except in its closing comic.
#pragma once

#include "core/items/item_bases.h"
#include "core/views/gameplay_screen.h"
#include "levels/story/story_level.h"

class ItemBarStory : public StoryLevel {
  public:
    std::vector<ContentItemDrag> contentItemDrags;
    Ref<Renderer> ipadTargetCam;  // replaces targetCam on tablets

    void Initialize() override;
    void PlayGame() override;

    FIELDS(ItemBarStory, contentItemDrags, ipadTargetCam)

  protected:
    void OnWon() override { object->SetLocalScale(oldScale); }
    void BeforeEndScene() override { ScaleBack(); }

  private:
    Task ScaleBack();

    Vector2 oldScale{1, 1};
};

/// A target for an entry of the item bar, with a step list.
class VM_10_ItemDrop : public Item::ItemDropBase {
  public:
    Item::StepList DropInActions;
    Ref<Object> standIn;  // the entry's double in the scene; appears where the entry was let go

    FIELDS(VM_10_ItemDrop, DropInActions, standIn)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;
};
