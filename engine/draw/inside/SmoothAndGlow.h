#pragma once
#include <cstdint>

namespace engine {

// How the glow spreads. Post does the same twice, on the processor and by shaders, and both must look alike.
constexpr int glowBlock = 8;                       // pixels: the glow is made from the means of blocks this wide
constexpr int nearGlowStep = 1, wideGlowStep = 3;  // blocks
constexpr float nearGlow = 0.6f, wideGlow = 0.9f;  // how strong each is
// What a block gets of itself, and of those one, two and three steps away to either side.
constexpr float glowShares[4] = {0.28f, 0.22f, 0.11f, 0.03f};

// Post on the processor. Both pictures are red, green, blue, alpha, row by row.
void SmoothAndGlow(const uint8_t* from, uint8_t* to, int width, int height, float glow);

}  // namespace engine
