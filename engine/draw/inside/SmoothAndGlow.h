#pragma once
#include <cstdint>

namespace engine {

// How the glow spreads. Post does the same twice, on the processor and by shaders, and both must look alike: the
// weights of a step are in SmoothAndGlow.cpp and in blur.glsl, and bright.glsl counts on the size of the blocks.
constexpr int glowBlock = 8;                       // pixels: the glow is made from the means of blocks this wide
constexpr int nearGlowStep = 1, wideGlowStep = 3;  // blocks
constexpr float nearGlow = 0.6f, wideGlow = 0.9f;  // how strong each is

// Post on the processor. Both pictures are red, green, blue, alpha, row by row.
void SmoothAndGlow(const uint8_t* from, uint8_t* to, int width, int height, float glow);

}  // namespace engine
