// The home screen: a book with a card for every level, and the ways to gifts, offers and settings.
#pragma once

#include <vector>

#include "core/views/level_card.h"
#include "core/views/screen_ui.h"
#include "engine/widgets/label.h"
#include "engine/widgets/scroll_view.h"
#include "ui/common/resources_controller.h"
#include "ui/menu/ui_level_preview.h"

class UIScreenMainMenuBook : public ScreenUI {
  public:
    void Initialize(UICtrl& controller) override;
    void Active() override;
    void Update() override;

    // Buttons

    void OpenSettingPopup() { Open(PopupState::Setting); }
    void OpenRewardExchangePopup() { Open(PopupState::RewardExchange); }
    void OpenDailyGift() { Open(PopupState::DailyGift); }
    void OpenPopupUnlockAllLevel() { Open(PopupState::UnlockAllLevel); }
    void OpenEventEaster();
    void OpenEventLuckyPlinko();
    void OpenEvent();
    /// Turns the book to the story's cards, or to the other levels'.
    void OpenChapter(bool isStory);

    // From popups

    void OnNotifyReward(bool status);
    void ReloadLevelPreviews();
    void UpdateStarsText();

    FIELDS(UIScreenMainMenuBook, openPopupUnlockAllLevel, openEventLuckyPlinkoBtn, openEventBtn, eventGuest, starsText,
           resourceController, levelPreviewPrefab, iconNotiReward, iconNotiGift, iconNotiLucky, earnedMarks, normal,
           story)
    REQUIRED(UIScreenMainMenuBook, openPopupUnlockAllLevel, openEventLuckyPlinkoBtn, openEventBtn, eventGuest,
             resourceController, levelPreviewPrefab, iconNotiReward, iconNotiGift, iconNotiLucky)
    OPERATIONS(UIScreenMainMenuBook, OpenSettingPopup, OpenRewardExchangePopup, OpenDailyGift, OpenPopupUnlockAllLevel,
               OpenEventEaster, OpenEventLuckyPlinko, OpenEvent, OpenChapter)

  private:
    using Cards = std::vector<Ref<LevelCard>>;
    struct Chapter {
        Ref<Object> content;  // its cards' parent
        Ref<ScrollView> page;
        Ref<Object> tab, openTab;  // one of them is shown
        FIELDS(Chapter, content, page, tab, openTab)
        REQUIRED(Chapter, content, page, tab, openTab)
    };

    void Open(PopupState popup);

    void FillUpLevels();
    void FillUpLevelStorys();
    void FillUp(const std::vector<DataOfLevel*>& levels, const Chapter& chapter, Cards& cards);
    static void OpenReached(const std::vector<DataOfLevel*>& levels, const std::vector<DataOfLevel*>& openers);
    static bool IsAnyCardMoving();
    void OpenEarnedCards();
    void TurnTo(bool isStory);
    /// Opens the book at the level that was just played, else as it was left, and first at a level without a star.
    void OpenWherePlayerIs();
    /// At most one, and none on the first visit. What waits has a badge as well.
    void OpenOneWindowWhenDue();
    bool GreetWithGift();
    static bool IsRewardExchangeDue();
    void ShowRewardExchange();
    Routine BeginFirstLevel();

    Ref<Object> openPopupUnlockAllLevel, openEventLuckyPlinkoBtn, openEventBtn;
    Ref<Object> eventGuest;  // who looks over the book and tells about the event
    Ref<Label> starsText;
    Ref<ResourcesController> resourceController;
    Ref<Object> levelPreviewPrefab;
    Ref<Object> iconNotiReward, iconNotiGift, iconNotiLucky;
    std::vector<Ref<Object>> earnedMarks;  // on the puzzles' tab while a card there waits to be seen opening
    bool wasOpened = false, wasGiftOffered = false;
    bool isWindowDue = false;  // once the cards have had their moment
    Chapter normal, story;
};
