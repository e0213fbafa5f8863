// Level/Level57
#include "core/characters/speaker.h"
#include "core/items/step_items.h"
#include "core/level/staged_level.h"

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
    bool bubblesStay = true;  // hers and those of the things, until the thing is taken; else as long as the voice

    void Initialize(Level& owner) override {
        ItemDrop::Initialize(owner);
        bubblesCtrl->object->Hide();
    }
    bool Accepts(const BaseDraggableObject& thing) const override {
        return Item::NumberOf(thing) == firstItemId || (canUseAnotherItem && ItemDrop::Accepts(thing));
    }
    void OnRefused(BaseDraggableObject& thing) override {
        if (ItemDrop::Accepts(thing)) Show(*bubblesCtrl, contentBubble);
    }
    void Show(BubblesCtrl& bubble, const ContentBubble& content) const {
        const auto seconds = bubblesStay ? std::optional(0.f) : std::nullopt;
        Speaker::Of(*bubble.object).Say(content, seconds);
    }

    FIELDS(Level57_GirlDrop, firstItemId, bubblesCtrl, contentBubble, bubblesStay)
    REQUIRED(Level57_GirlDrop, bubblesCtrl)

  protected:
    bool Take(Item::NumberedDrag& thing) override {
        if (thing.CheckMatchId(firstItemId)) {
            canUseAnotherItem = true;
            bubblesCtrl->object->Hide();
        }
        return ItemDrop::Take(thing);
    }
};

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
    void OnCameBack() override {
        ItemDrag::OnCameBack();
        if (drop->canUseAnotherItem) drop->Show(*bubblesCtrl, contentBubble);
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
