#pragma once
#include "engine/draw/Texture.h"

namespace engine {

// A part of the atlas. `size` and `offset` are in pixels; `offset` is the position of a letter relative to the pen, or
// how far a rounded shape extends beyond its box.
struct AtlasPiece {
  vec2 uvLow{0}, uvHigh{0};
  vec2 offset{0}, size{0};
};

// A texture with all letters, icons and rounded shapes of the UI, each rendered at the size that is needed.
class Atlas {
 public:
  static const Texture& GetTexture();
  // How many times the atlas has been cleared. Pieces from before that are invalid.
  static int TimesCleared();
  // Clears the atlas and doubles its width and height. Returns false if it can't grow any further.
  static bool Grow();
  // `quarter` moves a small letter to the right, by this many quarters of a pixel (0 to 3).
  static AtlasPiece Letter(const std::string& face, uint32_t codePoint, float pixels, int quarter = 0);
  // A rounded box for nine-slicing. If `stroke` isn't 0, only its outline with this width. If `blur` isn't 0, its
  // shadow.
  static AtlasPiece Rounded(float radius, float stroke = 0, float blur = 0);
  static AtlasPiece White();                                                        // for plain boxes
  static float CapHeight(const std::string& face, float pixels);                    // height of capital letters
  static float Advance(const std::string& face, uint32_t codePoint, float pixels);  // doesn't render the letter
  static bool Has(const std::string& face, uint32_t codePoint);
  // Text shaping, for scripts whose letters change each other's form and position. The codes are glyphs for Letter(),
  // and measurements are for a font size of 1.
  struct Shape {
    uint32_t code;
    float advance;
    vec2 shift;
  };
  static std::vector<Shape> Join(const std::string& face, const std::vector<uint32_t>& codePoints);
};

}  // namespace engine
