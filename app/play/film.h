// Saves the frames of a play that tell its story, for `./dev sheet` and `./dev try`: the start, the outcome of every
// gesture, and the ending. The folder gets numbered pictures and frames.tsv, with a file name and a caption a line.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "app/play/conditions.h"

class Film {
  public:
    using SavePicture = std::function<void(const std::string& path)>;
    /// Without a folder nothing is saved.
    Film(std::string folder, const Conditions& conditions, SavePicture savePicture);

    /// The step "film all", "film start" (only the frame in which play begins), "film off" or "film every SECONDS".
    void Choose(const PlayStep& step);
    /// Saves what the previous gesture has led to; so the film never changes a play's timing.
    void BeforeGesture(const PlayStep& step);
    /// The step "look": saves this frame.
    void Look();
    void AfterFrame(double seconds);

  private:
    enum class Mode { All, Start, Off };
    void Save(const std::string& caption);
    std::string Moment() const;
    void FollowEnding();

    std::string folder, index;
    const Conditions& conditions;
    SavePicture savePicture;
    Mode mode = Mode::All;
    std::string gesture = "opening";
    int frames = 0;
    bool hasStarted = false;
    double now = 0, gestureTime = 0, savedTime = -1, interval = 0;
    std::optional<double> endingTime;
    double nextOfEnding = 0.5;
};
