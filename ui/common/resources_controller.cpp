/*
 * Runs three counters. Gold follows the coin event and counts through a tween. Hints rise by one
 * for each unit that MoneyFx lands. Stars close in on their target a little each frame.
 */
#include "ui/common/resources_controller.h"

#include "core/audio/audio_ctrl.h"
#include "core/player/data_ctrl.h"
#include "core/player/user_data.h"
#include "engine/scene/scene.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/sdk_util.h"
#include "ui/common/money_fx.h"
#include "ui/common/ui_extention.h"

// Gold

void ResourcesController::Initialize() {
    // Subscribes at the first call only; later calls just refresh the number.
    if (!std::exchange(isInitialized, true)) DataCtrl::OnAddCoin.Add(this, &ResourcesController::SetCoinText);
    UpdateDisplay();
}

void ResourcesController::UpdateDisplay() { Write(GameRes::getRes(RES_type::GOLD, 0)); }

void ResourcesController::SetCoinText(int startValue, int endValue, float delayTime, Ref<Object>) {
    constexpr float countSeconds = 0.5f, flightSeconds = 1.5f;
    // The former count is finished first, so that two tweens never write the same label.
    tween.Complete();
    tween = Change(*this, "gold", float(startValue), float(endValue), countSeconds,
                   [this](float value) { Write(std::llround(value)); });
    // Earning with a delayTime of 0.5 starts to count after 2 seconds; going from 150 to 100
    // starts at once.
    tween.Delay(endValue < startValue ? 0 : delayTime + flightSeconds);
}

void ResourcesController::Write(int64_t value) {
    UIExtention::SetValue(coinText.Get(), SdkUtil::convertMoneyToString(value));
}

COMPONENT(ResourcesController, Component)

// Hints

void UIResourceHints::Show() {
    countHint = UserData::HintPoints();
    Write();
}
void UIResourceHints::AddHint() {
    // If 3 are shown, 5 are stored and Show runs during the flight, the number is 5 already and
    // the landings leave it there.
    countHint = std::min(countHint + 1, UserData::HintPoints());  // it may have been shown anew on the way
    Write();
}
void UIResourceHints::FlyIn(Vector2 from, int hints, const char* sound) {
    auto land = [self = Ref(this), sound] {
        // The counter may be gone when a coin lands; the sound is still played.
        if (self) self->AddHint();
        if (sound) AudioCtrl::Instance().PlayUIOneShot(sound, 0.75f);
    };
    MoneyFx::Instance->PlayFx2(from, *hintsImg->object, hints, land);
}
void UIResourceHints::Write() { UIExtention::SetValue(starsText.Get(), std::to_string(countHint)); }

COMPONENT(UIResourceHints, Component)

// Stars

void UIResourceStars::Awake() {
    targetValue = UserData::TotalStars();
    UserData::OnChangeUserStars.Add(this, &UIResourceStars::SetValue);
}

void UIResourceStars::SetValue(int newTargetValue) {
    targetValue = newTargetValue;
    timer = 0;
}

/// Without any star there is nothing to wait for: the bar is full.
void UIResourceStars::OnEnable() {
    timer = 0;
    SetFill(targetValue ? float(currentValue) / float(targetValue) : 1);
}

void UIResourceStars::Update() {
    if (currentValue == targetValue) return;
    timer += gameTime.delta;
    // The step is cut to a whole number: 10 missing stars at timer 0.25 add 2, and a single one
    // adds nothing until the timer reaches 1. From then on the whole rest is taken, so the count
    // cannot stall.
    currentValue += int(float(targetValue - currentValue) * std::clamp(timer, 0.0f, 1.0f));
    SetFill(targetValue ? float(currentValue) / float(targetValue) : 1);
    UIExtention::SetValue(starsText.Get(), std::to_string(currentValue));
}

void UIResourceStars::SetFill(float part) {
    if (starFillImg) starFillImg->SetAmount(part);
}

COMPONENT(UIResourceStars, Component)
