// A wedding with many brides who look alike. Every task sends false ones away, until the groom can be taken to the real
// one. The tasks are in tasks.cpp.
#pragma once

#include "core/characters/anim_hander.h"
#include "core/characters/text_sound_ctrl.h"
#include "core/items/item_bases.h"
#include "core/items/item_motions.h"
#include "core/level/level_drag_drop.h"
#include "engine/graphics/particles.h"
#include "engine/graphics/picture.h"

namespace DragDrop {

class BeanDrag;
class BeanDrop;
class Bride_14;
class Groom_14;
class Groom_Drag;
class HandRight_14;
class Level_14;

/// A drop target while it is closed, a thing to drag once it is open.
class Bean : public Component {
  public:
    Ref<BeanDrop> beanDrop;
    Ref<BeanDrag> beanDrag;
    Ref<ArtRenderer> content;
    std::shared_ptr<Art> beanSprite;  // open
    Ref<Object> vfxStinky;

    void Initialize(Level& level);
    void SetActive(bool isClosed);

    FIELDS(Bean, beanDrop, beanDrag, content, beanSprite, vfxStinky)
    REQUIRED(Bean, beanDrop, beanDrag, content, beanSprite, vfxStinky)
};

/// `levelLength` counts the tasks and the groom's own last step.
class Level_14 : public LevelDragDrop {
  public:
    static constexpr int bridesPerTask = 2;

    Ref<Bean> bean;
    std::vector<Ref<Bride_14>> brides;
    std::vector<Ref<Particles>> vfxFire;
    Ref<Object> flashObj, photography;
    Ref<Groom_14> groom;
    Ref<Bride_14> realBride;

    Level_14();
    void Initialize() override;
    Hint* GetHint() override;

    /// One step; before the last one, the groom becomes draggable.
    void UpdateProcces();
    /// One step, at which so many brides, drawn at random, run off.
    void BrideMove(int count = bridesPerTask);
    void BrideDressUp();
    HintOrder ListedHints() const override { return InOrder(itemDrags, itemTaps); }

    FIELDS(Level_14, bean, brides, vfxFire, flashObj, photography, groom, realBride)
    REQUIRED(Level_14, bean, flashObj, photography, groom, realBride)

  protected:
    void OnWinning() override;
    void OnWon() override { Marry(); }

  private:
    Task Marry();
    void Firework(size_t index);

    std::vector<size_t> idxBrides;  // those who can still run off
};

class Groom_14 : public Item::ItemDropBase {
  public:
    Ref<AnimHander> animHander;
    Ref<HandRight_14> handRight;
    std::vector<Ref<Object>> vfxObjs;  // the bean's cloud, then the raised arm's
    Ref<Item::ItemMovePath> bean;      // flies into his mouth
    Ref<TextSoundCtrl> textSoundCtrl;
    Ref<Object> shoeObj;
    Ref<Groom_Drag> groom_Drag;

    void Initialize(Level& level) override;

    // His reactions; input is off meanwhile, and each ends with brides running off.
    Task CallPhone();
    Task Fart();
    Task UnderarmOdor();

    void ActionDrag();
    void SetEnd();
    void SetPanic();

    FIELDS(Groom_14, animHander, handRight, vfxObjs, bean, textSoundCtrl, shoeObj, groom_Drag)
    REQUIRED(Groom_14, animHander, handRight, bean, textSoundCtrl, shoeObj, groom_Drag)

  private:
    void ShowCloud(size_t index, bool isShown);
    void EndReaction();
    LevelOf<Level_14> level_14{this};
};

}  // namespace DragDrop
