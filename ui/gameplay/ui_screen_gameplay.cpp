/*
 * Runs the gameplay screen's changing parts: progress bar, toast, result marks, hints and flying
 * pictures. Active and Refresh clear what the last level left, and the level then drives the rest
 * through the overrides. Two things decide whether the side buttons are seen, the screen's
 * interactable flag and isSceneAlone, so both LockInteract and EndSceneAlone look at the pair.
 * Progress and hints run as coroutines whose handles let later calls stop them or wait for them,
 * while the toast is a countdown in Update.
 */
#include "ui/gameplay/ui_screen_gameplay.h"

#include <utility>

#include "core/characters/bubbles_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "core/player/ab_test_configure.h"
#include "core/player/user_data.h"
#include "core/scenery/clear_view.h"
#include "core/touch/interact_handler.h"
#include "engine/animation/tween.h"
#include "engine/scene/own.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "engine/screen/input.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/analytics/log_tracker.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/mutil_language.h"
#include "sdk/foundation/player_prefs_util.h"
#include "ui/common/ui_extention.h"
#include "ui/common/ui_sounds.h"
#include "ui/gameplay/level_help.h"

// For each level

void UIScreenGameplay::Initialize(UICtrl& controller) {
    GameplayScreen::Initialize(controller);
    screenState = ScreenState::GamePlay;
    draggableAndDroppableUI->Initialize();
    HideToast();
    handTut->Deactive();
}

void UIScreenGameplay::Active() {
    GameplayScreen::Active();
    openRestartLevelPopupBtn->object->SetShown(ABTestConfigure::EnableReloadButton);
    DavirGameCtrl::Instance->HideBanner();
    DavirGameCtrl::Instance->ShowBanner("in_game");
    HideToast();
    EmptyBars();
    SetActiveBtnSkip(false);
    ActiveProgressBar(true);
    ActiveProgressText(false);
    ShowHintButton();
    clock->Active();
    // Clears a lone scene left over from the level before, or the side buttons would stay faded
    // until its delayed call came.
    EndSceneAlone();
    handTut->Deactive();
    AdsHelper::Instance->loadFull4ThisTurn(
        {.placement = "default", .isSplash = true, .level = GameRes::GetLevel(Level_type::Common)});
}

void UIScreenGameplay::Deactive() {
    EmptyBars();
    GameplayScreen::Deactive();
}

// Active on the find list empties and hides it, so this is right both on entering and on leaving
// the screen.
void UIScreenGameplay::EmptyBars() {
    uiListItemFind->Active();
    uiListItemDrag->Active();
}

void UIScreenGameplay::Refresh() {
    // Must come before the bar is cleared, or a fill still running would write its old amount and
    // count back in the next frame.
    updateProgressBarCoroutine.Stop();
    progressBarFill->SetAmount(0);
    progressBarStateText->SetText("");
    clock->object->Hide();
    centerGameObject->Hide();
    checkGameObject->Hide();
    crossGameObject->Hide();
    // Drops the last level's action, so the scene's button can't call into a level that is gone.
    OnClickCheck({});
    DeactivateDraggableAndDroppable();
}

// The alpha takes a quarter of a second, but blocksRays changes at once. The bool is also the
// goal: true is alpha 1, false is 0. It starts from the present alpha, so a fade turned round at
// 0.4 goes on from 0.4 without a jump.
static void FadeTo(Object& object, bool shown) {
    constexpr float seconds = 0.25f;
    auto& group = GetOrAdd<CanvasGroup>(object);
    group.blocksRays = shown;
    Change(group, "shown", group.alpha, shown, seconds, [&group](float alpha) { group.SetAlpha(alpha); });
}

// Goes against its name: true makes the screen usable, false locks it.
void UIScreenGameplay::LockInteract(bool usable) {
    Get<CanvasGroup>()->interactable = usable;
    // They would lie over the ending.
    ShowSideButtons(usable && !isSceneAlone);
    // Depends on usable alone, so the drag bar stays in sight during a lone scene.
    FadeTo(*uiListItemDrag->object, usable);
}

void UIScreenGameplay::ShowSideButtons(bool shown) {
    for (auto& button : sideButtons) FadeTo(*button, shown);
}

// May be called again while it is on, which starts the wait anew. UpdateProgress does so with each
// step, so the buttons come back 45 seconds after the last one.
void UIScreenGameplay::ShowSceneAlone() {
    constexpr float atALoss = 45;
    constexpr auto end = "EndSceneAlone";
    isSceneAlone = true;
    ShowSideButtons(false);
    // Without this a step at second 40 would still see the scene end at 45, by the first call,
    // instead of at 85.
    CancelCalls(end);
    After(end, atALoss, [this] { EndSceneAlone(); });
}
void UIScreenGameplay::EndSceneAlone() {
    // A second call does nothing, so Active, the hint recommendation and the delayed call may all
    // come here in any order.
    if (!std::exchange(isSceneAlone, false)) return;
    // On a locked screen the buttons stay away. LockInteract(true) brings them later, since
    // isSceneAlone is false by then.
    ShowSideButtons(Get<CanvasGroup>()->interactable);
}

// The skip button and the rest of the screen take turns, so showing one always hides the other.
void UIScreenGameplay::SetActiveBtnSkip(bool shown) {
    btnSkip->object->SetShown(shown);
    contentObj->SetShown(!shown);
}

// Title, progress, clock and result

void UIScreenGameplay::SetTitle(const std::string& key) {
    UIExtention::SetText(titleText.Get(), key, StateCapText::FirstCap);
}

void UIScreenGameplay::UpdateProgress(int current, int max) {
    updateProgressBarCoroutine.Stop();
    if (isSceneAlone) ShowSceneAlone();
    // No progress, or a screen that is not active, is written at once without a fill: 0 of 5 gives
    // an empty bar and "0/5".
    if (current <= 0 || !object->IsActive())
        return ShowProgress(max > 0 ? float(current) / float(max) : 0, current, max);
    updateProgressBarCoroutine = FillProgress(current, max);
}

// Starts from what the bar shows now, so a fill that was cut short goes on smoothly. From 2/5 to
// 3/5 the bar is at 0.5 halfway, and the text still says "2/5" because int(2.5) is 2.
Routine UIScreenGameplay::FillProgress(int to, int max) {
    constexpr float seconds = 0.25f;
    // With max 0 the bar ends full, not empty: only a current above 0 gets here.
    const float begin = progressBarFill->amount, end = max > 0 ? float(to) / float(max) : 1;
    for (float elapsed = gameTime.delta; elapsed < seconds; elapsed += gameTime.delta) {
        const float fill = Mix(begin, end, elapsed / seconds);
        ShowProgress(fill, int(fill * float(max)), max);
        co_await NextFrame();
    }
    // The loop ends before the full time and rounds counts down, so the exact end has to be
    // written here.
    ShowProgress(end, to, max);
}

void UIScreenGameplay::ShowProgress(float fill, int current, int max) {
    progressBarFill->SetAmount(fill);
    progressBarStateText->SetText(std::to_string(current) + "/" + std::to_string(max));
}

void UIScreenGameplay::SetClockTime(float seconds) {
    // A time sent while the clock is not active is dropped, not kept, so SetActivateClock(true)
    // has to come first.
    if (clock->object->IsActive()) clock->SetTime(seconds);
}

/// At the first of these places, unless another hides clearly less of the scene.
static void PutClear(Box& box, const Image& picture, const std::vector<Vector2>& places) {
    constexpr float tolerable = 0.4f;
    // Needs at least one place. It is set before the level is looked up, so without a level the
    // box still stands there.
    box.SetAt(places[0]);
    auto level = DavirGameCtrl::CurrentLevel();
    if (!level) return;
    constexpr float spokenWords = 3;  // as many as the picture could hide
    ClearView view(*level->object);
    const float size = picture.Bounds().Size().x * picture.Bounds().Size().y;
    for (auto bubble : level->object->GetAllBelow<BubblesCtrl>(false)) {
        // A bubble no larger than the picture weighs 3, and a larger one more by its share: for a
        // picture of 100 by 100, a bubble of 200 by 100 weighs 6.
        const Vector2 words = bubble->Body().Size();
        view.Add(bubble->Body(), spokenWords * std::max(1.f, words.x * words.y / size));
    }
    // Each trial moves the box, because the picture's bounds follow it. The outer SetAt is needed,
    // or the box would stay where it was tried last.
    box.SetAt(ClearView::FindPlace(places, tolerable, [&](Vector2 place) {
        box.SetAt(place);
        return view.HiddenBy(picture.Bounds());
    }));
}

void UIScreenGameplay::ShowResult(bool isWin) {
    constexpr float aside = 330;
    auto& box = *centerGameObject->GetBox();
    const float height = box.At().y;
    // The middle comes first, then 330 to the right, then 330 to the left. The height is read from
    // the box and kept, so repeated results don't drift. The check picture is measured for a loss
    // too.
    PutClear(box, *checkGameObject->Get<Image>(), {{0, height}, {aside, height}, {-aside, height}});
    DeactiveHandTut();
    // Outside the normal story state the centre is shown with neither mark.
    const bool isMarked = DavirGameCtrl::storyState() == StoryState::Normal;
    centerGameObject->Show();
    checkGameObject->SetShown(isMarked && isWin);
    crossGameObject->SetShown(isMarked && !isWin);
}

// Toast

void UIScreenGameplay::ShowToast(const std::string& key, float seconds) {
    // An unknown key is only logged; the toast is shown all the same. An empty key is not
    // reported.
    if (!key.empty() && !MutilLanguage::HasKey(key)) LogError("there is no text '" + key + "' for a toast");
    ShowToastText(key, seconds);
}
void UIScreenGameplay::ShowToastText(const std::string& text, float seconds) {
    delayTimeToast = seconds;
    toast = text;
    auto& panel = ToastPanel();
    panel.Hide();  // shown again it slides in anew
    UIExtention::SetText(beginText.Get(), text, StateCapText::FirstCap);
    PlaceToast();
    panel.Show();
}

// Builds a toast that is up once more from the kept key or text. A timed one gets 3 seconds again,
// even with 0.5 left, and one without a limit keeps 0 and stays.
void UIScreenGameplay::ReloadToast() {
    if (ToastPanel().IsShown()) ShowToastText(toast, delayTimeToast > 0 ? 3 : 0);
}

/// Higher than usual, where that hides clearly less of the scene.
void UIScreenGameplay::PlaceToast() {
    constexpr float height = 156, heightOnScaledLevels = 329, step = 90;
    auto level = DavirGameCtrl::CurrentLevel();
    const float usual = level && level->isScaleLevel ? heightOnScaledLevels : height;
    auto& box = *ToastPanel().GetBox();
    std::vector<Vector2> places;
    // Tries 156, 246, 336 and 426, or 329, 419, 509 and 599 on scaled levels, the usual height
    // first.
    for (int steps = 0; steps < 4; ++steps) places.push_back({box.At().x, usual + float(steps) * step});
    PutClear(box, *ToastPanel().Get<Image>(), places);
}

void UIScreenGameplay::HideToast() {
    delayTimeToast = 0;
    ToastPanel().Hide();
}

std::vector<Rect> UIScreenGameplay::Panels() const {
    std::vector<const Object*> all{header.Get(),           &ToastPanel(),         uiListItemFind->object,
                                   uiListItemDrag->object, checkGameObject.Get(), crossGameObject.Get()};
    for (auto& button : sideButtons) all.push_back(button.Get());
    std::vector<Rect> panels;
    // Whatever is listed above needs an Image once it is active, as the pointer is used without a
    // test.
    for (auto panel : all)
        if (panel->IsActive()) panels.push_back(panel->Get<Image>()->Bounds());
    return panels;
}

/// The opening line may lie over what the player is looking for.
static bool IsIntroInTheWay(const std::string& toast) {
    auto level = DavirGameCtrl::CurrentLevel();
    auto handler = level ? level->Get<InteractHandler>() : nullptr;
    // Compares keys, so only a toast shown with the level's IntroKey counts, and only during a
    // drag.
    return handler && toast == level->configuration->IntroKey && handler->currInterType() == InteractionType::Drag;
}

void UIScreenGameplay::Update() {
    // Zero means no time limit. Such a toast also skips the check for the opening line below, and
    // stays until something hides it.
    if (delayTimeToast <= 0) return;
    delayTimeToast -= gameTime.delta;
    if (delayTimeToast <= 0 || IsIntroInTheWay(toast)) HideToast();
}

// Buttons

void UIScreenGameplay::OpenSkipLevelPopup() {
    UISounds::Tap();
    uiCtrl->ShowPopup(PopupState::SkipLevel);
}
void UIScreenGameplay::OpenRestartLevelPopup() {
    UISounds::Tap();
    uiCtrl->ShowPopup(PopupState::RestartLevel);
}
void UIScreenGameplay::OpenPausePopup() {
    UISounds::Tap();
    uiCtrl->ShowPopup(PopupState::Pause);
}
void UIScreenGameplay::OpenSkipIntro() {
    UISounds::Tap();
    DavirGameCtrl::Instance->LevelCtrl->SkipIntro();
}
void UIScreenGameplay::OnCheckClear() {
    UISounds::Tap();
    // Calls a copy, because the action may itself set or clear OnClickCheckClear, which would
    // destroy the function while it runs.
    if (auto action = OnClickCheckClear) action();
}

void UIScreenGameplay::OpenGetHintPopup() {
    UISounds::Tap();
    // The second test keeps an impatient second tap from starting another wait and costing another
    // point.
    if (DavirGameCtrl::Instance->isShowTut || awaitedHint.IsRunning()) return;
    PlayerPrefsUtil::haveNeverOpenedHintPopup = false;
    auto level = DavirGameCtrl::CurrentLevel();
    if (level) {
        level->enableHintRecommendation = false;
        // Takes the hand away only if it was pointing at the hint button; a hand put up for
        // something else stays.
        if (std::exchange(level->isShowingHintRecommendation, false)) handTut->Deactive();
    }
    if (!DavirGameCtrl::HasHintList()) return UseHint();
    awaitedHint = AwaitHint(level);
}

/// While a step is being acted, the next hint would run ahead of the picture, or has not begun yet. One that comes late
/// takes nothing out of the player's hand.
Routine UIScreenGameplay::AwaitHint(Ref<Level> level) {
    // Tied to the coroutine's scope, so the bulb stops on each way out, whichever co_return is
    // taken. The Ref is tested because the bulb may be gone by then.
    struct Thinking {
        explicit Thinking(ClipPlayer& bulb) : bulb(&bulb) { bulb.PlayDefault(); }
        ~Thinking() {
            if (bulb) bulb->Stop();
        }
        Ref<ClipPlayer> bulb;
    } thinking(*bulb);
    const double begin = gameTime.now;
    // The level is tested anew each frame, as it can vanish during the wait. Giving up here costs
    // no point, since UseHint is what takes it.
    while (level && !level->IsEnding() && !uiCtrl->GetPopup<PopupUI>()) {
        const bool isLate = gameTime.now - begin > Level::longestActBeforeHint, isThere = level->GetHint() != nullptr;
        // Being late replaces only IsHintReady. A finger on the screen still holds the hint back.
        if (isThere && input.Touches().empty() && (isLate || level->IsHintReady())) co_return UseHint();
        // With no hints at all all_of is true, so the player is told at once and not after the
        // long wait.
        if (!isThere && (isLate || std::ranges::all_of(level->GetHints(), &Hint::IsPassed)))
            co_return ShowToast("no_hint_left", 2);
        co_await NextFrame();
    }
}

void UIScreenGameplay::UseHint() {
    // Free help takes no point and is not logged as a use.
    if (!DavirGameCtrl::Instance->IsHelpFree()) {
        if (UserData::HintPoints() <= 0) return void(uiCtrl->ShowPopup(PopupState::GetHint));
        UserData::AddHintPoints(-1);
        LogInGame::LogTracker::LogUseHints("reward", "use_hint", false,
                                           DavirGameCtrl::Instance->LevelCtrl->GetCurrentLevelId(), 1);
    }
    LevelHelp::ShowHint();
}

void UIScreenGameplay::OpenGetAnswersPopup() {
    UISounds::Tap();
    auto& levels = *DavirGameCtrl::Instance->LevelCtrl;
    // Asked before the points, so answers already shown open again without costing one.
    if (levels.HasShowedAnswers()) {
        LevelHelp::ShowAnswers();
    } else if (UserData::QuestionPoints <= 0) {
        uiCtrl->ShowPopup(PopupState::GetAnswers);
    } else {
        UserData::QuestionPoints += -1;
        LogInGame::LogTracker::LogUseHints("reward", "use_answer", false, levels.GetCurrentLevelId(), 1);
        LevelHelp::ShowAnswers();
    }
}

void UIScreenGameplay::UpdateHint() { openGetAnswersPopupBtn->object->SetShown(DavirGameCtrl::HasHintList()); }

// Lists and what flies into them

void UIScreenGameplay::AddCountItemFind(const std::vector<std::shared_ptr<Art>>& pictures) {
    uiListItemFind->AddCountItems(pictures);
}
void UIScreenGameplay::AddCountItemDrag(const std::vector<ContentItemDrag>& items) {
    uiListItemDrag->AddCountItemDrag(items);
}
void UIScreenGameplay::AddCountItemDrop(const std::vector<ContentItemDrop>& items) {
    uiListItemDrag->AddCountItemDrop(items);
}

// Gives back a reference to a clone that is gone once it arrives, so callers send it off at once
// and don't keep it.
FxFindItem& UIScreenGameplay::SpawnFx(Vector2 place, std::shared_ptr<Art> picture) {
    auto& fx = *Clone(*fxFindItemPrf->object, *contentObj).Get<FxFindItem>();
    fx.object->Show();
    fx.object->SetPosition(place);
    fx.SetIcon(std::move(picture));
    return fx;
}
void UIScreenGameplay::SpawnFxFindItem(Vector2 place, std::shared_ptr<Art> picture) {
    // The picture is needed twice, by the flier and by the cell. Moving it into SpawnFx could
    // leave the cell with none, as the order in which arguments are evaluated is not fixed.
    uiListItemFind->AutoSCR(SpawnFx(place, picture), picture);
}
void UIScreenGameplay::SpawnFxCollectFindItem(Vector2 place, std::shared_ptr<Art> picture, int id) {
    uiListItemFind->MoveHorNormal(SpawnFx(place, std::move(picture)), id);
}
void UIScreenGameplay::SpawnFxToProgressBar(Vector2 place, float seconds) {
    // Flies without a picture and without a callback, so its arrival does not change the bar;
    // UpdateProgress has to be called for that.
    SpawnFx(place, nullptr).FlyFor(*progressBarStateText->object, seconds);
}

// A picture to drag onto another one

void UIScreenGameplay::ActiveDraggableAndDroppable(std::function<void()> onDone) {
    draggableAndDroppableUI->SetAction(std::move(onDone));
    draggableAndDroppableUI->Activate();
}
// Refresh calls this too, so an action from the last level can't be set off in the next.
void UIScreenGameplay::DeactivateDraggableAndDroppable() {
    draggableAndDroppableUI->Deactivate();
    draggableAndDroppableUI->ResetAction();
}

COMPONENT(UIScreenGameplay, ScreenUI)
