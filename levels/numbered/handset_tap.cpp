#include "levels/numbered/handset_tap.h"

#include <functional>

#include "core/items/pressable.h"
#include "core/touch/reactions.h"
#include "engine/animation/tween.h"
#include "engine/scene/own.h"

namespace {

/// Reads the finger while the level's input is off.
class HandsetFinger : public Pressable {
  public:
    std::function<void()> onPress;

  protected:
    void Pressed(Vector2) override {
        SetEnabled(false);
        onPress();
    }
};

}  // namespace

void HandsetTap::OnEnable() {
    constexpr float rise = 2, seconds = 1;
    PlainTap::OnEnable();
    if (!IsHandset()) return;
    Object& handset = *object->Children().front();
    const Vector2 place = handset.LocalPosition();
    handset.SetLocalPosition(place - Vector2{0, rise});
    MoveLocalYTo(handset, place.y, seconds);

    inHand = InputLock::OnScene(*object);
    object->tag = "Player";  // the dispatcher passes it by: the press that turns input on again is not also a tap
    auto& finger = GetOrAdd<HandsetFinger>(*object);
    finger.onPress = [this] {
        wasUsed = true;
        OnPress();
        Acting::AnswerUse(*object);
    };
    finger.SetEnabled(true);
}

void HandsetTap::OnDisable() {
    LetPlay();
    PlainTap::OnDisable();
}
