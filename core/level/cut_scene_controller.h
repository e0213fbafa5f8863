// A little comic before or after a level: its panels come in one after the other, and then the button to go on. Who has
// seen it before may skip it. No banner stands beside it.
//
//     object: StartScene
//     from: views/cut-scene.yaml       # its ground and buttons, and what closes it
//     components: [CutSceneController: {sceneId: cutscene_14_start, actionEnd: [HideObject: StartScene, PlayGame]}]
//     children:
//       - object: Panels
//         children:
//           - {object: First, from: views/pieces/comic-panel.yaml, components: [SceneObj: {cutSceneState: MoveLeft}]}
#pragma once

#include <string>
#include <vector>

#include "core/acting/action_for_step.h"
#include "engine/widgets/box.h"
#include "engine/widgets/button.h"

class CutSceneController;

/// How a panel comes in.
enum class CutSceneState : int { MoveLeft, MoveRight, MoveTop, MoveDown, ChangeAlpha };

/// One panel.
class SceneObj : public Component {
  public:
    CutSceneState cutSceneState = CutSceneState::MoveLeft;
    Item::StepList actionStart;  // runs before the panel moves
    Item::StepList actionEnd;    // runs when it has arrived
    float timeDelay = 1;         // seconds from its arrival to the next panel

    /// Records its current position as the destination.
    void Init(CutSceneController& owner);
    virtual void Setup();
    virtual Task ActionScene(float timeAction);
    /// Cancels both step lists permanently.
    void Stop();

    FIELDS(SceneObj, cutSceneState, actionStart, actionEnd, timeDelay)
    OPERATIONS(SceneObj, Stop)

  private:
    void Enter(float part);  // 0: still outside, 1: in its place

    Ref<CutSceneController> cutSceneController;
    Vector2 curPos, outside;
};

class CutSceneController : public Component {
  public:
    Ref<Box> canvas;
    std::vector<Ref<SceneObj>> sceneObjs;  // in order; when empty, all below this object
    Item::StepList actionStart;
    Item::StepList actionEnd;         // closes it
    Item::StepList actionSkip;        // closes it by the skip button
    bool canSkipByEndAction = false;  // skipping runs actionEnd instead
    float timeMove = 0.6f;            // seconds in which a panel comes in
    Ref<Button> nextBtn, skipBtn;     // after the last panel; from the second showing on
    std::string sceneId;              // key under which it is stored as seen
    /// A touch brings the next panel. The button comes with the last one, and a little later any touch goes on.
    bool followsTouch = false;

    /// Call once before showing it: moves all panels to their start positions.
    void Init();
    void ShowCutScene();
    /// After an ending: its last picture stays until the first panel comes in.
    void Uncover();
    void Update() override;

    FIELDS(CutSceneController, canvas, sceneObjs, actionStart, actionEnd, actionSkip, canSkipByEndAction, timeMove,
           nextBtn, skipBtn, sceneId, followsTouch)
    OPERATIONS(CutSceneController, Init, ShowCutScene)

  private:
    Task Play();
    void ShowNextPanel();
    void ShowNextBtn();
    void Skip();
    /// Only the first click counts; it cancels whatever still runs.
    void Close(Item::StepList& list);

    std::string FirstShowedKey() const { return "firstShowKey_" + sceneId; }

    size_t shown = 0;
    bool isPlaying = false, isRead = false, isClosed = false;
};
