// Whether the hints of a level lead to its win from wherever a player may have got to, for `./dev hints`.
//
// Each try plays astray in a copy of the game, as hands.h does. From then on it does what the help says, and nothing
// else. What a hint asks for follows from the item that it belongs to, or from win.play; what neither can tell stands
// beside the plays, in hints.txt, whose word comes first:
//
//     hint_3: drag Hose to Pig                  # steps of a play
//     hint_3: tap Pig; wait 1; tap Pig          # another way, which is tried next
//     hint_9: lost                              # it says in plain words that this try cannot be won
#pragma once

#include <optional>
#include <string>

struct AstrayOptions {
    std::string folder;            // of the level, such as "Level/Level52"
    std::optional<unsigned> seed;  // of the game's random numbers and of the first try, else 1; each has the next
    int tries = 0;
    double seconds = 0;  // after which no other try begins; 0: never
    std::string script;  // of the only way to go astray, in place of all others
};
/// Prints how it went, and the shortest play found for each fault. True when there is none. Call it after
/// Startup::Prepare, with the stepped clock and an empty scene.
bool CheckHints(const AstrayOptions& options);
