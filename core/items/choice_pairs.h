// Left or right: pairs are shown one after the other, and the player taps one of each, or drags it to the wearer. Every
// pick is one step.
//
//     - ChoicePairs:
//         wearer: Girl
//         LeftActions: [Girl.Play: choose_L]
//         RightActions: [Girl.Play: choose_R]
//         PickedActions: [Girl.Play: idle]
//         leftHint: take_left
//         rightHint: take_right
//         pairs:
//           - {left: Cap, right: Crown, isCorrectOnTheLeft: false, leftSkin: cap, rightSkin: crown, line: fine_crown}
//           - {left: Bag, right: Hammer, isCorrectOnTheLeft: true, LeftActions: [ShowObject: HeldBag]}
//
// The two things of a pair need only a collider, and may have an `onUse`. Those that are items of their own call
// ChooseItem themselves.
#pragma once

#include <string>
#include <vector>

#include "core/acting/action_for_step.h"
#include "core/characters/speaker.h"
#include "core/touch/hint_source.h"
#include "engine/base/event.h"

class ActedStep;

struct ChoicePair {
    Ref<Object> left, right;
    bool isCorrectOnTheLeft = false;
    std::string leftSkin, rightSkin;           // added to the wearer's SkinSet
    SpokenLine line;                           // the wearer says it at a correct pick, which then lasts as long
    Item::StepList LeftActions, RightActions;  // when the pick has been shown
    float pause = 0;                           // seconds before the next pair comes

    FIELDS(ChoicePair, left, right, isCorrectOnTheLeft, leftSkin, rightSkin, line, LeftActions, RightActions, pause)
};

class ChoicePairs : public Component, public HintSource {
  public:
    std::vector<ChoicePair> pairs;
    Ref<Object> wearer;
    Ref<Object> getsOther;                     // whatever the wearer leaves; what is dragged here is left
    float seconds = 1.8f;                      // that a pick is shown
    Item::StepList LeftActions, RightActions;  // when a pick begins
    Item::StepList PickedActions;              // when it has been shown
    bool endsAtMistake = true;                 // otherwise a mistake tells only after the last pair
    Item::StepList MistakeActions;             // default: Lose
    Item::StepList DoneActions;                // after the last pair, when all were correct
    TextKey leftHint, rightHint;               // its hint names the correct side of the current pair
    TextKey lostHint;                          // or says that a mistake has lost this try
    Event<bool> Picked;                        // whether the left one, as it begins to be shown

    void Start() override;
    /// False while a pick is shown, and after the last.
    bool ChooseItem(bool isLeft);
    /// Picks for the player, as a level's ShowTut may. False when it has to be asked again later.
    bool PickCorrect();
    /// Whether its hint can only say that this try is lost.
    bool IsHintLost() const { return mistakes > 0 && !lostHint.empty(); }
    /// The index of the current pair.
    int Current() const { return int(current); }
    int Mistakes() const { return mistakes; }

    FIELDS(ChoicePairs, pairs, wearer, getsOther, seconds, LeftActions, RightActions, PickedActions, endsAtMistake,
           MistakeActions, DoneActions, leftHint, rightHint, lostHint)
    OPERATIONS(ChoicePairs, ChooseItem)

  private:
    Task Pick(bool isLeft);
    void Advance(const ActedStep& last);
    void Fail();
    void ShowPair();
    void UpdateHint();
    bool IsLast() const { return current + 1 == pairs.size(); }

    size_t current = 0;
    bool isOpen = false;
    int mistakes = 0;
};

/// The same in the fields of a level's class: lists with an entry for each pair.
class ChoiceLists {
  public:
    std::vector<bool> isCorrectOnTheLeft;
    std::vector<Ref<Object>> leftItems, rightItems;
    std::vector<std::string> leftSkinName, rightSkinName;

  protected:
    /// Below the level.
    ChoicePairs& MakePairs(Object& level, Object& wearer) const;
};
