// HomeDecor/Level79: The pranked school bus. The driver approves of each finished scene, and walks along to the second.
// Whatever is right and not yet in its place tempts the twins.
#include "levels/numbered/rooms/two_scene_room.h"

namespace {

class Level79 : public TwoSceneRoom {
  public:
    Ref<Skeleton> skeletonAnimation;
    std::string idle, like, walk;  // its animations
    Ref<Object> prey;              // is put where the thing is that they are after
    Item::StepList prankActions;   // call SpoilPrey, or Snatch and LetGo

    void Initialize() override {
        TwoSceneRoom::Initialize();
        skeletonAnimation->Play(idle);
    }

    void Update() override {
        TwoSceneRoom::Update();
        if (!prey || prank.IsRunning() || !IsStarted() || IsEnding() || IsPaused) return;
        auto ready = std::ranges::find_if(OpenScene(), &TapDragHandler::IsReady, &Ref<TapDragHandler>::operator*);
        if (ready != OpenScene().end()) prank = Prank(*ready);
    }
    void SpoilPrey() { victim->Spoil(); }
    void Snatch(Ref<Object> place) {
        if (victim->IsReady() && !victim->IsHeld()) victim->KeepAt(place->Position());
    }
    void LetGo() {
        if (!victim->isComplete) victim->KeepAtHome();
    }

    void Validate(const Data& fields) const {
        for (auto& name : {idle, like, walk}) FigureNames(skeletonAnimation.Get(), fields).CheckAnimation(name);
    }
    FIELDS(Level79, skeletonAnimation, idle, like, walk, prey, prankActions)
    REQUIRED(Level79, skeletonAnimation)
    OPERATIONS(Level79, SpoilPrey, Snatch, LetGo)

  protected:
    Task SwitchScene2() override {
        skeletonAnimation->Play(like);
        co_await Seconds(1);
        skeletonAnimation->Play(walk);
        co_await SlideToScene2();
        skeletonAnimation->Play(idle);
    }
    void OnWinning() override { skeletonAnimation->Play(like); }

  private:
    Task Prank(Ref<TapDragHandler> thing) {
        victim = thing;
        prey->SetPosition(thing->object->Position());
        co_await Item::ActionForStepManager::DoAll(*this, prankActions);
    }

    Handle prank;
    Ref<TapDragHandler> victim;
};

COMPONENT(Level79, TwoSceneRoom)

}  // namespace
