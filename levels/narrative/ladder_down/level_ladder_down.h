// A figure hangs outside a house and is let down floor by floor, on a rope made of what the rooms offer.
#pragma once

#include "core/level/staged_level.h"
#include "engine/graphics/particles.h"
#include "levels/narrative/ladder_down/cut_scene_lv1.h"
#include "levels/narrative/ladder_down/main_character.h"
#include "levels/narrative/ladder_down/rope.h"

namespace LadderDown {

/// Fetches the character at the end.
class CarCtrl : public Component {
  public:
    Ref<Picture> carSprite;
    std::vector<std::shared_ptr<Art>> carSprites;  // for a win, for a loss
    std::vector<Ref<Object>> posCars;              // where it stops, where it leaves to
    Ref<TextSoundCtrl> textSoundCtrl;

    void ActionMoveCar(bool win);
    void MoveOut() { Drive(1); }

    void Validate(const Data& fields) const;
    FIELDS(CarCtrl, carSprite, carSprites, posCars, textSoundCtrl)
    REQUIRED(CarCtrl, carSprite, textSoundCtrl)

  private:
    void Drive(int leg);
};

}  // namespace LadderDown

/// winActions and loseActions play beside its two endings; secondsAfterWin and secondsAfterLose count from where the
/// car leaves.
class LevelLadderDown : public StagedLevel {
  public:
    std::vector<Ref<LadderDown::Floor>> floors;  // top to bottom; when empty: those below it
    Ref<LadderDown::RopeCtrl> ropeCtrl;
    Ref<LadderDown::MainCharacter> mainCharacter;
    Ref<Object> posEnd;  // where the character lands
    Ref<LadderDown::CarCtrl> carCtrl;
    Sound::Clip soundBg;
    std::vector<Ref<Particles>> vfxFire;
    Ref<Object> flashObj, photography;
    float photographyStop = 1.7f, photographyEnd = 7.3f;  // x, while he takes the picture and when he has gone
    Ref<Object> inGameObj;                                // everything but the cut-scene
    Ref<CutScene_Lv1> cutScene;
    Ref<Object> posStartTut, posEndTut;
    FinalMessage messageWin, messageLose;  // where set, in place of finalMessageWin and finalMessageLose
    float suspense = 1;                    // seconds before she lands, and for the photograph
    float shock = 2;                       // seconds before she falls

    LevelLadderDown() { secondsAfterWin = secondsAfterLose = 1.5f; }
    void Initialize() override;
    void TryToBegin() override;
    void SkipIntro() override;
    void TryToFinish() override;
    void Win() override;
    void Lose() override;

    Hint* GetHint() override;
    std::vector<Hint*> GetHints() override;

    void AddFloor();
    void AddItem() { CountPoint(false); }
    void AddRope(std::shared_ptr<Art> sprite, float plusY, bool orderBelow);
    void NextFloor();
    /// Settles the result; its ending starts when the character has slid down the last piece.
    void EndLevel(bool die);
    bool IsComplete() const { return IsEnding(); }
    void SetActiveLevel(bool state);
    void SetActiveCharacte(bool state) { mainCharacter->object->SetShown(state); }

    FIELDS(LevelLadderDown, floors, ropeCtrl, mainCharacter, posEnd, carCtrl, soundBg, vfxFire, flashObj, photography,
           photographyStop, photographyEnd, inGameObj, cutScene, posStartTut, posEndTut, messageWin, messageLose,
           suspense, shock)
    REQUIRED(LevelLadderDown, ropeCtrl, mainCharacter, posEnd, carCtrl, flashObj, photography, inGameObj, cutScene,
             posStartTut, posEndTut)

  protected:
    void OnInputOn() override;

  private:
    void ShowTutorial();
    /// False when an ending is playing already.
    bool StartSequence(LevelResult result);
    Task WinSequence();
    Task LoseSequence();
    void LaunchFirework(size_t index);

    size_t idxFloor = 0;
    bool isSkippingIntro = false;
};
