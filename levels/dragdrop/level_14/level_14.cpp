// Level/Level14
#include "levels/dragdrop/level_14/level_14.h"

#include "core/audio/audio_ctrl.h"
#include "engine/base/random.h"

namespace DragDrop {

// One of the brides. She runs off to her side at most once, either when Level_14 draws her or,
// with `socksWhite`, by herself at the end of DressUp.
class Bride_14 : public Component {
  public:
    SwipeDirection swipeDirection = SwipeDirection::None;  // the side she runs off to; only Left and Right run
    Ref<AnimHander> animHander;
    bool socksWhite = false;  // she runs off at the fan, not before
    std::string fleeAnimation;

    void Initialize() { animHander->SetAnim("idle"); }
    // Decides who goes into the level's draw. Those with `socksWhite` are kept out, because
    // DressUp sends them off; drawn earlier, they would be missing at the fan.
    bool CanMove() const { return HasWayOut() && !socksWhite; }
    void Move();
    Task DressUp();
    void RemoveTowel() { animHander->SetAnim("idle_k_che"); }

    FIELDS(Bride_14, swipeDirection, animHander, socksWhite, fleeAnimation)
    REQUIRED(Bride_14, animHander)

  private:
    bool HasWayOut() const { return swipeDirection == SwipeDirection::Left || swipeDirection == SwipeDirection::Right; }

    // Set when she starts to run, not when she is out of sight, so a bride on her way out already
    // counts as gone.
    bool hasLeft = false;
};

/// Drags the groom's own figure, for the last step.
class Groom_Drag : public Item::ItemDragBase {
  public:
    float gripHeight = 0;  // where the finger holds him, above his feet

    void Initialize(Level& level) override {
        ItemDragBase::Initialize(level);
        // Out of reach until one step is left; then ActionDrag shows him.
        object->Hide();
    }
    // Lowers the figure so that the finger holds him at the grip. With a grip of 2, a finger at
    // (1, 5) puts him at (1, 3).
    void SetPosition(Vector2 position) override { ItemDragBase::SetPosition(position - Vector2{0, gripHeight}); }
    void ActionEnd() override {
        ItemDragBase::ActionEnd();
        SetTouchable(false);
        PutBack();
        Display().Show();
        // The last step does not pass through UpdateProcces; OnWinning fills up the progress
        // instead.
        level_14->Win();
    }

    FIELDS(Groom_Drag, gripHeight)

  private:
    LevelOf<Level_14> level_14{this};
};

class HandRight_14 : public Item::ItemTapBase {
  public:
    FinalMessage finalMessage;

    using ItemTapBase::Initialize;
    // An overload beside the item's own Initialize, which the using-declaration above keeps
    // visible. The groom calls it at the start, and TapOn relies on `groom` being set.
    void Initialize(Groom_14& owner) { groom = &owner; }
    void TapOn() override {
        ItemTapBase::TapOn();
        groom->UnderarmOdor();
        SetTouchable(false);
        finalMessage.Toast(3);
    }

    FIELDS(HandRight_14, finalMessage)

  private:
    Ref<Groom_14> groom;
};

// The level

Level_14::Level_14() {
    // Longer than the waits in Marry, which add up to 0.1 + 0.35 + 1.15 + 0.1 + 0.5 = 2.2 seconds.
    // Check it when that scene gets longer.
    secondsAfterWin = 4.2f;
    secondsAfterLose = 0;
}

void Level_14::Initialize() {
    LevelDragDrop::Initialize();
    losesAlike = !configuration->HasOutro;  // which is what one sees when time is up
    for (size_t i = 0; i < brides.size(); ++i) {
        // The draw keeps positions in `brides`, so that list must not be reordered or shortened
        // afterwards.
        if (brides[i]->CanMove()) idxBrides.push_back(i);
        brides[i]->Initialize();
    }
    groom->Initialize(*this);
    bean->Initialize(*this);
}

void Level_14::UpdateProcces() {
    // Reactions finish seconds after they start, so one may report its step when the level is
    // already ending.
    if (IsEnding()) return;
    CountPoint(false);
    // With a `levelLength` of 8, the groom can be dragged once 7 steps are counted.
    if (currentPoint >= levelLength - 1) groom->ActionDrag();
}

void Level_14::BrideMove(int count) {
    if (IsEnding()) return;
    // The step counts even when no bride is left to draw.
    UpdateProcces();
    AudioCtrl::Instance().PlayOneShot("Run");
    // Ends early when the draw is empty: with 3 brides left, a count of 2 sends off two, the next
    // call one, and later calls none.
    for (int i = 0; i < count && !idxBrides.empty(); ++i) {
        const auto drawn = idxBrides.begin() + RandomInt(0, int(idxBrides.size()) - 1);
        brides[*drawn]->Move();
        // Keeps her from being drawn twice. Erasing invalidates `drawn`, so this has to come after
        // its last use.
        idxBrides.erase(drawn);
    }
}

void Level_14::BrideDressUp() {
    for (auto& bride : brides) bride->DressUp();
}

Hint* Level_14::GetHint() {
    auto next = LevelDragDrop::GetHint();
    // The groom is hinted at only when the listed items have no hint left.
    return next ? next : groom->groom_Drag->GetHint();
}

void Level_14::OnWinning() {
    currentPoint = levelLength;
    // The groom's own step was not counted, so the display is set to the full length here.
    TriggerUpdateProgress(levelLength, levelLength);
}

void Level_14::Firework(size_t index) {
    AudioCtrl::Instance().PlayOneShot("firework");
    // Without an effect for this index, just the sound plays.
    if (index < vfxFire.size()) vfxFire[index]->Play();
}

Task Level_14::Marry() {
    groom->SetEnd();
    co_await Seconds(0.1);
    AudioCtrl::Instance().PlayOneShot("clap");
    Firework(0);
    co_await Seconds(0.35);
    Firework(1);
    co_await Seconds(1.15);
    realBride->RemoveTowel();
    co_await Seconds(0.1);
    groom->SetPanic();
    // The move takes 1 second but is not waited for; the photo is taken halfway through, after
    // 0.5.
    MoveXTo(*photography, 2.5f, 1);
    co_await Seconds(0.5);
    AudioCtrl::Instance().PlayOneShot("TakePhoto");
    flashObj->Show();
}

// The brides

void Bride_14::Move() {
    // The way out is tested first, so a bride without one is not marked as gone. The exchange then
    // lets the first call through and stops later ones.
    if (!HasWayOut() || std::exchange(hasLeft, true)) return;
    const bool isLeft = swipeDirection == SwipeDirection::Left;
    if (!fleeAnimation.empty()) animHander->SetAnim(fleeAnimation);
    animHander->SetLayer(1);  // in front of those who stay
    animHander->Anim()->flip = isLeft;
    // Relative to where she stands: from x = 3 she runs to -7 or to 13, and is hidden once she
    // gets there.
    MoveLocalXTo(*object, object->LocalPosition().x + (isLeft ? -10.f : 10.f), 1.5f)
        .Ease(Ease::Linear)
        .OnDone(this, [this] { object->Hide(); });
}

Task Bride_14::DressUp() {
    if (hasLeft) co_return;
    animHander->SetAnim(socksWhite ? "toc_vay" : "toc_vay_tat");
    co_await Seconds(2.5);
    // Move itself ignores a bride who has left. The others need the test below, since one drawn
    // during the 2.5 seconds would have her running animation replaced by "idle".
    if (socksWhite)
        Move();
    else if (!hasLeft)
        animHander->SetAnim("idle");
}

// The groom

void Groom_14::Initialize(Level& level) {
    ItemDropBase::Initialize(level);
    handRight->Initialize(*this);
    animHander->SetAnim("Idle");
    groom_Drag->Initialize(level);
}

void Groom_14::ShowCloud(size_t index, bool isShown) {
    if (index < vfxObjs.size()) vfxObjs[index]->SetShown(isShown);
}

void Groom_14::EndReaction() {
    animHander->SetAnim("Idle");
    // This is also what counts the task, so each reaction has to come through here once.
    level_14->BrideMove();
}

Task Groom_14::CallPhone() {
    // The lock lives as long as this coroutine's body, so it covers the wait and the end of the
    // reaction.
    const InputLock watched = InputLock::OnScene(*object);
    animHander->SetAnim("Call");
    textSoundCtrl->PlayBubbles(0, false);
    co_await Seconds(1.5);
    EndReaction();
}

Task Groom_14::Fart() {
    const InputLock watched = InputLock::OnScene(*object);
    bean->object->Show();
    bean->Do();
    textSoundCtrl->PlayOneShot(1);
    animHander->SetAnim("Eat");
    co_await Seconds(1.25);
    // The flight gets 1.25 seconds. Then the bean is reset and hidden, and the cloud stays for
    // another 2.2, which makes 3.45 seconds of locked input.
    bean->Undo();
    bean->object->Hide();
    ShowCloud(0, true);
    animHander->SetAnim("Danh_ram");
    textSoundCtrl->PlayOneShot(0);
    co_await Seconds(2.2);
    ShowCloud(0, false);
    EndReaction();
    textSoundCtrl->PlayOneShot(3);
}

Task Groom_14::UnderarmOdor() {
    ShowCloud(1, true);
    animHander->SetAnim("hoi_nach");
    const InputLock watched = InputLock::OnScene(*object);
    textSoundCtrl->PlayOneShot(2);
    co_await Seconds(1.5);
    ShowCloud(1, false);
    EndReaction();
    textSoundCtrl->PlayOneShot(3);
}

void Groom_14::ActionDrag() { groom_Drag->object->Show(); }

void Groom_14::SetEnd() {
    constexpr float glideSeconds = 0.25f;  // from where the finger let him go
    object->SetLocalPosition({-0.63f, 1.55f});
    animHander->object->Show();
    // The figure glides to its place, while the groom's object above was set at once.
    MoveLocalTo(*animHander->object, {0.13f, -4.52f}, glideSeconds);
    shoeObj->Show();
    textSoundCtrl->PlayOneShot(4);
    animHander->SetAnim("Vui_ve");
}

void Groom_14::SetPanic() {
    textSoundCtrl->PlayOneShot(3);
    animHander->SetAnim("Hot_hoang");
}

}  // namespace DragDrop

COMPONENT(DragDrop::Level_14, DragDrop::LevelDragDrop)
COMPONENT(DragDrop::Bride_14, Component)
COMPONENT(DragDrop::Groom_14, Item::ItemDropBase)
COMPONENT(DragDrop::Groom_Drag, Item::ItemDragBase)
COMPONENT(DragDrop::HandRight_14, Item::ItemTapBase)
