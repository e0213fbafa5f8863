// Level/Level12: Whatever is soft goes onto a pile around a freezing singer; the last layer warms her. In between the
// wind takes one away.
#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/characters/text_sound_ctrl.h"
#include "core/items/item_bases.h"
#include "core/level/level_drag_drop.h"
#include "engine/animation/animator.h"
#include "levels/dragdrop/layer_pile.h"
#include "levels/dragdrop/tool_drop.h"

namespace DragDrop {

class Level_12;

/// The pile. Its number of layers is the length of the level.
class BlanketHolder : public Component, public LayerPile {
  public:
    Ref<Picture> stolen;  // what the wind has taken, on its way

    void Initialize() { HideLayers(); }
    void AddBlanket(std::shared_ptr<Art> sprite);
    void LoseTop();
    void RegainTop();

    FIELDS(BlanketHolder, spriteRenderers, stolen)
    OPERATIONS(BlanketHolder, LoseTop, RegainTop)

  private:
    LevelOf<Level_12> level_12{this};
};

/// The singer, who takes the blankets.
class Girl_12 : public Item::ItemDropBase {
  public:
    Ref<AnimHander> animHander;
    Ref<TextSoundCtrl> textSoundCtrl;  // 0 loops while she is cold; 1 to 3 play when she is warm

    void Initialize(Level&) override { SetSkinShowHair(); }
    void SetSkinHideHair() { SetSkin("Khong_toc"); }
    void SetSkinShowHair() { SetSkin("Toc_gia"); }
    void SetSkinSlippedHair() { SetSkin("Toc_tuot"); }
    void SetAnimHot();
    void PlaySound() { textSoundCtrl->PlayLoop(0, 1); }

    FIELDS(Girl_12, animHander, textSoundCtrl)
    REQUIRED(Girl_12, animHander, textSoundCtrl)

  private:
    void SetSkin(const std::string& skin);

    bool isCool = true;
};

class Level_12 : public LevelDragDrop {
  public:
    Ref<BlanketHolder> blanketHolder;
    Ref<Girl_12> girl_12;
    int layersUntilStorm = 4;
    Item::StepList StormActions;

    Level_12() { secondsAfterLose = 0; }
    void Initialize() override;
    void TryToBegin() override;
    void AddBlanket(std::shared_ptr<Art> sprite) { blanketHolder->AddBlanket(std::move(sprite)); }
    void CountLayer();
    void UncountLayer() { TriggerUpdateProgress(--currentPoint, levelLength); }
    HintOrder ListedHints() const override { return InOrder(itemDrags); }

    FIELDS(Level_12, blanketHolder, girl_12, layersUntilStorm, StormActions)
    REQUIRED(Level_12, blanketHolder, girl_12)

  protected:
    void OnWon() override { girl_12->SetAnimHot(); }
    void OnLost() override { AudioCtrl::Instance().StopAllLoopingSounds(); }

  private:
    bool hasStormed = false;
};

/// Becomes a layer of the pile.
class ItemDragBlanket : public Item::ItemDragBase {
  public:
    std::shared_ptr<Art> iconBlanket;  // its picture as a layer

    void ActionEnd() override;

    FIELDS(ItemDragBlanket, iconBlanket)
    REQUIRED(ItemDragBlanket, iconBlanket)

  private:
    LevelOf<Level_12> level_12{this};
};

/// The cat's wool. The cat can be picked up once this is on the pile.
class BlanketCat : public ItemDragBlanket {
  public:
    Ref<Collider> boxCat;

    void Initialize(Level& level) override;
    void ActionEnd() override;

    FIELDS(BlanketCat, boxCat)
    REQUIRED(BlanketCat, boxCat)
};

/// The wig. At rest the singer's skin draws it; its own picture shows only while it is off her head.
class HairFake : public ItemDragBlanket {
  public:
    Ref<Girl_12> girl_12;

    void Initialize(Level& level) override;
    /// Over her eyes, or back in its place.
    void Slip(bool isOver);

    FIELDS(HairFake, girl_12)
    REQUIRED(HairFake, girl_12)
    OPERATIONS(HairFake, Slip)

  protected:
    void OnHeld(bool isHeld) override;
};

class ItemDragScissors : public Item::ItemDragBase {};
class ItemHammer : public Item::ItemDragBase {};

class CabinetDoor_12 : public Item::ItemTapBase {
  public:
    Ref<Object> contentStart, contentOpen;
    Sound::Clip audioClip;
    Ref<Collider> boxBlanket;  // of what lies inside

    void Initialize(Level&) override { SetOpen(false); }
    void TapOn() override;

    FIELDS(CabinetDoor_12, contentStart, contentOpen, audioClip, boxBlanket)
    REQUIRED(CabinetDoor_12, contentStart, contentOpen, boxBlanket)

  private:
    void SetOpen(bool isOpen);
};

/// The scissors' target: they travel to `posEnd` and leave the wool.
class CatDrop_12 : public ToolDrop {
  public:
    Ref<Picture> content;
    Ref<Object> catFurObj;
    std::shared_ptr<Art> catNoFur;

    void Initialize(Level& level) override;

    FIELDS(CatDrop_12, content, catFurObj, catNoFur)
    REQUIRED(CatDrop_12, content, catFurObj, catNoFur)

  protected:
    void OnMatch(Item::NumberedDrag&) override { Trim(); }

  private:
    Task Trim();
};

// The level and its pile

void Level_12::Initialize() {
    LevelDragDrop::Initialize();
    losesAlike = !configuration->HasOutro;  // which is what one sees when time is up
    blanketHolder->Initialize();
    levelLength = blanketHolder->LayerCount();
}

void Level_12::TryToBegin() {
    LevelDragDrop::TryToBegin();
    girl_12->PlaySound();
}

void Level_12::CountLayer() {
    CountPoint();
    if (currentPoint < layersUntilStorm || IsEnding() || std::exchange(hasStormed, true)) return;
    Item::ActionForStepManager::DoAll(*this, StormActions);
}

void BlanketHolder::AddBlanket(std::shared_ptr<Art> sprite) {
    DropLayer(std::move(sprite), *this, [this](Object&) { level_12->CountLayer(); });
    if (LayersLeft() == 0) level_12->Win();
}

void BlanketHolder::LoseTop() {
    Object* top = TopLayer();
    if (!top || !stolen) return;
    stolen->art = top->Get<Picture>()->art;
    stolen->object->SetPosition(top->Position());
    stolen->object->Show();
    RemoveTopLayer();
    level_12->UncountLayer();
}

void BlanketHolder::RegainTop() {
    stolen->object->Hide();
    AddBlanket(stolen->art);
}

// The singer

void Girl_12::SetSkin(const std::string& skin) {
    animHander->SetSkin(skin);
    animHander->SetAnim(isCool ? "bi_lanh" : "am_ap");
}

void Girl_12::SetAnimHot() {
    isCool = false;
    animHander->SetAnim("am_ap");
    AudioCtrl::Instance().StopAllLoopingSounds();
    for (int sound : {1, 2, 3}) textSoundCtrl->PlayOneShot(sound);
}

// Blankets

void ItemDragBlanket::ActionEnd() {
    ItemDragBase::ActionEnd();
    if (std::exchange(isComplete, true)) return;
    SetTouchable(false);
    level_12->AddBlanket(iconBlanket);
}

void BlanketCat::Initialize(Level& level) {
    ItemDragBlanket::Initialize(level);
    boxCat->Off();
}
void BlanketCat::ActionEnd() {
    ItemDragBlanket::ActionEnd();
    boxCat->On();
}

void HairFake::OnHeld(bool isHeld) {
    if (auto picture = Display().Get<Picture>()) picture->color.a = isHeld ? 1 : 0;
    isHeld ? girl_12->SetSkinHideHair() : girl_12->SetSkinShowHair();
}
void HairFake::Slip(bool isOver) {
    if (GetState() != State::Resting) return;
    isOver ? girl_12->SetSkinSlippedHair() : girl_12->SetSkinShowHair();
}
void HairFake::Initialize(Level& level) {
    ItemDragBlanket::Initialize(level);
    OnHeld(false);
}

// What opens the way to them

void CabinetDoor_12::SetOpen(bool isOpen) {
    contentStart->SetShown(!isOpen);
    contentOpen->SetShown(isOpen);
    boxBlanket->SetEnabled(isOpen);
    SetTouchable(!isOpen);
}

void CabinetDoor_12::TapOn() {
    ItemTapBase::TapOn();
    AudioCtrl::Instance().PlayOneShot(audioClip);
    SetOpen(true);
}

void CatDrop_12::Initialize(Level& level) {
    ToolDrop::Initialize(level);
    catFurObj->Hide();
}

Task CatDrop_12::Trim() {
    StartTool("cut");
    co_await MoveTo(*animator->object, posEnd->Position(), 0.75f).Ease(Ease::Linear);
    content->art = catNoFur;
    PlayClip(1);
    catFurObj->Show();
    animator->object->Hide();
}

}  // namespace DragDrop

COMPONENT(DragDrop::BlanketHolder, Component)
COMPONENT(DragDrop::Girl_12, Item::ItemDropBase)
COMPONENT(DragDrop::Level_12, DragDrop::LevelDragDrop)
COMPONENT(DragDrop::ItemDragBlanket, Item::ItemDragBase)
COMPONENT(DragDrop::BlanketCat, DragDrop::ItemDragBlanket)
COMPONENT(DragDrop::HairFake, DragDrop::ItemDragBlanket)
COMPONENT(DragDrop::ItemDragScissors, Item::ItemDragBase)
COMPONENT(DragDrop::ItemHammer, Item::ItemDragBase)
COMPONENT(DragDrop::CabinetDoor_12, Item::ItemTapBase)
COMPONENT(DragDrop::CatDrop_12, DragDrop::ToolDrop)
