/*
 * Runs a play step by step against the real game loop. Time passes in Wait, which advances the
 * game by one frame, lets the conditions observe it and then serves the film and the caller's
 * hook; gestures and waiting steps all get their time from there. A step fails by throwing. Run
 * catches that, logs it with the step's place and ends the play, while a direct caller of RunStep
 * has to catch it itself.
 */
#include "app/play/play.h"

#include <cstdio>
#include <filesystem>
#include <stdexcept>

#include "app/play/fidget.h"
#include "app/play/names.h"
#include "app/startup.h"
#include "core/davir_game_ctrl.h"
#include "core/level/level.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/nearest.h"
#include "engine/base/numbers.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/scene.h"
#include "engine/screen/display.h"
#include "engine/window.h"
#include "sdk/foundation/mutil_language.h"

namespace {

constexpr double longestWait = 360;     // longer than any level's clock
constexpr double popupAnimation = 3.5;  // until a result's popup shows all that it has

// The setup's own script comes first, then the file. A file that cannot be read is logged and adds
// no steps, but Run still goes by its name when it asks for a result.
std::vector<PlayStep> StepsOf(const Play::Setup& setup) {
    auto steps = ParseScript(setup.script);
    if (setup.file.empty()) return steps;
    auto text = Files::Read(setup.file);
    if (!text) LogError("there is no play " + setup.file);
    for (auto& step : ParseScript(text.value_or(""))) steps.push_back(std::move(step));
    return steps;
}

// Made at the moment of failure, so that the captions are those the step has met. It returns the
// error, and the caller throws it.
std::runtime_error NotSo(const std::string& what) {
    return std::runtime_error(what + ". On screen:\n" + CaptionsOnScreen());
}

void Store(const PlayStep& step) {
    auto& key = step.Word(1, "key");
    step.Word(2, "value");
    settings.Write(key, step.Rest(2));
}

void Resize(const PlayStep& step) {
    auto size = Display::ParseSize(step.Word(1, "WxH"));
    if (!size) throw std::runtime_error("no window has this size");
    display.SetWindowSize(*size);
}

/// What a player can read on the screen, and no more.
void PrintTitle(Level& level) {
    std::printf("Title: %s\n", MutilLanguage::getStringWithKey(level.configuration->TitleKey).c_str());
}

// For steps that make no sense without a level: they fail with a message instead of following a
// null pointer.
Level& CurrentLevel() {
    auto level = DavirGameCtrl::CurrentLevel();
    if (!level) throw std::runtime_error("no level is open");
    return *level;
}
}  // namespace

// The fields are built in the order of their declaration, and each needs earlier ones: steps reads
// setup, conditions takes steps, film takes both setup and conditions. Gestures and film keep
// callbacks that hold this, so a Play has to stay where it was built.
Play::Play(Setup given)
    : setup(std::move(given)),
      steps(StepsOf(setup)),
      conditions(steps),
      gestures([this](double seconds) { Wait(seconds); }),
      film(setup.filmFolder, conditions, [this](const std::string& path) { SavePicture(path); }) {}

bool Play::Run() {
    const std::string fileName = std::filesystem::path(setup.file).filename();
    std::string where;
    bool hasPassed = true;
    try {
        // Once before the first step, so that the conditions know the state from which the play
        // starts, before any frame has passed.
        conditions.Observe();
        for (auto& step : steps) {
            where = (setup.file.empty() ? "line " : setup.file + ":") + std::to_string(step.line) + ": " + step.text;
            RunStep(step);
        }
        where = fileName;
        // Only the last part of the path counts, so "levels/7/win.play" must win as well. This
        // comes after all steps, and is skipped when one of them has thrown.
        if (fileName == "win.play") ExpectResult(LevelResult::Win);
        if (fileName == "lose.play") ExpectResult(LevelResult::Lose);
    } catch (const std::exception& problem) {
        LogError(where + ": " + problem.what());
        hasPassed = false;
    }
    // In a block of its own, so that the film is looked at after a failed play too, and a problem
    // there fails a play that had passed.
    try {
        film.Look();
    } catch (const std::exception& problem) {
        LogError(problem.what());
        hasPassed = false;
    }
    return hasPassed;
}

void Play::RunStep(const PlayStep& step) {
    auto& verb = step.words[0];
    if (Gestures::IsGesture(step)) {
        // Film and hook come before the gesture, while the screen is still as the gesture finds
        // it.
        film.BeforeGesture(step);
        if (setup.beforeGesture) setup.beforeGesture(step);
        gestures.Perform(step);
    } else if (verb == "fidget") {
        Fidget(step.Number(1, "seconds"), unsigned(step.NumberOr(2, 1)), [this](double seconds) { Wait(seconds); });
    } else if (verb == "wait" && step.Has(1, "for")) {
        // This branch must stand before the plain wait, which would read "for" as a number of
        // seconds. The condition begins at word 2 here, and at word 1 after "expect".
        if (!WaitUntil([&] { return conditions.Holds(step, 2); })) throw NotSo("this did not come");
    } else if (verb == "wait") {
        Wait(step.Number(1, "seconds"));
    } else if (verb == "expect") {
        if (!conditions.Holds(step, 1)) throw NotSo("this is not so");
    } else if (verb == "store") {
        Store(step);
    } else if (verb == "pause" || verb == "resume") {
        scene.Pause(verb == "pause");
    } else if (verb == "resize") {
        Resize(step);
    } else if (verb == "picture") {
        SavePicture(step.Word(1, "file"));
    } else if (verb == "look") {
        film.Look();
    } else if (verb == "film") {
        film.Choose(step);
    } else if (verb == "title") {
        PrintTitle(CurrentLevel());
    } else if (verb == "hint") {
        TellHint();
    } else {
        // Offers the verb that is closest to a mistyped one. A new branch above needs its verb in
        // this list too, or it will not be suggested.
        Nearest nearest(verb);
        nearest.Among(Gestures::Verbs())
            .Among(std::initializer_list<std::string_view>{"wait", "expect", "fidget", "store", "pause", "resume",
                                                           "resize", "picture", "look", "film", "title", "hint"});
        throw std::runtime_error("there is no step '" + verb + "'" + nearest.Question());
    }
}

/// What the hint button tells, when it does so.
void Play::TellHint() {
    const double begin = gameTime.now;
    // Asks for the level anew in each frame, since it may be gone after a wait; the step then
    // fails with "no level is open".
    auto mayTell = [&] {
        auto& level = CurrentLevel();
        return level.IsEnding() || level.IsHintReady();
    };
    while (!mayTell() && gameTime.now - begin < Level::longestActBeforeHint) Wait(Startup::frameSeconds);
    // A level that is ending has no hint to give, and prints "(none)". When the time ran out
    // before the hint was ready, the level is asked all the same.
    auto hint = CurrentLevel().IsEnding() ? nullptr : CurrentLevel().GetHint();
    const bool isText = hint && hint->IsSet();
    std::printf("Hint: %s\n", isText ? MutilLanguage::getStringWithKey(hint->Key()).c_str() : "(none)");
}

void Play::Wait(double seconds) {
    // Goes by whole frames, rounded up: two and a half frames' worth takes three. The small
    // tolerance keeps a rounding rest of the subtractions from costing one more frame.
    for (double left = seconds; left > 1e-6; left -= Startup::frameSeconds) {
        Startup::Step();
        // Ends the running step as a failure, before anything observes a game that is about to
        // close.
        if (TakeQuitRequest()) throw std::runtime_error("the game has closed itself");
        // Before the film, which works with these conditions and should find them up to date with
        // the frame.
        conditions.Observe();
        film.AfterFrame(Startup::frameSeconds);
        if (setup.afterFrame) setup.afterFrame();
    }
}

bool Play::WaitUntil(const std::function<bool()>& isDone) {
    // Asks before the first frame, so what holds already costs no time.
    for (double waited = 0; !isDone(); waited += Startup::frameSeconds) {
        if (waited > longestWait) return false;
        Wait(Startup::frameSeconds);
    }
    return true;
}

/// Runs the ending to its popup, so that an error in it fails the play too.
void Play::ExpectResult(LevelResult result) {
    // The answer can be ignored: after a timeout the result is still None, which is neither a win
    // nor a loss, and the check below throws.
    WaitUntil([&] { return conditions.ShownResult() != LevelResult::None; });
    if (conditions.ShownResult() != result)
        throw NotSo(result == LevelResult::Win ? "it did not end in a win" : "it did not end in a loss");
    Wait(popupAnimation);
}

void Play::SavePicture(const std::string& path) const {
    // Unlike the two other hooks this one is called without a test, so it must be set wherever
    // pictures or a film are wanted.
    if (!setup.savePicture(path)) throw std::runtime_error("the picture " + path + " could not be made");
}
