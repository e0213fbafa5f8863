/*
 * Builds the book's cards once and then keeps them in step with the player's progress. Initialize
 * clones a card per level into two chapters and opens the levels that were reached. Active runs on
 * each return: it reloads the cards, turns to the fitting page and notes whether a window may
 * follow. Update then sets the badges, opens earned golden cards one by one, and lets that window
 * appear once the cards are still. The card lists belong to DavirGameCtrl and are shared with it.
 */
#include "ui/menu/ui_screen_main_menu_book.h"

#include <algorithm>
#include <utility>

#include "core/audio/audio_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "core/player/ab_test_configure.h"
#include "core/player/level_progress.h"
#include "core/player/menu_order.h"
#include "core/player/win_coins.h"
#include "engine/scene/template.h"
#include "engine/screen/input.h"
#include "sdk/foundation/player_prefs_util.h"
#include "ui/common/event_invitation.h"
#include "ui/common/ui_extention.h"
#include "ui/common/ui_popup_loading.h"
#include "ui/common/ui_sounds.h"
#include "ui/gameplay/ui_screen_gameplay.h"
#include "ui/rewards/ui_popup_daily_gift.h"
#include "ui/rewards/ui_popup_lucky_plinko.h"
#include "ui/rewards/ui_popup_reward_exchange.h"

static Setting<bool> wasBookSeen{"was_book_seen", false};

// References to the controller's own lists: clearing or filling them here changes what its other
// users see.
static auto& normalCards = DavirGameCtrl::uILevelPreviews;
static auto& storyCards = DavirGameCtrl::uILevelPreviewStorys;

// Gives nullptr for a card of another kind.
static UILevelPreview* Preview(const Ref<LevelCard>& card) { return dynamic_cast<UILevelPreview*>(card.Get()); }

void UIScreenMainMenuBook::Initialize(UICtrl& controller) {
    ScreenUI::Initialize(controller);
    screenState = ScreenState::MainMenuBook;
    openPopupUnlockAllLevel->SetShown(PlayerPrefsUtil::cf_enable_unlock_all_level != 0);
    FillUpLevels();
    FillUpLevelStorys();
    // Here 0 shows the button, while the offer to unlock all levels is shown for values other than
    // 0.
    openEventLuckyPlinkoBtn->SetShown(PlayerPrefsUtil::cf_show_event_lucky == 0);
    openEventBtn->SetShown(EventInvitation::IsEventOn());
    // The guest leaves once levelEvent has passed the last level: with 10 levels it is there at 10
    // and gone at 11.
    const int levels = DavirGameCtrl::Instance->DataController->levels_Event.GetTotalLevel();
    eventGuest->SetShown(EventInvitation::IsEventOn() &&
                         PlayerPrefsUtil::levelEvent <= levels);  // tells of what is left
    resourceController->Initialize();
}

// The cards

void UIScreenMainMenuBook::FillUpLevels() {
    FillUp(MenuOrder::Arrange(*DavirGameCtrl::Instance->DataController, false), normal, normalCards);
    const auto& special = DifficultyLevel::Instance->levelSpecial;
    for (auto& card : normalCards) {
        // A level's position in levelSpecial, not its place in the book, becomes idStart and
        // thereby sets its price in stars.
        const auto place = std::ranges::find(special, card->Level()->Id);
        if (place == special.end()) continue;
        Preview(card)->isSpecial = true;
        Preview(card)->SetIdSpecial(int(place - special.begin()));
    }
}

void UIScreenMainMenuBook::FillUpLevelStorys() {
    auto& catalogue = *DavirGameCtrl::Instance->DataController;
    const auto levels = MenuOrder::Arrange(catalogue, true);
    FillUp(levels, story, storyCards);
    // A second pass: FillUp has already opened stories by their own order, and this one also opens
    // those whose separate opener has a star.
    OpenReached(levels, MenuOrder::StoryOpeners(catalogue));
}

// Cards are stored in the order of levels, which OpenWherePlayerIs needs to find a card by its
// number. They are filled with the player's progress later, by ReloadLevelPreviews.
void UIScreenMainMenuBook::FillUp(const std::vector<DataOfLevel*>& levels, const Chapter& chapter, Cards& cards) {
    cards.clear();
    for (auto level : levels) {
        auto& card = *Clone(*levelPreviewPrefab, *chapter.content).Get<UILevelPreview>();
        level->IsSpecial = false;
        card.SetLevel(level);
        card.Initialize();
        card.object->Show();
        cards.push_back(&card);
    }
    // The first card is always open, whatever order remote configuration has given the book.
    if (!levels.empty() && !LevelProgress::IsUnlocked(*levels[0])) LevelProgress::Update(*levels[0], 0);
    // With the list as its own openers, a star on one level opens the one after it.
    OpenReached(levels, levels);
}

/// Each level opens with a star on the opener one place before it. Nothing is ever locked again.
void UIScreenMainMenuBook::OpenReached(const std::vector<DataOfLevel*>& levels,
                                       const std::vector<DataOfLevel*>& openers) {
    // Openers run parallel to levels and need at least one entry fewer. When levels serve as their
    // own openers with 3, 1 and 0 stars, the second and third are open but the fourth is not.
    for (size_t i = 1; i < levels.size(); ++i) {
        bool isReached = LevelProgress::IsUnlocked(*openers[i - 1]) && LevelProgress::Stars(*openers[i - 1]) > 0;
        bool isOpen = LevelProgress::IsUnlocked(*levels[i]);
        // Fantasy levels are left out here, even when their opener has a star.
        if (isReached && !isOpen && levels[i]->gameModeState != GameModeState::Fantasy)
            LevelProgress::OpenNext(*levels[i]);
    }
}

void UIScreenMainMenuBook::ReloadLevelPreviews() {
    for (auto cards : {&normalCards, &storyCards}) {
        for (auto& card : *cards) {
            auto preview = Preview(card);
            if (!preview) continue;
            preview->Show();
            // Show has just drawn an earned golden card as open, because its stars suffice. The
            // lock goes back on so that the player can watch it open later.
            if (preview->IsEarned()) preview->ShowClosed();
        }
        // Comes after the loop because Show clears the mark on each card it reloads.
        const size_t next = FirstLeft(*cards);
        if (auto preview = next < cards->size() ? Preview((*cards)[next]) : nullptr) preview->ShowAsNext();
    }
}

// Golden cards

static UILevelPreview* FirstEarned() {
    // Searches the normal cards alone, as FillUpLevels makes no story card special.
    auto earned = std::ranges::find_if(normalCards, [](auto& card) { return Preview(card)->IsEarned(); });
    return earned == normalCards.end() ? nullptr : Preview(*earned);
}

bool UIScreenMainMenuBook::IsAnyCardMoving() {
    return std::ranges::any_of(normalCards, [](auto& card) { return Preview(card)->IsMoving(); }) ||
           std::ranges::any_of(storyCards, [](auto& card) { return Preview(card)->IsMoving(); });
}

/// One after the other, each as soon as it is seen.
void UIScreenMainMenuBook::OpenEarnedCards() {
    const bool isAnyEarned = FirstEarned();
    // Set before the early return, so the marks also disappear in the frame after the last earned
    // card has opened.
    for (auto& mark : earnedMarks) mark->SetShown(isAnyEarned);
    if (!isAnyEarned || IsAnyCardMoving()) return;
    // Opens one card and stops; its running clip then holds the next one back through
    // IsAnyCardMoving. An earned card that is out of sight keeps waiting.
    for (auto& card : normalCards)
        if (auto& preview = *Preview(card); preview.IsEarned() && preview.IsInSight()) return preview.Open();
}

// Shown again

void UIScreenMainMenuBook::Active() {
    ScreenUI::Active();
    auto& game = *DavirGameCtrl::Instance;
    game.mainMenuModeState = GameModeState::Normal;
    game.ShowBanner("main_menu", 0);
    AudioCtrl::Instance().PlayMusic("BG1", 0.35f, true);
    UpdateStarsText();
    ReloadLevelPreviews();
    OpenWherePlayerIs();
    WinCoins::PayOwed();
    DavirGameCtrl::statePLay = StatePLay::Home;
    // On the very first launch the player goes straight into a level. Returning here leaves
    // wasBookSeen as it is, so the next visit still counts as the first and brings no window.
    if (!settings.GetInt("first_launch_game")) return void(BeginFirstLevel());
    // Reads wasBookSeen before the next line sets it; otherwise the first visit could bring a
    // window, too.
    isWindowDue = wasBookSeen && !FirstEarned();  // a golden card that opens has the visit to itself
    wasBookSeen = true;
}

void UIScreenMainMenuBook::UpdateStarsText() {
    UIExtention::SetValue(starsText.Get(), std::to_string(UserData::GetTotalStar()));
}

/// Gifts and balls become ready, and are taken, while the book is open.
void UIScreenMainMenuBook::Update() {
    OnNotifyReward(ABTestConfigure::RewardRequireVideos <= UserData::WatchedAdVideosStreak);
    iconNotiGift->SetShown(UIPopupDailyGift::IsClaimable());
    iconNotiLucky->SetShown(UIPopupLuckyPlinko::IsBallReady());
    // Runs before the check for a window, so a card that starts to open in this frame already
    // delays it.
    OpenEarnedCards();
    const bool isChoosing = !input.Touches().empty();  // a window would take the card from under the finger
    if (isWindowDue && !isChoosing && !IsAnyCardMoving()) {
        // Used up even if another popup is open at this moment: the window is then skipped for
        // this visit, not postponed.
        isWindowDue = false;
        if (!uiCtrl->GetPopup<PopupUI>()) OpenOneWindowWhenDue();
    }
}

void UIScreenMainMenuBook::OpenOneWindowWhenDue() {
    const bool isExchangeDue = IsRewardExchangeDue();
    if (GreetWithGift())
        uiCtrl->isShowPopupRewardExchange = isExchangeDue;  // follows it
    else if (isExchangeDue)
        ShowRewardExchange();
}

/// Once. After that only its badge tells of it.
bool UIScreenMainMenuBook::GreetWithGift() {
    // The flag follows the state at each check. Due twice in a row greets once; due, not due, then
    // due again greets twice.
    const bool isDue = UIPopupDailyGift::IsClaimable(), wasOffered = std::exchange(wasGiftOffered, isDue);
    return isDue && !wasOffered && uiCtrl->ShowPopup(PopupState::DailyGift);
}

bool UIScreenMainMenuBook::IsRewardExchangeDue() {
    const int needed = ABTestConfigure::RewardRequireVideos;
    const bool isDue = needed > 0 && UserData::WatchedAdVideosStreak >= needed;
    return isDue && !DavirGameCtrl::Instance->disableShowPopupRewardExchange;
}

void UIScreenMainMenuBook::ShowRewardExchange() {
    // When isShowDailyGift is set, it is cleared and the exchange is merely noted in the
    // controller's flag instead of being shown now.
    if (std::exchange(uiCtrl->isShowDailyGift, false))
        uiCtrl->isShowPopupRewardExchange = true;
    else if (auto popup = uiCtrl->ShowPopup<UIPopupRewardExchange>(PopupState::RewardExchange))
        popup->UpdateDescription();
}

/// A new player is in the story before the book is seen.
Routine UIScreenMainMenuBook::BeginFirstLevel() {
    // Lets Active finish before a level is loaded on top of it.
    co_await EndOfFrame();
    auto first = DavirGameCtrl::Instance->DataController->levelStorys.GetLevelById(1);
    // Without a story level of Id 1 the player simply stays in the book.
    if (!first) co_return;
    DavirGameCtrl::Instance->LoadNewLevel(*first, true);
    if (auto screen = uiCtrl->GetScreen<UIScreenGameplay>()) screen->ShowSceneAlone();
}

// Turning pages

void UIScreenMainMenuBook::OpenChapter(bool isStory) {
    UISounds::Tap();
    MenuOrder::lastChapter = isStory ? MenuOrder::Stories : MenuOrder::Puzzles;
    ReloadLevelPreviews();  // turning the page may have cut a card short that was just opening
    // The page has to be shown before IsInSight is asked below, since that tests which control
    // lies at the card's corners.
    TurnTo(isStory);
    auto& cards = isStory ? storyCards : normalCards;
    const size_t next = FirstLeft(cards);
    // Among the puzzles an earned golden card comes before the first level without a star.
    auto wanted = isStory ? nullptr : FirstEarned();
    if (!wanted && next < cards.size()) wanted = Preview(cards[next]);
    // The page moves only if the wanted card is not fully visible, which otherwise keeps the
    // player's scroll position.
    if (wanted && !wanted->IsInSight()) (isStory ? story : normal).page->Center(*wanted->object);
}

void UIScreenMainMenuBook::TurnTo(bool isStory) {
    for (auto chapter : {&normal, &story}) {
        // For isStory false, the normal chapter gives false == false and is open, while the story
        // gives true == false and is closed.
        bool isOpen = (chapter == &story) == isStory;
        chapter->page->object->SetShown(isOpen);
        chapter->openTab->SetShown(isOpen);
        // A chapter without cards offers no tab.
        chapter->tab->SetShown(!isOpen && !chapter->content->Children().empty());
    }
}

void UIScreenMainMenuBook::OpenWherePlayerIs() {
    // Taken and reset in one step, so a level leads the book to its card once. Numbers start at 1
    // and 0 means none: 5 leads to cards[4].
    const auto last = size_t(std::exchange(DavirGameCtrl::Instance->LevelCtrl->lastInBook, {}).Index);
    const int chapter = MenuOrder::lastChapter;
    // As long as no chapter was chosen, the story is opened while one of its levels lacks a star,
    // and the puzzles after that.
    const bool isStory =
        chapter == MenuOrder::Neither ? FirstLeft(storyCards) < storyCards.size() : chapter == MenuOrder::Stories;
    auto& cards = isStory ? storyCards : normalCards;
    // An earned golden card outranks the level just played. This path leaves wasOpened untouched,
    // so the first later visit without one still picks a page.
    if (auto earned = FirstEarned()) {
        TurnTo(false);
        return normal.page->Center(*earned->object);
    }
    // On later visits without a level just played, page and scroll position stay as they were
    // left.
    if (std::exchange(wasOpened, true) && !last) return;
    TurnTo(isStory);
    const size_t place = last ? last - 1 : FirstLeft(cards);
    if (place < cards.size()) (isStory ? story : normal).page->Center(*cards[place]->object);
}

// Buttons

void UIScreenMainMenuBook::Open(PopupState popup) {
    UISounds::Tap();
    uiCtrl->ShowPopup(popup);
}

void UIScreenMainMenuBook::OpenEventLuckyPlinko() {
    UISounds::Tap();
    // Captures the controller rather than this screen, because it runs after the loading popup.
    UIPopupLoading::LeadTo(*uiCtrl, [ui = uiCtrl] { ui->ShowPopup(PopupState::LuckyPlinko); });
}
void UIScreenMainMenuBook::OpenEventEaster() {
    EventInvitation::Accept();
    Open(PopupState::EasterCelebreation);
}
void UIScreenMainMenuBook::OpenEvent() {
    EventInvitation::Accept();
    UISounds::Tap();
    UIPopupLoading::LeadTo(*uiCtrl, [ui = uiCtrl] { ui->ShowScreen(ScreenState::MainMenuEasterEvent); });
}

void UIScreenMainMenuBook::OnNotifyReward(bool status) { iconNotiReward->SetShown(status); }

COMPONENT(UIScreenMainMenuBook, ScreenUI)
