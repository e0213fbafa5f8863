// EventHallowen/Level18: A rabbit that runs after a carrot wherever it is dragged, and takes the eggs on its way. One
// egg has to be dug up.
#include <algorithm>
#include <optional>

#include "core/audio/audio_ctrl.h"
#include "core/items/item_bases.h"
#include "core/level/own_level.h"
#include "engine/animation/animator.h"
#include "engine/animation/skeleton.h"
#include "engine/animation/tween.h"
#include "engine/graphics/particles.h"
#include "engine/physics/body.h"
#include "engine/scene/scene.h"
#include "levels/events/easter_level.h"
#include "levels/events/pick_up.h"

namespace DragDrop {

static Vector2 ClampInto(const Renderer& box, Vector2 place) {
    const Rect bounds = box.Bounds();
    return {std::clamp(place.x, bounds.min.x, bounds.max.x), std::clamp(place.y, bounds.min.y, bounds.max.y)};
}

// The rabbit

/// How he looks. His own collider is what stones ask for.
class RabbitImg_lv3 : public Component {
  public:
    Ref<Skeleton> skeletonAnimation;

    void SetAniMove() { skeletonAnimation->Play("move"); }
    void SetAniIdle() { skeletonAnimation->Play("idle"); }
    void SetAniSmile() { skeletonAnimation->PlayToEnd("cuoi"); }
    void FlipX(bool flipped) { skeletonAnimation->Flip(flipped); }
    void SetOrderInLayer(int order) { skeletonAnimation->SetOrder(order); }
    /// Bobs for ever.
    void PlayAnimation() {
        constexpr float height = 0.5f, seconds = 0.5f;
        StopTweens(*object);
        MoveYTo(*object, object->Position().y + height, seconds)
            .Ease(Ease::InOutSine)
            .Loops(-1, LoopKind::BackAndForth);
    }

    FIELDS(RabbitImg_lv3, skeletonAnimation)
    REQUIRED(RabbitImg_lv3, skeletonAnimation)
    OPERATIONS(RabbitImg_lv3, SetAniMove, SetAniIdle, SetAniSmile, FlipX, SetOrderInLayer, PlayAnimation)
};

/// His body: runs to the last place it was called to, as far as stones let it.
class Rabbit_event_lv3 : public Component {
  public:
    float speed = 1;
    float stopDistance = 0.5f;  // from there he jumps to his goal
    Ref<RabbitImg_lv3> rabbitImg;
    Ref<Renderer> boundingBox;
    Item::StepList BumpActions;  // he has run into a stone
    float recoil = 0;            // so far it throws him back when he does not get past it, and he lies down

    void Awake() override {
        rb = Get<Body>();
        rb->freezeRotation = true;
    }
    void ChangePos(Vector2 place) {
        GetUp();
        goal = ClampInto(*boundingBox, place);
        if (Distance(*goal, object->Position()) < stopDistance) Stop();
    }
    void GetUp() {
        if (!std::exchange(isThrownBack, false)) return;
        StopTweens(*object);
        rabbitImg->SetAniMove();
    }
    void Update() override {
        if (!goal) return;
        if (!OwnLevel::IsPlaying(*object)) return Rest();
        const Vector2 way = *goal - object->Position();
        if (way.Length() < stopDistance) {
            object->SetPosition(*goal);
            return Stop();
        }
        if (way.x != 0) rabbitImg->FlipX(way.x < 0);
        rb->velocity = way / way.Length() * speed;
    }
    /// Head over ears into a stone, and again as long as it stops him. He slips past one that he only brushes.
    void OnCollisionEnter(Collider& stone) override {
        if (goal && IsInTheWay(stone)) Bump();
    }
    void FixedUpdate() override {
        constexpr float slowest = 0.2f, longStill = 0.3f;
        const Vector2 place = object->Position();
        const float pace = Distance(std::exchange(lastPlace, place), place) / (speed * Scene::fixedStep);
        secondsStill = goal && OwnLevel::IsPlaying(*object) && pace < slowest ? secondsStill + Scene::fixedStep : 0;
        if (secondsStill > longStill) Bump();
    }

    FIELDS(Rabbit_event_lv3, speed, stopDistance, rabbitImg, boundingBox, BumpActions, recoil)
    REQUIRED(Rabbit_event_lv3, rabbitImg, boundingBox)

  private:
    bool IsInTheWay(const Collider& stone) const {
        constexpr int steps = 40;
        const Vector2 place = object->Position();
        for (int i = 0; i <= steps; ++i)
            if (stone.Contains(place + (*goal - place) * (float(i) / steps))) return true;
        return false;
    }
    /// He may touch it at every leap, but is hurt only now and then.
    void Bump() {
        constexpr float seconds = 4;
        if (!OwnLevel::IsPlaying(*object)) return;
        if (recoil > 0) ThrowBack();
        if (BumpActions.empty() || gameTime.now < painless) return;
        painless = gameTime.now + seconds;
        AudioCtrl::Instance().PlayOneShot("thud");
        Item::ActionForStepManager::DoAll(*this, BumpActions);
    }
    /// So that one sees what stood in his way.
    void ThrowBack() {
        constexpr float seconds = 0.3f;
        const Vector2 place = object->Position(), way = *goal - place;
        Stop();
        secondsStill = 0;
        isThrownBack = true;
        rabbitImg->SetAniIdle();
        rabbitImg->FlipX(place.x > boundingBox->Bounds().Center().x);  // lies with his head in view
        MoveTo(*object, ClampInto(*boundingBox, place - way / way.Length() * recoil), seconds).Ease(Ease::OutQuad);
    }
    void Rest() { rb->velocity = {}; }
    void Stop() {
        goal.reset();
        Rest();
    }

    Ref<Body> rb;
    std::optional<Vector2> goal;
    Vector2 lastPlace;
    float secondsStill = 0;
    bool isThrownBack = false;
    double painless = 0;  // until then
};

/// Sounds at every leap of an animation.
class SpineSoundTrigger : public Component {
  public:
    Ref<Skeleton> skeletonAnimation;

    void Start() override {
        skeletonAnimation->onEvent.Add(this, [](const std::string& event) {
            if (event == "jump") AudioCtrl::Instance().PlayOneShot("rabbit jumping");
        });
    }

    FIELDS(SpineSoundTrigger, skeletonAnimation)
    REQUIRED(SpineSoundTrigger, skeletonAnimation)
};

/// In front of it he hides the stone, behind it the stone hides him. Its trigger lies along its foot.
class Stone_event_lv3 : public Component {
  public:
    void OnTriggerStay(Collider& other) override { PutRabbit(other, 57); }
    void OnTriggerExit(Collider& other) override { PutRabbit(other, 50); }

  private:
    static void PutRabbit(const Collider& other, int order) {
        if (auto rabbit = other.object->Get<RabbitImg_lv3>()) rabbit->SetOrderInLayer(order);
    }
};

// What is dragged

class Drag_event_lv3 : public Item::ItemDragBase {};

/// Stays wherever it is let go. The finger holds its spot on the ground, above which it hangs.
class Carrot_event_lv3 : public Drag_event_lv3 {
  public:
    Ref<Rabbit_event_lv3> rabbit;
    Ref<RabbitImg_lv3> rabbitImg;
    Ref<Renderer> boundingBox;
    Ref<Object> hanging;  // what is seen above the spot
    float reach = 0;      // with the rabbit so near,
    float lift = 0;       // it hangs so much higher,
    Ref<Collider> grip;   // and can be taken here, too

    void BeginDrag() override {
        Drag_event_lv3::BeginDrag();
        rabbitImg->SetAniMove();
        pressedAt.reset();
        isPulled = false;
    }
    void SetPosition(Vector2 position) override {
        constexpr float longestTap = 0.3f;
        if (!pressedAt) pressedAt = position;
        isPulled |= Distance(position, *pressedAt) > longestTap;
        if (!isPulled) return;
        const Vector2 place = ClampInto(*boundingBox, position);
        Drag_event_lv3::SetPosition(place);
        TakeOrigin();
        rabbit->ChangePos(place);
    }
    void Update() override {
        constexpr float speed = 4;
        if (!hanging) return;
        const bool isReached = !IsBeingDragged() && OwnLevel::IsPlaying(*object) &&
                               Distance(rabbit->object->Position(), object->Position()) < reach;
        const Vector2 place = hanging->LocalPosition();
        const float way = (isReached ? lift : 0) - place.y, step = speed * gameTime.delta;
        const float rise = std::clamp(way, -step, step);
        hanging->SetLocalPosition({place.x, place.y + rise});
        Get<Collider>()->offset.y += rise;
        if (grip) grip->SetEnabled(isReached);
    }

    FIELDS(Carrot_event_lv3, rabbit, rabbitImg, boundingBox, hanging, reach, lift, grip)
    REQUIRED(Carrot_event_lv3, rabbit, rabbitImg, boundingBox)

  private:
    std::optional<Vector2> pressedAt;
    bool isPulled = false;
};

// What he takes

class PickItem_event_lv3 : public PickUp {
  protected:
    bool IsTakenBy(const Object& toucher) const override { return toucher.Get<Rabbit_event_lv3>() != nullptr; }
};

/// A mound that sinks and gives way to what was buried in it. Whatever is dropped on it starts the dig.
class Drop_event_lv3 : public Item::ItemDropBase {
  public:
    Ref<Object> activeObj;  // the buried thing
    Ref<Object> shovel;
    Ref<Animator> shovelAnimator;
    Ref<Particles> shovelFx;

    void Initialize(Level&) override { activeObj->Hide(); }
    void OnRefused(BaseDraggableObject&) override { Dig(); }

    FIELDS(Drop_event_lv3, activeObj, shovel, shovelAnimator, shovelFx)
    REQUIRED(Drop_event_lv3, activeObj, shovel, shovelAnimator, shovelFx)

  protected:
    void OnMatch(Item::NumberedDrag&) override { Dig(); }

  private:
    Task Dig() {
        constexpr float digSeconds = 1.5f, sinkSeconds = 0.5f;
        if (std::exchange(isDug, true)) co_return;
        shovel->Show();
        shovelFx->object->Show();
        shovelAnimator->SetBool("do", true);
        co_await Seconds(digSeconds);
        shovel->Hide();
        shovelFx->object->Hide();
        co_await MoveYTo(*object, activeObj->Position().y, sinkSeconds).Ease(Ease::Linear);
        activeObj->Show();
        object->Hide();
    }

    bool isDug = false;
};

/// Called by the shovel's animation at every stroke.
class PlayFxEvent_lv3 : public Component {
  public:
    Ref<Particles> fx;

    void PlayFx() {
        fx->Play();
        AudioCtrl::Instance().PlayOneShot("shovel");
    }

    FIELDS(PlayFxEvent_lv3, fx)
    REQUIRED(PlayFxEvent_lv3, fx)
    OPERATIONS(PlayFxEvent_lv3, PlayFx)
};

// The level

class LevelEventLv3 : public EasterLevel {
  public:
    Ref<RabbitImg_lv3> rabbitImg_Lv;
    HintOrder ListedHints() const override { return InOrder(itemDrops, itemTaps); }

    FIELDS(LevelEventLv3, rabbitImg_Lv)
    REQUIRED(LevelEventLv3, rabbitImg_Lv)

  protected:
    void OnWinning() override { rabbitImg_Lv->SetAniSmile(); }
    void OnLost() override {
        rabbitImg_Lv->SetAniIdle();
        if (auto first = object->GetBelow<PickItem_event_lv3>()) first->PassHint();
    }
};

}  // namespace DragDrop

COMPONENT(DragDrop::RabbitImg_lv3, Component)
COMPONENT(DragDrop::Rabbit_event_lv3, Component)
COMPONENT(DragDrop::SpineSoundTrigger, Component)
COMPONENT(DragDrop::Stone_event_lv3, Component)
COMPONENT(DragDrop::Drag_event_lv3, Item::ItemDragBase)
COMPONENT(DragDrop::Carrot_event_lv3, DragDrop::Drag_event_lv3)
COMPONENT(DragDrop::PickItem_event_lv3, PickUp)
COMPONENT(DragDrop::Drop_event_lv3, Item::ItemDropBase)
COMPONENT(DragDrop::PlayFxEvent_lv3, Component)
COMPONENT(DragDrop::LevelEventLv3, DragDrop::LevelDragDrop)
