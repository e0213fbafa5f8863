// What a level of any family can put on the gameplay screen. They stand beside the level's class:
//
//     components:
//       - Level_71: {levelLength: 5}
//       - ItemBar: {contentItemDrags: [{sprite: plunger, idTarget: 1, col2Ds: Toilet}]}
//       - TutorialHand: {startPos: Bucket, endPos: Puddle}
//       - ProgressNumber: {key: level_38_weight, value: 1000, lowest: 0}    # a step calls AddToNumber: -150
#pragma once

#include <optional>
#include <set>
#include <vector>

#include "core/views/gameplay_screen.h"

/// Appears when the level first turns input on, or with `showsAtStart: false` when its operation is called.
class ScreenPiece : public Component {
  public:
    bool showsAtStart = true;

    void LateUpdate() override;

    FIELDS(ScreenPiece, showsAtStart)

  protected:
    /// Calls AppearOn, if there is a screen.
    void Appear();
    virtual void AppearOn(GameplayScreen& screen) = 0;
    bool HasAppeared() const { return hasAppeared; }

  private:
    bool hasAppeared = false;
};

/// Things to drag from the bottom of the screen into the scene, to any target with their number. Plays call them
/// Item#1, Item#2 from the left.
class ItemBar : public ScreenPiece {
  public:
    std::vector<ContentItemDrag> contentItemDrags;
    std::vector<ContentItemDrop> contentItemDrops;  // slots that take something from the scene
    std::vector<int> idDrags;                       // entries that come out only when their slot is filled

    /// Once; later calls do nothing.
    void ShowItemBar();

    FIELDS(ItemBar, contentItemDrags, contentItemDrops, idDrags)
    OPERATIONS(ItemBar, ShowItemBar)

  protected:
    void AppearOn(GameplayScreen& screen) override;
};

/// The row of cells that found things fly into. Item::ItemTapFind fills it, and so does the step FindItem.
class FindList : public ScreenPiece {
  public:
    std::vector<std::shared_ptr<Art>> itemSprites;  // silhouettes of what to find; without them the cells are empty
    int count = 0;                                  // of empty cells; 0: the level's length

    /// Once; later calls do nothing.
    void ShowFindList();
    /// Flies a picture from a world position to its silhouette, or else to the next empty cell. Counts no point.
    void Collect(Vector2 place, std::shared_ptr<Art> picture);
    void ClearFindList();

    FIELDS(FindList, itemSprites, count)
    OPERATIONS(FindList, ShowFindList, ClearFindList)

  protected:
    void AppearOn(GameplayScreen& screen) override;

  private:
    std::set<size_t> filled;
};

/// The hand that shows new players a move, until the next step is counted or the thing cannot be taken any more. A
/// level may have several, on other objects.
class TutorialHand : public ScreenPiece {
  public:
    Ref<Object> startPos, endPos;  // it drags from one to the other; without an end it taps
    bool onEveryCard = false;      // also when the level has been won

    /// That of this object; one without a hand gets one that taps there, when the level calls for it.
    static TutorialHand& On(Object& place);
    void ShowHand() { Appear(); }
    void HideHand();
    void LateUpdate() override;

    FIELDS(TutorialHand, startPos, endPos, onEveryCard)
    OPERATIONS(TutorialHand, ShowHand, HideHand)

  protected:
    void AppearOn(GameplayScreen& screen) override;

  private:
    bool isShowing = false;
};

/// A number in place of the progress bar, from the start. It follows the player's language.
class ProgressNumber : public Component {
  public:
    TextKey key;  // a text with {0} for the number
    int value = 0;
    std::optional<int> lowest;  // it stops there

    /// That of a level whose class shows a number; where the scene has none, it is added with this text.
    static ProgressNumber& Of(Object& level, const char* key);
    void SetNumber(int number);
    void AddToNumber(int change) { SetNumber(value + change); }

    void Awake() override;

    FIELDS(ProgressNumber, key, value, lowest)
    OPERATIONS(ProgressNumber, SetNumber, AddToNumber)

  private:
    void Refresh() const;
};
