// Level/Level49: Chores before Mum is back, in any order. Each of them wakes a tired girl for a moment.
#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/items/plain_items.h"
#include "core/level/staged_level.h"
#include "engine/animation/tween.h"
#include "engine/graphics/renderer.h"

// Runs a level of eight points in which finished chores briefly wake the girl and either ending
// brings the mother in. Points arrive through the level's own count: the floor adds its point
// after a timed sweep, the bin adds one at once for the egg. OnPoint then clears the tired look
// and sets a timer to restore it. The drops find the level above them, and the bear's drop also
// uses it to clear a slot on the girl.
class Level49 : public StagedLevel {
  public:
    Ref<AnimHander> girlAnim, momAnim;

    Level49() { levelLength = 8; }

    /// She has her bear, and no longer thinks of it.
    void HideBearWish() { girlAnim->SetActiveSlot("bong", false); }

    FIELDS(Level49, girlAnim, momAnim)
    REQUIRED(Level49, girlAnim, momAnim)

  protected:
    void OnTimeUp() override { MomComesIn("Idle"); }
    void OnPoint() override {
        constexpr double awakeSeconds = 1.5;
        LookTired(false);
        // The timer of the point before must go, or it would end the new waking early: with points
        // at 0 and 1 second, she would tire at 1.5 instead of 2.5.
        CancelCalls("LookTired");
        // The last point sets no timer, so she stays awake for the ending.
        if (currentPoint < levelLength) After("LookTired", awakeSeconds, [this] { LookTired(true); });
    }
    void OnWinning() override { MomComesIn("Bc_Vui"); }

  private:
    void LookTired(bool isTired) { girlAnim->SetActiveSlot("bc_met_moi", isTired); }
    void MomComesIn(const std::string& animation) {
        constexpr float way = 1, seconds = 1;
        Object& mom = *momAnim->object;
        mom.Show();
        momAnim->SetAnim(animation);
        // Her authored place is read before she is moved, as it is where the slide ends. With x at
        // 2 she starts at 3 and moves back to 2 within a second.
        const Vector2 place = mom.LocalPosition();
        mom.SetLocalPosition(place + Vector2{way, 0});
        MoveLocalXTo(mom, place.x, seconds);
    }
};
COMPONENT(Level49, StagedLevel)

class Level49_Drag : public Item::PlainDrag {
  public:
    enum class Type : int { None, Egg, Milk };
    Type type = Type::None;  // for the bin

    /// The cat got it without help.
    void Drunk() { hint.SetIsPassed(true); }

    FIELDS(Level49_Drag, type)
    OPERATIONS(Level49_Drag, Drunk)
};
COMPONENT(Level49_Drag, Item::PlainDrag)

class Level49_Drop : public Item::PlainDrop {
  public:
    bool isBearDrop = false;

    FIELDS(Level49_Drop, isBearDrop)

  protected:
    void OnMatch(Item::NumberedDrag& item) override {
        auto level = object->GetAbove<Level49>();
        // Without a Level49 above it the drop skips this and still does its plain work.
        if (isBearDrop && level) level->HideBearWish();
        PlainDrop::OnMatch(item);
    }
};
COMPONENT(Level49_Drop, Item::PlainDrop)

class Level49_FloorDrop : public Item::ItemDropBase {
  public:
    Sound::Clip sound;
    Ref<Object> broom, floorFx;
    Ref<Renderer> dirtyFloor;

    FIELDS(Level49_FloorDrop, sound, broom, floorFx, dirtyFloor)
    REQUIRED(Level49_FloorDrop, broom, floorFx, dirtyFloor)

  protected:
    void OnMatch(Item::NumberedDrag&) override { Sweep(); }

  private:
    Task Sweep() {
        constexpr float seconds = 3;
        const ActedStep step(*level);
        broom->Show();
        AudioCtrl::Instance().PlayOneShot(sound);
        // Not awaited: the fade runs beside the wait below, and the shared constant makes both end
        // together, before the effect shows and the point counts.
        FadeTo(*dirtyFloor, 0, seconds);
        co_await Seconds(seconds);
        floorFx->Show();
        broom->Hide();
        step.Count();
    }

    LevelOf<Level49> level{this};
};
COMPONENT(Level49_FloorDrop, Item::ItemDropBase)

/// Milk in the bin is no chore, but it brings the cat off its place.
class Level49_TrashDrop : public Item::DropOf<Level49_Drag> {
  public:
    Ref<Object> egg, milk;  // in the bin
    Ref<Collider> catDragCollider;

    FIELDS(Level49_TrashDrop, egg, milk, catDragCollider)
    REQUIRED(Level49_TrashDrop, egg, milk, catDragCollider)

  protected:
    void Use(Level49_Drag& thrown) override {
        // A thing of type None matches neither test, so it shows nothing in the bin and earns
        // nothing.
        if (thrown.type == Level49_Drag::Type::Milk) {
            milk->Show();
            catDragCollider->On();
        }
        if (thrown.type == Level49_Drag::Type::Egg) {
            egg->Show();
            level->AddPoint();
        }
    }

  private:
    LevelOf<Level49> level{this};
};
COMPONENT(Level49_TrashDrop, Item::ItemDropBase)

class Level49_Tap : public Item::PlainTap {};
COMPONENT(Level49_Tap, Item::PlainTap)
