// Acts that take a thing or a figure from one place to another.
#include "core/acting/gesture.h"
#include "core/acting/place.h"
#include "core/acts/object_act.h"
#include "core/touch/interactable.h"
#include "engine/animation/figure_names.h"
#include "engine/animation/skeleton.h"
#include "engine/base/random.h"
#include "engine/scene/own.h"
#include "engine/scene/scene.h"

namespace Acting {
namespace {

/// Stands between an attached thing and what carries it.
class Holder : public Component {
  public:
    Ref<Object> home;  // the thing's parent before
};

void Release(Object& thing) {
    auto holder = thing.Parent() ? thing.Parent()->Get<Holder>() : nullptr;
    if (!holder || !holder->home) return;
    ClipPose::Beneath([&] { thing.SetParent(*holder->home); });
    holder->object->Destroy();
    for (auto item : thing.GetAllBelow<BaseDraggableObject>()) item->TakeOrigin();
}

/// Figures are drawn looking to the right.
void FaceTowards(const Object& who, Vector2 place) {
    constexpr float straightAhead = 0.05f;
    auto figure = who.GetBelow<Skeleton>();
    const float way = place.x - who.Position().x;
    if (figure && std::abs(way) > straightAhead) figure->flip = (way < 0) != (figure->object->WorldScale().x < 0);
}

/// Where a thing is sent. `home` is where the scene has put it, and moves along with what it stands on.
class Goal : public Place {
  public:
    bool isHome = false;

    void Read(Reader& reader, const Data& data) {
        const bool isList = data.kind == Data::List && data.items.size() == 3;
        isHome = (isList ? data.items[0] : data).text == "home";
        if (!isHome) return Place::Read(reader, data);
        isSet = true;
        if (!isList) return;
        ReadValue(reader, data.items[1], offset.x);
        ReadValue(reader, data.items[2], offset.y);
    }
    /// While the scene is read, and everything is still where it was put.
    void Settle(const Object& thing) {
        if (!isHome) return;
        object = thing.Parent();
        origin = thing.LocalPosition();
    }
    FIELDS(Goal, object, bone, offset, isSet, origin, isHome)
};

class Travel : public ObjectAct {
  public:
    Goal to;
    std::optional<Vector2> by;  // in place of `to`: from where it is

    Travel() { time = -1; }  // by the distance
    void Check(const Data& where) override {
        if (to.isSet == by.has_value()) Reader::Problem(where, "this step needs either 'to' or 'by'");
        if (what) to.Settle(*what);
    }

  protected:
    const Object& Frame() const { return FrameOf(*what, *stage); }

    /// Takes the thing out of a finger or a hand, and shows it, unless it only moves on from where it was hidden.
    /// Returns its goal in the world.
    Vector2 Depart() const {
        TakeFromFinger();
        auto item = what->Get<BaseDraggableObject>();
        if (auto letGoAt = item && !by ? item->JustLetGoAt() : std::nullopt) what->SetPosition(*letGoAt);
        Release(*what);
        by ? RevealIfNew() : Reveal();
        if (!by) return to.In(Frame());
        Vector2 from;
        ClipPose::Beneath([&] { from = what->Position(); });
        return from + Frame().World().Direction(*by);
    }
    /// As authored, or else what the way takes at `speed` units a second.
    float SecondsTo(Vector2 goal, float speed) const {
        constexpr float shortest = 0.35f;
        return time >= 0 ? time : std::max(shortest, Distance(what->Position(), goal) / speed);
    }
    Task Go(Tween tween, float seconds, IsCancelled isCancelled, std::function<void()> atGoal = {}) {
        auto arrive = [this, atGoal] {
            if (auto item = what->Get<BaseDraggableObject>()) item->PutBack();
            if (atGoal) atGoal();
        };
        return Await(tween, seconds, isCancelled, arrive, KeepFromFingers());
    }
};

class Move : public Travel {
  public:
    std::vector<Place> via;

    Task Play(IsCancelled isCancelled) override {
        if (!what) co_return;
        const Vector2 goal = Depart();
        const float seconds = SecondsTo(goal, 4);
        std::vector<Vector2> way;
        for (auto& place : via) way.push_back(place.In(Frame()));
        way.push_back(goal);
        auto tween = via.empty() ? MoveTo(*what, goal, seconds) : MoveAlongCurve(*what, way, seconds);
        co_await Go(tween.Ease(ease), seconds, isCancelled);
    }
    FIELDS(Move, what, to, time, ease, by, via, wait)
};

/// In an arc, and lands with a squash.
class Fly : public Travel {
  public:
    std::optional<float> height;
    std::optional<Vector2> scale;  // that it has when it lands
    float spin = 0;                // degrees on the way
    bool lands = true;

    Task Play(IsCancelled isCancelled) override {
        if (!what) co_return;
        const Vector2 goal = Depart();
        const float seconds = SecondsTo(goal, 6), distance = Distance(what->Position(), goal);
        if (scale) ScaleTo(*what, *scale, seconds);
        if (spin != 0) TurnBy(*what, spin, seconds).Ease(Ease::Linear);
        auto tween = JumpTo(*what, goal, height.value_or(0.3f + distance / 5), 1, seconds);
        co_await Go(tween, seconds, isCancelled, [this] {
            if (lands) PlayGesture(*what, "land");
        });
    }
    FIELDS(Fly, what, to, time, height, by, scale, spin, lands, wait)
};

/// In small jumps; on the spot where it is given no place.
class Hop : public Travel {
  public:
    int hops = 0;  // 0: about one a unit
    float height = 0.45f;

    void Check(const Data& where) override {
        if (!to.isSet && !by) by = Vector2();
        Travel::Check(where);
    }
    Task Play(IsCancelled isCancelled) override {
        if (!what) return {};
        return by == Vector2() ? HopOnTheSpot(isCancelled) : HopAway(isCancelled);
    }
    FIELDS(Hop, what, to, time, hops, height, by, wait)

  private:
    float SecondsFor(int count) const { return time >= 0 ? time : float(count) * 0.32f; }

    Task HopAway(IsCancelled isCancelled) {
        const Vector2 goal = Depart();
        const int count = hops > 0 ? hops : std::max(1, int(std::round(Distance(what->Position(), goal))));
        const float seconds = SecondsFor(count);
        FaceTowards(*what, goal);
        co_await Go(JumpTo(*what, goal, height, count, seconds), seconds, isCancelled,
                    [this] { PlayGesture(*what, "land"); });
    }
    /// What is on its way gets there all the same, and what is carried stays in the hand.
    Task HopOnTheSpot(IsCancelled isCancelled) {
        const int count = std::max(1, hops);
        RevealIfNew();
        if (isCancelled()) co_return;
        PlayHop(*what, height, count, SecondsFor(count));
        co_await Pass(*this, SecondsFor(count), isCancelled);
        if (!what) co_return;
        if (auto item = what->Get<BaseDraggableObject>(); item && !item->IsBeingDragged()) item->PutBack();
        PlayGesture(*what, "land");
    }
};

/// Turns to its goal, plays its gait on the way, and stands again.
class Walk : public Travel {
  public:
    std::string pose = "walk", then = "idle";
    std::optional<Vector2> scale;  // on arrival: smaller further back

    void Check(const Data& where) override {
        Travel::Check(where);
        if (what && !what->GetBelow<Skeleton>())
            Reader::Problem(where, "'" + what->name + "' is no character: let it Hop or Move");
    }
    void CheckNames(const Data& where) const override {
        if (!what) return;
        for (auto& name : {pose, then}) FigureNames(what->GetBelow<Skeleton>(), where).CheckAnimation(name);
    }
    Task Play(IsCancelled isCancelled) override {
        Ref<Skeleton> figure = what ? what->GetBelow<Skeleton>() : nullptr;
        if (!figure) co_return;
        const Vector2 goal = Depart();
        const float seconds = SecondsTo(goal, speed);
        FaceTowards(*what, goal);
        figure->Play(pose);
        if (scale) ScaleTo(*what, *scale, seconds).Ease(Ease::Linear);
        co_await Go(MoveTo(*what, goal, seconds).Ease(Ease::Linear), seconds, isCancelled, [this, figure] {
            if (figure) figure->Play(then);
        });
    }
    FIELDS(Walk, what, to, time, by, pose, then, scale, wait)

  protected:
    float speed = 1.8f;
};

class Run : public Walk {
  public:
    Run() {
        pose = "run";
        speed = 4;
    }
    FIELDS(Run, what, to, time, by, pose, then, scale, wait)
};

class Face : public Act {
  public:
    static constexpr size_t required = 2;
    Ref<Skeleton> who;
    Place to;

    Task Play(IsCancelled) override {
        if (who) FaceTowards(*who->object, to.In(FrameOf(*who->object, *stage)));
        co_return;
    }
    FIELDS(Face, who, to)
};

/// Glides to a bone or a thing and goes with it from then on, until it is detached or sent elsewhere.
class Attach : public Travel {
  public:
    static constexpr size_t required = 2;
    bool turns = false;  // with the bone
    bool stays = false;  // where it is now, without gliding

    Attach() { time = 0.25f; }
    void Check(const Data& where) override {
        if (!to.object) return Reader::Problem(where, "a thing is attached to an object or a bone");
        if (what && to.object->IsInside(*what)) Reader::Problem(where, "a thing cannot be attached to itself");
    }
    Task Play(IsCancelled isCancelled) override {
        if (!what || !to.object) co_return;
        Depart();
        auto& holder = MakeHolder();
        Vector2 local;
        ClipPose::Beneath([&] {  // in the middle of a gesture, size and place at rest count
            const Vector2 goal = to.In(Frame());
            what->SetParent(holder);
            local = stays ? what->LocalPosition() : holder.World().Inverse() * goal;
        });
        const float seconds = stays ? 0 : time;
        co_await Go(MoveLocalTo(*what, local, seconds).Ease(ease), seconds, isCancelled);
    }
    FIELDS(Attach, what, to, time, turns, stays, wait)

  private:
    Object& MakeHolder() const {
        auto holder = std::make_unique<Object>("(holder)");
        holder->Add<Holder>().home = what->Parent();
        if (!to.bone.empty()) {
            auto& follower = holder->Add<BoneFollower>();
            follower.skeleton = to.object->Get<Skeleton>();
            follower.bone = to.bone;
            follower.turns = turns;
        }
        return to.object->Adopt(std::move(holder));
    }
};

class Detach : public Act {
  public:
    Ref<Object> what;

    Task Play(IsCancelled) override {
        if (what) Release(*what);
        co_return;
    }
    FIELDS(Detach, what)
};

/// Things change places, in depth as well, two at a time. The first of them takes part in every other exchange.
class Mix : public Act {
  public:
    std::vector<Ref<Object>> things;
    int times = 1;
    float time = 0.5f;  // of each

    void Check(const Data& where) override {
        if (things.size() < 2) Reader::Problem(where, "it takes two things to change places");
    }
    Task Play(IsCancelled isCancelled) override {
        const int last = int(things.size()) - 1;
        for (int i = 0; i < times && last > 0 && !isCancelled(); i++) {
            const int one = i % 2 == 0 ? 0 : RandomInt(0, last), other = (one + RandomInt(1, last)) % (last + 1);
            Exchange(things[size_t(one)].Get(), things[size_t(other)].Get());
            co_await Pass(*this, time, isCancelled);
        }
    }
    FIELDS(Mix, things, times, time, wait)

  private:
    /// Within what they stand in, which may move or be zoomed meanwhile.
    void Exchange(Object* one, Object* other) const {
        if (!one || !other) return;
        const size_t order = one->SiblingIndex();
        one->SetSiblingIndex(other->SiblingIndex());
        other->SetSiblingIndex(order);
        const Vector2 place = one->LocalPosition();
        MoveLocalTo(*one, other->LocalPosition(), time).Ease(Ease::InOutQuad);
        MoveLocalTo(*other, place, time).Ease(Ease::InOutQuad);
    }
};

ACT(Move)
ACT(Fly)
ACT(Hop)
ACT(Walk)
ACT(Run)
ACT(Face)
ACT(Attach)
ACT(Detach)
ACT(Mix)

}  // namespace
}  // namespace Acting
