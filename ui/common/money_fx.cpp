/*
 * Plays a burst of rewards in two stages: the coins scatter, then fly to the target and pay their
 * units through the callback. PlayFx2 starts it, Fly chains the second stage, and Land pays. The
 * units not yet paid are kept in flying, which a new burst settles first.
 */
#include "ui/common/money_fx.h"

#include "engine/animation/tween.h"
#include "engine/base/random.h"

void MoneyFx::Awake() {
    Instance = this;
    if (!object->Children().empty()) firstPos = object->Children()[0]->LocalPosition();
    for (auto& coin : object->Children()) coin->Hide();
}

void MoneyFx::ResetFx() {
    for (auto& coin : object->Children()) coin->SetLocalPosition(firstPos);
}

void MoneyFx::PlayFx2(Vector2 pos, Object& target, int countHint, std::function<void()> callback) {
    Land(flying);
    for (auto& coin : object->Children()) {
        // These units were just landed above, so an old tween must not finish and land them again.
        StopTweens(*coin);
        coin->Hide();
    }
    endPos = &target;
    flying = countHint;
    onLanded = std::move(callback);
    object->SetPosition(pos);
    ResetFx();
    int coins = std::min(countHint, int(object->Children().size()));
    for (int i = 0; i < coins; ++i) {
        auto& coin = *object->Children()[size_t(i)];
        // The remainder goes to the first coins: 7 units on 3 coins give 3, 2 and 2. With a count
        // of 0 the loop never divides.
        int units = countHint / coins + (i < countHint % coins);
        Vector2 away = {RandomFloat(-maxDistance, maxDistance), RandomFloat(-maxDistance, maxDistance)};
        coin.Show();
        MoveTo(coin, coin.Position() + away, moveTime * 0.5f)
            .Delay(0.05f * float(i))
            .Ease(Ease::InOutCubic)
            .OnDone(this, [this, &coin, units] { Fly(coin, units); });
    }
}

void MoneyFx::Fly(Object& coin, int units) {
    auto land = [this, &coin, units] {
        coin.Hide();
        Land(units);
    };
    // Without a target the units are still paid, only at once.
    if (!endPos) return land();
    MoveTo(coin, endPos->Position(), moveTime).Delay(moveUpDelayTime).Ease(Ease::InOutCubic).OnDone(this, land);
}

void MoneyFx::Land(int units) {
    flying -= units;
    // Works on a copy, because a callback may start a new burst that replaces onLanded.
    for (auto call = onLanded; call && units > 0; --units) call();
}

void MoneyFx::PlayFx(Vector2 pos) {
    object->SetPosition(pos);
    ResetFx();
    if (!endPos) return;
    float delay = 0;
    for (auto& coin : object->Children()) {
        MoveTo(*coin, endPos->Position(), moveTime).Delay(delay).Ease(Ease::InOutCubic);
        delay += 0.09f;
    }
}

COMPONENT(MoneyFx, Component)
