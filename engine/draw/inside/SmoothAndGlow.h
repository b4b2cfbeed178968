#pragma once
#include <cstdint>

namespace engine {

// The glow. Post has two implementations, for the CPU and for shaders, which must look the same.
constexpr int glowBlock = 8;                       // pixels; the glow is made from the averages of blocks this wide
constexpr int nearGlowStep = 1, wideGlowStep = 3;  // blocks
constexpr float nearGlow = 0.6f, wideGlow = 0.9f;  // strengths
// Blur weights of a block itself, and of those one, two and three steps away on either side.
constexpr float glowWeights[4] = {0.28f, 0.22f, 0.11f, 0.03f};

// Post-processing on the CPU. Both pictures are RGBA, row by row.
void SmoothAndGlow(const uint8_t* from, uint8_t* to, int width, int height, float glow);

}  // namespace engine
