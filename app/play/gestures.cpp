/*
 * Turns the steps of a play into touches, keys and sensor values, and runs the game's frames in
 * between. Perform finds the method for the step's first word in Verbs; the touching ones are
 * built from Down, Glide and Up, which share the position of one finger. Names, pixel pairs and
 * world distances become screen pixels with y up before they reach the input. A finger put down by
 * press stays down through the following steps until release, so a tilt or a shake can come in
 * between, while a second Down or a Glide without a finger throws.
 */
#include "app/play/gestures.h"

#include <algorithm>
#include <map>
#include <stdexcept>

#include "app/play/names.h"
#include "app/startup.h"
#include "core/davir_game_ctrl.h"
#include "engine/base/numbers.h"
#include "engine/graphics/camera.h"
#include "engine/platform/device.h"
#include "engine/screen/display.h"
#include "engine/screen/input.h"

namespace {

double TwoFrames() { return 2 * Startup::frameSeconds; }
constexpr Vector3 upright = {0, -1, 0};

Vector2 Direction(const std::string& word) {
    static const std::map<std::string, Vector2> directions{
        {"left", {-1, 0}}, {"right", {1, 0}}, {"up", {0, 1}}, {"down", {0, -1}}};
    auto found = directions.find(word);
    if (found == directions.end()) throw std::runtime_error("'" + word + "' is no direction: left, right, up or down");
    return found->second;
}

/// A distance in world units, in pixels.
Vector2 InPixels(Vector2 way) { return Camera::OnScreen(way) - Camera::OnScreen({}); }

/// "270,480"; nothing for any other word.
std::optional<Vector2> PixelPair(const std::string& word) {
    const size_t comma = word.find(',');
    if (comma == word.npos) return {};
    auto x = ParseNumber<int>(word.substr(0, comma)), y = ParseNumber<int>(word.substr(comma + 1));
    if (!x || !y) return {};
    return Vector2{float(*x), float(*y)};
}

/// A word is an object's name, or pixels from the top left corner of a picture of the screen.
Vector2 Place(const std::string& word) {
    auto pixels = PixelPair(word);
    if (!pixels) return Camera::OnScreen(TouchPlace(FindOnScreen(word)));
    // Turns y over and moves the origin to the picture's corner: with a window 960 high and the
    // corner at 0,60 the word 270,480 becomes 270,420.
    return Vector2{pixels->x, display.WindowSize().y - pixels->y} - display.Picture().min;
}

Vector2 PlaceToPress(const PlayStep& step) {
    auto& word = step.Word(1, "what or where");
    const Vector2 place = Place(word);
    const Vector2 corner = display.Picture().min;  // a banner lies beside the picture
    // The whole window in the picture's coordinates, so a place on a banner can be pressed: with
    // the corner at 0,60 and a height of 960, y runs from -60 to 900.
    if (!Rect{-corner, display.WindowSize() - corner}.Contains(place))
        throw std::runtime_error(word + " lies outside the screen");
    return place;
}

/// A named target is aimed at with the dragged thing, which rides above the finger; pixels with the finger itself,
/// which only so leaves the screen.
Vector2 PlaceToAimAt(const std::string& word) {
    if (PixelPair(word)) return Place(word);
    // With the thing 80 pixels above the finger, a target at y 420 needs the finger at 340; one at
    // 50 would need -30 and is held at 0.
    const Vector2 place = Place(word) - InPixels({0, DavirGameCtrl::interactUp()}), edge = device.screenSize;
    return {std::clamp(place.x, 0.f, edge.x), std::clamp(place.y, 0.f, edge.y)};
}
}  // namespace

const std::map<std::string, Gestures::Verb>& Gestures::Verbs() {
    static const std::map<std::string, Verb> verbs{
        {"tap", &Gestures::Tap},     {"hold", &Gestures::Hold},    {"drag", &Gestures::Drag},
        {"rub", &Gestures::Rub},     {"swipe", &Gestures::Swipe},  {"pinch", &Gestures::Pinch},
        {"press", &Gestures::Press}, {"move", &Gestures::Move},    {"release", &Gestures::Release},
        {"shake", &Gestures::Shake}, {"tilt", &Gestures::Tilt},    {"charge", &Gestures::Charge},
        {"type", &Gestures::Type},   {"circle", &Gestures::Circle}};
    return verbs;
}

// Throws std::out_of_range for a word that is not in Verbs, so ask IsGesture first.
void Gestures::Perform(const PlayStep& step) { (this->*Verbs().at(step.words[0]))(step); }

// The finger

Vector2 Gestures::Finger() const {
    if (!finger) throw std::runtime_error("no finger is down: press first");
    return *finger;
}

void Gestures::Down(Vector2 position, double seconds) {
    if (finger) throw std::runtime_error("the finger is still down: release first");
    finger = position;
    input.Press(0, position);
    wait(seconds);
}

void Gestures::Glide(Vector2 to, double seconds) {
    const Vector2 from = Finger();
    // At least two moves, with a frame run after each, so that the game sees a path and not a
    // jump. With frames of 0.1 seconds, 0.35 seconds make 3 moves.
    const int frames = std::max(2, int(seconds / Startup::frameSeconds));
    for (int i = 1; i <= frames; ++i) {
        finger = Mix(from, to, float(i) / float(frames));
        input.Move(0, *finger);
        wait(Startup::frameSeconds);
    }
}

void Gestures::Up() {
    input.Release(0, Finger());
    finger.reset();
    wait(TwoFrames());
}

void Gestures::Travel(const PlayStep& step, size_t word) {
    constexpr double seconds = 0.4;
    auto& where = step.Word(word + 1, "where to");
    // In "drag Bone to Dog 0.3" Drag passes 2, the index of "to"; the place is word 3 and the
    // seconds are word 4.
    if (step.Has(word, "to")) return Glide(PlaceToAimAt(where), step.NumberOr(word + 2, seconds));
    if (!step.Has(word, "by")) throw std::runtime_error("missing: to or by");
    // Pixels count y downwards, so "by 0,50" goes down, while "by 0 1" goes up by one world unit
    // and has its seconds a word later.
    if (auto pixels = PixelPair(where))
        return Glide(Finger() + Vector2{pixels->x, -pixels->y}, step.NumberOr(word + 2, seconds));
    const Vector2 way{float(step.Number(word + 1, "x")), float(step.Number(word + 2, "y"))};
    Glide(Finger() + InPixels(way), step.NumberOr(word + 3, seconds));
}

// Touches

void Gestures::Press(const PlayStep& step) { Down(PlaceToPress(step), TwoFrames()); }
void Gestures::Move(const PlayStep& step) { Travel(step, 1); }
void Gestures::Release(const PlayStep&) { Up(); }

void Gestures::Tap(const PlayStep& step) {
    Down(PlaceToPress(step), 0.05);
    Up();
}

void Gestures::Hold(const PlayStep& step) {
    Down(PlaceToPress(step), step.NumberOr(2, 1));
    Up();
}

void Gestures::Drag(const PlayStep& step) {
    Press(step);
    Travel(step, 2);
    wait(0.2);
    Up();
}

void Gestures::Rub(const PlayStep& step) {
    Press(step);
    const Vector2 center = step.Has(2, "on") ? PlaceToAimAt(step.Word(3, "on what")) : Finger();
    const Vector2 side = InPixels({0.5f, 0});
    Glide(center - side, 0.3);
    for (int i = 0; i < 4; ++i) {
        Glide(center + side, 0.25);
        Glide(center - side, 0.25);
    }
    Up();
}

/// "circle Bone round Dog 4": the finger itself goes round.
void Gestures::Circle(const PlayStep& step) {
    constexpr double secondsPerTurn = 0.8;
    constexpr int steps = 16;
    Press(step);
    if (!step.Has(2, "round")) throw std::runtime_error("missing: round");
    const Vector2 center = Place(step.Word(3, "round what")), radius = InPixels({0.9f, 0});
    // Four turns make 64 steps of 22.5 degrees. The loop also takes i = 0, which brings the finger
    // from the pressed place to the circle.
    const int count = int(step.NumberOr(4, 4) * steps);
    for (int i = 0; i <= count; ++i)
        Glide(center + Affine::Turned(360.f * float(i) / steps).Direction(radius), secondsPerTurn / steps);
    Up();
}

void Gestures::Swipe(const PlayStep& step) {
    auto& direction = step.Word(2, "direction");
    const Vector2 from = PlaceToPress(step);
    const Vector2 to = direction == "to" ? Place(step.Word(3, "where to"))
                                         : from + InPixels(Direction(direction) * float(step.NumberOr(3, 5.2)));
    Down(from, Startup::frameSeconds);
    Glide(to, 0.2);
    Up();
}

/// "pinch Map 2": two fingers around that place end twice as far apart as they began.
void Gestures::Pinch(const PlayStep& step) {
    constexpr int frames = 30;
    const Vector2 center = PlaceToPress(step);
    const float factor = float(step.Number(2, "factor"));
    if (factor <= 0) throw std::runtime_error("the factor must be above 0");
    // The wider of the two offsets is a quarter of the screen's width: on a width of 400, factor 2
    // goes from 50 to 100 on either side, and 0.5 from 100 to 50.
    const Vector2 first{device.screenSize.x / 4 / std::max(factor, 1.f), 0}, last = first * factor;
    // Goes before Down, whose wait runs the first frames, so that both fingers are down in them.
    input.Press(1, center + first);
    Down(center - first, TwoFrames());
    for (int i = 1; i <= frames; ++i) {
        const Vector2 offset = Mix(first, last, float(i) / frames);
        // Kept up to date for Up, which releases the first finger where it is noted.
        finger = center - offset;
        input.Move(0, center - offset);
        input.Move(1, center + offset);
        wait(Startup::frameSeconds);
    }
    input.Release(1, center + last);
    Up();
}

// The device

void Gestures::Shake(const PlayStep&) {
    for (int i = 0; i < 20; ++i) {
        device.acceleration = {i % 2 ? 3.f : -3.f, -1, 0};
        wait(TwoFrames());
    }
    device.acceleration = upright;
    wait(Startup::frameSeconds);
}

/// "tilt left 30 2": so many degrees for so many seconds, then upright again.
void Gestures::Tilt(const PlayStep& step) {
    const Vector2 side = Direction(step.Word(1, "direction"));
    const float angle = Radians(float(step.NumberOr(2, 45)));
    // "tilt left 30" gives about -0.5, -0.87, 0; up and down lean into z instead of x.
    device.acceleration = {side.x * std::sin(angle), -std::cos(angle), side.y * std::sin(angle)};
    wait(step.NumberOr(3, 1));
    device.acceleration = upright;
}

void Gestures::Charge(const PlayStep& step) {
    if (!step.Has(1, "on") && !step.Has(1, "off")) throw std::runtime_error("missing: on or off");
    device.isCharging = step.Has(1, "on");
    wait(TwoFrames());
}

void Gestures::Type(const PlayStep& step) {
    for (char key : step.Word(1, "keys")) {
        input.Key(std::string(1, key), true);
        wait(TwoFrames());
        // The next key goes down before another frame runs; the wait after the loop lets the game
        // see the last release.
        input.Key(std::string(1, key), false);
    }
    wait(Startup::frameSeconds);
}
