#include "ui/rewards/ui_popup_lucky_plinko.h"

#include <algorithm>

#include "core/davir_game_ctrl.h"
#include "core/player/user_data.h"
#include "engine/animation/tween.h"
#include "engine/platform/device.h"
#include "engine/scene/template.h"
#include "engine/screen/display.h"
#include "sdk/analytics/log_event_manager.h"
#include "sdk/foundation/game_res.h"
#include "ui/common/ui_extention.h"
#include "ui/common/ui_sounds.h"

static constexpr int ballsADay = 5, ballsToFever = 10, pauseSeconds = 300;

static Setting<int> day_ingame{"day_ingame", 0};  // of the last refill
static Setting<int> countSpin{"countSpin", ballsADay};
static Setting<int> countSpinByAds{"countSpinByAds", ballsADay};
static Setting<int> countdownTime{"countdownTime", 0};  // second of the day
static Setting<int> isCountdown{"isCountdown", 1};
static Setting<int> countSpinSpencial{"countSpinSpencial", 0};
static Setting<bool> isAdBallOwed{"plinko_ad_ball_owed", false};  // its ad was watched, but it has not landed

struct UIPopupLuckyPlinko::Ball {
    const char *action, *place;  // as logged, when it drops and when it pays
    Setting<int>* counter;       // that it is taken from, or none
    Ref<Image> UIPopupLuckyPlinko::*look;
};
const UIPopupLuckyPlinko::Ball UIPopupLuckyPlinko::freeBall{"click_spawn_ball_lucky_plinko", "lucky_plinko", &countSpin,
                                                            &UIPopupLuckyPlinko::freeLook};
const UIPopupLuckyPlinko::Ball UIPopupLuckyPlinko::adBall{
    "click_spawn_ball_lucky_plinko_buy_ads", "lucky_plinko_by_ads", &countSpinByAds, &UIPopupLuckyPlinko::adLook};
const UIPopupLuckyPlinko::Ball UIPopupLuckyPlinko::feverBall{
    "click_spawn_ball_special_lucky_plinko", "lucky_plinko_special", nullptr, &UIPopupLuckyPlinko::feverLook};

static bool IsFever() { return countSpinSpencial >= ballsToFever; }

// Opening and leaving

void UIPopupLuckyPlinko::Show(std::function<void()> onClose) {
    OfferPopup::Show(std::move(onClose));
    LogInGame::LogEventManager::LogPlayerAction("click_lucky_plinko", -1);
    uiCtrl->DeactivateAllScreen();
    auto board = Instantiate("views/Event/LuckyPlinko.yaml", *DavirGameCtrl::Instance->LevelCtrl->object);
    luckyPlinkoCrl = board->Get<LuckyPlinkoCrl>();
    falling = nullptr;
    ShowCamera();
    uiResourceHints->Show();
    iconBall->object->Hide();
    ShowBalls();
    CheckSpinSpecial();
    fillSpecial->SetAmount(float(countSpinSpencial) / ballsToFever);
    EnableButton(true);
}

/// Narrow screens show more height, so that the whole board is seen.
void UIPopupLuckyPlinko::ShowCamera() {
    constexpr float size = 5.5f;
    auto& camera = *DavirGameCtrl::Instance->camCtrl;
    camera.Restore();
    camera.SetSize(std::max(size, luckyPlinkoCrl->width / 2 / Camera::Aspect()));
    display.OnResized.Remove(this);
    display.OnResized.Add(this, [this] {
        if (isShowing) ShowCamera();
    });
}

void UIPopupLuckyPlinko::BackHome() {
    if (!Leave()) return;
    UISounds::Tap();
    DavirGameCtrl::Instance->ReturnToMenu();
    Hide();
}

void UIPopupLuckyPlinko::Hide() {
    if (!isShowing) return;
    if (luckyPlinkoCrl) luckyPlinkoCrl->object->Destroy();
    DavirGameCtrl::Instance->camCtrl->Restore();
    OfferPopup::Hide();
}

// The day's balls

void UIPopupLuckyPlinko::Update() {
    const int64_t now = device.UnixMilliseconds() / 1000;
    if (!isShowing || std::exchange(shownSecond, now) == now) return;
    RefillDaily();
    EndCountdown();
    ShowBalls();
}

void UIPopupLuckyPlinko::RefillDaily() {
    const int today = device.LocalTime().day;
    if (day_ingame == today) return;
    day_ingame = today;
    countSpin = ballsADay;
    countSpinByAds = ballsADay;
    isCountdown = 0;
}

void UIPopupLuckyPlinko::EndCountdown() {
    if (!isCountdown || countdownTime > DavirGameCtrl::dateTime()) return;
    isCountdown = 0;
    countdownTime = 0;
}

void UIPopupLuckyPlinko::ShowBalls() {
    const int now = DavirGameCtrl::dateTime(), left = 24 * 60 * 60 - now;
    const std::string untilTomorrow = Format("{0:00}:{1:00}:{2:00}", left / 3600, left / 60 % 60, left % 60);
    UIExtention::SetText(timeWorld.Get(), "spin_reset_after", StateCapText::FirstCap,
                         "<color=#77FF31>" + untilTomorrow + "</color>");

    const int pause = isCountdown ? std::max(0, countdownTime - now) : 0;
    const bool isReady = countSpin > 0 && !isCountdown;
    spawmBallBtn->SetShown(isReady);
    spawmBallBtnDisable->SetShown(!isReady);
    UIExtention::SetValue(timeActiveSpawmBall.Get(), Format("{0:00}:{1:00}", pause / 60, pause % 60));
    spawmBallBtnDisableAds->SetShown(countSpinByAds <= 0);
    UIExtention::SetValue(countBall.Get(), Format("{0}/{1}", countSpin - (falling == &freeBall), ballsADay));
    UIExtention::SetValue(countBallAds.Get(), Format("{0}/{1}", countSpinByAds - (falling == &adBall), ballsADay));
}

void UIPopupLuckyPlinko::CheckSpinSpecial() {
    goBtn->object->SetShown(!IsFever());
    goAdsBtn->object->SetShown(!IsFever());
    goSpecialBtn->object->SetShown(IsFever());
    iconEnegry->SetShown(IsFever());
    luckyPlinkoCrl->SetValue(IsFever());
}

void UIPopupLuckyPlinko::EnableButton(bool isEnable) {
    for (auto& button : {homeBtn, goBtn, goAdsBtn, goSpecialBtn}) button->SetInteractable(isEnable);
}

// A ball, from the tap to the jar. Until it has landed there is no other way to go.

void UIPopupLuckyPlinko::SpawmBall() {
    UISounds::Tap();
    if (!isCountdown && countSpin > 0 && !IsFever() && Leave()) Drop(freeBall);
}
void UIPopupLuckyPlinko::SpawmBallAds() {
    UISounds::Tap();
    if (countSpinByAds <= 0 || IsFever()) return;
    if (!isAdBallOwed) return WatchAd("ads_lucky_plinko", [this] { Drop(adBall); });
    if (Leave()) Drop(adBall);
}
void UIPopupLuckyPlinko::SpamBallSpecial() {
    UISounds::Tap();
    if (IsFever() && Leave()) Drop(feverBall);
}

void UIPopupLuckyPlinko::Drop(const Ball& ball) {
    EnableButton(false);
    LogInGame::LogEventManager::LogPlayerAction(ball.action, -1);
    falling = &ball;
    isAdBallOwed = isAdBallOwed || &ball == &adBall;
    ShowBalls();
    luckyPlinkoCrl->ballPrefab->ballImg = {(this->*ball.look)->art};
    luckyPlinkoCrl->SpawmBall(
        [this, &ball](CheckPoint& jar, std::shared_ptr<Art> picture) { CompleteSpawmBall(ball, jar, picture); });
}

/// What it costs and all that it brings are stored together, so that quitting during its fall loses nothing.
void UIPopupLuckyPlinko::CompleteSpawmBall(const Ball& ball, CheckPoint& jar, std::shared_ptr<Art> picture) {
    AudioCtrl::Instance().PlayOneShot("correct", 1);
    const Vector2 place = jar.object->Position();
    falling = nullptr;
    if (ball.counter) *ball.counter = *ball.counter - 1;
    if (&ball == &adBall) isAdBallOwed = false;
    UserData::SetHintPoints(UserData::HintPoints() + jar.value);
    LogInGame::LogEventManager::LogResourceEarn("reward", ball.place, -1, {{{RES_type::Hint}, jar.value}});
    uiResourceHints->FlyIn(place, jar.value);

    countSpinSpencial = &ball == &feverBall ? 0 : countSpinSpencial + 1;
    if (&ball == &freeBall) {
        countdownTime = DavirGameCtrl::dateTime() + pauseSeconds;
        isCountdown = countSpin > 0;
    }
    if (&ball == &feverBall)
        fillSpecial->SetAmount(0);
    else
        FlyToGauge(place, std::move(picture));
    ShowBalls();
    CheckSpinSpecial();
    OfferAgain();
    EnableButton(true);
}

void UIPopupLuckyPlinko::FlyToGauge(Vector2 from, std::shared_ptr<Art> picture) {
    iconBall->art = std::move(picture);
    iconBall->object->Show();
    iconBall->object->SetPosition(from);
    MoveTo(*iconBall->object, iconEnegry->Position(), 0.5f).Ease(Ease::Linear).OnDone(this, [this] {
        iconBall->object->Hide();
        fillSpecial->SetAmount(float(countSpinSpencial) / ballsToFever);
    });
}

COMPONENT(UIPopupLuckyPlinko, PopupUI)
