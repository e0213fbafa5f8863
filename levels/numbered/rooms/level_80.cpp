// HomeDecor/Level80: A garden on the Moon: a room to furnish that shows no outlines. A hint sends a piece to its spot,
// and sees to it that the spot can take it.
#include "engine/animation/tween.h"
#include "engine/base/random.h"
#include "engine/platform/settings_store.h"
#include "levels/numbered/rooms/home_decor.h"

using Item::ActionForStepManager::DoAll;

namespace {

Setting<bool> hasSeenHand{"show_tut_80", false};

/// Its picture is never shown: it gives the piece its look, size and order. With `isAnim` the piece is hidden on
/// arrival, and `endActions` show a living one.
class ItemDrop_Lv_80 : public HD_ItemDrop {
  public:
    Item::StepList thirstActions;  // a hint has sent its piece here before the spot is active

    FIELDS(ItemDrop_Lv_80, thirstActions)
};

class ItemDrag_Lv_80 : public HD_ItemDrag {
  public:
    Vector2 posUp = {0, 1.5f};  // how far above the finger a small piece is held

    FIELDS(ItemDrag_Lv_80, posUp)

  protected:
    float Lift() const override { return IsSmallSprite() ? posUp.y : 0; }
    void OnSpawned() override {}
    void OnTakenUp() override {
        if (!packedScale) packedScale = object->LocalScale();
        TurnTo(*object, 0, 0.2f).Ease(Ease::OutSine);
    }
    void OnLetGo(bool isAtSpot) override {
        constexpr float tilt = 15;
        if (isAtSpot) return;
        TurnTo(*object, RandomFloat(-tilt, tilt), 0.5f).Ease(Ease::OutSine);
        // At full size the lawn would cover the crate and the other spots.
        if (packedScale) ScaleTo(*object, *packedScale, 0.2f).Ease(Ease::OutSine);
    }
    Task CompleteDrag() override {
        Task completing = HD_ItemDrag::CompleteDrag();
        if (itemDrop->isAnim) object->Hide();
        return completing;
    }

  private:
    bool IsSmallSprite() const {
        constexpr float smallestLargeSide = 200 / Art::PixelsPerUnit;
        if (!spriteRenderer || !spriteRenderer->art) return false;
        const Vector2 size = spriteRenderer->art->NaturalSize();
        return size.x < smallestLargeSide || size.y < smallestLargeSide;
    }

    std::optional<Vector2> packedScale;  // as it came out of the crate
};

class Level80 : public HD_LevelBase {
  public:
    Item::StepList thirstActions;  // a hint when every piece has its place

    void Initialize() override {
        HD_LevelBase::Initialize();
        secondsAfterWin = 2;
        if (handTut) handTut->SetShown(!hasSeenHand);
    }
    // The crate has no start steps, and a win here does not end the outlines of other rooms.
    void Begin() override { DecorRoom::Begin(); }
    void PlayGame() override { DecorRoom::PlayGame(); }
    void Finish() override { DecorRoom::Finish(); }

    bool ShowTut() override {
        if (itemDrag_Lv_80s.empty() && itemTap) GenItemDrag(itemTap->object);
        if (itemDrag_Lv_80s.empty()) {
            DoAll(*this, thirstActions);
            return true;
        }
        auto& first = *itemDrag_Lv_80s.front();
        if (first.isComplete) return true;
        if (first.IsFlying()) return false;  // this hint is for the piece after it
        first.PlayTut();
        auto spot = dynamic_cast<ItemDrop_Lv_80*>(first.itemDrop.Get());
        if (spot && !spot->isActive) DoAll(*spot, spot->thirstActions);
        return true;
    }

    std::string HelpInScene() const override {
        const auto& out = itemDrag_Lv_80s;
        return out.empty() ? std::to_string(Pieces().size()) : out.front()->itemDrop->object->name;
    }

    void GenItemDrag(Ref<Object> posStart) override {
        if (auto piece = Spawn(posStart)) itemDrag_Lv_80s.emplace_back(piece);
    }
    void RemoveItemDrag(Ref<HD_ItemDrag> piece) override { std::erase(itemDrag_Lv_80s, piece); }
    void EndTut() override {
        hasSeenHand = true;
        HD_LevelBase::EndTut();
    }

    FIELDS(Level80, thirstActions)

  protected:
    Task Celebrate() override {
        if (blinkFx) blinkFx->Show();
        co_return;
    }

  private:
    std::vector<Ref<HD_ItemDrag>> itemDrag_Lv_80s;  // out of the crate and not yet placed
};

COMPONENT(ItemDrop_Lv_80, HD_ItemDrop)
COMPONENT(ItemDrag_Lv_80, HD_ItemDrag)
COMPONENT(Level80, HD_LevelBase)

}  // namespace
