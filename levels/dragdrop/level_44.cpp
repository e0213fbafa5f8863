// Level/Level44: A tour guide is travel sick. Lost things go into the slots of the ItemBar and release cures; two
// entries are none.
#include "core/characters/anim_hander.h"
#include "core/characters/text_sound_ctrl.h"
#include "core/level/level_drag_drop.h"

namespace DragDrop {

class Girl_44 : public Component {
  public:
    Ref<AnimHander> animHander;
    std::vector<std::string> nameSlotOffs;  // what she does not wear yet

    void Initialize() {
        animHander->SetAnim("Idle_dinh_doc");
        for (auto& slot : nameSlotOffs) animHander->SetActiveSlot(slot, false);
    }
    void AnimWin() { animHander->SetAnim("Idle_happy"); }

    FIELDS(Girl_44, animHander, nameSlotOffs)
    REQUIRED(Girl_44, animHander)
};

/// Loses the level as soon as it is shown, with a message of its own.
class Lose_44 : public Component {
  public:
    FinalMessage finalMessage;

    void Initialize(StagedLevel& level) { level_44 = &level; }
    void OnEnable() override {
        if (!level_44 || level_44->IsEnding()) return;
        level_44->Lose();
        level_44->SetFinalMessage(finalMessage);
    }

    FIELDS(Lose_44, finalMessage)

  private:
    Ref<StagedLevel> level_44;
};

class Level_44 : public LevelDragDrop {
  public:
    Ref<TextSoundCtrl> textSoundCtrl;  // her opening line and her last
    std::vector<Ref<Lose_44>> lose_44s;
    Ref<Girl_44> girl_44;

    Level_44() {
        secondsAfterWin = 2;
        secondsAfterLose = 1.5f;
    }
    void Initialize() override {
        LevelDragDrop::Initialize();
        for (auto& mistake : lose_44s) mistake->Initialize(*this);
        girl_44->Initialize();
    }

    FIELDS(Level_44, textSoundCtrl, lose_44s, girl_44)
    REQUIRED(Level_44, textSoundCtrl, girl_44)

  protected:
    void OnInputOn() override {
        AfterIntroVoice(2, [this] { Speak(0); });
    }
    void OnWon() override {
        Speak(1);
        girl_44->AnimWin();
    }

  private:
    /// With a bubble or without one, by the list in which the line stands.
    void Speak(int line) {
        textSoundCtrl->PlayOneShot(line);
        textSoundCtrl->PlayBubbles(line, true);
    }
};

class Shake_44 : public Component {};

}  // namespace DragDrop

COMPONENT(DragDrop::Girl_44, Component)
COMPONENT(DragDrop::Lose_44, Component)
COMPONENT(DragDrop::Shake_44, Component)
COMPONENT(DragDrop::Level_44, DragDrop::LevelDragDrop)
