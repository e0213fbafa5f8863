// Level/Level29: A glass is filled layer by layer, one for each ingredient, and a shake of the device mixes the drink.
#include <algorithm>
#include <array>

#include "core/audio/audio_ctrl.h"
#include "core/characters/text_sound_ctrl.h"
#include "core/items/drag_drop_items.h"
#include "core/items/item_motions.h"
#include "core/items/item_shake.h"
#include "engine/animation/skeleton.h"
#include "engine/graphics/picture.h"
#include "engine/screen/input.h"
#include "levels/dragdrop/cups.h"

namespace DragDrop {

class Level_29;

/// The glass.
class WaterHolder : public Component {
  public:
    using Sprites = std::vector<std::shared_ptr<Art>>;
    std::vector<Ref<Picture>> waters;   // the layers, bottom first
    Sprites iconWaters, iconWatersTop;  // by ingredient; the second list is for the last layer
    float posYStart = 0, step = 0;      // local y of the first layer, and the rise per layer
    Ref<AnimHander> girlAnim;

    /// Does nothing when the glass is full, or for an unknown ingredient.
    void AddWater(int idxIcon);

    FIELDS(WaterHolder, waters, iconWaters, iconWatersTop, posYStart, step, girlAnim)
    REQUIRED(WaterHolder, girlAnim)

  private:
    size_t idxWater = 0;
};

/// The last step: the view closes in on the shaking cup while the mixed drink fades in.
class ShakeDetector_29 : public Item::ItemShake {
  public:
    Ref<Object> cup;
    Ref<Renderer> result;

    void Update() override;

    FIELDS(ShakeDetector_29, cup, result)
    REQUIRED(ShakeDetector_29, cup, result)

  protected:
    void OnShaken() override;

  private:
    Task Mix();

    LevelOf<Level_29> level_29{this};
};

class Level_29 : public LevelDragDrop {
  public:
    enum Voice { Lost, Scissors };

    Ref<TextSoundCtrl> textSoundCtrl;
    Ref<WaterHolder> waterHolder;
    Ref<ShakeDetector_29> shakeDetector_29;  // shown while one step is left and the level is not paused
    Objects vfxFire;
    Ref<AnimHander> animGirl;

    Level_29() { secondsAfterWin = 1.5f; }
    void Pause() override;
    void Resume() override;
    void AddWater(int idxIcon) { waterHolder->AddWater(idxIcon); }
    void HideHair() { animGirl->SetActiveSlot("toc_dai_duoi", false); }
    /// Sets the result ahead of the last step, which then starts the ending.
    void End();
    HintOrder ListedHints() const override { return InOrder(itemDrags, shakeDetector_29); }

    FIELDS(Level_29, textSoundCtrl, waterHolder, shakeDetector_29, vfxFire, animGirl)
    REQUIRED(Level_29, textSoundCtrl, waterHolder, shakeDetector_29, animGirl)
    OPERATIONS(Level_29, AddWater, HideHair, End)

  protected:
    void OnPoint() override { OfferShake(); }
    void OnWon() override { Celebrate(); }
    void OnLost() override;

  private:
    void OfferShake();
    Task Celebrate();
};

/// An ingredient for the glass.
class ItemDrag_29 : public ItemDrag_DragDrop {
  public:
    int idxIconWater = 0;
    Item::StepList PourActions;  // in the glass, not in the blender
    bool isBlended = false;

    void ActionEnd() override;
    Vector2 Home() const { return Origin(); }
    /// Whole again.
    void JumpHome(Vector2 from, Vector2 home);
    /// From now on it goes back to where it lies now.
    void RestHere() { TakeOrigin(); }

    FIELDS(ItemDrag_29, idxIconWater, PourActions)
    OPERATIONS(ItemDrag_29, RestHere)

  private:
    LevelOf<Level_29> level_29{this};
};

class ScissorsDrag_29 : public ItemDrag_DragDrop {
  public:
    void ActionEnd() override;

  private:
    Task Cut();

    LevelOf<Level_29> level_29{this};
};

/// Takes two ingredients, and each makes its layer.
class Blender_29 : public Item::ItemDropBase {
  public:
    Ref<Object> objOn;  // shown when it is full

    FIELDS(Blender_29, objOn)
    REQUIRED(Blender_29, objOn)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;

    int idx = 0;
};

/// Takes any two, and their colours mix into one.
class ColourBlender_29 : public Blender_29 {
  public:
    std::vector<Color> colours;  // by ingredient: red, orange, yellow, green, blue, purple
    int wanted = 0;              // the one that is to be made
    Ref<Object> objRight;        // shown when that is made
    Ref<Object> objWrong;        // shown while what is in it cannot become that
    Ref<Object> objAlike;        // shown while both in it are for one layer
    Ref<Object> jug;             // they lie in there
    Ref<Renderer> juice;
    std::vector<Ref<Renderer>> notes;  // get the colours of both, and of what they make
    Item::StepList AlikeActions;       // the mixture is offered to the glass: two of the colour that it needs next
    Item::StepList MixedActions;       // anything else

    bool Accepts(const BaseDraggableObject& thing) const override {
        return dynamic_cast<const ItemDrag_29*>(&thing) != nullptr;
    }
    /// Throws out what is in it, from the given object, and takes two again.
    void GiveBack(Ref<Object> from);
    /// Takes two again; what was in it has made its layer.
    void UseUp();
    void OfferTo(Ref<Item::NumberedDrop> glass);
    /// One of the two fills its own layer, and the other is given back.
    void FillLayer(Ref<Object> from);
    Color Mixture() const { return mixture; }

    FIELDS(ColourBlender_29, colours, wanted, objRight, objWrong, objAlike, jug, juice, notes, AlikeActions,
           MixedActions)
    REQUIRED(ColourBlender_29, colours, jug, juice)
    OPERATIONS(ColourBlender_29, GiveBack, UseUp, OfferTo, FillLayer)

  protected:
    bool Take(Item::NumberedDrag& thing) override;
    void OnMatch(Item::NumberedDrag& item) override;

  private:
    void Mix();
    void Open();

    struct Ingredient {
        Ref<ItemDrag_29> item;
        Ref<Object> parent;  // before it fell into the jug
        Vector2 home;
    };
    std::vector<Ingredient> contents;
    Color mixture;
    bool isDone = false;  // its layer is in the glass
};

/// Takes on the colour of a drink, a figure only partly.
class Dyed_29 : public Component {
  public:
    Ref<ColourBlender_29> blender;

    /// Of what was mixed last.
    void Soak() { DyeTo(blender->Mixture()); }
    void DyeAs(int ingredient) { DyeTo(blender->colours.at(size_t(ingredient))); }
    void Rinse();

    FIELDS(Dyed_29, blender)
    REQUIRED(Dyed_29, blender)
    OPERATIONS(Dyed_29, Soak, DyeAs, Rinse)

  private:
    void DyeTo(Color color);
};

/// The blender's switch.
class TapOnBlender : public Item::ItemTapBase {
  public:
    Ref<Item::ItemTurn> itemTurn;
    Ref<Object> item;      // the ingredients
    Ref<Renderer> sprite;  // the juice that they become
    Ref<Object> objOn;
    Ref<Collider> box;  // enabled when the juice is ready
    Ref<Object> machine;
    Sound::Clip sound;

    void Start() override;
    void OnDisable() override { rattle.Stop(); }
    void TapOn() override;

    FIELDS(TapOnBlender, itemTurn, item, sprite, objOn, box, machine, sound)
    REQUIRED(TapOnBlender, itemTurn, item, machine)

  private:
    Tween rattle;
};

/// Drops its strawberry at a tap.
class ItemTapShrubbery : public Item::ItemTapBase {
  public:
    Ref<Collider> boxStrawberry;
    Ref<Object> posEnd, posStart;
    AudioMulti audioMulti;

    void Start() override;
    void TapOn() override;

    FIELDS(ItemTapShrubbery, boxStrawberry, posEnd, posStart, audioMulti)
    REQUIRED(ItemTapShrubbery, boxStrawberry, posEnd, posStart)

  private:
    Task Rustle();
};

// The level

void Level_29::OfferShake() {
    if (IsOneLeft() && !IsPaused && !IsEnding()) shakeDetector_29->object->Show();
}

void Level_29::Pause() {
    LevelDragDrop::Pause();
    shakeDetector_29->object->Hide();
}
void Level_29::Resume() {
    LevelDragDrop::Resume();
    OfferShake();
}

void Level_29::End() { SetResult(LevelResult::Win); }

Task Level_29::Celebrate() {
    animGirl->SetAnim("Happy");
    AudioCtrl::Instance().PlayOneShot("yeah");
    for (auto& firework : vfxFire) {
        AudioCtrl::Instance().PlayOneShot("firework");
        firework->Show();
        co_await Seconds(0.5);
    }
}

void Level_29::OnLost() {
    textSoundCtrl->PlayOneShot(Lost);
    animGirl->SetAnim("Sad");
    secondsAfterLose = textSoundCtrl->GetTimeSound(Lost);
}

// The glass

void WaterHolder::AddWater(int idxIcon) {
    const auto& icons = idxWater + 1 == waters.size() ? iconWatersTop : iconWaters;
    if (idxWater >= waters.size() || idxIcon < 0 || size_t(idxIcon) >= icons.size()) return;
    AudioCtrl::Instance().PlayOneShot("yeah");
    auto& layer = *waters[idxWater];
    const auto level = float(idxWater++);
    layer.art = icons[size_t(idxIcon)];
    layer.object->Show();
    MoveLocalYTo(*layer.object, posYStart + step * level, 0.3f + 0.01f * level).Ease(Ease::Linear);
    girlAnim->SetAnim("Happy");
    CancelCalls("Idle");
    After("Idle", 0.75, [this] { girlAnim->SetAnim("Idle"); });
}

void ShakeDetector_29::Update() {
    ItemShake::Update();
    if (input.IsKeyPressed("d")) SuccessShake();
}

void ShakeDetector_29::OnShaken() {
    level_29->End();  // pauses the level, which hides this object
    ItemShake::OnShaken();
    Mix();
}

Task ShakeDetector_29::Mix() {
    result->object->Show();
    FadeTo(*result, 1, 2);
    auto shake = ZoomOnShakingCup(*cup, 1.5f, {0, -1.15f});
    co_await Seconds(2);
    shake.Stop();
    level_29->AddProcess();
}

// Ingredients and tools

void ItemDrag_29::ActionEnd() {
    if (isBlended) return;  // its step is still to come
    ItemDrag_DragDrop::ActionEnd();
    level_29->AddWater(idxIconWater);
    Item::ActionForStepManager::DoAll(*this, PourActions);
}

void ItemDrag_29::JumpHome(Vector2 from, Vector2 home) {
    isBlended = wasUsed = false;
    SetOriginPosition(home);
    ResetDrag();
    object->SetPosition(from);
    JumpTo(*object, home, 1.2f, 1, 0.6f).OnDone(this, [this] {
        AudioCtrl::Instance().PlayOneShot("fruitDrop");
        SetTouchable(true);
    });
}

void ScissorsDrag_29::ActionEnd() {
    ItemDrag_DragDrop::ActionEnd();
    Cut();
}
Task ScissorsDrag_29::Cut() {
    level_29->animGirl->SetAnim("Sad");
    level_29->textSoundCtrl->PlayOneShot(Level_29::Scissors);
    co_await Seconds(0.75);
    level_29->HideHair();
    level_29->animGirl->SetAnim("Idle");
}

void Blender_29::OnMatch(Item::NumberedDrag&) {
    if (++idx < 2) return;
    SetTouchable(false);
    objOn->Show();
}

bool ColourBlender_29::Take(Item::NumberedDrag& thing) {
    auto& item = static_cast<ItemDrag_29&>(thing);
    item.isBlended = true;
    contents.push_back({&item, item.object->Parent(), item.Home()});
    return Blender_29::Take(thing);
}

void ColourBlender_29::OnMatch(Item::NumberedDrag& item) {
    constexpr int inJug = 8;
    item.Reappear();
    item.PutBack();
    item.object->SetParent(*jug);
    if (auto picture = item.Get<Renderer>()) picture->SetOrder(inJug + idx);
    MoveLocalTo(*item.object, {0, idx == 0 ? -0.33f : -0.02f}, 0.25f);
    ScaleTo(*item.object, {0.72f, 0.72f}, 0.25f);
    Mix();
    Blender_29::OnMatch(item);
}

void ColourBlender_29::Mix() {
    constexpr int red = 1, yellow = 2, blue = 4, all = 7;
    constexpr std::array paints = {red, red | yellow, yellow, yellow | blue, blue, red | blue};
    constexpr Color brown = {0.52f, 0.36f, 0.22f};
    auto paintOf = [&](const Ingredient& in) { return paints.at(size_t(in.item->idxIconWater)); };
    std::vector<Color> shown;
    int both = 0;
    for (auto& ingredient : contents) {
        both |= paintOf(ingredient);
        shown.push_back(colours.at(size_t(ingredient.item->idxIconWater)));
    }
    const bool isFull = contents.size() == 2;
    if (isFull) {
        const auto made = size_t(std::ranges::find(paints, both) - paints.begin());
        const bool isNew = std::ranges::count(contents, both, paintOf) == 0;
        mixture = both == all ? brown : isNew ? colours.at(made) : ::Mix(shown[0], shown[1], 0.5f);
        shown.push_back(mixture);
        juice->object->Show();
        juice->SetColor(mixture.WithAlpha(0));
    }
    const bool isRight = isFull && mixture == colours.at(size_t(wanted));
    hint.SetIsPassed(isDone || isRight);
    SetShown(objRight, isRight);
    SetShown(objAlike, isFull && contents[0].item->idTarget == contents[1].item->idTarget);
    const int goal = paints.at(size_t(wanted));
    SetShown(objWrong, isDone || (isFull ? !isRight : both == goal || (both | goal) != goal));
    for (size_t i = 0; i < notes.size(); ++i) notes[i]->SetColor(i < shown.size() ? shown[i] : Color().WithAlpha(0));
}

void ColourBlender_29::GiveBack(Ref<Object> from) {
    for (auto& [item, parent, home] : contents) {
        item->object->SetParent(*parent);
        item->object->SetLocalScale({1, 1});
        if (auto picture = item->Get<Renderer>()) picture->SetOrder(20);
        item->JumpHome(from->Position() + Vector2{0, 1}, home);
    }
    Open();
}
void ColourBlender_29::UseUp() {
    isDone = true;
    for (auto& ingredient : contents) ingredient.item->object->Hide();
    Open();
}
void ColourBlender_29::OfferTo(Ref<Item::NumberedDrop> glass) {
    const bool isNext = std::ranges::all_of(contents, [&](auto& in) { return in.item->idTarget == glass->id; });
    Item::ActionForStepManager::DoAll(*this, isNext ? AlikeActions : MixedActions);
}
void ColourBlender_29::FillLayer(Ref<Object> from) {
    if (contents.empty()) return;  // they were given back meanwhile
    const Ingredient poured = contents.front();
    contents.erase(contents.begin());
    GiveBack(from);
    poured.item->object->SetParent(*poured.parent);
    poured.item->isBlended = false;
    poured.item->ActionEnd();
}
void ColourBlender_29::Open() {
    contents.clear();
    idx = 0;
    isComplete = false;
    hint.SetIsPassed(isDone);
    SetShown(objWrong, false);
    jug->Show();
    objOn->Hide();
    SetTouchable(true);
}

void Dyed_29::DyeTo(Color color) {
    auto figure = Get<Skeleton>();
    if (!figure) return Get<Renderer>()->SetColor(color);
    figure->fillColor = color;
    Change(*this, "dye", 0, 0.6f, 0.3f, [figure](float part) { figure->fillPhase = part; });
}
void Dyed_29::Rinse() {
    auto figure = Get<Skeleton>();
    if (!figure) return Get<Renderer>()->SetColor({});
    Change(*this, "dye", figure->fillPhase, 0, 0.3f, [figure](float part) { figure->fillPhase = part; });
}

void TapOnBlender::Start() {
    if (box) box->Off();
}

void TapOnBlender::TapOn() {
    ItemTapBase::TapOn();
    SetTouchable(false);
    if (objOn) objOn->Show();
    itemTurn->Do();
    AudioCtrl::Instance().PlayOneShot(sound);
    if (sprite)
        FadeTo(*sprite, 1, 2).OnDone(this, [this] {
            item->Hide();
            if (box) box->On();
        });
    rattle = ShakeAngle(*machine, 20, 10, 50, 50);
    After(1, [this] { rattle.Stop(); });
}

void ItemTapShrubbery::Start() {
    boxStrawberry->Off();
    After(2, [this] {
        if (wasUsed) return;  // it has fallen already
        boxStrawberry->object->SetLocalPosition(posStart->LocalPosition());
        boxStrawberry->object->SetLocalAngle(posStart->LocalAngle());
    });
}

void ItemTapShrubbery::TapOn() {
    ItemTapBase::TapOn();
    SetTouchable(false);
    AudioCtrl::Instance().PlayOneShot(audioMulti.GetSoundMulti());
    Rustle();
}

Task ItemTapShrubbery::Rustle() {
    auto sway = TurnTo(*object, -15, 0.1f).Loops(-1, LoopKind::BackAndForth);
    co_await Seconds(0.75);
    auto item = boxStrawberry->Get<BaseDraggableObject>();
    if (!item || !item->wasUsed) {  // it has not been picked meanwhile
        auto& strawberry = *boxStrawberry->object;
        strawberry.SetLocalAngle(posEnd->LocalAngle());
        MoveTo(strawberry, posEnd->Position(), 0.15f).Ease(Ease::InOutBack).OnDone(this, [this, item] {
            if (item) item->TakeOrigin();
            boxStrawberry->On();
        });
    }
    co_await Seconds(0.25);
    sway.Stop();
    object->SetLocalAngle(0);
}

}  // namespace DragDrop

COMPONENT(DragDrop::WaterHolder, Component)
COMPONENT(DragDrop::ShakeDetector_29, Item::ItemShake)
COMPONENT(DragDrop::Level_29, DragDrop::LevelDragDrop)
COMPONENT(DragDrop::ItemDrag_29, DragDrop::ItemDrag_DragDrop)
COMPONENT(DragDrop::ScissorsDrag_29, DragDrop::ItemDrag_DragDrop)
COMPONENT(DragDrop::Blender_29, Item::ItemDropBase)
COMPONENT(DragDrop::ColourBlender_29, DragDrop::Blender_29)
COMPONENT(DragDrop::Dyed_29, Component)
COMPONENT(DragDrop::TapOnBlender, Item::ItemTapBase)
COMPONENT(DragDrop::ItemTapShrubbery, Item::ItemTapBase)
