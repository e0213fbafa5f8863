// A chapter of the story: a comic, a puzzle in which every right step has its spoken line, an ending, another comic.
// A level's own class says what a step does:
//
//     class Velmora_Level4 : public StoryLevel {};    // a line, then it counts
//
// A step's subtitle is the text sub_des_velmora_004_item_{step} of the level's texts, and its voice is called the same.
#pragma once

#include "core/characters/speaker.h"
#include "core/level/cut_scene_controller.h"
#include "core/level/staged_level.h"

class Skeleton;

class StoryLevel : public StagedLevel {
  public:
    Ref<CutSceneController> startScene, endScene;  // may be null
    Ref<BubblesCtrl> bubbleChat;
    std::vector<Sound::Clip> SFXs;  // the lines of the steps, where they are not the voices of the subtitles
    Ref<SoundSource> audioSource;   // speaks them; the level's own where none is named

    StoryLevel();
    void Initialize() override;
    void Begin() override;
    void PlayGame() override;

    /// Plays its line and subtitle, replacing the previous ones.
    virtual void PlaySFXAtStep(int index) { Say(bubbleChat, index); }
    /// Called at the end of the closing comic; reports the win.
    void FinishLevel();

    FIELDS(StoryLevel, startScene, endScene, bubbleChat, SFXs, audioSource)
    OPERATIONS(StoryLevel, PlaySFXAtStep, FinishLevel)

  protected:
    /// How long a bubble stays, and whether a silent line cuts the one that is being spoken.
    struct LineStyle {
        float secondsWithoutClip, secondsAfterClip;
        bool alwaysCuts;
    };
    static constexpr LineStyle told{3, 0.15f, true}, chatted{2, 0, false};
    LineStyle lineStyle = told;
    float secondsBeforeEndScene = 1.5f;

    /// Says the step's line, and counts.
    void CompleteStep(int step) override;
    void OnTimeUp() override;
    /// Called for a step before it is counted.
    virtual void OnStep(int index) { PlaySFXAtStep(index); }
    virtual std::string SubtitleKey(int index) const;
    /// Loops an animation on track 0, with a short crossfade.
    static void Loop(Skeleton& character, std::string_view animation);

    /// Plays a step's line with its subtitle, and returns for how many seconds the bubble shows.
    float Say(const Ref<BubblesCtrl>& bubble, int index) { return Say(bubble, index, index); }
    /// The same with another entry of SFXs as its voice.
    float Say(const Ref<BubblesCtrl>& bubble, int index, int clipIndex);
    /// Hides a bubble before its time.
    void Hush(const Ref<BubblesCtrl>& bubble);
    /// Counts a step. After the last one the level is won already, and the countdown stands still.
    bool CountStep();
    /// Starts the winning ending once no line is being spoken.
    Task WinWhenSaid();

    void Conclude() override;
    /// Called just before the closing comic.
    virtual void BeforeEndScene() {}

  private:
    Task ShowEndScene();
};
