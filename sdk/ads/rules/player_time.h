// How long this player has been with the game: what the ads are paced by.
#pragma once

struct PlayerTime {
    int counSessionGame = 1;
    int activeDay = 0;                              // calendar days with a start
    float timeEnterGame = 0, timeEnterSession = 0;  // seconds in the game since the install, and in this session
    int totalTimePlayGame = 0;                      // seconds inside levels

    /// From PlaySessions; the values above while there is none.
    static PlayerTime Now();
};
