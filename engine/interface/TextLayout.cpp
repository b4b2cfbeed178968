#include "engine/interface/TextLayout.h"

#include "engine/base/Format.h"
#include "engine/interface/Atlas.h"

namespace engine {
namespace {

constexpr float iconSize = 1.1f, iconDrop = 0.14f;  // relative to the size of the letters beside it
const std::string icons = "icons", plainFace = "text";
constexpr float widthTolerance = 0.5f;  // units by which a text may be too wide and still fit
constexpr float heightTolerance = 1;    // the same for its height
constexpr uint32_t dot = 0x25CF;        // "●", the dot for everything live: no face has it, so it is drawn as an icon
constexpr uint32_t ellipsisCode = 0x2026;  // "…"
constexpr uint32_t common = 0x180;  // all faces of the styles have the letters below this one, see content_test.cpp

struct Tagged {  // the formatting from a tag to its end
  std::string tag;
  TextStyle style;
  std::optional<Colour> colour, material;  // a material tints the colours inside it
  bool struck = false, noBreak = false;
  size_t link = 0;

  std::optional<Colour> Ink() const {
    if (!material) return colour;
    if (!colour) return material;
    return Colour{colour->r * material->r, colour->g * material->g, colour->b * material->b, colour->a * material->a};
  }
};

// Applies a tag to `formatting`. Returns false if there is no such tag.
bool Apply(const std::string& tag, const std::string& value, Tagged& formatting) {
  const auto colour = [&](const std::string& name) {
    const std::optional<Colour> found = Theme::FindColour(name);
    if (found) formatting.colour = found;
    return found.has_value();
  };
  if (tag == "color") return colour(value);
  // Some texts use this tag for colours, too.
  if (tag == "style" && !Theme::Get().styles.contains(value)) return colour(value);
  if (tag == "font" && !Theme::Get().faces.contains(value)) return false;
  const float number = std::strtof(value.c_str(), nullptr);
  if (tag == "size" && !(number > 0)) return false;

  if (tag == "b")
    formatting.style.face = formatting.style.face == "display" ? "display" : "bold";
  else if (tag == "i")
    formatting.style.face = "display";
  else if (tag == "s")
    formatting.struck = true;
  else if (tag == "nobr")
    formatting.noBreak = true;
  else if (tag == "font")
    formatting.style.face = value;
  else if (tag == "size")
    formatting.style.size = value.ends_with('%') ? formatting.style.size * number / 100 : number;
  else if (tag == "style")
    formatting.style = TextStyle::Named(value);
  else
    return false;
  return true;
}

// "<name=value>", or "<font=value material=value>"
struct Tag {
  std::string name, value;
  size_t end;  // the position after the tag
  std::string material = {};
};
std::optional<Tag> TagAt(const std::string& words, size_t position) {
  const size_t end = words[position] == '<' ? words.find('>', position) : std::string::npos;
  if (end == std::string::npos) return {};
  Tag tag{words.substr(position + 1, end - position - 1), "", end + 1};
  if (const size_t equals = tag.name.find('='); equals != std::string::npos) {
    tag.value = tag.name.substr(equals + 1);
    tag.name.resize(equals);
    std::erase(tag.value, '"');
    constexpr std::string_view material = " material=";
    if (const size_t second = tag.value.find(material); second != std::string::npos) {
      tag.material = tag.value.substr(second + material.size());
      tag.value.resize(second);
    }
  }
  return tag;
}

// The face that replaces the style's face for a letter: from the font that the language prefers or, if the style's face
// doesn't have the letter, from any font that has it. Null if nothing replaces it.
const std::string* ReplacementFace(const std::string& face, uint32_t code) {
  const auto replacementIn = [&](const Font& font) {
    const std::string* other = Lookup(font.faces, face);
    return other && code >= font.first && Atlas::Has(*other, code) ? other : nullptr;
  };
  const auto& fonts = Theme::Get().fonts;
  if (const Font* preferred = Lookup(fonts, TextLayout::language.font))
    if (const std::string* found = replacementIn(*preferred)) return found;
  if (code < common || Atlas::Has(face, code)) return nullptr;
  for (const auto& [name, font] : fonts)
    if (const std::string* found = replacementIn(font)) return found;
  return nullptr;
}

}  // namespace

void TextLayout::Parse() {
  lines.clear();  // they refer to `pieces`, and a font that can't be read throws below
  pieces.clear();
  links.clear();
  std::vector<Tagged> open{{"", TextStyle::Named(look.style), {}}};
  open[0].style.size = letterSize;
  const auto add = [&](uint32_t code, std::string letterFace, float size, std::optional<Colour> colour) {
    const std::string* other = code == ' ' || letterFace == icons ? nullptr : ReplacementFace(letterFace, code);
    if (other) letterFace = *other;
    const Tagged& formatting = open.back();
    const float advance = Atlas::Advance(letterFace, code, size) + formatting.style.spacing * size;
    pieces.push_back({.code = code,
                      .face = letterFace,
                      .size = size,
                      .advance = advance,
                      .colour = colour,
                      .struck = formatting.struck,
                      .blank = code == ' ',
                      .noBreak = formatting.noBreak,
                      .needsShaping = other != nullptr,
                      .link = formatting.link});
  };
  const auto newLine = [&] {
    Piece end;
    end.blank = end.newLine = true;
    pieces.push_back(end);
  };
  const auto applyTag = [&](const Tag& tag) {  // returns false if it isn't a tag but part of the text
    Tagged formatting = open.back();
    formatting.tag = tag.name;
    if (tag.name == "br") {
      newLine();
    } else if (tag.name == "sprite") {
      const Sign sprite = Theme::SignNamed(tag.value);
      if (sprite.code)
        add(sprite.code, icons, formatting.style.size * iconSize, sprite.colour ? sprite.colour : formatting.Ink());
    } else if (tag.name.starts_with('/')) {
      if (open.size() < 2 || open.back().tag != tag.name.substr(1)) return false;
      open.pop_back();
    } else if (tag.name == "link") {
      links.push_back(tag.value);
      formatting.link = links.size();
      open.push_back(formatting);
    } else {
      if (!Apply(tag.name, tag.value, formatting)) return false;
      if (const Colour* material = Lookup(Theme::Get().materials, tag.material)) formatting.material = *material;
      open.push_back(formatting);
    }
    return true;
  };
  for (size_t position = 0; position < words.size();) {
    const std::optional<Tag> tag = look.rich ? TagAt(words, position) : std::nullopt;
    if (tag && applyTag(*tag)) {
      position = tag->end;
      continue;
    }
    const uint32_t code = NextCode(words, position);
    if (code == '\r') continue;
    if (code == '\n') {
      newLine();
      continue;
    }
    const bool startsLine = !pieces.empty() && pieces.back().newLine;
    if (look.rich && startsLine && code == ' ') continue;  // it would indent the line
    const TextStyle& style = open.back().style;
    const std::string& letterFace = language.bold ? style.face : plainFace;
    if (code == dot) {
      add(Theme::Icon("dot"), icons, style.size, open.back().Ink());
    } else if (style.capitals && code == U'ß') {
      for (int i = 0; i < 2; ++i) add('S', letterFace, style.size, open.back().Ink());
    } else {
      add(style.capitals ? Capital(code) : code, letterFace, style.size, open.back().Ink());
    }
  }
  ShapeLetters();
}

// In some scripts the letters of a word change each other's shapes.
void TextLayout::ShapeLetters() {
  if (std::none_of(pieces.begin(), pieces.end(), [](const Piece& piece) { return piece.needsShaping; })) return;
  std::vector<Piece> shaped;
  for (size_t i = 0; i < pieces.size();) {
    const Piece first = pieces[i];
    const auto continuesWord = [&](const Piece& next) {
      return next.needsShaping && next.face == first.face && next.size == first.size && next.colour == first.colour &&
             next.link == first.link;
    };
    std::vector<uint32_t> word;
    while (i < pieces.size() && continuesWord(pieces[i])) word.push_back(pieces[i++].code);
    if (word.empty()) {  // `first` needs no shaping
      shaped.push_back(pieces[i++]);
      continue;
    }
    for (const Atlas::Shape& shape : Atlas::Join(first.face, word)) {
      shaped.push_back(first);
      shaped.back().code = shape.code;
      shaped.back().advance = shape.advance * first.size;
      shaped.back().shift = shape.shift * first.size;
    }
  }
  pieces = std::move(shaped);
}

void TextLayout::Break(float width) {
  lines.assign(1, {0, 0, 0});
  size_t lastSpace = 0;  // where the line can be broken; 0 = nowhere
  float widthBeforeSpace = 0;
  for (size_t i = 0; i < pieces.size(); ++i) {
    Line& line = lines.back();
    if (pieces[i].newLine) {
      lines.push_back({i + 1, 0, 0});
      lastSpace = 0;
      continue;
    }
    const float advance = pieces[i].advance * scale;
    if (pieces[i].blank && !pieces[i].noBreak) {
      lastSpace = i;
      widthBeforeSpace = line.width;
    }
    if (look.wrap && line.width + advance > width && line.count && !pieces[i].blank && lastSpace > line.first) {
      const size_t from = lastSpace + 1;
      line.count = lastSpace - line.first;
      line.width = widthBeforeSpace;
      float movedWidth = 0;
      for (size_t k = from; k < i; ++k) movedWidth += pieces[k].advance * scale;
      lines.push_back({from, i - from, movedWidth});
      lastSpace = 0;
    }
    lines.back().width += advance;
    ++lines.back().count;
  }
  for (Line& line : lines) {
    if (look.alignX == AlignX::Centre) Trim(line);
    for (size_t i = line.first; i < line.first + line.count; ++i)
      if (pieces[i].face != icons)
        line.heightInLines = std::max(line.heightInLines, pieces[i].size * scale / letterSize);
  }
}

float TextLayout::Height() const {
  float height = 0;
  for (const Line& line : lines) height += line.heightInLines * lineHeight;
  return height;
}

// Removes spaces at both ends of a line, which would push the text aside.
void TextLayout::Trim(Line& line) const {
  for (; line.count && pieces[line.first + line.count - 1].blank; --line.count)
    line.width -= pieces[line.first + line.count - 1].advance * scale;
  for (; line.count && pieces[line.first].blank; --line.count, ++line.first)
    line.width -= pieces[line.first].advance * scale;
}

void TextLayout::Shorten(Line& line, float width) {
  if (!line.count || line.ellipsis) return;
  Piece ellipsis = pieces[line.first];
  const float ellipsisWidth = Atlas::Advance(ellipsis.face, ellipsisCode, ellipsis.size) * scale;
  ellipsis.code = ellipsisCode;
  ellipsis.advance = ellipsisWidth / scale;
  ellipsis.blank = false;
  for (; line.count > 1; --line.count) {
    const Piece& last = pieces[line.first + line.count - 1];
    if (line.width + ellipsisWidth <= width && !last.blank) break;
    line.width -= last.advance * scale;
  }
  line.ellipsis = ellipsis;
  line.width += ellipsisWidth;
}

// Distributes the text evenly over the lines if the last one would be very short.
void TextLayout::Balance() {
  constexpr float tooShort = 0.4f, step = 0.95f;  // fractions of the longest line
  const size_t count = lines.size();
  const float widest = Size().x;
  if (count < 2 || lines.back().width >= tooShort * widest) return;
  const auto fits = [&](float tried) {
    Break(tried);
    return lines.size() == count && Size().x <= tried;
  };
  float width = room.x;
  for (float tried = step * widest; fits(tried); tried *= step) width = tried;
  Break(width);
}

void TextLayout::DropLines() {
  const size_t fit = std::max(size_t(1), size_t((room.y + heightTolerance) / lineHeight));
  if (lines.size() <= fit) return;
  lines.resize(fit);
  Shorten(lines.back(), room.x);
}

void TextLayout::Set(const std::string& newWords, const TextLook& newLook, vec2 newRoom) {
  if (newRoom == room && newWords == words && newLook == look && layoutLanguage == language) return;
  words = newWords;
  look = newLook;
  room = newRoom;
  layoutLanguage = language;
  const TextStyle& style = TextStyle::Named(look.style);
  face = style.face;
  const float fullSize = look.fontSize > 0 ? look.fontSize : style.size;
  letterSize = fullSize;
  Parse();
  constexpr float step = 0.94f;  // by which the text shrinks until it fits
  for (scale = 1;; scale *= step) {
    letterSize = fullSize * scale;
    lineHeight = style.line * letterSize / style.size;
    Break(room.x);
    const vec2 size = Size();
    const bool fits = size.x <= room.x + widthTolerance && (!look.wrap || size.y <= room.y + heightTolerance);
    if (fits || look.smallest <= 0 || letterSize * step < look.smallest) break;
  }
  if (look.wrap && look.alignX == AlignX::Centre) Balance();
  if (lines.size() > 1 && !language.font.empty()) {
    // Scripts with marks above and below their letters need more space than headings have between their lines.
    constexpr float lineSpacing = 1.4f;  // from line to line, as a multiple of the letter size
    lineHeight = std::max(lineHeight, std::min(lineSpacing * letterSize, room.y / float(lines.size())));
  }
  if (!look.ellipsis) return;
  if (look.wrap) DropLines();
  for (Line& line : lines)
    if (line.width > room.x + widthTolerance) Shorten(line, room.x + widthTolerance);
}

vec2 TextLayout::Size() const {
  float widest = 0;
  for (const Line& line : lines) widest = std::max(widest, line.width);
  return {widest, Height()};
}

template <class F>
void TextLayout::EachPiece(F&& visit) const {
  const float capHeight = Atlas::CapHeight(face, letterSize), height = Height();
  float top = (room.y + height) / 2;
  if (look.alignY == AlignY::Top) top = room.y;
  if (look.alignY == AlignY::Bottom) top = height;
  for (const Line& line : lines) {
    // Labels are centred on the height of their capitals, not on the line box.
    const float capitals = capHeight * line.heightInLines, y = top - line.heightInLines * lineHeight / 2 - capitals / 2;
    top -= line.heightInLines * lineHeight;
    float x = (room.x - line.width) * FractionBefore(look.alignX);
    const auto visitNext = [&](const Piece& piece) {
      visit(piece, vec2(x, y), capitals);
      x += piece.advance * scale;
    };
    for (size_t k = line.first; k < line.first + line.count; ++k) visitNext(pieces[k]);
    if (line.ellipsis) visitNext(*line.ellipsis);
  }
}

void TextLayout::Draw(const Brush& brush, vec2 low, Colour colour, Colour bottom, float shadowOffset) const {
  EachPiece([&](const Piece& piece, vec2 offset, float capitals) {
    const vec2 position = low + offset - vec2(0, shadowOffset);
    // Dark texts are on bright buttons, on which coloured signs could hardly be seen.
    const bool isOnBright = piece.face == icons && std::max({colour.r, colour.g, colour.b}) < 0.25f;
    // A lowered copy is the shadow, which has one colour.
    const bool hasOwnColour = piece.colour && shadowOffset == 0 && !isOnBright;
    const Colour upper = hasOwnColour ? piece.colour->WithAlpha(piece.colour->a * colour.a) : colour;
    if (!piece.blank)
      brush.Letter(position - vec2(0, piece.face == icons ? piece.size * scale * iconDrop : 0) + piece.shift * scale,
                   piece.face, piece.code, piece.size * scale, hasOwnColour ? upper : bottom, upper);
    const auto line = [&](float from, float to) {  // above the baseline, as fractions of the height of capitals
      brush.Box(position + vec2(0, capitals * from), position + vec2(piece.advance * scale, capitals * to), 0, upper);
    };
    if (piece.struck) line(0.42f, 0.52f);
    if (piece.link) line(-0.22f, -0.14f);
  });
}

std::string TextLayout::LinkAt(vec2 position) const {
  size_t found = 0;
  if (!links.empty())
    EachPiece([&](const Piece& piece, vec2 baseline, float capitals) {
      const vec2 from = position - baseline;
      if (from.x >= 0 && from.x < piece.advance * scale && std::abs(from.y - capitals / 2) <= lineHeight / 2)
        found = piece.link;
    });
  return found ? links[found - 1] : "";
}

}  // namespace engine
