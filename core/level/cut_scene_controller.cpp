/*
 * Plays a comic whose panels wait outside the canvas, or transparent, and come in one after the
 * other until the button to go on appears. Init has to run before ShowCutScene, as it collects the
 * panels and moves them to their starts. From Play on, a single delayed call named nextPanel
 * drives the sequence, and a touch may run its step early. The next button, a late touch and a
 * skip all end in Close, which stops what is pending and runs the list that leads on.
 */
#include "core/level/cut_scene_controller.h"

#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "core/level/level.h"
#include "core/level/level_controller.h"
#include "core/level/own_level.h"
#include "engine/animation/tween.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/own.h"
#include "engine/screen/display.h"
#include "engine/screen/input.h"
#include "engine/widgets/widget.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/ads/base/game_around_ads.h"

using Item::ActionForStepManager::DoAll;
using Item::ActionForStepManager::StopAll;

static constexpr auto nextPanel = "next panel";
static constexpr double timeToRead = 0.7;  // the last panel, before a touch beside the button turns the page

// A panel

void SceneObj::Init(CutSceneController& owner) {
    cutSceneController = &owner;
    if (auto box = object->GetBox()) curPos = box->At();
}

void SceneObj::Setup() {
    auto box = object->GetBox();
    if (!box || !cutSceneController) return;
    const Vector2 canvas = cutSceneController->canvas ? cutSceneController->canvas->Size() : Vector2{};
    // Leaves a whole panel width to spare: on a canvas 10 wide, a panel 4 wide gets 6 + 5 = 11, so
    // its near edge stands at 9 while the canvas ends at 5.
    const float away = 1.5f * box->Size().x + 0.5f * canvas.x;
    // A narrow panel would still peep in at the edge of a tall screen, and of one that a banner's strip gives back.
    const Vector2 window = display.WindowSize();
    // The second value is the canvas height in the window's shape: 10 by 16 in a window of 1000 by
    // 2000 gives 20, which wins over 16.
    const float height = std::max(canvas.y, canvas.x * window.y / window.x);
    const float awayUpright = std::max(away, (box->Size().y + height) / 2);
    // The states name the direction of travel, so MoveLeft starts at positive x. The other axis
    // keeps its value from curPos.
    outside = curPos;
    if (cutSceneState == CutSceneState::MoveLeft) outside.x = away;
    if (cutSceneState == CutSceneState::MoveRight) outside.x = -away;
    if (cutSceneState == CutSceneState::MoveTop) outside.y = -awayUpright;
    if (cutSceneState == CutSceneState::MoveDown) outside.y = awayUpright;
    if (cutSceneState == CutSceneState::ChangeAlpha && !Get<CanvasGroup>()) object->Add<CanvasGroup>();
    Enter(0);
}

void SceneObj::Enter(float part) {
    if (cutSceneState == CutSceneState::ChangeAlpha)
        Get<CanvasGroup>()->SetAlpha(part);
    else if (auto box = object->GetBox())
        box->SetAt(Mix(outside, curPos, part));
}

// ShowNextPanel does not wait for this task, so a long actionStart makes the panel arrive later
// without holding up the next one.
Task SceneObj::ActionScene(float timeAction) {
    auto start = DoAll(*this, actionStart);
    co_await start;
    if (cutSceneController) cutSceneController->Uncover();
    Change(*this, "entrance", 0, 1, timeAction, [this](float part) { Enter(part); }).Ease(Ease::InSine);
    After("EndAction", timeAction, [this] { DoAll(*this, actionEnd); });
}

void SceneObj::Stop() {
    StopAll(actionStart);
    StopAll(actionEnd);
}

// The sequence

static void HideBanner() {
    if (AdsHelper::Instance) AdsHelper::Instance->hideBanner();
}

void CutSceneController::Init() {
    // A missing key reads as 1, a first showing. ShowCutScene stores 0, so this has to be read
    // before it runs.
    if (skipBtn) skipBtn->object->SetShown(settings.GetInt(FirstShowedKey(), 1) != 1);
    object->Show();
    auto level = object->GetAbove<Level>();
    auto& group = GetOrAdd<CanvasGroup>(*object);
    group.ignoresParentGroups = true;  // its buttons work while the screen is closed for an ending
    if (level && level->IsEnding())
        group.SetAlpha(0);
    else
        HideBanner();
    GameAroundAds::wholePicture = object;
    if (sceneObjs.empty())
        for (auto panel : object->GetAllBelow<SceneObj>()) sceneObjs.push_back(panel);
    std::erase_if(sceneObjs, [](auto& panel) { return !panel; });
    for (auto& panel : sceneObjs) panel->Init(*this);
    if (nextBtn) nextBtn->object->Hide();
    for (auto& panel : sceneObjs) panel->Setup();
    if (nextBtn) nextBtn->clicked.Add(this, [this] { Close(actionEnd); });
    if (skipBtn) skipBtn->clicked.Add(this, [this] { Skip(); });
}

/// The banner stays until the scene is covered, which would jump into the strip that it leaves.
void CutSceneController::Uncover() {
    auto group = Get<CanvasGroup>();
    // Each panel calls this. Once alpha is above 0 there is nothing to uncover, and later panels
    // do not restart the fade.
    if (!group || group->alpha > 0) return;
    Change(*group, "shown", 0, 1, timeMove, [group](float alpha) { group->SetAlpha(alpha); })
        .Ease(Ease::InSine)
        .OnDone(this, HideBanner);
}

void CutSceneController::ShowCutScene() {
    settings.SetInt(FirstShowedKey(), 0);
    auto levels = OwnLevel::Controller(*object);
    if (levels) levels->StopSkipping();
    // In a repeated level the comic before the start is skipped, while one after the start still
    // plays.
    if (levels && levels->isRepeated && !levels->currentLevel->IsStarted()) return Skip();
    Play();
}

Task CutSceneController::Play() {
    auto start = DoAll(*this, actionStart);
    co_await start;
    // The comic may have been closed while its start list ran; without this check its panels would
    // still come in.
    if (isClosed) co_return;
    isPlaying = true;
    After(nextPanel, 0.5, [this] { ShowNextPanel(); });
}

/// On the clock alone: nobody waits for a panel's own lists.
void CutSceneController::ShowNextPanel() {
    // A touch can come before the delayed call is due. Cancelling that call keeps it from bringing
    // a second panel right after.
    CancelCalls(nextPanel);
    if (shown == sceneObjs.size()) {
        if (followsTouch) return ShowNextBtn();
        After(nextPanel, 1, [this] { ShowNextBtn(); });
        return;
    }
    auto& panel = *sceneObjs[shown++];
    panel.ActionScene(timeMove);
    // With timeMove 0.6 and timeDelay 1, the next step comes after 1.6 seconds. After the last
    // panel, followsTouch shows the button at 0.6, otherwise it takes 1.6 + 1 = 2.6.
    const bool isDone = followsTouch && shown == sceneObjs.size();
    After(nextPanel, isDone ? timeMove : timeMove + panel.timeDelay, [this] { ShowNextPanel(); });
}

void CutSceneController::ShowNextBtn() {
    isPlaying = false;
    if (nextBtn) nextBtn->object->Show();
    After(nextPanel, timeToRead, [this] { isRead = true; });
}

void CutSceneController::Update() {
    // Between isPlaying and isRead lies a gap of timeToRead in which a touch does nothing, so a
    // tap meant for the last panel does not close the comic.
    if (!followsTouch || !(isPlaying || isRead) || isClosed || !input.IsPressed()) return;
    auto touched = input.ControlAt(input.PointerInWorld());
    const bool isOnPage = !touched || (touched->object->IsInside(*object) && !dynamic_cast<Button*>(touched));
    if (isOnPage) isRead ? Close(actionEnd) : ShowNextPanel();
}

void CutSceneController::Skip() {
    AudioCtrl::Instance().StopSound();
    Close(canSkipByEndAction ? actionEnd : actionSkip);
}

void CutSceneController::Close(Item::StepList& list) {
    // The flag is set before anything else runs, so an action in the list that leads back here
    // returns at once.
    if (std::exchange(isClosed, true)) return;
    CancelCalls(nextPanel);
    StopAll(actionStart);
    for (auto& panel : sceneObjs) {
        if (!panel) continue;
        panel->Stop();
        panel->StopWaiting(true);
    }
    GameAroundAds::wholePicture = {};
    if (AdsHelper::Instance) AdsHelper::Instance->showBanner({.placement = "in_game"});
    DoAll(*this, list);
    if (auto levels = OwnLevel::Controller(*object)) levels->SkipEnding();  // the comic was all of it
}

COMPONENT(SceneObj, Component)
COMPONENT(CutSceneController, Component)
