#include "engine/scene/game_time.h"

GameTime gameTime;

std::string GameTime::Holders() const {
    std::string names;
    for (auto hold : holders) names += (names.empty() ? "" : ", ") + std::string(hold->holder);
    return names;
}

TimeHold::TimeHold(const char* holder) : holder(holder) { gameTime.holders.push_back(this); }
