/*
 * Plays a script of steps by feeding touches, keys, tilts and settings to the running game and
 * letting frames pass through the Stage. The constructor splits the text into steps, Run performs
 * them in order, and RunStep picks the action by the first word. A step that cannot be done
 * throws, and Run turns that into a log entry with the step's line and stops there. Time passes
 * only in Wait, so a touch or key needs frames after it before the game can notice it.
 */
#include "app/play.h"

#include <charconv>
#include <map>
#include <sstream>
#include <stdexcept>

#include "app/names.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/graphics/camera.h"
#include "engine/platform/device.h"
#include "engine/platform/input.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/scene.h"

namespace {

// The fixed length of a frame; all durations in steps are cut into frames of it.
constexpr double frameSeconds = 1 / 60.0;
// In seconds of the play's own time, not of the clock on the wall.
constexpr double longestWait = 60;

Vector2 Direction(const std::string& word) {
    // Directions are in world units with y pointing up.
    static const std::map<std::string, Vector2> directions{
        {"left", {-1, 0}}, {"right", {1, 0}}, {"up", {0, 1}}, {"down", {0, -1}}};
    auto found = directions.find(word);
    if (found == directions.end()) throw std::runtime_error("'" + word + "' is no direction: left, right, up or down");
    return found->second;
}

// Places are worked out in the world, but touches are given in screen coordinates. Without a
// camera the place is passed on unchanged.
Vector2 OnScreen(Vector2 world) { return Camera::Main() ? Camera::Main()->ToScreen(world) : world; }

// Refuses a place that a finger could not reach on the screen. It guards where a touch begins;
// where a movement ends is not tested.
Vector2 VisiblePlace(const Object& object) {
    Vector2 place = TouchPlace(object);
    if (Camera::Main() && !Camera::Main()->View().Contains(place))
        throw std::runtime_error(object.Path() + " lies outside the screen");
    return place;
}
}  // namespace

// The second argument names the missing word in the message: "swipe Door" without a direction
// gives "missing: direction".
const std::string& Play::Step::Word(size_t i, const char* what) const {
    if (i >= words.size()) throw std::runtime_error(std::string("missing: ") + what);
    return words[i];
}

double Play::Step::Number(size_t i, const char* what) const {
    auto& word = Word(i, what);
    double value = 0;
    auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
    // The number must fill the whole word: for "3x" the reading succeeds but stops before the x,
    // so it is refused.
    if (error != std::errc{} || end != word.data() + word.size())
        throw std::runtime_error("'" + word + "' is no number");
    return value;
}

Play::Play(std::string_view script) {
    std::istringstream lines{std::string(script)};
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number) {
        // A remark starts with # at the beginning of the line, or later only after a space: "tap
        // Door # open it" becomes "tap Door", while "tap Door#2" stays whole. Without a remark,
        // find gives npos and the entire line is kept.
        line = line.substr(0, line.starts_with('#') ? 0 : line.find(" #"));
        std::istringstream parts(line);
        for (std::string part; std::getline(parts, part, ';');) {
            std::istringstream words(part);
            // For a part that is empty or all spaces the search gives npos; the minimum brings it
            // down to the size, where substr gives an empty text instead of throwing. All steps on
            // one line share its number.
            Step step{part.substr(std::min(part.size(), part.find_first_not_of(' '))), {}, number};
            for (std::string word; words >> word;) step.words.push_back(word);
            // Dropping empty parts, as after a closing semicolon, ensures that each step has a
            // first word, which RunStep relies on.
            if (!step.words.empty()) steps.push_back(std::move(step));
        }
    }
}

bool Play::Run(const Stage& given) {
    // Only the address is kept, so the Stage must live until the run has ended.
    stage = &given;
    for (auto& step : steps) {
        try {
            RunStep(step);
        } catch (const std::exception& problem) {
            LogError("line " + std::to_string(step.line) + ": " + step.text + ": " + problem.what());
            return false;
        }
    }
    return true;
}

void Play::RunStep(const Step& step) {
    auto& verb = step.words[0];
    // Must come before the plain wait, which would try to read "for" as a number.
    if (verb == "wait" && step.words.size() > 1 && step.words[1] == "for") return WaitFor(step);
    if (verb == "wait") return Wait(step.Number(1, "seconds"));
    if (verb == "tap") return Press(step, 0.05);
    if (verb == "hold") return Press(step, step.NumberOr(2, 1));
    if (verb == "drag") return Drag(step);
    if (verb == "rub") return Rub(step);
    if (verb == "swipe") return Swipe(step);
    if (verb == "shake") return Shake();
    if (verb == "tilt") return Tilt(step);
    if (verb == "type") return Type(step.Word(1, "keys"));
    if (verb == "store") {
        auto& value = step.Word(2, "value");
        // A value that reads as a whole number is stored as one, anything else as text: 5 becomes
        // a number, x5 stays a text.
        if (auto number = ParseNumber<int>(value)) return settings.SetInt(step.Word(1, "key"), *number);
        return settings.SetText(step.Word(1, "key"), value);
    }
    if (verb == "pause" || verb == "resume") return scene.Pause(verb == "pause");
    if (verb == "picture") {
        if (!stage->savePicture(step.Word(1, "file"))) throw std::runtime_error("the picture could not be made");
    } else if (verb == "expect") {
        if (!Holds(step, 1)) throw std::runtime_error("this is not so. On screen:\n" + CaptionsOnScreen());
    } else {
        throw std::runtime_error("there is no step '" + verb + "'");
    }
}

void Play::Wait(double seconds) {
    // The small tolerance absorbs what rounding leaves after many subtractions, so 1 second is 60
    // frames and not 61. A shorter wait than one frame still takes a whole frame, and 0 takes
    // none.
    for (double left = seconds; left > 1e-6; left -= frameSeconds) stage->frame(frameSeconds);
}

void Play::WaitFor(const Step& step) {
    // The condition is tested before the first frame, so what is already there costs no time.
    for (double waited = 0; !Holds(step, 2); waited += frameSeconds) {
        if (waited > longestWait) throw std::runtime_error("this did not come. On screen:\n" + CaptionsOnScreen());
        Wait(frameSeconds);
    }
}

bool Play::Holds(const Step& step, size_t word) const {
    auto& kind = step.Word(word, "what to expect");
    std::string name;
    // The rest of the words are joined by single spaces, so a name or caption may contain spaces,
    // but several in a row in the script shrink to one.
    for (size_t i = word + 1; i < step.words.size(); ++i) name += (name.empty() ? "" : " ") + step.words[i];
    if (kind == "shown" || kind == "hidden") {
        auto object = FindAnywhere(name);
        // An object that cannot be found counts as hidden, so "expect hidden" also holds for a
        // misspelt name.
        return (object && object->IsActive()) == (kind == "shown");
    }
    if (kind == "text") return CaptionsOnScreen().find(name) != std::string::npos;
    // Other kinds are left to the stage, whose empty answer means that it does not know the kind,
    // as distinct from an answer of false.
    auto answer = stage->holds(kind, name);
    if (!answer) throw std::runtime_error("'" + kind + "' cannot be expected");
    return *answer;
}

void Play::Press(const Step& step, double seconds) {
    // The place is worked out once, so the finger is lifted where it went down even if the thing
    // has moved meanwhile.
    Vector2 place = OnScreen(VisiblePlace(FindOnScreen(step.Word(1, "what"))));
    input.Press(0, place);
    Wait(seconds);
    input.Release(0, place);
    Wait(2 * frameSeconds);
}

void Play::Glide(Vector2 from, Vector2 to, double seconds) {
    int frames = std::max(2, int(seconds / frameSeconds));
    // Counting from 1 leaves out the start, where the finger already is, and makes the last move
    // land exactly on the end. Each point is converted in its own frame, so a camera that moves
    // meanwhile is taken into account.
    for (int i = 1; i <= frames; ++i) {
        input.Move(0, OnScreen(Mix(from, to, float(i) / float(frames))));
        Wait(frameSeconds);
    }
}

void Play::Drag(const Step& step) {
    Vector2 from = VisiblePlace(FindOnScreen(step.Word(1, "what"))), to;
    input.Press(0, OnScreen(from));
    Wait(2 * frameSeconds);
    if (step.Word(2, "to or by") == "by")
        to = from + Vector2{float(step.Number(3, "x")), float(step.Number(4, "y"))};
    else
        to = TouchPlace(FindOnScreen(step.Word(3, "where to"))) - Vector2{0, stage->lift()};
    Glide(from, to, 0.4);
    // The finger rests before it lets go, so the game has frames with it at the end place.
    Wait(0.2);
    input.Release(0, OnScreen(to));
    Wait(2 * frameSeconds);
}

void Play::Rub(const Step& step) {
    Vector2 from = VisiblePlace(FindOnScreen(step.Word(1, "what")));
    input.Press(0, OnScreen(from));
    Wait(2 * frameSeconds);
    bool isOnOther = step.words.size() > 3 && step.words[2] == "on";
    // "rub Cloth on Window" rubs at the window, with the finger lift() below it as in a drag; "rub
    // Cloth" rubs around the thing's own place.
    Vector2 center = isOnOther ? TouchPlace(FindOnScreen(step.words[3])) - Vector2{0, stage->lift()} : from;
    Vector2 side{0.5f, 0};
    Glide(from, center - side, 0.3);
    // Each round goes one unit to the right and back, half a unit to either side of the centre,
    // and ends on the left, where the finger is then lifted.
    for (int i = 0; i < 4; ++i) {
        Glide(center - side, center + side, 0.25);
        Glide(center + side, center - side, 0.25);
    }
    input.Release(0, OnScreen(center - side));
    Wait(2 * frameSeconds);
}

void Play::Swipe(const Step& step) {
    Vector2 from = VisiblePlace(FindOnScreen(step.Word(1, "what")));
    // The distance is in world units: "swipe Box up 3" ends 3 above the start.
    Vector2 to = from + Direction(step.Word(2, "direction")) * float(step.NumberOr(3, 5.2));
    input.Press(0, OnScreen(from));
    Wait(frameSeconds);
    Glide(from, to, 0.2);
    input.Release(0, OnScreen(to));
    Wait(2 * frameSeconds);
}

void Play::Shake() {
    // The acceleration changes sides 20 times and is held for two frames each time, 40 frames in
    // all. Afterwards it must be set back to upright, or the device would stay pushed to one side.
    for (int i = 0; i < 20; ++i) {
        device.acceleration = {i % 2 ? 3.f : -3.f, -1, 0};
        Wait(2 * frameSeconds);
    }
    device.acceleration = {0, -1, 0};
    Wait(frameSeconds);
}

/// "tilt left 30 2": so many degrees for so many seconds, then upright again.
void Play::Tilt(const Step& step) {
    Vector2 side = Direction(step.Word(1, "direction"));
    float angle = Radians(float(step.NumberOr(2, 45)));
    // Left and right tilt along x, up and down along z, and y takes the rest of gravity. "tilt
    // left 30" gives x -0.5 and y about -0.87; an angle of 0 is upright.
    device.acceleration = {side.x * std::sin(angle), -std::cos(angle), side.y * std::sin(angle)};
    Wait(step.NumberOr(3, 1));
    device.acceleration = {0, -1, 0};
}

void Play::Type(const std::string& keys) {
    // Each key is released before the next goes down, so a doubled letter arrives as two presses.
    // The wait after the loop gives the game a frame to see the last release.
    for (char key : keys) {
        input.Key(std::string(1, key), true);
        Wait(2 * frameSeconds);
        input.Key(std::string(1, key), false);
    }
    Wait(frameSeconds);
}
