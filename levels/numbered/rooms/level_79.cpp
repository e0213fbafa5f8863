// HomeDecor/Level79: The pranked school bus. The driver approves of each finished scene, and walks along to the second.
#include "levels/numbered/rooms/two_scene_room.h"

namespace {

class Level79 : public TwoSceneRoom {
  public:
    Ref<Skeleton> skeletonAnimation;
    std::string idle, like, walk;  // its animations

    void Initialize() override {
        TwoSceneRoom::Initialize();
        skeletonAnimation->Play(idle);
    }

    void Validate(const Data& fields) const {
        for (auto& name : {idle, like, walk}) FigureNames(skeletonAnimation.Get(), fields).CheckAnimation(name);
    }
    FIELDS(Level79, skeletonAnimation, idle, like, walk)
    REQUIRED(Level79, skeletonAnimation)

  protected:
    Task SwitchScene2() override {
        skeletonAnimation->Play(like);
        co_await Seconds(1);
        skeletonAnimation->Play(walk);
        co_await SlideToScene2();
        skeletonAnimation->Play(idle);
    }
    void OnWinning() override { skeletonAnimation->Play(like); }
};

COMPONENT(Level79, TwoSceneRoom)

}  // namespace
