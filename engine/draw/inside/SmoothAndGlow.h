#pragma once
#include <cstdint>

namespace engine {

// The glow around bright things is the sum of two blurred pictures, a narrow one ("near") and a wide one. Both
// implementations in Post use these values.
constexpr int glowBlock = 8;                       // pixels; the glow is made from the averages of blocks this wide
constexpr int nearGlowStep = 1;                    // blocks between the samples of the near blur
constexpr int wideGlowStep = 3;                    // the same for the wide one
constexpr float nearGlow = 0.6f, wideGlow = 0.9f;  // how much of each is added
// Blur weights of a block itself, and of those one, two and three steps away on either side.
constexpr float glowWeights[4] = {0.28f, 0.22f, 0.11f, 0.03f};

// Post-processing on the CPU. Both pictures are RGBA, row by row, with some spare bytes at the end, since several
// pixels are processed at once.
void SmoothAndGlow(const uint8_t* from, uint8_t* to, int width, int height, float glow);

}  // namespace engine
