// Level/Level62
#include "core/audio/audio_ctrl.h"
#include "core/characters/speaker.h"
#include "core/items/step_items.h"
#include "core/level/staged_level.h"

// Plays a sound with each point and gives the mother two ways to react: a spoken line three
// seconds after the start, and a bubble when a matching item is dropped on her, which she still
// refuses.
class Level_62 : public StagedLevel {
  public:
    Sound::Clip shampooSound;  // with every point
    // What the mother calls out soon after the start
    Sound::Clip momStartSound;
    Ref<BubblesCtrl> bubblesCtrl;
    ContentBubble contentBubble;
    Item::StepList beginActions;

    void Begin() override {
        static constexpr float secondsBefore = 3, secondsShown = 5;
        StagedLevel::Begin();
        Item::ActionForStepManager::DoAll(*this, beginActions);
        After(secondsBefore, [this] {
            // The level can begin its ending during the wait, and her line must not cut into it.
            if (IsEnding()) return;
            auto& mother = Speaker::Of(*bubblesCtrl->object);
            mother.side = Speaker::Side::Left;
            mother.Say(contentBubble, secondsShown, momStartSound);
        });
    }

    FIELDS(Level_62, shampooSound, momStartSound, bubblesCtrl, contentBubble, beginActions)
    REQUIRED(Level_62, bubblesCtrl)

  protected:
    void OnPoint() override { AudioCtrl::Instance().PlayOneShot(shampooSound); }
};

/// Takes nothing. What is meant for her goes back with her bubble.
class Level62_MomDrop : public Item::ItemDrop {
  public:
    Ref<Object> bubble;

    bool Accepts(const BaseDraggableObject&) const override { return false; }
    void OnRefused(BaseDraggableObject& thing) override;

    FIELDS(Level62_MomDrop, bubble)
    REQUIRED(Level62_MomDrop, bubble)
};

void Level62_MomDrop::OnRefused(BaseDraggableObject& thing) {
    constexpr float secondsShown = 3;
    // This class's own Accepts turns everything down, so the base version is asked whether the
    // item matches; other items bring up no bubble.
    if (!ItemDrop::Accepts(thing)) return;
    bubble->Show();
    // Restarts the count on a repeated refusal: refused at 0 and again at 2 seconds, the bubble
    // hides at 5, not at 3.
    CancelCalls("HideBubble");
    After("HideBubble", secondsShown, [this] { bubble->Hide(); });
}

COMPONENT(Level_62, StagedLevel)
COMPONENT(Level62_MomDrop, Item::ItemDrop)
