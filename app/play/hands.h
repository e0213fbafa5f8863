// What hands do in a level that nobody has planned: sensible steps in any order and too fast, things put where they do
// not belong, taken twice or let go on the way, the phone shaken at the wrong moment or laid aside.
#pragma once

#include <random>
#include <set>

#include "app/play/player.h"

class Hands {
  public:
    /// `moves`: what the level's plays do, a gesture each.
    Hands(Player& player, const Steps& moves, unsigned seed);
    /// On the right way for a while, or in an order of their own.
    void Run(const std::vector<PlayStep>& rightWay);

  private:
    struct Slip {
        double share;
        void (Hands::*make)();
    };
    static const std::vector<Slip> slips;

    bool Chance(double share) { return std::uniform_real_distribution()(random) < share; }
    double Between(double low, double high) { return std::uniform_real_distribution(low, high)(random); }
    template <class T>
    T AnyOf(const std::vector<T>& all) {
        return all.empty() ? T{} : all[random() % all.size()];
    }
    /// The name of a thing that can be dragged now, or nothing.
    std::string Thing();
    std::string Somewhere();

    void FollowFor(const std::vector<PlayStep>& rightWay, size_t count);
    void GoOn();
    /// Does nothing when the move is empty, or the level over.
    void Do(std::string move);
    void Drag(const std::string& thing, const std::string& place);
    void Pause();
    void PauseBriefly() { player.Wait(Between(0.05, 0.6)); }

    void PlayAsKnown();
    void UseSomething();

    // Slips
    void PutWhereOneWasJustUsed();
    void PutWhereItDoesNotBelong();
    void TakeTwice();
    void LetGoAnywhere();
    void HoldTheNext();
    void TapAbout();
    void TurnPhone();
    void BeInterrupted();
    void LetTimeRunOut();

    Player& player;
    const Steps& moves;
    std::mt19937 random;
    std::discrete_distribution<size_t> kind;  // of the next slip
    double hurry, clumsiness;                 // shares of moves that come too fast, and that a slip follows
    std::set<std::string> used;
    Steps lastPlaces;  // where the last thing was put, and where it came from
};
