// Level/Level50: A strongman is loaded with whatever lies about in the gym, and lifts ever more slowly. Equal fruits
// merge first. With a Balance_50, the barbell leans to its heavier end.
#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "core/audio/audio_ctrl.h"
#include "core/items/item_bases.h"
#include "core/level/level_drag_drop.h"
#include "engine/animation/skeleton.h"
#include "engine/animation/tween.h"
#include "engine/graphics/picture.h"
#include "engine/scene/own.h"

namespace {

/// The idTarget of the items that are routed by it.
enum Load : int { Pan = 1, Wheel, Plate, Nunchaku, Bucket, Shoes, Cat, Dumbbell, Watermelon = 10, OtherCoconut };

}  // namespace

/// Where the level has one: the barbell bears no more than one load too many at an end, and the hamster makes up for
/// that one. An end is -1 or 1, the left or the right one.
class Balance_50 : public Component {
  public:
    Ref<Object> lifter;                      // turns
    Ref<Object> leansLeft, leansRight;       // shown while he does
    Ref<Object> seat;                        // of the hamster; goes to the end that he is needed at
    std::vector<float> places{1.38f, 2.2f};  // at each end, from the middle
    int loadsOfBar = 5;                      // the water is one of them
    float angle = 7;                         // for each load too many
    Item::StepList HamsterLeavesActions;     // he is not needed any more

    int Lean() const { return heavier + hamsterEnd; }
    bool Bears(int end) const { return std::abs(Lean() + end) < 2; }
    bool HasRoom(int end) const { return Bears(end) && placesTaken[end > 0] < places.size(); }
    void Hang(Object& load, int end) {
        MoveLocalTo(load, {float(end) * places[placesTaken[end > 0]++], 0}, 0.25f);
        Weigh(end);
    }
    void Weigh(int end) {
        heavier += end;
        --loadsOfBar;
        if (heavier * hamsterEnd >= 0 && hamsterEnd) {
            hamsterEnd = 0;
            Item::ActionForStepManager::DoAll(*this, HamsterLeavesActions);
        }
        Balance();
    }
    /// He jumps onto the lighter end.
    void LetHamsterHelp() {
        hamsterEnd = Lean() > 0 ? -1 : 1;
        const Vector2 at = seat->LocalPosition();
        seat->SetLocalPosition({std::abs(at.x) * float(hamsterEnd), at.y});
        Balance();
    }

    FIELDS(Balance_50, lifter, leansLeft, leansRight, seat, places, loadsOfBar, angle, HamsterLeavesActions)
    REQUIRED(Balance_50, lifter, leansLeft, leansRight, seat)

  private:
    void Balance() {
        TurnTo(*lifter, -angle * float(Lean()), 0.5f).Ease(Ease::OutBack);
        leansLeft->SetShown(Lean() < 0);
        leansRight->SetShown(Lean() > 0);
        // The hamster's step, once nothing can send him away again
        if (loadsOfBar == 0 && hamsterEnd) object->Get<StagedLevel>()->AddPoint();
    }

    int heavier = 0;  // loads that the right end has more than the left one
    std::array<size_t, 2> placesTaken{};
    int hamsterEnd = 0;  // 0 while he is on the floor
};

class Level_50 : public DragDrop::LevelDragDrop {
  public:
    Ref<Skeleton> boyAni;
    bool isCheckFirstStep = false;  // he has the barbell
    Hint hintOfMelon;               // in the solution until a fruit has become one, and has this hint itself

    Level_50() {
        introToastSeconds = 3.5f;
        secondsAfterLose = 2;
    }

    Balance_50* Balance() const { return object->Get<Balance_50>(); }
    std::vector<Hint*> GetHints() override {
        auto hints = LevelDragDrop::GetHints();
        if (hintOfMelon.IsSet() && !std::ranges::count(hints, hintOfMelon.MultiLangKey, &Hint::MultiLangKey)) {
            auto isBefore = [](Hint* a, Hint* b) { return HintSort::IsBefore(*a, *b); };
            hints.insert(std::ranges::upper_bound(hints, &hintOfMelon, isBefore), &hintOfMelon);
        }
        return hints;
    }
    HintOrder ListedHints() const override { return InOrder(itemDrags); }

    FIELDS(Level_50, boyAni, hintOfMelon)
    REQUIRED(Level_50, boyAni)

  protected:
    void OnPoint() override {
        if (idxProcess() == 6) boyAni->Play("nang_vat_bcam_2");
        if (idxProcess() == 9) boyAni->Play("nang_vat_bcam_1");
        boyAni->Body().timeScale -= idxProcess() <= 7 ? 0.05f : 0.1f;
    }
};

// Things to drag

class ItemDrag_50 : public Item::ItemDragBase {
  public:
    std::vector<Ref<Collider>> listColliderTarget;  // on only while it is dragged

    FIELDS(ItemDrag_50, listColliderTarget)

  protected:
    std::vector<Ref<Collider>> Targets() const override {
        auto all = listColliderTarget;
        all.push_back(box2D);
        return all;
    }
};

/// While it is dragged, the other fruits can only receive it.
class FruitDrag_50 : public ItemDrag_50 {
  public:
    Ref<Collider> anotherFruitDrag1, anotherFruitDrag2, anotherFruitDrop1, anotherFruitDrop2;

    void SetHintKey(std::string key) { hint.SetMultiLangKey(std::move(key)); }

    FIELDS(FruitDrag_50, anotherFruitDrag1, anotherFruitDrag2, anotherFruitDrop1, anotherFruitDrop2)
    OPERATIONS(FruitDrag_50, SetHintKey)

  protected:
    void OpenTargets(bool isOpen) override {
        ItemDrag_50::OpenTargets(isOpen);
        SwitchAll(std::vector{anotherFruitDrag1, anotherFruitDrag2}, !isOpen);
        SwitchAll(std::vector{anotherFruitDrop1, anotherFruitDrop2}, isOpen);
    }
};

/// The curtain in front of the cat.
class ItemSwipe_50 : public BaseSwipeableObject {
  public:
    Ref<Object> carpetOpen, carpetClose;
    Ref<Collider> boxCollider2DCat;

    void Start() override { SetOpen(false); }
    void SuccessSwipe() override {
        BaseSwipeableObject::SuccessSwipe();
        PassHint();
        SetOpen(true);
        AudioCtrl::Instance().PlayOneShot("curtain");
        SetTouchable(false);
    }

    FIELDS(ItemSwipe_50, carpetOpen, carpetClose, boxCollider2DCat)
    REQUIRED(ItemSwipe_50, carpetOpen, carpetClose, boxCollider2DCat)

  private:
    void SetOpen(bool isOpen) {
        carpetClose->SetShown(!isOpen);
        carpetOpen->SetShown(isOpen);
        boxCollider2DCat->SetEnabled(isOpen);
    }
};

// Targets

/// Reachable only while an item that lists its collider is dragged.
class ItemDrop_50 : public Item::ItemDropBase {
  public:
    void Initialize(Level&) override { SetTouchable(false); }

  protected:
    LevelOf<Level_50> level_50{this};
};

/// Takes the barbell.
class CharacterDropBody_50 : public ItemDrop_50 {
  protected:
    void OnMatch(Item::NumberedDrag&) override {
        level_50->boyAni->Play("nang_vat_bcam_idle");
        level_50->isCheckFirstStep = true;
        level_50->AddProcess();
    }
};

/// A part of him that takes several loads, by their idTarget and whatever its own id is.
class LoadDrop_50 : public ItemDrop_50 {
  public:
    bool Accepts(const BaseDraggableObject& thing) const override {
        return Item::NumberOf(thing) && StateOf(*Item::NumberOf(thing));
    }

  protected:
    void OnMatch(Item::NumberedDrag& load) override {
        StateOf(load.idTarget)->Show();
        level_50->AddProcess();
    }
    /// The object that shows this load on him; nullptr refuses it.
    virtual Ref<Object> StateOf(int load) const = 0;
};

/// The barbell; where it can lean, one end of it.
class CharacterBarBell_50 : public LoadDrop_50 {
  public:
    Ref<Object> panState, wheelState, weightPlate, bucketState;
    int end = 0;

    FIELDS(CharacterBarBell_50, end, panState, wheelState, weightPlate, bucketState)
    REQUIRED(CharacterBarBell_50, panState, wheelState, weightPlate, bucketState)

  protected:
    Ref<Object> StateOf(int load) const override {
        auto balance = level_50->Balance();
        if (!level_50->isCheckFirstStep || (balance && !balance->HasRoom(end))) return nullptr;
        switch (load) {
            case Pan:
                return panState;
            case Wheel:
                return wheelState;
            case Plate:
                return weightPlate;
            case Bucket:
                return bucketState;
            default:
                return nullptr;
        }
    }
    void OnMatch(Item::NumberedDrag& load) override {
        const Ref<Object> state = StateOf(load.idTarget);
        LoadDrop_50::OnMatch(load);
        if (auto balance = level_50->Balance()) {
            state->SetPosition(load.object->Position());
            balance->Hang(*state, end);
        }
    }
};

class CharacterDropBelly_50 : public LoadDrop_50 {
  public:
    Ref<Object> DumbbellState;

    FIELDS(CharacterDropBelly_50, DumbbellState)
    REQUIRED(CharacterDropBelly_50, DumbbellState)

  protected:
    Ref<Object> StateOf(int load) const override { return load == Dumbbell ? DumbbellState : nullptr; }
};

class CharacterDropChest_50 : public LoadDrop_50 {
  public:
    Ref<Object> nunchakuState, shoesState, watermelonState;

    FIELDS(CharacterDropChest_50, nunchakuState, shoesState, watermelonState)
    REQUIRED(CharacterDropChest_50, nunchakuState, shoesState, watermelonState)

  protected:
    Ref<Object> StateOf(int load) const override {
        switch (load) {
            case Nunchaku:
                return nunchakuState;
            case Shoes:
                return shoesState;
            case Watermelon:
                return watermelonState;
            default:
                return nullptr;
        }
    }
};

/// Takes the cat, who wants to lie level.
class CharacterDropHead_50 : public LoadDrop_50 {
  public:
    Ref<Object> catState;

    FIELDS(CharacterDropHead_50, catState)
    REQUIRED(CharacterDropHead_50, catState)

  protected:
    Ref<Object> StateOf(int load) const override {
        auto balance = level_50->Balance();
        return load == Cat && !(balance && balance->Lean()) ? catState : nullptr;
    }
    void OnMatch(Item::NumberedDrag& load) override {
        AudioCtrl::Instance().PlayOneShot("cat satisfied");
        LoadDrop_50::OnMatch(load);
    }
};

/// Takes the hamster while he is needed.
class HamsterDrop_50 : public ItemDrop_50 {
  public:
    bool Accepts(const BaseDraggableObject& thing) const override {
        auto balance = level_50->Balance();
        return balance && balance->Lean() && ItemDrop_50::Accepts(thing);
    }

  protected:
    void OnMatch(Item::NumberedDrag&) override { level_50->Balance()->LetHamsterHelp(); }
};

/// The bucket on the barbell; its step counts when it is full.
class bucketState_50 : public Item::ItemDropBase {
  public:
    Ref<Object> bucketWaterState, fillWaterState;

    FIELDS(bucketState_50, bucketWaterState, fillWaterState)
    REQUIRED(bucketState_50, bucketWaterState, fillWaterState)

    bool Accepts(const BaseDraggableObject& thing) const override {
        auto balance = level_50->Balance();
        return (!balance || balance->Bears(End())) && ItemDropBase::Accepts(thing);
    }

  protected:
    void OnMatch(Item::NumberedDrag&) override { Fill(); }

  private:
    LevelOf<Level_50> level_50{this};

    int End() const { return object->Parent()->LocalPosition().x < 0 ? -1 : 1; }
    Task Fill() {
        fillWaterState->Show();
        AudioCtrl::Instance().PlayOneShot("waterFillBucket");
        const ActedStep step(*level_50);
        if (auto balance = level_50->Balance()) balance->Weigh(End());
        co_await Seconds(1.2);
        if (!level_50->IsLost()) AudioCtrl::Instance().StopSound();  // a loss has its own sounds
        bucketWaterState->Show();
        fillWaterState->Hide();
        step.Count();
    }
};

enum class FruitType : int { Orange, Coconut };

/// Swallows a fruit of its own kind, and becomes the next larger one. No step is counted.
class FruitDrop_50 : public ItemDrop_50 {
  public:
    FruitType fruitType = FruitType::Orange;
    Ref<FruitDrag_50> selfItemDrag;
    Ref<Picture> imgCurrent;
    std::shared_ptr<Art> coconut, WaterMelon;

    FIELDS(FruitDrop_50, fruitType, selfItemDrag, imgCurrent, coconut, WaterMelon)
    REQUIRED(FruitDrop_50, selfItemDrag, imgCurrent, coconut, WaterMelon)

  protected:
    void OnMatch(Item::NumberedDrag&) override {
        if (fruitType == FruitType::Orange) {
            imgCurrent->art = coconut;
            fruitType = FruitType::Coconut;
            selfItemDrag->idTarget = id = OtherCoconut;
        } else {
            imgCurrent->art = WaterMelon;
            selfItemDrag->idTarget = Watermelon;
            selfItemDrag->SetHintKey("hint_050_11");
        }
        AudioCtrl::Instance().PlayOneShot("fruitDrop");
    }
};

COMPONENT(Balance_50, Component)
COMPONENT(Level_50, DragDrop::LevelDragDrop)
COMPONENT(ItemDrag_50, Item::ItemDragBase)
COMPONENT(FruitDrag_50, ItemDrag_50)
COMPONENT(ItemSwipe_50, BaseSwipeableObject)
COMPONENT(ItemDrop_50, Item::ItemDropBase)
COMPONENT(CharacterDropBody_50, ItemDrop_50)
COMPONENT(CharacterBarBell_50, ItemDrop_50)
COMPONENT(CharacterDropBelly_50, ItemDrop_50)
COMPONENT(CharacterDropChest_50, ItemDrop_50)
COMPONENT(CharacterDropHead_50, ItemDrop_50)
COMPONENT(HamsterDrop_50, ItemDrop_50)
COMPONENT(bucketState_50, Item::ItemDropBase)
COMPONENT(FruitDrop_50, ItemDrop_50)
