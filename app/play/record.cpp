/*
 * Writes down what goes into a frame and what comes out of it, and plays such lines again to see
 * whether the game still does the same. Touches describes the input, Outcome the drawn picture,
 * the captions and the sounds. Repeat reads lines with both, parted by '|': it feeds in the first
 * part, steps the game by one frame and compares the new outcome with the second. Touch must read
 * the fields in the order in which Touches writes them.
 */
#include "app/play/record.h"

#include <functional>
#include <iterator>
#include <set>
#include <sstream>

#include "app/startup.h"
#include "engine/base/format.h"
#include "engine/graphics/renderer.h"
#include "engine/platform/device.h"
#include "engine/platform/sound.h"
#include "engine/scene/scene.h"
#include "engine/screen/display.h"
#include "engine/screen/input.h"

/// The sketch knows textures by their size alone. Whatever their order in the scene's file is, they have one sum.
static uint64_t SumOfCaptions() {
    // A sum does not depend on the order of its parts, and unsigned overflow merely wraps around.
    // Renderers that are off or fully transparent are left out, as they change nothing that is
    // seen.
    uint64_t sum = 0;
    for (auto renderer : scene.Root().GetAllBelow<Renderer>(false))
        if (renderer->IsOn() && renderer->Alpha() > 0) sum += std::hash<std::string>()(renderer->Caption());
    return sum;
}

std::string Record::Touches() {
    const char phase = input.IsPressed() ? 'P' : input.IsReleased() ? 'R' : input.IsHeld() ? 'M' : '-';
    const Vector2 finger = input.Pointer();
    const Vector3 pull = device.acceleration;
    std::ostringstream line;
    // Nine digits are enough to bring any float back unchanged, so that the repeated finger is
    // exactly where it was.
    line.precision(9);
    line << phase << ' ' << finger.x << ' ' << finger.y << ' ' << pull.x << ' ' << pull.y << ' ' << pull.z << ' '
         << device.isCharging;
    return line.str();
}

std::string Record::Outcome() {
    std::ostringstream line;
    // A picture that could not be drawn has the sum 0. Both sums are in hexadecimal, as the stream
    // keeps that setting.
    line << std::hex << (display.Draw(sketch) ? sketch.Sum() : 0) << ' ' << SumOfCaptions();
    for (auto& sound : Sound::Playing()) line << ' ' << sound;
    return line.str();
}

/// What a release has led to may have cleared the input before its frame was over.
static void Touch(const std::string& line) {
    std::istringstream words(line);
    char phase = '-';
    Vector2 finger;
    words >> phase >> finger.x >> finger.y >> device.acceleration.x >> device.acceleration.y >> device.acceleration.z >>
        device.isCharging;
    // A move without a finger down needs a press first. Likewise, a frame recorded without a
    // finger releases one that is still held, so that the input's state follows the recording.
    if (phase == 'P' || (phase == 'M' && !input.IsHeld())) input.Press(0, finger);
    if (phase == 'M') input.Move(0, finger);
    if (phase == 'R' || (phase == '-' && input.IsHeld())) input.Release(0, finger);
}

/// Nobody hears in which order sounds begin within a frame.
static std::string WithSoundsInOrder(const std::string& outcome) {
    std::istringstream words(outcome);
    std::string seen, captions, line;
    words >> seen >> captions;
    // A multiset, so that a sound playing twice still counts twice: "a1 7 door bell door" becomes
    // "a1 7 bell door door".
    std::multiset<std::string> sounds{std::istream_iterator<std::string>(words), {}};
    for (auto& sound : sounds) line += " " + sound;
    return seen + " " + captions + line;
}

/// The names of the sounds, behind the two sums.
static std::string_view Heard(std::string_view outcome) {
    const size_t first = outcome.find(' ');
    // Begins with the space behind the second sum, which is why the message in Repeat has none
    // after its colons. Without sounds nothing is found, and the minimum makes that an empty text
    // instead of an error.
    return outcome.substr(std::min(outcome.size(), outcome.find(' ', first + 1)));
}

Differences Record::Repeat(const std::string& text, const std::string& seconds,
                           const std::function<void(const std::string&)>& savePicture) {
    constexpr int apart = 30;  // frames between two stretches
    Differences found;
    Record now;
    std::istringstream lines(text);
    int frame = 0, last = -apart;
    for (std::string line; std::getline(lines, line); ++frame) {
        // The touch has to be in place before the frame is stepped, and the outcome is taken after
        // it.
        Touch(line);
        Startup::Step();
        const std::string before = WithSoundsInOrder(line.substr(line.find('|') + 1));
        const std::string after = WithSoundsInOrder(now.Outcome());
        const std::string second = Format("{0:0.00}", frame * Startup::frameSeconds);
        // The spaces on both sides keep "1.50" from being found within "11.50".
        if (!seconds.empty() && (" " + seconds + " ").find(" " + second + " ") != std::string::npos)
            savePicture(second);
        if (before == after) continue;
        ++found.frames;
        // Remembers each frame that differs, reported or not, so a stretch ends only after a gap
        // of more than 30 frames. Differences at 100, 120, 145 and 200 give two reports, at 100
        // and 200, but count as four frames.
        if (frame - std::exchange(last, frame) <= apart) continue;
        found.text +=
            second + (Heard(before) == Heard(after) ? " something else is seen\n"
                                                    : Format(" heard:{0}; before:{1}\n", Heard(after), Heard(before)));
        // Unless certain seconds were asked for, the beginning of each reported stretch gets a
        // picture.
        if (seconds.empty()) savePicture(second);
    }
    return found;
}
