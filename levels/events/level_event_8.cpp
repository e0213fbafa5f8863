// EventHallowen/Level21: An egg hunt: direction buttons steer a rabbit, who takes the eggs that he touches.
#include <cmath>

#include "core/audio/audio_ctrl.h"
#include "core/items/pressable.h"
#include "core/level/own_level.h"
#include "core/level/staged_level.h"
#include "engine/animation/skeleton.h"
#include "engine/physics/body.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "levels/events/pick_up.h"

/// Runs to a goal, which the buttons keep ahead of him.
class Easter6_Rabbit : public Component {
  public:
    float moveStep = 1;   // how far ahead
    float moveSpeed = 5;  // units a second
    Ref<Skeleton> figure;
    Vector2 lane, laneStep;   // the middle of one path, and how far it is to the next; 0 if he runs wherever he likes
    float ordersPerUnit = 0;  // what stands lower in the picture hides him

    void Start() override {
        rb = Get<Body>();
        targetPosition = lastPlace = object->Position();
        ShowDepth();
    }
    void MoveUp() { Move({0, 1}); }
    void MoveDown() { Move({0, -1}); }
    void MoveLeft() { Move({-1, 0}); }
    void MoveRight() { Move({1, 0}); }

    void FixedUpdate() override {
        constexpr float thereAlready = 0.01f;
        if (!OwnLevel::IsPlaying(*object)) return;
        ShowDepth();
        const Vector2 place = object->Position(), way = targetPosition - place;
        ShowGait(Distance(place, std::exchange(lastPlace, place)));
        if (way.Length() < thereAlready) return object->SetPosition(targetPosition);
        const float step = moveSpeed * Scene::fixedStep;
        rb->MovePosition(way.Length() <= step ? targetPosition : place + way / way.Length() * step);
    }

    FIELDS(Easter6_Rabbit, moveStep, moveSpeed, figure, lane, laneStep, ordersPerUnit)
    REQUIRED(Easter6_Rabbit, figure)

  private:
    void Move(Vector2 direction) {
        targetPosition = object->Position() + direction * moveStep;
        // Nobody lets go exactly in front of an opening: he finds the middle of the path that he turns into.
        float& across = direction.x != 0 ? targetPosition.y : targetPosition.x;
        const float middle = direction.x != 0 ? lane.y : lane.x, step = direction.x != 0 ? laneStep.y : laneStep.x;
        if (step > 0) across = middle + std::round((across - middle) / step) * step;
        if (direction.x != 0) figure->Flip(direction.x < 0);
    }
    void ShowDepth() const {
        if (ordersPerUnit != 0) figure->SetOrder(int(std::lround(-object->Position().y * ordersPerUnit)));
    }
    /// He stands still in front of a hedge, however hard he is steered into it.
    void ShowGait(float movedInStep) {
        constexpr float slowest = 0.2f;
        const bool runs = movedInStep > slowest * Scene::fixedStep;
        if (std::exchange(isRunning, runs) != runs) figure->Play(runs ? "run" : "idle");
    }

    Ref<Body> rb;
    Vector2 targetPosition, lastPlace;
    bool isRunning = false;
};

/// Reads the buttons: colliders tagged "GameController", on objects named by their directions. The finger may slide
/// from one to another, and beside them it keeps the last direction.
class Easter6_Input : public PointerReader {
  public:
    Ref<Easter6_Rabbit> rabbit;
    Sound::Clip rabbitJumpingSound;

    FIELDS(Easter6_Input, rabbit, rabbitJumpingSound)
    REQUIRED(Easter6_Input, rabbit)

  protected:
    void Pressed(Vector2) override { tagHit.clear(); }
    void Held(Vector2 place) override {
        constexpr float soundEvery = 0.5f;
        if (auto hit = physics.Pick(place); hit && hit->object->tag == "GameController") tagHit = hit->object->name;
        if (tagHit.empty()) return;
        TryMove();
        soundCount += gameTime.delta;
        if (soundCount < soundEvery) return;
        AudioCtrl::Instance().PlayOneShot(rabbitJumpingSound);
        soundCount = 0;
    }

  private:
    void TryMove() {
        if (tagHit == "up") rabbit->MoveUp();
        if (tagHit == "down") rabbit->MoveDown();
        if (tagHit == "left") rabbit->MoveLeft();
        if (tagHit == "right") rabbit->MoveRight();
    }

    std::string tagHit;
    float soundCount = 0.5f;  // the first leap is heard at once
};

class Easter6_Egg : public PickUp {
  public:
    Ref<Object> fx;  // shown when it is taken

    FIELDS(Easter6_Egg, fx)

  protected:
    bool IsTakenBy(const Object& toucher) const override { return toucher.tag == "Player"; }
    void OnTaken() override {
        PassHint();
        if (fx) fx->Show();
    }
};

class LevelEvent8 : public StagedLevel {
  public:
    float timeDelayWin = 4;  // from the win to its popup

    void Initialize() override {
        StagedLevel::Initialize();
        secondsAfterWin = timeDelayWin;
    }

    FIELDS(LevelEvent8, timeDelayWin)
};

COMPONENT(Easter6_Rabbit, Component)
COMPONENT(Easter6_Input, PointerReader)
COMPONENT(Easter6_Egg, PickUp)
COMPONENT(LevelEvent8, StagedLevel)
