// Acts that change how a thing or a figure looks, where it stands.
#include "core/acting/by_default.h"
#include "core/acting/gesture.h"
#include "core/acts/object_act.h"
#include "core/touch/interactable.h"
#include "engine/animation/figure_names.h"
#include "engine/animation/skeleton.h"
#include "engine/graphics/picture.h"
#include "engine/scene/own.h"
#include "engine/scene/scene.h"

namespace Acting {
namespace {

class Turn : public ObjectAct {
  public:
    std::optional<float> to, by;  // degrees, counter-clockwise

    void Check(const Data& where) override {
        // The two flags are equal when both values are given or both are missing, and either case
        // is reported. Play looks at `to` first, so it would ignore a `by` beside it.
        if (to.has_value() == by.has_value()) Reader::Problem(where, "this step needs either 'to' or 'by'");
    }
    Task Play(IsCancelled isCancelled) override {
        if (!what) co_return;
        RevealIfNew();
        auto tween = to ? TurnTo(*what, *to, time) : TurnBy(*what, by.value_or(0), time);
        co_await Await(tween.Ease(ease), time, isCancelled);
    }
    FIELDS(Turn, what, to, time, ease, by, wait)
};

class Scale : public ObjectAct {
  public:
    static constexpr size_t required = 2;
    Vector2 to;

    Task Play(IsCancelled isCancelled) override {
        if (!what) co_return;
        RevealIfNew();
        co_await Await(ScaleTo(*what, to, time).Ease(ease), time, isCancelled);
    }
    FIELDS(Scale, what, to, time, ease, wait)
};

/// Multiplies the colours of everything on and below its object, so that their own are kept.
class Shade : public Component, public Surround {
  public:
    Color color;
    // Kept apart from the colour's own alpha, so that Fade and Tint can work on one Shade without
    // overwriting each other. A colour with alpha 0.5 under a fade that stands at 0.5 shows at
    // 0.25.
    float alpha = 1;

    Color Tint() const override { return color.WithAlpha(color.a * alpha); }
};

/// With all that is below it. What is hidden fades in from nothing; what has faded to 0 is hidden.
class Fade : public ObjectAct {
  public:
    // Left out, the thing fades away and ends up hidden.
    float to = 0;

    Task Play(IsCancelled isCancelled) override {
        if (!what) co_return;
        auto& shade = GetOrAdd<Shade>(*what);
        // Has to come before Reveal, while it can still be told that the thing was hidden. A thing
        // that is already shown starts from its present alpha, so a fade that begins at 0.4 goes
        // on from there without a jump.
        if (!what->IsShown() && to > 0) shade.alpha = 0;
        if (to > 0) Reveal();
        if (auto item = what->Get<BaseDraggableObject>()) item->Reappear();
        auto tween = Change(shade, "alpha", shade.alpha, to, time, [&shade](float alpha) { shade.alpha = alpha; });
        co_await Await(tween.Ease(ease), time, isCancelled, [this, &shade] {
            if (to > 0) return;
            what->Hide();
            // Hide keeps the thing out of sight from here on, so the alpha goes back to 1;
            // otherwise whatever shows it next would show something transparent.
            shade.alpha = 1;
        });
    }
    FIELDS(Fade, what, to, time, ease, wait)
};

/// Of one picture, which is neither shown nor hidden by it.
class ChangeAlphaSprite : public Act {
  public:
    static constexpr size_t required = 2;
    Ref<Renderer> spriteRenderer;
    float alphaValue = 0, durationChangeAlpha = 0.5f;

    Task Play(IsCancelled isCancelled) override {
        if (!spriteRenderer) co_return;
        const float from = spriteRenderer->Alpha();
        // The starting alpha is read once, so each frame mixes from the same base: from 1 to 0 in
        // 0.5 seconds, 0.1 seconds in gives 0.8. The renderer is checked again in each round
        // because it may go away during the wait.
        for (float passed = 0; passed < durationChangeAlpha && !isCancelled(); passed += gameTime.delta) {
            if (spriteRenderer) spriteRenderer->SetAlpha(Mix(from, alphaValue, passed / durationChangeAlpha));
            co_await NextFrame();
        }
        // The loop stops before it has written the exact goal, so that is done here. With a
        // duration of 0 the loop is skipped and this line is the whole change.
        if (spriteRenderer && !isCancelled()) spriteRenderer->SetAlpha(alphaValue);
    }
    FIELDS(ChangeAlphaSprite, spriteRenderer, alphaValue, durationChangeAlpha)
};

/// A picture appears from its middle outwards.
class FillSprite : public Act {
  public:
    Ref<Picture> fillSpriteRenderer;
    float speedFill = 0.5f;  // seconds

    // By default the list goes on while the picture fills; `wait` is among the fields, so data can
    // make it wait.
    FillSprite() { wait = false; }
    Task Play(IsCancelled isCancelled) override {
        if (!fillSpriteRenderer) return {};
        fillSpriteRenderer->reveal = Reveal::Outwards;
        // The tween runs on the picture by itself, and Pass only lets the same time go by for a
        // list that waits.
        Change(*fillSpriteRenderer, "revealed", 0, 1, speedFill,
               [picture = fillSpriteRenderer](float part) { picture->SetRevealed(part); });
        return Pass(*this, speedFill, isCancelled);
    }
    FIELDS(FillSprite, fillSpriteRenderer, speedFill, wait)
};

class Tint : public ObjectAct {
  public:
    static constexpr size_t required = 2;
    Color to;

    Task Play(IsCancelled isCancelled) override {
        if (!what) co_return;
        auto& shade = GetOrAdd<Shade>(*what);
        // Runs a share from 0 to 1 and mixes whole colours by it. The start is captured as the
        // tween is made, so a second tint sets out from the colour reached so far. The name
        // differs from the one in Fade, so that neither tween replaces the other.
        auto tween = Change(shade, "color", 0, 1, time, [&shade, from = shade.color, goal = to](float part) {
            shade.color = Mix(from, goal, part);
        });
        co_await Await(tween.Ease(ease), time, isCancelled);
    }
    FIELDS(Tint, what, to, time, ease, wait)
};

class PopIn : public ObjectAct {
  public:
    Task Play(IsCancelled isCancelled) override {
        if (!what) co_return;
        Reveal();
        // PlayGesture starts the clip at once and returns its length, which is how long the step
        // lasts. A missing clip gives 0.
        co_await Pass(*this, PlayGesture(*what, "pop"), isCancelled);
    }
    FIELDS(PopIn, what, wait)
};

/// Shrinks away and is hidden; shown again, it has its size.
class PopOut : public ObjectAct {
  public:
    Task Play(IsCancelled isCancelled) override {
        if (!what) co_return;
        TakeFromFinger();
        // Held as a local, so the lock lasts until Play ends, through both the clip and the
        // hiding.
        const InputLock lock = KeepFromFingers();
        if (auto item = what->Get<BaseDraggableObject>()) item->Reappear();
        Ref<Vanishing> vanishing = &GetOrAdd<Vanishing>(*what);
        // Cleared at the start, so that only a call back during this clip counts. If the flag is
        // set by the time the wait is over, the thing stays shown. The Ref is checked as well,
        // since the component may be gone by then.
        vanishing->isCalledBack = false;
        co_await Pass(*this, PlayGesture(*what, "vanish"), isCancelled);
        if (vanishing && !vanishing->isCalledBack) what->Hide();
    }
    FIELDS(PopOut, what, wait)
};

/// A clip of clips.yaml.
class Animate : public ObjectAct {
  public:
    static constexpr size_t required = 2;
    Clips clip;

    Task Play(IsCancelled isCancelled) override {
        if (!what) co_return;
        RevealIfNew();
        co_await Pass(*this, PlayGesture(*what, clip.Find("")), isCancelled);
    }
    FIELDS(Animate, what, clip, wait)
};

class Shake : public ObjectAct {
  public:
    Shake() { wait = false; }
    Task Play(IsCancelled isCancelled) override {
        if (what) co_await Pass(*this, Wiggle(*what), isCancelled);
    }
    FIELDS(Shake, what, wait)
};

/// Another picture in the same place, with a squash.
class Swap : public Act {
  public:
    static constexpr size_t required = 2;
    Ref<ArtRenderer> what;
    std::shared_ptr<Art> picture;

    Task Play(IsCancelled) override {
        if (!what) co_return;
        what->art = picture;
        // The returned length is not used: the step is over at once, and the squash plays on
        // during the steps that follow.
        PlayGesture(*what->object, "land");
    }
    FIELDS(Swap, what, picture)
};

/// The drawing order of a thing; its parts keep their distances to it.
class Order : public Act {
  public:
    static constexpr size_t required = 2;
    Ref<Object> what;
    int to = 0;

    Task Play(IsCancelled) override {
        if (!what) co_return;
        if (auto item = what->Get<BaseDraggableObject>()) item->PutBack();
        // A sorting group takes the order for the thing as a whole, so the orders of its parts
        // stay untouched.
        if (auto group = what->Get<SortingGroup>()) {
            group->SetOrder(to);
            co_return;
        }
        auto parts = what->GetAllBelow<Renderer>();
        // The first renderer sets the measure. Parts at 10, 12 and 9 with a goal of 50 all move by
        // 40, to 50, 52 and 49. Without any renderer there is no front to ask, and nothing to
        // move.
        const int shift = parts.empty() ? 0 : to - parts.front()->Order();
        for (auto part : parts) part->SetOrder(part->Order() + shift);
    }
    FIELDS(Order, what, to)
};

/// See PlayPose.
class Pose : public Act {
  public:
    static constexpr size_t required = 2;
    Ref<Skeleton> who;
    std::string pose;
    float time = 1.2f;

    Pose() { wait = false; }
    void CheckNames(const Data& where) const override { FigureNames(who.Get(), where).CheckAnimation(pose); }
    Task Play(IsCancelled isCancelled) override {
        if (!who) co_return;
        auto timer = PlayPose(*who, pose, time);
        // PlayPose returns an empty tween when the figure cannot play the pose; the step then ends
        // without waiting.
        if (!timer.IsRunning()) co_return;
        co_await Pass(*this, time, isCancelled);
        // When the list is cancelled, Pass returns before the time is up, and the pose would hold
        // on until its timer ran out. Completing the timer triggers its OnDone, which mixes the
        // pose away at once.
        timer.Complete();
    }
    FIELDS(Pose, who, pose, time, wait)
};

ACT(Turn)
ACT(Scale)
ACT(Fade)
ACT(ChangeAlphaSprite)
ACT(FillSprite)
ACT(Tint)
ACT(PopIn)
ACT(PopOut)
ACT(Animate)
ACT(Shake)
ACT(Swap)
ACT(Order)
ACT(Pose)

}  // namespace
}  // namespace Acting
