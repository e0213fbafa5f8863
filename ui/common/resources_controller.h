// Counters of what the player owns. They count up and down with it.
#pragma once

#include "engine/animation/tween.h"
#include "engine/widgets/image.h"
#include "engine/widgets/label.h"

/// The player's gold.
class ResourcesController : public Component {
  public:
    Ref<Label> coinText;

    /// Shows the gold, and every change from now on.
    void Initialize();
    void UpdateDisplay();
    /// Spending counts at once; earning waits until the coins have flown in.
    void SetCoinText(int startValue, int endValue, float delayTime, Ref<Object> posSpawn);

    FIELDS(ResourcesController, coinText)

  private:
    void Write(int64_t value);

    bool isInitialized = false;
    Tween tween;
};

/// Hints: flying coins raise the shown number one by one, while the store has them already.
class UIResourceHints : public Component {
  public:
    Ref<Image> hintsImg;  // where the coins fly
    Ref<Label> starsText;
    int countHint = 0;

    void Show();
    void AddHint();
    /// The sound is heard as each of them lands.
    void FlyIn(Vector2 from, int hints, const char* sound = nullptr);

    FIELDS(UIResourceHints, hintsImg, starsText)
    REQUIRED(UIResourceHints, hintsImg)

  private:
    void Write();
};

/// All stars so far, as a number and a bar.
class UIResourceStars : public Component {
  public:
    Ref<Image> starFillImg;
    Ref<Label> starsText;

    void SetValue(int newTargetValue);

    void Awake() override;
    void OnEnable() override;
    void Update() override;

    FIELDS(UIResourceStars, starFillImg, starsText)

  private:
    void SetFill(float part);

    int currentValue = 0, targetValue = 0;
    float timer = 0;
};
