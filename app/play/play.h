// Scripted plays: a list of gestures, by object name or screen position, with the outcomes that they must reach.
// docs/plays.md lists all steps.
//
//     wait for input
//     drag Key to Lock
//     tap 270,480
//     expect shown Treasure
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "app/play/conditions.h"
#include "app/play/film.h"
#include "app/play/gestures.h"
#include "app/play/script.h"

class Play {
  public:
    struct Setup {
        std::string script;      // runs before the file
        std::string file;        // a file called win.play must win, and lose.play must lose
        std::string filmFolder;  // see Film
        std::function<bool(const std::string& path)> savePicture;
        std::function<void(const PlayStep&)> beforeGesture;
        std::function<void()> afterFrame;
    };
    explicit Play(Setup setup);

    /// Steps the game's clock to the end of the play or to the first step that fails, which is logged as an error.
    bool Run();
    /// One more step, which throws when it fails.
    void RunStep(const PlayStep& step);
    /// Such as after a drag whose target was not there.
    bool IsFingerDown() const { return gestures.IsFingerDown(); }

  private:
    void Wait(double seconds);
    void TellHint();
    /// False when it does not come.
    bool WaitUntil(const std::function<bool()>& isDone);
    void ExpectResult(LevelResult result);
    void SavePicture(const std::string& path) const;

    Setup setup;
    std::vector<PlayStep> steps;
    Conditions conditions;
    Gestures gestures;
    Film film;
};
