#pragma once
#include <cstdint>

namespace engine {

// Post on the processor. Both pictures are red, green, blue, alpha, row by row.
void SmoothAndGlow(const uint8_t* from, uint8_t* to, int width, int height, float glow);

}  // namespace engine
