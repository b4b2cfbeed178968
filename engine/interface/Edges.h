#pragma once
#include "engine/interface/Brush.h"

namespace engine {

// A canvas ends at the safe area of the screen. A box that spans it from one edge to the other is a background: this
// extends it to the edges of the screen, behind a camera cutout.
void ExtendToEdges(const Brush& brush, vec2& low, vec2& high);

}  // namespace engine
