#pragma once
#include <functional>
#include <string>

#include "engine/assets/Picture.h"
#include "engine/base/Math.h"

namespace engine {

// Writes one line of text into a picture, for tools and for pictures made by code. Screens have their own text.
class Lettering {
 public:
  explicit Lettering(const std::string& fontFile);  // throws when it cannot be read
  ~Lettering();
  Lettering(const Lettering&) = delete;
  Lettering& operator=(const Lettering&) = delete;

  float Width(const std::string& text, int size, float spacing = 0) const;
  // Centred in a box from its upper left; the text shrinks until it fits. Alpha is blended like a colour.
  void Write(Picture& into, ivec2 corner, ivec2 box, const std::string& text, int size, vec4 colour,
             float spacing = 0) const;

 private:
  struct Font;
  Font* font;
};

}  // namespace engine
