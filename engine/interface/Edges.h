#pragma once
#include "engine/interface/Brush.h"

namespace engine {

// Extends a background to the edges of the screen, behind a camera cutout. A background is a box that spans its canvas
// from one edge to the other. Other boxes stay as they are.
void ExtendToEdges(const Brush& brush, vec2& low, vec2& high);

}  // namespace engine
