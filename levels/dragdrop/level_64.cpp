// Level/Level64: A paper boy and his dog flee from a ghost in a soap cart. Every trick makes the ride faster.
#include "core/audio/audio_ctrl.h"
#include "core/audio/sound_source.h"
#include "core/characters/anim_hander.h"
#include "core/characters/bubbles_ctrl.h"
#include "core/items/item_bases.h"
#include "core/level/level_drag_drop.h"
#include "core/level/screen_pieces.h"
#include "engine/animation/tween.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/particles.h"
#include "engine/scene/own.h"
#include "engine/scene/scene.h"

// Scenery

class Ghost_64 : public Component {
  public:
    /// Slides in from the left.
    void PlayAnimation() {
        // The start is set in code, so every call replays the same slide: 4.3 units in 1.5 s, at
        // an even pace. The sound waits for the arrival.
        object->SetLocalPosition({-10, 2.2f});
        MoveLocalXTo(*object, -5.7f, 1.5f).Ease(Ease::Linear).OnDone(this, [] {
            AudioCtrl::Instance().PlayOneShot("ghost_1");
        });
    }
};

/// A backdrop that slides to the left without an end.
class MoveBg_64 : public Component {
  public:
    // A factor on 15 units a second: 1 gives 15, and 1.3 gives 19.5. Level_64 raises it in
    // OnPoint; SlowDown and OnLost bring it to 0.
    float speed = 1;
    // FixedUpdate takes the front for the leftmost piece and the back for the rightmost and never
    // sorts, so the list has to be filled in that order.
    std::vector<Ref<Renderer>> bgList;  // from left to right; they overlap by half a unit

    void FixedUpdate() override;
    /// Stops in 15 equal steps of 0.1 s.
    Task SlowDown();

    FIELDS(MoveBg_64, speed, bgList)
};

class Wheel_64 : public Component {
  public:
    Ref<Object> wheelLeft, wheelRight;
    float rotationSpeed = 180;  // degrees a second, clockwise

    // Scaled by the frame time, so the turn does not depend on the frame rate: at 180 degrees a
    // second, a frame of 0.02 s turns a wheel by 3.6 degrees. Either wheel may be left out.
    void Update() override {
        for (auto& wheel : {wheelLeft, wheelRight})
            if (wheel) wheel->SetLocalAngle(wheel->LocalAngle() - rotationSpeed * gameTime.delta);
    }

    FIELDS(Wheel_64, wheelLeft, wheelRight, rotationSpeed)
};

void MoveBg_64::FixedUpdate() {
    constexpr float unitsASecond = 15, margin = 1, overlap = 0.5f;
    object->SetLocalPosition(object->LocalPosition() - Vector2{unitsASecond * speed * Scene::fixedStep, 0});
    // An empty list has no back() to read, and a lone piece would leap ahead of the very stretch
    // it still has to cover.
    if (bgList.size() < 2 || !Camera::Main()) return;
    const float end = bgList.back()->Bounds().max.x;
    // With the last piece ending at 20, nothing happens until the view's right edge reaches 19.
    // The margin puts the next piece in place before a gap can show.
    if (Camera::Main()->View().max.x < end - margin) return;
    auto& first = *bgList.front();
    // The position is taken as the middle of the piece, hence half its width. With an end at 30
    // and a width of 20 the middle goes to 39.5, so the piece starts at 29.5, half a unit under
    // its neighbour.
    first.object->SetPosition({end + first.Bounds().Size().x / 2 - overlap, first.object->Position().y});
    // The moved piece becomes the back, where the next call reads the new end. At most one piece
    // moves in a fixed step.
    std::ranges::rotate(bgList, bgList.begin() + 1);
}

Task MoveBg_64::SlowDown() {
    // Worked out once, before the loop: a fifteenth of the current speed, taken anew each time,
    // would shrink with it and never bring it to 0. From a speed of 3 each step takes off 0.2.
    const float step = speed / 15;
    while (speed > 0) {
        speed = std::max(0.f, speed - step);
        co_await Seconds(0.1);
    }
}

// Items

/// A step of the level, with the boy's remark on it.
class Trick_64 {
  public:
    explicit Trick_64(const Component* item) : level(item) {}

    TextKey subMultiLangKey;
    Sound::Clip subVoiceSound;
    Ref<SoundSource> audioSource;  // shared, so that a remark cuts off the one before

  protected:
    // Text and voice are independent: without a text the voice still plays, and without a source
    // the toast still shows.
    void Remark() {
        if (!subMultiLangKey.empty()) level->ShowToastMessageById(subMultiLangKey, 3);
        if (!audioSource) return;
        audioSource->PlayAlone(subVoiceSound);
    }

    LevelOf<DragDrop::LevelDragDrop> level;
};

// The item base has to stay first in the list: bases are built in that order, and Trick_64 is
// handed this item as a Component, a part that must already be under construction by then.
class ItemDrag_64 : public Item::ItemDragBase, public Trick_64 {
  public:
    Ref<Object> activeObject;

    ItemDrag_64() : Trick_64(this) {}
    void ActionEnd() override {
        ItemDragBase::ActionEnd();
        // The step is counted by the item, so the drop targets below add none of their own.
        level->AddProcess();
        SetShown(activeObject, true);
        SetTouchable(false);
        UseUp();
        Remark();
    }

    FIELDS(ItemDrag_64, activeObject, subMultiLangKey, subVoiceSound, audioSource)
};

/// An item whose display object is a character.
class ItemDragSkeleton_64 : public ItemDrag_64 {};

class ItemDrop_64 : public Item::ItemDropBase {
  public:
    Ref<Object> activeObject, inActiveObject, aniObject;  // the first is shown, the others are hidden
    Ref<Collider> boxColliderDisable;
    Sound::Clip dropSound;

    FIELDS(ItemDrop_64, activeObject, inActiveObject, aniObject, boxColliderDisable, dropSound)

  protected:
    void OnMatch(Item::NumberedDrag&) override {
        SetShown(activeObject, true);
        if (boxColliderDisable) boxColliderDisable->Off();
        SetShown(aniObject, false);
        SetShown(inActiveObject, false);
        if (dropSound) AudioCtrl::Instance().PlayOneShot(dropSound);
    }
};

class ItemDropDog_64 : public ItemDrop_64 {
  public:
    Ref<Skeleton> dogAni;

    FIELDS(ItemDropDog_64, dogAni)

  protected:
    // Replaces the reaction of ItemDrop_64 and does not call it, so showing, hiding and dropSound
    // play no part for the dog. The target also stops taking touches.
    void OnMatch(Item::NumberedDrag&) override {
        SetTouchable(false);
        AudioCtrl::Instance().PlayOneShot("aura_up");
        if (dogAni) dogAni->Play("cho_day_xe_mat_lua");
    }
};

/// The boy takes the lemonade, and only then the mint.
class ItemDropboy_64 : public Item::ItemDropBase {
  public:
    Ref<Particles> stomaParticle, rocketParticle;
    Ref<Skeleton> boyAni;
    Sound::Clip breathSound;  // loops while his tummy rumbles

    // A thing without a number equals neither constant and is refused. The mint is let in only
    // between Rumble and Launch, which set and clear the flag.
    bool Accepts(const BaseDraggableObject& thing) const override {
        return Item::NumberOf(thing) == lemonade || (Item::NumberOf(thing) == mint && isStomachache);
    }

    FIELDS(ItemDropboy_64, stomaParticle, rocketParticle, boyAni, breathSound)
    REQUIRED(ItemDropboy_64, boyAni)

  protected:
    bool Take(Item::NumberedDrag& thing) override {
        // Whatever is not the mint counts as lemonade here, so this relies on Accepts. A third
        // number accepted there needs a branch of its own here.
        thing.idTarget == mint ? Launch() : Rumble();
        thing.ActionEnd();
        return true;
    }

  private:
    static constexpr int lemonade = 4, mint = 5;

    void Rumble();
    void Launch();

    bool isStomachache = false;
};

void ItemDropboy_64::Rumble() {
    isStomachache = true;
    boyAni->Play("danh_ram");
    // This loop runs on until Launch stops it with the same clip, or until OnWon or OnLost stops
    // all loops.
    AudioCtrl::Instance().PlaySoundWithLoop(breathSound, 1);
    AudioCtrl::Instance().PlayOneShot("sound_lv_036_danh_ram");
    if (stomaParticle) stomaParticle->object->Show();
}

void ItemDropboy_64::Launch() {
    isStomachache = false;
    AudioCtrl::Instance().StopSoundLoop(breathSound);
    AudioCtrl::Instance().PlayOneShot("sound_lv_036_ten_lua");
    if (stomaParticle) stomaParticle->object->Hide();
    if (rocketParticle) rocketParticle->object->Show();
}

/// Ballast that is swiped off.
class ItemSwipe_64 : public BaseSwipeableObject, public Trick_64 {
  public:
    Ref<Object> aniObject;     // flies off for a second
    Ref<Object> activeObject;  // is left behind after that
    Ref<Object> inActiveObject;
    Ref<AnimHander> skeletonAniHandler;
    std::vector<std::string> slotName;  // that showed it on its carrier

    ItemSwipe_64() : Trick_64(this) {}
    void SuccessSwipe() override;

    FIELDS(ItemSwipe_64, aniObject, activeObject, inActiveObject, skeletonAniHandler, slotName, hint, subMultiLangKey,
           subVoiceSound, audioSource)

  private:
    void DisableGameObject() {
        SetShown(aniObject, false);
        SetShown(activeObject, true);
        object->Hide();
    }
};

void ItemSwipe_64::SuccessSwipe() {
    BaseSwipeableObject::SuccessSwipe();
    level->AddProcess();
    SetShown(aniObject, true);
    SetShown(inActiveObject, false);
    if (skeletonAniHandler)
        for (auto& slot : slotName) skeletonAniHandler->SetActiveSlot(slot, false);
    hint.SetIsPassed(true);
    // The object stays for another second while aniObject flies; without this a second swipe in
    // that time could count the step again.
    SetTouchable(false);
    Remark();
    // What is left behind appears only now, together with the end of the flight, while
    // inActiveObject went at once.
    After(1, [this] { DisableGameObject(); });
}

/// Opens something; that is no step.
class ItemTap_64 : public Item::ItemTapBase {
  public:
    std::vector<Ref<Object>> activeObject;
    Ref<Object> inActiveObject;

    void TapOn() override {
        ItemTapBase::TapOn();
        for (auto& shown : activeObject) SetShown(shown, true);
        SetShown(inActiveObject, false);
        SetTouchable(false);
    }

    FIELDS(ItemTap_64, activeObject, inActiveObject)
};

// The level

class Level_64 : public DragDrop::LevelDragDrop {
  public:
    std::vector<Ref<ItemDrag_64>> itemDrag_64;
    std::vector<Ref<ItemSwipe_64>> itemSwipe_64;
    Ref<Ghost_64> ghost_64;
    Ref<MoveBg_64> moveBg_64;
    Ref<Wheel_64> wheel_64;
    Ref<Skeleton> boyAni, dogAni;
    Ref<Object> Content;  // the cart with all that rides on it
    Ref<Skeleton> GhostAni;
    Ref<BubblesCtrl> bubblesCtrl;  // the ghost's last words

    Level_64() {
        introToastSeconds = 3.5f;
        // The end scene fills the same 4.5 s: 1.5 s of waiting in OnWon, 1.5 s of driving off and
        // 1.5 s in SlowDown. Change them together.
        secondsAfterWin = 4.5f;
        secondsAfterLose = 2;
        correctSound = {};
    }
    void Initialize() override {
        LevelDragDrop::Initialize();
        SetSpeed(0);
    }
    void Begin() override {
        LevelDragDrop::Begin();
        ghost_64->PlayAnimation();
    }
    /// Adds to the speed that is shown.
    void SetSpeed(int value) { ProgressNumber::Of(*object, "level_41_speed").AddToNumber(value); }
    HintOrder ListedHints() const override { return InOrder(itemDrag_64, itemSwipe_64); }

    FIELDS(Level_64, itemDrag_64, itemSwipe_64, ghost_64, moveBg_64, wheel_64, boyAni, dogAni, Content, GhostAni,
           bubblesCtrl)
    REQUIRED(Level_64, ghost_64, moveBg_64, wheel_64, boyAni, dogAni, Content, GhostAni, bubblesCtrl)

  protected:
    void OnPoint() override;
    void OnWon() override;
    void OnLost() override;

  private:
    Task PlayAniEnd();
};

// The shown number grows by 100 each time, but the ride itself gains less after the early steps.
// The backdrop gains 0.3 * 15 = 4.5 units a second at first and 1.125 later; the wheels gain a
// full turn a second, then half a turn.
void Level_64::OnPoint() {
    const bool isEarly = idxProcess() <= 4;
    SetSpeed(100);
    moveBg_64->speed += isEarly ? 0.3f : 0.075f;
    wheel_64->rotationSpeed += isEarly ? 360.f : 180.f;
    for (auto& rider : {boyAni, dogAni}) rider->Body().timeScale += isEarly ? 0.15f : 0.125f;
}

void Level_64::OnWon() {
    AudioCtrl::Instance().StopAllLoopingSounds();
    After(1.5, [this] { PlayAniEnd(); });
}

Task Level_64::PlayAniEnd() {
    // Set outright, not added, so the riders end at the same pace whatever OnPoint has summed up.
    for (auto& rider : {boyAni, dogAni}) rider->Body().timeScale = 2.5f;
    GhostAni->PlayToEnd("bieu_cam_2");
    AudioCtrl::Instance().PlayOneShot("cartoon running");
    // Awaited, so that the sound and the bubble come only when the cart has covered its 25 units.
    co_await MoveXTo(*Content, Content->Position().x + 25, 1.5f).Ease(Ease::Linear);
    AudioCtrl::Instance().PlayOneShot("huh");
    bubblesCtrl->object->Show();
    // Not awaited: this task ends here while the backdrop is still running down.
    moveBg_64->SlowDown();
}

void Level_64::OnLost() {
    AudioCtrl::Instance().StopAllLoopingSounds();
    // A hard stop, unlike the slowing down after a win. The riders keep the time scale they had.
    After(2, [this] {
        moveBg_64->speed = 0;
        wheel_64->rotationSpeed = 0;
    });
}

COMPONENT(Ghost_64, Component)
COMPONENT(MoveBg_64, Component)
COMPONENT(Wheel_64, Component)
COMPONENT(ItemDrag_64, Item::ItemDragBase)
COMPONENT(ItemDragSkeleton_64, ItemDrag_64)
COMPONENT(ItemDrop_64, Item::ItemDropBase)
COMPONENT(ItemDropDog_64, ItemDrop_64)
COMPONENT(ItemDropboy_64, Item::ItemDropBase)
COMPONENT(ItemSwipe_64, BaseSwipeableObject)
COMPONENT(ItemTap_64, Item::ItemTapBase)
COMPONENT(Level_64, DragDrop::LevelDragDrop)
