#pragma once
#include <cstdint>

namespace engine {

// Smooths edges and adds the glow of bright things (alpha: how much a pixel glows). On a software renderer this is
// several times faster here than as a shader. Both pictures are red, green, blue, alpha, row by row.
void SmoothAndGlow(const uint8_t* from, uint8_t* to, int width, int height, float glow);

}  // namespace engine
