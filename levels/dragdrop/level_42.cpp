// Level/Level42: Seven strays have to be hidden in a one-room flat before the wife comes home. Every hiding place opens
// in its own way.
#include "core/audio/audio_ctrl.h"
#include "core/items/item_bases.h"
#include "core/items/pressable.h"
#include "core/level/level_drag_drop.h"
#include "engine/animation/animator.h"
#include "engine/animation/figure_names.h"
#include "engine/animation/skeleton.h"
#include "engine/animation/tween.h"

namespace {

constexpr float secondsOpen = 1;  // from a drop until its hiding place closes

void PlaySound(std::string_view name) { AudioCtrl::Instance().PlayOneShot(name); }

enum class Way : int { Down = -1, Up = 1 };

/// Slides the carpet or the hatch's cover.
Tween Slide(Object& cover, Way way) {
    constexpr float distance = 1.5f;
    PlaySound("carpet");
    return MoveYTo(cover, cover.Position().y + distance * float(way), 0.5f);
}

/// Shows a stand-in, which hops to its place from where the dragged item was let go, and destroys the item.
void TakeOver(Object& standIn, Item::NumberedDrag& item) {
    const Vector2 place = standIn.Position();
    standIn.Show();
    standIn.SetPosition(item.GetPosDisplayObject());
    JumpTo(standIn, place, 0.3f, 1, 0.3f);
    item.object->Destroy();
}

/// Reports presses on the collider of a drop target, which the dispatcher does not.
class PressHook : public Pressable {
  public:
    std::function<void()> onPress;

  protected:
    void Pressed(Vector2) override { onPress(); }
};

}  // namespace

/// A drop target that refuses everything until it is ready.
class HidingPlace_42 : public Item::ItemDropBase {
  public:
    bool Accepts(const BaseDraggableObject& thing) const override { return IsReady() && ItemDropBase::Accepts(thing); }

  protected:
    virtual bool IsReady() const = 0;

    LevelOf<DragDrop::LevelDragDrop> level42{this};
};

/// Takes one lodger as its wallpaper.
class Phone_42 : public HidingPlace_42 {
  public:
    Ref<Object> characterInside;

    void Initialize(Level& level) override {
        HidingPlace_42::Initialize(level);
        characterInside->Hide();
        object->Hide();
    }
    Task PlayAniSetUp() {
        object->Show();
        object->SetLocalScale({0, 0});
        co_await ScaleTo(*object, {1, 1}, 0.5f);
        isReady = true;
    }

    FIELDS(Phone_42, characterInside)
    REQUIRED(Phone_42, characterInside)

  protected:
    bool IsReady() const override { return isReady; }
    void OnMatch(Item::NumberedDrag& item) override {
        isReady = false;
        TakeOver(*characterInside, item);
        level42->AddProcess();
        PutAway();
    }

  private:
    Task PutAway() {
        co_await Seconds(secondsOpen);
        co_await ScaleTo(*object, {0, 0}, 0.5f);
        object->Hide();
    }

    bool isReady = false;
};

/// The husband. The first press on him brings up his phone, as does whoever wants to live in it.
class Boy_42 : public Pressable {
  public:
    Ref<Phone_42> phone;
    Ref<Skeleton> aniBoy;

    void PlayerAniUnStress() { aniBoy->Play("Tho_phao"); }
    void PlayerAniPanic() { aniBoy->Play("Hoang_hot"); }
    void ShowPhone() {
        if (!std::exchange(isShowPhone, true)) phone->PlayAniSetUp();
    }

    FIELDS(Boy_42, phone, aniBoy)
    REQUIRED(Boy_42, phone, aniBoy)
    OPERATIONS(Boy_42, ShowPhone)

  protected:
    void Pressed(Vector2 place) override {
        ShowPhone();
        Pressable::Pressed(place);
    }

  private:
    bool isShowPhone = false;
};

class Level_42 : public DragDrop::LevelDragDrop {
  public:
    Ref<Boy_42> boy;
    Ref<Object> wife;  // waits far out on the right

    Level_42() { introToastSeconds = 3.5f; }
    void Initialize() override {
        LevelDragDrop::Initialize();
        wife->Hide();
    }
    HintOrder ListedHints() const override { return InOrder(itemDrops); }

    FIELDS(Level_42, boy, wife)
    REQUIRED(Level_42, boy, wife)

  protected:
    void OnPoint() override {
        if (idxProcess() == 1) boy->PlayerAniUnStress();
    }
    void OnLost() override {
        constexpr float wayHome = 12;
        boy->PlayerAniPanic();
        wife->Show();
        MoveXTo(*wife, wife->Position().x - wayHome, 1);
    }
};

/// A lodger, or the hammer.
class ItemDrag_42 : public Item::ItemDragBase {
  public:
    std::string carriedAnimation;  // plays while it is dragged

    void Initialize(Level& level) override {
        ItemDragBase::Initialize(level);
        skeletonAnimation = Display().GetBelow<Skeleton>();
    }

    void Validate(const Data& fields) const {
        FigureNames(Display().GetBelow<Skeleton>(), fields).CheckAnimation(carriedAnimation);
    }
    FIELDS(ItemDrag_42, carriedAnimation)

  protected:
    void OnHeld(bool isHeld) override {
        if (!skeletonAnimation || carriedAnimation.empty()) return;
        skeletonAnimation->Play(isHeld ? carriedAnimation : skeletonAnimation->animation);
    }

  private:
    Ref<Skeleton> skeletonAnimation;
};

// Cupboard, fridge, toilet, hatch and window

enum class ItemDropState : int { Close, Open, AfterDrop };

/// A cupboard: a press opens it, and it closes by itself behind its lodger.
class ItemDrop_42 : public HidingPlace_42 {
  public:
    Ref<Object> closeState, openState, characterInside;
    bool isCabinet = false, isFridge = false;

    void Initialize(Level& level) override {
        HidingPlace_42::Initialize(level);
        object->Add<PressHook>().onPress = [this] { OnPress(); };
    }
    void Start() override { ChangeState(ItemDropState::Close); }
    void ChangeState(ItemDropState newState) {
        state = newState;
        switch (state) {
            case ItemDropState::Close:
                return SetUpClose();
            case ItemDropState::Open:
                return SetUpOpen();
            case ItemDropState::AfterDrop:
                return SetUpAfterDrop();
        }
    }

    FIELDS(ItemDrop_42, closeState, openState, characterInside, isCabinet, isFridge)
    REQUIRED(ItemDrop_42, closeState, characterInside)

  protected:
    enum Part { Closed = 1, Opened = 2, Lodger = 4 };

    virtual void SetUpClose() { ShowOnly(Closed); }
    virtual void SetUpOpen() {
        ShowOnly(Opened);
        if (isCabinet) PlaySound("cabinetOpen");
    }
    virtual void SetUpAfterDrop() { ShowOnly(Opened | Lodger); }
    virtual void OnPress() {
        if (state == ItemDropState::Close) ChangeState(ItemDropState::Open);
    }
    virtual Task EndOfItem() {
        co_await Seconds(secondsOpen);
        if (isCabinet || isFridge) PlaySound("cabinetClose");
        ShowOnly(Closed);
    }

    bool IsReady() const override { return state == ItemDropState::Open; }
    void OnMatch(Item::NumberedDrag& item) override {
        ChangeState(ItemDropState::AfterDrop);
        TakeOver(*characterInside, item);
        level42->AddProcess();
        EndOfItem();
    }
    void ShowOnly(int parts) {
        closeState->SetShown(parts & Closed);
        if (openState) openState->SetShown(parts & Opened);
        characterInside->SetShown(parts & Lodger);
    }

    ItemDropState state = ItemDropState::Close;
};

/// Opened by a FridgeSwipe_42.
class FridgeDrop_42 : public ItemDrop_42 {
  public:
    void Start() override {}

  protected:
    void SetUpOpen() override {}
    void OnPress() override {}
};

/// Needs no opening; the step counts when the flush begins.
class Toilet_42 : public ItemDrop_42 {
  protected:
    void SetUpOpen() override { Flush(); }
    void SetUpAfterDrop() override { ShowOnly(Opened); }
    void OnPress() override {}
    bool IsReady() const override { return state == ItemDropState::Close; }
    void OnMatch(Item::NumberedDrag& item) override {
        TakeOver(*characterInside, item);
        ChangeState(ItemDropState::Open);
    }

  private:
    Task Flush() {
        const ActedStep step(*level42);
        co_await Seconds(0.5);
        step.Count();
        PlaySound("toilet");
        co_await MoveYTo(*characterInside, characterInside->Position().y - 1, 1);
        ChangeState(ItemDropState::AfterDrop);
    }
};

/// The hatch, opened by a WeldingSwipe_42. Its cover is closeState, which slides and is never hidden.
class WeldingDrop_42 : public ItemDrop_42 {
  public:
    void Start() override {}

  protected:
    void SetUpOpen() override {}
    void SetUpAfterDrop() override {}
    void OnPress() override {}
    Task EndOfItem() override {
        co_await Seconds(secondsOpen);
        Slide(*closeState, Way::Up);
    }
};

/// Needs no opening. Its lodger stays in sight, and openState is the disguise.
class Window_42 : public ItemDrop_42 {
  protected:
    /// Unlike the other places, it leaves the item's own hint and message unused.
    bool Take(Item::NumberedDrag& thing) override {
        thing.UseUp();
        TakeOver(*characterInside, thing);
        hint.SetIsPassed(true);
        level42->AddProcess();
        EndOfItem();
        return true;
    }
    void SetUpOpen() override { ShowOnly(Closed | Lodger); }
    void SetUpAfterDrop() override { ShowOnly(Closed | Opened | Lodger); }
    void OnPress() override {}
    bool IsReady() const override { return state == ItemDropState::Close; }
    Task EndOfItem() override {
        ChangeState(ItemDropState::Open);
        co_await Seconds(secondsOpen);
        ChangeState(ItemDropState::AfterDrop);
    }
};

class ItemSwipe_42 : public BaseSwipeableObject {
  public:
    Ref<Object> itemClose, itemOpen;

    void Initialize(Level&) override { object->Show(); }

    FIELDS(ItemSwipe_42, itemClose, itemOpen)
    REQUIRED(ItemSwipe_42, itemClose)

  protected:
    /// The hiding place takes over from the swipe.
    void Open(ItemDrop_42& place) {
        place.object->Show();
        place.ChangeState(ItemDropState::Open);
        object->Hide();
    }
};

class FridgeSwipe_42 : public ItemSwipe_42 {
  public:
    Ref<FridgeDrop_42> fridgeDrop_42;

    void SuccessSwipe() override {
        ItemSwipe_42::SuccessSwipe();
        itemClose->Hide();
        itemOpen->Show();
        PlaySound("fridgeDoor");
        Open(*fridgeDrop_42);
    }

    FIELDS(FridgeSwipe_42, fridgeDrop_42)
    REQUIRED(FridgeSwipe_42, itemOpen, fridgeDrop_42)
};

class WeldingSwipe_42 : public ItemSwipe_42 {
  public:
    Ref<WeldingDrop_42> weldingDrop_42;

    void SuccessSwipe() override {
        ItemSwipe_42::SuccessSwipe();
        SetTouchable(false);  // a second swipe would push the cover off its rails
        Slide(*itemClose, Way::Down).OnDone(this, [this] { Open(*weldingDrop_42); });
    }

    FIELDS(WeldingSwipe_42, weldingDrop_42)
    REQUIRED(WeldingSwipe_42, weldingDrop_42)
};

// Under the carpet

/// The loose boards, which take the hammer. No step is counted.
class CarpetDrop1_42 : public HidingPlace_42 {
  public:
    Ref<Object> hammer, crackWoodenFloor;

    void Start() override {
        hammer->Hide();
        crackWoodenFloor->Hide();
        boxCollider2D = Get<Collider>();
        if (boxCollider2D) boxCollider2D->Off();
    }
    void SetIsReadyToDrop(bool isReady) { isReadyToDrop = isReady; }
    void EnableCollider() {
        if (boxCollider2D) boxCollider2D->On();
    }

    FIELDS(CarpetDrop1_42, hammer, crackWoodenFloor)
    REQUIRED(CarpetDrop1_42, hammer, crackWoodenFloor)
    OPERATIONS(CarpetDrop1_42, SetIsReadyToDrop)

  protected:
    bool IsReady() const override { return isReadyToDrop; }
    void OnMatch(Item::NumberedDrag& item) override {
        TakeOver(*hammer, item);
        Strike();
    }

  private:
    Task Strike() {
        if (auto animator = hammer->GetBelow<Animator>()) animator->SetBool("atk", true);
        PlaySound("Hammer");
        co_await Seconds(1);
        crackWoodenFloor->Show();
        object->Hide();
    }

    Ref<Collider> boxCollider2D;
    bool isReadyToDrop = false;
};

/// The hole, which takes a lodger; then the carpet slides back.
class CarpetDrop2_42 : public HidingPlace_42 {
  public:
    Ref<Object> characterInside, carpet;
    Ref<Renderer> spriteRenderer;  // marks the hole while it is empty

    void Start() override { characterInside->Hide(); }

    FIELDS(CarpetDrop2_42, characterInside, carpet, spriteRenderer)
    REQUIRED(CarpetDrop2_42, characterInside, carpet)

  protected:
    bool IsReady() const override { return isReadyToDrop; }
    void OnMatch(Item::NumberedDrag& item) override {
        isReadyToDrop = false;
        TakeOver(*characterInside, item);
        if (spriteRenderer) spriteRenderer->SetEnabled(false);
        Cover();
        level42->AddProcess();
    }

  private:
    Task Cover() {
        co_await Seconds(secondsOpen);
        co_await Slide(*carpet, Way::Down);
        object->Hide();
    }

    bool isReadyToDrop = true;
};

class Carpet_42 : public BaseSwipeableObject {
  public:
    Ref<Object> carpet;
    Ref<CarpetDrop1_42> carpetDrop1;
    Ref<Collider> boxCollider2D;

    void SuccessSwipe() override {
        BaseSwipeableObject::SuccessSwipe();
        if (boxCollider2D) boxCollider2D->Off();
        Slide(*carpet, Way::Up).OnDone(this, [this] {
            carpetDrop1->SetIsReadyToDrop(true);
            carpetDrop1->EnableCollider();
            object->Hide();
        });
    }

    FIELDS(Carpet_42, carpet, carpetDrop1, boxCollider2D)
    REQUIRED(Carpet_42, carpet, carpetDrop1)
};

COMPONENT(Level_42, DragDrop::LevelDragDrop)
COMPONENT(Boy_42, Pressable)
COMPONENT(ItemDrag_42, Item::ItemDragBase)
COMPONENT(Phone_42, Item::ItemDropBase)
COMPONENT(ItemDrop_42, Item::ItemDropBase)
COMPONENT(FridgeDrop_42, ItemDrop_42)
COMPONENT(Toilet_42, ItemDrop_42)
COMPONENT(WeldingDrop_42, ItemDrop_42)
COMPONENT(Window_42, ItemDrop_42)
COMPONENT(ItemSwipe_42, BaseSwipeableObject)
COMPONENT(FridgeSwipe_42, ItemSwipe_42)
COMPONENT(WeldingSwipe_42, ItemSwipe_42)
COMPONENT(CarpetDrop1_42, Item::ItemDropBase)
COMPONENT(CarpetDrop2_42, Item::ItemDropBase)
COMPONENT(Carpet_42, BaseSwipeableObject)
