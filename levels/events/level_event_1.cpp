// EventHallowen/Level16: An egg that only the sun can hatch.
#include <vector>

#include "core/items/item_bases.h"
#include "core/processors/look_processors.h"
#include "engine/animation/tween.h"
#include "levels/events/easter_level.h"

namespace DragDrop {

class LevelEvent1;

/// Stays where it is even when the game ends the drag, as the egg does. Its middle comes to the finger: what counts is
/// how near that is.
class DragEven_lv1 : public Item::LooseDrag {
  public:
    void SetPosition(Vector2 position) override {
        ItemDragBase::SetPosition(position);
        TakeOrigin();
    }
};

class EggComplete : public Item::ItemTapBase {
  public:
    Ref<Object> posTarget;     // where the sun must come
    Ref<Collider> collider2D;  // off: no finger hatches it
    Ref<Processable::ChangeSpriteAlphaProcessor> changeSpriteAlphaProcessor;

    void Initialize(Level& level) override;
    void Update() override;
    void TapOn() override;

    FIELDS(EggComplete, posTarget, collider2D, changeSpriteAlphaProcessor)
    REQUIRED(EggComplete, posTarget)

  private:
    LevelOf<LevelEvent1> levelEvent1{this};
    bool endAction = false;  // the sun has come
};

class LevelEvent1 : public EasterLevel {
  public:
    std::vector<Ref<Processable::ChangeSpriteAlphaProcessor>> changeSpriteAlphaProcessors;  // when the sun is above it
    std::vector<Ref<DragEven_lv1>> dragEven_Lv1s;                                           // the first is the sun
    Ref<EggComplete> eggComplete;
    Ref<Object> posSun;

    float DistanceSun(Ref<Object> target) {
        posTarget = target;
        return Distance(dragEven_Lv1s.front()->GetPosDisplayObject(), target->Position());
    }

    void DoItem(const std::vector<Ref<DragEven_lv1>>& suns) {
        constexpr float above = 1.5f, seconds = 0.7f;
        suns.front()->EndDrag();
        MoveTo(*posSun, posTarget->Position() + Vector2{0, above}, seconds).Ease(Ease::Linear).OnDone(this, [this] {
            for (auto& fade : changeSpriteAlphaProcessors) fade->Do();
        });
    }

    const std::vector<Ref<DragEven_lv1>>& GetDragEven_Lv1s() const { return dragEven_Lv1s; }

    FIELDS(LevelEvent1, changeSpriteAlphaProcessors, dragEven_Lv1s, eggComplete, posSun)
    REQUIRED(LevelEvent1, dragEven_Lv1s, eggComplete, posSun)

  private:
    Ref<Object> posTarget;
};

void EggComplete::Initialize(Level&) {
    if (collider2D) collider2D->Off();
}

void EggComplete::Update() {
    constexpr float near = 0.5f, secondsToHatch = 1.7f;
    if (endAction || !levelEvent1 || levelEvent1->IsEnding() || levelEvent1->DistanceSun(posTarget) > near) return;
    endAction = true;
    levelEvent1->DoItem(levelEvent1->GetDragEven_Lv1s());
    After(secondsToHatch, [this, lock = InputLock::OnScene(*object)] { TapOn(); });
}

void EggComplete::TapOn() {
    ItemTapBase::TapOn();
    if (changeSpriteAlphaProcessor) changeSpriteAlphaProcessor->Do();
    levelEvent1->AddProcess();
}

}  // namespace DragDrop

COMPONENT(DragDrop::DragEven_lv1, Item::LooseDrag)
COMPONENT(DragDrop::EggComplete, Item::ItemTapBase)
COMPONENT(DragDrop::LevelEvent1, DragDrop::LevelDragDrop)
