// When the player has no hints or answers left: more of them, for coins or for an ad.
#pragma once

#include "engine/widgets/image.h"
#include "ui/common/resources_controller.h"
#include "ui/gameplay/level_offers.h"

class HelpOffer : public LevelOffer {
  public:
    int purchasePrice = 200;
    int winsToPay = 0;  // the price is what so many wins bring
    Ref<Label> purchasePriceText;
    Ref<ResourcesController> textCoin;
    Ref<Image> buyBtn;
    std::shared_ptr<Art> selectedSprite, unSelectedSprite;  // of that button: with coins enough, and without

    void Initialize(UICtrl& controller) override;
    void Show(std::function<void()> onClose) override;
    void TryToShowAnswersByAd();

    FIELDS(HelpOffer, purchasePrice, winsToPay, purchasePriceText, textCoin, buyBtn, selectedSprite, unSelectedSprite)
    REQUIRED(HelpOffer, textCoin, buyBtn)
    OPERATIONS(HelpOffer, TryToShowAnswersByAd)

  protected:
    struct Goods {
        std::string purchase, placement, use;  // as they are logged
        void (*give)();
    };
    explicit HelpOffer(Goods goods) : goods(std::move(goods)) {}

    /// Paid for before: then it is shown without an ad.
    virtual bool IsKnown() const = 0;
    void Buy();
    void BuyByAd();
    void GiveForAd(const std::string& placement, bool isFree, std::function<void()> give);
    void Give(void (*give)());

  private:
    bool IsAffordable() const;
    void LogUse() const;

    const Goods goods;
};

class UIPopupGetHint : public HelpOffer {
  public:
    UIPopupGetHint();

    void BuyHint() { Buy(); }
    void BuyHintAds() { BuyByAd(); }

    OPERATIONS(UIPopupGetHint, BuyHint, BuyHintAds)

  private:
    bool IsKnown() const override;
};

class UIPopupGetQuestion : public HelpOffer {
  public:
    UIPopupGetQuestion();

    void BuyAnswers() { Buy(); }
    void BuyAnswersAds() { BuyByAd(); }
    void TryToShowHintByAd();

    OPERATIONS(UIPopupGetQuestion, BuyAnswers, BuyAnswersAds, TryToShowHintByAd)

  private:
    bool IsKnown() const override { return false; }
};
