// The HUD, as levels and items see it. The ui layer implements it.
#pragma once

#include <string>
#include <vector>

#include "core/views/hint.h"
#include "core/views/ui_ctrl.h"

/// An entry of the item bar that can be dragged into the scene.
struct ContentItemDrag {
    std::shared_ptr<Art> sprite;
    int idTarget = 0;
    int count = 1;                      // uses
    std::vector<Ref<Collider>> col2Ds;  // on while it is dragged
    FIELDS(ContentItemDrag, sprite, idTarget, count, col2Ds)
};

/// A place in the item bar that takes something back.
struct ContentItemDrop {
    std::shared_ptr<Art> sprite;
    int idTarget = 0;
    int idDrag = 0;  // the entry that is shown again when this one is filled
    Hint hint;
    FIELDS(ContentItemDrop, sprite, idTarget, idDrag, hint)
};

/// The cell of the item bar that such a thing lies in. It is hidden once the thing is used up.
class ItemBarCell : public Component {
  public:
    /// Hides its picture while the item is dragged.
    virtual void ShowContent(bool shown) = 0;
    /// Whether the bar scrolls.
    virtual void ActiveHor(bool active) = 0;
};

class GameplayScreen : public ScreenUI {
  public:
    /// nullptr while another screen is open.
    static GameplayScreen* Current() {
        return UICtrl::Instance ? UICtrl::Instance->GetScreen<GameplayScreen>() : nullptr;
    }

    // Driven by the level's events
    virtual void UpdateProgress(int current, int max) = 0;
    virtual void SetTitle(const std::string& key) = 0;
    virtual void AddTime(float seconds) = 0;
    virtual void SetClockPause(bool paused) = 0;
    /// By text key; 0 seconds keep it until the next one or HideToast.
    virtual void ShowToast(const std::string& key, float seconds) = 0;
    /// Of a text that has no key.
    virtual void ShowToastText(const std::string& text, float seconds) = 0;
    /// The one that is up, in the new language.
    virtual void ReloadToast() = 0;
    virtual void HideToast() = 0;
    /// What lies over the scene where somebody may speak, in the world: the toast, the bars, the mark of the result.
    virtual std::vector<Rect> Panels() const = 0;
    /// True makes the controls usable, false blocks them.
    virtual void LockInteract(bool usable) = 0;

    // Clock, result, buttons
    virtual void GetTimeStar(float time3Start, float timeLevel) = 0;
    virtual void SetActivateClock(bool shown) = 0;
    virtual void SetClockTime(float seconds) = 0;
    /// 2, 1, 0, or -1 before the clock has run.
    virtual int CheckStar() const = 0;
    virtual void ShowResult(bool isWin) = 0;
    virtual void HideResult() = 0;
    virtual void Refresh() = 0;
    virtual void UpdateHint() = 0;
    virtual void SetActiveShowHintsPopup(bool usable) = 0;
    virtual void ShowHintButton() = 0;
    virtual void HideHintButton() = 0;
    virtual void SetActiveBtnSkip(bool shown) = 0;
    virtual void ActiveProgressBar(bool shown) = 0;
    virtual void ActiveProgressText(bool shown) = 0;
    virtual void SetProgressText(const std::string& text) = 0;
    virtual Object* ProgressBarParent() = 0;

    // The pointing hand
    virtual void ShowHintRecommendation() = 0;
    virtual void ActiveHandMoveTut(const Object& from, const Object& to, Vector2 beyond = {}) = 0;
    virtual void ActiveHandTapTut(const Object& place) = 0;
    virtual void DeactiveHandTut() = 0;
    virtual bool isActiveHandTut() const = 0;

    // Lists of things to find and to use
    virtual void AddCountItemFind(int count) = 0;
    virtual void AddCountItemFind(const std::vector<std::shared_ptr<Art>>& pictures) = 0;
    virtual void ClearItemFind() = 0;
    virtual void AddCountItemDrag(const std::vector<ContentItemDrag>& items) = 0;
    virtual void AddCountItemDrop(const std::vector<ContentItemDrop>& items) = 0;
    virtual void DeactiveDrags(const std::vector<int>& ids) = 0;
    /// The hint of the first drop slot that is still empty, or nullptr.
    virtual Hint* GetHint() = 0;
    virtual std::vector<Hint*> GetListHints() = 0;

    // What flies from the scene to the screen; places are in the world
    virtual void SpawnFxFindItem(Vector2 place, std::shared_ptr<Art> picture) = 0;
    virtual void SpawnFxCollectFindItem(Vector2 place, std::shared_ptr<Art> picture, int id) = 0;
    virtual void SpawnFxToProgressBar(Vector2 place, float seconds) = 0;

    virtual void ActiveDraggableAndDroppable(std::function<void()> onDone) = 0;
    virtual void DeactivateDraggableAndDroppable() = 0;
};
