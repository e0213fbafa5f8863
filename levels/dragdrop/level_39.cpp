// Level/Level39: An archaeologist is dressed for a sandstorm, piece by piece. It breaks with one piece to go, and the
// last one ends it.
#include "core/characters/text_sound_ctrl.h"
#include "core/items/drag_drop_items.h"
#include "engine/animation/figure_names.h"
#include "engine/graphics/particles.h"

namespace DragDrop {

namespace {

/// An index that is not in the list is skipped.
void SetShownAt(const Objects& objects, size_t index, bool shown) {
    if (index < objects.size() && objects[index]) objects[index]->SetShown(shown);
}

}  // namespace

class Level_39;

class Girl_39 : public Component {
  public:
    int maxStep = 0;  // pieces that she still needs
    Ref<AnimHander> animHander;
    std::vector<std::string> nameSlotOffs;  // hidden at the start

    void Initialize(Level_39& level);
    /// She puts on one more piece. Either name may be empty.
    void AddStep(const std::string& nameAnim, const std::string& nameSlot);

    void Validate(const Data& fields) const {
        if (!animHander) return;
        for (auto& slot : nameSlotOffs) FigureNames(animHander->Anim(), fields).CheckSlot(slot);
    }
    FIELDS(Girl_39, maxStep, animHander, nameSlotOffs)
    REQUIRED(Girl_39, animHander)

  private:
    Ref<Level_39> level_39;
};

class Level_39 : public LevelDragDrop {
  public:
    Ref<TextSoundCtrl> textSoundCtrl;  // its sounds in the order of Voice
    Ref<Girl_39> girl_39;
    Ref<Particles> fogVfx;
    Objects objOns;   // in the order of Sight
    Objects objEnvs;  // in the order of Surroundings

    Level_39() {
        secondsAfterWin = 5;
        secondsAfterLose = 1.5f;
    }
    void Initialize() override {
        LevelDragDrop::Initialize();
        girl_39->Initialize(*this);
    }
    void SandStorm();
    void StopSandStorm() { BlowOver(); }
    HintOrder ListedHints() const override { return InOrder(itemDrags); }

    FIELDS(Level_39, textSoundCtrl, girl_39, fogVfx, objOns, objEnvs)
    REQUIRED(Level_39, textSoundCtrl, girl_39, fogVfx)
    OPERATIONS(Level_39, SandStorm, StopSandStorm)

  protected:
    void OnInputOn() override;
    void OnLost() override {
        if (fogVfx->object->IsShown()) textSoundCtrl->StopSoundLoop(Wind);
    }

  private:
    enum Voice { Wind, LastGust, Opening, Cleared };
    enum Sight { InStorm, AfterStorm, WhileEnding, AlsoWhileEnding };
    enum Surroundings { Stormy, Calm };

    Task BlowOver();
};

/// The place on her for one piece.
class ItemDropGirl_39 : public ItemDrop_DragDrop {
  public:
    Ref<Girl_39> girl_39;
    std::string nameAnim, nameSlot;

    void Validate(const Data& fields) const {
        if (!girl_39 || !girl_39->animHander) return;
        const FigureNames names(girl_39->animHander->Anim(), fields);
        names.CheckAnimation(nameAnim);
        names.CheckSlot(nameSlot);
    }
    FIELDS(ItemDropGirl_39, girl_39, nameAnim, nameSlot)
    REQUIRED(ItemDropGirl_39, girl_39)

  protected:
    void OnMatch(Item::NumberedDrag& item) override {
        ItemDrop_DragDrop::OnMatch(item);
        girl_39->AddStep(nameAnim, nameSlot);
    }
};

/// A piece that somebody else wears: a slot of that figure at rest, its display object while it is dragged.
class ItemDragTowel_39 : public ItemDrag_DragDrop {
  public:
    Ref<AnimHander> animHander;
    std::string nameSlot;

    void Validate(const Data& fields) const {
        if (animHander) FigureNames(animHander->Anim(), fields).CheckSlot(nameSlot);
    }
    FIELDS(ItemDragTowel_39, animHander, nameSlot)
    REQUIRED(ItemDragTowel_39, animHander, displayObject)

  protected:
    void OnHeld(bool isHeld) override {
        if (isHeld) TakeOrigin();  // its wearer may have moved
        animHander->SetActiveSlot(nameSlot, !isHeld);
        Display().SetShown(isHeld);
    }
};

class Scorpion_39 : public Component {
  public:
    Objects contents;  // on guard, dizzy, sunbathing

    void Start() override { SetShownAt(contents, 0, true); }
    void Stunned() { AdvanceTo(1); }
    void Grilled() { AdvanceTo(2); }

    FIELDS(Scorpion_39, contents)
    OPERATIONS(Scorpion_39, Stunned, Grilled)

  private:
    void AdvanceTo(size_t index) {
        SetShownAt(contents, index, true);
        SetShownAt(contents, index - 1, false);
    }
};

void Girl_39::Initialize(Level_39& level) {
    level_39 = &level;
    animHander->SetAnim("Scared");
    for (auto& slot : nameSlotOffs) animHander->SetActiveSlot(slot, false);
}

void Girl_39::AddStep(const std::string& nameAnim, const std::string& nameSlot) {
    if (!nameAnim.empty()) animHander->SetAnim(nameAnim);
    if (!nameSlot.empty()) animHander->SetActiveSlot(nameSlot, true);
    --maxStep;
    if (maxStep <= 0) level_39->StopSandStorm();
    if (maxStep == 1) level_39->SandStorm();
}

void Level_39::OnInputOn() {
    AfterIntroVoice(2.5, [this] { textSoundCtrl->PlayOneShot(Opening); });
}

void Level_39::SandStorm() {
    textSoundCtrl->PlayLoop(Wind, 1);
    girl_39->animHander->SetAnim("Idle_bao_cat");
    fogVfx->object->Show();
    fogVfx->Play();
    SetShownAt(objOns, InStorm, true);
}

Task Level_39::BlowOver() {
    girl_39->animHander->SetAnim("Idle_che_mom");
    co_await Seconds(0.75);

    textSoundCtrl->PlayOneShot(LastGust);
    SetShownAt(objOns, WhileEnding, true);
    SetShownAt(objOns, AlsoWhileEnding, true);
    co_await Seconds(2.5);

    textSoundCtrl->StopSoundLoop(Wind);
    textSoundCtrl->PlayOneShot(Cleared);
    SetShownAt(objEnvs, Stormy, false);
    SetShownAt(objEnvs, Calm, true);
    fogVfx->object->Hide();
    SetShownAt(objOns, AfterStorm, true);
    girl_39->animHander->SetAnim("Idle_bang_bo");
}

}  // namespace DragDrop

COMPONENT(DragDrop::Level_39, DragDrop::LevelDragDrop)
COMPONENT(DragDrop::Girl_39, Component)
COMPONENT(DragDrop::ItemDropGirl_39, DragDrop::ItemDrop_DragDrop)
COMPONENT(DragDrop::ItemDragTowel_39, DragDrop::ItemDrag_DragDrop)
COMPONENT(DragDrop::Scorpion_39, Component)
