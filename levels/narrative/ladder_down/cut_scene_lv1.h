// The story that plays before the ladder-down level, once per installation.
#pragma once

#include "core/characters/anim_hander.h"
#include "core/characters/text_sound_ctrl.h"
#include "engine/platform/settings_store.h"

class LevelLadderDown;

class CutScene : public Component {
  public:
    virtual void PlayScene() = 0;
    virtual void EndScene() = 0;
};

/// One picture of the story. Hiding it ends its routines.
class IntroScene : public Component {
  public:
    Ref<TextSoundCtrl> textSoundCtrl;

    virtual void Deactive();

    FIELDS(IntroScene, textSoundCtrl)
    REQUIRED(IntroScene, textSoundCtrl)
};

/// Two people wrap a present; the second time they panic.
class Scene1_1 : public IntroScene {
  public:
    std::vector<Ref<AnimHander>> animCouple;

    void Action1();
    void Action2();

    FIELDS(Scene1_1, animCouple)

  private:
    void SetAnim(const std::string& name, bool loop);
    Routine Panic();
};

/// The close-up of a trembling hand.
class Scene1_2 : public IntroScene {
  public:
    Ref<AnimHander> animCouple;
    Ref<Object> hand;

    void Action1();
    void Deactive() override;

    FIELDS(Scene1_2, animCouple, hand)
    REQUIRED(Scene1_2, animCouple, hand)
};

/// The wife comes home.
class Scene1_3 : public IntroScene {
  public:
    Ref<AnimHander> animWife;

    void Action1();

    FIELDS(Scene1_3, animWife)
    REQUIRED(Scene1_3, animWife)

  private:
    Routine Ring();
};

/// The way out through the window.
class Scene1_4 : public IntroScene {
  public:
    Ref<AnimHander> animHusband, animGirl;

    void Action1();
    void Deactive() override;

    FIELDS(Scene1_4, animHusband, animGirl)
    REQUIRED(Scene1_4, animHusband, animGirl)

  private:
    Routine Wobble();
};

class CutScene_Lv1 : public CutScene {
  public:
    /// 1 once it has ended or been skipped.
    static inline Setting<int> startCutScene{"cutscene_1", 0};

    Ref<Scene1_1> scene1_1;
    Ref<Scene1_2> scene1_2;
    Ref<Scene1_3> scene1_3;
    Ref<Scene1_4> scene1_4;
    Ref<Object> lightObj;       // goes out for a moment between the scenes
    float length = 1;           // of each scene, as a share of its usual time
    bool canBeHurried = false;  // a touch ends the scene early

    void Initialize(LevelLadderDown& level);
    void PlayScene() override;
    void EndScene() override {}
    /// For a button in the scene: skips the level's whole intro.
    void SkipCutScene();
    Routine ActionSkipCutScene();
    void DeactiveScene();

    FIELDS(CutScene_Lv1, scene1_1, scene1_2, scene1_3, scene1_4, lightObj, length, canBeHurried)
    REQUIRED(CutScene_Lv1, scene1_1, scene1_2, scene1_3, scene1_4, lightObj)
    OPERATIONS(CutScene_Lv1, SkipCutScene)

  private:
    Routine PlayScenes();
    Routine BlinkAfter(float seconds);
    void ShowLevel();

    Ref<LevelLadderDown> levelLadderDown;
    bool isHurried = false;
};
