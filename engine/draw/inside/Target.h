#pragma once
#include <stdexcept>

#include "engine/base/Math.h"

namespace engine {

// A texture to draw into, optionally with a depth buffer.
class Target {
 public:
  enum Kind { Colour, ColourAndDepth, Depth, Light };  // Light: 16-bit floats instead of bytes
  Target() = default;
  ~Target();
  Target(const Target&) = delete;
  Target& operator=(const Target&) = delete;

  struct Refused : std::runtime_error {  // thrown if the graphics driver rejects the texture
    using runtime_error::runtime_error;
  };
  bool Is(ivec2 size, Kind kind) const { return framebuffer && this->size == size && this->kind == kind; }
  void Make(ivec2 size, Kind kind);  // does nothing if it already has this size and kind; may throw Refused
  void Begin() const;                // makes it the current render target
  ivec2 Size() const { return size; }
  unsigned Texture() const { return texture; }

 private:
  void Free();
  ivec2 size{0};
  Kind kind = Colour;
  unsigned framebuffer = 0, texture = 0, depth = 0;
};

}  // namespace engine
