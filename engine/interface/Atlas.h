#pragma once
#include "engine/draw/Texture.h"

namespace engine {

// A piece of the atlas, and where it lies around its origin, in pixels.
struct AtlasPiece {
  vec2 uvLow{0}, uvHigh{0};
  vec2 offset{0}, size{0};
};

// Letters, icons and rounded shapes, drawn once at the very size in which they are needed, all in one picture.
class Atlas {
 public:
  static const Texture& GetTexture();
  // How often it was emptied because it was full. Pieces from before are no longer valid.
  static int Beginnings();
  // Empties it and gives it four times the room; false when it is as large as it can be.
  static bool Grow();
  // `quarter` moves small letters to the right inside their pixels, by quarters of one.
  static AtlasPiece Letter(const std::string& face, uint32_t codePoint, float pixels, int quarter = 0);
  // A rounded box that is cut in nine. With `stroke` only its edge; with `blur` its shadow.
  static AtlasPiece Rounded(float radius, float stroke = 0, float blur = 0);
  static AtlasPiece White();
  static float Capitals(const std::string& face, float pixels);                     // how high they are
  static float Advance(const std::string& face, uint32_t codePoint, float pixels);  // without drawing it
  static bool Has(const std::string& face, uint32_t codePoint);
  // Letters that change each other's shapes and places, as many scripts have them. The codes stand for these shapes;
  // measures are for a size of 1.
  struct Shape {
    uint32_t code;
    float advance;
    vec2 shift;
  };
  static std::vector<Shape> Join(const std::string& face, const std::vector<uint32_t>& codePoints);
};

uint32_t NextCode(std::string_view utf8, size_t& at);  // reads one letter

}  // namespace engine
