// Rooms to furnish. A box is tapped, a piece jumps out, and the player drags it to the spot that misses it.
//
//     - object: Lamp
//       components: [HD_ItemDrop: {spriteRenderer: Lamp/Outline, endActions: [PlayNormalSound: click]}]
//       children: [{object: Outline, hidden: true, picture: {art: floor-lamp, width: 1.2, order: 4}}]
//
// Spots are filled in the order in which they are authored. The outline gives a piece its picture, size and order.
#pragma once

#include "core/items/step_items.h"
#include "core/level/staged_level.h"
#include "engine/animation/animator.h"
#include "engine/animation/figure_names.h"
#include "engine/animation/skeleton.h"
#include "engine/animation/tween.h"
#include "engine/graphics/picture.h"

/// Base of the decorating levels, which show their hints in the room.
class DecorRoom : public StagedLevel {
  public:
    GameModeState Mode() const override { return GameModeState::HomeDecor; }
    Hint* GetHint() override { return nullptr; }
    std::vector<Hint*> GetHints() override { return {}; }
};

/// One stage of a piece's animation in the finished room.
struct AnimDragData {
    Who skeletonAnimation;
    std::string skinName, animName;
    bool isLoop = true;
    float timeDelay = 0;        // until the next stretch
    bool isShowSprite = false;  // beside the piece's own picture
    Vector2 vector2;            // where, from the piece

    void Validate(const Data& fields) const {
        FigureNames names(skeletonAnimation.data, fields);
        names.CheckSkin(skinName);
        names.CheckAnimation(animName);
    }
    FIELDS(AnimDragData, skeletonAnimation, skinName, animName, isLoop, timeDelay, isShowSprite, vector2)
};

/// The spot for one piece.
class HD_ItemDrop : public BaseDroppableObject {
  public:
    Ref<Picture> spriteRenderer;        // the outline, seen as a hint
    bool isActive = true;               // takes its piece
    std::vector<Ref<Renderer>> alsoAt;  // who or what its piece may be let go on, too
    bool isPacked = true;               // its piece is as large as the level's packedSize until it is picked up
    Item::StepList StartActions, endActions;
    Item::StepList outActions;    // its piece jumps out of the box
    Item::StepList missActions;   // its piece is let go somewhere else
    Item::StepList earlyActions;  // its piece is let go here before the spot is active, and goes where this object goes

    // What its piece looks like when it is told to change
    bool isSwitchSprite = false;
    bool isShowBaseIcon = false;  // beside the other picture
    std::shared_ptr<Art> spriteSwitch, spriteShadow;
    Vector2 posSpriteSwitch, posSpriteShadow;
    bool isAnim = false;  // comes to life in the finished room
    std::vector<AnimDragData> animDragData;

    bool isShowingTut = false;  // the player is being shown this one
    bool isBusy = false;        // throws something out again, and is not in its own place meanwhile

    void Initialize(Level& level) override;
    void Active(bool active) { isActive = active; }
    void ShowOutline(bool shown);
    /// Within its outline, or as good as.
    bool Covers(Vector2 place) const;
    /// On somebody who wants its piece.
    bool IsAlsoAt(Vector2 place) const;
    /// Called when its piece has arrived.
    virtual Task ActionEnd();

    FIELDS(HD_ItemDrop, spriteRenderer, isActive, StartActions, endActions, outActions, missActions, earlyActions,
           isSwitchSprite, isShowBaseIcon, spriteSwitch, spriteShadow, posSpriteSwitch, posSpriteShadow, isAnim,
           animDragData, alsoAt, isPacked)
    OPERATIONS(HD_ItemDrop, Active)
};

class HD_LevelBase;

/// A piece. It reads touches itself; the level's touch dispatcher serves only the box.
class HD_ItemDrag : public Component {
  public:
    static inline Ref<HD_ItemDrag> currentDraggingObject;

    Ref<Animator> animator;               // with the states BeginWin and Win
    Ref<Renderer> bgArea;                 // keeps it in the room
    Ref<Picture> iconSwitch, iconShadow;  // below it, hidden
    Ref<Skeleton> skeletonAnimation;
    float moveSpeed = 5;
    float completeDistance = 1;
    Item::StepList endActions;

    Ref<HD_LevelBase> hD_LevelBase;
    Ref<HD_ItemDrop> itemDrop;
    Ref<Picture> spriteRenderer;
    bool isStart = false;     // in play
    bool isComplete = false;  // in its spot

    virtual void Initialize(HD_LevelBase& level, HD_ItemDrop& drop, std::shared_ptr<Art> sprite, int layer);
    void Update() override;
    /// Flies into its spot by itself.
    void PlayTut();
    bool IsFlying() const { return flight != nullptr; }
    void SwitchSprite();
    void PlayAnimator(std::string state);
    void ShowShadow(bool isChangeLayer);
    Task PlayAnimSpine(bool isChangeLayer);

    FIELDS(HD_ItemDrag, animator, bgArea, iconSwitch, iconShadow, skeletonAnimation, moveSpeed, completeDistance,
           endActions)
    OPERATIONS(HD_ItemDrag, PlayTut, SwitchSprite, PlayAnimator, ShowShadow, PlayAnimSpine)

  protected:
    /// How far above the finger it is held.
    virtual float Lift() const { return spriteRenderer && spriteRenderer->art ? 2.2f : 0; }
    /// Called at the end of Initialize.
    virtual void OnSpawned();
    virtual void OnTakenUp();
    /// Called on release, near its spot or elsewhere.
    virtual void OnLetGo(bool isAtSpot);
    /// Called at the end of its flight.
    virtual Task CompleteDrag();

  private:
    /// Sets the sorting order of the piece and its children.
    void PutInOrder(int order);
    void HandleInput();
    void SetLift(float lift) const;
    void Follow(Vector2 finger);
    void LetGo();
    /// What was let go here is not to stay: plays the answer of the spot where it is, or else of its own. In rooms that
    /// drop things to the floor it goes with that spot meanwhile.
    Task GoWrong(Ref<HD_ItemDrop> where);
    void Fly();
    void GrowToFullSize();
    bool IsTopSpriteAtPosition(Vector2 place) const;
    Vector2 ClampPositionWithinBG(Vector2 place) const;
    bool IsNearSpot(float distance) const;
    bool CanLandFrom(float distance) const;

    bool isDragging = false;
    Vector2 finger;                      // at the last drag
    Ref<HD_ItemDrop> thrownBy;           // goes with this spot, which throws it out again
    std::shared_ptr<const void> flight;  // keeps the clock waiting
    bool enableDrag = true;
};

class HD_LevelBase : public DecorRoom {
  public:
    Ref<Item::ItemTap> itemTap;                     // the box
    std::vector<std::shared_ptr<Art>> itemSprites;  // of the pieces; where it ends, those of the outlines
    Ref<HD_ItemDrag> itemDrag;                      // what pieces are copied from
    Ref<Object> handTut;
    Ref<Object> blinkFx;
    std::vector<Ref<Object>> landings;  // a new piece takes the first free one; without any it lands at random
    float packedSize = 0;               // a new piece is about this large until it is picked up; 0: full size
    bool dropsToFloor = false;          // what is put in a wrong place drops back to its landing; else it stays there
    std::vector<Ref<HD_ItemDrop>> decoys;  // take any piece, play earlyActions with it, and throw it out again

    void Initialize() override;
    void Begin() override;
    /// These rooms open without a word.
    void PlayGame() override;
    void Finish() override;
    bool ShowTut() override;
    std::string HelpInScene() const override;

    /// Spawns the next piece from this object, which is hidden after the last one.
    virtual void GenItemDrag(Ref<Object> posStart);
    /// Where the room keeps a list of what is out of the box.
    virtual void RemoveItemDrag(Ref<HD_ItemDrag> /*piece*/) {}
    virtual void EndTut();

    const std::vector<Ref<HD_ItemDrag>>& Pieces() const { return pieces; }
    /// To its landing, as small as it came out of the box.
    Tween DropToFloor(HD_ItemDrag& piece);
    /// The decoy at this place that can be seen.
    HD_ItemDrop* DecoyAt(Vector2 place) const;

    FIELDS(HD_LevelBase, itemTap, itemSprites, itemDrag, handTut, blinkFx, landings, packedSize, dropsToFloor, decoys)
    OPERATIONS(HD_LevelBase, GenItemDrag, RemoveItemDrag, EndTut)

  protected:
    void OnWon() override { Celebrate(); }
    virtual Task Celebrate();
    /// GenItemDrag without its sound; nullptr when all pieces are out.
    HD_ItemDrag* Spawn(Ref<Object> posStart);

  private:
    /// The spot that a hint shows: one whose piece is out of the box comes first. nullptr: the box has to be
    /// tapped, or all is done.
    HD_ItemDrop* NextSpot() const;
    Vector2 NextLanding();
    /// Of a piece on the floor.
    Vector2 PackedScale(const HD_ItemDrag& piece) const;

    std::vector<Ref<HD_ItemDrop>> spots;
    std::vector<Ref<HD_ItemDrag>> pieces;  // those that are out
    std::vector<Vector2> landedAt;         // of each piece
};
