// What shows how many hints and answers the player may still ask for.
#pragma once

#include "engine/scene/description.h"
#include "engine/widgets/label.h"

/// On a button of the gameplay screen: a number, the offer to get more, or a tick where help is the player's already.
class PointBadge : public Component {
  public:
    Ref<Label> countText;
    Ref<Object> countHintObj;  // where the number stands
    Ref<Object> addObj;        // shown instead when none are left
    Ref<Object> freeObj;       // shown instead when it costs nothing

    void Update() override;

    FIELDS(PointBadge, countText, countHintObj, addObj, freeObj)
    REQUIRED(PointBadge, countText, countHintObj, addObj, freeObj)

  protected:
    virtual int Points() const = 0;
    virtual bool IsFree() const = 0;

  private:
    double nextLook = 0;
};

class UIHint : public PointBadge {
    int Points() const override;
    bool IsFree() const override;
};
class UIAnswers : public PointBadge {
    int Points() const override;
    bool IsFree() const override;
};

/// The player's hints as "x3", kept up to date.
class UIHintCounter : public Component {
  public:
    Ref<Label> text;
    Ref<Object> watchAds;             // an offer to earn some, where there is one
    bool disableIfEqualZero = false;  // hides instead of showing x0

    void Awake() override;
    void OnEnable() override;
    void UpdateTextValue(int value);

    FIELDS(UIHintCounter, text, watchAds, disableIfEqualZero)
    REQUIRED(UIHintCounter, text)
};

/// Marks that there is a hint that has not been read.
class ActiveObjHint : public Component {
  public:
    void Show();
    OPERATIONS(ActiveObjHint, Show)
};
