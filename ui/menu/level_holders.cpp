/*
 * Fills the cards and rows of other level menus. A fantasy house is given its level by Initialize,
 * and UpdateLogic then picks ground and picture from the level's progress; it has to be called
 * again when that changes. Rows pass their calls on to the cards they hold.
 */
#include "ui/menu/level_holders.h"

#include "core/davir_game_ctrl.h"
#include "core/player/level_progress.h"
#include "core/player/open_day.h"
#include "ui/common/ui_extention.h"
#include "ui/common/ui_sounds.h"

// A floor

void UILevelPreviewIOS::Refresh() {
    UILevelPreview::Refresh();
    ShowElevator(false);
    ShowElevatorCable(false);
}
// The value is ignored, so true hides the lift as well.
void UILevelPreviewIOS::ShowElevator(bool) {
    if (elevator) elevator->Hide();
}
void UILevelPreviewIOS::ShowElevatorCable(bool) {
    if (elevatorCable) elevatorCable->Hide();
}
void UILevelPreviewIOS::SetFloorSprite(std::shared_ptr<Art> sprite) { floorImage->art = std::move(sprite); }
void UILevelPreviewIOS::SetNumberFloorSprite(std::shared_ptr<Art> sprite) { numberFloorImage->art = std::move(sprite); }

void UILevelPreviewIOS::SetCharacter(Object& character, int index) {
    // An index without a holder leaves the character where it was.
    if (index < 0 || size_t(index) >= rootCharacterHolders.size()) return;
    character.SetParent(*rootCharacterHolders[size_t(index)]);
    // Follows SetParent, since the local position counts from the new parent.
    character.SetLocalPosition({});
    character.Show();
}

COMPONENT(UILevelPreviewIOS, UILevelPreview)

// A house

void UiPreviewLevelFantasy::Initialize(const DataOfLevel& data, const ThumbnailInfo& thumbnailInfo) {
    dataOfLevel = data;
    links = thumbnailInfo;
    UIExtention::SetValue(levelTxt.Get(), std::to_string(data.Id));
    // Level 4 gets the left stairs, level 5 the right.
    stairLeft->object->SetShown(data.Id % 2 == 0);
    stairRight->object->SetShown(data.Id % 2 != 0);
    // Forgets the old level's pictures; UpdateLogic only looks up art that is missing.
    homeStart->art = homeComplete->art = nullptr;
    // Removed first, so a card initialized twice doesn't start its level twice on one tap.
    button->clicked.Remove(this);
    button->clicked.Add(this, &UiPreviewLevelFantasy::PlayGame);
}

bool UiPreviewLevelFantasy::IsOpen() const {
    // While an open day lasts, locked levels count as open too.
    return OpenDay::SecondsLeft() > 0 || LevelProgress::IsUnlocked(dataOfLevel);
}

void UiPreviewLevelFantasy::UpdateLogic() {
    const bool isOpen = IsOpen(), isCompleted = LevelProgress::IsCompleted(dataOfLevel);
    groundUnlock->object->SetShown(isOpen);
    groundLock->object->SetShown(!isOpen);
    homeStart->object->SetShown(isOpen && !isCompleted);
    homeComplete->object->SetShown(isOpen && isCompleted);
    if (!isOpen) return;
    auto& home = isCompleted ? homeComplete : homeStart;
    auto& link = isCompleted ? links.linkThumbnailComplete : links.linkThumbnailBase;
    // Looked up when first needed, so a locked house loads no picture.
    if (!home->art) home->art = Art::Find(link);
}

void UiPreviewLevelFantasy::PlayGame() {
    // Asked again on the tap, as an open day may have ended since UpdateLogic.
    if (!IsOpen()) return;
    UISounds::Tap();
    DavirGameCtrl::Instance->LoadNewLevel(dataOfLevel, false);
}

COMPONENT(UiPreviewLevelFantasy, Component)

// Rows

COMPONENT(UIOneLevelHolder, Component)

void UITwoLevelsHolder::Initialize() {
    left->Initialize();
    right->Initialize();
}
void UITwoLevelsHolder::Activate() {
    // A missing level and one with Id 0 both count as none; one real level is enough to show the
    // row.
    auto hasLevel = [](auto& card) { return card->level && card->level->Id; };
    if (hasLevel(left) || hasLevel(right)) object->Show();
}
void UITwoLevelsHolder::Show() {
    isShowed = true;
    left->Show();
    right->Show();
}
void UITwoLevelsHolder::Hide() {
    // Does nothing unless Show came before, so repeated calls are harmless.
    if (!std::exchange(isShowed, false)) return;
    left->Hide();
    right->Hide();
}

COMPONENT(UITwoLevelsHolder, Component)
COMPONENT(UILevelPreviewCenter, Component)
