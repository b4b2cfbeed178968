#pragma once
#include "engine/base/Math.h"
#include "engine/draw/Texture.h"

namespace engine {

// A corner of a flat shape on the screen, in pixels from the lower left.
struct QuadCorner {
  vec2 position, uv;
  Colour colour;
};

// Flat shapes over the finished picture, in the order in which they are added. Everything with the same texture and the
// same clipping goes out as one call. The interface adds its own in FramePhase::See.
class Quads {
 public:
  // Lower left, lower right, upper right, upper left. `grey` takes the colour out of the texture. `solid`: nothing
  // shows through this part of it. A solid shape that covers the whole window saves drawing all that lies behind it.
  // The texture must live until the frame has been drawn.
  static void Add(const Texture& texture, const QuadCorner (&corners)[4], bool grey = false, bool solid = false);
  static bool CoverAll();  // whether such a shape hides the world in this frame
  // What follows is cut to this part of the screen, with round corners; calls nest. Only the last round corners count.
  static void PushClip(vec2 low, vec2 high, float radius = 0);
  static void PopClip();
  enum class Sight { None, Part, Whole };
  static Sight SightOf(vec2 low, vec2 high);  // what the clipping leaves of a box
  static void Clear();
  static int Count();
};

}  // namespace engine
