// Level/Level83
#include "core/audio/audio_ctrl.h"
#include "core/level/staged_level.h"
#include "engine/animation/animator.h"

class Level_83 : public StagedLevel {
  public:
    Ref<Animator> animator;  // `play` is set once she is aboard: it tugs at what still holds it
    Ref<Object> finalGirl;   // seen from the moment she is aboard
    Sound::Clip outroLoseAudio;

    FIELDS(Level_83, animator, finalGirl, outroLoseAudio)

    HintOrder ListedHints() const override { return ByKey(InOrder(itemDrops)); }
    /// It leaves without her.
    void Lose() override;

  protected:
    void CompleteStep(int step) override;
};

void Level_83::CompleteStep(int /*step*/) {
    constexpr int pointsToLeave = 4;
    const bool isLast = CountPoint();
    if (currentPoint == pointsToLeave) {
        if (!finalGirl || !finalGirl->IsActive()) return Lose();
        After("PlayAnimator", 1, [this] {
            if (animator) animator->SetBool("play", true);
        });
    }
    if (isLast) Win();
}

void Level_83::Lose() {
    if (!BeginEnding(LevelResult::Lose)) return;
    StopSound();
    AudioCtrl::Instance().PlayOneShot(outroLoseAudio);
    ShowToastMessageById("sub_des_083_13", 3);
    ActEnding();
}

COMPONENT(Level_83, StagedLevel)
