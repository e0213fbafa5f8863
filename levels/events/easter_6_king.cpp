// EventHallowen/Level21: The king who runs behind the rabbit, and later away from him.
#include <algorithm>
#include <cmath>
#include <vector>

#include "core/acting/action_for_step.h"
#include "core/level/own_level.h"
#include "engine/animation/skeleton.h"
#include "engine/base/log.h"
#include "engine/scene/scene.h"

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

COMPONENT(Easter6_King, Component)
