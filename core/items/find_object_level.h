// The find-object level: tap everything that is hidden in a picture. A hint marks one of them.
//
//     components:
//       - Level75: {showsList: true}
//     children:
//       - object: Duck
//         picture: duck
//         collider: Box
//         components:
//           - ShowTut: {isTut: true, tut: Mark}
//           - Item::ItemTap: {disableColliderItself: true, TapOnActions: [Found: self]}
//         children: [{object: Mark, hidden: true, picture: glow}]
#pragma once

#include "core/items/step_items.h"
#include "core/level/staged_level.h"

/// On a hidden item: the marker that a hint shows.
class ShowTut : public Component {
  public:
    bool isTut = false;  // not found yet
    Ref<Object> tut;

    void EnableTut();
    bool IsMarked() const { return tut && tut->IsShown(); }
    /// Marks it as found. A marker that is shown stays.
    void PassStep() { isTut = false; }

    FIELDS(ShowTut, isTut, tut)
    OPERATIONS(ShowTut, EnableTut, PassStep)
};

class FindObjectLevel : public StagedLevel {
  public:
    std::vector<Ref<Item::ItemTap>> itemTap;  // when empty, all taps with a ShowTut; hints follow this order
    bool showsList = false;                   // the screen lists what to find

    FindObjectLevel();
    GameModeState Mode() const override { return GameModeState::FindObject; }
    void Initialize() override;

    /// Marks the first item that is not found yet.
    bool ShowTut() override;
    bool IsHintMarked() const;
    std::string HelpInScene() const override;
    bool ShowTutAll() override;
    /// Counts a point, and moves the item and its marker from the picture to the list.
    void Found(Ref<Object> thing);

    FIELDS(FindObjectLevel, itemTap, showsList)
    OPERATIONS(FindObjectLevel, ShowTut, ShowTutAll, Found)

  protected:
    /// The hidden items, in the order of their hints.
    virtual std::vector<Ref<Item::ItemTap>> Hidden() const { return itemTap; }

  private:
    void AddList();
    std::vector<::ShowTut*> StillHidden() const;
};
