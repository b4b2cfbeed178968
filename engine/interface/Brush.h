#pragma once
#include <string>

#include "engine/base/Math.h"

namespace engine {

class Texture;

// Draws shapes for a widget, in its local space. Two colours form a gradient from bottom to top.
struct Brush {
  mat4 toPixels{1};
  float scale = 1;       // pixels per unit, for rendering letters and corners
  float alpha = 1;       // the alpha of all groups above, multiplied
  bool inWorld = false;  // part of a canvas in the scene instead of on the screen

  // `stroke`: the width of the outline; 0 fills the box.
  void Box(vec2 low, vec2 high, float radius, Colour bottom, Colour top, float stroke = 0) const;
  void Box(vec2 low, vec2 high, float radius, Colour colour) const { Box(low, high, radius, colour, colour); }
  void Frame(vec2 low, vec2 high, float radius, Colour colour, float stroke) const {
    Box(low, high, radius, colour, colour, stroke);
  }
  void Shadow(vec2 low, vec2 high, float radius, float blur, Colour colour) const;
  void Picture(vec2 low, vec2 high, const Texture& texture, Colour tint, vec2 uvLow = vec2(0), vec2 uvHigh = vec2(1),
               bool grey = false) const;
  void Letter(vec2 pen, const std::string& face, uint32_t codePoint, float size, Colour bottom, Colour top) const;
  void Letter(vec2 pen, const std::string& face, uint32_t codePoint, float size, Colour colour) const {
    Letter(pen, face, codePoint, size, colour, colour);
  }
  void Clip(vec2 low, vec2 high, float radius = 0) const;  // until Unclip()
  static void Unclip();

 private:
  bool ShouldSnap() const;  // on the screen, neither rotated nor being scaled
  void SnapToPixels(vec2& low, vec2& high) const;
  void Quad(const Texture& texture, vec2 low, vec2 high, vec2 uvLow, vec2 uvHigh, Colour bottom, Colour top,
            bool grey = false, bool solid = false) const;
};

}  // namespace engine
