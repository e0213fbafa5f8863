#include "core/characters/bubbles_ctrl.h"
#include "core/items/step_items.h"
#include "core/level/staged_level.h"

namespace {

void ShowBubble(BubblesCtrl& bubble, const ContentBubble& content) {
    bubble.object->Hide();  // showing it again replays its pop
    bubble.object->Show();
    bubble.SetInfo(content, 0, true, true);
}

}  // namespace

class Level_57 : public StagedLevel {
  public:
    Level_57() { levelLength = 8; }
};

/// Refuses everything that is meant for her, with a bubble, until she has had the first item.
class Level57_GirlDrop : public Item::ItemDrop {
  public:
    bool canUseAnotherItem = false;
    int firstItemId = 0;  // the first item's idTarget; it need not be her id
    Ref<BubblesCtrl> bubblesCtrl;
    ContentBubble contentBubble;

    void Initialize(Level& owner) override {
        ItemDrop::Initialize(owner);
        bubblesCtrl->object->Hide();
    }
    void DropIn(BaseDraggableObject& dropped) override;

    FIELDS(Level57_GirlDrop, firstItemId, bubblesCtrl, contentBubble)
    REQUIRED(Level57_GirlDrop, bubblesCtrl)
};

void Level57_GirlDrop::DropIn(BaseDraggableObject& dropped) {
    auto item = dynamic_cast<Item::ItemDrag*>(&dropped);
    if (item && item->CheckMatchId(firstItemId)) {
        canUseAnotherItem = true;
        bubblesCtrl->object->Hide();
    } else if (!item || !item->CheckMatchId(id)) {
        return dropped.ResetDrag();
    } else if (!canUseAnotherItem) {
        dropped.ResetDrag();
        return ShowBubble(*bubblesCtrl, contentBubble);
    }
    BaseDroppableObject::DropIn(dropped);
    item->ActionEnd();
    Item::ActionForStepManager::DoAll(*this, DropInActions);
}

/// Complains in its own bubble when it is put back after she has had the first item.
class Level57_GirlDrag : public Item::ItemDrag {
  public:
    Ref<Level57_GirlDrop> drop;
    Ref<BubblesCtrl> bubblesCtrl;
    ContentBubble contentBubble;

    void Initialize(Level& owner) override {
        ItemDrag::Initialize(owner);
        bubblesCtrl->object->Hide();
    }
    void ResetDrag() override {
        ItemDrag::ResetDrag();
        if (drop->canUseAnotherItem && !IsCancelled()) ShowBubble(*bubblesCtrl, contentBubble);
    }
    void ActionEnd() override {
        bubblesCtrl->object->Hide();
        SetPassHint();
        Item::ActionForStepManager::DoAll(*this, DragDoneActions, [this] {
            if (displayObject && &*displayObject != object) displayObject->SetLocalPosition({});
        });
    }

    FIELDS(Level57_GirlDrag, drop, bubblesCtrl, contentBubble)
    REQUIRED(Level57_GirlDrag, drop, bubblesCtrl)
};

COMPONENT(Level_57, StagedLevel)
COMPONENT(Level57_GirlDrop, Item::ItemDrop)
COMPONENT(Level57_GirlDrag, Item::ItemDrag)
