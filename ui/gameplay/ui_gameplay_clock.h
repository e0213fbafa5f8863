// The dial that counts a level's time down, with a mark at each moment when a star is lost.
#pragma once

#include <memory>
#include <vector>

#include "engine/animation/clip.h"
#include "engine/widgets/image.h"
#include "engine/widgets/label.h"

class UIGameplayClock : public Component {
  public:
    Ref<Image> fillImage;
    std::shared_ptr<Art> fillArt, fillArtLow;  // the dial, and the dial of the last seconds
    Ref<Label> timerText;
    Ref<ClipPlayer> m_animation;  // plays in the last seconds
    std::vector<Ref<Object>> starObj;
    std::vector<Ref<Image>> starImg;
    std::shared_ptr<Art> starOn, starOff;
    bool isPaused = false;

    /// Resets it for a new level.
    void Active();
    void GetTimeStar(float time3Start, float timeLevel);
    void SetTime(float time);
    void AddTime(float time);
    /// 2, 1 or 0 marks are lit beside the last one; -1 before the first second.
    int CurrentStarState() const { return currentStarState; }

    void Update() override;
    void OnDisable() override { isChangingTime = false; }

    FIELDS(UIGameplayClock, fillImage, fillArt, fillArtLow, timerText, m_animation, starObj, starImg, starOn, starOff)
    REQUIRED(UIGameplayClock, fillImage, timerText, m_animation, starObj, starImg)

  private:
    Routine ChangeTime(float to, float seconds);
    void Show(float time, float shownSeconds);
    void PlaceStars();
    void SetStar(float time);
    void Warn(bool isLow);

    std::vector<float> TimeStar;  // seconds played when each mark goes out
    int currentStarState = -1;
    float current = -1, duration = 0;  // seconds left, and of the whole dial
    bool isChangingTime = false;       // during the fill animation, when it does not count down
    float changedTime = 0;             // the animation's target
    Handle change;
    float time = 0;  // until the next heartbeat
};
