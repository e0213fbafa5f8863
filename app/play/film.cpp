/*
 * Saves pictures of a play at telling moments, with a table of captions. BeforeGesture catches
 * what the previous gesture led to, while AfterFrame advances the film's clock and adds pictures
 * of the ending or at a fixed interval. Both end in Save, which does nothing without a folder.
 */
#include "app/play/film.h"

#include <filesystem>
#include <stdexcept>

#include "core/davir_game_ctrl.h"
#include "core/level/level.h"
#include "engine/base/files.h"
#include "engine/base/format.h"

Film::Film(std::string folder, const Conditions& conditions, SavePicture savePicture)
    : folder(std::move(folder)), conditions(conditions), savePicture(std::move(savePicture)) {}

void Film::Choose(const PlayStep& step) {
    auto& word = step.Word(1, "all, start, off or every");
    if (word == "every")
        interval = step.Number(2, "seconds");
    else if (word != "all" && word != "start" && word != "off")
        throw std::runtime_error("'" + word + "' is not all, start, off or every");
    // "every" ends in Mode::All, the only mode in which Look saves and the interval has an effect.
    mode = word == "start" ? Mode::Start : word == "off" ? Mode::Off : Mode::All;
}

std::string Film::Moment() const {
    if (endingTime && conditions.ShownResult() != LevelResult::None) return "ending, its popup";
    if (endingTime) return Format("ending, {0:0.0} s", now - *endingTime);
    return Format("[{0}] {1}, +{2:0.0} s", conditions.Progress(), gesture, now - gestureTime);
}

void Film::BeforeGesture(const PlayStep& step) {
    if (!hasStarted && Conditions::TakesInput()) {
        hasStarted = true;
        if (mode != Mode::Off) Save("start");
    } else {
        // Must come before `gesture` changes, since the caption names the gesture that led to this
        // picture.
        Look();
    }
    gesture = step.text;
    gestureTime = now;
}

void Film::Look() {
    if (mode == Mode::All) Save(Moment());
}

void Film::AfterFrame(double seconds) {
    now += seconds;
    FollowEnding();
    // Half a frame of tolerance picks the frame nearest to the due time, counted from the last
    // picture of whatever kind.
    if (interval > 0 && now - savedTime > interval - seconds / 2) Look();
}

/// At 0.5 s, then every two seconds from its beginning, until the result's popup covers it.
void Film::FollowEnding() {
    auto level = DavirGameCtrl::CurrentLevel();
    if (!level || !level->IsEnding()) {
        endingTime.reset();
        nextOfEnding = 0.5;
        return;
    }
    if (!endingTime) endingTime = now;
    if (now - *endingTime < nextOfEnding || conditions.ShownResult() != LevelResult::None) return;
    // After 0.5 comes 2, not 2.5, then 4 and 6.
    nextOfEnding = nextOfEnding < 2 ? 2 : nextOfEnding + 2;
    Look();
}

void Film::Save(const std::string& caption) {
    // The same moment is not saved twice; the first caption stays.
    if (folder.empty() || savedTime == now) return;
    savedTime = now;
    const std::string file = Format("{0:00}.png", ++frames);
    std::filesystem::create_directories(folder);
    savePicture(folder + "/" + file);
    index += file + "\t" + caption + "\n";
    if (!Files::Write(folder + "/frames.tsv", index)) throw std::runtime_error("cannot write to " + folder);
}
