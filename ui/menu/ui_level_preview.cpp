#include "ui/menu/ui_level_preview.h"

#include "core/davir_game_ctrl.h"
#include "core/player/level_folders.h"
#include "core/player/level_progress.h"
#include "core/player/open_day.h"
#include "engine/scene/own.h"
#include "sdk/foundation/player_prefs_util.h"
#include "ui/common/ui_extention.h"
#include "ui/common/ui_sounds.h"
#include "ui/menu/unlock_popups.h"

std::shared_ptr<Art> CardPicture(const DataOfLevel& level, const std::string& link) {
    if (!link.empty()) return LevelFolders::PictureOf(level, link);
    auto ending = LevelProgress::Stars(level) > 0 ? Art::Find(LevelFolders::CardPicture(level, true)) : nullptr;
    return ending ? ending : Art::Find(LevelFolders::CardPicture(level, false));
}

void UILevelPreview::Initialize() {
    Refresh();
    if (btn) btn->clicked.Add(this, &UILevelPreview::OnClickHandle);
}

void UILevelPreview::Refresh() {
    if (btn) btn->SetInteractable(false);
    for (auto& part :
         {unlockObject, lockObject, hotNotice, specialNotice, starObj, tickObject, newObject, hotObject, nextObject})
        SetShown(part, false);
    if (levelImage) levelImage->object->Hide();
    UIExtention::SetValue(levelText.Get(), "");
}

void UILevelPreview::Reload() {
    Refresh();
    if (!level) return object->Hide();
    if (btn) btn->SetInteractable(true);
    SetShown(hotNotice, isSpecial);
    SetShown(specialNotice, isSpecial);
    if (useLevelNamePrefix)
        UIExtention::SetText(levelText.Get(), "level", StateCapText::FirstCap, level->Index);
    else
        UIExtention::SetValue(levelText.Get(), std::to_string(level->Index));
    bool isCompleted = LevelProgress::IsCompleted(*level);
    bool isNew = !isCompleted && DifficultyLevel::Instance->checkNewLevel(level->Id);
    SetShown(newObject, isNew);
    SetShown(hotObject,
             !isCompleted && !isNew && (level->IsHotLevel || DifficultyLevel::Instance->checkHotLevel(level->Id)));

    isUnlocked = IsOpen();
    SetShown(lockObject, !isUnlocked);
    SetShown(unlockObject, isUnlocked);
    ShowPicture();
    if (!isUnlocked && OpensWithStars()) ShowMissingStars();
    if (!isUnlocked) return;
    starsCount = LevelProgress::Stars(*level);
    SetShown(tickObject, isCompleted);
    for (size_t i = 0; i < stars.size(); ++i) SetShown(stars[i], int(i) < starsCount);
}

/// Without a picture the card's ground is seen.
void UILevelPreview::ShowPicture() {
    if (!levelImage) return;
    bool hasOtherPicture = isSpecial || PlayerPrefsUtil::cf_menu_screen_android != 0;
    levelImage->art = CardPicture(*level, hasOtherPicture ? level->linkSpriteIos : level->linkSprite);
    levelImage->object->SetShown(levelImage->art != nullptr);
}

// What the player has reached

bool UILevelPreview::OpensWithStars() const { return isSpecial || level->MustUnlockByStars; }
int UILevelPreview::StarsNeeded() const {
    return isSpecial ? DifficultyLevel::Instance->CountStarSpecial(idStart, *level) : level->RequireStarsToUnlock;
}

bool UILevelPreview::IsOpen() const {
    // The offer that opens all levels for a while leaves the story to be played in order.
    const bool isOffered = PlayerPrefsUtil::cf_enable_unlock_all_level == 1 && OpenDay::SecondsLeft() > 0 &&
                           !LevelProgress::IsStory(*level);
    return isOffered || LevelProgress::IsUnlocked(*level) ||
           (OpensWithStars() && UserData::GetTotalStar() >= StarsNeeded());
}

void UILevelPreview::ShowMissingStars() {
    SetShown(starObj, true);
    UIExtention::SetValue(starUnlock.Get(),
                          std::to_string(UserData::GetTotalStar()) + "/" + std::to_string(StarsNeeded()));
}

// Taps

void UILevelPreview::OnClickHandle() {
    UISounds::Tap();
    if (!level) return;
    if (!IsOpen()) return OfferUnlock();
    TurnOffAnimator();
    DavirGameCtrl::Instance->LoadNewLevel(*level, false);
}

void UILevelPreview::OfferUnlock() {
    if (LevelProgress::IsStory(*level) || OpensWithStars()) return;
    Ref<UILevelPreview> self = this;
    auto showUnlocked = [self] {
        if (!self) return;
        bool wasUnlocked = std::exchange(self->isUnlocked, self->IsOpen());
        if (wasUnlocked || !self->isUnlocked) return;
        self->Show();
        if (self->animator) self->animator->SetEnabled(true);
        self->After("TurnOffAnimator", 1.25, [self] { self->TurnOffAnimator(); });
    };
    auto popup = UICtrl::Instance->ShowPopup<UIPopupUnlockLevel>(PopupState::UnlockLevel, showUnlocked);
    if (popup) popup->SetData(*level);
}

void UILevelPreview::TurnOffAnimator() {
    if (animator) animator->SetEnabled(false);
}

void UILevelPreview::Show() {
    if (btn) btn->object->SetShown(level);
    if (level) Reload();
}
void UILevelPreview::Hide() {
    if (btn) btn->object->Hide();
}
void UILevelPreview::ShowAsNext() { SetShown(nextObject, isUnlocked); }

COMPONENT(UILevelPreview, Component)
