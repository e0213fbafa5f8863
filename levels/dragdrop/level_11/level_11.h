// Ten babies cry, one after another, and each needs a sitter. The sitters are in sitters.cpp.
#pragma once

#include "core/items/item_bases.h"
#include "core/items/item_motions.h"
#include "core/level/level_drag_drop.h"

namespace DragDrop {

class ItemDragBaby;
class Mother_11;

class VacuumingCtrl : public Component {
  public:
    Ref<Item::ItemMovePath> itemMovePath;

    void Initialize() { itemMovePath->Do(); }
    void OnDisable() override;

    FIELDS(VacuumingCtrl, itemMovePath)
    REQUIRED(VacuumingCtrl, itemMovePath)
};

/// `itemDrops` are the sitters, the tutorial's targets first. The progress bar counts the babies that scored.
class Level_11 : public LevelDragDrop {
  public:
    std::vector<Ref<ItemDragBaby>> itemDragBabies;            // in the order they are handed out
    std::vector<Ref<Item::ItemDropBase>> itemDropBasesOther;  // their hints follow those of itemDrops
    Ref<VacuumingCtrl> vacuumingCtrl;
    std::vector<Ref<Collider>> boxTvs;  // of the television corner
    Ref<Mother_11> mother_11;
    Ref<Object> posStartTut, posEndTut;  // the cheese's way
    bool picksAny = false;               // any waiting baby can be taken, not only the current one

    Level_11();
    void Initialize() override;
    void Update() override;

    /// This waiting baby is the current one from now on.
    void Choose(ItemDragBaby& baby);
    /// The current baby has a sitter; `isPass` says whether it scores.
    void NextBaby(bool isPass);
    /// A sitter has had enough: the baby cries at the top of the pile again, before all others.
    void ComeBack(Item::NumberedDrag& baby, Vector2 from);
    void OnCheeseBrought();
    /// Loses without the common closing sequence: the caller acts the loss, then calls End.
    void SetLose();
    void End() { Finish(); }
    HintOrder ListedHints() const override { return InOrder(itemDrops, itemDropBasesOther); }

    FIELDS(Level_11, itemDragBabies, itemDropBasesOther, vacuumingCtrl, boxTvs, mother_11, posStartTut, posEndTut,
           picksAny)
    REQUIRED(Level_11, vacuumingCtrl, mother_11, posStartTut, posEndTut)
    OPERATIONS(Level_11, SetLose, End)

  protected:
    void OnInputOn() override;
    void OnLost() override { PostponeTut(); }

  private:
    ItemDragBaby* CurrentBaby() const;
    void SetBoxTv(bool isWide);
    bool HasTutorial() const;
    void PlayTut();
    void PostponeTut();
    Item::ItemDropBase* GetDropNotPass() const;

    int countProcess = 0;  // babies handled
    int stateTut = 0;      // times the cheese was brought
    int countTut = 0;      // hands shown
    float timeTut = -1;    // seconds until the next hand
};

}  // namespace DragDrop
