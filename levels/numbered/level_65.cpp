// Level/Level65: A diving contest with a kappa: what floats brings the girl up for air, what is heavy sinks them both.
#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/items/step_items.h"
#include "core/level/staged_level.h"
#include "engine/animation/tween.h"

class Level_65 : public StagedLevel {
  public:
    Item::StepList initActions;
    Ref<Object> busy;  // shown while the two are on their way, and targets go with her; without it input is off

    Level_65() { listAtWin = ListAtEnd::Awaited; }
    void Initialize() override {
        StagedLevel::Initialize();
        Item::ActionForStepManager::DoAll(*this, initActions);
    }

    FIELDS(Level_65, initActions, busy)
};

/// Its DropInActions call Action or ActionLose.
class Level65_GirlDrop : public Item::ItemDrop {
  public:
    Ref<Object> mainGirlTransform, girlInitPos, girlUpPos;
    Ref<AnimHander> girlAnim;
    Ref<Object> kappaTransform, kappaInitPos, kappaUpPos;
    Sound::Clip kappaSound, loseSound;
    LevelOf<Level_65> level_65{this};

    void Start() override { fromGirl = object->Position() - mainGirlTransform->Position(); }
    void Update() override {
        if (level_65 && level_65->busy) object->SetPosition(mainGirlTransform->Position() + fromGirl);
    }

    /// She rises for a breath; `obj` is shown on her way up.
    void Action(Ref<Object> obj) {
        if (BeginSequence(obj)) Surface(obj);
    }
    /// Both sink, and the level is lost.
    void ActionLose(Ref<Object> obj) {
        if (BeginSequence(obj)) Sink();
    }

    FIELDS(Level65_GirlDrop, mainGirlTransform, girlInitPos, girlUpPos, girlAnim, kappaTransform, kappaInitPos,
           kappaUpPos, kappaSound, loseSound)
    REQUIRED(Level65_GirlDrop, mainGirlTransform, girlInitPos, girlUpPos, girlAnim, kappaTransform, kappaInitPos,
             kappaUpPos)
    OPERATIONS(Level65_GirlDrop, Action, ActionLose)

  private:
    /// The clock can end the level in the middle of a sequence; the ending then moves the two.
    bool BeginSequence(Ref<Object> obj);
    Task Surface(Ref<Object> obj);
    Task Sink();

    Vector2 fromGirl;
};

static Tween MoveDown(Object& object, float distance, float seconds) {
    return MoveTo(object, object.Position() - Vector2{0, distance}, seconds);
}

bool Level65_GirlDrop::BeginSequence(Ref<Object> obj) {
    if (!level_65 || level_65->IsEnding()) return false;
    if (obj) obj->Show();
    return true;
}

Task Level65_GirlDrop::Surface(Ref<Object> obj) {
    const Ref<Object> busy = level_65->busy;
    const InputLock watched = busy ? InputLock() : InputLock::OnScene(*object);
    if (busy) busy->Show();
    const ActedStep step(*level_65);
    const bool isLast = level_65->IsEnding();  // won already: the clock cannot run out on her way up
    co_await MoveTo(*mainGirlTransform, girlUpPos->Position(), 1.5f);
    if (obj) obj->Hide();
    girlAnim->SetAnim("tho");
    step.Count();
    if (isLast) {
        MoveDown(*kappaTransform, 2, 1);
        co_return;
    }

    AudioCtrl::Instance().PlayOneShot(kappaSound);
    co_await MoveTo(*kappaTransform, kappaUpPos->Position(), 1);
    girlAnim->SetAnim("nin_tho");
    MoveTo(*mainGirlTransform, girlInitPos->Position(), 1);
    co_await MoveTo(*kappaTransform, kappaInitPos->Position(), 1);
    if (busy) busy->Hide();
}

Task Level65_GirlDrop::Sink() {
    constexpr float depth = 3.5f, seconds = 2;
    if (!level_65->BeginEnding(LevelResult::Lose)) co_return;
    const InputLock watched = InputLock::OnScene(*object);
    AudioCtrl::Instance().PlayOneShot(loseSound);
    MoveDown(*kappaTransform, depth, seconds);
    co_await MoveDown(*mainGirlTransform, depth, seconds);
    if (level_65) level_65->ActEnding();
}

COMPONENT(Level_65, StagedLevel)
COMPONENT(Level65_GirlDrop, Item::ItemDrop)
