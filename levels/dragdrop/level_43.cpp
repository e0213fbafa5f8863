// Level/Level43: A potion is mixed, heated to a reading and drunk. The last fruit in it decides what the professor
// turns into.
#include <algorithm>
#include <cmath>

#include "core/audio/audio_ctrl.h"
#include "core/characters/text_sound_ctrl.h"
#include "core/items/drag_drop_items.h"
#include "core/items/pressable.h"
#include "core/scenery/plain_frame.h"
#include "core/views/gameplay_screen.h"
#include "engine/graphics/picture.h"
#include "levels/dragdrop/cups.h"

namespace DragDrop {

class Level_43 : public LevelDragDrop {
  public:
    enum Voice { Opening, Checking, GoodReading, Exploded, Changing, WinningFigure, WinningCheer, LosingFigure };
    enum Vfx { Blast, Soot, Fizz, Puff };

    Ref<TextSoundCtrl> textSoundCtrl;
    Ref<Object> cup;
    Ref<Picture> result, result1;                  // the finished potion: in the cup, and on `itemDragResult`
    Ref<Object> itemDragResult;                    // shown after a good reading
    std::vector<std::shared_ptr<Art>> spriteEnds;  // the winning potion, the losing one
    Ref<AnimHander> animPhD;
    Objects vfxBum;                  // by Vfx
    Ref<Object> girlSexy, girlMan;   // what he turns into: the winning figure, the losing one
    FinalMessage finalMessageLose1;  // after the explosion
    FinalMessage finalMessageLose2;  // after the losing potion
    Ref<Object> thermometerObj;      // the panel with the knob; hidden while paused
    bool feMale = false;             // the last fruit was the winning one

    float changeSeconds = 2.5f;  // while it fizzes

    Level_43() {
        secondsAfterWin = 6.2f;  // and after the losing potion
        secondsAfterLose = 1.5f;
    }
    void Pause() override;
    void Resume() override;
    /// The last step is done: a win only with the right fruit.
    void Win() override;

    /// Acts out a check; `state` is true for a good reading.
    void SuccessShake(bool state);
    void CheckGender(bool state) { feMale = state; }
    /// Blows the cup up, which loses.
    void Bum();
    /// The last thing comes last.
    HintOrder ListedHints() const override {
        auto order = InOrder(itemDrags, itemTaps);
        const auto last = order.begin() + std::ssize(itemDrags);
        if (!itemDrags.empty()) std::rotate(last - 1, last, order.end());
        return order;
    }

    FIELDS(Level_43, textSoundCtrl, cup, result, result1, itemDragResult, spriteEnds, animPhD, vfxBum, girlSexy,
           girlMan, finalMessageLose1, finalMessageLose2, thermometerObj, changeSeconds)
    REQUIRED(Level_43, textSoundCtrl, cup, result, result1, itemDragResult, animPhD, girlSexy, girlMan, thermometerObj)
    OPERATIONS(Level_43, CheckGender, Bum)

  protected:
    void OnInputOn() override;
    void OnTimeUp() override {
        thermometerObj->Hide();
        if (auto screen = GameplayScreen::Current()) screen->HideToast();  // of the knob, which came back for a moment
    }
    /// Drinking the wrong potion ends the level, and is no progress.
    void CompleteStep(int step) override { IsOneLeft() && !feMale ? Win() : LevelDragDrop::CompleteStep(step); }

  private:
    void SetVfx(size_t index, bool isShown);
    void ShowResult();
    Task Explode();
    Task Transform();

    bool isActiveTherobj = false;  // the panel was hidden by a pause
    InputLock checking;
};

class ItemDragFruit_43 : public ItemDrag_DragDrop {
  public:
    bool feMale = false;  // the winning fruit

    void ActionEnd() override;

    FIELDS(ItemDragFruit_43, feMale)
};

/// Takes several ingredients.
class MedicineDrop : public ItemDrop_DragDrop {
  public:
    int maxIngredient = 1;        // still needed
    Ref<Object> objNoti, objTap;  // hidden and shown when all are in

    FIELDS(MedicineDrop, maxIngredient, objNoti, objTap)
    REQUIRED(MedicineDrop, objNoti, objTap)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;
};

/// The button that reads the knob.
class ItemTapCheck : public Item::ItemTapBase {
  public:
    Ref<Object> objOff;                  // hidden by the tap
    Ref<Object> numObj;                  // its local angle is the reading
    float min = 0, max = 0;              // a good reading, inclusive, in degrees from 0 to 360
    std::shared_ptr<Art> warningSprite;  // optional: what it looks like at a bad reading
    Item::StepList CheckActions;

    void Start() override { sprite = Get<ArtRenderer>()->art; }
    void Update() override;
    void TapOn() override;

    FIELDS(ItemTapCheck, objOff, numObj, min, max, warningSprite, CheckActions)
    REQUIRED(ItemTapCheck, objOff, numObj)

  private:
    bool IsGood() const;

    std::shared_ptr<Art> sprite;
};

/// Turns clockwise while the finger that pressed it moves to the right. A tap turns it a notch to its side.
class TurnKnob : public Pressable {
  public:
    Ref<Object> content;
    float minAngle = 0, maxAngle = 360;
    float rotationSpeed = 5;  // degrees per pixel of art, times the seconds of a plain frame
    Sound::Clip sound;
    Ref<Object> objBtn;      // shown once the knob has been turned far enough
    float buttonFrom = 265;  // at this angle
    Ref<Object> flame;       // optional; grows with the turn
    FinalMessage tut;        // toasted whenever the knob appears

    void OnEnable() override;
    void Start() override { currentAngle = ReadingOf(*content); }

    /// The local angle, from 0 to below 360.
    static float ReadingOf(const Object& dial) { return std::fmod(std::fmod(dial.LocalAngle(), 360.f) + 360, 360.f); }

    FIELDS(TurnKnob, content, minAngle, maxAngle, rotationSpeed, sound, objBtn, buttonFrom, flame, tut)
    REQUIRED(TurnKnob, content, objBtn)

  protected:
    void Pressed(Vector2 place) override;
    void Held(Vector2 place) override;
    void Released(Vector2 place, bool isCancelled) override;

  private:
    void TurnBy(float degrees);

    Vector2 pressedAt, lastTouchPosition;
    float currentAngle = 0, pressedAngle = 0;
    double pressedSince = 0, nextSoundAt = 0;  // game time
};

// The level

void Level_43::OnInputOn() {
    After(0.25, [this] { textSoundCtrl->PlayOneShot(Opening); });
}

void Level_43::Pause() {
    LevelDragDrop::Pause();
    if (thermometerObj->IsActive()) isActiveTherobj = true;  // a second pause must not forget it
    thermometerObj->Hide();
}

void Level_43::Resume() {
    LevelDragDrop::Resume();
    if (std::exchange(isActiveTherobj, false)) thermometerObj->Show();
}

void Level_43::SetVfx(size_t index, bool isShown) {
    if (index < vfxBum.size()) vfxBum[index]->SetShown(isShown);
}

void Level_43::SuccessShake(bool state) {
    // A bad reading has lost already: the clock must not end the level a second way before the explosion.
    if (!state && !BeginEnding(LevelResult::Lose)) return;
    checking = InputLock::On({itemDragResult.Get()});
    textSoundCtrl->PlayOneShot(Checking);
    if (state) ShowResult();
    auto shake = ZoomOnShakingCup(*cup, 1.25f, {0, -0.76f});
    auto endShake = [this, state, shake]() mutable {
        shake.Stop();
        cup->SetLocalAngle(0);
        if (!state) Explode();
    };
    DelayAction::SetActionDelay(*this, endShake, state ? 2 : 1.5f);
}

void Level_43::ShowResult() {
    if (const size_t potion = feMale ? 0 : 1; potion < spriteEnds.size())
        result->art = result1->art = spriteEnds[potion];
    result->object->Show();
    textSoundCtrl->PlayOneShot(GoodReading);
    AddProcess();
    FadeTo(*result, 1, 2).OnDone(this, [this] {
        checking.End();
        itemDragResult->Show();
    });
}

void Level_43::Bum() {
    if (BeginEnding(LevelResult::Lose)) Explode();
}

Task Level_43::Explode() {
    cup->Hide();
    animPhD->SetAnim("Lose");
    SetVfx(Blast, true);
    co_await Seconds(0.35);
    SetVfx(Soot, true);
    co_await Seconds(0.5);
    textSoundCtrl->PlayOneShot(Exploded);
    finalMessageLose = finalMessageLose1;
    ActEnding();
}

void Level_43::Win() {
    const auto outcome = feMale ? LevelResult::Win : LevelResult::Lose;
    if (!BeginEnding(outcome)) return;
    secondsAfterLose = secondsAfterWin;
    finalMessageLose = finalMessageLose2;
    ActEnding();
    Transform();
}

Task Level_43::Transform() {
    SetVfx(Fizz, true);
    textSoundCtrl->PlayOneShot(Changing);
    co_await Seconds(changeSeconds);
    SetVfx(Puff, true);
    animPhD->object->Hide();
    SetVfx(Fizz, false);
    co_await Seconds(0.45);
    (feMale ? girlSexy : girlMan)->Show();
    co_await Seconds(0.25);
    textSoundCtrl->PlayOneShot(feMale ? WinningFigure : LosingFigure);
    if (feMale) textSoundCtrl->PlayOneShot(WinningCheer);
}

// Items

void ItemDragFruit_43::ActionEnd() {
    // First, because the step that it may count can be the last one.
    if (auto level = object->GetAbove<Level_43>()) level->CheckGender(feMale);
    ItemDrag_DragDrop::ActionEnd();
}

void MedicineDrop::OnMatch(Item::NumberedDrag& item) {
    ItemDrop_DragDrop::OnMatch(item);
    const bool isFull = --maxIngredient <= 0;
    SetTouchable(!isFull);
    if (!isFull) return;
    objNoti->Hide();
    objTap->Show();
}

bool ItemTapCheck::IsGood() const {
    const float reading = TurnKnob::ReadingOf(*numObj);
    return min <= reading && reading <= max;
}

void ItemTapCheck::Update() {
    ItemTapBase::Update();
    if (warningSprite) Get<ArtRenderer>()->art = IsGood() ? sprite : warningSprite;
}

void ItemTapCheck::TapOn() {
    ItemTapBase::TapOn();
    Item::ActionForStepManager::DoAll(*this, CheckActions);
    objOff->Hide();
    if (auto level = object->GetAbove<Level_43>()) level->SuccessShake(IsGood());
}

void TurnKnob::OnEnable() {
    Pressable::OnEnable();
    tut.Toast(5);
}

void TurnKnob::Pressed(Vector2 place) {
    Pressable::Pressed(place);
    pressedAt = lastTouchPosition = place;
    pressedSince = gameTime.now;
    pressedAngle = currentAngle;
}

void TurnKnob::Held(Vector2 place) {
    constexpr float secondsBetweenSounds = 0.1f;
    Pressable::Held(place);
    if (gameTime.now >= nextSoundAt) {
        nextSoundAt = gameTime.now + secondsBetweenSounds;
        AudioCtrl::Instance().PlayOneShot(sound);
    }
    const float pixels = (place.x - std::exchange(lastTouchPosition, place).x) * Art::PixelsPerUnit;
    TurnBy(-rotationSpeed * pixels * secondsOfPlainFrame);
}

void TurnKnob::Released(Vector2 place, bool isCancelled) {
    constexpr float notch = 20, longestTap = 0.1f, secondsOfTap = 0.3f, still = 2;
    Pressable::Released(place, isCancelled);
    // A longer hold that has turned it was a fine correction.
    const bool isTap = gameTime.now - pressedSince < secondsOfTap || std::abs(currentAngle - pressedAngle) < still;
    if (!isCancelled && isTap && Distance(place, pressedAt) < longestTap)
        TurnBy(place.x > content->Position().x ? -notch : notch);
}

void TurnKnob::TurnBy(float degrees) {
    currentAngle = std::clamp(currentAngle + degrees, minAngle, maxAngle);
    content->SetLocalAngle(currentAngle);
    if (currentAngle <= buttonFrom) objBtn->Show();
    const float size = 1 + (maxAngle - currentAngle) / 120;
    if (flame) flame->SetLocalScale({size, size});
}

}  // namespace DragDrop

COMPONENT(DragDrop::Level_43, DragDrop::LevelDragDrop)
COMPONENT(DragDrop::ItemDragFruit_43, DragDrop::ItemDrag_DragDrop)
COMPONENT(DragDrop::MedicineDrop, DragDrop::ItemDrop_DragDrop)
COMPONENT(DragDrop::ItemTapCheck, Item::ItemTapBase)
COMPONENT(DragDrop::TurnKnob, Pressable)
