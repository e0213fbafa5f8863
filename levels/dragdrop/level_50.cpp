// Level/Level50: A strongman is loaded with whatever lies about in the gym, and lifts ever more slowly. Equal fruits
// merge first. His barbell leans to the heavier end, and bears no more than one load too many there; the hamster makes
// up for that one.
#include <array>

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

constexpr int LoadsOfBar = 5;  // the water is one of them
constexpr int PlacesOfEnd = 2;

}  // namespace

class Level_50 : public DragDrop::LevelDragDrop {
  public:
    Ref<Skeleton> boyAni;
    bool isCheckFirstStep = false;        // he has the barbell
    Ref<Object> leansLeft, leansRight;    // marks, shown while he does
    Ref<Object> hasTipped;                // shown once something has slid off the barbell
    Item::StepList HamsterLeavesActions;  // he is not needed on the barbell any more

    Level_50() {
        introToastSeconds = 3.5f;
        secondsAfterLose = 2;
    }

    // An end of the barbell is -1 or 1, the left or the right one.
    int Lean() const { return heavier + hamsterEnd; }
    bool Bears(int end) const { return std::abs(Lean() + end) < 2; }
    /// What he is simply handed goes to the lighter end, when he has learned that it matters.
    int EndAtHand() const {
        if (Lean()) return hasTipped->IsShown() == (Lean() > 0) ? -1 : 1;
        return placesTaken[0] < PlacesOfEnd ? -1 : 1;
    }
    int& PlacesTaken(int end) { return placesTaken[end > 0]; }
    void Load(int end) {
        heavier += end;
        ++loads;
        if (heavier * hamsterEnd >= 0 && hamsterEnd) {
            hamsterEnd = 0;
            Item::ActionForStepManager::DoAll(*this, HamsterLeavesActions);
        }
        Balance();
    }
    /// The hamster jumps onto the lighter end.
    void LetHamsterHelp() {
        hamsterEnd = Lean() > 0 ? -1 : 1;
        Balance();
    }

    FIELDS(Level_50, boyAni, leansLeft, leansRight, hasTipped, HamsterLeavesActions)
    REQUIRED(Level_50, boyAni, leansLeft, leansRight, hasTipped)

  protected:
    void OnPoint() override {
        if (idxProcess() == 6) boyAni->Play("nang_vat_bcam_2");
        if (idxProcess() == 9) boyAni->Play("nang_vat_bcam_1");
        boyAni->Body().timeScale -= idxProcess() <= 7 ? 0.05f : 0.1f;
    }

  private:
    void Balance() {
        TurnTo(*boyAni->object, -7.0f * float(Lean()), 0.5f).Ease(Ease::OutBack);
        leansLeft->SetShown(Lean() < 0);
        leansRight->SetShown(Lean() > 0);
        if (loads == LoadsOfBar && hamsterEnd) AddProcess();  // his step, once nothing can send him away again
    }

    int heavier = 0;  // loads that the right end has more than the left one
    int loads = 0;
    std::array<int, 2> placesTaken{};
    int hamsterEnd = 0;  // 0 while he is on the floor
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
    virtual Ref<Object> StateOf(int /*load*/) const { return nullptr; }
};

/// One end of the barbell, or the lifter between them. What it takes hangs where the end still has room.
class CharacterBarBell_50 : public LoadDrop_50 {
  public:
    Ref<Object> panState, wheelState, weightPlate, bucketState;
    int end = 0;  // 0 in the middle

    FIELDS(CharacterBarBell_50, end, panState, wheelState, weightPlate, bucketState)
    REQUIRED(CharacterBarBell_50, panState, wheelState, weightPlate, bucketState)

  protected:
    Ref<Object> StateOf(int load) const override {
        if (!level_50->isCheckFirstStep || level_50->PlacesTaken(End()) == PlacesOfEnd || !level_50->Bears(End()))
            return nullptr;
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
        const int side = End();
        LoadDrop_50::OnMatch(load);
        state->SetPosition(load.object->Position());
        MoveLocalTo(*state, {float(side) * (level_50->PlacesTaken(side)++ ? 2.2f : 1.38f), 0}, 0.25f);
        level_50->Load(side);
    }

  private:
    int End() const { return end ? end : level_50->EndAtHand(); }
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
    Ref<Object> StateOf(int load) const override { return load == Cat && !level_50->Lean() ? catState : nullptr; }
    void OnMatch(Item::NumberedDrag& load) override {
        AudioCtrl::Instance().PlayOneShot("cat satisfied");
        LoadDrop_50::OnMatch(load);
    }
};

/// Takes the hamster while he is needed.
class HamsterDrop_50 : public ItemDrop_50 {
  public:
    bool Accepts(const BaseDraggableObject& thing) const override {
        return level_50->Lean() && ItemDrop_50::Accepts(thing);
    }

  protected:
    void OnMatch(Item::NumberedDrag&) override { level_50->LetHamsterHelp(); }
};

/// The bucket on the barbell; its step counts when it is full.
class bucketState_50 : public ItemDrop_50 {
  public:
    Ref<Object> bucketWaterState, fillWaterState;

    FIELDS(bucketState_50, bucketWaterState, fillWaterState)
    REQUIRED(bucketState_50, bucketWaterState, fillWaterState)

    bool Accepts(const BaseDraggableObject& thing) const override {
        return level_50->Bears(End()) && ItemDrop_50::Accepts(thing);
    }

  protected:
    void OnMatch(Item::NumberedDrag&) override { Fill(); }

  private:
    int End() const { return object->Parent()->LocalPosition().x < 0 ? -1 : 1; }
    Task Fill() {
        fillWaterState->Show();
        AudioCtrl::Instance().PlayOneShot("waterFillBucket");
        const ActedStep step(*level_50);
        level_50->Load(End());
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
COMPONENT(bucketState_50, ItemDrop_50)
COMPONENT(FruitDrop_50, ItemDrop_50)
