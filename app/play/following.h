// Wins a level by its help alone, from wherever the player has got to.
#pragma once

#include <map>
#include <random>
#include <set>

#include "app/play/player.h"

/// What does as hints say: steps of a play, by the hint's key.
struct Ways {
    std::map<std::string, Steps> byKey;
    std::set<std::string> stated;                          // keys that hints.txt has: its word counts alone
    std::map<std::string, std::set<std::string>> openers;  // what has uncovered what a hint asks for

    void Add(const std::string& key, std::string steps, bool isStated = false);
    /// A line each, as hints.txt has them.
    void AddText(std::string_view text, bool isStated = false);
    std::string ToText() const;
};

/// Plays win.play on from here, and notes what it does when a hint is passed, or while one is offered.
Ways LearnFrom(const std::vector<PlayStep>& steps);

/// What the player goes by.
enum class Help {
    Hints,
    ReadHints,       // once each was read on its card, while what had begun went on in the scene
    Hand,            // what the tutorial hand shows for a hint, where it shows anything
    Solution,        // the first open line of the whole solution
    RestOfSolution,  // all its open lines, in some order
    None             // what win.play does, again and again
};

class Follower {
  public:
    /// Adds what it learns to the ways.
    Follower(Player& player, Ways& ways, const std::vector<PlayStep>& rightWay, Help help, unsigned seed)
        : player(player), ways(ways), rightWay(rightWay), help(help), random(seed) {}

    /// Returns what is wrong with the help; empty when it led to the win.
    std::string Run();

  private:
    std::string PlayOn();
    std::string Outcome() const;
    bool TakeHelpInScene();
    std::string Ask();
    Hint* Told();
    std::string Uncover(const BaseInteractableObject& item, const std::string& key, bool mustSearch);
    Steps WaysOf(const std::string& key, bool mustSearch);
    std::string ShownWay(const std::string& key) const;
    void Settle(const std::string& key);

    Player& player;
    Ways& ways;
    const std::vector<PlayStep>& rightWay;
    const Help help;
    std::mt19937 random;
    int helped = 0;
    bool hasFollowed = false;
    std::map<std::string, int> asked;
    std::map<std::pair<std::string, bool>, std::string> uncovered;  // for a hint, searched for or not
    std::map<std::string, std::vector<size_t>> before;  // how much was done whenever this was told in the same state
};
