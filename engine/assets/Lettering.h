#pragma once
#include <functional>
#include <string>

#include "engine/assets/Picture.h"
#include "engine/base/Math.h"

namespace engine {

// Draws a line of ASCII text into a picture, for tools and generated pictures. The UI draws its text with TextLayout
// instead.
class Lettering {
 public:
  explicit Lettering(const std::string& fontFile);  // throws if it can't be read
  ~Lettering();
  Lettering(const Lettering&) = delete;
  Lettering& operator=(const Lettering&) = delete;

  // `size` is the font size, and `spacing` the extra space between letters, both in pixels.
  float Width(const std::string& text, int size, float spacing = 0) const;
  // Centres the text in a box whose upper left corner is `corner`, and shrinks it if it is too wide. Alpha is blended
  // like the colour channels. Throws if the text isn't ASCII.
  void Write(Picture& into, ivec2 corner, ivec2 boxSize, const std::string& text, int size, vec4 colour,
             float spacing = 0) const;

 private:
  struct Font;
  Font* font;
};

}  // namespace engine
