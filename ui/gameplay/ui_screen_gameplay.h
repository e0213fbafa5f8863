// The HUD: a level's title and progress, the clock, toasts, buttons, the bars at the bottom, and the effects that fly
// between them and the level.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/views/gameplay_screen.h"
#include "engine/animation/clip.h"
#include "engine/widgets/button.h"
#include "engine/widgets/image.h"
#include "engine/widgets/label.h"
#include "ui/gameplay/draggable_and_droppable_ui.h"
#include "ui/gameplay/hand_tut.h"
#include "ui/gameplay/ui_gameplay_clock.h"
#include "ui/gameplay/ui_list_item_drag.h"
#include "ui/gameplay/ui_list_item_find.h"

// The concrete screen behind GameplayScreen. Calls that only pass something on to a widget are
// answered here; those that keep state or need an order of steps are in the .cpp. The widgets are
// Refs filled from the scene, and most are used without a test, so what REQUIRED lists has to be
// there.
class UIScreenGameplay : public GameplayScreen {
  public:
    Ref<UIGameplayClock> clock;
    Ref<Object> header;
    Ref<Label> titleText;
    Ref<Object> progressBarBG;
    Ref<Image> progressBarFill;
    Ref<Label> progressBarStateText;
    Ref<Label> ProcessText;  // what some levels show instead of the bar
    // ShowResult shows the first and at most one of the other two.
    Ref<Object> centerGameObject, checkGameObject, crossGameObject;
    Ref<Button> openGetHintsPopupBtn, openGetAnswersPopupBtn, openRestartLevelPopupBtn, btnSkip;
    // May be empty. Each one gets a CanvasGroup when it is first faded and needs an Image for
    // Panels.
    std::vector<Ref<Object>> sideButtons;  // not to be seen while an ending is acted
    // Its parent must have an Image, which PlaceToast and Panels measure.
    Ref<Label> beginText;                  // of the toast; its parent is the panel
    Ref<Object> contentObj;                // all but btnSkip
    Ref<HandTut> handTut;
    Ref<UIListItemFind> uiListItemFind;
    Ref<UIListItemDrag> uiListItemDrag;
    // The pattern for SpawnFx, which clones it for each flight; it never flies itself.
    Ref<FxFindItem> fxFindItemPrf;
    Ref<UserInterface::DraggableAndDroppableUI> draggableAndDroppableUI;
    Ref<ClipPlayer> bulb;  // plays while a hint waits for the scene to rest

    void Initialize(UICtrl& controller) override;
    void Active() override;
    void Deactive() override;
    void Update() override;

    void UpdateProgress(int current, int max) override;
    void SetTitle(const std::string& key) override;
    void AddTime(float seconds) override { clock->AddTime(seconds); }
    void SetClockPause(bool paused) override { clock->isPaused = paused; }
    void ShowToast(const std::string& key, float seconds) override;
    void ShowToastText(const std::string& text, float seconds) override;
    void ReloadToast() override;
    void HideToast() override;
    std::vector<Rect> Panels() const override;
    void LockInteract(bool usable) override;

    // Goes against its name: it hands both times to the clock and gives nothing back.
    void GetTimeStar(float time3Start, float timeLevel) override { clock->GetTimeStar(time3Start, timeLevel); }
    void SetActivateClock(bool shown) override { clock->object->SetShown(shown); }
    void SetClockTime(float seconds) override;
    int CheckStar() const override { return clock->CurrentStarState(); }
    void ShowResult(bool isWin) override;
    // Leaves check and cross as they are, because ShowResult sets both anew.
    void HideResult() override { centerGameObject->Hide(); }
    void Refresh() override;
    void UpdateHint() override;
    // The button stays in sight and only stops answering; ShowHintButton and HideHintButton change
    // whether it is seen.
    void SetActiveShowHintsPopup(bool usable) override { openGetHintsPopupBtn->interactable = usable; }
    void ShowHintButton() override { openGetHintsPopupBtn->object->Show(); }
    void HideHintButton() override { openGetHintsPopupBtn->object->Hide(); }
    void SetActiveBtnSkip(bool shown) override;
    // Doesn't touch the text that can stand in for the bar. Whoever swaps them has to call
    // ActiveProgressText as well, as Active does.
    void ActiveProgressBar(bool shown) override { progressBarBG->SetShown(shown); }
    void ActiveProgressText(bool shown) override { ProcessText->object->SetShown(shown); }
    // Only sets the words; ActiveProgressText decides whether they are seen.
    void SetProgressText(const std::string& text) override { ProcessText->SetText(text); }
    Object* ProgressBarParent() override { return progressBarFill->object->Parent(); }

    void ShowHintRecommendation() override {
        // Comes first, so that side buttons faded for a lone scene are on their way back before
        // the hand points.
        EndSceneAlone();
        // A hidden hint button gets no hand, as it would point at nothing.
        if (openGetHintsPopupBtn->object->IsActive()) handTut->ActiveHandTap(*openGetHintsPopupBtn->object);
    }
    void ActiveHandMoveTut(const Object& from, const Object& to, Vector2 beyond = {}) override {
        handTut->ActiveHandMove(from, to, beyond);
    }
    void ActiveHandTapTut(const Object& place) override { handTut->ActiveHandTap(place); }
    void DeactiveHandTut() override { handTut->Deactive(); }
    bool isActiveHandTut() const override { return handTut->isActiveHandTut; }

    void AddCountItemFind(int count) override { uiListItemFind->AddCountItem(count); }
    void AddCountItemFind(const std::vector<std::shared_ptr<Art>>& pictures) override;
    // Hides the list as well as emptying it.
    void ClearItemFind() override { uiListItemFind->Active(); }
    void AddCountItemDrag(const std::vector<ContentItemDrag>& items) override;
    void AddCountItemDrop(const std::vector<ContentItemDrop>& items) override;
    void DeactiveDrags(const std::vector<int>& ids) override { uiListItemDrag->DeactiveDrags(ids); }
    // Hints asked of this screen come from the drag bar alone; the find list gives none.
    Hint* GetHint() override { return uiListItemDrag->GetHint(); }
    std::vector<Hint*> GetListHints() override { return uiListItemDrag->GetHints(); }

    void SpawnFxFindItem(Vector2 place, std::shared_ptr<Art> picture) override;
    void SpawnFxCollectFindItem(Vector2 place, std::shared_ptr<Art> picture, int id) override;
    void SpawnFxToProgressBar(Vector2 place, float seconds) override;

    void ActiveDraggableAndDroppable(std::function<void()> onDone) override;
    void DeactivateDraggableAndDroppable() override;

    // The buttons
    void OpenSkipLevelPopup();
    void OpenGetHintPopup();
    void OpenGetAnswersPopup();
    void OpenRestartLevelPopup();
    void OpenPausePopup();
    void OpenSkipIntro();
    /// For a scene's own button: does what the level has given to OnClickCheck last.
    void OnCheckClear();
    // Replaces the action given before, and an empty one clears it, which is how Refresh uses it.
    void OnClickCheck(std::function<void()> action) { OnClickCheckClear = std::move(action); }
    /// For a first visit: what only helps and counts comes with the next level, or after a while without a step.
    void ShowSceneAlone();

    // Only titleText and sideButtons are missing from REQUIRED, so a scene may leave these two
    // out.
    FIELDS(UIScreenGameplay, clock, header, titleText, progressBarBG, progressBarFill, progressBarStateText,
           ProcessText, centerGameObject, checkGameObject, crossGameObject, openGetHintsPopupBtn,
           openGetAnswersPopupBtn, openRestartLevelPopupBtn, btnSkip, sideButtons, beginText, contentObj, handTut,
           uiListItemFind, uiListItemDrag, fxFindItemPrf, draggableAndDroppableUI, bulb)
    REQUIRED(UIScreenGameplay, clock, header, progressBarBG, progressBarFill, progressBarStateText, ProcessText,
             centerGameObject, checkGameObject, crossGameObject, openGetHintsPopupBtn, openGetAnswersPopupBtn,
             openRestartLevelPopupBtn, btnSkip, beginText, contentObj, handTut, uiListItemFind, uiListItemDrag,
             fxFindItemPrf, draggableAndDroppableUI, bulb)
    OPERATIONS(UIScreenGameplay, OpenSkipLevelPopup, OpenGetHintPopup, OpenGetAnswersPopup, OpenRestartLevelPopup,
               OpenPausePopup, OpenSkipIntro, OnCheckClear)

  private:
    void EmptyBars();
    void ShowSideButtons(bool shown);
    void EndSceneAlone();
    Routine FillProgress(int to, int max);
    void ShowProgress(float fill, int current, int max);
    // Looked up through the label each time, so beginText must never be without a parent.
    Object& ToastPanel() const { return *beginText->object->Parent(); }
    void PlaceToast();
    FxFindItem& SpawnFx(Vector2 place, std::shared_ptr<Art> picture);
    void UseHint();
    Routine AwaitHint(Ref<Level> level);

    // The first is stopped before a new fill or a reset, so two fills never write to the bar
    // together. The second also serves as the guard against a second tap on the hint button.
    Handle updateProgressBarCoroutine, awaitedHint;
    std::function<void()> OnClickCheckClear;
    // Set by ShowSceneAlone and cleared only by EndSceneAlone. While it is true,
    // LockInteract(true) does not bring the side buttons back.
    bool isSceneAlone = false;
    float delayTimeToast = 0;  // until the toast hides; 0 keeps it
    // Kept after the toast hides. ReloadToast shows it again only while the panel is still up.
    std::string toast;         // its key or text
};
