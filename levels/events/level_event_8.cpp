// EventHallowen/Level21: An egg hunt: direction buttons steer a rabbit, who takes the eggs that he touches.
#include <algorithm>
#include <cmath>
#include <vector>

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
        if (secondsStill > 0.1f) targetPosition = place;  // a hedge: he does not wait for it to go
        if (way.Length() < thereAlready) return object->SetPosition(targetPosition);
        const float step = moveSpeed * Scene::fixedStep;
        rb->MovePosition(way.Length() <= step ? targetPosition : place + way / way.Length() * step);
    }

    FIELDS(Easter6_Rabbit, moveStep, moveSpeed, figure, lane, laneStep, ordersPerUnit)
    REQUIRED(Easter6_Rabbit, figure)

  private:
    void Move(Vector2 direction) {
        const Vector2 place = object->Position();
        secondsStill = 0;
        const bool runsThere = Dot(targetPosition - place, direction) > moveStep;
        if (runsThere && direction == heading) return;  // a tap takes him to the next path, and so does a short hold
        const bool turns = std::exchange(heading, direction) != direction || place == targetPosition;
        targetPosition = place + direction * (turns ? ToNextPath(place, direction) : moveStep);
        // Nobody lets go exactly in front of an opening: he finds the middle of the path that he turns into.
        float& across = direction.x != 0 ? targetPosition.y : targetPosition.x;
        const float middle = direction.x != 0 ? lane.y : lane.x, step = direction.x != 0 ? laneStep.y : laneStep.x;
        if (step > 0) across = middle + std::round((across - middle) / step) * step;
        if (direction.x != 0) figure->Flip(direction.x < 0);
    }
    float ToNextPath(Vector2 place, Vector2 direction) const {
        constexpr float nearlyThere = 0.3f;  // of the way between two paths
        const float step = direction.x != 0 ? laneStep.x : laneStep.y;
        if (step <= 0) return moveStep;
        const float cells = Dot(place - lane, direction) / step;
        return std::max(moveStep, (std::floor(cells + nearlyThere) + 1 - cells) * step);
    }
    void ShowDepth() const {
        if (ordersPerUnit != 0) figure->SetOrder(int(std::lround(-object->Position().y * ordersPerUnit)));
    }
    /// He stands still in front of a hedge, however hard he is steered into it.
    void ShowGait(float movedInStep) {
        constexpr float slowest = 0.2f;
        const bool runs = movedInStep > slowest * Scene::fixedStep;
        secondsStill = runs ? 0 : secondsStill + Scene::fixedStep;
        if (std::exchange(isRunning, runs) != runs) figure->Play(runs ? "run" : "idle");
    }

    Ref<Body> rb;
    Vector2 targetPosition, lastPlace, heading;
    float secondsStill = 0;
    bool isRunning = false;
};

/// From the call `Follow` on he goes wherever his leader has gone, always a little behind.
class Easter6_King : public Component {
  public:
    Ref<Object> leader;
    Ref<Skeleton> figure;
    float distance = 0.8f, speed = 2.4f;
    Vector2 offset;              // from the leader's path to his feet
    float ordersPerUnit = 0;     // as the rabbit's
    Item::StepList BumpActions;  // he has run straight on for a while, and notices a corner late

    void Follow() { isFollowing = true; }
    void FixedUpdate() override {
        if (!isFollowing || !OwnLevel::IsPlaying(*object)) return;
        const Vector2 ahead = leader->Position() + offset;
        if (trail.empty() || Distance(trail.back(), ahead) > 0.05f) trail.push_back(ahead);
        float length = Distance(object->Position(), trail.front());
        for (size_t i = 1; i < trail.size(); ++i) length += Distance(trail[i - 1], trail[i]);
        float step = std::min(speed * Scene::fixedStep, length - distance);
        const bool walks = step > 0.001f;
        if (std::exchange(isWalking, walks) != walks) figure->Play(walks ? "run" : "idle");
        while (step > 0 && !trail.empty()) {
            const Vector2 way = trail.front() - object->Position();
            NoticeCorner(way, std::min(step, way.Length()));
            if (std::abs(way.x) > 0.02f) figure->Flip(way.x < 0);
            if (way.Length() > step) {
                object->SetPosition(object->Position() + way / way.Length() * step);
                break;
            }
            step -= way.Length();
            object->SetPosition(trail.front());
            trail.erase(trail.begin());
        }
        figure->SetOrder(int(std::lround(-object->Position().y * ordersPerUnit)));
    }

    FIELDS(Easter6_King, leader, figure, distance, speed, offset, ordersPerUnit, BumpActions)
    REQUIRED(Easter6_King, leader, figure)
    OPERATIONS(Easter6_King, Follow)

  private:
    void NoticeCorner(Vector2 way, float length) {
        constexpr float longRun = 0.8f;
        const bool isAcross = std::abs(way.x) > std::abs(way.y);
        if (std::exchange(wasAcross, isAcross) != isAcross && std::exchange(straight, 0.0f) > longRun)
            Item::ActionForStepManager::DoAll(*this, BumpActions);
        straight += length;
    }

    std::vector<Vector2> trail;  // where the leader has been, and he not yet
    bool isFollowing = false, isWalking = false, wasAcross = false;
    float straight = 0;  // how far he has run since the last corner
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
    void Pressed(Vector2 place) override {
        tagHit.clear();
        pressedAt = place;
        auto hit = physics.Pick(place);
        canSwipe = !hit || !hit->Get<BaseInteractableObject>();
    }
    void Held(Vector2 place) override {
        constexpr float soundEvery = 0.5f, shortestSwipe = 0.5f;
        if (auto hit = physics.Pick(place); hit && hit->object->tag == "GameController") tagHit = hit->object->name;
        const Vector2 swipe = place - pressedAt;
        if (tagHit.empty() && canSwipe && swipe.Length() > shortestSwipe)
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
    bool canSwipe = false;    // the finger has taken nothing up, and may show the way anywhere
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
