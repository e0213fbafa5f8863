// What a win pays. It is owed from the moment the win is certain, so that leaving an ending or its comic costs nothing.
#pragma once

namespace WinCoins {

inline constexpr int reward = 50;  // prices and texts follow it

/// For a new win; what an earlier one is still owed is paid first.
void Owe();
/// Settles it: the reward, more after an ad, or 0.
void Pay(int coins);
/// What no popup has paid.
void PayOwed();

}  // namespace WinCoins
