/*
 * Builds the map of the event as a road of cloned meadows with a card on each used stop, and hands
 * out the gifts of its chests. Active refreshes cards, bar and chests from levelEvent and
 * EventChests, moves the map to the player and may open a filled chest. A gift goes from
 * OpenPopupGift through Claim or Claimx2 to TakeGift, which pays once per chest. Hiding the popup
 * is always scheduled under the name "OffObject", so a newer step can cancel an older one.
 */
#include "ui/menu/ui_screen_main_menu_easter_event.h"

#include <algorithm>

#include "core/davir_game_ctrl.h"
#include "core/player/event_chests.h"
#include "core/player/user_data.h"
#include "engine/scene/template.h"
#include "sdk/analytics/log_tracker.h"
#include "sdk/foundation/player_prefs_util.h"
#include "ui/common/offer_popup.h"
#include "ui/common/ui_extention.h"
#include "ui/common/ui_sounds.h"

using EventChests::IsTaken;

void UIScreenMainMenuEasterEvent::Initialize(UICtrl& controller) {
    ScreenUI::Initialize(controller);
    GenLevel();
}

/// The road leads upwards: each new stretch lies above the others.
void UIScreenMainMenuEasterEvent::GenLevel() {
    constexpr size_t fewestStretches = 2;  // cover the tallest screen
    auto& levels = DavirGameCtrl::Instance->DataController->levels_Event;
    // Stops are counted on the first meadow and used for all, so every meadow needs at least that
    // many, and the first at least one.
    const size_t stops = meadows.at(0)->Find("Stops")->Children().size(), count = levels.data.size();
    // Rounds up: 23 levels on 10 stops give (23 + 9) / 10 = 3 stretches, while 8 levels give 1,
    // raised to 2. The children already in content are counted before cloning, and each new
    // stretch is inserted right after them.
    const size_t stretches = std::max(fewestStretches, (count + stops - 1) / stops), first = content->Children().size();

    DavirGameCtrl::uILevelPreviewEvents.clear();
    for (size_t stretch = 0; stretch < stretches; ++stretch) {
        // When there are more stretches than meadows, the last meadow repeats.
        auto& road = Clone(*meadows[std::min(stretch, meadows.size() - 1)], *content);
        road.SetSiblingIndex(first);
        road.Show();
        for (size_t stop = 0; stop < stops; ++stop) {
            // Level numbers start at 1: with 10 stops, stretch 2 and stop 3 give level 24. Stops
            // beyond the last level stay empty.
            auto level = levels.GetLevelByIndex(int(stretch * stops + stop) + 1);
            if (!level) continue;
            auto card =
                Clone(*levelPreviewEvent->object, *road.Find("Stops")->Children()[stop]).Get<UILevelPreviewEvent>();
            card->Initialize(level);
            levelPreviewEvents.push_back(card);
            DavirGameCtrl::uILevelPreviewEvents.push_back(card);
        }
    }
}

void UIScreenMainMenuEasterEvent::Active() {
    ScreenUI::Active();
    ShowProgress();
    ShowWherePlayerIs();
    popupGift->Hide();
    hints->Show();
    AudioCtrl::Instance().PlayMusic("HLW", 1, true);
    OpenFilledChest();
}

/// By itself, for whoever comes back with what filled it, and stays to look.
Routine UIScreenMainMenuEasterEvent::OpenFilledChest() {
    constexpr double secondsToLook = 0.8;
    co_await Seconds(secondsToLook);
    // Checked after the wait, because the player may have opened a gift meanwhile. Nothing happens
    // if the next chest is not filled or has no entry in gifts.
    const int chest = EventChests::Next();
    if (chest >= EventChests::Filled() || chest >= int(gifts.size()) || popupGift->IsShown()) co_return;
    OpenPopupGift(chest);
    CatchLateTouches(*popupGift->Parent());
}

void UIScreenMainMenuEasterEvent::ShowProgress() {
    for (auto& card : levelPreviewEvents) card->UpdateLogic();
    constexpr float wholeEvent = EventChests::LastLevel(EventChests::count - 1);
    // Counts the levels before levelEvent: if the last chest ends at level 20 and levelEvent is 6,
    // the bar stands at 5 / 20 = 0.25. The clamp keeps values past the end at 1.
    fillBar->SetAmount(std::clamp((float(PlayerPrefsUtil::levelEvent) - 1) / wholeEvent, 0.0f, 1.0f));
    for (int i = 0; i < int(gifts.size()); ++i) {
        auto& gift = gifts[size_t(i)];
        gift.giftBtn->SetShown(!IsTaken(i));
        gift.giftLockObj->SetShown(IsTaken(i));
        // Only the chest filled last has the notice: with two filled it is on index 1.
        gift.notiObj->SetShown(EventChests::Filled() == i + 1);
        UIExtention::SetText(gift.wishText.Get(), "chest_wish", StateCapText::None, EventChests::LastLevel(i));
        UIExtention::SetValue(gift.valueText.Get(), "x" + std::to_string(gift.giftValue));
    }
}

void UIScreenMainMenuEasterEvent::ShowWherePlayerIs() {
    const int reached = PlayerPrefsUtil::levelEvent;
    // Centers on each reached card in turn, so the last one in the list decides the position.
    for (auto& card : levelPreviewEvents)
        if (card->level->Id <= reached) map->Center(*card->object);
}

void UIScreenMainMenuEasterEvent::BackHome() {
    if (!object->IsActive()) return;
    UISounds::Tap();
    DavirGameCtrl::Instance->ReturnToMenu();
    Deactive();
}

// Gifts

void UIScreenMainMenuEasterEvent::OpenPopupGift(int index) {
    if (IsTaken(index)) return;
    UISounds::Tap();
    // Filled is a count: with 2, the chests 0 and 1 open and chest 2 is refused.
    if (EventChests::Filled() <= index) return RefuseGift(gifts.at(size_t(index)));
    curIndex = index;
    UIExtention::SetValue(giftTxt.Get(), "X" + std::to_string(gifts.at(size_t(index)).giftValue));
    SetClaimable(true);
    giftHints->Show();
    // A hide still pending from an earlier gift would otherwise close the popup that opens now.
    CancelCalls("OffObject");
    for (auto& gift : gifts) gift.opening->SetShown(&gift == &gifts[size_t(index)]);
    popupGift->Show();
    if (auto anim = popupGift->Get<ClipPlayer>()) anim->Play("show");
    constexpr double secondsToOpen = 0.9;
    // Named so that HidePopupGift can cancel the sound when the popup closes early.
    After("ChestSound", secondsToOpen, [] { AudioCtrl::Instance().PlayUIOneShot("golden_card", 0.75f); });
}

void UIScreenMainMenuEasterEvent::RefuseGift(const Gift& gift) {
    if (auto chest = gift.giftBtn->Get<ClipPlayer>()) chest->PlayDefault();
    gift.wish->Tell();
}

void UIScreenMainMenuEasterEvent::SetClaimable(bool isClaimable) {
    claimBtn->SetInteractable(isClaimable);
    claimx2Btn->SetInteractable(isClaimable);
}

void UIScreenMainMenuEasterEvent::Claim() {
    UISounds::Tap();
    TakeGift(curIndex, 1, "event_easter");
}

/// Until the ad is over the same gift cannot be taken without it.
void UIScreenMainMenuEasterEvent::Claimx2() {
    UISounds::Tap();
    SetClaimable(false);
    Ref<UIScreenMainMenuEasterEvent> self = this;
    // The index is copied now, so the ad pays for the gift it was started for even if curIndex
    // changes meanwhile.
    auto pay = [self, index = curIndex] {
        if (self) self->TakeGift(index, 2, "event_easter_buy_ads");
    };
    auto offerAgain = [self] {
        // The buttons come back unless the gift was taken in the meantime.
        if (self) self->SetClaimable(!IsTaken(self->curIndex));
    };
    DavirGameCtrl::Instance->ShowAdsGift("show_hint", pay, offerAgain);
}

void UIScreenMainMenuEasterEvent::TakeGift(int index, int times, const char* where) {
    // Keeps one chest from paying twice, whichever way the claims arrive.
    if (IsTaken(index)) return;
    const int points = gifts.at(size_t(index)).giftValue * times;
    // Marked as taken before ShowProgress, which reads it to swap the chest's button for its
    // locked look.
    EventChests::Take(index);
    UserData::AddHintPoints(points);
    LogInGame::LogTracker::LogUseHints("reward", where, true, -1, points);
    SetClaimable(false);
    ShowProgress();
    hints->Show();
    giftHints->FlyIn(giftObj->Position(), points, "claim_reward");
    constexpr double secondsToSee = 3;
    // If the player closes the popup sooner, HidePopupGift cancels this call.
    After("OffObject", secondsToSee, [this] {
        HidePopupGift();
        CatchLateTouches(*popupGift->Parent());
    });
}

void UIScreenMainMenuEasterEvent::ClosePopupGift() {
    UISounds::Close();
    HidePopupGift();
}

void UIScreenMainMenuEasterEvent::HidePopupGift() {
    // Cancelled before the name is used again below for the end of the clip.
    CancelCalls("OffObject");
    CancelCalls("ChestSound");
    auto anim = popupGift->Get<ClipPlayer>();
    auto clip = anim ? anim->clips.Find("hide") : nullptr;
    // Without a "hide" clip the popup disappears at once; with one, it stays until the clip has
    // run.
    if (!clip) return popupGift->Hide();
    anim->Play("hide");
    After("OffObject", clip->length, [this] { popupGift->Hide(); });
}

COMPONENT(UIScreenMainMenuEasterEvent, ScreenUI)
