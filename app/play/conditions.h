// What `expect` and `wait for` can ask about the game.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "app/play/script.h"
#include "core/game_types.h"
#include "engine/base/ref.h"

class Level;

class Conditions : public Trackable {
  public:
    /// Looks ahead in the steps for the objects whose existence it must watch.
    explicit Conditions(const std::vector<PlayStep>& steps);

    /// Call after every frame.
    void Observe();
    /// The condition that begins at this word. Throws for a name or key that does not exist.
    bool Holds(const PlayStep& step, size_t word) const;

    /// Whether the level has begun and accepts touches.
    static bool TakesInput();
    /// Steps counted in the current level.
    int Progress() const { return progress; }
    /// The result that the player was shown first, in its popup.
    LevelResult ShownResult() const { return shownResult; }

  private:
    bool IsGone(const std::string& name) const;

    std::map<std::string, bool> hasExisted;
    Ref<Level> watchedLevel;
    int progress = 0;
    LevelResult shownResult = LevelResult::None;
};
