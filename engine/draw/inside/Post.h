#pragma once
#include <vector>

#include "engine/draw/inside/Target.h"

namespace engine {

// Smooths the edges of a picture and adds the glow of bright things (alpha: how much a pixel glows). There are two ways
// to the same look: a software renderer is several times slower with the shaders than the processor is with bytes.
class Post {
 public:
  const Target& Apply(const Target& picture, float glow, bool onProcessor);

 private:
  void OnProcessor(const Target& picture, float glow);
  void ByShader(const Target& picture, float glow);
  Target finished, near, wide, scratch;
  std::vector<uint8_t> read, smoothed;
};

}  // namespace engine
