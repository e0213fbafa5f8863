// EventHallowen/Level2: A pile: only what lies on top can be taken.
#include "levels/events/halloween_level.h"

class LevelHalloween3 : public HalloweenLevel {
  public:
    std::vector<Ref<Collider>> colliderDrags;  // from the bottom to the top

    void Initialize() override {
        HalloweenLevel::Initialize();
        FreeTop();
    }

    FIELDS(LevelHalloween3, colliderDrags)

  protected:
    void OnPoint() override { FreeTop(); }

  private:
    /// Every step so far took one thing away.
    void FreeTop() {
        const int top = int(colliderDrags.size()) - 1 - currentPoint;
        for (int i = 0; auto& collider : colliderDrags) collider->SetEnabled(i++ == top);
    }
};
COMPONENT(LevelHalloween3, HalloweenLevel)
