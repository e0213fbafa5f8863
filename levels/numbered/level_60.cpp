// Level/Level60
#include "core/level/staged_level.h"
#include "core/touch/reactions.h"
#include "engine/animation/tween.h"
#include "levels/shared/slot_drop.h"

class Level_60 : public StagedLevel {
  public:
    Level_60() { levelLength = 12; }
};
COMPONENT(Level_60, StagedLevel)

/// What lies in a slot: it is locked until it can be taken once more, from behind her.
class Level60_Float : public SlotDrag {
  public:
    Item::StepList BeckonActions;  // nothing else is left for the last slot

    void Free() {
        itemSprite = Get<ArtRenderer>()->art;
        ResetPos();
        if (auto lock = Get<Acting::Locked>()) lock->SetEnabled(false);
        TurnTo(*object, 10, 0.4f).Ease(Ease::InOutSine).Loops(-1, LoopKind::BackAndForth);  // what can be taken rocks
        isFree = true;
    }
    bool IsFree() const { return isFree; }

    FIELDS(Level60_Float, BeckonActions)

  private:
    bool isFree = false;
};
COMPONENT(Level60_Float, SlotDrag)

class Level60_GirlDrop : public SlotDrop {
  public:
    Ref<AnimHander> girlAnim;
    std::vector<std::shared_ptr<Art>> weak;  // these do not last, and are of no use behind her

    Level60_GirlDrop() { figureOffset = {0, 1}; }

    FIELDS(Level60_GirlDrop, girlAnim, weak)
    REQUIRED(Level60_GirlDrop, girlAnim)

  protected:
    void OnDeparture() override {
        girlAnim->SetAnim("di_bo", 0);
        girlAnim->SetSpeed(0.5f);
    }
    void OnArrival(bool isLastSlot) override {
        FreeFloats();
        if (isLastSlot)
            StepAshore();
        else
            Stand();
    }

  private:
    /// She may fall back by one, so that the last two stay. Before the last slot she needs none behind what lasts.
    void FreeFloats() {
        ++reached;
        if (reached > 2) Free(*items[reached - 3]);
        if (reached + 1 != items.size()) return;
        LetOneBeckon();
        if (reached > 1 && IsFirm(*items[reached - 1])) Free(*items[reached - 2]);
    }
    bool IsFirm(const ArtRenderer& lying) const { return std::ranges::count(weak, lying.art) == 0; }
    void Free(const ArtRenderer& left) const {
        if (auto raft = left.object->Get<Level60_Float>(); raft && IsFirm(left)) raft->Free();
    }
    void LetOneBeckon() {
        for (size_t i = items.size(); i-- > 0;) {
            auto raft = items[i]->object->Get<Level60_Float>();
            if (raft && raft->IsFree()) {
                Item::ActionForStepManager::DoAll(*raft, raft->BeckonActions);
                return;
            }
        }
    }
    void Stand() {
        girlAnim->SetAnim("idle", 0.2f);
        girlAnim->SetSpeed(1);
    }
    Task StepAshore() {
        co_await MoveTo(*object, object->Position() + Vector2{0.5f, 0.2f}, 1);
        Stand();
        girlAnim->SetActiveSlot("face_sad", false);
    }

    size_t reached = 0;  // slots
};
COMPONENT(Level60_GirlDrop, SlotDrop)
