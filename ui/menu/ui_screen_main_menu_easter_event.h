// The map of a seasonal event: a road with a stop for every level, a bar above it, and two chests that the bar opens.
#pragma once

#include <vector>

#include "core/views/screen_ui.h"
#include "engine/widgets/button.h"
#include "engine/widgets/image.h"
#include "engine/widgets/scroll_view.h"
#include "ui/common/resources_controller.h"
#include "ui/common/tip.h"
#include "ui/menu/ui_level_preview_event.h"

class UIScreenMainMenuEasterEvent : public ScreenUI {
  public:
    void Initialize(UICtrl& controller) override;
    void Active() override;

    void BackHome();
    /// Counts from 0.
    void OpenPopupGift(int index);
    void Claim();
    void Claimx2();
    void ClosePopupGift();

    FIELDS(UIScreenMainMenuEasterEvent, levelPreviewEvent, meadows, content, map, gifts, hints, fillBar, popupGift,
           giftObj, giftTxt, giftHints, claimBtn, claimx2Btn)
    REQUIRED(UIScreenMainMenuEasterEvent, levelPreviewEvent, meadows, content, map, hints, fillBar, popupGift, giftObj,
             giftHints, claimBtn, claimx2Btn)
    OPERATIONS(UIScreenMainMenuEasterEvent, BackHome, OpenPopupGift, Claim, Claimx2, ClosePopupGift)

  private:
    struct Gift {
        Ref<Object> giftBtn, notiObj, giftLockObj;  // the chest, the sign that it is ready, and what is left of it
        Ref<Tip> wish;                              // what it takes to open it
        Ref<Label> wishText, valueText;
        Ref<Object> opening;  // the chest on the gift panel
        int giftValue = 0;    // hints
        FIELDS(Gift, giftBtn, notiObj, giftLockObj, wish, wishText, valueText, opening, giftValue)
        REQUIRED(Gift, giftBtn, notiObj, giftLockObj, wish, opening)
    };

    void GenLevel();
    void ShowProgress();
    void ShowWherePlayerIs();
    static void RefuseGift(const Gift& gift);
    void SetClaimable(bool isClaimable);
    void TakeGift(int index, int times, const char* where);
    void HidePopupGift();
    Routine OpenFilledChest();

    Ref<UILevelPreviewEvent> levelPreviewEvent;
    std::vector<Ref<Object>> meadows;  // stretches of road from the first on, each with its stops; the last one repeats
    Ref<Object> content;
    Ref<ScrollView> map;
    std::vector<Ref<UILevelPreviewEvent>> levelPreviewEvents;
    std::vector<Gift> gifts;
    int curIndex = 0;                       // the gift that the panel shows
    Ref<UIResourceHints> hints, giftHints;  // on the map, and below the gift panel
    Ref<Image> fillBar;
    Ref<Object> popupGift, giftObj;
    Ref<Label> giftTxt;
    Ref<Button> claimBtn, claimx2Btn;
};
