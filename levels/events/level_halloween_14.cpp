// EventHallowen/Level14: A witch fumes at every step that undoes her work, flies off, and comes back for as long as
// something is left to undo.
#include "core/characters/anim_hander.h"
#include "core/level/staged_level.h"
#include "engine/animation/tween.h"

class LevelHalloween14 : public StagedLevel {
  public:
    Ref<Object> witch;  // moved and mirrored as a whole
    Ref<AnimHander> witchAnim;
    Item::StepList startAction;  // runs as the level is loaded

    LevelHalloween14() {
        levelLength = 8;
        listAtWin = listAtLose = ListAtEnd::Awaited;
    }

    void Initialize() override {
        StagedLevel::Initialize();
        home = witch->LocalPosition().x;
        facing = witch->LocalScale();
        Item::ActionForStepManager::DoAll(*this, startAction);
    }

    FIELDS(LevelHalloween14, witch, witchAnim, startAction)
    REQUIRED(LevelHalloween14, witch, witchAnim)

  protected:
    void OnPoint() override {
        reaction.Stop();
        flight.Stop();
        reaction = IWitchAction(currentPoint < levelLength);
    }

  private:
    Task IWitchAction(bool isReturn) {
        constexpr float mix = 0.1f, outside = -11;
        witch->SetLocalScale(facing);
        witchAnim->SetAnim("tuc_gian", mix);
        co_await Seconds(0.5);

        witchAnim->SetAnim("idle", mix);
        witch->SetLocalScale({-facing.x, facing.y});
        flight = MoveLocalXTo(*witch, outside, 1);
        co_await flight;
        if (!isReturn) co_return;

        witch->SetLocalScale(facing);
        flight = MoveLocalXTo(*witch, home, 0.5f);
    }

    float home = 0;
    Vector2 facing;
    Handle reaction;
    Tween flight;
};
COMPONENT(LevelHalloween14, StagedLevel)
