// Level/Level35: Down the outside of a house on a ladder. A neighbour a floor is in the way, and the view goes down
// with the hero.
#include <algorithm>
#include <cmath>

#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/characters/text_sound_ctrl.h"
#include "core/items/item_bases.h"
#include "core/items/pressable.h"
#include "core/level/staged_level.h"
#include "core/scenery/cam_ctrl.h"
#include "core/scenery/falling.h"
#include "core/touch/interact_handler.h"
#include "engine/animation/tween.h"
#include "engine/graphics/particles.h"

/// One storey. Its object is where the view rests.
class Floor_35 : public Component {
  public:
    Item::StepList arriveActions;  // the first one's as the level begins
    Item::StepList leaveActions;

    Vector2 GetPosition() const { return object->Position(); }

    FIELDS(Floor_35, arriveActions, leaveActions)
};
COMPONENT(Floor_35, Component)

/// The hero's figure.
class MainCharacter_35 : public Component {
  public:
    Ref<AnimHander> animHander;

    void Start() override { animHander->SetActiveSlot("kéo", false); }  // the scissors that can be dragged hang there
    Tween MoveTo(Vector2 nextPos, float duration) { return MoveYTo(*object, nextPos.y, duration).Ease(Ease::Linear); }
    void PlayAnimation(const std::string& animName, bool loop) { animHander->SetAnim(animName, 0.1f, loop); }

    FIELDS(MainCharacter_35, animHander)
    REQUIRED(MainCharacter_35, animHander)
};
COMPONENT(MainCharacter_35, Component)

// What is dragged

class ItemDrag_35 : public Item::ItemDragBase {
  public:
    bool isReset = true;  // springs back to its start; a used one does not

    void ResetDrag() override {
        if (isReset) ItemDragBase::ResetDrag();
    }
    /// Hidden, not destroyed: the list of answers still shows its hint.
    void ActionEnd() override {
        ItemDragBase::ActionEnd();
        object->Hide();
    }
};
COMPONENT(ItemDrag_35, Item::ItemDragBase)

/// One that is alive: it answers being carried.
class Discount_35 : public ItemDrag_35 {
  public:
    std::string carriedAnimation;  // while it is dragged

    void Initialize(Level& level) override {
        ItemDrag_35::Initialize(level);
        disCountAnim = Display().Get<Skeleton>();
        if (disCountAnim) restingAnimation = disCountAnim->animation;
    }

    void Validate(const Data& fields) const {
        if (!Display().Get<Skeleton>()) Reader::Problem(fields, "its picture has to be a character");
    }
    FIELDS(Discount_35, carriedAnimation)

  protected:
    void OpenTargets(bool isOpen) override {
        ItemDrag_35::OpenTargets(isOpen);
        auto& animation = isOpen ? carriedAnimation : restingAnimation;
        if (disCountAnim && !animation.empty()) disCountAnim->Play(animation);
    }

  private:
    Ref<Skeleton> disCountAnim;
    std::string restingAnimation;
};
COMPONENT(Discount_35, ItemDrag_35)

class Snake_35 : public Discount_35 {};
COMPONENT(Snake_35, Discount_35)

// The level

class Level_35 : public StagedLevel {
  public:
    std::vector<Ref<ItemDrag_35>> itemDragBases;  // in the order of their hints
    std::vector<Ref<Floor_35>> floors;            // the roof, five with a neighbour, the street
    Ref<MainCharacter_35> mainCharacter;
    std::vector<Ref<Particles>> fireWork;
    Ref<Collider> boxColliderCharacter;       // where she takes things, on two of the floors
    Ref<ItemDrag_35> scissors;                // travel with her
    std::vector<Ref<Object>> listPosEndGame;  // 0 and 1: where she lands and runs to; 3: where the view ends
    Ref<Object> ListCharacterWin;             // come in from the right at the end
    Ref<Object> moon, buildScape;             // far away: they keep their place in the view
    float pace = 1;  // of the waits until a neighbour is gone; below 1, she goes on while he still walks

    Level_35() {
        levelLength = 5;
        secondsAfterWin = 2;
    }
    void Initialize() override;
    void PlayGame() override;

    size_t FloorIndex() const { return size_t(std::ranges::find(floors, currentFloor) - floors.begin()); }
    /// The neighbour of this floor is out of the way.
    void FinishFloor();
    Task SendOff(Ref<Object> neighbour);
    /// The scene rests until she has reached the next floor, so that nothing is offered to a neighbour who leaves.
    void Watch() { watched = InputLock::OnScene(*object); }

    void Validate(const Data& fields) const {
        if (floors.size() != 7) Reader::Problem(fields, "a roof, five floors and the street are expected in 'floors'");
        if (listPosEndGame.size() < 4) Reader::Problem(fields, "four places are expected in 'listPosEndGame'");
    }
    HintOrder ListedHints() const override { return InOrder(itemDragBases); }

    FIELDS(Level_35, itemDragBases, floors, mainCharacter, fireWork, boxColliderCharacter, scissors, listPosEndGame,
           ListCharacterWin, moon, buildScape, pace)
    REQUIRED(Level_35, itemDragBases, mainCharacter, boxColliderCharacter, scissors, ListCharacterWin, moon, buildScape)

  protected:
    void OnWinning() override {
        AudioCtrl::Instance().PlayOneShot("fireworkblast");
        for (auto& particles : fireWork)
            if (particles) particles->Play();
    }

  private:
    void SetCurrentFloor(Floor_35& floor);
    void MoveToNextFloor();
    void ArriveAt(Floor_35& floor);
    Task PlayClosing();

    Ref<Floor_35> currentFloor;
    InputLock watched;
};

void Level_35::Initialize() {
    StagedLevel::Initialize();
    SetCurrentFloor(*floors.front());
    ListCharacterWin->Hide();
    if (auto camera = CamCtrl::Instance) camera->StopTween();
}

/// Input comes on when she has reached the first neighbour.
void Level_35::PlayGame() {
    constexpr float secondsOnTheRoof = 5;
    TryToPlayVoice("Intro");
    AudioCtrl::Instance().PlayOneShot("fire");
    ShowIntro(introToastSeconds);
    Item::ActionForStepManager::DoAll(*currentFloor, currentFloor->arriveActions);
    After("WaitForIntro", secondsOnTheRoof, [this] { MoveToNextFloor(); });
}

void Level_35::SetCurrentFloor(Floor_35& floor) {
    currentFloor = &floor;
    const size_t index = FloorIndex();
    boxColliderCharacter->SetEnabled(index == 2 || index == 5);
}

Task Level_35::SendOff(Ref<Object> neighbour) {
    constexpr float aside = 3, seconds = 2;
    if (auto collider = neighbour->Get<Collider>()) collider->Off();  // nothing is kept up there
    MoveXTo(*neighbour, neighbour->Position().x + aside, seconds);
    co_await Seconds(seconds * pace);
    FinishFloor();
}

void Level_35::FinishFloor() {
    CountPoint(false);
    MoveToNextFloor();
}

void Level_35::MoveToNextFloor() {
    constexpr float seconds = 1;
    const size_t next = FloorIndex() + 1;
    if (IsEnding() || next >= floors.size()) return;  // the clock may have run out while a neighbour left
    const float gap = std::abs(floors[next]->GetPosition().y - currentFloor->GetPosition().y);
    Watch();
    Item::ActionForStepManager::DoAll(*currentFloor, currentFloor->leaveActions);
    if (next + 1 == floors.size()) {
        BeginEnding(LevelResult::Win);  // the clock cannot run out on the way
        PlayClosing();
    } else {
        mainCharacter->MoveTo(mainCharacter->object->Position() - Vector2{0, gap}, seconds);
        if (auto camera = CamCtrl::Instance)
            camera->MoveCam(camera->object->Position() - Vector2{0, gap}, seconds, Ease::Linear);
    }
    MoveYTo(*moon, moon->Position().y - gap, seconds).Ease(Ease::Linear);
    MoveYTo(*buildScape, buildScape->Position().y - gap, seconds).Ease(Ease::Linear).OnDone(this, [this, next] {
        ArriveAt(*floors[next]);
    });
}

void Level_35::ArriveAt(Floor_35& floor) {
    if (IsLost()) return;
    interactHandler->Activate();  // she has reached the first neighbour
    watched.End();
    SetCurrentFloor(floor);
    scissors->TakeOrigin();
    Item::ActionForStepManager::DoAll(floor, floor.arriveActions);
}

Task Level_35::PlayClosing() {
    ListCharacterWin->Show();
    if (auto camera = CamCtrl::Instance) camera->MoveCam(listPosEndGame[3]->Position(), 1, Ease::Linear);
    Object& hero = *mainCharacter->object;
    co_await MoveTo(hero, listPosEndGame[0]->Position(), 0.5f).Ease(Ease::Linear);
    co_await MoveTo(hero, listPosEndGame[1]->Position(), 0.5f).Ease(Ease::InBack);
    mainCharacter->PlayAnimation("Win", true);
    co_await MoveXTo(*ListCharacterWin, ListCharacterWin->Position().x - 4.2f, 0.5f).Ease(Ease::Linear);
    ActEnding();
}

COMPONENT(Level_35, StagedLevel)

// Targets

/// Takes the thing of its step once. Any other stays where it was let go.
class Target_35 : public Item::ItemDropBase {
  public:
    Ref<TextSoundCtrl> textSoundCtrl;  // the level's lines
    Item::StepList workedActions;      // when the thing has done its work

    bool Accepts(const BaseDraggableObject& thing) const final { return dynamic_cast<const ItemDrag_35*>(&thing); }

    FIELDS(Target_35, textSoundCtrl, workedActions)

  protected:
    bool Take(Item::NumberedDrag& thing) final;
    virtual bool Wants(const ItemDrag_35& item) const { return !isComplete && item.CheckMatchId(id); }
    virtual Task Use(Ref<ItemDrag_35> item) = 0;
    virtual void Refuse(ItemDrag_35& item) { item.StayThere(); }
    void End(ItemDrag_35& item) {
        item.ActionEnd();
        Item::ActionForStepManager::DoAll(*this, workedActions);
    }
    void Speak(int line) {
        if (textSoundCtrl) textSoundCtrl->PlayOneShot(line);
    }

    LevelOf<Level_35> level{this};
};
COMPONENT(Target_35, Item::ItemDropBase)

bool Target_35::Take(Item::NumberedDrag& thing) {
    auto& item = static_cast<ItemDrag_35&>(thing);
    if (!Wants(item)) {
        Refuse(item);
        return false;
    }
    item.isReset = false;
    isComplete = true;
    Use(&item);
    return true;
}

/// Cuts, and goes back to where it belongs.
class Scissor_35 : public Component {
  public:
    Ref<Renderer> scissor;
    Ref<Object> cutPlace, endPlace;

    Task PlayDoMove() {
        Object& moved = *scissor->object;
        const float seconds = Distance(moved.Position(), cutPlace->Position()) * 0.5f;
        co_await MoveTo(moved, cutPlace->Position(), seconds);
        co_await TurnTo(moved, 25, seconds);
        AudioCtrl::Instance().PlayOneShot("Scissors", 0.75f);
        co_await MoveTo(moved, endPlace->Position(), 0.75f);
        scissor->SetEnabled(false);
    }

    FIELDS(Scissor_35, scissor, cutPlace, endPlace)
    REQUIRED(Scissor_35, scissor, cutPlace, endPlace)
};
COMPONENT(Scissor_35, Component)

class Streamer_35 : public Target_35 {
  public:
    Ref<AnimHander> streamerAnim;
    Ref<Scissor_35> scissor35;
    Ref<Particles> particleSystem;  // goes off at a wrong thing

    FIELDS(Streamer_35, streamerAnim, scissor35, particleSystem)
    REQUIRED(Streamer_35, streamerAnim, scissor35, particleSystem)

  protected:
    Task Use(Ref<ItemDrag_35> item) override {
        level->Watch();
        co_await scissor35->PlayDoMove();
        End(*item);
        for (auto plait : {"hair_R", "hair_L"}) streamerAnim->SetActiveSlot(plait, false);
        co_await Seconds(0.5 * level->pace);
        streamerAnim->SetAnim("Tuc_gian");
        Speak(0);
        level->ShowToastMessage("sub_des_035_1", 2);
        co_await Seconds(level->pace);
        level->SendOff(object);
    }
    void Refuse(ItemDrag_35& item) override {
        Target_35::Refuse(item);
        item.Display().Hide();
        particleSystem->Play();
        Speak(4);
        level->ShowToastMessage("sub_des_035_2", 2);
        level->Lose();
    }
};
COMPONENT(Streamer_35, Target_35)

class OldPerson_35 : public Component {
  public:
    Ref<AnimHander> animHander;

    void Start() override { animHander->SetActiveSlot("stick", false); }  // it props his window open
    FIELDS(OldPerson_35, animHander)
    REQUIRED(OldPerson_35, animHander)
};
COMPONENT(OldPerson_35, Component)

/// Where the hero takes things: the coin for the old man, and the snake.
class MainCharacterDrop_35 : public Target_35 {
  public:
    Ref<OldPerson_35> oldPerson;
    Ref<Object> snakePipe;
    Ref<Collider> boxColliderCane;

    void Start() override { snakePipe->Hide(); }

    FIELDS(MainCharacterDrop_35, oldPerson, snakePipe, boxColliderCane)
    REQUIRED(MainCharacterDrop_35, oldPerson, snakePipe)

  protected:
    bool Wants(const ItemDrag_35& item) const override {
        return item.CheckMatchId(int(level->FloorIndex())) && floorDone != level->FloorIndex();
    }
    Task Use(Ref<ItemDrag_35> item) override {
        floorDone = level->FloorIndex();
        AudioCtrl::Instance().PlayOneShot("correct");
        item->UseUp();
        End(*item);
        return floorDone == 2 ? PayOldPerson() : ClimbDownSnake();
    }

  private:
    Task PayOldPerson() {
        if (boxColliderCane) boxColliderCane->Off();
        Speak(1);
        level->ShowToastMessage("sub_des_035_4", 4);
        co_await Seconds(4 * level->pace);
        level->SendOff(oldPerson->object);
    }
    Task ClimbDownSnake() {
        snakePipe->Show();
        level->ShowToastMessage("sub_des_035_7", 2);
        co_await Seconds(0.5);
        level->FinishFloor();
    }

    size_t floorDone = 0;
};
COMPONENT(MainCharacterDrop_35, Target_35)

class HouseWife_35 : public Target_35 {
  public:
    Ref<AnimHander> houseWifeAnim;

    FIELDS(HouseWife_35, houseWifeAnim)
    REQUIRED(HouseWife_35, houseWifeAnim)

  protected:
    Task Use(Ref<ItemDrag_35> item) override {
        item->UseUp();
        End(*item);
        level->Watch();
        houseWifeAnim->SetAnim("chay");
        Speak(2);
        level->ShowToastMessage("sub_des_035_5", 3);
        co_await Seconds(level->pace);
        level->SendOff(object);
    }
};
COMPONENT(HouseWife_35, Target_35)

class Hammer_35 : public Component {
  public:
    Ref<Object> target;

    Task PlayAnimation() {
        co_await MoveTo(*object, target->Position(), Distance(object->Position(), target->Position()) * 0.5f);
        co_await TurnTo(*object, 75, 0.25f);
        co_await TurnTo(*object, 0, 0.25f);
        AudioCtrl::Instance().PlayOneShot("hammer", 0.75f);
    }

    FIELDS(Hammer_35, target)
    REQUIRED(Hammer_35, target)
};
COMPONENT(Hammer_35, Component)

class Gamer_35 : public Target_35 {
  public:
    Ref<AnimHander> gamerAnim;
    Ref<Object> phone;  // in place of the one in his hand, until he has it back
    Ref<Hammer_35> hammer;

    FIELDS(Gamer_35, gamerAnim, phone, hammer)
    REQUIRED(Gamer_35, gamerAnim, phone, hammer)

  protected:
    Task Use(Ref<ItemDrag_35> item) override {
        level->Watch();
        hammer->object->Show();
        co_await hammer->PlayAnimation();
        End(*item);
        gamerAnim->SetActiveSlot("dt", false);
        phone->Show();
        co_await Seconds(2 * level->pace);
        gamerAnim->SetAnim("Buc_tuc");
        phone->Hide();
        AudioCtrl::Instance().PlayOneShot("angryMan", 0.75f);
        level->ShowToastMessage("sub_des_035_6", 3);
        co_await Seconds(2 * level->pace);
        level->SendOff(object);
    }
};
COMPONENT(Gamer_35, Target_35)

// Pulled by a finger, also while input is off

/// Uncovers the gold: it falls when it is pulled out.
class Dash_35 : public Pullable {
  public:
    Ref<Collider> goldBoxCollider;

    void Start() override { goldBoxCollider->SetEnabled(false); }
    /// From now on it cannot be pulled.
    void DisableCollider() {
        if (auto collider = Get<Collider>()) collider->Off();
    }

    FIELDS(Dash_35, goldBoxCollider)
    OPERATIONS(Dash_35, DisableCollider)
    REQUIRED(Dash_35, goldBoxCollider)

  protected:
    void OnPulled() override {
        goldBoxCollider->SetEnabled(true);
        auto& falling = object->Add<Falling>();
        falling.seconds = 4;
        falling.Fall();
    }
};
COMPONENT(Dash_35, Pullable)

/// Holds something up, as its PulledActions show.
class Cane_35 : public Pullable {
  public:
    Ref<Level_35> level;
    Ref<TextSoundCtrl> textSoundCtrl;
    Ref<Dash_35> dash;  // cannot be pulled after it

    FIELDS(Cane_35, level, textSoundCtrl, dash)
    REQUIRED(Cane_35, level)

  protected:
    void OnPulled() override {
        if (textSoundCtrl) textSoundCtrl->PlayOneShot(3);
        if (dash) dash->DisableCollider();
        level->ShowToastMessage("sub_des_035_3", 3);
        level->Lose();
    }
};
COMPONENT(Cane_35, Pullable)
