// Level/Level21: A burger is stacked layer by layer, the top bun last. An ingredient that is not fit to eat loses. The
// bird that was driven off one of them comes back for whatever lies on top.
#include "core/acting/gesture.h"
#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/characters/text_sound_ctrl.h"
#include "core/items/item_bases.h"
#include "core/level/level_drag_drop.h"
#include "engine/animation/clip.h"
#include "levels/dragdrop/cups.h"
#include "levels/dragdrop/layer_pile.h"

using Item::ActionForStepManager::DoAll;

namespace DragDrop {

class Level_21;

/// An ingredient.
class ItemDragHamburger : public Item::ItemDragBase {
  public:
    std::shared_ptr<Art> iconCakeFilling;  // its picture as a layer
    bool toxic = false;                    // it loses the level, with its final message
    bool isEnd = false;                    // the burger does not take it yet
    bool rolls = false, holds = false;     // it rolls off whatever does not hold it
    std::shared_ptr<Art> sliced;           // as a layer that does not roll

    void Initialize(Level& level) override;
    void ActionEnd() override;
    /// Travels from there to where it was at first, to be used again. Returns that place.
    Vector2 ComeBack(Vector2 from, float seconds);
    void SetToxic(bool state);
    void SetEnd(bool state) { isEnd = state; }
    /// Goes on the burger in slices, unless that is lost meanwhile.
    void Slice();

    FIELDS(ItemDragHamburger, iconCakeFilling, toxic, isEnd, rolls, holds, sliced)
    REQUIRED(ItemDragHamburger, iconCakeFilling)
    OPERATIONS(ItemDragHamburger, SetEnd, Slice)

  private:
    LevelOf<Level_21> level_21{this};
    Vector2 home;  // before its first use
};

/// The burger. Its number of layers is the length of the level.
class HambugerHolder : public Item::DropOf<ItemDragHamburger>, public LayerPile {
  public:
    Ref<Object> toxicVfx;  // a sibling of the layers

    void Initialize(Level& level) override;
    bool Accepts(const BaseDraggableObject& thing) const override {
        return DropOf::Accepts(thing) && !static_cast<const ItemDragHamburger&>(thing).isEnd;
    }
    Item::StepList rollActions;  // the topmost layer has not stayed

    void AddCakefilling(std::shared_ptr<Art> sprite, bool toxic);
    bool CheckItemLast() const { return LayersLeft() == 0; }
    using LayerPile::TopLayer;
    /// Whether there are layers, and none is falling.
    bool IsStill() const;
    /// Takes the topmost layer off again, back to where it came from. Returns that place.
    Vector2 LoseLayer(float seconds);
    /// The same, for the player, who has changed his mind.
    void TakeOff();
    void Keep(ItemDragHamburger& ingredient) { ingredients.push_back(&ingredient); }
    /// Of the topmost layer; nullptr while there is none.
    ItemDragHamburger* TopIngredient() const { return ingredients.empty() ? nullptr : ingredients.back().Get(); }
    void SetToxic(bool state) { isToxic = state; }

    FIELDS(HambugerHolder, spriteRenderers, toxicVfx, rollActions)
    REQUIRED(HambugerHolder, toxicVfx)
    OPERATIONS(HambugerHolder, TakeOff)

  private:
    /// Whether this layer, which has just landed, is round and lies on top of something that does not hold it.
    bool RollsOff(const Object& layer) const;

    LevelOf<Level_21> level21{this};
    std::vector<Ref<ItemDragHamburger>> ingredients;  // by layer
    bool isToxic = false;
};

/// The hungry driver, who reacts to every layer for a moment.
class Girl_21 : public Component {
  public:
    Ref<AnimHander> animHander;
    Ref<TextSoundCtrl> textSound;

    void Initialize(Level& level);
    void ActionHappy() { React(2, "khoe_manh"); }
    void ActionSad() { React(1, "met_moi"); }

    FIELDS(Girl_21, animHander, textSound)
    REQUIRED(Girl_21, animHander, textSound)

  private:
    void React(int sound, const std::string& animation);

    Ref<Level> level_21;
};

/// Wants the topmost layer whenever it has been driven off, and carries it home, unless that makes it cry.
class Thief_21 : public Component {
  public:
    Ref<Object> posMove;             // where it sits and watches
    Ref<ItemDragHamburger> tearful;  // the ingredient that it cannot stand
    float rest = 5, patience = 5;    // seconds on its perch, and on the burger before it takes the layer
    Item::StepList flyActions, sitActions, eyeActions, cryActions;

    /// Begins its raids, from its perch.
    void StartRaids() { life = Rest(rest); }
    /// Drives it off the burger, as does whatever lands there. False when it is not there.
    bool Shoo();

    FIELDS(Thief_21, posMove, tearful, rest, patience, flyActions, sitActions, eyeActions, cryActions)
    REQUIRED(Thief_21, posMove, tearful)
    OPERATIONS(Thief_21, StartRaids, Shoo)

  private:
    static constexpr float flight = 1.2f;
    static constexpr Vector2 onTop = {0, 0.42f};

    /// Watches for a while, and until there is a layer.
    Routine Rest(float seconds);
    Routine Raid();
    /// The layer was taken off meanwhile, or all is over.
    bool IsForNothing();
    Routine GoHome(float pause);
    Tween FlyTo(Vector2 place);

    LevelOf<Level_21> level_21{this};
    Routine life;
    bool isOut = false;
};

class Level_21 : public LevelDragDrop {
  public:
    Ref<HambugerHolder> hambugerHolder;
    Ref<Girl_21> girl_21;
    Ref<ItemDragHamburger> itemHat;  // the top bun
    Ref<Thief_21> thief;             // where the level has one

    Level_21();
    void Initialize() override;
    void AddCakeFilling(std::shared_ptr<Art> sprite, bool toxic);
    bool ItemLast() const { return hambugerHolder->CheckItemLast(); }
    void EnableHat() { itemHat->SetEnd(false); }
    void SetToxic(bool state) { hambugerHolder->SetToxic(state); }
    void CountLayer(bool isGood);
    void UncountLayer() { TriggerUpdateProgress(--currentPoint, levelLength); }

    FIELDS(Level_21, hambugerHolder, girl_21, itemHat)
    REQUIRED(Level_21, hambugerHolder, girl_21, itemHat)
    OPERATIONS(Level_21, EnableHat, SetToxic)

  protected:
    void OnTimeUp() override { secondsAfterLose = 0; }
};

/// The tomatoes, which ripen when their plant is watered.
class TomatoDrap_21 : public ItemDragHamburger {
  public:
    std::vector<Ref<Picture>> spriteRenderers;

    /// Fades them in, and then hides the cup.
    void SpawnTomayo(Ref<Object> cup);

    FIELDS(TomatoDrap_21, spriteRenderers)
};

class TreeDrop_21 : public Item::ItemDropBase {
  public:
    Ref<Object> tomatoObj, cup, waterVFX;
    Sound::Clip waterSound;
    Ref<TomatoDrap_21> tomatoDrap_21;

    void Start() override;

    FIELDS(TreeDrop_21, tomatoObj, cup, waterVFX, waterSound, tomatoDrap_21)
    REQUIRED(TreeDrop_21, tomatoObj, cup, waterVFX, tomatoDrap_21)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;
};

/// The mushroom as the towel's target: its dirty picture fades over the clean one.
class MushroomDrop_21 : public Item::ItemDropBase {
  public:
    Ref<Renderer> content;
    Ref<ClipPlayer> anim;  // the towel at work
    Sound::Clip soundWipe;

    void Initialize(Level&) override { anim->object->Hide(); }

    FIELDS(MushroomDrop_21, content, anim, soundWipe)
    REQUIRED(MushroomDrop_21, content, anim)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;
};

/// An ingredient, and a target while the towel is dragged.
class Mushroom_21 : public Component {
  public:
    Ref<MushroomDrop_21> mushroomDrop;
    Ref<ItemDragHamburger> mushroomDrag;
    Ref<Picture> content;
    std::vector<std::shared_ptr<Art>> icons;  // dirty, clean

    void Start() override;
    void SetToxic(bool state);
    /// True shows the ingredient, false the target.
    void SetActive(bool state);
    void SetActiveDrag(bool state) { mushroomDrag->object->SetShown(state); }

    FIELDS(Mushroom_21, mushroomDrop, mushroomDrag, content, icons)
    REQUIRED(Mushroom_21, mushroomDrop, mushroomDrag, content)
};

/// Cleans the mushroom when a target takes it.
class Towel_21 : public Item::ItemDragBase {
  public:
    Ref<Mushroom_21> mushroom_21;

    void EndDrag() override;

    FIELDS(Towel_21, mushroom_21)
    REQUIRED(Towel_21, mushroom_21)

  protected:
    void OnHeld(bool isHeld) override { mushroom_21->SetActive(!isHeld); }
};

/// Sits on an ingredient until it is tapped.
class Bird_21 : public Item::ItemTapBase {
  public:
    Ref<Object> content, contentAfter, birdFly, posMove;
    Sound::Clip sound;

    void TapOn() override;

    FIELDS(Bird_21, content, contentAfter, birdFly, posMove, sound)
    REQUIRED(Bird_21, content, contentAfter, birdFly, posMove)
};

/// Marks the door that is swiped; its SwipeWing does the work.
class ItemSwipeDoor : public Component {};

// The level

Level_21::Level_21() { secondsAfterWin = secondsAfterLose = 1.5f; }

void Level_21::Initialize() {
    LevelDragDrop::Initialize();
    losesAlike = !configuration->HasOutro;  // which is what one sees when time is up
    girl_21->Initialize(*this);
    thief = object->GetBelow<Thief_21>();
    levelLength = hambugerHolder->LayerCount();
}

void Level_21::AddCakeFilling(std::shared_ptr<Art> sprite, bool toxic) {
    hambugerHolder->AddCakefilling(std::move(sprite), toxic);
    if (thief) thief->Shoo();
    if (!toxic || ItemLast()) return girl_21->ActionHappy();
    girl_21->ActionSad();
    Lose();
}

void Level_21::CountLayer(bool isGood) {
    if (isGood)
        CountPoint();
    else  // without stars or sound
        TriggerUpdateProgress(++currentPoint, levelLength);
}

void Girl_21::Initialize(Level& level) {
    level_21 = &level;
    animHander->SetAnim("vui");
}

void Girl_21::React(int sound, const std::string& animation) {
    textSound->PlayOneShot(sound);
    animHander->SetAnim(animation);
    CancelCalls("Idle");
    After("Idle", 1.25, [this] {
        if (!level_21->IsCompleted()) animHander->SetAnim("vui");
    });
}

// The burger

void HambugerHolder::Initialize(Level&) {
    HideLayers();
    toxicVfx->Hide();
}

void HambugerHolder::AddCakefilling(std::shared_ptr<Art> sprite, bool toxic) {
    DropLayer(std::move(sprite), *this, [this, toxic](Object& layer) {
        level21->CountLayer(!toxic);
        if (RollsOff(layer)) {
            LoseLayer(0.9f);
            DoAll(*this, rollActions);
        }
        if (!toxic || !isToxic) return;
        toxicVfx->SetLocalPosition(layer.LocalPosition());
        toxicVfx->Show();
    });
    if (CheckItemLast()) level21->Win();
    if (LayersLeft() == 1) level21->EnableHat();
}

bool HambugerHolder::RollsOff(const Object& layer) const {
    if (TopLayer() != &layer || ingredients.size() < 2 || !ingredients.back()->rolls) return false;
    return !ingredients[ingredients.size() - 2]->holds;
}

Vector2 HambugerHolder::LoseLayer(float seconds) {
    Ref<ItemDragHamburger> lost = ingredients.back();
    ingredients.pop_back();
    const Vector2 from = TopLayer()->Position();
    RemoveTopLayer();
    level21->itemHat->SetEnd(LayersLeft() > 1);
    level21->UncountLayer();
    return lost->ComeBack(from, seconds);
}

bool HambugerHolder::IsStill() const { return TopIngredient() && level21->currentPoint == int(ingredients.size()); }

void HambugerHolder::TakeOff() {
    constexpr float flight = 0.6f;
    if (level21->thief && level21->thief->Shoo()) return;  // that was meant
    if (IsStill() && !level21->IsCompleted()) LoseLayer(flight);
}

void ItemDragHamburger::ActionEnd() {
    hint.SetIsPassed(true);
    if (std::exchange(isComplete, true)) return;
    SetTouchable(false);
    level_21->hambugerHolder->Keep(*this);
    level_21->AddCakeFilling(iconCakeFilling, toxic);
    if (level_21->IsLost()) level_21->SetFinalMessage(finalMessage);
}

void ItemDragHamburger::Slice() {
    if (level_21->IsEnding()) return;
    rolls = false;
    iconCakeFilling = sliced;
    ActionEnd();
}

void ItemDragHamburger::Initialize(Level& level) {
    ItemDragBase::Initialize(level);
    home = object->LocalPosition();
}

Vector2 ItemDragHamburger::ComeBack(Vector2 from, float seconds) {
    isComplete = wasUsed = false;
    hint.SetIsPassed(false);
    object->SetLocalPosition(home);
    TakeOrigin();
    GiveBack();
    const Vector2 place = object->Position();
    object->SetPosition(from);
    JumpTo(*object, place, 0.8f, 1, seconds).OnDone(this, [this] {
        SetTouchable(true);
        Acting::PlayGesture(*object, "land");
    });
    return place;
}

void ItemDragHamburger::SetToxic(bool state) {
    toxic = state;
    if (auto level = object->GetAbove<Level_21>()) level->SetToxic(state);
}

// Tomatoes

void TreeDrop_21::Start() {
    tomatoObj->Hide();
    cup->Hide();
}

void TreeDrop_21::OnMatch(Item::NumberedDrag&) {
    SetTouchable(false);
    tomatoObj->Show();
    PourFrom(*cup, *waterVFX, waterSound, [this] { tomatoDrap_21->SpawnTomayo(cup); });
}

void TomatoDrap_21::SpawnTomayo(Ref<Object> cup) {
    for (auto& tomato : spriteRenderers) FadeTo(*tomato, 1, 1.5f).OnDone(this, [cup] { cup->Hide(); });
}

// The mushroom

void Mushroom_21::Start() {
    SetToxic(true);
    SetActive(true);
}

void Mushroom_21::SetToxic(bool state) {
    mushroomDrag->SetToxic(state);
    if (const size_t icon = state ? 0 : 1; icon < icons.size()) content->art = icons[icon];
}

void Mushroom_21::SetActive(bool state) {
    SetActiveDrag(state);
    mushroomDrop->object->SetShown(!state);
}

void MushroomDrop_21::OnMatch(Item::NumberedDrag&) {
    anim->object->Show();
    anim->PlayDefault();
    AudioCtrl::Instance().PlayOneShot(soundWipe);
    FadeTo(*content, 0, 1).OnDone(this, [this] {
        anim->object->Hide();
        object->Hide();
    });
}

void Towel_21::EndDrag() {
    mushroom_21->SetActiveDrag(true);
    mushroom_21->SetToxic(false);
    ItemDragBase::EndDrag();
}

// The bird

void Bird_21::TapOn() {
    ItemTapBase::TapOn();
    AudioCtrl::Instance().PlayOneShot(sound);
    content->Hide();
    contentAfter->Show();
    birdFly->Show();
    SetTouchable(false);
    MoveTo(*birdFly, posMove->Position(), 1);
}

// The thief

Routine Thief_21::Rest(float seconds) {
    co_await Seconds(seconds);
    while (!level_21->hambugerHolder->TopIngredient()) co_await Seconds(1);
    if (!level_21->IsCompleted()) life = Raid();
}

Routine Thief_21::Raid() {
    constexpr float tears = 2;
    auto& burger = *level_21->hambugerHolder;
    isOut = true;
    co_await FlyTo(burger.TopLayer()->Position() + onTop);
    if (IsForNothing()) co_return;
    const bool cries = burger.TopIngredient() == tearful.Get();
    DoAll(*this, cries ? cryActions : eyeActions);
    co_await Seconds(cries ? tears : patience);
    if (IsForNothing()) co_return;
    if (!cries) {
        level_21->girl_21->ActionSad();
        co_await FlyTo(burger.LoseLayer(flight) + onTop);
    }
    life = GoHome(cries ? 4 * rest : 2 * rest);
}

bool Thief_21::IsForNothing() {
    if (level_21->IsCompleted()) return true;
    if (level_21->hambugerHolder->IsStill()) return false;
    life = GoHome(rest);
    return true;
}

Routine Thief_21::GoHome(float pause) {
    co_await FlyTo(posMove->Position());
    isOut = false;
    DoAll(*this, sitActions);
    life = Rest(pause);
}

Tween Thief_21::FlyTo(Vector2 place) {
    DoAll(*this, flyActions);
    return MoveTo(*object, place, flight);
}

bool Thief_21::Shoo() {
    if (!isOut || level_21->IsCompleted()) return false;
    life.Stop();
    life = GoHome(2 * rest);
    return true;
}

}  // namespace DragDrop

COMPONENT(DragDrop::ItemDragHamburger, Item::ItemDragBase)
COMPONENT(DragDrop::HambugerHolder, Item::ItemDropBase)
COMPONENT(DragDrop::Girl_21, Component)
COMPONENT(DragDrop::Thief_21, Component)
COMPONENT(DragDrop::Level_21, DragDrop::LevelDragDrop)
COMPONENT(DragDrop::TomatoDrap_21, DragDrop::ItemDragHamburger)
COMPONENT(DragDrop::TreeDrop_21, Item::ItemDropBase)
COMPONENT(DragDrop::MushroomDrop_21, Item::ItemDropBase)
COMPONENT(DragDrop::Mushroom_21, Component)
COMPONENT(DragDrop::Towel_21, Item::ItemDragBase)
COMPONENT(DragDrop::Bird_21, Item::ItemTapBase)
COMPONENT(DragDrop::ItemSwipeDoor, Component)
