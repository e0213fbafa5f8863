// Ready-made reactions of the counted drag-and-drop levels.
//
//     - object: Basket
//       collider: {}
//       components: [DragDrop::ItemDrop_DragDrop: {id: 2, objONs: Apples, success: true}]
#pragma once

#include "core/audio/audio_multi.h"
#include "core/characters/anim_hander.h"
#include "core/items/item_bases.h"
#include "core/level/level_drag_drop.h"
#include "core/touch/collider_group.h"
#include "engine/animation/clip.h"
#include "engine/scene/own.h"

namespace DragDrop {

using Objects = std::vector<Ref<Object>>;

// Things to drag

class ItemDrag_DragDrop : public Item::ItemDragBase {
  public:
    // Applied after a successful drop
    Ref<Object> objOn, objOff;
    bool isProcess = false;  // counts a step

    void ActionEnd() override;

    FIELDS(ItemDrag_DragDrop, objOn, objOff, isProcess)
};

/// Looks different while it is dragged.
class ItemDragSwapContent : public ItemDrag_DragDrop {
  public:
    std::vector<std::shared_ptr<Art>> spriteContents;  // at rest, dragged

    void Initialize(Level& level) override;

    FIELDS(ItemDragSwapContent, spriteContents)

  protected:
    void OnHeld(bool isHeld) override;
};

/// Hides another object while it is dragged.
class ItemDragOffObj : public ItemDrag_DragDrop {
  public:
    Ref<Object> objHide;
    bool showSub = false;  // its final message stays for 2 seconds

    void ActionEnd() override;

    FIELDS(ItemDragOffObj, objHide, showSub)

  protected:
    void OnHeld(bool isHeld) override { SetShown(objHide, !isHeld); }
};

class ItemSwap : public Item::ItemDragBase {
  public:
    Ref<Object> swapObj;  // shown in its place after a successful drop

    void ActionEnd() override;

    FIELDS(ItemSwap, swapObj)
};

// Targets

class ItemDrop_DragDrop : public Item::ItemDropBase {
  public:
    Objects objONs;
    bool disableObj = false;
    AudioMulti sound;
    bool success = false;  // counts a step

    FIELDS(ItemDrop_DragDrop, objONs, disableObj, sound, success)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;
};

class ItemDropAnim : public ItemDrop_DragDrop {
  public:
    Ref<AnimHander> animHander;
    std::string nameAnim, nameSlot, nameSlotOff;
    Ref<Object> enableObj;
    void Validate(const Data& fields) const;
    FIELDS(ItemDropAnim, animHander, nameAnim, nameSlot, nameSlotOff, enableObj)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;
};

/// Its old picture fades while a clip plays.
class ItemDropFade : public Item::ItemDropBase {
  public:
    Ref<Renderer> contentFade;
    Ref<Object> contentNew;
    Ref<ClipPlayer> anim;
    Sound::Clip sound;
    FIELDS(ItemDropFade, contentFade, contentNew, anim, sound)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;
};

/// Swaps one object for another on a drop.
class ItemDropHide_On : public Item::ItemDropBase {
  public:
    Ref<Object> objBefore, objAfter;

    void Start() override { SetActive(true); }
    void SetActive(bool isBefore);

    FIELDS(ItemDropHide_On, objBefore, objAfter)
    OPERATIONS(ItemDropHide_On, SetActive)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;
};

/// Shows one more piece of rubbish for each drop, and keeps accepting when it is full.
class ItemDropTrash : public Item::ItemDropBase {
  public:
    Objects garbages;
    Ref<ClipPlayer> anim;
    Sound::Clip sound;
    FIELDS(ItemDropTrash, garbages, anim, sound)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;

  private:
    int idxGar = -1;
};

// Things to tap

class ItemTap_DragDrop : public Item::ItemTapBase {
  public:
    bool isItemProcess = false;  // counts a step after the delay
    float timeDelaySucess = 0;   // seconds
    std::vector<AudioMulti> sounds;
    Objects objOns;

    void TapOn() override;

    FIELDS(ItemTap_DragDrop, isItemProcess, timeDelaySucess, sounds, objOns)
};

/// Swaps one object for another, temporarily or permanently.
class ItemTapActiveObj : public ItemTap_DragDrop {
  public:
    Ref<Object> objStart, objOn;
    bool hideObj = false;
    float timeDelayHide = 0;
    FinalMessage finalMessage;

    void TapOn() override;

    FIELDS(ItemTapActiveObj, objStart, objOn, hideObj, timeDelayHide, finalMessage)
};

/// Opens a large view, and disables the colliders below it until SetCollider restores them.
class ItemTapShowObj : public Item::ItemTapBase {
  public:
    Ref<Object> screenObj, content;
    std::vector<Ref<Collider>> boxCollider2Ds;
    bool isTap = false;

    void Initialize(Level& level) override;
    void TapOn() override;
    /// Which of them are on, or were before the tap.
    std::vector<bool> GetStates();
    /// An empty list restores the states from before the tap.
    void SetCollider(std::vector<bool> areOn);
    void SetIsTap(bool isTapped) { isTap = isTapped; }

    FIELDS(ItemTapShowObj, screenObj, content, boxCollider2Ds)
    OPERATIONS(ItemTapShowObj, SetCollider, SetIsTap)

  private:
    ColliderMemory closed;
};

/// A change of a character's animation and slots.
struct CharacterChange {
    Ref<AnimHander> animHander;
    std::string nameAnim;
    std::vector<std::string> nameSlotsOn, nameSlotsOff;

    void Apply() const;
    void ValidateNames(const Data& fields) const;
};

class ItemTapAnim : public Item::ItemTapBase, public CharacterChange {
  public:
    std::vector<AudioMulti> audioMultis;
    Objects objOns;

    void TapOn() override;

    void Validate(const Data& fields) const { ValidateNames(fields); }
    FIELDS(ItemTapAnim, animHander, nameAnim, nameSlotsOn, nameSlotsOff, audioMultis, objOns)
};

/// Shows its message at every tap.
class ItemTapNoti : public Item::ItemTapBase {
  public:
    FinalMessage finalMessage;

    void TapOn() override;

    FIELDS(ItemTapNoti, finalMessage)
};

// Effects that run whenever their object is shown

class ItemAnimOnEnable : public Component {
  public:
    Ref<AnimHander> anim;
    bool isLoop = false;

    void OnEnable() override;

    FIELDS(ItemAnimOnEnable, anim, isLoop)
};

class ItemAnimEnable : public Component, public CharacterChange {
  public:
    void OnEnable() override { Apply(); }

    void Validate(const Data& fields) const { ValidateNames(fields); }
    FIELDS(ItemAnimEnable, animHander, nameAnim, nameSlotsOn, nameSlotsOff)
};

class PlayOneSound : public Component {
  public:
    AudioMulti audioMulti;

    void OnEnable() override;

    FIELDS(PlayOneSound, audioMulti)
};

/// Vanishes after a while, and something else appears.
class DelayHideObj : public Component {
  public:
    float timeDelayHide = 0;
    Ref<Object> objOn;

    void OnEnable() override { Wait(); }

    FIELDS(DelayHideObj, timeDelayHide, objOn)

  protected:
    /// Cancelled when its object is hidden.
    Routine Wait();
    virtual Object* Hidden() const { return object; }
};

class ItemHideObj : public DelayHideObj {
  public:
    Ref<Object> objHide;
    FIELDS(ItemHideObj, objHide)

  protected:
    Object* Hidden() const override { return objHide.Get(); }
};

/// Hides something at once, and shows it after a while.
class DelayShow : public DelayHideObj {
  public:
    void OnEnable() override;

  protected:
    Object* Hidden() const override { return nullptr; }
};

}  // namespace DragDrop
