// EventHallowen/Level1: They come in one by one: whoever is looked after makes room for the next.
#include "core/items/step_items.h"
#include "core/level/staged_level.h"
#include "engine/animation/tween.h"

class LevelHalloween8 : public StagedLevel {
  public:
    std::vector<Ref<Object>> characterDrags;  // the first is there from the beginning

    LevelHalloween8() {
        levelLength = 11;
        listAtWin = ListAtEnd::Awaited;
    }

    // Parks every character but the first at x = -9 and keeps its y, so that ComeIn has only to
    // slide it along x.
    void Initialize() override {
        StagedLevel::Initialize();
        constexpr float outside = -9;
        for (size_t i = 1; i < characterDrags.size(); ++i)
            characterDrags[i]->SetLocalPosition({outside, characterDrags[i]->LocalPosition().y});
    }

    FIELDS(LevelHalloween8, characterDrags)

  protected:
    void OnPoint() override {
        // The points serve as the index of the newcomer: at 1 point characterDrags[1] comes in.
        // The last point brings nobody, and a list that is too short just runs out.
        if (currentPoint < levelLength && size_t(currentPoint) < characterDrags.size())
            ComeIn(*characterDrags[size_t(currentPoint)]);
    }

  private:
    static void ComeIn(Object& character) {
        constexpr float inside = -4.3f, seconds = 0.5f;
        character.Show();
        // Both steps wait for the end of the slide: the drag's original position is to be the
        // place inside, not the one at -9.
        MoveLocalXTo(character, inside, seconds).OnDone(&character, [&character] {
            if (auto drag = character.Get<Item::ItemDrag>()) drag->ResetOriginalPosition();
            if (auto collider = character.Get<Collider>()) collider->SetEnabled(true);
        });
    }
};
COMPONENT(LevelHalloween8, StagedLevel)
