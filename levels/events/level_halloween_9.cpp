// EventHallowen/Level9: A dare: for every treat that a girl tastes, a rope is let down a notch. One of them is too much
// for her.
#include <vector>

#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/characters/bubbles_ctrl.h"
#include "core/characters/speaker.h"
#include "core/items/step_items.h"
#include "engine/animation/tween.h"
#include "engine/base/format.h"
#include "engine/graphics/particles.h"
#include "levels/shared/troubled_level.h"

class LevelHalloween9 : public TroubledLevel {
  public:
    LevelHalloween9() { levelLength = 7; }
};
COMPONENT(LevelHalloween9, TroubledLevel)

class LevelHalloween9_ItemDrag : public Item::ItemDrag {
  public:
    bool isLooseItem = false;  // it loses the level
    int bubbleIndex = 0;       // her remark

    FIELDS(LevelHalloween9_ItemDrag, isLooseItem, bubbleIndex)
};
COMPONENT(LevelHalloween9_ItemDrag, Item::ItemDrag)

class LevelHalloween9_GirlDrop : public Item::ItemDrop {
  public:
    Ref<Object> rope;
    std::vector<Ref<Object>> listMovePos;  // the rope's places, one for each treat
    Sound::Clip correctSound, loseSound;
    Ref<Particles> correctVfx;  // plays while the rope moves
    Ref<AnimHander> girlAnim;
    Ref<BubblesCtrl> bubblesCtrl;
    std::vector<Sound::Clip> bubbleSounds;  // these two by an item's bubbleIndex
    std::vector<ContentBubble> contentBubbles;
    Ref<Object> frozen;           // while it is in sight, she cannot taste anything
    Item::StepList NotchActions;  // whenever the rope has arrived and the step has counted, before she tastes more

    bool Accepts(const BaseDraggableObject& thing) const override {
        return !(frozen && frozen->IsActive()) && ItemDrop::Accepts(thing);
    }
    void Initialize(Level&) override { Speaker::Of(*girlAnim->object).bubble = bubblesCtrl; }

    FIELDS(LevelHalloween9_GirlDrop, rope, listMovePos, correctSound, loseSound, correctVfx, girlAnim, bubblesCtrl,
           bubbleSounds, contentBubbles, frozen, NotchActions)
    REQUIRED(LevelHalloween9_GirlDrop, rope, listMovePos, correctVfx, girlAnim)

  protected:
    void OnMatch(Item::NumberedDrag& thing) override {
        ItemDrop::OnMatch(thing);
        auto treat = dynamic_cast<LevelHalloween9_ItemDrag*>(&thing);
        if (treat && treat->isLooseItem) return LoseAction();
        step = ActedStep(*levelHalloween9);
        if (treat)
            Taste(size_t(treat->bubbleIndex));
        else
            AddPoint();
    }

  private:
    static constexpr float mixSeconds = 0.25f;

    Task Taste(size_t remark) {
        const InputLock busy = levelHalloween9->HoldDuringAct({object});
        girlAnim->SetAnim("lanh", mixSeconds);
        if (remark < contentBubbles.size()) {
            const auto voice = remark < bubbleSounds.size() ? bubbleSounds[remark] : Sound::Clip();
            Speaker::Of(*girlAnim->object).Say(contentBubbles[remark], 2, voice);
        } else {
            LogError(Format("{0} has no line {1}", object->Path(), int(remark)));
        }
        co_await Seconds(1);
        AddPoint();
    }

    /// Lets the rope down; the step counts when it has arrived.
    Task AddPoint() {
        constexpr float seconds = 1;
        correctVfx->Play();
        AudioCtrl::Instance().PlayOneShot(correctSound);
        const InputLock busy = levelHalloween9->HoldDuringAct({object});
        girlAnim->SetAnim("do_mat", mixSeconds);
        if (currentPos < listMovePos.size())
            co_await MoveTo(*rope, listMovePos[currentPos]->Position(), seconds);
        else
            LogError(Format("{0} has no place {1} for its rope", object->Path(), currentPos + 1));
        correctVfx->Stop();
        girlAnim->SetAnim("so_hai", mixSeconds);
        ++currentPos;
        step.Count();
        co_await Item::ActionForStepManager::DoAll(*this, NotchActions);
    }

    void LoseAction() {
        girlAnim->SetAnim("non", mixSeconds);
        AudioCtrl::Instance().PlayOneShot(loseSound);
        levelHalloween9->Lose();
    }

    LevelOf<LevelHalloween9> levelHalloween9{this};
    ActedStep step;
    size_t currentPos = 0;
};
COMPONENT(LevelHalloween9_GirlDrop, Item::ItemDrop)
