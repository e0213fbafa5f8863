// Broken things slide in one at a time, and each is mended with a piece from the ItemBar. Both are shuffled in every
// play. As in the rooms to furnish, the hint button shows a pointer in the scene.
#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/davir_game_ctrl.h"
#include "core/items/item_bases.h"
#include "core/level/level_drag_drop.h"
#include "core/level/screen_pieces.h"
#include "engine/animation/tween.h"
#include "engine/base/random.h"

namespace DragDrop {

/// Its spots are its itemDrops; levelLength must be their number.
class Level_91 : public LevelDragDrop {
  public:
    Level_91() {
        secondsAfterWin = 2;
        secondsAfterLose = 1.5f;
        hintOrder = HintOrder::AsListed;
    }
    GameModeState Mode() const override { return GameModeState::HomeDecor; }
    void Initialize() override;
    /// Counts the spot on show, and brings the next one after `delay` seconds.
    void PassAStep(float delay);
    bool ShowTut() override;
    bool IsHintMarked() const override;

  protected:
    std::vector<Ref<BaseInteractableObject>> HintItems() const override { return itemDrops; }

  private:
    Task BringNextSpot(float delay);

    size_t step = 0;  // the spot on show
    bool isChangingSpots = false;
};

}  // namespace DragDrop

enum class DropType_91 : int { None, Car, Rotate };

class Level91_ItemDrop : public Item::ItemDropBase {
  public:
    Ref<Object> toiletSetupObj, dragDoneObj;  // the gap, and the piece in it
    Ref<Object> tut;                          // the hint's pointer
    float delayTime = 1;                      // from the drop to the next spot
    Sound::Clip sfx;
    float volumn = 1;
    float delayAnim = 0;  // from the drop until it drives or turns
    DropType_91 dropType = DropType_91::None;
    Ref<AnimHander> animHander;  // what drives or turns

    void Initialize(Level& level) override;
    void ShowTut() {
        if (!isComplete) tut->Show();
    }

    FIELDS(Level91_ItemDrop, toiletSetupObj, dragDoneObj, tut, delayTime, sfx, volumn, delayAnim, dropType, animHander)
    REQUIRED(Level91_ItemDrop, toiletSetupObj, dragDoneObj, tut)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;

  private:
    Task StartUp();

    LevelOf<DragDrop::Level_91> level_91{this};
};

// The level

namespace DragDrop {

template <class T>
static void ShuffleArray(std::vector<T>& entries) {
    for (int i = int(entries.size()) - 1; i > 0; --i) std::swap(entries[size_t(i)], entries[size_t(RandomInt(0, i))]);
}

void Level_91::Initialize() {
    constexpr Vector2 waitingPlace{12.5f, 0};
    LevelDragDrop::Initialize();
    ShuffleArray(itemDrops);
    if (auto bar = Get<ItemBar>()) ShuffleArray(bar->contentItemDrags);
    for (size_t i = 0; i < itemDrops.size(); ++i) {
        if (i > 0) itemDrops[i]->object->SetLocalPosition(waitingPlace);
        itemDrops[i]->object->SetShown(i == 0);
    }
}

void Level_91::PassAStep(float delay) {
    AddProcess();
    if (step + 1 < itemDrops.size()) BringNextSpot(delay);
}

Task Level_91::BringNextSpot(float delay) {
    auto next = itemDrops[step + 1]->object;
    const InputLock changing = InputLock::OnScene(*object);  // a piece is offered to the spot that the player sees
    isChangingSpots = true;
    co_await Seconds(delay);
    itemDrops[step++]->object->Hide();
    next->Show();
    co_await MoveLocalXTo(*next, 0, 1);
    isChangingSpots = false;
}

bool Level_91::ShowTut() {
    if (isChangingSpots || step >= itemDrops.size()) return false;  // a hint that was paid for waits for the next spot
    if (auto spot = itemDrops[step]->Get<Level91_ItemDrop>()) spot->ShowTut();
    return true;
}

bool Level_91::IsHintMarked() const {
    auto spot = step < itemDrops.size() ? itemDrops[step]->Get<Level91_ItemDrop>() : nullptr;
    return spot && spot->tut->IsShown();
}

}  // namespace DragDrop

// A spot

void Level91_ItemDrop::Initialize(Level&) { dragDoneObj->Hide(); }

void Level91_ItemDrop::OnMatch(Item::NumberedDrag&) {
    toiletSetupObj->Hide();
    dragDoneObj->Show();
    tut->Hide();
    StartUp();
    level_91->PassAStep(delayTime);
}

Task Level91_ItemDrop::StartUp() {
    if (dropType != DropType_91::None && animHander) {
        co_await Seconds(delayAnim);
        animHander->SetAnim(dropType == DropType_91::Car ? "idle" : "xoay");
        if (dropType == DropType_91::Car)
            MoveLocalXTo(*animHander->object, -12, delayTime - delayAnim).Ease(Ease::InQuad);
    }
    AudioCtrl::Instance().PlayOneShot(sfx, volumn);
}

COMPONENT(DragDrop::Level_91, DragDrop::LevelDragDrop)
COMPONENT(Level91_ItemDrop, Item::ItemDropBase)
