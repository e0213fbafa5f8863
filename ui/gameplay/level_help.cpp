/*
 * Gives help on the running level, either in a popup or by setting a flag and letting the level
 * run on. Both popups start with LevelOffer::Show, which pauses the level, and announce themselves
 * through Reveal. The solution passes through three stages: HintsFromNow orders the hints, StepsOf
 * merges those with the same key, and Line writes the text for a copy of the template line.
 */
#include "ui/gameplay/level_help.h"

#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "core/level/level.h"
#include "engine/base/format.h"
#include "engine/scene/template.h"
#include "sdk/foundation/mutil_language.h"
#include "ui/common/level_events.h"
#include "ui/common/ui_extention.h"

void LevelHelp::ShowHint() {
    auto& game = *DavirGameCtrl::Instance;
    if (DavirGameCtrl::HasHintList()) {
        game.UIController->ShowPopup(PopupState::Hint);
        return;
    }
    game.isShowTut = true;
    game.LevelCtrl->Resume();
}

void LevelHelp::ShowAnswers() {
    auto& game = *DavirGameCtrl::Instance;
    // FindObject levels get no popup: the flag is set and the level resumes.
    if (DavirGameCtrl::gameModeState() != GameModeState::FindObject) {
        game.UIController->ShowPopup(PopupState::Answers);
        return;
    }
    game.isShowAnswer = true;
    game.LevelCtrl->Resume();
}

static void Reveal(const std::string& event) {
    LogWithLevel(event, DavirGameCtrl::Instance->LevelCtrl->levelId);
    AudioCtrl::Instance().PlayUIOneShot("ui_show_hint", 0.75f);
}

// One hint

void UIPopupHint::Show(std::function<void()> onClose) {
    LevelOffer::Show(std::move(onClose));
    auto hint = Levels().SuggestHint();
    // The level is already paused here, so having nothing to suggest must end in Return, which
    // resumes it. Nothing is logged in that case.
    if (!hint) return Return();
    Reveal("use_hint");
    hint->wasTold = true;
    DavirGameCtrl::Instance->NoteTold();
    UIExtention::SetText(text.Get(), hint->Key());
}

COMPONENT(UIPopupHint, LevelOffer)

// All of them

namespace {

/// What can be done now comes before whatever else is open.
std::vector<Hint*> HintsFromNow(LevelController& levels) {
    auto hints = levels.GetHints();
    const auto open = std::ranges::find(hints, false, [](auto hint) { return hint->IsPassed; });
    const auto now = std::find(open, hints.end(), levels.GetHint());
    // Moves the current hint before the other open ones, whose order stays: with A passed and D
    // current, A B C D becomes A D B C. If it is not among the open ones, nothing moves.
    if (now != hints.end()) std::rotate(open, now, now + 1);
    return hints;
}

constexpr Color doneColor{0x6E / 255.f, 0x8B / 255.f, 0x1E / 255.f};

/// Hints that share a text are one step, taken several times.
struct Step {
    std::string key;
    int count = 0, passed = 0;
    std::shared_ptr<Art> picture = {};
};

std::vector<Step> StepsOf(const std::vector<Hint*>& hints) {
    std::vector<Step> steps;
    for (auto hint : hints) {
        // Steps keep the order in which their keys first appear. Three hints with one key, two of
        // them passed, give one step with count 3 and passed 2.
        auto step = std::ranges::find(steps, hint->Key(), &Step::key);
        if (step == steps.end()) step = steps.insert(step, {hint->Key()});
        ++step->count;
        step->passed += hint->IsPassed;
        if (!step->picture) step->picture = DavirGameCtrl::CurrentLevel()->SignOf(*hint);
    }
    return steps;
}

std::string Line(const Step& step, int place) {
    const std::string text = Format("{0}. ", place) + MutilLanguage::getStringWithKeyNormal(step.key);
    // A repeated step has its counter until it is finished, as in "2. text (1/3)".
    return step.passed == step.count || step.count == 1 ? text : Format("{0} ({1}/{2})", text, step.passed, step.count);
}

}  // namespace

/// Begins where the player is.
void UIPopupAnswers::Show(std::function<void()> onClose) {
    LevelOffer::Show(std::move(onClose));
    Reveal("use_answer");
    const Object* next = nullptr;
    int place = 0;
    for (auto& one : StepsOf(HintsFromNow(Levels()))) {
        auto& line = *Clone(*step->object, *step->object->Parent()).Get<SolutionStep>();
        const bool isDone = one.passed == one.count;
        line.picture->art = one.picture;
        if (!one.picture) line.picture->SetColor({1, 1, 1, 0});
        line.tick->SetShown(isDone);
        UIExtention::SetValue(line.text.Get(), Line(one, ++place));
        if (isDone) line.text->SetColor(doneColor);
        line.object->Show();
        if (!isDone && !next) next = line.object;
    }
    // The top is the fallback when every step is done and there is nothing to center on.
    scrollRect->SetVerticalPosition(1);
    if (next) scrollRect->Center(*next);
}

COMPONENT(SolutionStep, Component)
COMPONENT(UIPopupAnswers, LevelOffer)
