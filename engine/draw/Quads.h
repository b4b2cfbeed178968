#pragma once
#include "engine/base/Math.h"
#include "engine/draw/Texture.h"

namespace engine {

// A corner of a quad on the screen, in pixels from the lower left.
struct QuadCorner {
  vec2 position, uv;
  Colour colour;
};

// Draws quads over the finished picture of the world, in the order in which they are added. Successive quads with the
// same texture and clipping share a draw call. The UI adds its quads in FramePhase::See.
class Quads {
 public:
  // Corners: lower left, lower right, upper right, upper left. `grey` removes the colour from the texture. `solid`:
  // this part of the texture is opaque. If such a quad covers the whole window, nothing behind it is drawn. The texture
  // must exist until the frame has been drawn.
  static void Add(const Texture& texture, const QuadCorner (&corners)[4], bool grey = false, bool solid = false);
  static bool CoverAll();  // whether a solid quad covers the whole window in this frame
  // Clips the following quads to a box. Calls nest, but only the last rounded corners apply.
  static void PushClip(vec2 low, vec2 high, float radius = 0);
  static void PopClip();
  enum class Visibility { None, Part, Whole };
  static Visibility VisibilityOf(vec2 low, vec2 high);  // how much of a box is visible with the current clipping
  static void Clear();
  static int Count();
};

}  // namespace engine
