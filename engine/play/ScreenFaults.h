#pragma once
#include <string>
#include <vector>

namespace engine {

// What a player could not read or touch in the interface as it was drawn last, a sentence each: whatever can be pressed
// lies in the safe part of the screen and answers to a finger over at least 6 mm from top to bottom; no words are cut
// or leave that part. Lists may go on below their edges.
std::vector<std::string> ScreenFaults();

}  // namespace engine
