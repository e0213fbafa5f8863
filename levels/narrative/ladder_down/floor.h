// The rooms of the ladder-down level, and the things that are dragged out of them.
#pragma once

#include <functional>

#include "core/acting/action_for_step.h"
#include "core/characters/text_sound_ctrl.h"
#include "core/touch/interactable.h"

class LevelLadderDown;

namespace LadderDown {

class Floor;

/// Becomes a piece of rope when it is dropped on the character.
class ItemDragLadderDown : public BaseDraggableObject {
  public:
    std::shared_ptr<Art> ropeSprite;
    float plusY = 0;            // offset of the next hanging point from the piece's lower end
    float valueMoveY = 0;       // how far the camera moves for this piece
    bool orderBelow = false;    // the next piece is drawn below this one
    int idxText = 0;            // above 0: the character's line when it is picked up
    bool hide = false;          // invisible until it is picked up
    bool toxic = false;         // using it loses the level
    Ref<Object> target;         // followed while it is not dragged
    FinalMessage finalMessage;  // a toast when it is used; the level's final message if it is toxic

    bool active = false;  // its floor has been reached

    void Awake() override;
    void Update() override;
    void BeginDrag() override;
    void ResetDrag() override;
    void EndDrag() override;

    void SetActive(bool state, std::function<void(bool toxic)> onUsed, Floor& owner);
    void AddAction(std::function<void()> onPickUp, std::function<void()> onPutBack);
    bool GetPassHint() const { return hint.IsPassed; }
    FinalMessage GetFinalMessage() const { return finalMessage; }

    FIELDS(ItemDragLadderDown, ropeSprite, plusY, valueMoveY, orderBelow, idxText, hide, toxic, target, hint,
           finalMessage)
    REQUIRED(ItemDragLadderDown, ropeSprite)

  private:
    void SetHeld(bool isHeld);

    Ref<Renderer> spriteRenderer;
    int layerStart = 0;
    std::function<void()> actionBegin, actionReset;
    std::function<void(bool)> actionEnd;
    Ref<Floor> floor;
};

/// One room. Two right items finish it; what is left in it stays usable.
class Floor : public Component {
  public:
    std::vector<Ref<ItemDragLadderDown>> itemDragLadderDowns;  // when empty: those below it
    Ref<TextSoundCtrl> textSoundCtrl;
    std::vector<float> timeSounds;     // mean pause between the cries of each bubble
    std::vector<float> curTimeSounds;  // seconds to the next one
    Item::StepList arriveActions;      // when it becomes the current floor

    bool active = false, isSound = false;
    int countItemPass = 0;
    Ref<LevelLadderDown> levelLadderDown;

    virtual void Initialize(LevelLadderDown& level);
    void Update() override;
    virtual void ActiveFloor();
    virtual void DeactiveFloor() { active = false; }
    virtual void ActionFloor() {}
    virtual void ActionStart() {}
    virtual void StopSound();

    void AddDragItems();
    void AddItemPass(bool toxic);
    /// The number of right items.
    int GetItem() const { return int(RightItems().size()); }
    Hint* GetHint();
    std::vector<Hint*> GetHints();
    void SetFinalMessage(const FinalMessage& message);

    FIELDS(Floor, itemDragLadderDowns, textSoundCtrl, timeSounds, curTimeSounds, arriveActions)
    REQUIRED(Floor, textSoundCtrl)

  protected:
    /// Sets the room's reactions to one item; an index that it lacks does nothing.
    void React(size_t index, std::function<void()> onPickUp, std::function<void()> onPutBack);

  private:
    /// In the order of their hints.
    std::vector<Ref<ItemDragLadderDown>> RightItems() const;
};

}  // namespace LadderDown
