// Counts the player's sessions, active days and play time. A session ends after more than half an hour without
// activity.
#pragma once

#include "engine/scene/component.h"

class PlaySessions : public Component {
  public:
    inline static Ref<PlaySessions> Instance;

    inline static int counSessionGame = 0;
    inline static int activeDay = 0;           // calendar days with a start
    inline static bool flagNewDay = false;     // this run is the first of its day
    inline static float timeEnterGame = 0;     // seconds of game time since the install
    inline static float timeEnterSession = 0;  // and in this session

    void Awake() override;
    void Update() override;
    void OnPause(bool paused) override;

  private:
    void checkNewSession(const char* from, float dt);

    float tforCheckSession = -1;  // game time since the last session tick
};
