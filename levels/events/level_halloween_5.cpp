// EventHallowen/Level3: A witch has her fun first; when all is well again she flies away.
#include "core/audio/audio_ctrl.h"
#include "engine/animation/tween.h"
#include "levels/events/halloween_level.h"

class LevelHalloween5 : public HalloweenLevel {
  public:
    Ref<Object> cutScene;    // plays in the scene itself; its end calls ShowHint
    Ref<Object> endMission;  // appears for the last two steps
    Ref<Object> enemy;
    Sound::Clip witch, scream;

    void Begin() override {
        Level::Begin();
        ProlongIntro();  // the flight
        if (cutScene) cutScene->Show();
        After("Witch", 1.5, [this] { Hear(witch); });
        After("Scream", 3.5, [this] { Hear(scream); });
        LetPlayAfter(6.5);
    }
    void ShowHint() { PlayGame(); }

    FIELDS(LevelHalloween5, cutScene, endMission, enemy, witch, scream)
    OPERATIONS(LevelHalloween5, ShowHint)

  protected:
    void OnInputOn() override { EndIntro(); }
    void OnPoint() override {
        if (currentPoint == levelLength - 2 && endMission) endMission->Show();
    }
    void OnWon() override {
        if (enemy) MoveLocalXTo(*enemy, 4.5f, 0.5f).Ease(Ease::Linear);
        Hear(witch);
    }
};
COMPONENT(LevelHalloween5, HalloweenLevel)
