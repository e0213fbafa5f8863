// Level/Level54: Twelve pairs to match, with three hearts for mistakes.
#include "core/audio/audio_ctrl.h"
#include "core/items/step_items.h"
#include "core/level/own_level.h"
#include "core/level/staged_level.h"
#include "engine/animation/tween.h"
#include "engine/base/log.h"

class Level_54 : public StagedLevel {
  public:
    Ref<Object> winFx;
    std::vector<Ref<Renderer>> hearts;  // lost from the last to the first
    Sound::Clip uncorrectSound;
    int heart = 3;

    Level_54() { levelLength = 12; }
    void MinusHeart();

    FIELDS(Level_54, winFx, hearts, uncorrectSound, heart)
    REQUIRED(Level_54, winFx, hearts)
    OPERATIONS(Level_54, MinusHeart)

  protected:
    void OnWinning() override {
        if (winFx) winFx->Show();
    }
};

/// Counts a point for the matching item, and takes a heart for any other.
class Level54_Drop : public Item::ItemDrop {
  public:
    Ref<Object> red_tick;  // at scale zero until a wrong drop

    void OnRefused(BaseDraggableObject& thing) override;

    FIELDS(Level54_Drop, red_tick)
    REQUIRED(Level54_Drop, red_tick)

  protected:
    void OnMatch(Item::NumberedDrag& thing) override;

  private:
    Task Pop();
    Task ShowRedTick();
};

/// Reveals one more object at each tap.
class Level54_Tap : public BaseTappableObject {
  public:
    std::vector<Ref<Object>> items;
    Sound::Clip sound;
    size_t count = 0;

    void TapOn() override;

    FIELDS(Level54_Tap, items, sound)
    REQUIRED(Level54_Tap, items)
};

void Level_54::MinusHeart() {
    if (IsEnding()) return;
    --heart;
    if (heart >= 0 && heart < std::ssize(hearts) && hearts[size_t(heart)])
        FadeTo(*hearts[size_t(heart)], 0, 0.5f);
    else
        LogError(object->Path() + " has no picture for heart " + std::to_string(heart + 1));
    AudioCtrl::Instance().PlayOneShot(uncorrectSound);
    if (heart <= 0) Lose();
}

void Level54_Drop::OnMatch(Item::NumberedDrag& thing) {
    ItemDrop::OnMatch(thing);
    thing.ActionEnd();  // DragDoneActions run twice here; what must run once belongs in onUse
    OwnLevel::AddPoint(*object);
    Pop();
}

void Level54_Drop::OnRefused(BaseDraggableObject&) {
    if (auto owner = object->GetAbove<Level_54>()) owner->MinusHeart();
    ShowRedTick();
}

Task Level54_Drop::Pop() {
    constexpr float popped = 0.5f, atRest = 0.44f, seconds = 0.25f;
    co_await ScaleTo(*object, {popped, popped}, seconds);
    ScaleTo(*object, {atRest, atRest}, seconds);
}

Task Level54_Drop::ShowRedTick() {
    constexpr float shown = 0.3f, nearZero = 1e-5f;
    if (!red_tick || Distance(red_tick->LocalScale(), Vector2{0, 0}) >= nearZero) co_return;
    co_await ScaleTo(*red_tick, {shown, shown}, 0.5f);
    if (red_tick) ScaleTo(*red_tick, {0, 0}, 0.2f).Delay(0.5f);
}

void Level54_Tap::TapOn() {
    constexpr size_t mostItems = 3;
    if (count >= std::min(mostItems, items.size())) return;
    if (auto& item = items[count++]) item->Show();
    AudioCtrl::Instance().PlayOneShot(sound);
}

COMPONENT(Level_54, StagedLevel)
COMPONENT(Level54_Drop, Item::ItemDrop)
COMPONENT(Level54_Tap, BaseTappableObject)
