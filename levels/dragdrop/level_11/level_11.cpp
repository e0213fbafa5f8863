// Level/Level11
#include "levels/dragdrop/level_11/level_11.h"

#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/characters/text_sound_ctrl.h"
#include "core/level/level_controller.h"
#include "core/level/screen_pieces.h"
#include "core/views/gameplay_screen.h"

namespace DragDrop {

// A baby reports to the level: BeginDrag asks to make it the current one, and ActionEnd moves the
// line on to the next. SetActive and CalmDown are what the level calls back when the current one
// changes.
class ItemDragBaby : public Item::ItemDragBase {
  public:
    Ref<AnimHander> animHander;
    bool isLifted = true;  // above the finger; where sitters are close together, it would hover over the wrong one

    void Initialize(Level& level) override {
        ItemDragBase::Initialize(level);
        if (!isLifted) posY = 0;
        SetActive(false);
    }
    /// Only the active baby cries, and can be picked up. With `picksAny` another becomes the active one then.
    void SetActive(bool state) {
        if (state) animHander->SetAnim("Cry");
        SetTouchable(state || level_11->picksAny);
    }
    /// Another one is the active one now.
    void CalmDown() {
        SetActive(false);
        animHander->SetAnim("waiting");
    }
    void BeginDrag() override {
        // Comes first, because trading changes the origin that is read next.
        level_11->Choose(*this);
        const Vector2 place = Origin();  // it may have traded, and is still seen in its old one
        ItemDragBase::BeginDrag();
        SetOriginPosition(place);
    }
    /// They trade their places in the pile, and the other hops into its new one.
    void TradePlaces(ItemDragBaby& other) {
        constexpr float seconds = 0.4f, height = 0.8f;
        auto &mine = *Display().Get<Renderer>(), &others = *other.Display().Get<Renderer>();
        // The drawing order belongs to the place in the pile, so it is traded along with the
        // origin.
        const int order = mine.Order();
        mine.SetOrder(others.Order());
        others.SetOrder(order);
        const Vector2 place = Origin();
        SetOriginPosition(other.Origin());
        other.SetOriginPosition(place);
        JumpTo(other.Display(), place, height, 1, seconds);
    }
    Task ComeBack(Vector2 from) {
        constexpr float seconds = 0.7f, height = 1.5f;
        // Lets ActionEnd report this baby once more when it gets its next sitter.
        isComplete = false;
        GiveBack();
        Object& cub = Display();
        cub.Show();
        // Home is where GiveBack leaves the cub, so it is read before the cub is set to `from`.
        // From {0, 0} to {4, 2} the middle point is {2, 1 + 1.5}.
        const Vector2 home = cub.Position();
        cub.SetPosition(from);
        co_await MoveAlong(cub, {(from + home) * 0.5f + Vector2{0, height}, home}, seconds);
        SetTouchable(true);
        SetActive(true);
    }
    void ActionEnd() override {
        ItemDragBase::ActionEnd();
        // The exchange sets the flag and returns its old value, so a repeated call does not move
        // the line twice.
        if (!std::exchange(isComplete, true)) level_11->NextBaby(true);
    }

    FIELDS(ItemDragBaby, animHander, isLifted)
    REQUIRED(ItemDragBaby, animHander)

  private:
    LevelOf<Level_11> level_11{this};
};

// The cheese has no part in the line of babies: for the level, bringing it switches the tutorial
// hand from the cheese to the babies.
class ItemDragCheese : public Item::ItemDragBase {
  public:
    void ActionEnd() override {
        ItemDragBase::ActionEnd();
        level_11->OnCheeseBrought();
    }

  private:
    LevelOf<Level_11> level_11{this};
};

/// Her mood follows the number of babies handled. She does not want one back.
class Mother_11 : public Item::NumberedDrop {
  public:
    // Also the mood she falls back to when a baby is handed to her.
    static constexpr int firstMood = 3;

    Ref<AnimHander> animHander;
    Ref<TextSoundCtrl> textSoundCtrl;
    bool isEnd = true;  // a baby handed back loses the level

    void Initialize(Level& level) override {
        NumberedDrop::Initialize(level);
        SetAnim(firstMood);
    }
    void SetAnim(int state);

    FIELDS(Mother_11, animHander, textSoundCtrl, isEnd)
    REQUIRED(Mother_11, animHander, textSoundCtrl)

  protected:
    bool Take(Item::NumberedDrag& baby) override;

  private:
    Task Protest();
    LevelOf<Level_11> level_11{this};
};

/// The stranger, who walks off with the baby.
class Man_Lv11 : public Item::ItemDropBase {
  public:
    Ref<AnimHander> animHander;
    Sound::Clip audioClip;
    FinalMessage finalMessage1;  // of the loss

    void Initialize(Level& level) override {
        ItemDropBase::Initialize(level);
        animHander->SetAnim("Idle");
    }
    // No number passes, so GetDropNotPass never points the tutorial hand at him.
    bool CheckPass(int) const override { return false; }

    FIELDS(Man_Lv11, animHander, audioClip, finalMessage1)
    REQUIRED(Man_Lv11, animHander)

  protected:
    bool Take(Item::NumberedDrag& baby) override;

  private:
    LevelOf<Level_11> level_11{this};
};

// The level

Level_11::Level_11() {
    levelLength = 9;
    secondsAfterWin = 0.5f;
    secondsAfterLose = 0;
    losesByActs = true;
}

void Level_11::Initialize() {
    LevelDragDrop::Initialize();
    losesAlike = !configuration->HasOutro;  // which is what one sees when time is up
    // Has to come before the first baby is made active, since each baby's Initialize switches it
    // off.
    for (auto& baby : itemDragBabies) baby->Initialize(*this);
    SetBoxTv(false);
    if (auto first = CurrentBaby()) first->SetActive(true);
    vacuumingCtrl->Initialize();
    mother_11->Initialize(*this);
}

// `countProcess` splits the list: handled babies before it, the current one at it, waiting ones
// after it. Once all are handled there is no current one.
ItemDragBaby* Level_11::CurrentBaby() const {
    return size_t(countProcess) < itemDragBabies.size() ? itemDragBabies[size_t(countProcess)].Get() : nullptr;
}

void Level_11::Choose(ItemDragBaby& baby) {
    const auto waiting = itemDragBabies.begin() + std::min(countProcess, int(itemDragBabies.size()));
    const auto it = std::find_if(waiting, itemDragBabies.end(), [&](auto& one) { return one.Get() == &baby; });
    // Nothing to trade when the baby is the current one already, or is among the handled ones,
    // which the search leaves out.
    if (it == waiting || it == itemDragBabies.end()) return;
    baby.TradePlaces(**waiting);
    (*waiting)->CalmDown();
    // Follows the trade and the calming, since from here on `*waiting` is the chosen baby. With
    // two handled, choosing the one at index 5 swaps slots 2 and 5 and leaves 0 and 1 alone.
    std::swap(*it, *waiting);
    baby.SetActive(true);
}

void Level_11::NextBaby(bool isPass) {
    constexpr int babiesBeforeWideCorner = 4;
    if (IsLost()) return;
    PostponeTut();
    // Counted first, as the mood and CurrentBaby below both go by the new number. Without `isPass`
    // the line moves on but no point is counted.
    ++countProcess;
    if (isPass) CountPoint(false);
    mother_11->SetAnim(countProcess);
    AudioCtrl::Instance().PlayOneShot(correctSound);
    auto next = CurrentBaby();
    if (!next) return Win();
    // Happens from the fourth handled baby on; ComeBack leaves the corner wide.
    if (countProcess >= babiesBeforeWideCorner) SetBoxTv(true);
    next->SetActive(true);
}

void Level_11::ComeBack(Item::NumberedDrag& baby, Vector2 from) {
    const auto handled = itemDragBabies.begin() + countProcess;
    const auto it = std::find_if(itemDragBabies.begin(), handled, [&](auto& one) { return one.Get() == &baby; });
    if (it == handled) return;
    if (auto next = CurrentBaby()) next->CalmDown();
    // Puts the baby last among the handled, so that lowering the count makes it the current one.
    // From A B C handled and D next, B's return gives A C handled, B current and D waiting.
    std::rotate(it, it + 1, handled);
    --countProcess;
    TriggerUpdateProgress(--currentPoint, levelLength);
    CurrentBaby()->ComeBack(from);
}

void Level_11::SetBoxTv(bool isWide) {
    for (auto& box : boxTvs) {
        box->offset = {isWide ? 0 : 1.1f, 0};
        box->size = {isWide ? 3.4f : 1.18f, 2.15f};
    }
}

void Level_11::SetLose() {
    if (IsEnding()) return;
    SetResult(LevelResult::Lose);
    PostponeTut();
}

// The tutorial hand

bool Level_11::HasTutorial() const { return controller && controller->ShowsHands(); }

void Level_11::OnInputOn() {
    if (HasTutorial()) PlayTut();
}

void Level_11::Update() {
    constexpr int timedHands = 3;
    LevelDragDrop::Update();
    // The timer stands still until PostponeTut starts it. With the hand of OnInputOn counted as 1,
    // the limit lets three timed ones follow.
    if (timeTut <= 0 || countTut > timedHands || !HasTutorial() || IsEnding()) return;
    timeTut -= gameTime.delta;
    if (timeTut <= 0) PlayTut();
}

void Level_11::PlayTut() {
    ++countTut;
    auto screen = GameplayScreen::Current();
    if (!screen) return;
    // Until the cheese is brought the hand shows its way; after that, the way from the current
    // baby to a sitter.
    if (stateTut <= 0) return screen->ActiveHandMoveTut(*posStartTut, *posEndTut);
    auto baby = CurrentBaby();
    auto sitter = GetDropNotPass();
    if (baby && sitter) screen->ActiveHandMoveTut(*baby->object, *sitter->object);
}

void Level_11::PostponeTut() {
    if (auto screen = GameplayScreen::Current()) screen->DeactiveHandTut();
    timeTut = 10;
}

void Level_11::OnCheeseBrought() {
    PostponeTut();
    ++stateTut;
}

Item::ItemDropBase* Level_11::GetDropNotPass() const {
    constexpr size_t tutorialTargets = 7;
    // Tries only the first seven drops, or fewer in a shorter list, and takes the first that would
    // pass.
    for (size_t i = 0; i < std::min(tutorialTargets, itemDrops.size()); ++i) {
        auto sitter = dynamic_cast<Item::ItemDropBase*>(itemDrops[i].Get());
        if (sitter && sitter->CheckPass(0)) return sitter;
    }
    return nullptr;
}

void VacuumingCtrl::OnDisable() {
    if (itemMovePath) itemMovePath->Undo();
}

// The two who lose the level

void Mother_11::SetAnim(int state) {
    // Numbers without a case keep the mood she has: after a 5, a 6 changes nothing.
    switch (state) {
        case firstMood:
            return animHander->SetAnim("Bieucam_tucgian");
        case 5:
            return animHander->SetAnim("Bieucam_buon");
        case 7:
            return animHander->SetAnim("Bieucam_thophao");
        case 9:
            return animHander->SetAnim("Bieucam_vuive");
        case 10:
            animHander->object->SetLocalPosition({-0.75f, -2.5f});
            animHander->SetAnim("an_dien_vuive");
            textSoundCtrl->object->SetLocalPosition({0, 3.39f});
            return textSoundCtrl->PlayBubbles(1, true);
        default:
            return;
    }
}

bool Mother_11::Take(Item::NumberedDrag& baby) {
    // With `isEnd` off she only protests: the baby goes back and the level goes on.
    if (isEnd) level_11->SetLose();
    SetAnim(firstMood);
    baby.GiveBack();
    level_11->SetFinalMessage(finalMessage);
    Protest();
    return true;
}

Task Mother_11::Protest() {
    // Lives as long as the coroutine, so the lock covers the two seconds in which the bubble is
    // seen.
    const InputLock busy = InputLock::On({object});
    textSoundCtrl->PlayBubbles(0, true);
    co_await Seconds(2);
    if (isEnd) level_11->End();
}

bool Man_Lv11::Take(Item::NumberedDrag& baby) {
    baby.UseUp();
    animHander->SetAnim("Be_em_be");
    // The result stands at once, but End waits until he has walked off: 2 seconds of delay and 1
    // of walking.
    level_11->SetLose();
    level_11->SetFinalMessage(finalMessage1);
    AudioCtrl::Instance().PlayOneShot(audioClip);
    SetTouchable(false);
    finalMessage.Toast();
    auto& figure = *animHander->object;
    figure.SetLocalPosition({0, -1.5f});
    MoveLocalXTo(figure, object->LocalPosition().x + 3, 1).Ease(Ease::Linear).Delay(2).OnDone(this, [this] {
        level_11->End();
    });
    return true;
}

}  // namespace DragDrop

COMPONENT(DragDrop::Level_11, DragDrop::LevelDragDrop)
COMPONENT(DragDrop::VacuumingCtrl, Component)
COMPONENT(DragDrop::ItemDragBaby, Item::ItemDragBase)
COMPONENT(DragDrop::ItemDragCheese, Item::ItemDragBase)
COMPONENT(DragDrop::Mother_11, Item::NumberedDrop)
COMPONENT(DragDrop::Man_Lv11, Item::ItemDropBase)
