// Base of the many processors that change one value of something and can put back what it was.
//
//     class SetSpriteProcessor : public ChangeProcessor<SpriteOf> {
//       public:
//         Ref<ArtRenderer> spriteRenderer;
//         std::shared_ptr<Art> sprite;
//         FIELDS(SetSpriteProcessor, spriteRenderer, sprite)
//       protected:
//         ArtRenderer* Changed() const override { return spriteRenderer.Get(); }
//         std::optional<std::shared_ptr<Art>> Wanted(ArtRenderer&) const override { return sprite; }
//     };
//
// The value is described once by a traits struct: its owner, and how it is read, written and, where it takes time,
// tweened.
#pragma once

#include <optional>

#include "core/acting/processor.h"
#include "engine/animation/tween.h"
#include "engine/scene/own.h"

namespace Processable {

template <class Property>
class ChangeProcessor : public Processor {
  public:
    using Target = typename Property::Target;
    using Value = typename Property::Value;

    void Initialize() override {
        if (auto target = Changed()) origin = Property::Get(*target);
    }
    void Do() override {
        auto target = Changed();
        if (!target) return;
        if (!origin) Initialize();
        if (auto wanted = Wanted(*target)) Go(*target, *wanted, Seconds());
    }
    void Undo() override {
        if (auto target = Changed(); target && origin) Go(*target, *origin, TakesTimeBack() ? Seconds() : 0);
    }

  protected:
    /// Null when there is no target.
    virtual Target* Changed() const = 0;
    virtual std::optional<Value> Wanted(Target& target) const = 0;
    virtual float Seconds() const { return 0; }
    virtual ::Ease Easing() const { return {}; }
    virtual bool TakesTimeBack() const { return false; }

    std::optional<Value> origin;

  private:
    /// The previous change may still be running.
    void Go(Target& target, const Value& value, float seconds) {
        moving.Stop();
        if constexpr (requires { Property::Move(target, value, seconds); }) {
            if (seconds > 0) {
                moving = Property::Move(target, value, seconds).Ease(Easing());
                return;
            }
        }
        Property::Set(target, value);
    }

    Tween moving;
};

}  // namespace Processable
