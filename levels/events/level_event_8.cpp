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

/// Runs to a goal, which the buttons keep ahead of him. Between hedges one press is enough: he turns into the next path
/// that leads there, and runs to its end.
class Easter6_Rabbit : public Component {
  public:
    float moveStep = 1;   // how far ahead, where there are no hedges
    float moveSpeed = 5;  // units a second
    Ref<Skeleton> figure;
    Ref<Object> hedges;           // whose colliders lie between the paths
    Ref<Object> lure;             // while it is there, he stops at the crossing beside it
    Vector2 lane, laneStep;       // a crossing of paths, and how far it is to the next ones
    float ordersPerUnit = 0;      // what stands lower in the picture hides him
    Item::StepList HedgeActions;  // he is steered into a hedge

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

    FIELDS(Easter6_Rabbit, moveStep, moveSpeed, figure, hedges, lure, lane, laneStep, ordersPerUnit, HedgeActions)

  private:
    static constexpr int longest = 20;  // path, in crossings

    static Vector2 Towards(Vector2 goal, Vector2 place, float step) {
        const Vector2 way = goal - place;
        return way.Length() <= step ? goal : place + way / way.Length() * step;
    }
    void Stop(Vector2 place) { turnsAt = targetPosition = place; }
    void Move(Vector2 direction) {
        constexpr float bump = 0.05f;  // he stands, and his nose is in the hedge
        const Vector2 place = object->Position();
        if (!hedges) {
            Stop(place + direction * moveStep);
        } else if (auto crossing = NextTurn(place, direction)) {
            turnsAt = direction.x != 0 ? Vector2{place.x, crossing->y} : Vector2{crossing->x, place.y};
            targetPosition = EndOfPath(*crossing, direction);
        } else if (turnsAt == targetPosition && Distance(place, targetPosition) < bump) {
            Stop(place + direction * bump);
            if (gameTime.now - bumpedAt > 1) Item::ActionForStepManager::DoAll(*this, HedgeActions);
            bumpedAt = gameTime.now;
        } else {
            return;
        }
        secondsStill = 0;
    }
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
    Vector2 turnsAt, targetPosition, lastPlace;
    float secondsStill = 0;
    double bumpedAt = 0;
    bool isRunning = false;
};

/// From the call `Follow` on he goes wherever his leader has gone, always a little behind. From `RunAway` on he runs
/// his round, and `TurnRound` sends him back the way he came.
class Easter6_King : public Component {
  public:
    Ref<Object> leader;
    Ref<Skeleton> figure;
    float distance = 0.8f, speed = 2.4f;
    Vector2 offset;                  // from the leader's path to his feet
    float ordersPerUnit = 0;         // as the rabbit's
    Item::StepList BumpActions;      // he has run straight on for a while, and notices a corner late
    std::vector<Ref<Object>> round;  // its corners
    Ref<Object> exit;                // beside his round
    Item::StepList MeetActions;      // he runs into his leader on his round
    Item::StepList LeaveActions;     // the same, where the exit is no farther from him than exitDistance
    float meetDistance = 0.7f, exitDistance = 1;

    void Follow() { state = Following; }
    void RunAway() {
        if (round.empty()) return LogError(object->Path() + " has no round to run");
        state = Fleeing;
        trail.clear();
        isNear = true;  // as he starts
    }
    void TurnRound() {
        if (state != Fleeing) return;
        isBackwards = !isBackwards;
        corner = NextCorner();  // that he was running to
        corner = NextCorner();
        trail.clear();
    }
    void Stop() {
        state = Standing;
        isWalking = false;
    }
    void FixedUpdate() override {
        if (state == Standing || !OwnLevel::IsPlaying(*object)) return;
        const Vector2 ahead = leader->Position() + offset;
        float step = speed * Scene::fixedStep;
        if (state == Following) {
            if (trail.empty() || Distance(trail.back(), ahead) > 0.05f) trail.push_back(ahead);
            float length = Distance(object->Position(), trail.front());
            for (size_t i = 1; i < trail.size(); ++i) length += Distance(trail[i - 1], trail[i]);
            step = std::min(step, length - distance);
        } else if (trail.empty()) {
            trail.push_back(round[corner]->Position());
            corner = NextCorner();
        }
        const bool walks = step > 0.001f;
        if (std::exchange(isWalking, walks) != walks) figure->Play(walks ? "run" : "idle");
        while (step > 0 && !trail.empty()) {
            const Vector2 way = trail.front() - object->Position();
            if (state == Following) NoticeCorner(way, std::min(step, way.Length()));
            if (std::abs(way.x) > 0.02f) figure->Flip(way.x < 0);
            if (way.Length() > step) {
                object->SetPosition(object->Position() + way / way.Length() * step);
                break;
            }
            step -= way.Length();
            object->SetPosition(trail.front());
            trail.erase(trail.begin());
        }
        ShowDepth(ahead);
        if (state == Fleeing) NoticeLeader(ahead);
    }

    FIELDS(Easter6_King, leader, figure, distance, speed, offset, ordersPerUnit, BumpActions, round, exit, MeetActions,
           LeaveActions, meetDistance, exitDistance)
    REQUIRED(Easter6_King, leader, figure)
    OPERATIONS(Easter6_King, Follow, RunAway, TurnRound, Stop)

  private:
    /// He is tall, and would hide his leader.
    void ShowDepth(Vector2 leaderPlace) const {
        constexpr float overlapping = 1;
        const Vector2 place = object->Position();
        const bool isBehind = Distance(place, leaderPlace) < overlapping;
        const float depth = -(isBehind ? std::max(place.y, leaderPlace.y - offset.y) : place.y) * ordersPerUnit;
        figure->SetOrder(int(std::lround(depth)) - (isBehind ? 1 : 0));
    }
    size_t NextCorner() const { return (corner + (isBackwards ? round.size() - 1 : 1)) % round.size(); }
    void NoticeCorner(Vector2 way, float length) {
        constexpr float longRun = 0.8f;
        const bool isAcross = std::abs(way.x) > std::abs(way.y);
        if (std::exchange(wasAcross, isAcross) != isAcross && std::exchange(straight, 0.0f) > longRun)
            Item::ActionForStepManager::DoAll(*this, BumpActions);
        straight += length;
    }
    void NoticeLeader(Vector2 leaderPlace) {
        constexpr float apart = 0.4f;  // before they can meet again
        const Vector2 place = object->Position();
        const float away = Distance(place, leaderPlace);
        if (away > meetDistance + apart) isNear = false;
        if (away > meetDistance || std::exchange(isNear, true)) return;
        const float toExit = exit ? Distance(place, exit->Position()) : exitDistance;
        const bool canLeave = toExit < exitDistance && toExit < Distance(leaderPlace, exit->Position());
        Item::ActionForStepManager::DoAll(*this, canLeave ? LeaveActions : MeetActions);
    }

    enum { Standing, Following, Fleeing } state = Standing;
    std::vector<Vector2> trail;  // where he will go next
    size_t corner = 0;           // of his round, after the trail
    bool isWalking = false, wasAcross = false, isBackwards = false, isNear = false;
    float straight = 0;  // how far he has run since the last corner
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
COMPONENT(Easter6_King, Component)
COMPONENT(Easter6_Input, PointerReader)
COMPONENT(Easter6_Egg, PickUp)
COMPONENT(LevelEvent8, StagedLevel)
