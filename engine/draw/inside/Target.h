#pragma once
#include <stdexcept>

#include "engine/base/Math.h"

namespace engine {

// A picture to draw into, with depth if wanted.
class Target {
 public:
  enum Kind { Colour, ColourAndDepth, Depth, Light };  // light: finer steps than a screen shows
  Target() = default;
  ~Target();
  Target(const Target&) = delete;
  Target& operator=(const Target&) = delete;

  struct Refused : std::runtime_error {  // by the graphics driver
    using runtime_error::runtime_error;
  };
  bool Is(ivec2 size, Kind kind) const { return frame && this->size == size && this->kind == kind; }
  void Make(ivec2 size, Kind kind);  // does nothing when it is so already; may throw Refused
  void Begin() const;                // draw into it from now on
  ivec2 Size() const { return size; }
  unsigned Texture() const { return texture; }

 private:
  void Free();
  ivec2 size{0};
  Kind kind = Colour;
  unsigned frame = 0, texture = 0, depth = 0;
};

}  // namespace engine
