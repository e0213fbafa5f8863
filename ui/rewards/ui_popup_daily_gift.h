// A gift a day, along a week of cells. A day without a visit is not lost: its gift waits.
#pragma once

#include <vector>

#include "engine/widgets/button.h"
#include "engine/widgets/label.h"
#include "ui/common/offer_popup.h"
#include "ui/common/resources_controller.h"

enum class ResourcesState : int { Hint, Coin, Answer };

struct DailyInfo {
    ResourcesState resourcesState = ResourcesState::Hint;
    int Value = 1;
    FIELDS(DailyInfo, resourcesState, Value)
};

/// All that one day gives.
struct Daily {
    std::vector<DailyInfo> dailyInfos;
    FIELDS(Daily, dailyInfos)
};

class DailyBtn : public Component {
  public:
    Ref<Label> dailyText, valueText;
    Ref<Object> todayObj, claimedObj;
    Ref<Object> posHint;  // where hints fly from

    /// Days count from 1.
    void Initialize(int levelIndex, const Daily& daily);
    void UpdateLogic(bool isToday, bool isClaimed);

    FIELDS(DailyBtn, dailyText, valueText, todayObj, claimedObj, posHint)
    REQUIRED(DailyBtn, todayObj, claimedObj, posHint)
};

class UIPopupDailyGift : public OfferPopup {
  public:
    Ref<UIResourceHints> uiResourceHints;
    Ref<ResourcesController> resourcesController;
    std::vector<Ref<DailyBtn>> dailyBtns;
    std::vector<Daily> dailys;  // one a cell
    Ref<Button> claimBtn, claimx2Btn;
    Ref<Object> tomorrowObj;  // in their place once today's gift is taken

    void Initialize(UICtrl& controller) override;
    void Show(std::function<void()> onClose) override;
    void Hide() override;

    /// Whether today's gift waits.
    static bool IsClaimable();
    void Claim();
    void Claimx2();
    void ClosePopup() { Close(); }

    FIELDS(UIPopupDailyGift, uiResourceHints, resourcesController, dailyBtns, dailys, claimBtn, claimx2Btn, tomorrowObj)
    REQUIRED(UIPopupDailyGift, uiResourceHints, resourcesController, dailyBtns, dailys, claimBtn, claimx2Btn,
             tomorrowObj)
    OPERATIONS(UIPopupDailyGift, Claim, Claimx2, ClosePopup)

  private:
    void DayToday();
    void GiveToday(int times);
    void AddGift(const DailyBtn& cell, ResourcesState kind, int amount);
};
