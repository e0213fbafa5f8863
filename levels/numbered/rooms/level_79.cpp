// HomeDecor/Level79: The pranked school bus. The driver approves of each finished scene, and walks along to the second.
// He chases the twins round and round the street, but all of them stand still while the traffic light is red.
#include <cmath>
#include <numbers>

#include "levels/numbered/rooms/two_scene_room.h"

namespace {

class Level79 : public TwoSceneRoom {
  public:
    Ref<Skeleton> skeletonAnimation;
    std::string idle, like, walk;        // its animations
    std::vector<Ref<Skeleton>> runners;  // in each other's tracks, as far as they are shown
    Ref<Object> roundabout;              // the middle of their way
    Vector2 radius = {1.7f, 0.5f};
    float secondsPerRound = 4, distance = 0.25f;  // of each from the one before, in rounds

    void Initialize() override {
        for (size_t i = 0; i < runners.size(); ++i) runners[i]->object->SetPosition(Turn(*runners[i], i));
        TwoSceneRoom::Initialize();
        skeletonAnimation->Play(idle);
        if (!runners.empty()) StandStill();
    }

    void Update() override {
        TwoSceneRoom::Update();
        const bool isHalted = IsPaused && !IsEndingActed();  // whoever has lost sees them run on
        if (!areRunning || isHalted || !IsStarted() || Result() == LevelResult::Win) return;
        rounds += gameTime.delta / secondsPerRound;
        for (size_t i = 0; i < runners.size(); ++i) Lead(*runners[i], i);
    }

    void Run() { SetRunning(true); }
    void StandStill() { SetRunning(false); }
    /// The driver chases nobody any more.
    void GiveUp() { hasGivenUp = true; }

    void Validate(const Data& fields) const {
        for (auto& name : {idle, like, walk}) FigureNames(skeletonAnimation.Get(), fields).CheckAnimation(name);
        if (!runners.empty() && !roundabout) Reader::Problem(fields, "runners need a roundabout");
    }
    FIELDS(Level79, skeletonAnimation, idle, like, walk, runners, roundabout, radius, secondsPerRound, distance)
    REQUIRED(Level79, skeletonAnimation)
    OPERATIONS(Level79, Run, StandStill, GiveUp)

  protected:
    Task SwitchScene2() override {
        areRunning = false;
        skeletonAnimation->Play(like);
        co_await Seconds(1);
        skeletonAnimation->Play(walk);
        co_await SlideToScene2();
        skeletonAnimation->Play(idle);
    }
    void OnWinning() override { skeletonAnimation->Play(like); }

  private:
    void SetRunning(bool on) {
        areRunning = on;
        for (auto figure : object->GetAllBelow<Skeleton>()) figure->Body().timeScale = on ? 1 : 0;
    }
    /// Where it is by now. The near half of the round leads to the right.
    Vector2 Turn(Skeleton& runner, size_t number) const {
        const float angle = (rounds - float(number) * distance) * 2 * std::numbers::pi_v<float>;
        runner.flip = std::sin(angle) > 0;
        runner.SetOrder(int(30 - 10 * std::sin(angle)));
        return roundabout->Position() + Vector2{radius.x * std::cos(angle), radius.y * std::sin(angle)};
    }
    void Lead(Skeleton& runner, size_t number) const {
        auto thing = runner.object->Get<TapDragHandler>();
        if (!runner.object->IsActive() || (thing && thing->isComplete)) return;
        if (hasGivenUp && &runner == skeletonAnimation.Get()) return;
        if (thing)
            thing->RestAt(Turn(runner, number));
        else
            runner.object->SetPosition(Turn(runner, number));
    }

    bool areRunning = false, hasGivenUp = false;
    float rounds = 0.7f;
};

COMPONENT(Level79, TwoSceneRoom)

}  // namespace
