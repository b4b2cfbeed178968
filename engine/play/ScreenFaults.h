#pragma once
#include <string>
#include <vector>

namespace engine {

// What a player could not read or touch in the interface as it was drawn last, a sentence each: whatever can be pressed
// lies in the safe part of the screen and answers to a finger over at least 6 mm from top to bottom; no button lies
// under another one; no words are cut, leave that part, are wider than the button or bar in which they stand, or lie
// under or over something else. Lists may go on below their edges.
std::vector<std::string> ScreenFaults();

// Alpha of words and groups: a player sees nothing of what is below this.
constexpr float faintest = 0.05f;

}  // namespace engine
