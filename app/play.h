// Scripted plays: a short list of touches by object name, with the outcome that it must reach.
//
//     wait 1
//     drag Key to Lock
//     picture after.png
//     expect shown Treasure
//     store first_launch_game 1        # as if this player had been here before
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/geometry.h"

class Play {
  public:
    /// Steps stand on lines of their own or are parted by ";"; "#" begins a remark.
    explicit Play(std::string_view script);

    /// What the play needs from the game around it.
    struct Stage {
        std::function<void(double seconds)> frame;
        std::function<bool(const std::string& path)> savePicture;
        /// Whether the game has reached what `expect` asks for, such as "win" or "popup Revive"; none if it knows no
        /// such thing.
        std::function<std::optional<bool>(const std::string& kind, const std::string& name)> holds;
        /// How far above the finger a dragged thing is shown: a player aims with the thing.
        std::function<float()> lift;
    };
    /// Runs to the end or the first step that fails; what failed is logged as an error.
    bool Run(const Stage& stage);

  private:
    struct Step {
        std::string text;
        std::vector<std::string> words;
        int line;

        const std::string& Word(size_t i, const char* what) const;
        double Number(size_t i, const char* what) const;
        double NumberOr(size_t i, double otherwise) const { return i < words.size() ? Number(i, "") : otherwise; }
    };

    void RunStep(const Step& step);
    void Wait(double seconds);
    void WaitFor(const Step& step);
    /// The condition that begins at this word.
    bool Holds(const Step& step, size_t word) const;

    void Press(const Step& step, double seconds);
    void Drag(const Step& step);
    void Rub(const Step& step);
    void Swipe(const Step& step);
    void Shake();
    void Tilt(const Step& step);
    void Type(const std::string& keys);
    /// Moves the pressed finger in a line, over some frames; places are in the world.
    void Glide(Vector2 from, Vector2 to, double seconds);

    std::vector<Step> steps;
    const Stage* stage = nullptr;
};
