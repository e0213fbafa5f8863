// EventHallowen/Level21: An egg hunt: direction buttons steer a rabbit, who takes the eggs that he touches.
#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "core/audio/audio_ctrl.h"
#include "core/items/pressable.h"
#include "core/level/own_level.h"
#include "core/level/staged_level.h"
#include "engine/animation/skeleton.h"
#include "engine/base/log.h"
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
    float ordersPerUnit = 0;  // what stands lower in the picture hides him

    void Start() override {
        rb = Get<Body>();
        Stop(lastPlace = object->Position());
        ShowDepth();
    }
    void MoveUp() { Move({0, 1}); }
    void MoveDown() { Move({0, -1}); }
    void MoveLeft() { Move({-1, 0}); }
    void MoveRight() { Move({1, 0}); }

    void FixedUpdate() override {
        constexpr float longStill = 0.1f;
        if (!OwnLevel::IsPlaying(*object)) return;
        ShowDepth();
        const Vector2 place = object->Position();
        ShowGait(place - std::exchange(lastPlace, place));
        if (secondsStill > longStill) return Stop(place);  // something stands there: he does not wait for it to go
        Vector2 next = Towards(turnsAt, place, moveSpeed * Scene::fixedStep);
        if (next == turnsAt) {
            next = Towards(targetPosition, next, std::max(0.0f, moveSpeed * Scene::fixedStep - Distance(place, next)));
            turnsAt = targetPosition;
        }
        if (next != place) rb->MovePosition(next);
    }

    FIELDS(Easter6_Rabbit, moveStep, moveSpeed, figure, ordersPerUnit)

  protected:
    virtual void Move(Vector2 direction) {
        const Vector2 goal = object->Position() + direction * moveStep;
        RunTo(goal, goal);
    }
    void RunTo(Vector2 turn, Vector2 goal) {
        turnsAt = turn;
        targetPosition = goal;
        secondsStill = 0;
    }

    Vector2 turnsAt, targetPosition;

  private:
    static Vector2 Towards(Vector2 goal, Vector2 place, float step) {
        const Vector2 way = goal - place;
        return way.Length() <= step ? goal : place + way / way.Length() * step;
    }
    void Stop(Vector2 place) { turnsAt = targetPosition = place; }
    void ShowDepth() const {
        if (figure && ordersPerUnit != 0) figure->SetOrder(int(std::lround(-object->Position().y * ordersPerUnit)));
    }
    void ShowGait(Vector2 moved) {
        constexpr float slowest = 0.2f;
        const bool runs = moved.Length() > slowest * Scene::fixedStep;
        secondsStill = runs ? 0 : secondsStill + Scene::fixedStep;
        if (!figure) return;
        if (std::abs(moved.x) > slowest * Scene::fixedStep) figure->Flip(moved.x < 0);
        if (std::exchange(isRunning, runs) != runs) figure->Play(runs ? "run" : "idle");
    }

    Ref<Body> rb;
    Vector2 lastPlace;
    float secondsStill = 0;
    bool isRunning = false;
};

/// Between hedges one press is enough: he turns into the next path that leads there, and runs to its end.
class Easter6_MazeRabbit : public Easter6_Rabbit {
  public:
    Ref<Object> hedges;           // whose colliders lie between the paths
    Ref<Object> lure;             // while it is there, he stops at the crossing beside it
    Vector2 lane, laneStep;       // a crossing of paths, and how far it is to the next ones
    Item::StepList HedgeActions;  // he is steered into a hedge

    FIELDS(Easter6_MazeRabbit, hedges, lure, lane, laneStep, HedgeActions)
    REQUIRED(Easter6_MazeRabbit, hedges)

  protected:
    void Move(Vector2 direction) override {
        constexpr float bump = 0.05f;  // he stands, and his nose is in the hedge
        const Vector2 place = object->Position();
        if (auto crossing = NextTurn(place, direction)) {
            RunTo(direction.x != 0 ? Vector2{place.x, crossing->y} : Vector2{crossing->x, place.y},
                  EndOfPath(*crossing, direction));
        } else if (turnsAt == targetPosition && Distance(place, targetPosition) < bump) {
            const Vector2 hedge = place + direction * bump;
            RunTo(hedge, hedge);
            if (gameTime.now - bumpedAt > 1) Item::ActionForStepManager::DoAll(*this, HedgeActions);
            bumpedAt = gameTime.now;
        }
    }

  private:
    static constexpr int longest = 20;  // path, in crossings

    /// The first crossing on his way from which a path leads in that direction.
    std::optional<Vector2> NextTurn(Vector2 place, Vector2 direction) const {
        constexpr float justPassed = 0.35f;  // of the way to the next: nobody presses exactly there
        const Vector2 ahead = turnsAt - place;
        Vector2 heading;
        if (std::abs(ahead.x) > std::abs(ahead.y)) heading.x = ahead.x < 0 ? -1 : 1;
        if (std::abs(ahead.x) < std::abs(ahead.y)) heading.y = ahead.y < 0 ? -1 : 1;
        Vector2 crossing =
            lane + Vector2{std::round((place.x - lane.x) / laneStep.x), std::round((place.y - lane.y) / laneStep.y)} *
                       laneStep;
        if (Dot(heading, direction) != 0) return crossing;
        if (Dot(place - crossing, heading) > justPassed * std::abs(Dot(laneStep, heading)))
            crossing += heading * laneStep;
        for (int i = 0; i < longest; ++i) {
            if (IsOpen(crossing, direction)) return crossing;
            if (heading == Vector2() || !IsOpen(crossing, heading)) break;
            crossing += heading * laneStep;
        }
        return {};
    }
    Vector2 EndOfPath(Vector2 crossing, Vector2 direction) const {
        for (int i = 0; i < longest && IsOpen(crossing, direction); ++i) {
            crossing += direction * laneStep;
            if (lure && lure->IsShown() && Distance(crossing, lure->Position()) < laneStep.y) break;
        }
        return crossing;
    }
    bool IsOpen(Vector2 crossing, Vector2 direction) const {
        return std::ranges::none_of(physics.PickAll(crossing + direction * laneStep * 0.5f),
                                    [this](const Collider* collider) { return collider->object == hedges; });
    }

    double bumpedAt = 0;
};

/// Reads the buttons: colliders tagged "GameController", on objects named by their directions. The finger may slide
/// from one to another, and beside them it keeps the last direction.
class Easter6_Input : public PointerReader {
  public:
    Ref<Easter6_Rabbit> rabbit;
    Sound::Clip rabbitJumpingSound;
    bool followsSwipes = false;  // a swipe beside the buttons steers, too

    FIELDS(Easter6_Input, rabbit, rabbitJumpingSound, followsSwipes)
    REQUIRED(Easter6_Input, rabbit)

  protected:
    void Pressed(Vector2 place) override {
        tagHit.clear();
        pressedAt = place;
        auto hit = physics.Pick(place);
        steers = !hit || hit->object->tag == "GameController" || !hit->Get<BaseInteractableObject>();
    }
    void Held(Vector2 place) override {
        constexpr float soundEvery = 0.5f, shortestSwipe = 0.5f;
        if (!steers) return;
        if (auto hit = physics.Pick(place); hit && hit->object->tag == "GameController") tagHit = hit->object->name;
        const Vector2 swipe = place - pressedAt;
        if (followsSwipes && tagHit.empty() && swipe.Length() > shortestSwipe)
            tagHit = std::abs(swipe.x) > std::abs(swipe.y) ? swipe.x < 0 ? "left" : "right"
                     : swipe.y < 0                         ? "down"
                                                           : "up";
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
    Vector2 pressedAt;
    bool steers = false;      // the finger has taken nothing up, and may show the way anywhere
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

    LevelEvent8() { levelLength = 3; }
    void Initialize() override {
        StagedLevel::Initialize();
        secondsAfterWin = timeDelayWin;
    }

    FIELDS(LevelEvent8, timeDelayWin)
};

COMPONENT(Easter6_Rabbit, Component)
COMPONENT(Easter6_MazeRabbit, Easter6_Rabbit)
COMPONENT(Easter6_Input, PointerReader)
COMPONENT(Easter6_Egg, PickUp)
COMPONENT(LevelEvent8, StagedLevel)
