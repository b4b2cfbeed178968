#pragma once
#include <vector>

#include "engine/draw/inside/Target.h"

namespace engine {

// Smooths the edges of a picture and adds the glow around bright things. Alpha is how much a pixel glows. There are two
// implementations with the same result, since on a software renderer, shaders are several times slower than CPU code.
class Post {
 public:
  const Target& Apply(const Target& picture, float glow, bool onCpu);

 private:
  void ApplyOnCpu(const Target& picture, float glow);
  void ApplyOnGpu(const Target& picture, float glow);
  Target finished, nearBlur, wideBlur, scratch;
  std::vector<uint8_t> original, smoothed;
};

}  // namespace engine
