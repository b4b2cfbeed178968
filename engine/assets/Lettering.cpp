#include "engine/assets/Lettering.h"

#include <ft2build.h>

#include FT_FREETYPE_H

#include <stdexcept>

namespace engine {

struct Lettering::Font {
  FT_Library library = nullptr;
  FT_Face face = nullptr;
  ~Font() { FT_Done_FreeType(library); }
};

Lettering::Lettering(const std::string& file) : font(new Font) {
  if (FT_Init_FreeType(&font->library) || FT_New_Face(font->library, file.c_str(), 0, &font->face)) {
    delete font;
    throw std::runtime_error("cannot read the font " + file);
  }
}
Lettering::~Lettering() { delete font; }

float Lettering::Width(const std::string& text, int size, float spacing) const {
  FT_Set_Pixel_Sizes(font->face, 0, FT_UInt(size));
  float width = -spacing;  // there is none after the last letter
  for (const unsigned char c : text)
    if (!FT_Load_Char(font->face, c, FT_LOAD_DEFAULT)) width += float(font->face->glyph->advance.x) / 64 + spacing;
  return width;
}

void Lettering::Write(Picture& into, ivec2 corner, ivec2 boxSize, const std::string& text, int size, vec4 colour,
                      float spacing) const {
  for (const unsigned char c : text)
    if (c > 127) throw std::runtime_error("only English letters can be painted, not \"" + text + "\"");
  float width = Width(text, size, spacing);
  while (width > float(boxSize.x) * 0.96f && size > 6) width = Width(text, --size, spacing);  // keeps a small margin
  const FT_GlyphSlot glyph = font->face->glyph;
  if (FT_Load_Char(font->face, 'H', FT_LOAD_RENDER)) return;
  const int baseline = corner.y + (boxSize.y + int(glyph->bitmap.rows)) / 2;  // centres the H, and so all capitals
  float pen = float(corner.x) + (float(boxSize.x) - width) / 2;
  for (const unsigned char c : text) {
    if (FT_Load_Char(font->face, c, FT_LOAD_RENDER)) continue;
    for (int j = 0; j < int(glyph->bitmap.rows); ++j)
      for (int i = 0; i < int(glyph->bitmap.width); ++i) {
        const int x = int(pen) + glyph->bitmap_left + i, y = baseline - glyph->bitmap_top + j;
        if (x < 0 || y < 0 || x >= into.width || y >= into.height) continue;
        const float coverage = float(glyph->bitmap.buffer[j * glyph->bitmap.pitch + i]) / 255;
        uint8_t* pixel = into.At(x, y);
        for (int k = 0; k < 4; ++k) pixel[k] = uint8_t(Lerp(float(pixel[k]), colour[k] * 255, coverage) + 0.5f);
      }
    pen += float(glyph->advance.x) / 64 + spacing;
  }
}

}  // namespace engine
