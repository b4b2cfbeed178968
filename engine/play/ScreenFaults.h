#pragma once
#include <string>
#include <vector>

namespace engine {

// Lists what looks wrong in the UI as it was last drawn, and what a player couldn't read or touch, in one sentence
// each. Everything that can be pressed must be in the safe area, and react to a finger over a height of at least 6 mm.
// Only a window may cover a button. Texts must not be cut off, leave the safe area, be wider than their button or bar,
// overlap anything else, or have nearly the same colour as what is behind them. Panels must not leave the safe area.
// Lists may, if the player can scroll to their first and last entries. Pictures must keep their shape.
std::vector<std::string> ScreenFaults();

// Texts and groups with a lower alpha are invisible to a player.
constexpr float minVisibleAlpha = 0.05f;

}  // namespace engine
