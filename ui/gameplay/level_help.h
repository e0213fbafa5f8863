// Help with the running level: its next hint, or the whole solution.
#pragma once

#include "engine/widgets/image.h"
#include "engine/widgets/label.h"
#include "engine/widgets/scroll_view.h"
#include "ui/gameplay/level_offers.h"

namespace LevelHelp {

// In a popup; levels that have no list of hints show it by themselves.
void ShowHint();
void ShowAnswers();

}  // namespace LevelHelp

class UIPopupHint : public LevelOffer {
  public:
    Ref<Label> text;

    void Show(std::function<void()> onClose) override;

    FIELDS(UIPopupHint, text)
};

/// A line of the solution, with a picture of its thing for who cannot read yet.
class SolutionStep : public Component {
  public:
    Ref<Image> picture;
    Ref<Label> text;
    Ref<Object> tick;  // on what is done

    FIELDS(SolutionStep, picture, text, tick)
    REQUIRED(SolutionStep, picture, text, tick)
};

/// All steps of the solution.
class UIPopupAnswers : public LevelOffer {
  public:
    Ref<ScrollView> scrollRect;
    Ref<SolutionStep> step;  // is copied for each

    void Show(std::function<void()> onClose) override;

    FIELDS(UIPopupAnswers, scrollRect, step)
    REQUIRED(UIPopupAnswers, scrollRect, step)
};
