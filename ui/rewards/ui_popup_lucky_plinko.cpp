/*
 * Controls the plinko board: it creates the board on opening, counts the balls of the day, and
 * takes each ball from the tap to its payment. Free balls, balls for an ad and fever balls all go
 * through Drop, which stores the cost and the hints at once; CompleteSpawmBall later shows the
 * result and unlocks the buttons. The counters and the end of the pause live in settings, so they
 * are shared with IsBallReady, which needs no open popup. While it shows, Update refreshes the
 * waits once a second.
 */
#include "ui/rewards/ui_popup_lucky_plinko.h"

#include <algorithm>

#include "core/davir_game_ctrl.h"
#include "core/player/once_a_day.h"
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

static constexpr OnceADay refill{"day_ingame"};
static Setting<int> countSpin{"countSpin", ballsADay};
static Setting<int> countSpinByAds{"countSpinByAds", ballsADay};
static Setting<int64_t> countdownTime{"countdownTime", 0};  // when the next free ball may fall, in seconds since 1970
// Balls since the last fever ball, at most ballsToFever. The daily refill does not touch it, so
// progress carries over to the next day.
static Setting<int> countSpinSpencial{"countSpinSpencial", 0};

// Drop tells the kinds apart by address, and its callback keeps a reference until the ball lands.
// Pass the static constants below, not copies.
struct UIPopupLuckyPlinko::Ball {
    const char *action, *place;  // as logged, when it drops and when it pays
    Setting<int>* counter;       // that it is taken from, or none
    Ref<Image> UIPopupLuckyPlinko::* look;
};
const UIPopupLuckyPlinko::Ball UIPopupLuckyPlinko::freeBall{"click_spawn_ball_lucky_plinko", "lucky_plinko", &countSpin,
                                                            &UIPopupLuckyPlinko::freeLook};
const UIPopupLuckyPlinko::Ball UIPopupLuckyPlinko::adBall{
    "click_spawn_ball_lucky_plinko_buy_ads", "lucky_plinko_by_ads", &countSpinByAds, &UIPopupLuckyPlinko::adLook};
const UIPopupLuckyPlinko::Ball UIPopupLuckyPlinko::feverBall{
    "click_spawn_ball_special_lucky_plinko", "lucky_plinko_special", nullptr, &UIPopupLuckyPlinko::feverLook};

static bool IsFever() { return countSpinSpencial >= ballsToFever; }

// Seconds until the next free ball: at 1000 with countdownTime 1120 it gives 120. It is also 0
// when no free ball is left, so callers have to test countSpin too.
static int SecondsOfPause() {
    const int64_t now = device.UnixMilliseconds() / 1000;
    // Without this cut, a clock set back by a day would add a day to the wait; now it is 300
    // seconds at most.
    if (countdownTime > now + pauseSeconds) countdownTime = now + pauseSeconds;  // the clock was set back
    return countSpin > 0 ? int(std::max<int64_t>(0, countdownTime - now)) : 0;
}

static void RefillDaily() {
    if (!refill.IsDue()) return;
    refill.Take();
    countSpin = ballsADay;
    countSpinByAds = ballsADay;
    countdownTime = 0;
}

bool UIPopupLuckyPlinko::IsBallReady() {
    // Comes first, so that yesterday's used-up counters do not hide today's balls when the popup
    // has not been open yet.
    RefillDaily();
    return IsFever() || (countSpin > 0 && SecondsOfPause() == 0);
}

// Opening and leaving

void UIPopupLuckyPlinko::Show(std::function<void()> onClose) {
    OfferPopup::Show(std::move(onClose));
    LogInGame::LogEventManager::LogPlayerAction("click_lucky_plinko", -1);
    uiCtrl->DeactivateAllScreen();
    // The board has to exist before the calls below: ShowCamera reads its width, and
    // CheckSpinSpecial writes its jars.
    auto board = Instantiate("views/Event/LuckyPlinko.yaml", *DavirGameCtrl::Instance->LevelCtrl->object);
    luckyPlinkoCrl = board->Get<LuckyPlinkoCrl>();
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
    // Half the board's width divided by the aspect is the size that just fits it. For a width of
    // 5.5, an aspect of 0.45 needs 2.75 / 0.45, about 6.1; an aspect of 0.5625 needs about 4.9, so
    // 5.5 stays.
    camera.SetSize(std::max(size, luckyPlinkoCrl->width / 2 / Camera::Aspect()));
    // This function runs at each opening and each resize, so the earlier handler goes first and
    // they do not pile up. The handler outlives the popup's showing, which is why it tests
    // isShowing.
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
    // The exchange remembers the second just drawn, so further frames within it return here. A
    // hidden popup stops at the first test and leaves shownSecond alone.
    if (!isShowing || std::exchange(shownSecond, now) == now) return;
    // Brings the new balls also when the day changes while the popup is open.
    RefillDaily();
    ShowBalls();
}

void UIPopupLuckyPlinko::ShowBalls() {
    // Takes dateTime() as the seconds of the day already gone: 80000 leaves 6400, shown as
    // 01:46:40.
    const int left = 24 * 60 * 60 - DavirGameCtrl::dateTime();
    const std::string untilTomorrow = Format("{0:00}:{1:00}:{2:00}", left / 3600, left / 60 % 60, left % 60);
    UIExtention::SetText(timeWorld.Get(), "spin_reset_after", StateCapText::FirstCap,
                         "<color=#77FF31>" + untilTomorrow + "</color>");
    timeWorld->object->SetShown(countSpin <= 0);
    rule->SetShown(countSpin > 0);

    const int pause = SecondsOfPause();
    const bool isReady = countSpin > 0 && pause == 0;
    spawmBallBtn->SetShown(isReady);
    spawmBallBtnDisable->SetShown(!isReady);
    // A pause of 125 seconds reads 02:05. With no free ball left the wait is for the refill, so
    // the time until tomorrow takes its place.
    const std::string untilFree = countSpin > 0 ? Format("{0:00}:{1:00}", pause / 60, pause % 60) : untilTomorrow;
    UIExtention::SetValue(timeActiveSpawmBall.Get(), untilFree);
    UIExtention::SetText(freeWait.text.Get(), "next_ball", StateCapText::None, untilFree);
    UIExtention::SetText(adWait.text.Get(), "spin_reset_after", StateCapText::None, untilTomorrow);
    spawmBallBtnDisableAds->SetShown(countSpinByAds <= 0);
    countBall->object->Parent()->SetShown(pause == 0);  // beside a wait it would read as balls that are ready
    UIExtention::SetValue(countBall.Get(), Format("{0}/{1}", countSpin.Get(), ballsADay));
    UIExtention::SetValue(countBallAds.Get(), Format("{0}/{1}", countSpinByAds.Get(), ballsADay));
}

void UIPopupLuckyPlinko::CheckSpinSpecial() {
    goBtn->object->SetShown(!IsFever());
    goAdsBtn->object->SetShown(!IsFever());
    goSpecialBtn->object->SetShown(IsFever());
    iconEnegry->SetShown(IsFever());
    // Drop pays the numbers set here, so the fever values must be in the jars before the fever
    // ball falls.
    luckyPlinkoCrl->SetValue(IsFever());
}

void UIPopupLuckyPlinko::EnableButton(bool isEnable) {
    for (auto& button : {homeBtn, goBtn, goAdsBtn, goSpecialBtn}) button->SetInteractable(isEnable);
}

// A ball, from the tap to the jar. Until it has landed there is no other way to go.

void UIPopupLuckyPlinko::SpawmBall() {
    UISounds::Tap();
    if (countSpin <= 0 || SecondsOfPause() > 0) return freeWait.tip->Tell();
    if (!IsFever() && Leave()) Drop(freeBall);
}
void UIPopupLuckyPlinko::SpawmBallAds() {
    UISounds::Tap();
    if (countSpinByAds <= 0) return adWait.tip->Tell();
    // The ball drops from the callback and not at the tap, so its counter goes down only then.
    if (!IsFever()) WatchAd("ads_lucky_plinko", [this] { Drop(adBall); });
}
void UIPopupLuckyPlinko::SpamBallSpecial() {
    UISounds::Tap();
    if (IsFever() && Leave()) Drop(feverBall);
}

/// What it costs and all that it brings are stored before it falls: quitting changes nothing.
void UIPopupLuckyPlinko::Drop(const Ball& ball) {
    EnableButton(false);
    LogInGame::LogEventManager::LogPlayerAction(ball.action, -1);
    // Set on the prefab before SpawmBall clones it, as the clone picks its picture from this list.
    luckyPlinkoCrl->ballPrefab->ballImg = {(this->*ball.look)->art};
    // This is the drawn jar, and its value is what gets paid. The jar handed to the callback
    // serves as the place where the effects start.
    const CheckPoint& jar =
        luckyPlinkoCrl->SpawmBall([this, &ball](CheckPoint& landedIn, std::shared_ptr<Art> picture) {
            CompleteSpawmBall(ball, landedIn, picture);
        });

    if (ball.counter) *ball.counter += -1;
    // Only a free ball starts the pause; the other kinds leave a running one as it is.
    if (&ball == &freeBall) countdownTime = device.UnixMilliseconds() / 1000 + pauseSeconds;
    // The tenth ball takes the count from 9 to 10 and opens fever. The fever ball sets it back to
    // 0.
    countSpinSpencial = &ball == &feverBall ? 0 : std::min(countSpinSpencial + 1, ballsToFever);
    // Kept in a field, since the jars may show other values by the time this number is needed
    // again.
    settledHints = jar.value;
    LogInGame::LogEventManager::LogResourceEarn("reward", ball.place, -1, {{{RES_type::Hint}, settledHints}});
    UserData::AddHintPoints(settledHints);
    ShowBalls();
}

void UIPopupLuckyPlinko::CompleteSpawmBall(const Ball& ball, CheckPoint& jar, std::shared_ptr<Art> picture) {
    AudioCtrl::Instance().PlayOneShot("correct", 1);
    const Vector2 place = jar.object->Position();
    uiResourceHints->FlyIn(place, settledHints);
    if (&ball == &feverBall)
        fillSpecial->SetAmount(0);
    else
        FlyToGauge(place, std::move(picture));
    constexpr double secondsOfFlight = 1.6;
    // Fever may have begun or ended with this ball, so buttons and jar values change together,
    // before the next tap is possible.
    After(secondsOfFlight, [this] {  // until then the jars show what this ball has found in them
        CheckSpinSpecial();
        OfferAgain();
        EnableButton(true);
    });
}

void UIPopupLuckyPlinko::FlyToGauge(Vector2 from, std::shared_ptr<Art> picture) {
    iconBall->art = std::move(picture);
    iconBall->object->Show();
    iconBall->object->SetPosition(from);
    MoveTo(*iconBall->object, iconEnegry->Position(), 0.5f).Ease(Ease::Linear).OnDone(this, [this] {
        iconBall->object->Hide();
        // Drop has already counted this ball: if it was the fourth, the gauge now goes to 0.4.
        fillSpecial->SetAmount(float(countSpinSpencial) / ballsToFever);
    });
}

COMPONENT(UIPopupLuckyPlinko, PopupUI)
