// Help with the running level: its next hint, or the whole solution.
#pragma once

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

/// All steps of the solution, with those that are done in colour.
class UIPopupAnswers : public LevelOffer {
  public:
    Ref<ScrollView> scrollRect;
    Ref<Label> text;

    void Show(std::function<void()> onClose) override;

    FIELDS(UIPopupAnswers, scrollRect, text)
    REQUIRED(UIPopupAnswers, scrollRect)
};
