// Level/Level53
#include "core/level/staged_level.h"

class Level_53 : public StagedLevel {
  public:
    Ref<Object> killerTransform;  // the killer whale

    Level_53() { levelLength = 8; }
    /// It looks left and right, and ends facing as before. Calls may overlap.
    void KillerFlip() { FlipKiller(); }

    FIELDS(Level_53, killerTransform)
    REQUIRED(Level_53, killerTransform)
    OPERATIONS(Level_53, KillerFlip)

  private:
    Task FlipKiller();
};

Task Level_53::FlipKiller() {
    constexpr int flips = 4;
    constexpr float secondsBetween = 0.5f;
    for (int flip = 0; flip < flips; ++flip) {
        if (flip > 0) co_await Seconds(secondsBetween);
        if (!killerTransform) co_return;
        const Vector2 scale = killerTransform->LocalScale();
        killerTransform->SetLocalScale({-scale.x, scale.y});
    }
}

COMPONENT(Level_53, StagedLevel)
