// Level/Level91: Broken things slide in one at a time, and each is mended with a piece from the ItemBar. Both are
// shuffled in every play, but for those that come last. A wrong piece is tried on all the same, and some are not in the
// bar when they are needed: somebody has taken them. As in the rooms to furnish, the hint button shows a pointer in the
// scene.
#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/items/item_bases.h"
#include "core/items/item_drag_32.h"
#include "core/items/step_items.h"
#include "core/level/level_drag_drop.h"
#include "core/level/own_level.h"
#include "core/level/screen_pieces.h"
#include "core/views/gameplay_screen.h"
#include "engine/animation/tween.h"
#include "engine/base/random.h"
#include "engine/screen/input.h"

/// What the spot number `step` needs is here, and not in the bar. What is in sight before serves in its place.
class Level91_StolenPiece : public Item::ItemDrag {
  public:
    int step = 0;
    Ref<Object> tut;  // the hint's pointer, below it

    FIELDS(Level91_StolenPiece, step, tut)
    REQUIRED(Level91_StolenPiece, tut)
};

class Level91_ItemDrop;

namespace DragDrop {

/// levelLength must be the number of its spots.
class Level_91 : public LevelDragDrop {
  public:
    Ref<Object>
        misfit;  // if any, a wrong piece in the gap: its child with the number of the piece, until the scene hides it

    Level_91() {
        secondsAfterWin = 2;
        secondsAfterLose = 1.5f;
    }
    GameModeState Mode() const override { return GameModeState::HomeDecor; }
    void Initialize() override;
    /// Counts the spot on show, and brings the next one after `delay` seconds.
    void PassAStep(float delay);
    /// Leaves a gap in the bar until the scene has hidden it again.
    Task TryOn(Ref<ItemDrag_32> piece, Vector2 gap);
    bool ShowTut() override;
    std::string HelpInScene() const override;

    FIELDS(Level_91, misfit)

  private:
    Task BringNextSpot(float delay);
    void StealPiece();
    Object* Pointer() const;

    std::vector<Ref<Level91_ItemDrop>> spots;
    size_t step = 0;  // the one on show
    Ref<Level91_StolenPiece> stolen;
    bool isChangingSpots = false;
};

}  // namespace DragDrop

/// Beside a picture, to which the hint button's own light bulb can be dragged. It is back on its button as soon as the
/// steps hide the one that stands for it.
class Level91_HintBulb : public Component {
  public:
    Ref<Object> bulb, button;  // what stands for it, and an empty object that marks where it belongs
    Item::StepList LentActions;

    void Update() override;

    FIELDS(Level91_HintBulb, bulb, button, LentActions)
    REQUIRED(Level91_HintBulb, bulb, button)

  private:
    Task Lend();

    Ref<Object> icon;  // on the button that the finger has pressed
};

enum class DropType_91 : int { None, Car, Rotate };

/// Keeps nothing: a piece from the bar is tried on here, and goes back.
class Level91_Taster : public Item::ItemDropBase {
  public:
    void OnRefused(BaseDraggableObject& thing) override;

  protected:
    virtual Vector2 Gap() const { return object->Position(); }

    LevelOf<DragDrop::Level_91> level_91{this};
};

class Level91_ItemDrop : public Level91_Taster {
  public:
    Ref<Object> toiletSetupObj, dragDoneObj;  // the gap, and the piece in it
    Ref<Object> tut;                          // the hint's pointer
    float delayTime = 1;                      // from the drop to the next spot
    Sound::Clip sfx;
    float volumn = 1;
    float delayAnim = 0;  // from the drop until it drives or turns
    DropType_91 dropType = DropType_91::None;
    Ref<AnimHander> animHander;  // what drives or turns
    int turn = 0;                // those of the same turn come in any order

    void Initialize(Level& level) override;

    FIELDS(Level91_ItemDrop, turn, toiletSetupObj, dragDoneObj, tut, delayTime, sfx, volumn, delayAnim, dropType,
           animHander)
    REQUIRED(Level91_ItemDrop, toiletSetupObj, dragDoneObj, tut)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;
    Vector2 Gap() const override { return dragDoneObj->Position(); }

  private:
    Task StartUp();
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
    for (auto spot : object->GetAllBelow<Level91_ItemDrop>()) spots.push_back(spot);
    ShuffleArray(spots);
    std::ranges::stable_sort(spots, {}, [](auto& spot) { return spot->turn; });
    if (auto bar = Get<ItemBar>()) ShuffleArray(bar->contentItemDrags);
    for (size_t i = 0; i < spots.size(); ++i) {
        if (i > 0) spots[i]->object->SetLocalPosition(waitingPlace);
        spots[i]->object->SetShown(i == 0);
    }
}

void Level_91::PassAStep(float delay) {
    AddProcess();
    if (step + 1 < spots.size()) BringNextSpot(delay);
}

Task Level_91::BringNextSpot(float delay) {
    auto next = spots[step + 1]->object;
    const InputLock changing = InputLock::OnScene(*object);  // a piece is offered to the spot that the player sees
    isChangingSpots = true;
    co_await Seconds(delay);
    spots[step++]->object->Hide();
    next->Show();
    StealPiece();
    co_await MoveLocalXTo(*next, 0, 1);
    isChangingSpots = false;
}

void Level_91::StealPiece() {
    auto bar = Get<ItemBar>();
    auto spot = spots[step];
    auto thefts = object->GetAllBelow<Level91_StolenPiece>();
    auto theft = std::ranges::find(thefts, int(step), &Level91_StolenPiece::step);
    if (!bar || theft == thefts.end()) return;
    auto piece = std::ranges::find(bar->contentItemDrags, spot->id, &ContentItemDrag::idTarget);
    if (piece == bar->contentItemDrags.end()) return;
    if (auto hud = GameplayScreen::Current()) hud->DeactiveDrags({spot->id});
    stolen = *theft;
    stolen->SetIdtarget(spot->id);
    if (stolen->object->IsShown()) return;
    stolen->Get<Picture>()->art = piece->sprite;
    stolen->object->Show();
}

Task Level_91::TryOn(Ref<ItemDrag_32> piece, Vector2 gap) {
    if (!misfit || misfit->IsShown()) co_return;  // one after the other
    const InputLock trying = InputLock::On({piece->object});
    for (int number = 1; auto& child : misfit->Children()) child->SetShown(number++ == piece->idTarget);
    misfit->SetPosition(gap);
    misfit->Show();
    piece->uIItemDrag->ShowContent(false);
    while (misfit->IsShown()) co_await NextFrame();
    if (piece) piece->uIItemDrag->ShowContent(true);
}

Object* Level_91::Pointer() const {
    if (stolen && stolen->object->IsShown()) return stolen->tut.Get();
    return step < spots.size() && !spots[step]->isComplete ? spots[step]->tut.Get() : nullptr;
}

bool Level_91::ShowTut() {
    if (isChangingSpots || step >= spots.size()) return false;  // a hint that was paid for waits for the next spot
    if (auto pointer = Pointer()) pointer->Show();
    return true;
}

std::string Level_91::HelpInScene() const {
    auto pointer = Pointer();
    return pointer && pointer->IsShown() ? "" : std::to_string(step);
}

}  // namespace DragDrop

// A spot

void Level91_ItemDrop::Initialize(Level&) { dragDoneObj->Hide(); }

void Level91_Taster::OnRefused(BaseDraggableObject& thing) {
    if (auto piece = dynamic_cast<DragDrop::ItemDrag_32*>(&thing)) level_91->TryOn(piece, Gap());
}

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

// The hint button's bulb

void Level91_HintBulb::Update() {
    const Vector2 finger = input.PointerInWorld();
    if (input.IsPressed()) {
        const Control* pressed = input.ControlAt(finger);
        icon = pressed && pressed->object->name == "Hints" ? pressed->object->Find("Icon") : nullptr;
    }
    if (!input.IsReleased() || !icon || bulb->IsShown() || !OwnLevel::IsInputOn(*object)) return;
    if (Get<Picture>()->Bounds().Contains(finger)) Lend();
}

Task Level91_HintBulb::Lend() {
    struct Lent {
        Ref<Object> icon;
        explicit Lent(const Ref<Object>& icon) : icon(icon) { icon->Hide(); }
        ~Lent() {
            if (icon) icon->Show();
        }
    } lent(icon);
    for (auto& place : {bulb, button}) place->SetPosition(icon->Position());
    bulb->Show();
    Item::ActionForStepManager::DoAll(*this, LentActions);
    while (bulb->IsShown()) co_await NextFrame();
}

COMPONENT(DragDrop::Level_91, DragDrop::LevelDragDrop)
COMPONENT(Level91_StolenPiece, Item::ItemDrag)
COMPONENT(Level91_HintBulb, Component)
COMPONENT(Level91_Taster, Item::ItemDropBase)
COMPONENT(Level91_ItemDrop, Level91_Taster)
