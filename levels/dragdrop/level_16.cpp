// Level/Level16: A search around a car that is about to burst. Some of the finds fall out of its trunk.
#include "core/audio/audio_ctrl.h"
#include "core/characters/text_sound_ctrl.h"
#include "core/items/item_bases.h"
#include "core/items/item_motions.h"
#include "core/level/level_drag_drop.h"
#include "core/level/screen_pieces.h"
#include "core/views/gameplay_screen.h"
#include "engine/base/random.h"
#include "engine/graphics/picture.h"

namespace DragDrop {

// Runs a level that is won by tapping finds, each counted at most once towards the combined size
// of two lists. Finds in the trunk stay hidden until a swipe opens it; the trunk then has the
// level drop them and drops the bag itself. A tapped find shows its mark, then reports progress to
// the level. Ticking runs from the start of play until the level is won or lost, and a loss also
// bursts the car and clears the finds away.
class Level_16;

/// The mark that stays where something was found.
class ItemDone : public Component {
  public:
    std::shared_ptr<Art> iconItem;  // shown in the find list

    void Initialize() { object->Hide(); }
    void Avtive();

    FIELDS(ItemDone, iconItem)
};

// Behaves the same in both lists of the level; the list decides whether it starts hidden and waits
// for Falling().
class ItemTapFind : public Item::ItemTapBase {
  public:
    Ref<ItemDone> itemDone;
    Ref<Object> posStart;  // where it falls from; without one it appears in its place
    Ref<Picture> content;

    void Initialize(Level& level) override;
    void TapOn() override;
    void Falling();

    FIELDS(ItemTapFind, itemDone, posStart, content)
    REQUIRED(ItemTapFind, itemDone, content)
    OPERATIONS(ItemTapFind, TapOn)

  private:
    LevelOf<Level_16> level_16{this};
};

/// Falls out of the trunk with a photo in it.
class Bag_16 : public Item::ItemTapBase {
  public:
    Ref<Object> posStart;
    Ref<Picture> content;
    Ref<Object> photoObj;  // the corner that sticks out
    Ref<Object> photoTap;  // the photo that flies
    Sound::Clip soundFlyPhoto;

    void Initialize(Level& level) override;
    void Falling();
    void TapOn() override;

    FIELDS(Bag_16, posStart, content, photoObj, photoTap, soundFlyPhoto)
    REQUIRED(Bag_16, posStart, content, photoObj, photoTap)
};

class Trunk_16 : public Item::ItemSwipeBase {
  public:
    std::vector<Ref<Object>> objOns;  // shown when it is open
    Ref<Bag_16> bag_16;
    Ref<Object> openObj;

    void Initialize(Level& level) override;
    void SuccessSwipe() override;

    FIELDS(Trunk_16, objOns, bag_16, openObj)
    REQUIRED(Trunk_16, bag_16, openObj)

  private:
    void SetOpen(bool open);

    LevelOf<Level_16> level_16{this};
};

// Initialize() sets up the intact car with its parts and effects hidden; Explosion() replaces it
// with them.
class Car_16 : public Component {
  public:
    Ref<Object> content;                         // the whole car
    std::vector<Ref<Item::ItemJump>> cutPieces;  // the parts that fly off
    std::vector<Ref<Object>> vfxObjs;
    Ref<TextSoundCtrl> textSoundCtrl;

    void Initialize();
    void Explosion();

    FIELDS(Car_16, content, cutPieces, vfxObjs, textSoundCtrl)
    REQUIRED(Car_16, content, textSoundCtrl)
};

class Level_16 : public LevelDragDrop {
  public:
    std::vector<Ref<ItemTapFind>> itemTapFindsHide, itemTapFindsShow;  // in the trunk, and in sight from the start
    Ref<Trunk_16> trunk;
    Ref<Car_16> car;
    Ref<TextSoundCtrl> textSoundCtrl;

    Level_16() {
        secondsAfterWin = 0.5f;
        secondsAfterLose = 1.5f;
    }
    void Initialize() override;
    void TryToBegin() override;
    void UpdateItemPass() { AddProcess(); }
    void ActiveItemHide();
    void ExplosionCar();
    // The finds in the trunk come last, since they stay hidden until it is open.
    HintOrder ListedHints() const override { return InOrder(itemTapFindsShow, itemTapFindsHide); }

    FIELDS(Level_16, itemTapFindsHide, itemTapFindsShow, trunk, car, textSoundCtrl)
    REQUIRED(Level_16, trunk, car, textSoundCtrl)

  protected:
    void OnWon() override { textSoundCtrl->StopSoundLoop(tickingSound); }
    void OnLost() override;

  private:
    // Indices into the level's own textSoundCtrl, so they must match the order of its sounds.
    static constexpr int trunkSound = 0, tickingSound = 1;
};

/// Shows an object at `start`, from where it moves to its own place while its picture fades in.
static Tween FallFrom(const Object& start, Object& falling, Picture& content, float seconds) {
    // The end is read before the object is moved, so it must still be at its own place: a second
    // call during the fall would take a point on the way as the end. Both positions are local, so
    // the two objects need parents that are placed alike.
    const Vector2 posEnd = falling.LocalPosition();
    falling.SetLocalPosition(start.LocalPosition());
    content.SetAlpha(0);
    falling.Show();
    FadeTo(content, 1, seconds);
    // Only the movement is returned, so OnDone on the result waits for the landing, not for the
    // fade.
    return MoveLocalTo(falling, posEnd, seconds);
}

// The level

void Level_16::Initialize() {
    LevelDragDrop::Initialize();
    for (auto& find : itemTapFindsHide) find->object->Hide();
    // Hidden finds count from the start: 6 in sight and 4 in the trunk make a length of 10.
    levelLength = int(itemTapFindsShow.size() + itemTapFindsHide.size());
    car->Initialize();
}

void Level_16::TryToBegin() {
    LevelDragDrop::TryToBegin();
    textSoundCtrl->PlayLoop(tickingSound, 1);
}

void Level_16::ActiveItemHide() {
    textSoundCtrl->PlayOneShot(trunkSound);
    for (auto& find : itemTapFindsHide) find->Falling();
}

void Level_16::ExplosionCar() {
    car->Explosion();
    trunk->object->Hide();
    // Hiding the car's content does not cover the finds, so both lists are hidden here.
    for (auto finds : {&itemTapFindsShow, &itemTapFindsHide})
        for (auto& find : *finds) find->object->Hide();
}

void Level_16::OnLost() {
    textSoundCtrl->StopSoundLoop(tickingSound);
    ExplosionCar();
    if (auto screen = GameplayScreen::Current()) {
        screen->ClearItemFind();
        screen->SetClockTime(0);
    }
}

// The finds

void ItemDone::Avtive() {
    // Without a list above the mark nothing is collected, but the mark still appears and the find
    // still counts.
    if (auto list = object->GetAbove<FindList>()) list->Collect(object->Position(), iconItem);
    object->Show();
    if (auto sprite = Get<Picture>()) {
        sprite->SetAlpha(0);
        FadeTo(*sprite, 1, 0.75f);
    }
}

void ItemTapFind::Initialize(Level&) { itemDone->Initialize(); }

void ItemTapFind::TapOn() {
    if (std::exchange(isComplete, true)) return;  // the scene may find it, too
    ItemTapBase::TapOn();
    SetTouchable(false);
    itemDone->Avtive();
    level_16->UpdateItemPass();
}

void ItemTapFind::Falling() {
    if (!posStart) return object->Show();
    // The random duration lets finds that are dropped together land at slightly different moments.
    FallFrom(*posStart, *object, *content, RandomFloat(0.5f, 0.65f));
}

// The trunk and its bag

void Trunk_16::Initialize(Level&) { SetOpen(false); }

void Trunk_16::SetOpen(bool open) {
    openObj->SetShown(open);
    for (auto& shown : objOns) shown->SetShown(open);
}

void Trunk_16::SuccessSwipe() {
    ItemSwipeBase::SuccessSwipe();
    SetOpen(true);
    level_16->ActiveItemHide();
    // The bag is not an ItemTapFind, so it is in neither list of the level and must be dropped
    // separately. Tapping it adds no progress.
    bag_16->Falling();
}

void Bag_16::Initialize(Level&) {
    object->Hide();
    photoTap->Hide();
}

void Bag_16::Falling() {
    // A tap may come before the landing. If it comes 0.2 s into the 0.4 s fall, TapOn() hides the
    // corner and sets isComplete, so the landing leaves it hidden.
    FallFrom(*posStart, *object, *content, 0.4f).OnDone(this, [this] { photoObj->SetShown(!isComplete); });
}

void Bag_16::TapOn() {
    ItemTapBase::TapOn();
    isComplete = true;
    SetTouchable(false);
    photoObj->Hide();
    photoTap->Show();
    AudioCtrl::Instance().PlayOneShot(soundFlyPhoto);
    // The target is relative to the photo's parent, so another parent would change where it ends
    // up.
    MoveLocalTo(*photoTap, {-0.36f, 0.5f}, 0.35f);
}

// The car

void Car_16::Initialize() {
    for (auto& piece : cutPieces) piece->object->Hide();
    for (auto& effect : vfxObjs) effect->Hide();
    content->Show();
}

void Car_16::Explosion() {
    content->Hide();
    // This index belongs to the car's own textSoundCtrl, not to the constants of the level.
    textSoundCtrl->PlayOneShot(0);
    for (auto& effect : vfxObjs) effect->Show();
    for (auto& piece : cutPieces) piece->Jump();
}

}  // namespace DragDrop

COMPONENT(DragDrop::ItemDone, Component)
COMPONENT(DragDrop::ItemTapFind, Item::ItemTapBase)
COMPONENT(DragDrop::Bag_16, Item::ItemTapBase)
COMPONENT(DragDrop::Trunk_16, Item::ItemSwipeBase)
COMPONENT(DragDrop::Car_16, Component)
COMPONENT(DragDrop::Level_16, DragDrop::LevelDragDrop)
