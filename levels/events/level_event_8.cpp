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
        if (!OwnLevel::IsPlaying(*object)) return;
        ShowDepth();
        const Vector2 place = object->Position();
        ShowGait(place - std::exchange(lastPlace, place));
        const Vector2 way = targetPosition - place;
        const float step = moveSpeed * Scene::fixedStep;
        const Vector2 next = way.Length() <= step ? targetPosition : place + way / way.Length() * step;
        if (next != place) rb->MovePosition(next);
    }

    FIELDS(Easter6_Rabbit, moveStep, moveSpeed, figure, ordersPerUnit)

  protected:
    virtual void Move(Vector2 direction) { targetPosition = object->Position() + direction * moveStep; }

    Vector2 targetPosition;

  private:
    void ShowDepth() const {
        if (figure && ordersPerUnit != 0) figure->SetOrder(int(std::lround(-object->Position().y * ordersPerUnit)));
    }
    void ShowGait(Vector2 moved) {
        constexpr float slowest = 0.2f;
        const bool runs = moved.Length() > slowest * Scene::fixedStep;
        if (!figure) return;
        if (std::abs(moved.x) > slowest * Scene::fixedStep) figure->Flip(moved.x < 0);
        if (std::exchange(isRunning, runs) != runs) figure->Play(runs ? "run" : "idle");
    }

    Ref<Body> rb;
    Vector2 lastPlace;
    bool isRunning = false;
};

/// Hops from field to field. Whoever has joined him hops as well, each as he is made.
class Easter6_Hopper : public Easter6_Rabbit {
  public:
    std::vector<Ref<Object>> hedges;             // he can't hop across their colliders
    std::vector<Ref<Easter6_Hopper>> followers;  // in this order
    Vector2 field;                               // how far it is to the next ones
    bool isContrary = false;                     // hops the other way
    Item::StepList HopActions, BumpActions;      // the second when something is in his way

    void Start() override {
        Easter6_Rabbit::Start();
        if (figure) rest = figure->object->LocalPosition();
    }
    /// From now on he does what his leader does.
    void Join() { hasJoined = true; }
    void Leave() { hasJoined = false; }

    void FixedUpdate() override {
        Easter6_Rabbit::FixedUpdate();
        if (!OwnLevel::IsPlaying(*object)) return;
        ShowHop();
        if (next == Vector2() || gameTime.now - hoppedAt < secondsPerHop) return;
        const Vector2 direction = std::exchange(next, {});
        hoppedAt = gameTime.now;
        std::vector<Easter6_Hopper*> parade{this};
        for (auto& follower : followers)
            if (follower->hasJoined && follower->object->IsShown()) parade.push_back(&*follower);
        for (auto* one : parade) one->Hop(one->isContrary ? direction * -1.0f : direction, parade);
    }

    FIELDS(Easter6_Hopper, hedges, followers, field, isContrary, HopActions, BumpActions)
    OPERATIONS(Easter6_Hopper, Join, Leave)

  protected:
    /// Called every frame while a button is held: a tap is one hop.
    void Move(Vector2 direction) override {
        constexpr float released = 0.05f, heldLong = 0.5f;
        const bool isNew = direction != asked || gameTime.now - askedAt > released;
        asked = direction;
        askedAt = gameTime.now;
        if (isNew) pressedAt = gameTime.now;
        if (isNew || gameTime.now - pressedAt > heldLong) next = direction;
    }

  private:
    static constexpr float secondsPerHop = 0.32f;

    void Hop(Vector2 direction, const std::vector<Easter6_Hopper*>& parade) {
        const Vector2 target = targetPosition + direction * field;
        hopAt = gameTime.now;
        isInAir = true;
        bumps = !IsFree(target, parade);
        bumpsTo = direction;
        if (figure && direction.x * field.x != 0) figure->Flip(direction.x < 0);
        if (bumps) return void(Item::ActionForStepManager::DoAll(*this, BumpActions));
        targetPosition = target;
        Item::ActionForStepManager::DoAll(*this, HopActions);
    }
    bool IsFree(Vector2 target, const std::vector<Easter6_Hopper*>& parade) const {
        constexpr float near = 0.3f;
        for (auto* other : parade)
            if (other != this && Distance(other->targetPosition, target) < near) return false;
        return std::ranges::none_of(
            physics.PickAll((targetPosition + target) * 0.5f), [this](const Collider* collider) {
                return std::ranges::any_of(hedges, [&](auto& hedge) { return collider->object == hedge; });
            });
    }
    void ShowHop() {
        constexpr float height = 0.32f, bumpLength = 0.2f;
        if (!figure || !std::exchange(isInAir, gameTime.now - hopAt < secondsPerHop)) return;
        const float way = std::min(1.0f, float(gameTime.now - hopAt) / secondsPerHop), arc = 4 * way * (1 - way);
        figure->object->SetLocalPosition(rest + Vector2{0, height * arc * (bumps ? 0.3f : 1)} +
                                         (bumps ? bumpsTo * (bumpLength * arc) : Vector2()));
    }

    Vector2 next, asked, rest, bumpsTo;
    double askedAt = -1, pressedAt = -1, hoppedAt = -1, hopAt = -9;
    bool hasJoined = false, bumps = false, isInAir = false;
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
COMPONENT(Easter6_Hopper, Easter6_Rabbit)
COMPONENT(Easter6_Input, PointerReader)
COMPONENT(Easter6_Egg, PickUp)
COMPONENT(LevelEvent8, StagedLevel)
