/*
 * Chooses the move that the tutorial hand shows and tells the screen only when it changes. Update
 * does so each frame; Show can also be called directly, and both share the move shown last.
 */
#include "core/level/hint_hand.h"

#include <algorithm>

#include "core/level/level.h"
#include "core/views/gameplay_screen.h"
#include "engine/screen/input.h"

void HintHand::Update(Level& level, const std::vector<HintSource*>& sources) {
    if (!input.Touches().empty()) touchedAt = gameTime.now;
    // While a finger is down the two times are equal, and the hand stays as it is.
    if (touchedAt != gameTime.now) Show(FindMove(level, sources));
}

void HintHand::Show(const HandMove& move) {
    auto screen = GameplayScreen::Current();
    if (!screen || move == shown) return;
    shown = move;
    if (!move.thing) return screen->DeactiveHandTut();
    if (!move.place) return screen->ActiveHandTapTut(*move.thing);
    screen->ActiveHandMoveTut(*move.thing, *move.place, move.beyond);
}

HandMove HintHand::FindMove(Level& level, const std::vector<HintSource*>& sources) const {
    constexpr double patience = 2;
    auto isRead = [](auto source) { return source->GetHint()->wasTold && !source->GetHint()->IsPassed; };
    if (!level.HasShowedAnswers && std::ranges::none_of(sources, isRead)) return {};  // no need to search the scene
    if (level.IsPaused || level.IsEnding() || !level.IsHintReady()) return {};
    auto hint = level.GetHint();
    // After the answers were shown, a last touch at 10 brings the hand once the time is past 12.
    const bool isWanted = hint->wasTold || (level.HasShowedAnswers && gameTime.now - touchedAt > patience);
    const auto source = std::ranges::find(sources, hint, &HintSource::GetHint);
    return isWanted && source != sources.end() ? (*source)->MoveNow() : HandMove();
}
