// Level/Level13: A tired girl bakes a cake in stages while her mother watches. Each stage takes one thing that gives
// her strength, or one that draws the mother away so that she can take a shortcut.
#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/characters/text_sound_ctrl.h"
#include "core/touch/interact_handler.h"
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/base/random.h"
#include "engine/graphics/particles.h"
#include "levels/narrative/chore_level.h"

namespace FindWork {

using Objects = std::vector<Ref<Object>>;

static void SetShown(const Objects& objects, bool isShown) {
    for (auto& one : objects) one->SetShown(isShown);
}
static void PlayClip(const std::vector<Sound::Clip>& clips, size_t index, float delay = 0) {
    if (index < clips.size()) AudioCtrl::Instance().PlayOneShot(clips[index], 1, delay);
}

// Characters, which are the drop targets

class ItemDropFindWork : public Item::ItemDropBase {};

// Works off the stages. Working is started by the level and, unless the level has ended, finishes
// by calling its EndWorking, which counts the stage; Sleep loses instead.
class GirlDrop : public ItemDropFindWork {
  public:
    Ref<TextSoundCtrl> textSound;
    Ref<AnimHander> animGirl;
    std::vector<Sound::Clip> audioClips;  // the first: working by hand
    Ref<Object> sleepMaskObj, posBubble;
    float secondsAsleep = 6;  // until the level reports it

    void Initialize(Level&) override;
    /// Does the current stage: by hand after her line `idxTxt`, or else by the shortcut.
    Task Working(bool working, int idxTxt);
    void ShowStrength();
    void LookTired(int sigh = tiredSigh);
    Task Sleep(Sound::Clip snoring);
    void PlayBubble(std::string key, float seconds);
    void PlaySoundSmile() {}  // for scenes that call it

    FIELDS(GirlDrop, textSound, animGirl, audioClips, sleepMaskObj, posBubble, secondsAsleep)
    REQUIRED(GirlDrop, textSound, animGirl, sleepMaskObj, posBubble)
    OPERATIONS(GirlDrop, PlayBubble, PlaySoundSmile)

  private:
    // The first three go to PlayOneShot and strongLine to the bubble methods, so the two zeros
    // mean different things.
    static constexpr int shortcutSound = 0, rareSigh = 1, tiredSigh = 2, strongLine = 0;  // entries of textSound

    Task WorkByHand(int idxTxt);
    Task TakeShortcut();
};

// Whatever draws her away, LetGirlCheat starts the girl's shortcut in the meantime and WatchAgain
// ends the absence. An InputLock is held while she is busy.
class MotherDrop : public ItemDropFindWork {
  public:
    static constexpr int cockroachLine = 0, slippersLine = 1, asleepLine = 2;  // bubbles of textSound

    Ref<TextSoundCtrl> textSound;
    Ref<AnimHander> animMother;
    Objects slippers;  // not to be had while she is away
    Ref<Particles> heartTrail, noteMusicVfx;
    Ref<Object> chance;         // shown while the player may start the shortcut; without it the girl does so by herself
    float secondsOfChance = 0;  // then she does
    Item::StepList cheatActions;  // the shortcut begins

    void Initialize(Level&) override;
    void MoveByHonney();
    void MoveByCockRoach();
    Task Singing();
    void Angry(int idxSound);
    // The wait in LetGirlCheat watches whether chance is shown, so hiding it ends the wait early.
    void TakeChance() {
        if (chance) chance->Hide();
    }

    FIELDS(MotherDrop, textSound, animMother, slippers, heartTrail, noteMusicVfx, chance, secondsOfChance, cheatActions)
    REQUIRED(MotherDrop, textSound, animMother, heartTrail, noteMusicVfx)
    OPERATIONS(MotherDrop, TakeChance)

  private:
    static constexpr int songSound = 1, phoneSound = 2;  // entries of textSound

    Task RunOffAndBack(std::string gait);
    Task LetGirlCheat(float secondsToNotice, float secondsToAct);
    void WatchAgain();
};

class CowDrop : public ItemDropFindWork {
  public:
    std::vector<Sound::Clip> audioClips;  // the hit, and her answer
    Ref<Particles> hitVfx;

    void Initialize(Level&) override { hitVfx->object->Hide(); }
    void HitDamge();
    void FillMilk() {}  // for scenes that call it

    FIELDS(CowDrop, audioClips, hitVfx)
    REQUIRED(CowDrop, hitVfx)
    OPERATIONS(CowDrop, FillMilk)
};

// Things to drag

class ItemDragFindWork : public ChoreDrag {
  public:
    Sound::Clip soundGirl;
    int idxText = 0;  // the girl's line; 0: her usual one, without a bubble; below 0: silence

    void ActionEnd() override;

    FIELDS(ItemDragFindWork, soundGirl, idxText)
};

class ItemWorkingNomal : public ItemDragFindWork {
  public:
    void ActionEnd() override;
};

class ItemCupWater : public ItemWorkingNomal {
  public:
    Ref<Object> itemGlass;  // left over

    void ActionEnd() override;

    FIELDS(ItemCupWater, itemGlass)
};

// It fans for two seconds before she starts, so it begins the stage itself rather than through
// ItemWorkingNomal.
class ItemFanMo : public ItemDragFindWork {
  public:
    Ref<Animator> animator;
    Sound::Clip audioClip;
    Vector2 fanningAt = {3.54f, 4.68f};  // local place of the display object

    void Initialize(Level& level) override;
    void ActionEnd() override;
    void Deactive() { object->Hide(); }

    FIELDS(ItemFanMo, animator, audioClip, fanningAt)
    REQUIRED(ItemFanMo, animator, displayObject)
    OPERATIONS(ItemFanMo, Deactive)
};

// Begins no stage; it brings out itemCupMilk instead.
class ItemGlass : public ItemDragFindWork {
  public:
    Ref<Object> itemCupMilk;

    void ActionEnd() override;

    FIELDS(ItemGlass, itemCupMilk)
    REQUIRED(ItemGlass, itemCupMilk)
};

class ItemMic : public ItemDragFindWork {
  public:
    void ActionEnd() override;
};

class ItemCockroach : public ItemDragFindWork {
  public:
    void ActionEnd() override;
};

class ItemSleepMask : public ItemDragFindWork {
  public:
    bool isSleep = true;  // otherwise it only comes back, and its hint stays passed

    void ActionEnd() override;
    bool WasUndone() const override { return isSleep; }

    FIELDS(ItemSleepMask, isSleep)
};

// A losing item: it flies off, angers the mother and ends the level.
class ItemDragSlippers : public ItemDragFindWork {
  public:
    Ref<Animator> animator;
    Objects slippersOut, slippersIn;     // taken off, and worn
    Vector2 landsAt = {8.86f, 10};       // local place of the display object
    Vector2 landedScale = {0.4f, 0.4f};  // of the display object

    void Initialize(Level& level) override;
    void BeginDrag() override;
    void ResetDrag() override;
    void ActionEnd() override;

    FIELDS(ItemDragSlippers, animator, slippersOut, slippersIn, landsAt, landedScale)
    REQUIRED(ItemDragSlippers, animator, displayObject)

  private:
    void SetOut(bool isOut);
    Task Fly();
};

// The phone and the door

/// The ringing phone: three sounds, and then the mother runs off.
class ItemPhone : public Component {
  public:
    std::vector<AudioMulti> audioMultis;

    Task StartCall();

    FIELDS(ItemPhone, audioMultis)

  private:
    /// Returns the sound's length.
    float Play(size_t index) const;
};

// Takes a tap, not a drag, and hands over to itemPhone, which rings.
class ItemDragPhone : public Item::ItemTapBase {
  public:
    Ref<ItemPhone> itemPhone;

    void TapOn() override;

    FIELDS(ItemDragPhone, itemPhone)
    REQUIRED(ItemDragPhone, itemPhone)
};

/// Slides open once.
class SwipeDoor : public BaseSwipeableObject {
  public:
    float valueMove = 0;  // to the left
    float duration = 0;
    std::vector<Sound::Clip> audioClips;  // the door, and what is behind it
    Ref<Object> hideObj;                  // behind it

    void Awake() override;
    void SuccessSwipe() override;

    FIELDS(SwipeDoor, valueMove, duration, audioClips, hideObj)
};

// The level

class LevelFindWork_Cake : public ChoreLevel {
  public:
    Objects resultObjs, ingredientObjs;  // one of each for every stage
    Ref<Object> bowl;                    // where the ingredients fly; without it they only vanish
    Ref<Particles> tingVfx;
    Ref<GirlDrop> girlDrop;
    Ref<MotherDrop> motherDrop;
    Ref<CowDrop> cowDrop;  // may be null
    Sound::Clip audioClipBG;

    LevelFindWork_Cake() { secondsAfterWin = 1.5f; }
    void Initialize() override;
    int GetStars() override;

    void StartWorking(bool working, int idxTxt);
    void EndWorking();
    /// Whether the current stage is the last one, or all are done.
    bool IsEnd() const { return currentPoint >= levelLength - 1; }
    /// Loses now, and reports it after so many seconds.
    void LoseWithin(float seconds);

    void Validate(const Data& fields) const;
    FIELDS(LevelFindWork_Cake, resultObjs, ingredientObjs, bowl, tingVfx, girlDrop, motherDrop, cowDrop, audioClipBG)
    REQUIRED(LevelFindWork_Cake, resultObjs, tingVfx, girlDrop, motherDrop)

  protected:
    Sound::Clip Music() const override { return audioClipBG; }
    void OnWon() override { girlDrop->ShowStrength(); }

  private:
    // Raised when work begins, whereas currentPoint rises when it ends, so a stage in work has
    // taken its ingredient but has not yet counted.
    size_t stagesBegun = 0;
};

void LevelFindWork_Cake::Validate(const Data& fields) const {
    // With 5 results and 4 ingredients the fifth stage could not begin: levelLength comes from
    // resultObjs, but StartWorking stops at the end of ingredientObjs.
    if (ingredientObjs.size() != resultObjs.size())
        Reader::Problem(fields, "every entry of resultObjs needs one of ingredientObjs");
}

void LevelFindWork_Cake::Initialize() {
    levelLength = int(resultObjs.size());
    ChoreLevel::Initialize();
}

// A Time of 60 gives one star with 5 seconds left (8.3 percent), two with 9 (15 percent) and three
// with 15 (25 percent). Exactly 10 and 20 percent fall to the better side.
int LevelFindWork_Cake::GetStars() {
    if (!configuration->IsLimitedTime) return 3;
    const float percentLeft = countdown / configuration->Time * 100;
    return percentLeft < 10 ? 1 : percentLeft < 20 ? 2 : 3;
}

// Begins a stage: uses up the next ingredient and sets the girl to work without waiting for her.
// The stage counts in EndWorking.
void LevelFindWork_Cake::StartWorking(bool working, int idxTxt) {
    constexpr float tossHeight = 1, tossSeconds = 0.4f;
    // Callers may come here after waits, during which the level may have ended.
    if (IsEnding() || stagesBegun >= ingredientObjs.size()) return;
    Ref<Object> ingredient = ingredientObjs[stagesBegun++];
    if (bowl)
        JumpTo(*ingredient, bowl->Position(), tossHeight, 1, tossSeconds).OnDone(this, [ingredient] {
            ingredient->Hide();
        });
    else
        ingredient->Hide();
    girlDrop->Working(working, idxTxt);
}

void LevelFindWork_Cake::EndWorking() {
    if (IsEnding()) return;
    // currentPoint still counts the earlier stages, so it is the index of this one: after two
    // stages it picks resultObjs[2]. AddPoint must therefore come last.
    auto& result = *resultObjs[size_t(currentPoint)];
    result.Show();
    tingVfx->object->SetPosition(result.Position());
    tingVfx->Play();
    AudioCtrl::Instance().PlayOneShot("correct");
    interactHandler->NoteUse(*girlDrop, result.Position());  // the reward stars belong to the cake, not to the item
    AddPoint();
}

void LevelFindWork_Cake::LoseWithin(float seconds) {
    secondsAfterLose = seconds;
    Lose();
}

// The girl

void GirlDrop::Initialize(Level&) {
    animGirl->SetAnim("met_moi");
    sleepMaskObj->Hide();
}

Task GirlDrop::Working(bool working, int idxTxt) {
    auto& level = *LevelOf<LevelFindWork_Cake>(this);
    // Lasts until End or the end of this coroutine. Work by hand lets go of it when she is tired
    // again, a shortcut when the stage has counted.
    InputLock atWork = InputLock::OnScene(*object);
    co_await (working ? WorkByHand(idxTxt) : TakeShortcut());
    // The clock may run out while she works; the stage then does not count and her pose is left to
    // the ending.
    if (level.IsEnding()) co_return;
    // At the last stage she neither tires nor pauses, since the win sets her pose. With 5 stages
    // IsEnd is true from the fourth point on.
    if (!level.IsEnd()) {
        if (working) {
            // The usual sigh in about seven cases of ten.
            LookTired(RandomInt(0, 99) < 70 ? tiredSigh : rareSigh);
            atWork.End();
        } else {
            animGirl->SetAnim("vui");
        }
        co_await Seconds(0.25);
    }
    level.EndWorking();
}

Task GirlDrop::WorkByHand(int idxTxt) {
    if (idxTxt > 0) textSound->PlayBubbles(idxTxt, false);
    if (idxTxt == 0) textSound->PlaySoundBubbles(strongLine);
    animGirl->SetAnim("khoe_manh");
    // Waits for her line to end, or 1.5 seconds when she is silent, before the work of 1.8
    // seconds.
    co_await Seconds(idxTxt >= 0 ? textSound->GetTimeSoundBubbles(idxTxt) : 1.5f);
    if (LevelOf<LevelFindWork_Cake>(this)->IsEnding()) co_return;
    PlayClip(audioClips, 0);
    animGirl->SetAnim("nhao_banh");
    co_await Seconds(1.8);
}

// Far quicker than WorkByHand: 0.3 seconds against 1.8 and the length of her line.
Task GirlDrop::TakeShortcut() {
    textSound->PlayOneShot(shortcutSound);
    animGirl->SetAnim("an_gian", 0.1f, false);
    co_await Seconds(0.3);
}

// Serves the win as well as the moment in LetGirlCheat when the mother is busy.
void GirlDrop::ShowStrength() {
    textSound->PlayBubbles(strongLine, false);
    animGirl->SetAnim("khoe_manh");
}

void GirlDrop::LookTired(int sigh) {
    textSound->PlayOneShot(sigh);
    animGirl->SetAnim("met_moi");
}

Task GirlDrop::Sleep(Sound::Clip snoring) {
    auto& level = *LevelOf<LevelFindWork_Cake>(this);
    sleepMaskObj->Show();
    // The loss starts now and is reported after secondsAsleep. That has to exceed the 2 seconds
    // below, or the result comes before the mother's anger; the default of 6 leaves 4 for it.
    level.LoseWithin(secondsAsleep);
    textSound->PlayLoop(snoring);
    animGirl->SetAnim("ngu_gat");
    co_await Seconds(2);
    level.motherDrop->Angry(MotherDrop::asleepLine);
}

void GirlDrop::PlayBubble(std::string key, float seconds) {
    if (auto bubble = BubblesCtrl::Spawn(posBubble.Get())) bubble->SetInfo({key, "", ""}, seconds, false, true);
}

// The mother

void MotherDrop::Initialize(Level&) {
    animMother->SetAnim("idle");
    SetShown(slippers, true);
    heartTrail->object->Hide();
    noteMusicVfx->object->Hide();
}

void MotherDrop::MoveByHonney() {
    heartTrail->object->Show();
    textSound->PlayOneShot(phoneSound);
    RunOffAndBack("chay");
}

void MotherDrop::MoveByCockRoach() {
    textSound->PlayBubbles(cockroachLine, true);
    RunOffAndBack("chay_tucgian");
}

// She runs 8 units to the left in 2 seconds while the girl's shortcut is prepared, and runs back
// in 1.5. Without chance the preparation takes 0.35 + 1.5 = 1.85 seconds, so she turns as soon as
// she is there; with it she stays away until the shortcut has begun.
Task MotherDrop::RunOffAndBack(std::string gait) {
    constexpr float way = 8;
    // Held over the whole absence, so that no second item can draw her away meanwhile.
    const InputLock away = InputLock::OnScene(*object);
    // Started here and awaited below, so that both run at the same time.
    const Handle cheating = LetGirlCheat(0.35f, 1.5f);
    SetShown(slippers, false);
    animMother->SetAnim(gait);
    animMother->Anim()->Flip(true);
    const float home = object->Position().x;
    co_await MoveXTo(*object, home - way, 2).Ease(Ease::Linear);
    heartTrail->object->Hide();
    co_await cheating;
    animMother->Anim()->Flip(false);
    co_await MoveXTo(*object, home, 1.5f).Ease(Ease::Linear);
    SetShown(slippers, true);
    WatchAgain();
}

// She stays in place, so the preparation can simply be awaited. Without chance the whole scene
// takes 0.5 + 2.75 + 3 = 6.25 seconds.
Task MotherDrop::Singing() {
    const InputLock away = InputLock::OnScene(*object);
    noteMusicVfx->object->Show();
    noteMusicVfx->Play();
    textSound->PlayOneShot(songSound);
    animMother->SetAnim("ca_hat");
    co_await LetGirlCheat(0.5f, 2.75f);
    co_await Seconds(3);
    noteMusicVfx->object->Hide();
    WatchAgain();
}

// Lets the girl notice, waits for the player if there is a chance, and begins the shortcut. The
// stage itself is not awaited: it counts 0.3 + 0.25 = 0.55 seconds later, or after 0.3 when it is
// the last, well before the mother has run back in 1.5.
Task MotherDrop::LetGirlCheat(float secondsToNotice, float secondsToAct) {
    auto& level = *LevelOf<LevelFindWork_Cake>(this);
    co_await Seconds(secondsToNotice);
    if (!level.IsEnding()) level.girlDrop->ShowStrength();
    if (chance) {
        chance->Show();
        // Ends when the time is up or TakeChance has hidden chance. With secondsOfChance at 0
        // there is no wait at all.
        for (float left = secondsOfChance; left > 0 && chance->IsShown(); left -= gameTime.delta) co_await NextFrame();
        chance->Hide();
        Item::ActionForStepManager::DoAll(*this, cheatActions);
    }
    co_await Seconds(secondsToAct);
    // Needs no check of its own, since StartWorking does nothing in a level that is ending.
    level.StartWorking(false, 0);
}

void MotherDrop::WatchAgain() {
    auto& level = *LevelOf<LevelFindWork_Cake>(this);
    animMother->SetAnim("idle");
    if (!level.IsEnding()) level.girlDrop->LookTired();
}

void MotherDrop::Angry(int idxSound) {
    animMother->SetAnim("tuc_gian");
    textSound->PlayBubbles(idxSound, true);
}

void CowDrop::HitDamge() {
    PlayClip(audioClips, 0);
    PlayClip(audioClips, 1, 0.5f);
    hitVfx->object->Show();
    hitVfx->Play();
    // The effect is gone after 3 seconds, so this serves for a single hit; the slippers that cause
    // it also lose the level.
    After(3, [this] { hitVfx->object->Destroy(); });
}

// Things to drag

void ItemDragFindWork::ActionEnd() {
    hint.SetIsPassed(true);
    // Recorded before a subclass goes on to lose the level, so that the loss can show this item's
    // message. That is why they call this method first.
    if (isToxic) LevelOf<LevelFindWork_Cake>(this)->finalMessageLose = finalMessage;
}

void ItemWorkingNomal::ActionEnd() {
    ItemDragFindWork::ActionEnd();
    LevelOf<LevelFindWork_Cake>(this)->StartWorking(true, idxText);
}

void ItemCupWater::ActionEnd() {
    if (itemGlass) itemGlass->Show();
    ItemWorkingNomal::ActionEnd();
}

void ItemFanMo::Initialize(Level& level) {
    ItemDragFindWork::Initialize(level);
    animator->SetBool("fan", false);
    Display().SetLocalPosition({});
}

void ItemFanMo::ActionEnd() {
    ItemDragFindWork::ActionEnd();
    SetTouchable(false);
    // It must be seen while it fans, even if the drop has hidden it.
    object->Show();
    MoveLocalTo(Display(), fanningAt, 0.2f);
    animator->SetBool("fan", true);
    AudioCtrl::Instance().PlayOneShot(audioClip);
    // The lock lives in the lambda and so holds for the two seconds. Working takes its own before
    // this one goes, so there is no gap for another item.
    After(2, [this, lock = InputLock::OnScene(*object)] {
        Deactive();
        animator->SetBool("fan", false);
        LevelOf<LevelFindWork_Cake>(this)->StartWorking(true, idxText);
    });
}

void ItemGlass::ActionEnd() {
    ItemDragFindWork::ActionEnd();
    itemCupMilk->Show();
    AudioCtrl::Instance().PlayOneShot("correct");
}

void ItemMic::ActionEnd() {
    ItemDragFindWork::ActionEnd();
    LevelOf<LevelFindWork_Cake>(this)->motherDrop->Singing();
}

void ItemCockroach::ActionEnd() {
    ItemDragFindWork::ActionEnd();
    LevelOf<LevelFindWork_Cake>(this)->motherDrop->MoveByCockRoach();
}

void ItemSleepMask::ActionEnd() {
    ItemDragFindWork::ActionEnd();
    if (isSleep) {
        LevelOf<LevelFindWork_Cake>(this)->girlDrop->Sleep(soundGirl);
    } else {
        GiveBack();
    }
}

void ItemDragSlippers::SetOut(bool isOut) {
    SetShown(slippersOut, isOut);
    SetShown(slippersIn, !isOut);
}
void ItemDragSlippers::Initialize(Level& level) {
    ItemDragFindWork::Initialize(level);
    SetOut(false);
}
void ItemDragSlippers::BeginDrag() {
    // Changed before the drag begins, so that the finger already holds the pair taken off;
    // ResetDrag puts it on again.
    SetOut(true);
    ItemDragFindWork::BeginDrag();
}
void ItemDragSlippers::ResetDrag() {
    ItemDragFindWork::ResetDrag();
    SetOut(false);
}
void ItemDragSlippers::ActionEnd() {
    ItemDragFindWork::ActionEnd();
    Fly();
}

Task ItemDragSlippers::Fly() {
    auto& level = *LevelOf<LevelFindWork_Cake>(this);
    // The loss comes after the flight, so until then the lock keeps other items from being used.
    const InputLock watched = InputLock::OnScene(*object);
    object->Show();
    animator->SetBool("Fly", true);
    // Not awaited: it takes the same second as the move below.
    ScaleTo(Display(), landedScale, 1);
    co_await MoveLocalTo(Display(), landsAt, 1);
    object->Hide();
    if (level.cowDrop) level.cowDrop->HitDamge();
    level.motherDrop->Angry(MotherDrop::slippersLine);
    level.LoseWithin(2);
}

// The phone and the door

float ItemPhone::Play(size_t index) const {
    // Taken once, so that the length returned belongs to the clip that plays, even if
    // GetSoundMulti varies.
    const auto clip = index < audioMultis.size() ? audioMultis[index].GetSoundMulti() : Sound::Clip();
    AudioCtrl::Instance().PlayOneShot(clip);
    return clip.Length();
}

Task ItemPhone::StartCall() {
    auto& level = *LevelOf<LevelFindWork_Cake>(this);
    const InputLock onThePhone = InputLock::OnScene(*object);
    object->Show();
    co_await Seconds(Play(0) + 0.5f);
    co_await Seconds(Play(1));
    // Not awaited, so the mother can run off while the last sound still plays.
    Play(2);
    object->Hide();
    if (!level.IsEnding()) level.motherDrop->MoveByHonney();
}

void ItemDragPhone::TapOn() {
    ItemTapBase::TapOn();
    itemPhone->StartCall();
    object->Hide();
}

void SwipeDoor::Awake() {
    BaseSwipeableObject::Awake();
    if (hideObj) hideObj->Hide();
}

void SwipeDoor::SuccessSwipe() {
    BaseSwipeableObject::SuccessSwipe();
    PlayClip(audioClips, 0);
    PlayClip(audioClips, 1, 1);
    // With x at 3 and a valueMove of 5 the door ends at -2, and the swipe direction becomes Right;
    // at 0 or above it becomes Left.
    const float end = object->LocalPosition().x - valueMove;
    MoveLocalXTo(*object, end, duration).Ease(Ease::Linear).OnDone(this, [this, end] {
        SetSwipeDirection(end < 0 ? SwipeDirection::Right : SwipeDirection::Left);
    });
    // At once and not when the slide is over, so that a second swipe cannot move it further.
    SetTouchable(false);
    if (hideObj) hideObj->Show();
}

}  // namespace FindWork

COMPONENT(FindWork::LevelFindWork_Cake, ChoreLevel)
COMPONENT(FindWork::ItemDropFindWork, Item::ItemDropBase)
COMPONENT(FindWork::GirlDrop, FindWork::ItemDropFindWork)
COMPONENT(FindWork::MotherDrop, FindWork::ItemDropFindWork)
COMPONENT(FindWork::CowDrop, FindWork::ItemDropFindWork)
COMPONENT(FindWork::ItemDragFindWork, ChoreDrag)
COMPONENT(FindWork::ItemWorkingNomal, FindWork::ItemDragFindWork)
COMPONENT(FindWork::ItemCupWater, FindWork::ItemWorkingNomal)
COMPONENT(FindWork::ItemFanMo, FindWork::ItemDragFindWork)
COMPONENT(FindWork::ItemGlass, FindWork::ItemDragFindWork)
COMPONENT(FindWork::ItemMic, FindWork::ItemDragFindWork)
COMPONENT(FindWork::ItemCockroach, FindWork::ItemDragFindWork)
COMPONENT(FindWork::ItemSleepMask, FindWork::ItemDragFindWork)
COMPONENT(FindWork::ItemDragSlippers, FindWork::ItemDragFindWork)
COMPONENT(FindWork::ItemPhone, Component)
COMPONENT(FindWork::ItemDragPhone, Item::ItemTapBase)
COMPONENT(FindWork::SwipeDoor, BaseSwipeableObject)
