// The lucky board in the game's world: a ball falls through pegs into one of seven jars. Which one it leans to is drawn
// beforehand.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/graphics/picture.h"
#include "engine/physics/body.h"
#include "engine/physics/collider.h"
#include "engine/widgets/label.h"

/// Part of remote configuration: chances of the jars, and what their four stages hold, in plain and in fever time.
struct PlinkoTable {
    std::vector<float> percentages, percentagesFeverTime;
    std::vector<int> hintstages, hintstagesFeverTime;

    /// Parses a text such as "50,15,15,7.5,7.5,2.5,2.5|20,20,20,15,15,5,5|1,3,5,10|3,5,7,15"; nullopt when it is
    /// incomplete.
    static std::optional<PlinkoTable> Read(std::string_view text);
    /// The configured table, or the default one when that does not parse.
    static PlinkoTable Configured();
};

/// The mouth of a jar.
class CheckPoint : public Component {
  public:
    int value = 0;   // hints for a ball
    Ref<Object> fx;  // shown when one falls in

    FIELDS(CheckPoint, fx)
};

class HintObject : public Component {
  public:
    Ref<Picture> glassJar, glassJarTop, hintIcon;
    Ref<CheckPoint> checkPoint;
    Ref<Label> textContent;

    void Setup(int value, std::shared_ptr<Art> glassImg, std::shared_ptr<Art> glassTopImg,
               std::shared_ptr<Art> hintImg);
    void SetValue(int value);

    FIELDS(HintObject, glassJar, glassJarTop, hintIcon, checkPoint, textContent)
    REQUIRED(HintObject, glassJar, glassJarTop, hintIcon, checkPoint)
};

/// On every peg.
class Reg : public Component {
  public:
    Ref<Object> fx_dinh;  // shown when a ball hits it

    FIELDS(Reg, fx_dinh)
};

class BallCtrl : public Component {
  public:
    Ref<Picture> spriteRenderer;
    std::vector<std::shared_ptr<Art>> ballImg;
    float attractForce = 10;
    float steering = 0;   // damps its sideways swing about the jar, which would carry it into the outer ones
    float firstPush = 0;  // sideways, at random, so that no two fall alike
    float checkInterval = 0.2f, velocityThreshold = 0.05f, nudgeForce = 0.5f;  // when it lies still
    float longestFall = 15;  // seconds; then it counts as fallen where it was meant to

    using Landed = std::function<void(CheckPoint&, std::shared_ptr<Art>)>;
    void Setup(CheckPoint& target, Landed landed);

    void FixedUpdate() override;
    void OnCollisionEnter(Collider& other) override;
    void OnTriggerEnter(Collider& other) override;

    FIELDS(BallCtrl, spriteRenderer, ballImg, attractForce, steering, firstPush, checkInterval, velocityThreshold,
           nudgeForce, longestFall)
    REQUIRED(BallCtrl, spriteRenderer, ballImg)

  private:
    void NudgeWhenStill(Body& body);
    void StayOnScreen();
    void Land(CheckPoint& jar);

    Ref<CheckPoint> targetPoint;
    Landed onLanded;  // empty after it has landed
    float stillTimer = 0, fallTimer = 0;
};

class LuckyPlinkoCrl : public Component {
  public:
    Ref<Object> posSpawm;
    Ref<BallCtrl> ballPrefab;
    std::vector<std::shared_ptr<Art>> glass, glassTop, hints;  // of the best jars, the middling and the smallest
    std::vector<Ref<HintObject>> hintObjects;
    Ref<Object> fx_play;  // shown in fever time
    float width = 5.5f;   // what the camera has to show

    void Awake() override;
    /// Returns the jar that it will fall into.
    CheckPoint& SpawmBall(BallCtrl::Landed landed);
    /// Fever time or not.
    void SetValue(bool isSpecial);
    /// The jar for the next ball. Jars that are not drawn become likelier from ball to ball.
    HintObject& Target();

    FIELDS(LuckyPlinkoCrl, posSpawm, ballPrefab, glass, glassTop, hints, hintObjects, fx_play, width)
    REQUIRED(LuckyPlinkoCrl, posSpawm, ballPrefab, glass, glassTop, hints, hintObjects, fx_play)

  private:
    PlinkoTable table;
    std::vector<int> userSpinCounters;  // balls since each jar was drawn
};
