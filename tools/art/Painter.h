#pragma once
#include <string>
#include <vector>

#include "engine/assets/Picture.h"
#include "engine/base/Math.h"

// Fills shapes with antialiased edges and vertical gradients. An Outline is a closed polygon, in pixels.
using Outline = std::vector<engine::vec2>;

struct Paint {
  std::vector<std::pair<float, engine::Colour>> stops;  // fraction of the shape's height, from the top; colour
  float soft = 0;                                       // pixels over which the edge fades
};

// Parses a path: M x y, L x y …, Q cx cy x y …, C c1 c2 end …, Z. An outline inside another one is a hole.
std::vector<Outline> ParsePath(const std::string& text);

class Painter {
 public:
  explicit Painter(engine::ivec2 size) : picture(size.x, size.y) {}
  void Fill(const std::vector<Outline>& outlines, const Paint& paint);
  engine::Picture picture;
};
