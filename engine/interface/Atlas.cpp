#include "engine/interface/Atlas.h"

#include <ft2build.h>

#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <hb.h>

#include "engine/assets/Content.h"
#include "engine/base/Log.h"
#include "engine/interface/Theme.h"

namespace engine {
namespace {

constexpr int minSide = 2048, maxSide = 8192;  // pixels per side
constexpr uint32_t firstGlyph = 0x110000;      // codes from here on are glyphs of a face instead of characters

struct Face {
  std::string bytes;
  FT_Face font = nullptr;
  hb_font_t* shaper = nullptr;
  FontFace look;
  float capitals = 0.7f;                         // height of capital letters for a font size of one pixel
  uint64_t number = 0;                           // identifies the face in the keys of `pieces`
  std::unordered_map<uint32_t, float> advances;  // for a font size of one pixel
};

struct State {
  int side = minSide;
  Texture texture{Picture(minSide, minSide)};
  // The atlas is filled in rows, called shelves, from the top down. This is where the next piece goes.
  int shelfX = 0, shelfY = 0, shelfHeight = 0;
  int timesCleared = 0;
  FT_Library library = nullptr;
  std::unordered_map<std::string, Face> faces;
  std::unordered_map<uint64_t, AtlasPiece> pieces;
  State() {
    texture.mipmaps = false;
    FT_Init_FreeType(&library);
  }
};
State& TheAtlas() {
  static State* state = new State;
  return *state;
}

void ClearAtlas(State& s) {
  Log("[Interface] the atlas begins anew");
  s.pieces.clear();
  s.texture.Set(Picture(s.side, s.side));
  s.shelfX = s.shelfY = s.shelfHeight = 0;
  ++s.timesCleared;
}

AtlasPiece Insert(const Picture& picture) {
  State& s = TheAtlas();
  const int side = s.side;
  const int width = picture.width + 2, height = picture.height + 2;  // one empty pixel on each side
  if (std::max(width, height) > side) {
    LogError("[Interface] {} x {} pixels are too many for the atlas", picture.width, picture.height);
    return {};
  }
  if (s.shelfX + width > side) {
    s.shelfX = 0;
    s.shelfY += s.shelfHeight;
    s.shelfHeight = 0;
  }
  // If it is full, everything that is still needed will be rendered again.
  if (s.shelfY + height > side) ClearAtlas(s);
  const int x = s.shelfX + 1, y = s.shelfY + 1;
  s.shelfX += width;
  s.shelfHeight = std::max(s.shelfHeight, height);
  if (picture.width && picture.height) s.texture.SetPart(x, y, picture);
  AtlasPiece piece;
  piece.size = {picture.width, picture.height};
  piece.uvLow = vec2(x, side - y - picture.height) / float(side);  // v counts from the bottom, y from the top
  piece.uvHigh = vec2(x + picture.width, side - y) / float(side);
  return piece;
}

// The key of a piece, in quarters of a pixel. `kind`: 1 = Rounded(), 2 = White(); Letter() uses 0x8000 and above.
uint64_t Key(uint64_t kind, float a, float b = 0, float c = 0) {
  const auto part = [](float v) { return uint64_t(std::lround(v * 4)) & 0xffff; };
  return kind << 48 | part(a) << 32 | part(b) << 16 | part(c);
}

Face& FaceNamed(const std::string& name) {
  State& s = TheAtlas();
  Face& face = s.faces[name];
  if (face.font) return face;
  if (!face.number) face.number = s.faces.size();  // a face that can't be read yet keeps its number
  const auto found = Theme::Get().faces.find(name);
  if (found == Theme::Get().faces.end()) throw std::runtime_error("no font face " + name);
  face.look = found->second;
  face.bytes = Content::ReadOrThrow("fonts/" + face.look.file);
  if (FT_New_Memory_Face(s.library, reinterpret_cast<const FT_Byte*>(face.bytes.data()), long(face.bytes.size()), 0,
                         &face.font))
    throw std::runtime_error("unreadable font " + face.look.file);
  if (!FT_Load_Char(face.font, 'H', FT_LOAD_NO_SCALE))
    face.capitals = float(face.font->glyph->metrics.horiBearingY) / float(face.font->units_per_EM);
  return face;
}

}  // namespace

const Texture& Atlas::GetTexture() { return TheAtlas().texture; }
int Atlas::TimesCleared() { return TheAtlas().timesCleared; }

bool Atlas::Grow() {
  State& s = TheAtlas();
  if (s.side >= maxSide) return false;
  s.side *= 2;
  ClearAtlas(s);
  return true;
}

AtlasPiece Atlas::Letter(const std::string& name, uint32_t codePoint, float pixels, int quarter) {
  State& s = TheAtlas();
  const Face& face = FaceNamed(name);
  if (pixels > 40) quarter = 0;  // the shift isn't visible in large letters, which take up a lot of space
  // From the highest bit: 16 bits for the face, 24 for the size in quarters of a pixel, 3 for the shift, 21 for the
  // letter.
  const uint64_t key =
      (0x8000 | face.number) << 48 | uint64_t(std::lround(pixels * 4)) << 24 | uint64_t(quarter) << 21 | codePoint;
  const auto known = s.pieces.find(key);
  if (known != s.pieces.end()) return known->second;
  const float height = pixels * 64 * face.look.size;  // in 1/64 pixels, like the measurements of outlines
  FT_Set_Char_Size(face.font, FT_F26Dot6(height * face.look.width), FT_F26Dot6(height), 72, 72);
  AtlasPiece piece;
  const auto render = [&] {
    const uint32_t shape = codePoint < firstGlyph ? FT_Get_Char_Index(face.font, codePoint) : codePoint - firstGlyph;
    if (FT_Load_Glyph(face.font, shape, FT_LOAD_NO_HINTING)) return false;
    FT_Outline& outline = face.font->glyph->outline;
    if (face.look.bolder > 0) {
      const FT_Pos more = FT_Pos(height * face.look.bolder);
      FT_Outline_Embolden(&outline, more);
      FT_Outline_Translate(&outline, -more / 2, -more / 2);
    }
    if (face.look.slant != 0) {  // around the middle of a letter
      const FT_Matrix lean{0x10000, FT_Fixed(face.look.slant * 0x10000), 0, 0x10000};
      FT_Outline_Transform(&outline, &lean);
      FT_Outline_Translate(&outline, FT_Pos(-0.35f * height * face.look.slant), 0);
    }
    if (quarter) FT_Outline_Translate(&outline, quarter * 16, 0);
    return !FT_Render_Glyph(face.font->glyph, FT_RENDER_MODE_NORMAL);
  };
  if (render()) {
    const FT_GlyphSlot glyph = face.font->glyph;
    Picture picture(int(glyph->bitmap.width), int(glyph->bitmap.rows));
    for (int y = 0; y < picture.height; ++y)
      for (int x = 0; x < picture.width; ++x) {
        uint8_t* p = picture.At(x, y);
        p[0] = p[1] = p[2] = 255;
        p[3] = glyph->bitmap.buffer[y * glyph->bitmap.pitch + x];
      }
    piece = Insert(picture);
    piece.offset = {glyph->bitmap_left, glyph->bitmap_top - picture.height};
  }
  return s.pieces[key] = piece;
}

float Atlas::CapHeight(const std::string& name, float pixels) {
  const Face& face = FaceNamed(name);
  return face.capitals * face.look.size * pixels;
}

float Atlas::Advance(const std::string& name, uint32_t codePoint, float pixels) {
  Face& face = FaceNamed(name);
  const auto [at, added] = face.advances.try_emplace(codePoint, 0.f);
  if (added && !FT_Load_Char(face.font, codePoint, FT_LOAD_NO_SCALE))
    at->second = float(face.font->glyph->metrics.horiAdvance) / float(face.font->units_per_EM) * face.look.size *
                 face.look.width;
  return at->second * pixels;
}

bool Atlas::Has(const std::string& name, uint32_t codePoint) {
  return FT_Get_Char_Index(FaceNamed(name).font, codePoint) != 0;
}

std::vector<Atlas::Shape> Atlas::Join(const std::string& name, const std::vector<uint32_t>& codePoints) {
  Face& face = FaceNamed(name);
  if (!face.shaper) {
    hb_blob_t* blob =
        hb_blob_create(face.bytes.data(), uint32_t(face.bytes.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* hbFace = hb_face_create(blob, 0);
    face.shaper = hb_font_create(hbFace);
    hb_face_destroy(hbFace);
    hb_blob_destroy(blob);
  }
  const std::unique_ptr<hb_buffer_t, decltype(&hb_buffer_destroy)> buffer(hb_buffer_create(), &hb_buffer_destroy);
  hb_buffer_add_codepoints(buffer.get(), codePoints.data(), int(codePoints.size()), 0, int(codePoints.size()));
  hb_buffer_guess_segment_properties(buffer.get());
  hb_shape(face.shaper, buffer.get(), nullptr, 0);
  uint32_t count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer.get(), &count);
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer.get(), &count);
  const float scaleY = face.look.size / float(face.font->units_per_EM);
  const vec2 scale(scaleY * face.look.width, scaleY);  // from font units to a font size of 1
  std::vector<Shape> glyphs;
  for (uint32_t i = 0; i < count; ++i)
    glyphs.push_back({firstGlyph + infos[i].codepoint, float(positions[i].x_advance) * scale.x,
                      vec2(positions[i].x_offset, positions[i].y_offset) * scale});
  return glyphs;
}

AtlasPiece Atlas::Rounded(float radius, float stroke, float blur) {
  State& s = TheAtlas();
  const uint64_t key = Key(1, radius, stroke, blur);
  const auto known = s.pieces.find(key);
  if (known != s.pieces.end()) return known->second;
  const float overhang = blur + 1;  // how far the piece reaches beyond the box
  const int size = 2 * int(std::ceil(radius + overhang + blur)) + 4;
  Picture picture(size, size);
  const float centre = float(size) / 2, half = centre - overhang;
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      // The distance from the edge of the box, negative inside it.
      const vec2 q = glm::abs(vec2(x, y) + 0.5f - centre) - half + radius;
      const float distance = glm::length(glm::max(q, vec2(0))) + std::min(std::max(q.x, q.y), 0.f) - radius;
      float cover = Clamp01(0.5f - distance);
      if (blur > 0) cover = glm::smoothstep(0.f, 1.f, 0.5f - distance / (2 * blur));
      if (stroke > 0) cover -= Clamp01(0.5f - distance - stroke);
      uint8_t* p = picture.At(x, y);
      p[0] = p[1] = p[2] = 255;
      p[3] = uint8_t(Clamp01(cover) * 255 + 0.5f);
    }
  AtlasPiece piece = Insert(picture);
  piece.offset = vec2(overhang);
  return s.pieces[key] = piece;
}

AtlasPiece Atlas::White() {
  State& s = TheAtlas();
  const uint64_t key = Key(2, 0);
  const auto known = s.pieces.find(key);
  if (known != s.pieces.end()) return known->second;
  Picture picture(4, 4);
  std::fill(picture.pixels.begin(), picture.pixels.end(), uint8_t(255));
  AtlasPiece piece = Insert(picture);
  piece.uvLow = piece.uvHigh = (piece.uvLow + piece.uvHigh) * 0.5f;
  return s.pieces[key] = piece;
}

}  // namespace engine
