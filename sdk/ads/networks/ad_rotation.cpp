/*
 * Offers network codes one after another until an attempt keeps one. WalkCodes serves attempts
 * that answer later, Search those that answer at once, and both AdRotation methods move the shared
 * position before a code is offered, so a code that wins has also had its turn.
 */
#include "sdk/ads/networks/ad_rotation.h"

#include <algorithm>
#include <memory>
#include <utility>

namespace {

// A loop, not a recursion: the lists come from outside, and every attempt may give up inside its call.
struct CodeWalk : std::enable_shared_from_this<CodeWalk> {
    std::vector<int> codes;
    AdAttempt attempt;
    std::function<void()> onExhausted;
    size_t current = 0;
    bool isInsideAttempt = false;

    void Run() {
        while (current < codes.size()) {
            const size_t step = current;
            isInsideAttempt = true;
            attempt(codes[step], [walk = shared_from_this(), step] { walk->GiveUp(step); });
            isInsideAttempt = false;
            if (current == step) return;
        }
        if (onExhausted) onExhausted();
    }
    // Only the current step can give up, so repeated or late calls do nothing. Inside the attempt
    // it just moves on and lets the loop in Run continue; later it starts the loop again.
    void GiveUp(size_t step) {
        if (step != current) return;
        ++current;
        if (!isInsideAttempt) Run();
    }
};

}  // namespace

void WalkCodes(std::vector<int> codes, AdAttempt attempt, std::function<void()> onExhausted) {
    const auto walk = std::make_shared<CodeWalk>();
    walk->codes = std::move(codes);
    walk->attempt = std::move(attempt);
    walk->onExhausted = std::move(onExhausted);
    walk->Run();
}

std::vector<int> AdRotation::Order(const StepLists& steps) const {
    std::vector<int> codes = steps.circle;
    // With circle {1, 2, 3}, position 1 and repeat {2} the order is 2, 3, 1, 2.
    std::ranges::rotate(codes, codes.begin() + ptrdiff_t(Position(codes.size())));
    codes.insert(codes.end(), steps.repeat.begin(), steps.repeat.end());
    return codes;
}

void AdRotation::Walk(std::vector<int> codes, size_t circleSize, AdAttempt attempt, std::function<void()> onExhausted) {
    auto takingTurns = [this, circleSize, attempt, tried = size_t(0)](int code, std::function<void()> next) mutable {
        if (tried++ < circleSize) position = (Position(circleSize) + 1) % circleSize;
        attempt(code, std::move(next));
    };
    WalkCodes(std::move(codes), takingTurns, std::move(onExhausted));
}

bool AdRotation::Search(const std::vector<int>& codes, const std::vector<size_t>& places, size_t circleSize,
                        const std::function<bool(int)>& accept) {
    // Kept apart because position changes during the search. From start 1 in a circle of 3, place
    // 1 leaves position 0.
    const size_t start = Position(circleSize);
    return std::ranges::any_of(places, [&](size_t place) {
        if (place < circleSize) position = (start + place + 1) % circleSize;
        return accept(codes[place]);
    });
}

void AdRotation::StepBack(size_t circleSize) {
    // Adding circleSize first keeps the unsigned value from wrapping: 0 of 3 becomes 2.
    if (circleSize > 0) position = (Position(circleSize) + circleSize - 1) % circleSize;
}
