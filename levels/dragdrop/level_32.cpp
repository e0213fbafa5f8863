// Level/Level32: Somebody cannot wait, and everything is in the way. Whoever picks her up hears what is still wrong.
#include "core/audio/audio_ctrl.h"
#include "core/characters/bubbles_ctrl.h"
#include "core/characters/text_sound_ctrl.h"
#include "core/items/drag_drop_items.h"
#include "core/items/item_motions.h"
#include "core/scenery/object_pool.h"
#include "engine/animation/animator.h"
#include "engine/animation/figure_names.h"
#include "engine/base/random.h"
#include "levels/dragdrop/tool_drop.h"

namespace DragDrop {

// Plays a drag puzzle in which the girl is both an item and the holder of a list of complaints. A
// match on an isProcess target counts a step after its delay and then removes the complaint with
// the same id from her list. Once that list is empty her own drop target is shown, and until then
// a drag that brings her back makes her speak the first complaint left. A toxic target loses the
// level at once, and a win runs the timed ending in the level class. The ids in finalMessages must
// therefore agree with those in the targets' finalMessage.
class Girl_32 : public ItemDrag_DragDrop {
  public:
    Ref<AnimHander> animHander;
    Ref<Object> pos;                          // where she sits in the end
    std::vector<FinalMessage> finalMessages;  // what is still wrong
    Ref<Object> itemDropObj;                  // her place, once nothing is
    Ref<Object> target;                       // of her bubbles
    Ref<Object> fx_smoke;
    Ref<TextSoundCtrl> textSoundCtrl;

    // Read before a drag can move the display, so that ActionEnd has the resting offset to
    // restore.
    void Start() override { posOrigin = Display().LocalPosition(); }
    void Active() { textSoundCtrl->PlayLoop(0, 1); }
    void ActionEnd() override;
    void OnCameBack() override;
    void RemoveMessById(int id);
    void ShowBubbles(const std::string& key, bool isRight);
    void Hush();
    void AnimWin() { animHander->SetAnim("Tho_phao", 0.1f, false); }

    FIELDS(Girl_32, animHander, pos, finalMessages, itemDropObj, target, fx_smoke, textSoundCtrl)
    REQUIRED(Girl_32, animHander, pos, itemDropObj, fx_smoke, textSoundCtrl)
    OPERATIONS(Girl_32, Hush)

  private:
    Vector2 posOrigin;
    // The bubble on screen, or null. Hush clears it after despawning, so the same bubble is not
    // handed to the pool twice.
    Ref<Object> bubbleObj;
};

class Level_32 : public LevelDragDrop {
  public:
    Ref<Girl_32> girl_32;
    Ref<TextSoundCtrl> textSoundCtrl;
    std::vector<Ref<Object>> curObjs;  // there until she is relieved, and from then on

    Level_32() {
        // Relieve waits 0.15 + 2.7 + 0.25 = 3.1 seconds in all, so this must stay above that for
        // its last step to be seen.
        secondsAfterWin = 3.85f;
        secondsAfterLose = 1.5f;
    }
    void RemoveMessGirl(int id) { girl_32->RemoveMessById(id); }
    HintOrder ListedHints() const override { return InOrder(itemDrops); }

    FIELDS(Level_32, girl_32, textSoundCtrl, curObjs)
    REQUIRED(Level_32, girl_32, textSoundCtrl)
    OPERATIONS(Level_32, RemoveMessGirl)

  protected:
    void OnInputOn() override;
    void OnWon() override { Relieve(); }
    // Loop 0 is the one that Active started. Relieve stops it on a win, so a loss has to do it
    // here.
    void OnLost() override { girl_32->textSoundCtrl->StopSoundLoop(0); }

  private:
    Task Relieve();
};

/// Something that appears with the paper.
class TurnOnPaper_32 : public Component {
  public:
    Ref<Object> paper;

    void TurnOnPaper() { paper->Show(); }

    FIELDS(TurnOnPaper_32, paper)
    REQUIRED(TurnOnPaper_32, paper)
    OPERATIONS(TurnOnPaper_32, TurnOnPaper)
};

/// Solves one of her problems, or ends it all.
class ItemDrop_32 : public Item::ItemDropBase {
  public:
    float timeDelaySuccess = 0;
    bool isProcess = false;  // a step, and one problem less
    Objects objONs;
    // Decides between hiding and showing: when false, the object is explicitly shown after the
    // delay, not left as it was.
    bool disableObj = false;
    AudioMulti sound;
    bool toxic = false;

    FIELDS(ItemDrop_32, timeDelaySuccess, isProcess, objONs, disableObj, sound, toxic)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;
    // Runs after timeDelaySuccess, and only for isProcess targets. An override has to call this
    // one, or its step is not counted.
    virtual void Success() { step.Count(); }

  private:
    Task SucceedLater();

    LevelOf<Level_32> level_32{this};
    // Empty until SucceedLater fills it for an isProcess target. Other targets return before
    // Success, so the empty step is not counted.
    ActedStep step;
};

// Adds an animation to a solved problem. It plays from Success, so it needs isProcess to be set.
class ItemDrop_AnimHalder : public ItemDrop_32 {
  public:
    Ref<AnimHander> animHander;
    std::string nameAnim;
    bool loop = false;

    // Checks the animation name against the figure's own animations when the data is validated,
    // not when the target is matched.
    void Validate(const Data& fields) const {
        if (animHander) FigureNames(animHander->Anim(), fields).CheckAnimation(nameAnim);
    }
    FIELDS(ItemDrop_AnimHalder, animHander, nameAnim, loop)
    REQUIRED(ItemDrop_AnimHalder, animHander)

  protected:
    void Success() override;
};

class Toilet_32 : public ItemDrop_32 {
  public:
    Ref<AnimHander> animHander;
    Ref<Object> stoolObj;  // what blocks it

    // Changes which item the toilet matches. Capy_32 calls it with 1 once it has been served.
    void SetId(int newId) { id = newId; }

    FIELDS(Toilet_32, animHander, stoolObj)
    REQUIRED(Toilet_32, animHander, stoolObj)
    OPERATIONS(Toilet_32, SetId)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;

  private:
    Task Unblock();
};

/// Sits on the toilet until it is served.
class Capy_32 : public ItemDrop_32 {
  public:
    Ref<AnimHander> anim;
    Ref<Object> objActive, vfx;
    Ref<Toilet_32> toilet;

    FIELDS(Capy_32, anim, objActive, vfx, toilet)
    REQUIRED(Capy_32, anim, objActive, vfx, toilet)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;

  private:
    Task FlyUp();
};

/// Runs to and fro until a slipper comes down.
class Cockroach_32 : public ItemDrop_32 {
  public:
    Ref<Animator> animator;  // its scuttling
    std::vector<Ref<Object>> moveRight, moveLeft;
    Ref<Object> animObj;
    Ref<Particles> smokeVFX;

    void Initialize(Level& level) override;
    void Update() override;

    FIELDS(Cockroach_32, animator, moveRight, moveLeft, animObj, smokeVFX)
    REQUIRED(Cockroach_32, moveRight, moveLeft, animObj, smokeVFX)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;

  private:
    void Move(bool right);
    Task Vanish();

    Ref<Item::ItemMovePath> itemMove;
    // The direction of the latest run. It starts false and Update flips it, so the first run goes
    // right.
    bool isMoveRight = false, die = false;
    // Seconds until the next run. Zero means that a run is under way and Update has nothing to
    // count.
    float timeDelay = 0.1f;
};

class Newspaper_32 : public ItemDrag_DragDrop {
  public:
    Ref<ClipPlayer> anim;

    /// It has fallen before when it is shown again at the window.
    void OnEnable() override {
        if (!wasUsed) anim->Play("Drop");
    }

    FIELDS(Newspaper_32, anim)
    REQUIRED(Newspaper_32, anim)
};

// The level

void Level_32::OnInputOn() {
    LevelDragDrop::OnInputOn();
    girl_32->Active();
}

// Started by OnWon and not awaited, so it runs while the level's own win delay passes.
Task Level_32::Relieve() {
    girl_32->fx_smoke->Show();
    co_await Seconds(0.15);
    girl_32->AnimWin();
    girl_32->textSoundCtrl->StopSoundLoop(0);
    textSoundCtrl->PlayOneShot(0);
    co_await Seconds(2.7);
    textSoundCtrl->PlayOneShot(2);
    // Only the entry at index 1 stays visible: with two entries the first disappears and the
    // second takes its place. An empty list is left alone.
    for (size_t i = 0; i < curObjs.size(); ++i) curObjs[i]->SetShown(i == 1);
    co_await Seconds(0.25);
    textSoundCtrl->PlayOneShot(1);
    // Starts the same animation a second time, 3.1 seconds after the win and a quarter second
    // after the objects were exchanged.
    girl_32->AnimWin();
}

// She

void Girl_32::ActionEnd() {
    // The base call and PutBack come first, because the place, touchability and visibility set
    // below must have the last word. She ends up seated at pos and can no longer be dragged.
    ItemDrag_DragDrop::ActionEnd();
    PutBack();
    object->SetPosition(pos->Position());
    Display().SetLocalPosition(posOrigin);
    SetTouchable(false);
    object->Show();
    Display().Show();
    animHander->SetAnim("Idle_ngoi");
}

// The order of finalMessages decides what she says, since only the front entry is spoken. With
// none left she stays silent.
void Girl_32::OnCameBack() {
    if (finalMessages.empty()) return;
    const auto& wrong = finalMessages.front();
    // The language key is preferred; the demo text stands in only when that key is empty.
    ShowBubbles(wrong.MultiLangKey.empty() ? wrong.DemoValue : wrong.MultiLangKey, true);
}

// Removes the old bubble first, so she has one at most. When Spawn yields nothing, bubbleObj
// becomes null and no text is set.
void Girl_32::ShowBubbles(const std::string& key, bool isRight) {
    Hush();
    auto bubble = BubblesCtrl::Spawn(target.Get());
    bubbleObj = bubble ? bubble->object : nullptr;
    if (bubble) bubble->SetInfo({key, "", ""}, 2.5f, isRight, true);
}

void Girl_32::Hush() {
    auto pool = MyPool::PoolManager::Pool();
    if (pool && bubbleObj) pool->Despawn(*bubbleObj);
    bubbleObj = nullptr;
}

// Erases one entry per call, so two complaints with the same id need two calls. An unknown id
// erases nothing, yet the check for an empty list still runs and can show her place.
void Girl_32::RemoveMessById(int id) {
    auto found = std::ranges::find(finalMessages, id, &FinalMessage::Id);
    if (found != finalMessages.end()) finalMessages.erase(found);
    if (finalMessages.empty()) itemDropObj->Show();
}

// What is in her way

void ItemDrop_32::OnMatch(Item::NumberedDrag&) {
    // Turned off before anything else, so the target cannot be used again during its delay.
    SetTouchable(false);
    // Not awaited: the objects, the sound and a possible loss below do not wait for
    // timeDelaySuccess.
    SucceedLater();
    for (auto& shown : objONs) shown->Show();
    AudioCtrl::Instance().PlayOneShot(sound.GetSoundMulti());
    if (toxic) {
        // The message must be in place before Lose, which ends the level with it.
        level_32->finalMessageLose = finalMessage;
        level_32->Lose();
    }
    if (auto paper = Get<TurnOnPaper_32>()) paper->TurnOnPaper();
}

Task ItemDrop_32::SucceedLater() {
    // The step is taken at the match but counted only after the wait.
    if (isProcess) step = ActedStep(*level_32);
    co_await Seconds(timeDelaySuccess);
    object->SetShown(!disableObj);
    // Targets that are no step stop here, after their object has been shown or hidden.
    if (!isProcess) co_return;
    Success();
    // Comes after the step is counted. Removing the last complaint is what reveals the girl's own
    // target.
    level_32->RemoveMessGirl(finalMessage.Id);
}

void ItemDrop_AnimHalder::Success() {
    ItemDrop_32::Success();
    animHander->SetAnim(nameAnim, 0.1f, loop);
}

void Toilet_32::OnMatch(Item::NumberedDrag& item) {
    ItemDrop_32::OnMatch(item);
    Unblock();
}
// Keeps its own two seconds, independent of timeDelaySuccess, before the blockage disappears.
Task Toilet_32::Unblock() {
    animHander->SetAnim("Thong_cong");
    co_await Seconds(2);
    animHander->SetAnim("Idle");
    stoolObj->Hide();
}

void Capy_32::OnMatch(Item::NumberedDrag& item) {
    ItemDrop_32::OnMatch(item);
    // The toilet gets its new id at once, not when the flight ends 0.05 + 0.25 + 0.28 = 0.58
    // seconds later.
    toilet->SetId(1);
    vfx->Show();
    FlyUp();
}
Task Capy_32::FlyUp() {
    co_await Seconds(0.05);
    anim->SetLayer(3);
    anim->SetAnim("Nem_len_tuong", 0.1f, false);
    co_await Seconds(0.25);
    objActive->Show();
    co_await Seconds(0.28);
    anim->SetAnim("Idle_fart");
}

void Cockroach_32::Initialize(Level& level) {
    ItemDrop_32::Initialize(level);
    // The object must carry an ItemMovePath, as Move and OnMatch use it directly.
    itemMove = Get<Item::ItemMovePath>();
}

// Counts down the pause between runs. From 0.1 with frames of 0.016 seconds, the seventh frame
// crosses zero and starts a run in the other direction. Further frames return early until that run
// has ended.
void Cockroach_32::Update() {
    if (die || timeDelay <= 0) return;
    timeDelay -= gameTime.delta;
    if (timeDelay > 0) return;
    timeDelay = 0;
    Move(!isMoveRight);
}

void Cockroach_32::Move(bool right) {
    isMoveRight = right;
    const Vector2 scale = object->LocalScale();
    // Faces the figure by the sign of x and keeps its size: an x of -0.8 becomes 0.8 for a run to
    // the right.
    object->SetLocalScale({right ? std::abs(scale.x) : -std::abs(scale.x), scale.y});
    // The end of the run sets a new pause. Without it timeDelay would stay at zero and Update
    // would start no further run.
    itemMove->SetActionEnd([this] { timeDelay = RandomFloat(0.1f, 0.25f); });
    itemMove->SetPath(right ? moveRight : moveLeft, 3.5f);
    itemMove->Do();
}

void Cockroach_32::OnMatch(Item::NumberedDrag& item) {
    ItemDrop_32::OnMatch(item);
    // Set before the movement is undone, so Update starts no new run even if a pause is set
    // afterwards.
    die = true;
    itemMove->Undo();
    Vanish();
}

Task Cockroach_32::Vanish() {
    // The object is hidden only after the slap has played to its end, since it carries the figure
    // being slapped.
    co_await Slap(*this, animObj, smokeVFX);
    object->Hide();
}

}  // namespace DragDrop

COMPONENT(DragDrop::Girl_32, DragDrop::ItemDrag_DragDrop)
COMPONENT(DragDrop::Level_32, DragDrop::LevelDragDrop)
COMPONENT(DragDrop::TurnOnPaper_32, Component)
COMPONENT(DragDrop::ItemDrop_32, Item::ItemDropBase)
COMPONENT(DragDrop::ItemDrop_AnimHalder, DragDrop::ItemDrop_32)
COMPONENT(DragDrop::Toilet_32, DragDrop::ItemDrop_32)
COMPONENT(DragDrop::Capy_32, DragDrop::ItemDrop_32)
COMPONENT(DragDrop::Cockroach_32, DragDrop::ItemDrop_32)
COMPONENT(DragDrop::Newspaper_32, DragDrop::ItemDrag_DragDrop)
