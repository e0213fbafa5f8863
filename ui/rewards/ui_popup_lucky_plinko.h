// The lucky board's controls. Five balls a day fall freely, with a pause after each, and five more for an ad each.
// After ten balls one falls into fuller jars.
#pragma once

#include "engine/widgets/button.h"
#include "engine/widgets/image.h"
#include "engine/widgets/label.h"
#include "ui/common/offer_popup.h"
#include "ui/common/resources_controller.h"
#include "ui/common/tip.h"
#include "ui/rewards/lucky_plinko_crl.h"

class UIPopupLuckyPlinko : public OfferPopup {
  public:
    void Show(std::function<void()> onClose) override;
    void Hide() override;
    void Update() override;

    void SpawmBall();
    void SpawmBallAds();
    void SpamBallSpecial();
    void BackHome();

    /// Whether one can fall without an ad.
    static bool IsBallReady();

    FIELDS(UIPopupLuckyPlinko, uiResourceHints, goBtn, goAdsBtn, goSpecialBtn, homeBtn, spawmBallBtn,
           spawmBallBtnDisable, spawmBallBtnDisableAds, timeWorld, rule, countBall, countBallAds, timeActiveSpawmBall,
           freeWait, adWait, iconEnegry, iconBall, fillSpecial, freeLook, adLook, feverLook)
    REQUIRED(UIPopupLuckyPlinko, uiResourceHints, goBtn, goAdsBtn, goSpecialBtn, homeBtn, spawmBallBtn,
             spawmBallBtnDisable, spawmBallBtnDisableAds, iconEnegry, iconBall, fillSpecial, freeLook, adLook,
             feverLook)
    OPERATIONS(UIPopupLuckyPlinko, SpawmBall, SpawmBallAds, SpamBallSpecial, BackHome)

  private:
    struct Ball;
    static const Ball freeBall, adBall, feverBall;
    /// Says when there will be another ball.
    struct Wait {
        Ref<Tip> tip;
        Ref<Label> text;
        FIELDS(Wait, tip, text)
        REQUIRED(Wait, tip)
    };

    void ShowCamera();
    void Drop(const Ball& ball);
    void CompleteSpawmBall(const Ball& ball, CheckPoint& jar, std::shared_ptr<Art> picture);
    void FlyToGauge(Vector2 from, std::shared_ptr<Art> picture);
    void ShowBalls();
    void CheckSpinSpecial();
    void EnableButton(bool isEnable);

    Ref<LuckyPlinkoCrl> luckyPlinkoCrl;
    Ref<UIResourceHints> uiResourceHints;
    Ref<Button> goBtn, goAdsBtn, goSpecialBtn, homeBtn;
    Ref<Object> spawmBallBtn, spawmBallBtnDisable, spawmBallBtnDisableAds;  // looks of the buttons
    Ref<Label> timeWorld;  // until tomorrow's balls, once today's are gone
    Ref<Object> rule;      // shown before
    Ref<Label> countBall, countBallAds;
    Ref<Label> timeActiveSpawmBall;  // until the next free ball
    Wait freeWait, adWait;           // over a button that has no ball
    Ref<Object> iconEnegry;          // where balls fly that fill the gauge; lit once it is full
    Ref<Image> iconBall;             // the one that flies
    Ref<Image> fillSpecial;
    Ref<Image> freeLook, adLook, feverLook;  // on the buttons; such a ball falls
    int64_t shownSecond = 0;
    int settledHints = 0;  // of the ball that falls
};
