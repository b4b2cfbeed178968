#pragma once
#include <string>
#include <vector>

namespace engine {

// Lists what a player couldn't read or touch in the UI as it was last drawn, in one sentence each. Everything that can
// be pressed must be in the safe area, and react to a finger over a height of at least 6 mm. No button may be covered
// by another. Texts must not be cut off, leave the safe area, be wider than their button or bar, or overlap anything
// else. Lists may extend beyond their edges.
std::vector<std::string> ScreenFaults();

// Texts and groups with a lower alpha are invisible to a player.
constexpr float minVisibleAlpha = 0.05f;

}  // namespace engine
