// Level/Level69: Five more years: every wake-up takes years off the pilot's nap, and he dozes off again until none are
// left.
#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/characters/speaker.h"
#include "core/items/pressable.h"
#include "core/items/step_items.h"
#include "core/level/own_level.h"
#include "core/level/screen_pieces.h"
#include "core/level/staged_level.h"
#include "core/processors/look_processors.h"
#include "core/scenery/cam_ctrl.h"
#include "core/touch/collider_group.h"
#include "core/touch/interact_handler.h"
#include "engine/animation/animator.h"
#include "engine/base/format.h"
#include "engine/graphics/picture.h"

class Level_69;

/// Plays the wake-ups. Input is off during each, and the years are taken off at its end.
class ControlAni_69 : public PointerReader {
  public:
    Ref<Object> mainBoySleep, mainBoyAwake;  // exactly one is shown
    Ref<AnimHander> boyAnimSleep, girlAnim, windowBoyAnim;
    Ref<BubblesCtrl> boyBubblesCtrl, girlBubblesCtrl, windowBoyBubblesCtrl;
    std::vector<ContentBubble> mainBoyContentBubbles;  // by wake-up index
    std::vector<Sound::Clip> boyAudioClips;            // by the same index
    Sound::Clip girlSound, windowBoySound;
    float leastSecondsAtLast = 3;  // that he sits up for before the ending
    float secondsToEndGame = 1;    // from there to its picture; half a second at most after the boy at the window
    bool canBeHurried = false;     // by a touch: he drops off at once, and what was touched answers
    Ref<Object> endGame;
    Ref<Processable::ChangeSpriteAlphaProcessor> endGameProcessor;

    void Initialize(Level_69& level);
    Task PlayAniOnPicture();
    Task PlayAniOnWindowBoy();
    Task PlayAniNormal(int index);
    bool IsPlayAni() const { return isPlayAni; }

    FIELDS(ControlAni_69, mainBoySleep, mainBoyAwake, boyAnimSleep, girlAnim, windowBoyAnim, boyBubblesCtrl,
           girlBubblesCtrl, windowBoyBubblesCtrl, mainBoyContentBubbles, boyAudioClips, girlSound, windowBoySound,
           leastSecondsAtLast, secondsToEndGame, canBeHurried, endGame, endGameProcessor)
    REQUIRED(ControlAni_69, mainBoySleep, mainBoyAwake, boyAnimSleep, girlAnim, windowBoyAnim, boyBubblesCtrl,
             girlBubblesCtrl, windowBoyBubblesCtrl, endGame, endGameProcessor)

  protected:
    void Pressed(Vector2) override { isHurried = IsPlayAni() && canBeHurried; }

  private:
    void BeginAni();
    /// So long, or until the player goes on, though at least `least`.
    Task Watch(float seconds, float least = 0);
    /// He sits up and says his line; then he sleeps on or, after the last point, the ending begins.
    Task WakeBoy(int index, int years, float untilEndGame);
    void SetAwake(bool isAwake);
    void PlayEndGame();

    Ref<Level_69> level69;
    bool isPlayAni = false, isHurried = false;
    InputLock wakeUp;
};

class Level_69 : public StagedLevel {
  public:
    Ref<ControlAni_69> controlAni_69;
    int year = 100;

    Level_69() { secondsAfterWin = 8; }
    void Initialize() override;
    /// Takes so many years off the counter.
    void SetYear(int value);

    FIELDS(Level_69, controlAni_69, year)
    OPERATIONS(Level_69, SetYear)
    REQUIRED(Level_69, controlAni_69)

  protected:
    /// Each plays its own wake-up.
    void CompleteStep(int index) override;

  private:
    void BoyAwake(int index);
};

void Level_69::Initialize() {
    StagedLevel::Initialize();
    controlAni_69->Initialize(*this);
    SetYear(0);
    if (auto camera = CamCtrl::Instance) camera->StopTween();
}

void Level_69::CompleteStep(int index) {
    const bool isLast = CountPoint(false);
    BoyAwake(index);
    if (isLast) Win();
}

void Level_69::SetYear(int value) {
    year -= value;
    ProgressNumber::Of(*object, "level_69_year").SetNumber(year);
}

void Level_69::BoyAwake(int index) {
    if (index == 0)
        controlAni_69->PlayAniOnPicture();
    else if (index == 1)
        controlAni_69->PlayAniOnWindowBoy();
    else
        controlAni_69->PlayAniNormal(index);
}

COMPONENT(Level_69, StagedLevel)

// Wake-ups

namespace {

constexpr int yearsForLove = 15, yearsForOthers = 10;

/// The bubble stays until it is hushed, or until somebody else speaks.
void Say(BubblesCtrl& bubble, const ContentBubble& content, Sound::Clip voice, Speaker::Side side) {
    auto& speaker = Speaker::Of(*bubble.object);
    speaker.side = side;
    speaker.hushesOthers = true;
    speaker.Say(content, 0, voice);
}

void MoveToCamera(Object& object) {
    if (auto camera = Camera::Main()) object.SetPosition(camera->object->Position());
}

}  // namespace

void ControlAni_69::Initialize(Level_69& level) {
    level69 = &level;
    for (auto slot : {"1_ot_2", "1_tat_chan", "1_chan_trai"}) boyAnimSleep->SetActiveSlot(slot, false);
}

void ControlAni_69::BeginAni() {
    wakeUp = InputLock::OnScene(*object);
    isPlayAni = true;
    isHurried = false;
}

Task ControlAni_69::Watch(float seconds, float least) {
    const double began = gameTime.now;
    while (gameTime.now < began + (isHurried ? least : seconds)) co_await NextFrame();
}

Task ControlAni_69::PlayAniOnPicture() {
    BeginAni();
    Say(*girlBubblesCtrl, {"sub_des_069_1", "", ""}, girlSound, Speaker::Side::Right);
    girlAnim->SetAnim("noi_chuyen");
    co_await Watch(girlSound.Length());
    girlAnim->SetAnim("buon");
    WakeBoy(0, yearsForLove, secondsToEndGame);
}

Task ControlAni_69::PlayAniOnWindowBoy() {
    BeginAni();
    windowBoyAnim->SetAnim("nhay_mat", 0.1f, false);
    co_await Watch(1.2f);
    windowBoyAnim->SetAnim("Idle");
    Say(*windowBoyBubblesCtrl, {"sub_des_069_2", "", ""}, windowBoySound, Speaker::Side::Left);
    co_await Watch(2);
    WakeBoy(1, yearsForLove, std::min(0.5f, secondsToEndGame));
}

Task ControlAni_69::PlayAniNormal(int index) {
    BeginAni();
    return WakeBoy(index, yearsForOthers, secondsToEndGame);
}

Task ControlAni_69::WakeBoy(int index, int years, float untilEndGame) {
    const bool isLast = level69->currentPoint == level69->levelLength;
    float seconds = isLast ? leastSecondsAtLast : 3;
    SetAwake(true);
    if (const auto line = size_t(index); line < mainBoyContentBubbles.size() && line < boyAudioClips.size()) {
        Say(*boyBubblesCtrl, mainBoyContentBubbles[line], boyAudioClips[line], Speaker::Side::Right);
        seconds = std::max(seconds, boyAudioClips[line].Length());
    } else {
        LogError(Format("{0} has no line {1}", object->Path(), index));
    }
    co_await Watch(seconds, 0.7f);

    Speaker::Of(*boyBubblesCtrl->object).Hush();
    level69->SetYear(years);
    if (isLast) {
        girlAnim->SetAnim("vui_ve");
        After("PlayEndGame", untilEndGame, [this] { PlayEndGame(); });
        co_return;
    }
    SetAwake(false);
    wakeUp.End();
    isPlayAni = false;
}

void ControlAni_69::SetAwake(bool isAwake) {
    mainBoySleep->SetShown(!isAwake);
    mainBoyAwake->SetShown(isAwake);
}

void ControlAni_69::PlayEndGame() {
    endGame->Show();
    endGameProcessor->Do();
    AudioCtrl::Instance().PlayOneShot("meme_romatic_music");
}

COMPONENT(ControlAni_69, PointerReader)

// Items

/// The button in the computer's close-up. It works once.
class ItemClick_69 : public Pressable {
  public:
    Ref<Level_69> level;
    std::shared_ptr<Art> spriteAfterClick;
    Ref<Object> parentGameObject;  // the close-up
    Ref<Object> pcBefore, pcAfter;
    std::vector<Ref<Collider>> colliders;  // disabled by the click; the close button's belongs here

    ItemClick_69() { disableColliderItself = true; }
    /// Moves the close-up to where the camera looks.
    void SetPosition() { MoveToCamera(*parentGameObject); }

    FIELDS(ItemClick_69, level, spriteAfterClick, parentGameObject, pcBefore, pcAfter, colliders)
    REQUIRED(ItemClick_69, level, parentGameObject, pcBefore, pcAfter)
    OPERATIONS(ItemClick_69, SetPosition)

  protected:
    void Pressed(Vector2 place) override;

  private:
    Task PlayAni();
};

void ItemClick_69::Pressed(Vector2 place) {
    for (auto& collider : colliders)
        if (collider) collider->Off();
    Pressable::Pressed(place);
    if (auto picture = Get<Picture>()) picture->art = spriteAfterClick;
    pcBefore->Hide();
    pcAfter->Show();
    After("PlayAni", 0.75, [this, acted = level->HoldClock()] { PlayAni(); });
}

Task ItemClick_69::PlayAni() {
    constexpr int wakeUp = 4;
    const auto acted = level->HoldClock();
    PassHint();
    co_await ScaleTo(*parentGameObject, {0, 0}, 0.6f);
    level->AddPoint(wakeUp);
    parentGameObject->Hide();
}

COMPONENT(ItemClick_69, Pressable)

/// Closes the close-up, and turns on the input that was off under it.
class ItemClickClose_69 : public Pressable {
  public:
    Ref<Object> parentGameObject;

    FIELDS(ItemClickClose_69, parentGameObject)
    REQUIRED(ItemClickClose_69, parentGameObject)

  protected:
    void Pressed(Vector2 place) override {
        Pressable::Pressed(place);
        parentGameObject->Hide();
        if (auto dispatcher = OwnLevel::Dispatcher(*object)) dispatcher->Activate();
    }
};
COMPONENT(ItemClickClose_69, Pressable)

/// Its begin and reset lists each run twice.
class ItemDragHeatSock_69 : public Item::ItemDrag {
  public:
    void BeginDrag() override {
        ItemDrag::BeginDrag();
        Item::ActionForStepManager::DoAll(*this, BeginDragActions);
    }
    void OnCameBack() override {
        ItemDrag::OnCameBack();
        Item::ActionForStepManager::DoAll(*this, ResetDragActions);
    }
};
COMPONENT(ItemDragHeatSock_69, Item::ItemDrag)

class Phone_69 : public Component {
  public:
    Ref<Animator> animator;

    /// Moves the phone to where the camera looks.
    void SetPosition() { MoveToCamera(*object); }
    void SetDisable() { animator->SetBool("isDisable", true); }

    FIELDS(Phone_69, animator)
    REQUIRED(Phone_69, animator)
    OPERATIONS(Phone_69, SetPosition, SetDisable)
};
COMPONENT(Phone_69, Component)

class ControlCollider_69 : public ColliderGroup {
  public:
    /// Records which of its colliders are enabled, for RestoreColliders.
    void GetListStatusCollider() { memory.Note(colliders); }

    OPERATIONS(ControlCollider_69, GetListStatusCollider)
};
COMPONENT(ControlCollider_69, ColliderGroup)
