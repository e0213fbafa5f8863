// EventHallowen/Level6: Whatever she is given becomes her next handhold, but for one thing that goes bang.
#include <algorithm>
#include <vector>

#include "core/audio/audio_ctrl.h"
#include "engine/animation/tween.h"
#include "levels/shared/slot_drop.h"
#include "levels/shared/troubled_level.h"

class LevelHalloween6 : public TroubledLevel {
  public:
    LevelHalloween6() { levelLength = 11; }
};
COMPONENT(LevelHalloween6, TroubledLevel)

class LevelHalloween6_ItemDrag : public SlotDrag {
  public:
    bool isLooseItem = false;               // loses the level
    std::vector<Ref<Object>> heldNotWhile;  // while one of these is in sight, the next bat cannot hold it

    bool HasPlace() const override { return false; }  // what no bat holds may help the girl

    FIELDS(LevelHalloween6_ItemDrag, isLooseItem, heldNotWhile)
};
COMPONENT(LevelHalloween6_ItemDrag, SlotDrag)

class LevelHalloween6_GirlDrop : public SlotDrop {
  public:
    Ref<AnimHander> girlAnim;  // its object moves from slot to slot
    Sound::Clip explodeSound, girlLoseSound;
    Ref<Object> explodeVfx;
    Ref<Object> girl, dropPos;  // what falls, and where to

    LevelHalloween6_GirlDrop() { figureOffset = {0, -0.25f}; }

    bool Accepts(const BaseDraggableObject& thing) const override {
        auto own = dynamic_cast<const LevelHalloween6_ItemDrag*>(&thing);
        return SlotDrop::Accepts(thing) &&
               (!own || std::ranges::none_of(own->heldNotWhile, [](auto& trouble) { return trouble->IsActive(); }));
    }

    Task LoseAction() {
        constexpr float beat = 0.25f, tippedOver = 75;
        if (!levelHalloween6->BeginEnding(LevelResult::Lose)) co_return;
        explodeVfx->Show();
        AudioCtrl::Instance().PlayOneShot(explodeSound);
        co_await Seconds(beat);
        levelHalloween6->ActEnding();
        AudioCtrl::Instance().PlayOneShot(girlLoseSound);
        co_await MoveTo(*girl, dropPos->Position(), beat);
        TurnTo(*girl, tippedOver, beat);
    }

    FIELDS(LevelHalloween6_GirlDrop, girlAnim, explodeSound, girlLoseSound, explodeVfx, girl, dropPos)
    REQUIRED(LevelHalloween6_GirlDrop, girlAnim, explodeVfx, girl, dropPos)

  protected:
    void Use(SlotDrag& thing) override {
        auto own = dynamic_cast<const LevelHalloween6_ItemDrag*>(&thing);
        if (!own || !own->isLooseItem) return SlotDrop::Use(thing);
        LoseAction();
    }
    Ref<Object> Figure() const override { return girlAnim->object; }
    void OnDeparture() override { girlAnim->SetAnim("treo_cau_thang", 0); }
    void OnArrival(bool /*isLastSlot*/) override { girlAnim->SetAnim("so_hai", 0); }

  private:
    LevelOf<LevelHalloween6> levelHalloween6{this};
};
COMPONENT(LevelHalloween6_GirlDrop, SlotDrop)
