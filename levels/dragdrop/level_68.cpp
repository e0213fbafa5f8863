// Level/Level68: A rescue by rope: pulley, a better rope and a counterweight are rigged in any order, and the lightest
// thing comes last. The drop targets' step lists call the level's operations.
#include "core/audio/sound_source.h"
#include "core/characters/anim_hander.h"
#include "core/characters/bubbles_ctrl.h"
#include "core/items/step_items.h"
#include "core/level/level_drag_drop.h"
#include "core/processors/level_processors.h"
#include "engine/animation/tween.h"
#include "sdk/foundation/mutil_language.h"

class ItemDrag_68 : public Item::ItemDrag {};

class AudioPlay_68 : public Component {
  public:
    Ref<SoundSource> audioSource;
    Sound::Clip audioClip;

    /// Cuts off what the source was playing.
    void PlayAudio() {
        if (!audioSource || !audioClip) return LogWarning("AudioSource or AudioClip is not assigned.");
        audioSource->PlayAlone(audioClip);
    }

    FIELDS(AudioPlay_68, audioSource, audioClip)
    OPERATIONS(AudioPlay_68, PlayAudio)
};

/// The order of `itemDrops` matters: it is the order of the hints, and its last entry is the final step.
class Level_68 : public DragDrop::LevelDragDrop {
  public:
    Ref<AnimHander> sharkAniHandle;  // the onlooker
    // One rope picture is shown at a time. "After" and "_2" are those with the girl tied on.
    Ref<Object> ropeBefore, ropeAfterNomal, ropeGold, ropeAfterGold;
    Ref<Object> ropePulleyNormal_1, ropePulleyNormal_2, ropePulleyGold_1, ropePulleyGold_2;
    Ref<Object> endGameObject;  // what is hoisted
    Ref<Object> swing, payout;  // for Heave: the counterweight, and the rope that lengthens above it
    Ref<Processable::ShowTutorialProcessor> showTut;
    Ref<Processable::HideTutorialProcessor> hideTut;
    Ref<BubblesCtrl> bubblesCtrl;  // tells what is missing once the anchor is down

    Level_68();
    void Initialize() override;
    void Update() override;

    void ChangeRopeDropTrue() { isRopeDrop = true; }
    void ChangePulleyDropTrue() { isPulleyDrop = true; }
    void ChangeGirlDropTrue() { isGirlDrop = true; }
    void ChangeAnchorDropTrue() { isAnchorDrop = true; }
    /// These two change the rope picture; they neither read nor set their own flag.
    void HandleDropGirl();
    void HandleDropPulley();
    /// For the second targets of the rope and the shoes, which have no hints of their own.
    void PassHintRope() { PassHint(ropeDrop); }
    void PassHintShoes() { PassHint(shoesDrop); }
    bool CheckIsPassHint(int index) const;
    /// Whether the last drop's hint is the only open one.
    bool CheckHintPulleyStuck() const;
    /// Something heavy has been added: he rises, and the mud sucks him back, a little less each time.
    Task Heave();
    void PlayEndGameAni();
    void DeactiveBubble() { bubblesCtrl->object->Hide(); }
    HintOrder ListedHints() const override { return InOrder(itemDrops); }

    FIELDS(Level_68, sharkAniHandle, ropeBefore, ropeAfterNomal, ropeGold, ropeAfterGold, ropePulleyNormal_1,
           ropePulleyNormal_2, ropePulleyGold_1, ropePulleyGold_2, endGameObject, swing, payout, showTut, hideTut,
           bubblesCtrl)
    REQUIRED(Level_68, ropeBefore, ropeAfterNomal, ropeGold, ropeAfterGold, ropePulleyNormal_1, ropePulleyNormal_2,
             ropePulleyGold_1, ropePulleyGold_2, endGameObject, showTut, hideTut, bubblesCtrl)
    OPERATIONS(Level_68, ChangeRopeDropTrue, ChangePulleyDropTrue, ChangeGirlDropTrue, ChangeAnchorDropTrue,
               HandleDropGirl, HandleDropPulley, PassHintRope, PassHintShoes, Heave, PlayEndGameAni, DeactiveBubble)

  protected:
  private:
    static constexpr int ropeDrop = 4, shoesDrop = 6;  // entries of itemDrops

    /// nullptr when there is no such drop, or it has no hint.
    Hint* HintOf(int index) const;
    void PassHint(int index);
    Object& Rope(bool hasPulley, bool hasGirl) const;
    void ShowAnchorBubble();
    Tween Hoist(float height, float seconds);

    Vector2 hoistedFrom, swingFrom;
    int heaves = 0;
    bool isRopeDrop = false, isGirlDrop = false, isPulleyDrop = false, isAnchorDrop = false;
    float stuckTimeSec = 0;
    bool isBubbleShowed = false;
};

Level_68::Level_68() {
    listAtWin = ListAtEnd::Awaited;
    introToastSeconds = 3.5f;
    pointsFly = true;
    secondsAfterLose = 2;
}

void Level_68::Initialize() {
    LevelDragDrop::Initialize();
    hoistedFrom = endGameObject->Position();
    if (swing) swingFrom = swing->Position();
}

Tween Level_68::Hoist(float height, float seconds) {
    if (swing) MoveTo(*swing, swingFrom - Vector2{0, height}, seconds);
    if (payout) {
        payout->Show();
        ScaleTo(*payout, {1, height}, seconds);
    }
    return MoveTo(*endGameObject, hoistedFrom + Vector2{0, height}, seconds);
}
Task Level_68::Heave() {
    constexpr float gain = 0.06f, pull = 0.4f;
    const float held = gain * float(++heaves);
    co_await Hoist(held + pull, 0.45f);
    if (!IsEnding()) co_await Hoist(held, 0.25f);
}

void Level_68::PlayEndGameAni() {
    constexpr Vector2 lift{0, 1.05f};
    MoveTo(*endGameObject, endGameObject->Position() + lift, 1).Ease(Ease::Linear);
}

// The rope

Object& Level_68::Rope(bool hasPulley, bool hasGirl) const {
    const Ref<Object> pictures[2][2][2] = {{{ropeBefore, ropeAfterNomal}, {ropePulleyNormal_1, ropePulleyNormal_2}},
                                           {{ropeGold, ropeAfterGold}, {ropePulleyGold_1, ropePulleyGold_2}}};
    return *pictures[isRopeDrop][hasPulley][hasGirl];
}

void Level_68::HandleDropGirl() {
    Rope(isPulleyDrop, false).Hide();
    Rope(isPulleyDrop, true).Show();
}

void Level_68::HandleDropPulley() {
    Rope(false, isGirlDrop).Hide();
    Rope(true, isGirlDrop).Show();
}

// Hints, and help with the last steps

Hint* Level_68::HintOf(int index) const {
    if (index < 0 || index >= std::ssize(itemDrops) || !itemDrops[index]) return nullptr;
    return itemDrops[index]->GetHint();
}

void Level_68::PassHint(int index) {
    if (auto hint = HintOf(index)) hint->SetIsPassed(true);
}

bool Level_68::CheckIsPassHint(int index) const {
    auto hint = HintOf(index);
    return hint && hint->IsPassed;
}

bool Level_68::CheckHintPulleyStuck() const {
    const int count = int(itemDrops.size());
    for (int index = 0; index < count; ++index)
        if (HintOf(index) && !CheckIsPassHint(index)) return index == count - 1;
    return false;
}

void Level_68::Update() {
    constexpr float secondsUntilTutorial = 3;
    LevelDragDrop::Update();
    if (IsPaused || IsEnding() || !CheckHintPulleyStuck()) return;
    if (!isAnchorDrop) {
        stuckTimeSec += gameTime.delta;
        if (stuckTimeSec >= secondsUntilTutorial) showTut->Do();
    } else if (!isBubbleShowed) {
        ShowAnchorBubble();
    }
}

void Level_68::ShowAnchorBubble() {
    hideTut->Do();
    ContentBubble content;
    content.DemoValue = MutilLanguage::getStringWithKey("sub_des_068_9", StateCapText::FirstCap, FormatText::F_Int);
    bubblesCtrl->object->Show();
    bubblesCtrl->SetInfo(content, 0, true, true);
    After("DeactiveBubble", 3, [this] { DeactiveBubble(); });
    isBubbleShowed = true;
    stuckTimeSec = 0;
}

COMPONENT(ItemDrag_68, Item::ItemDrag)
COMPONENT(AudioPlay_68, Component)
COMPONENT(Level_68, DragDrop::LevelDragDrop)
