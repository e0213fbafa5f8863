/*
 * Puts a level's extras on the gameplay screen. A ScreenPiece watches each frame for input to come
 * on, then appears through its subclass's AppearOn; the bar and the list appear once, while a hand
 * can be shown again. ProgressNumber stands apart and writes its text from Awake on. The screen is
 * looked up at each use, because there may be none.
 */
#include "core/level/screen_pieces.h"

#include <algorithm>

#include "core/level/level_controller.h"
#include "core/level/own_level.h"
#include "core/level/staged_level.h"
#include "core/touch/reactions.h"
#include "core/views/gameplay_screen.h"
#include "engine/scene/own.h"
#include "sdk/foundation/mutil_language.h"

// Late, so that it appears in the frame in which a delayed call turns input on.
void ScreenPiece::LateUpdate() {
    if (showsAtStart && !hasAppeared && OwnLevel::IsInputOn(*object)) Appear();
}

void ScreenPiece::Appear() {
    // Set even when there is no screen, so LateUpdate does not try again.
    hasAppeared = true;
    if (auto screen = GameplayScreen::Current()) AppearOn(*screen);
}

// Item bar

void ItemBar::ShowItemBar() {
    if (!HasAppeared()) Appear();
}

void ItemBar::AppearOn(GameplayScreen& screen) {
    if (!contentItemDrops.empty()) screen.AddCountItemDrop(contentItemDrops);
    if (!contentItemDrags.empty()) screen.AddCountItemDrag(contentItemDrags);
    screen.DeactiveDrags(idDrags);
}

// Find list

void FindList::ShowFindList() {
    if (!HasAppeared()) Appear();
}

void FindList::AppearOn(GameplayScreen& screen) {
    if (!itemSprites.empty()) return screen.AddCountItemFind(itemSprites);
    auto level = object->GetAbove<StagedLevel>();
    // With count 0 in a level of length 5 this makes 5 cells; a count of 3 stays 3.
    screen.AddCountItemFind(count == 0 && level ? level->levelLength : count);
}

void FindList::Collect(Vector2 place, std::shared_ptr<Art> picture) {
    // The cells must be on the screen before anything flies to them.
    ShowFindList();
    auto screen = GameplayScreen::Current();
    if (!screen) return;
    // Pictures match by pointer, and the insert fails for a filled cell. If cells 0 and 1 share a
    // picture, the first find takes cell 0, the second cell 1, and a third goes on to the general
    // effect below.
    for (size_t cell = 0; cell < itemSprites.size(); ++cell)
        if (itemSprites[cell] == picture && filled.insert(cell).second)
            return screen->SpawnFxCollectFindItem(place, picture, int(cell));
    screen->SpawnFxFindItem(place, picture);
}

void FindList::ClearFindList() {
    if (auto screen = GameplayScreen::Current()) screen->ClearItemFind();
}

// Hand

TutorialHand& TutorialHand::On(Object& place) {
    if (auto own = place.Get<TutorialHand>()) return *own;
    auto& hand = place.Add<TutorialHand>();
    // A hand added here waits for its caller to show it; one that exists already keeps its own
    // settings.
    hand.showsAtStart = false;
    hand.startPos = &place;
    return hand;
}

void TutorialHand::AppearOn(GameplayScreen& screen) {
    auto level = object->GetAbove<Level>();
    const bool isWanted = onEveryCard || (level && level->controller && level->controller->ShowsHands());
    if (!startPos || !isWanted) return;
    if (endPos)
        screen.ActiveHandMoveTut(*startPos, *endPos);
    else
        screen.ActiveHandTapTut(*startPos);
    isShowing = true;
    if (!level) return;
    // Removing first leaves one listener however often the hand is shown. A report of 0 points, as
    // at the start of a level, leaves the hand up.
    level->UpdateProgress.Remove(this);
    level->UpdateProgress.Add(this, [this](int current, int) {
        if (current > 0) HideHand();
    });
}

void TutorialHand::LateUpdate() {
    ScreenPiece::LateUpdate();
    if (!isShowing) return;
    auto level = object->GetAbove<Level>();
    if ((level && level->IsEnding()) || !startPos || !startPos->IsActive() || Acting::IsLocked(*startPos)) HideHand();
}

void TutorialHand::HideHand() {
    auto screen = GameplayScreen::Current();
    // The flag makes sure that a piece takes down only a hand it has shown itself, since several
    // pieces use the same screen.
    if (std::exchange(isShowing, false) && screen) screen->DeactiveHandTut();
}

// Number

ProgressNumber& ProgressNumber::Of(Object& level, const char* key) {
    auto& number = GetOrAdd<ProgressNumber>(level);
    // A text set in the scene wins over the one the level's class asks for.
    if (number.key.empty()) number.key = key;
    return number;
}

void ProgressNumber::Awake() {
    if (auto screen = GameplayScreen::Current()) {
        screen->ActiveProgressBar(false);
        screen->ActiveProgressText(true);
    }
    MutilLanguage::Instance().OnLanguageChanged.Add(this, [this] { Refresh(); });
    Refresh();
}

void ProgressNumber::SetNumber(int number) {
    // Without a lowest value the number is compared with itself and passes unchanged. With lowest
    // 0, a change of -150 from 100 gives 0, not -50.
    value = std::max(number, lowest.value_or(number));
    Refresh();
}

void ProgressNumber::Refresh() const {
    auto screen = GameplayScreen::Current();
    if (!screen || key.empty()) return;
    screen->SetProgressText(MutilLanguage::getStringWithKey(key, StateCapText::FirstCap, FormatText::F_Int, value));
}

COMPONENT(ScreenPiece, Component)
COMPONENT(ItemBar, ScreenPiece)
COMPONENT(FindList, ScreenPiece)
COMPONENT(TutorialHand, ScreenPiece)
COMPONENT(ProgressNumber, Component)
