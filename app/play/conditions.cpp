/*
 * Answers what a play asks about the running game. Most answers are read from the game at the
 * moment of asking. Whether an object ever existed, how many steps were counted and which result
 * was shown first must be gathered along the way, so Observe has to run after each frame for Holds
 * to be right. Several conditions throw for an unknown name, so that a misspelt one does not pass
 * unnoticed.
 */
#include "app/play/conditions.h"

#include <algorithm>
#include <stdexcept>

#include "app/play/names.h"
#include "core/davir_game_ctrl.h"
#include "core/level/level.h"
#include "core/level/own_level.h"
#include "core/touch/interact_handler.h"
#include "engine/base/nearest.h"
#include "engine/platform/settings_store.h"

namespace {

template <class State>
State Named(const std::string& name) {
    auto& names = ValueNames<State>();
    auto found = std::find(names.begin(), names.end(), name);
    if (found == names.end()) throw std::runtime_error("there is no '" + name + "'");
    // The first name in the list stands for the value -1, so a name at index 3 gives 2. The list
    // must keep the order of the enum's values.
    return State(int(found - names.begin()) - 1);
}

bool IsOpen(PopupState popup) { return UICtrl::Instance && UICtrl::Instance->IsOpen(popup); }

bool IsActive(ScreenState state) {
    auto screen = UICtrl::Instance ? UICtrl::Instance->GetActiveScreen() : nullptr;
    return screen && screen->screenState == state;
}

bool HasResult(LevelResult result) {
    auto level = DavirGameCtrl::CurrentLevel();
    return level && level->Result() == result;
}

// One active object of this name is enough. An unknown name is simply not shown, whereas IsHidden
// throws for it.
bool IsShown(const std::string& name) { return std::ranges::any_of(FindAnywhere(name), &Object::IsActive); }

bool IsHidden(const std::string& name) {
    if (FindAnywhere(name).empty())
        throw std::runtime_error("nothing is called '" + name + "'; what was destroyed is 'gone'");
    return !IsShown(name);
}

bool IsStored(const std::string& key, const std::string& value) {
    const auto stored = settings.Written(key);
    if (!stored) throw std::runtime_error("nothing is stored under '" + key + "'");
    return *stored == value;
}
}  // namespace

Conditions::Conditions(const std::vector<PlayStep>& steps) {
    for (auto& step : steps) {
        const size_t word = step.Has(0, "expect") ? 1 : 2;
        // The key must be cut out just as Holds does it, because IsGone looks it up by this text:
        // "expect gone Old Boat" gives word 1 and the key "Old Boat".
        if (step.Has(word, "gone")) hasExisted[step.Rest(word + 1)] = false;
    }
}

void Conditions::Observe() {
    for (auto& [name, existed] : hasExisted) existed = existed || !FindAnywhere(name).empty();

    if (auto level = DavirGameCtrl::CurrentLevel(); level && level != watchedLevel.Get()) {
        // Remembering the level keeps the handler from being added again in each frame.
        watchedLevel = level;
        progress = 0;
        level->UpdateProgress.Add(this, [this](int current, int) { progress = current; });
    }

    if (shownResult != LevelResult::None) return;
    if (IsOpen(PopupState::Win)) shownResult = LevelResult::Win;
    if (IsOpen(PopupState::Lose)) shownResult = LevelResult::Lose;
}

bool Conditions::TakesInput() {
    auto level = DavirGameCtrl::CurrentLevel();
    auto dispatcher = level ? OwnLevel::Dispatcher(*level->object) : nullptr;
    return level && OwnLevel::IsInputOn(*level->object) && !(dispatcher && dispatcher->IsDropWaiting());
}

bool Conditions::IsGone(const std::string& name) const {
    // `at` finds only names from the steps that the constructor was given. An object counts as
    // having existed once Observe has met it.
    if (!hasExisted.at(name)) throw std::runtime_error("nothing was ever called '" + name + "'");
    return FindAnywhere(name).empty();
}

bool Conditions::Holds(const PlayStep& step, size_t word) const {
    auto& kind = step.Word(word, "what to expect");
    if (kind == "win") return HasResult(LevelResult::Win);
    if (kind == "lose") return HasResult(LevelResult::Lose);
    if (kind == "input") return TakesInput();
    if (kind == "progress") return progress == step.Number(word + 1, "how many steps");

    static constexpr std::string_view alone[] = {"win", "lose", "input", "progress"};
    static constexpr std::string_view withName[] = {"shown", "hidden", "gone", "text", "screen", "popup", "stored"};
    if (std::ranges::find(withName, kind) == std::end(withName))
        throw std::runtime_error("'" + kind + "' cannot be expected" +
                                 Nearest(kind).Among(withName).Among(alone).Question());
    auto& first = step.Word(word + 1, "a name");
    const std::string name = step.Rest(word + 1);
    if (kind == "shown") return IsShown(name);
    if (kind == "hidden") return IsHidden(name);
    if (kind == "gone") return IsGone(name);
    if (kind == "text") return CaptionsOnScreen().find(name) != std::string::npos;
    if (kind == "screen") return IsActive(Named<ScreenState>(name));
    if (kind == "popup") return IsOpen(Named<PopupState>(name));
    // The key is a single word and the value is all that follows it; the other names may consist
    // of several words.
    return IsStored(first, step.Rest(word + 2));
}
