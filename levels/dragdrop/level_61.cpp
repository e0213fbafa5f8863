// Level/Level61: A guest eats one bowl after the other, each with a new topping. Most toppings have to be uncovered or
// prepared first.
#include "core/audio/audio_ctrl.h"
#include "core/items/item_bases.h"
#include "core/level/level_drag_drop.h"
#include "core/level/screen_pieces.h"
#include "engine/animation/animator.h"
#include "engine/animation/skeleton.h"
#include "engine/animation/tween.h"

/// A tool, or a topping; a topping's `idTarget` is its index in the bowl target's list.
class ItemDrag_61 : public Item::ItemDragBase {
  public:
    void ActionEnd() override {
        ItemDragBase::ActionEnd();
        object->Hide();
        if (auto hand = Get<TutorialHand>()) hand->HideHand();
    }
    void SetPassHint() { PassHint(); }
    /// For a step that has to be done in another way now.
    void SetHint(const TextKey& key) { hint.SetMultiLangKey(key); }

    OPERATIONS(ItemDrag_61, SetPassHint, SetHint)
};

/// Swings and twirls on its line, and holds still in the hand, facing the way it did when it was caught.
class ItemSalmon_61 : public ItemDrag_61 {
  public:
    Ref<Animator> animator;

    void Start() override { OnHeld(false); }

    FIELDS(ItemSalmon_61, animator)
    REQUIRED(ItemSalmon_61, animator)

  protected:
    void OnHeld(bool isHeld) override {
        animator->SetBool("flip", isHeld && animator->object->LocalScale().x < 0);
        animator->SetBool("swing", !isHeld);
    }
};

/// The serving place. It takes every topping, whatever its id.
class ItemDropNoddle_61 : public Item::ItemDropBase {
  public:
    std::vector<Ref<Object>> listToppings;  // as they look on a bowl, by the dropped item's idTarget
    std::vector<Ref<Object>> listBows;      // in the order they are served
    Ref<Object> mainNoddleBow;              // where the next bowl slides to
    Ref<Object> parentInSkeleton;           // takes the bowl while it is eaten
    Ref<Skeleton> mainCharacter;
    Ref<Collider> selfCollider;  // off while a bowl is being eaten

    bool Accepts(const BaseDraggableObject& thing) const override {
        return stateDrop == StateDrop::Ready && IsTopping(size_t(Item::NumberOf(thing).value_or(-1)));
    }

    /// Serves the topping with this number on the current bowl.
    void CheckItemDrag(int index);

    FIELDS(ItemDropNoddle_61, listToppings, listBows, mainNoddleBow, parentInSkeleton, mainCharacter, selfCollider)
    REQUIRED(ItemDropNoddle_61, mainNoddleBow, parentInSkeleton, mainCharacter, selfCollider)

  protected:
    void OnMatch(Item::NumberedDrag& topping) override { CheckItemDrag(topping.idTarget); }

  private:
    enum class StateDrop { Prepare, Ready };

    bool IsTopping(size_t index) const { return index < listBows.size() && index < listToppings.size(); }
    void PlayAniCharacter();
    void PlayAniBow();
    void PlayAniBowTransit();
    /// Does nothing once the level has its result: the endings have poses of their own.
    void Animate(const std::string& name, bool loops);

    StateDrop stateDrop = StateDrop::Ready;
    size_t currentBows = 0;
    LevelOf<DragDrop::LevelDragDrop> level61{this};
    ActedStep step;
};

/// Where a tool prepares a topping.
class ItemDropNomal_61 : public Item::ItemDropBase {
  public:
    std::vector<Ref<Object>> activeObject;  // shown afterwards
    Ref<Object> inActiveObject;             // hidden afterwards
    Ref<Object> aniObject;                  // shown meanwhile
    float timeDelay = 0.5f;
    Ref<Collider> boxColliderDisable;
    Ref<Animator> animator;

    FIELDS(ItemDropNomal_61, activeObject, inActiveObject, aniObject, timeDelay, boxColliderDisable, animator)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;

  private:
    void SetActiveObject();
};

/// The curtain. It counts no step.
class ItemSwipe_61 : public Item::ItemSwipeBase {
  public:
    std::vector<Ref<Object>> activeObject;
    Ref<Object> inActiveObject;

    void SuccessSwipe() override {
        ResetSwipe();
        PassHint();
        AudioCtrl::Instance().PlayOneShot("curtain");
        for (auto& shown : activeObject) shown->Show();
        if (inActiveObject) inActiveObject->Hide();
        SetTouchable(false);
    }

    FIELDS(ItemSwipe_61, activeObject, inActiveObject)
};

static Tween PopUp(Object& figure, float scale) {
    figure.SetLocalScale({0, 0});
    return ScaleTo(figure, {scale, scale}, 0.5f).Ease(Ease::OutBack);
}

/// Pops up whenever it is shown, and lays an egg.
class Duck_61 : public Component {
  public:
    Ref<Object> egg;

    void OnEnable() override { PlayAnimation(); }
    void PlayAnimation() {
        AudioCtrl::Instance().PlayOneShot("duck");
        PopUp(*object, 1).OnDone(this, [this] { egg->Show(); });
    }

    FIELDS(Duck_61, egg)
    REQUIRED(Duck_61, egg)
};

/// Pops up whenever it is shown.
class Mushroom_61 : public Component {
  public:
    void OnEnable() override { PlayAnimation(); }
    void PlayAnimation() { PopUp(*object, 0.85f); }
};

class Level_61 : public DragDrop::LevelDragDrop {
  public:
    Level_61() {
        introToastSeconds = 3.5f;
        secondsAfterLose = 2;
        correctSound = {};  // the bowl target has a sound of its own
    }
    HintOrder ListedHints() const override { return InOrder(itemDrags); }
};

// Serving

void ItemDropNoddle_61::CheckItemDrag(int index) {
    if (!IsTopping(size_t(index))) return;
    step = ActedStep(*level61);
    Object& onBowl = *listToppings[size_t(index)];
    onBowl.SetParent(*listBows[currentBows]);
    onBowl.Show();
    stateDrop = StateDrop::Prepare;
    selfCollider->Off();
    After("PlayAniCharacter", 0.5, [this] { PlayAniCharacter(); });
    After("PlayAniBowTransit", 2.5, [this] { PlayAniBowTransit(); });
}

void ItemDropNoddle_61::Animate(const std::string& name, bool loops) {
    if (!level61->IsCompleted()) mainCharacter->Body().Play(name, loops);
}

void ItemDropNoddle_61::PlayAniCharacter() {
    Animate("gap_do_an", false);
    After("PlayAniBow", 0.5, [this] { PlayAniBow(); });
}

void ItemDropNoddle_61::PlayAniBow() {
    constexpr float seconds = 0.6f;
    const Ref<Object> bowl = listBows[currentBows];
    bowl->SetParent(*parentInSkeleton);
    MoveLocalTo(*bowl, {}, seconds);
    ScaleTo(*bowl, {0, 0}, seconds).Ease(Ease::Linear).OnDone(this, [this, bowl] {
        Animate("bieu_an", true);
        AudioCtrl::Instance().PlayOneShot("Eat");
        bowl->Hide();
        step.Count();
    });
}

void ItemDropNoddle_61::PlayAniBowTransit() {
    if (currentBows + 1 >= listBows.size()) return;
    ++currentBows;
    MoveTo(*listBows[currentBows], mainNoddleBow->Position(), 0.5f).Ease(Ease::Linear).OnDone(this, [this] {
        stateDrop = StateDrop::Ready;
        Animate("basic", true);
        selfCollider->On();
    });
}

// Preparing

void ItemDropNomal_61::OnMatch(Item::NumberedDrag& item) {
    constexpr int cutterId = 20, hammerId = 21;
    if (aniObject) aniObject->Show();
    if (aniObject && animator) animator->SetBool("atk", true);
    if (item.idTarget == hammerId) AudioCtrl::Instance().PlayOneShot("Hammer");
    if (item.idTarget == cutterId) AudioCtrl::Instance().PlayOneShot("Cut", 5);
    After("SetActiveObject", aniObject ? timeDelay : 0, [this] { SetActiveObject(); });
}

void ItemDropNomal_61::SetActiveObject() {
    for (auto& shown : activeObject) shown->Show();
    if (boxColliderDisable) boxColliderDisable->Off();
    if (aniObject) aniObject->Hide();
    if (inActiveObject) inActiveObject->Hide();
}

COMPONENT(ItemDrag_61, Item::ItemDragBase)
COMPONENT(ItemSalmon_61, ItemDrag_61)
COMPONENT(ItemDropNoddle_61, Item::ItemDropBase)
COMPONENT(ItemDropNomal_61, Item::ItemDropBase)
COMPONENT(ItemSwipe_61, Item::ItemSwipeBase)
COMPONENT(Duck_61, Component)
COMPONENT(Mushroom_61, Component)
COMPONENT(Level_61, DragDrop::LevelDragDrop)
