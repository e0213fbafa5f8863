// The level kind in which things are hidden in a picture: tap them all. Whoever asks for a hint is shown where one is.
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

/// Beside a hidden thing: the mark that gives it away.
class ShowTut : public Component {
  public:
    bool isTut = false;  // not found yet
    Ref<Object> tut;

    void EnableTut();
    /// It has been found. A mark that is shown stays.
    void PassStep() { isTut = false; }

    FIELDS(ShowTut, isTut, tut)
    OPERATIONS(ShowTut, EnableTut, PassStep)
};

class FindObjectLevel : public StagedLevel {
  public:
    std::vector<Ref<Item::ItemTap>> itemTap;  // all with a ShowTut where none is listed; hints follow this order
    bool showsList = false;                   // the screen lists what to find

    FindObjectLevel();
    void Initialize() override;
    void Update() override;

    /// The first that is not found yet.
    bool ShowTut() override;
    void ShowTutAll();
    /// A point, and all that goes with it: the thing leaves the picture for the list, its mark too.
    void Found(Ref<Object> thing);

    FIELDS(FindObjectLevel, itemTap, showsList)
    OPERATIONS(FindObjectLevel, ShowTut, ShowTutAll, Found)

  protected:
    /// In the order in which they are given away.
    virtual std::vector<Ref<Item::ItemTap>> Hidden() const { return itemTap; }
    std::vector<Ref<BaseInteractableObject>> HintSources() const override;

  private:
    void AddList();
    std::vector<::ShowTut*> StillHidden() const;
};
