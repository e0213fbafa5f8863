// LevelStory/Level17: A keeper readies a birthday party and grins at every step. Five balloons make one step, and so do
// three candles.
#include "levels/story/chat_level.h"

class Velmora_Level17 : public ChatLevel {
  public:
    Ref<Object> hintBallonObj;  // shows where balloons are missing
    Ref<Skeleton> boyAnim;

    void Initialize() override {
        ChatLevel::Initialize();
        Speaker::Of(*bubbleChat->object).onLineEnd.Add([this] { Loop(*boyAnim, "idle"); });
    }

    void AddPointForStepBallon() {
        if (++BallonCount != balloonsNeeded) return;
        AddPoint(balloonStep);
        hintBallonObj->Hide();
    }
    void AddPointForStepCandle() {
        if (++CandleCount == candlesNeeded) AddPoint(candleStep);
    }

    /// Plays on the source of his lines, and so cuts the current one.
    void PlaySFX(Sound::Clip audioClip) { audioSource->PlayAlone(audioClip); }

    FIELDS(Velmora_Level17, hintBallonObj, boyAnim)
    REQUIRED(Velmora_Level17, hintBallonObj, boyAnim, bubbleChat, SFXsForStep)
    OPERATIONS(Velmora_Level17, AddPointForStepBallon, AddPointForStepCandle, PlaySFX)

  protected:
    void OnStep(int index) override {
        Loop(*boyAnim, "cuoi_nhe_rang");
        PlaySFXAtStep(index);
    }
    /// A line without a key shows no new bubble, and hides the previous one when it ends.
    std::string SubtitleKey(int index) const override {
        return index == stepWithoutBubble ? "" : ChatLevel::SubtitleKey(index);
    }

  private:
    static constexpr int balloonStep = 1, candleStep = 7, stepWithoutBubble = 8;
    static constexpr int balloonsNeeded = 5, candlesNeeded = 3;

    int BallonCount = 0, CandleCount = 0;
};
COMPONENT(Velmora_Level17, ChatLevel)
