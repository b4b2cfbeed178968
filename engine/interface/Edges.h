#pragma once
#include "engine/interface/Brush.h"

namespace engine {

// A canvas ends where the safe part of the screen ends. A box that fills it from one edge to another is a background:
// this stretches it to the edges of the screen, below a camera hole.
void ReachEdges(const Brush& brush, vec2& low, vec2& high);

}  // namespace engine
