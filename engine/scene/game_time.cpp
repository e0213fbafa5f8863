/*
 * Holds and skips enter themselves in the clock and leave it when they end, so both may overlap;
 * sound stops skipping with the last skip.
 */
#include "engine/scene/game_time.h"

#include "engine/platform/sound.h"

GameTime gameTime;

std::string GameTime::Holders() const {
    std::string names;
    for (auto hold : holders) names += (names.empty() ? "" : ", ") + std::string(hold->holder);
    return names;
}

TimeHold::TimeHold(const char* holder) : holder(holder) { gameTime.holders.push_back(this); }

TimeSkip::TimeSkip() {
    ++gameTime.skips;
    Sound::SetSkipping(true);
}
TimeSkip::~TimeSkip() { Sound::SetSkipping(--gameTime.skips > 0); }
