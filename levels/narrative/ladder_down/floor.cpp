/*
 * Lets the player drag things out of the rooms and has each room react. Once a floor is set up by
 * Initialize, ActiveFloor gives its items a callback; using an item calls it, and the second right
 * one moves the level on, while a toxic one loses the level. The concrete rooms attach their
 * pick-up and put-back reactions by item index, so the order of itemDragLadderDowns matters.
 * AddDragItems has to fill that list before Initialize, because React skips an index that is not
 * there yet.
 */
#include "levels/narrative/ladder_down/floor.h"

#include "core/audio/audio_ctrl.h"
#include "core/views/gameplay_screen.h"
#include "engine/base/random.h"
#include "levels/narrative/ladder_down/level_ladder_down.h"

namespace LadderDown {

// Items

void ItemDragLadderDown::Awake() {
    BaseDraggableObject::Awake();
    spriteRenderer = Display().Get<Renderer>();
    // Read before the SetHeld call below, which writes layerStart back to the renderer as the
    // resting order.
    if (spriteRenderer) layerStart = spriteRenderer->Order();
    SetHeld(false);
}

void ItemDragLadderDown::Update() {
    if (target && !IsBeingDragged()) object->SetPosition(target->Position());
}

void ItemDragLadderDown::SetHeld(bool isHeld) {
    constexpr int inFront = 100;
    if (!spriteRenderer) return;
    if (hide) spriteRenderer->SetColor(Color().WithAlpha(isHeld ? 1 : 0));
    spriteRenderer->SetOrder(isHeld ? inFront : layerStart);
}

void ItemDragLadderDown::BeginDrag() {
    constexpr float quietSeconds = 5;
    // Comes before the check of active, so that touching a thing of a later floor also dismisses
    // the tutorial hand.
    if (auto screen = GameplayScreen::Current()) screen->DeactiveHandTut();
    if (!active) return;
    BaseDraggableObject::BeginDrag();
    SetHeld(true);
    if (actionBegin) actionBegin();
    // The floor is set only in SetActive, so this line relies on active having been set there too.
    if (idxText > 0) floor->levelLadderDown->mainCharacter->PlaySoundCharacter(quietSeconds, idxText);
}

void ItemDragLadderDown::ResetDrag() {
    if (!active) return;
    BaseDraggableObject::ResetDrag();
    SetHeld(false);
    if (actionReset) actionReset();
}

void ItemDragLadderDown::EndDrag() {
    if (!active) return;
    BaseDraggableObject::EndDrag();
    if (!actionEnd) return;
    // Marked before actionEnd runs, because that call may move the level on, and GetHint must no
    // longer offer this item.
    hint.SetIsPassed(true);
    actionEnd(toxic);
    if (toxic)
        floor->SetFinalMessage(finalMessage);
    else
        finalMessage.Toast();
}

void ItemDragLadderDown::SetActive(bool state, std::function<void(bool)> onUsed, Floor& owner) {
    active = state;
    actionEnd = std::move(onUsed);
    floor = &owner;
}

void ItemDragLadderDown::AddAction(std::function<void()> onPickUp, std::function<void()> onPutBack) {
    actionBegin = std::move(onPickUp);
    actionReset = std::move(onPutBack);
}

// Floors

void Floor::AddDragItems() {
    if (!itemDragLadderDowns.empty()) return;
    for (auto item : object->GetAllBelow<ItemDragLadderDown>()) itemDragLadderDowns.push_back(item);
}

void Floor::Initialize(LevelLadderDown& level) {
    levelLadderDown = &level;
    // Timers that were not given start at 0, so their bubbles appear in the first running Update
    // after the floor becomes active; given ones serve as a first delay.
    curTimeSounds.resize(timeSounds.size());
    ActionStart();
}

void Floor::React(size_t index, std::function<void()> onPickUp, std::function<void()> onPutBack) {
    if (index < itemDragLadderDowns.size())
        itemDragLadderDowns[index]->AddAction(std::move(onPickUp), std::move(onPutBack));
}

void Floor::Update() {
    if (!active || !isSound || !levelLadderDown->IsStarted() || levelLadderDown->IsPaused) return;
    for (size_t i = 0; i < timeSounds.size(); ++i) {
        curTimeSounds[i] -= gameTime.delta;
        if (curTimeSounds[i] > 0) continue;
        textSoundCtrl->PlayBubbles(int(i), true);
        // A mean of 8 gives a pause between 5 and 11 seconds. With a mean below 3 the pause can
        // come out negative, and the bubble returns in the next frame.
        curTimeSounds[i] = RandomFloat(timeSounds[i] - 3, timeSounds[i] + 3);
    }
}

void Floor::ActiveFloor() {
    active = isSound = true;
    // Nothing in ActiveFloor or DeactiveFloor turns the items off again, so leftovers of a
    // finished floor still report to that floor and score.
    for (auto& item : itemDragLadderDowns) item->SetActive(true, [this](bool toxic) { AddItemPass(toxic); }, *this);
    Item::ActionForStepManager::DoAll(*this, arriveActions);
}

void Floor::StopSound() {
    isSound = false;
    // Stops the loops of other rooms as well, so it has to run before the next floor starts its
    // own.
    AudioCtrl::Instance().StopAllLoopingSounds();
}

void Floor::AddItemPass(bool toxic) {
    constexpr int itemsNeeded = 2;
    if (toxic) return levelLadderDown->EndLevel(true);
    levelLadderDown->AddItem();
    AudioCtrl::Instance().PlayOneShot("correct");
    // Compared with == and not >=, so that only the second right item moves on: with three of them
    // the count goes 1, 2, 3 and NextFloor runs once, at 2. The third still adds a point.
    if (++countItemPass == itemsNeeded) levelLadderDown->NextFloor();
}

std::vector<Ref<ItemDragLadderDown>> Floor::RightItems() const {
    auto items = itemDragLadderDowns;
    std::erase_if(items, [](auto& item) { return item->toxic; });
    // Stable, so items whose hints rank equal keep their order in the list.
    std::ranges::stable_sort(items, HintSort::IsBefore, [](auto& item) -> Hint& { return item->hint; });
    return items;
}

Hint* Floor::GetHint() {
    // Step hints come before items; the first one that has not been passed is the answer.
    for (auto step : object->GetAllBelow<StepHint>())
        if (auto hint = step->GetHint(); hint && !hint->IsPassed) return hint;
    for (auto& item : RightItems())
        if (!item->GetPassHint()) return item->GetHint();
    return nullptr;
}

std::vector<Hint*> Floor::GetHints() {
    std::vector<Hint*> hints;
    for (auto step : object->GetAllBelow<StepHint>())
        if (auto hint = step->GetHint()) hints.push_back(hint);
    for (auto& item : RightItems())
        if (auto hint = item->GetHint()) hints.push_back(hint);
    return hints;
}

void Floor::SetFinalMessage(const FinalMessage& message) { levelLadderDown->SetFinalMessage(message); }

/// The brother, who is ashamed of what item 1 hides.
class Floor1_1 : public Floor {
  public:
    Ref<AnimHander> husbandAnim;

    void Initialize(LevelLadderDown& level) override {
        Floor::Initialize(level);
        React(1, [this] { HusbandShy(); }, [this] { HusbandScare(); });
    }
    void ActionStart() override { HusbandScare(); }

    FIELDS(Floor1_1, husbandAnim)
    REQUIRED(Floor1_1, husbandAnim)

  private:
    void HusbandScare() {
        textSoundCtrl->PlayLoop(0, 1);
        husbandAnim->SetAnim("Scare");
        actionScare = true;
    }
    void HusbandShy() {
        textSoundCtrl->PlayOneShot(1);
        textSoundCtrl->StopSoundLoop(0);
        actionScare = false;
        husbandAnim->SetAnim("Shy", 0.1f, false);
        After(0.7, [this] {
            // The item may have been put back within the 0.7 seconds; without this test he would
            // turn to Shy_Idle while he is scared again.
            if (!actionScare) husbandAnim->SetAnim("Shy_Idle");
        });
    }

    bool actionScare = false;
};

/// Two singers: item 0 is her wig, item 1 the blanket that muffles them.
class Floor1_2 : public Floor {
  public:
    Ref<AnimHander> menAnim, girlAnim, blanketAnim;
    Ref<Object> hairGirl, vfxMusic;

    void Initialize(LevelLadderDown& level) override {
        Floor::Initialize(level);
        React(0, [this] { hairGirl->Hide(); }, [this] { hairGirl->Show(); });
        React(1, [this] { ActionHideBlanket(); }, [this] { ActionShowBlanket(); });
        vfxMusic->Hide();
    }
    void ActionStart() override {
        for (auto& figure : {menAnim, girlAnim, blanketAnim}) figure->SetAnim("Idle");
    }
    void ActiveFloor() override {
        Floor::ActiveFloor();
        // Arriving and putting the blanket back share one method, as both must end with the loops
        // silent, the blanket in place and the music effect hidden.
        ActionShowBlanket();
    }

    FIELDS(Floor1_2, menAnim, girlAnim, blanketAnim, hairGirl, vfxMusic)
    REQUIRED(Floor1_2, menAnim, girlAnim, blanketAnim, hairGirl, vfxMusic)

  private:
    void ActionHideBlanket() {
        AudioCtrl::Instance().StopAllLoopingSounds();
        textSoundCtrl->PlayLoop(1, 1);
        blanketAnim->object->Hide();
        vfxMusic->Show();
    }
    void ActionShowBlanket() {
        AudioCtrl::Instance().StopAllLoopingSounds();
        blanketAnim->object->Show();
        vfxMusic->Hide();
    }
};

/// The weightlifter: item 0 is his eel, item 1 his weights, item 2 his jacket.
class Floor1_3 : public Floor {
  public:
    Ref<AnimHander> menAnim, eelAnim;

    void Initialize(LevelLadderDown& level) override {
        Floor::Initialize(level);
        // Reset before the ActionShowGymWeights call below, which passes the current hideShirt on
        // to Lift.
        hideShirt = false;
        React(0, [this] { eelAnim->object->Hide(); }, [this] { eelAnim->object->Show(); });
        React(1, [this] { ActionHideGymWeights(); }, [this] { ActionShowGymWeights(); });
        React(2, [this] { ActionHideShirt(); }, [this] { ActionShowShirt(); });
        ActionShowGymWeights();
    }

    FIELDS(Floor1_3, menAnim, eelAnim)
    REQUIRED(Floor1_3, menAnim, eelAnim)

  private:
    void ActionHideGymWeights() { Lift(hideShirt, true); }
    void ActionShowGymWeights() { Lift(hideShirt, false); }
    void ActionShowShirt() { Lift(false, hideGymWeights); }
    void ActionHideShirt() {
        textSoundCtrl->PlayOneShot(1);
        Lift(true, hideGymWeights);
    }
    // The two flags pick one of four animations: Idle_ta at the start, Idle_shy_ta without the
    // jacket, Idle without the weights, Idle_shy without either. Callers change one flag and pass
    // the other on, so the two items can be taken and put back in any order. The speed depends on
    // the weights alone.
    void Lift(bool withoutShirt, bool withoutWeights) {
        hideShirt = withoutShirt;
        hideGymWeights = withoutWeights;
        menAnim->SetAnim(std::string("Idle") + (hideShirt ? "_shy" : "") + (hideGymWeights ? "" : "_ta"));
        menAnim->SetSpeedAnim(hideGymWeights ? 2 : 0.75f);
    }

    bool hideShirt = false, hideGymWeights = false;
};

/// The toddler, who howls for item 1.
class Floor1_4 : public Floor {
  public:
    Ref<AnimHander> childAnim;

    void Initialize(LevelLadderDown& level) override {
        Floor::Initialize(level);
        React(1, [this] { ActionChildCry(); }, [this] { ActionChildIdle(); });
    }
    void ActionStart() override { childAnim->SetAnim("Idle"); }

    FIELDS(Floor1_4, childAnim)
    REQUIRED(Floor1_4, childAnim)

  private:
    void ActionChildCry() {
        textSoundCtrl->PlayOneShot(0);
        textSoundCtrl->PlayOneShot(1);
        childAnim->SetAnim("Cry");
    }
    void ActionChildIdle() {
        // Ends the sounds begun by ActionChildCry, which may still be playing when the item is put
        // back.
        textSoundCtrl->StopSound();
        childAnim->SetAnim("Idle");
    }
};

}  // namespace LadderDown

COMPONENT(LadderDown::ItemDragLadderDown, BaseDraggableObject)
COMPONENT(LadderDown::Floor, Component)
COMPONENT(LadderDown::Floor1_1, LadderDown::Floor)
COMPONENT(LadderDown::Floor1_2, LadderDown::Floor)
COMPONENT(LadderDown::Floor1_3, LadderDown::Floor)
COMPONENT(LadderDown::Floor1_4, LadderDown::Floor)
