// Networks take turns: a search goes once round the circle from where the last one stopped, then down the repeat list.
#pragma once

#include <functional>
#include <vector>

#include "sdk/ads/rules/object_ads_cf.h"

/// Tries one code. Calling `next`, at once or later, gives up on it; only the first call counts.
using AdAttempt = std::function<void(int code, std::function<void()> next)>;

/// Tries the codes in order until an attempt does not give up; `onExhausted` is called when all have. Each walk has
/// its own position, so several may run at once.
void WalkCodes(std::vector<int> codes, AdAttempt attempt, std::function<void()> onExhausted = {});

class AdRotation {
  public:
    /// The codes of the next search. It takes no turn.
    std::vector<int> Order(const StepLists& steps) const;
    /// Offers the codes in the order of their places until one is accepted. Each of the first `circleSize` codes takes
    /// a turn: the next search begins behind it.
    bool Search(const std::vector<int>& codes, const std::vector<size_t>& places, size_t circleSize,
                const std::function<bool(int code)>& accept);
    /// Offers them as they stand, to attempts that answer later. The rotation must outlive them.
    void Walk(std::vector<int> codes, size_t circleSize, AdAttempt attempt, std::function<void()> onExhausted);

    void Restart() { position = 0; }
    void StepBack(size_t circleSize);

    /// Where in the circle the next search begins.
    size_t Position(size_t circleSize) const { return position < circleSize ? position : 0; }

  private:
    size_t position = 0;
};
