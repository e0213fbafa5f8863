// EventHallowen/Level21: An egg hunt: direction buttons steer a rabbit, who takes the eggs that he touches.
#include <algorithm>
#include <cmath>
#include <vector>

#include "core/audio/audio_ctrl.h"
#include "core/items/pressable.h"
#include "core/level/own_level.h"
#include "core/level/staged_level.h"
#include "engine/animation/skeleton.h"
#include "engine/base/event.h"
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
    Event<Vector2> Steered;   // every frame while a button is held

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
        if (!OwnLevel::IsPlaying(*object)) return;
        ShowDepth();
        const Vector2 place = object->Position();
        ShowGait(place - std::exchange(lastPlace, place));
        const Vector2 way = targetPosition - place;
        const float step = moveSpeed * Scene::fixedStep;
        const Vector2 next = way.Length() <= step ? targetPosition : place + way / way.Length() * step;
        if (next != place) Step(next);
    }

    FIELDS(Easter6_Rabbit, moveStep, moveSpeed, figure, ordersPerUnit)
    OPERATIONS(Easter6_Rabbit, MoveUp, MoveDown, MoveLeft, MoveRight)

  protected:
    void Move(Vector2 direction) {
        targetPosition = object->Position() + direction * moveStep;
        steeredAt = gameTime.now;
        Steered(direction);
    }
    virtual void Step(Vector2 next) { rb->MovePosition(next); }

    Vector2 targetPosition;

  private:
    void ShowDepth() const {
        if (figure && ordersPerUnit != 0) figure->SetOrder(int(std::lround(-object->Position().y * ordersPerUnit)));
    }
    void ShowGait(Vector2 moved) {
        constexpr float slowest = 0.2f, stillHeld = 0.1f;  // against a hedge he runs on the spot
        const bool runs = moved.Length() > slowest * Scene::fixedStep || gameTime.now - steeredAt < stillHeld;
        if (!figure) return;
        if (std::abs(moved.x) > slowest * Scene::fixedStep) figure->Flip(moved.x < 0);
        if (std::exchange(isRunning, runs) != runs) figure->Play(runs ? "run" : "idle");
    }

    Ref<Body> rb;
    Vector2 lastPlace;
    double steeredAt = -1;
    bool isRunning = false;
};

/// Runs wherever his leader is steered, also while she is stuck, and needs no body.
class Easter6_Follower : public Easter6_Rabbit {
  public:
    Ref<Easter6_Rabbit> leader;
    std::vector<Ref<Object>> hedges;  // he can't cross their colliders
    bool isContrary = false;          // runs the other way
    bool hasJoined = true;

    void Start() override {
        Easter6_Rabbit::Start();
        leader->Steered.Add(this, [this](Vector2 direction) {
            if (hasJoined && object->IsShown()) Move(isContrary ? direction * -1.0f : direction);
        });
    }
    void Join() { hasJoined = true; }
    void Leave() { hasJoined = false; }
    void FixedUpdate() override {
        if (!hasJoined) targetPosition = object->Position();
        Easter6_Rabbit::FixedUpdate();
    }

    FIELDS(Easter6_Follower, leader, hedges, isContrary, hasJoined)
    REQUIRED(Easter6_Follower, leader)
    OPERATIONS(Easter6_Follower, Join, Leave)

  protected:
    void Step(Vector2 next) override {
        const Vector2 place = object->Position(), way = (next - place) / Distance(next, place) * halfWidth;
        const Vector2 aside{-way.y, way.x};
        if (IsFree(next + way) && IsFree(next + way + aside) && IsFree(next + way - aside))
            object->SetPosition(next);
        else
            targetPosition = place;
    }

  private:
    static constexpr float halfWidth = 0.15f;

    bool IsFree(Vector2 place) const {
        return std::ranges::none_of(physics.PickAll(place), [this](const Collider* collider) {
            return std::ranges::any_of(hedges, [&](auto& hedge) { return collider->object == hedge; });
        });
    }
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
COMPONENT(Easter6_Follower, Easter6_Rabbit)
COMPONENT(Easter6_Input, PointerReader)
COMPONENT(Easter6_Egg, PickUp)
COMPONENT(LevelEvent8, StagedLevel)
