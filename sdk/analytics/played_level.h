// Logs the level that is being played, and what the player earns and spends. A level that the process died in is closed
// at the next start.
#pragma once

#include <string>

#include "sdk/analytics/log_event_api.h"

class PlayedLevel {
  public:
    PlayedLevel();

    void onPlayGame(int lv, Myapi::LevelPassStatus statusplay, const std::string& where, const std::string& mode,
                    int type);
    void onEndGame(Myapi::LevelPassStatus stateEnd, const std::string& where);
    /// Once a frame.
    void Update();

    bool IsOpen() const { return isInLevel; }
    /// Seconds of game time in the latest level.
    float duarationPlayLv = 0;

  private:
    bool isInLevel;
};
