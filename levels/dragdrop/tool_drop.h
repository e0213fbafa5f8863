// Targets on which their tool is seen at work, which then uncovers something.
#pragma once

#include "core/items/item_bases.h"
#include "engine/animation/animator.h"
#include "engine/graphics/particles.h"

namespace DragDrop {

/// A slipper comes down, and three puffs of smoke go up.
Task Slap(Waiter& target, Ref<Object> slipper, Ref<Particles> smoke);

class ToolDrop : public Item::ItemDropBase {
  public:
    Ref<Animator> animator;  // the tool at work
    Ref<Object> posEnd;
    std::vector<Sound::Clip> audioClips;  // the work, and its result

    void Initialize(Level&) override { animator->object->Hide(); }

    FIELDS(ToolDrop, animator, posEnd, audioClips)
    REQUIRED(ToolDrop, animator, posEnd)

  protected:
    void StartTool(const std::string& parameter);
    void PlayClip(size_t index) const;
};

/// The hammer's target: `contentMove` is knocked away to `posEnd`.
class DebrisDrop : public ToolDrop {
  public:
    Ref<Collider> boxDebris;  // of what it covered
    Ref<Object> contentMove;

    void Initialize(Level& level) override;

    FIELDS(DebrisDrop, boxDebris, contentMove)
    REQUIRED(DebrisDrop, boxDebris, contentMove)

  protected:
    void OnMatch(Item::NumberedDrag&) override { Clear({}); }
    /// Keeps the lock until it is done.
    Task Clear(InputLock busy);
    virtual void OnBroken() { boxDebris->On(); }
    /// The debris has landed.
    virtual void OnUncovered() {}
};

}  // namespace DragDrop
