// Level/Level59: An overloaded llama refuses to walk. Whatever is picked up falls as soon as it is let go, wherever
// that is.
#include "core/characters/anim_hander.h"
#include "core/items/item_bases.h"
#include "core/level/level_drag_drop.h"
#include "core/level/screen_pieces.h"
#include "core/scenery/falling.h"
#include "core/touch/interact_handler.h"
#include "engine/animation/tween.h"

class Level_59;

/// In a pile its display object is a child, so that the item can settle while the picture is held.
class ItemDrag_59 : public Item::ItemDragBase {
  public:
    int weight = 10;
    TextKey subTitle;                       // toast as it falls
    std::vector<Ref<ItemDrag_59>> carries;  // the items above it, which drop by its thickness when it is gone
    float thickness = 0;
    Item::StepList fallActions;

    void Initialize(Level& owner) override;
    float Lift() const override { return 0; }
    void ResetDrag() override;
    /// It falls wherever it is let go, but where it was taken up.
    bool OnLetGo() override;
    void ActionEnd() override;

    FIELDS(ItemDrag_59, weight, subTitle, carries, thickness, fallActions)

  private:
    void Settle(float distance);

    LevelOf<Level_59> level{this};
    Vector2 posStart;  // of the display object, local
    float restHeight = 0;
};

/// A wig of several pictures, some of them behind its wearer.
class ItemDragHair_59 : public ItemDrag_59 {
  public:
    std::vector<Ref<Renderer>> listHair;

    void Initialize(Level& owner) override {
        ItemDrag_59::Initialize(owner);
        listLayerStart.clear();
        for (auto& part : listHair) listLayerStart.push_back(part->Order());
    }
    void BeginDrag() override {
        ItemDrag_59::BeginDrag();
        Raise();
    }
    void EndDrag() override {
        ItemDrag_59::EndDrag();
        Lower();
    }
    void ResetDrag() override {
        Lower();
        ItemDrag_59::ResetDrag();
    }
    void ActionEnd() override {
        ItemDrag_59::ActionEnd();
        Raise();
    }

    FIELDS(ItemDragHair_59, listHair)

  private:
    void Raise() {
        for (auto& part : listHair) part->SetOrder(100);
    }
    void Lower() {
        for (size_t i = 0; i < listLayerStart.size(); ++i) listHair[i]->SetOrder(listLayerStart[i]);
    }

    std::vector<int> listLayerStart;
};

class Level_59 : public DragDrop::LevelDragDrop {
  public:
    std::vector<Ref<ItemDrag_59>> itemDrag_59;
    int weight = 0;              // only shown: the steps decide the end
    Ref<AnimHander> animHander;  // the wearer of wig and hat

    Level_59() {
        introToastSeconds = 3.5f;
        secondsAfterLose = 2;
    }
    void Initialize() override {
        LevelDragDrop::Initialize();
        SetWeight(0);
        // Items are drawn in their place.
        for (auto slot : {"toc_keo_ra", "toc_phia_sau", "toc_phia_truoc", "mu"}) animHander->SetActiveSlot(slot, false);
    }
    /// Takes so much off; what is below 0 comes on top.
    void SetWeight(int value) {
        weight = std::max(0, weight - value);
        ProgressNumber::Of(*object, "level_38_weight").SetNumber(weight);
    }
    HintOrder ListedHints() const override { return InOrder(itemDrag_59); }

    FIELDS(Level_59, itemDrag_59, weight, animHander)
    OPERATIONS(Level_59, SetWeight)
    REQUIRED(Level_59, animHander)
};

void ItemDrag_59::Initialize(Level& owner) {
    ItemDragBase::Initialize(owner);
    posStart = Display().LocalPosition();
    restHeight = object->LocalPosition().y;
    posY = 0;
}

void ItemDrag_59::ResetDrag() {
    ItemDragBase::ResetDrag();
    Display().SetLocalPosition(posStart);  // the pile may have settled since the origin was taken
}

bool ItemDrag_59::OnLetGo() {
    constexpr float beside = 0.6f;
    const auto& dispatcher = *object->GetAbove<InteractHandler>();
    auto inLevel = [&](Vector2 pixels) { return dispatcher.GetScreenToWorldPosition(pixels); };
    const TouchCourse& touch = dispatcher.CurrentTouch();
    if (Distance(inLevel(touch.position), inLevel(touch.pressedAt)) < beside) return false;
    EndDrag();
    ActionEnd();
    return true;
}

void ItemDrag_59::ActionEnd() {
    hint.SetIsPassed(true);
    finalMessage.Toast();
    level->SetWeight(weight);

    auto& falling = Display().Add<Falling>();
    falling.gravityScale = 1.25f;
    falling.Fall();
    SetTouchable(false);
    if (box2D) box2D->Off();
    After(falling.seconds, [this] { object->Hide(); });
    for (auto& above : carries) above->Settle(thickness);

    if (!subTitle.empty()) level->ShowToastMessageById(subTitle, 1.5f);
    wasUsed = true;
    level->AddProcess();
    Item::ActionForStepManager::DoAll(*level, fallActions);
}

void ItemDrag_59::Settle(float distance) {
    if (wasUsed) return;
    restHeight -= distance;
    MoveLocalYTo(*object, restHeight, 0.45f).Ease(Ease::OutBounce);
}

COMPONENT(ItemDrag_59, Item::ItemDragBase)
COMPONENT(ItemDragHair_59, ItemDrag_59)
COMPONENT(Level_59, DragDrop::LevelDragDrop)
