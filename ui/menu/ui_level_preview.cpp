/*
 * Fills one card of the menu from the player's saved progress and reacts to taps on it. Show leads
 * to Reload, which blanks the card through Refresh and then sets its number, badges, lock, picture
 * and stars. IsOpen decides from the timed offer, the saved progress and the star count; Reload
 * caches the answer in isUnlocked, while a tap asks again. A changed picture is not swapped at
 * once: ShowPicture sets isTurnDue, Update starts the clip when the card is in sight, and
 * ShowOtherSide puts the new picture in.
 */
#include "ui/menu/ui_level_preview.h"

#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "core/player/level_folders.h"
#include "core/player/level_progress.h"
#include "core/player/open_day.h"
#include "engine/base/format.h"
#include "engine/scene/own.h"
#include "sdk/foundation/player_prefs_util.h"
#include "ui/common/ui_extention.h"
#include "ui/common/ui_sounds.h"
#include "ui/menu/unlock_popups.h"

std::shared_ptr<Art> CardPicture(const DataOfLevel& level, const std::string& link) {
    if (!link.empty()) return LevelFolders::PictureOf(level, link);
    // Stars alone do not count as a win: a level that was only skipped keeps its opening picture.
    // A won level whose ending picture is not found falls back to the opening one, too.
    const bool isWon = LevelProgress::Stars(level) > 0 && !LevelProgress::IsOnlySkipped(level);
    auto ending = isWon ? Art::Find(LevelFolders::CardPicture(level, true)) : nullptr;
    return ending ? ending : Art::Find(LevelFolders::CardPicture(level, false));
}

void UILevelPreview::Initialize() {
    Refresh();
    if (btn) btn->clicked.Add(this, &UILevelPreview::OnClickHandle);
}

// Reload relies on this blank state: for a locked card it returns early, and tick, crown and stars
// stay hidden because they were hidden here.
void UILevelPreview::Refresh() {
    if (btn) btn->SetInteractable(false);
    for (auto& part : {unlockObject, lockObject, hotNotice, specialNotice, starObj, tickObject, crown, newObject,
                       hotObject, nextObject, openingObject})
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
    // A level gets one of the two badges at most: new wins over hot, and a completed level has
    // neither.
    bool isNew = !isCompleted && DifficultyLevel::Instance->checkNewLevel(level->Id);
    SetShown(newObject, isNew);
    SetShown(hotObject,
             !isCompleted && !isNew && (level->IsHotLevel || DifficultyLevel::Instance->checkHotLevel(level->Id)));

    isUnlocked = IsOpen();
    ShowLock(!isUnlocked);
    ShowPicture();
    if (!isUnlocked) return;
    starsCount = LevelProgress::Stars(*level);
    SetShown(tickObject, isCompleted);
    SetShown(crown, isCompleted);
    // Marks a golden card that is recorded as open and has no star yet. One that is open merely
    // through the star count or the timed offer is not marked.
    SetShown(nextObject, isSpecial && !starsCount && LevelProgress::IsUnlocked(*level));
    for (size_t i = 0; i < stars.size(); ++i) SetShown(stars[i], int(i) < starsCount);
}

void UILevelPreview::ShowLock(bool isLocked) {
    SetShown(lockObject, isLocked);
    SetShown(unlockObject, !isLocked);
    SetShown(lockSign, !OpensWithStars());
    if (!isLocked || !OpensWithStars()) return;
    // The count is capped at the price. With 12 stars of 20 the label reads 12/20 and lockText
    // gets 8; with 25 stars it reads 20/20 and gets 0, as on an earned card that ShowClosed keeps
    // locked.
    const int needed = StarsNeeded(), had = std::min(UserData::GetTotalStar(), needed);
    SetShown(starObj, true);
    UIExtention::SetValue(starUnlock.Get(), Format("{0}/{1}", had, needed));
    if (lockText) lockText->setText("golden_card", StateCapText::None, {needed - had});
}

// Its picture

void UILevelPreview::SetLevel(DataOfLevel* dataOfLevel) {
    level = dataOfLevel;
    // Without an old picture ShowPicture sets the new level's picture directly instead of turning
    // the card.
    if (levelImage) levelImage->art = nullptr;
}

/// Without a picture the card's ground is seen. One that the player knows is kept until the card turns.
void UILevelPreview::ShowPicture() {
    if (!levelImage) return;
    bool hasOtherPicture = isSpecial || PlayerPrefsUtil::cf_menu_screen_android != 0;
    auto picture = CardPicture(*level, hasOtherPicture ? level->linkSpriteIos : level->linkSprite);
    // A turn needs a "turn" clip and an old picture that differs from the new one. Otherwise the
    // picture is replaced at once.
    isTurnDue = animator && animator->clips.Find("turn") && levelImage->art && levelImage->art != picture;
    if (!isTurnDue) levelImage->art = picture;
    levelImage->object->SetShown(levelImage->art != nullptr);
}

void UILevelPreview::Update() {
    // The turn waits until no other clip runs and the card is in sight, so a card that is scrolled
    // away keeps its old picture until then.
    if (isTurnDue && !animator->IsOn() && IsInSight()) Animate("turn");
}

void UILevelPreview::ShowOtherSide() {
    AudioCtrl::Instance().PlayUIOneShot("paper", 0.75f);
    // The old picture has to go first. If it stayed, ShowPicture would again find a difference,
    // keep the old art and leave isTurnDue set, and Update would start another turn.
    levelImage->art = nullptr;
    ShowPicture();
}

// What the player has reached

bool UILevelPreview::OpensWithStars() const { return isSpecial || level->MustUnlockByStars; }
int UILevelPreview::StarsNeeded() const {
    // The price of a special card depends on its place idStart, which has to be set before the
    // card is shown.
    return isSpecial ? DifficultyLevel::Instance->CountStarSpecial(idStart, *level) : level->RequireStarsToUnlock;
}

bool UILevelPreview::HasStars() const { return OpensWithStars() && UserData::GetTotalStar() >= StarsNeeded(); }

/// The offer that opens all levels for a while leaves the story to be played in order.
bool UILevelPreview::IsOffered() const {
    return PlayerPrefsUtil::cf_enable_unlock_all_level == 1 && OpenDay::SecondsLeft() > 0 &&
           !LevelProgress::IsStory(*level);
}

bool UILevelPreview::IsOpen() const { return IsOffered() || LevelProgress::IsUnlocked(*level) || HasStars(); }

// Opened with stars

std::optional<int> UILevelPreview::StarsMissing() const {
    // Asks the saved progress and not IsOpen: IsOpen is already true once the stars suffice, which
    // would hide the 0 that IsEarned looks for.
    if (!isSpecial || LevelProgress::IsUnlocked(*level)) return {};
    return std::max(0, StarsNeeded() - UserData::GetTotalStar());
}

void UILevelPreview::ShowClosed() { ShowLock(true); }

bool UILevelPreview::IsInSight() const {
    constexpr float inside = 0.9f;
    // Tests two opposite corners, drawn in to 90% of the box. Both points must hit this card's own
    // button, so a card that is partly cut off or covered there does not count.
    const Vector2 corner = object->Area().max * inside;
    auto isSeen = [&](Vector2 place) { return input.ControlAt(object->World() * place) == btn.Get(); };
    return btn && isSeen(corner) && isSeen({-corner.x, -corner.y});
}

void UILevelPreview::Open() {
    // Recorded before the clip starts, so the level stays open even if the clip is cut short. From
    // then on StarsMissing is empty and the card is not opened a second time.
    LevelProgress::Update(*level, 0);
    AudioCtrl::Instance().PlayUIOneShot("golden_card", 0.75f);
    Animate("golden");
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
    // Story levels and those with a price in stars get no popup; a tap on them while closed gives
    // just the sound.
    if (LevelProgress::IsStory(*level) || OpensWithStars()) return;
    // The callback runs later, when the card may be gone, so it tests this reference first.
    Ref<UILevelPreview> self = this;
    auto showUnlocked = [self] {
        if (!self) return;
        // Compares the cached state with the present one. The unlock clip plays when the card went
        // from closed to open, not when the popup closed without effect or the card was open
        // before.
        bool wasUnlocked = std::exchange(self->isUnlocked, self->IsOpen());
        if (wasUnlocked || !self->isUnlocked) return;
        self->Show();
        self->Animate("unlock");
    };
    auto popup = UICtrl::Instance->ShowPopup<UIPopupUnlockLevel>(PopupState::UnlockLevel, showUnlocked);
    if (popup) popup->SetData(*level);
}

void UILevelPreview::Animate(const std::string& name) {
    auto clip = animator ? animator->clips.Find(name) : nullptr;
    if (!clip) return;
    animator->SetEnabled(true);
    animator->Play(name);
    // The animator is on just for the clip's length; IsMoving reads it, and the book holds back
    // other cards and windows meanwhile.
    After("TurnOffAnimator", clip->length, [this] { TurnOffAnimator(); });
}

void UILevelPreview::TurnOffAnimator() {
    SetShown(openingObject, false);
    if (animator) animator->SetEnabled(false);
}

void UILevelPreview::Show() {
    if (btn) btn->object->SetShown(level);
    if (level) Reload();
}
void UILevelPreview::Hide() {
    if (btn) btn->object->Hide();
}
// A locked card is not marked, even if it is the first one without a star.
void UILevelPreview::ShowAsNext() { SetShown(nextObject, isUnlocked); }

// Returns cards.size() when no card is left or the list is empty, so callers must compare before
// they use it as an index.
size_t FirstLeft(const std::vector<Ref<LevelCard>>& cards) {
    auto isLeft = [](auto& card) { return !LevelProgress::Stars(*card->Level()); };
    return size_t(std::ranges::find_if(cards, isLeft) - cards.begin());
}

COMPONENT(UILevelPreview, Component)
