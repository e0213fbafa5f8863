// A burst of little rewards that scatter and then fly into a counter. One, above all views, serves them all. Its
// children are the pictures that fly.
#pragma once

#include <functional>

#include "engine/scene/description.h"

class MoneyFx : public Component {
  public:
    static inline Ref<MoneyFx> Instance;

    Ref<Object> endPos;
    float moveTime = 0.35f;
    float maxDistance = 0.35f;  // how far they scatter, in the world
    float moveUpDelayTime = 1;  // between scatter and flight

    /// The callback runs once for each of the count, as they land; with few pictures some carry more than one. A new
    /// burst lands what still flies.
    void PlayFx2(Vector2 pos, Object& target, int countHint, std::function<void()> callback);
    /// Straight to the last target, in a row.
    void PlayFx(Vector2 pos);
    void ResetFx();

    void Awake() override;

    FIELDS(MoneyFx, moveTime, maxDistance, moveUpDelayTime)

  private:
    void Fly(Object& coin, int units);
    void Land(int units);

    Vector2 firstPos;
    int flying = 0;
    std::function<void()> onLanded;
};
