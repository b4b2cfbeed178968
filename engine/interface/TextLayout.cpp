#include "engine/interface/TextLayout.h"

#include "engine/base/Format.h"
#include "engine/interface/Atlas.h"

namespace engine {
namespace {

constexpr float iconSize = 1.1f, iconDrop = 0.14f;  // of the letters beside it
const std::string icons = "icons", plainFace = "text";
constexpr float overWide = 0.5f, overHigh = 1;  // units by which words may stick out and still fit
constexpr uint32_t dot = 0x25CF;      // "●", the mark before what is live: no face has it, so it is drawn as an icon
constexpr uint32_t cutHere = 0x2026;  // "…"
constexpr uint32_t common = 0x180;    // every face of the styles has the letters before this one, see content_test.cpp

struct Tagged {  // what holds from a tag to its end
  std::string tag;
  TextStyle style;
  std::optional<Colour> colour, material;  // a material tints the colours inside it
  bool struck = false, together = false;
  size_t link = 0;

  std::optional<Colour> Ink() const {
    if (!material || !colour) return material ? material : colour;
    return Colour{colour->r * material->r, colour->g * material->g, colour->b * material->b, colour->a * material->a};
  }
};

// Whether there is such a tag; what it changes goes into `now`.
bool Apply(const std::string& tag, const std::string& value, Tagged& now) {
  const auto colour = [&](const std::string& name) {
    const std::optional<Colour> found = Theme::FindColour(name);
    if (found) now.colour = found;
    return found.has_value();
  };
  if (tag == "color") return colour(value);
  if (tag == "style" && !Theme::Get().styles.contains(value)) return colour(value);  // texts name colours so, too
  if (tag == "font" && !Theme::Get().faces.contains(value)) return false;
  const float number = std::strtof(value.c_str(), nullptr);
  if (tag == "size" && !(number > 0)) return false;

  if (tag == "b")
    now.style.face = now.style.face == "display" ? "display" : "bold";
  else if (tag == "i")
    now.style.face = "display";
  else if (tag == "s")
    now.struck = true;
  else if (tag == "nobr")
    now.together = true;
  else if (tag == "font")
    now.style.face = value;
  else if (tag == "size")
    now.style.size = value.ends_with('%') ? now.style.size * number / 100 : number;
  else if (tag == "style")
    now.style = TextStyle::Named(value);
  else
    return false;
  return true;
}

// "<name=value>", or "<font=value material=value>"
struct Tag {
  std::string name, value;
  size_t end;  // behind it
  std::string material = {};
};
std::optional<Tag> TagAt(const std::string& words, size_t at) {
  const size_t end = words[at] == '<' ? words.find('>', at) : std::string::npos;
  if (end == std::string::npos) return {};
  Tag tag{words.substr(at + 1, end - at - 1), "", end + 1};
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

// The face of another font that a letter is set in: of the one that the language prefers, or, when the style's face
// lacks the letter, of any that has it. None when it stays with the style.
const std::string* OtherFace(const std::string& face, uint32_t code) {
  const auto in = [&](const Font& font) {
    const std::string* other = Lookup(font.faces, face);
    return other && code >= font.first && Atlas::Has(*other, code) ? other : nullptr;
  };
  const auto& fonts = Theme::Get().fonts;
  if (const Font* own = Lookup(fonts, TextLayout::language.font))
    if (const std::string* found = in(*own)) return found;
  if (code < common || Atlas::Has(face, code)) return nullptr;
  for (const auto& [name, font] : fonts)
    if (const std::string* found = in(font)) return found;
  return nullptr;
}

}  // namespace

void TextLayout::Parse() {
  pieces.clear();
  links.clear();
  std::vector<Tagged> open{{"", TextStyle::Named(look.style), {}}};
  open[0].style.size = letter;
  const auto add = [&](uint32_t code, std::string letterFace, float size, std::optional<Colour> colour) {
    const std::string* other = code == ' ' || letterFace == icons ? nullptr : OtherFace(letterFace, code);
    if (other) letterFace = *other;
    const Tagged& now = open.back();
    const float advance = Atlas::Advance(letterFace, code, size) + now.style.spacing * size;
    pieces.push_back({.code = code,
                      .face = letterFace,
                      .size = size,
                      .advance = advance,
                      .colour = colour,
                      .struck = now.struck,
                      .blank = code == ' ',
                      .together = now.together,
                      .joins = other != nullptr,
                      .link = now.link});
  };
  const auto newLine = [&] {
    Piece end;
    end.blank = end.newLine = true;
    pieces.push_back(end);
  };
  const auto follow = [&](const Tag& tag) {  // false: it is no tag, but part of the text
    Tagged now = open.back();
    now.tag = tag.name;
    if (tag.name == "br") {
      newLine();
    } else if (tag.name == "sprite") {
      const Sign sprite = Theme::SignNamed(tag.value);
      if (sprite.code) add(sprite.code, icons, now.style.size * iconSize, sprite.colour ? sprite.colour : now.Ink());
    } else if (tag.name.starts_with('/')) {
      if (open.size() < 2 || open.back().tag != tag.name.substr(1)) return false;
      open.pop_back();
    } else if (tag.name == "link") {
      links.push_back(tag.value);
      now.link = links.size();
      open.push_back(now);
    } else {
      if (!Apply(tag.name, tag.value, now)) return false;
      if (const Colour* material = Lookup(Theme::Get().materials, tag.material)) now.material = *material;
      open.push_back(now);
    }
    return true;
  };
  for (size_t at = 0; at < words.size();) {
    if (const auto tag = look.rich ? TagAt(words, at) : std::nullopt; tag && follow(*tag)) {
      at = tag->end;
      continue;
    }
    const uint32_t code = NextCode(words, at);
    if (code == '\r') continue;
    if (code == '\n') {
      newLine();
      continue;
    }
    const bool startsLine = !pieces.empty() && pieces.back().newLine;
    if (look.rich && startsLine && code == ' ') continue;  // it would push the line out of place
    const TextStyle& style = open.back().style;
    if (code == dot)
      add(Theme::Icon("dot"), icons, style.size, open.back().Ink());
    else
      add(style.capitals ? Capital(code) : code, language.bold ? style.face : plainFace, style.size, open.back().Ink());
  }
  JoinLetters();
}

// The letters of some scripts change each other's shapes within a word.
void TextLayout::JoinLetters() {
  if (std::none_of(pieces.begin(), pieces.end(), [](const Piece& piece) { return piece.joins; })) return;
  std::vector<Piece> joined;
  for (size_t i = 0; i < pieces.size();) {
    const Piece first = pieces[i];
    const auto goesOn = [&](const Piece& next) {
      return next.joins && next.face == first.face && next.size == first.size && next.colour == first.colour &&
             next.link == first.link;
    };
    std::vector<uint32_t> word;
    while (i < pieces.size() && goesOn(pieces[i])) word.push_back(pieces[i++].code);
    if (word.empty()) {
      joined.push_back(pieces[i++]);
      continue;
    }
    for (const Atlas::Shape& shape : Atlas::Join(first.face, word)) {
      joined.push_back(first);
      joined.back().code = shape.code;
      joined.back().advance = shape.advance * first.size;
      joined.back().shift = shape.shift * first.size;
    }
  }
  pieces = std::move(joined);
}

void TextLayout::Break(float width) {
  lines.assign(1, {0, 0, 0});
  size_t blank = 0;
  float blankWidth = 0;
  for (size_t i = 0; i < pieces.size(); ++i) {
    Line& line = lines.back();
    if (pieces[i].newLine) {
      lines.push_back({i + 1, 0, 0});
      blank = 0;
      continue;
    }
    const float advance = pieces[i].advance * scale;
    if (pieces[i].blank && !pieces[i].together) {
      blank = i;
      blankWidth = line.width;
    }
    if (look.wrap && line.width + advance > width && line.count && !pieces[i].blank && blank > line.first) {
      const size_t from = blank + 1;
      line.count = blank - line.first;
      line.width = blankWidth;
      float moved = 0;
      for (size_t k = from; k < i; ++k) moved += pieces[k].advance * scale;
      lines.push_back({from, i - from, moved});
      blank = 0;
    }
    lines.back().width += advance;
    ++lines.back().count;
  }
  for (Line& line : lines) {
    if (look.alignX == AlignX::Centre) Trim(line);
    for (size_t i = line.first; i < line.first + line.count; ++i)
      if (pieces[i].face != icons) line.tall = std::max(line.tall, pieces[i].size * scale / letter);
  }
}

float TextLayout::Height() const {
  float height = 0;
  for (const Line& line : lines) height += line.tall * lineHeight;
  return height;
}

// Blanks at the ends of a line would push its words aside.
void TextLayout::Trim(Line& line) const {
  const auto drop = [&](size_t piece) {
    if (!line.count || !pieces[piece].blank) return false;
    line.width -= pieces[piece].advance * scale;
    --line.count;
    return true;
  };
  while (drop(line.first + line.count - 1)) continue;
  while (drop(line.first)) ++line.first;
}

void TextLayout::Cut(Line& line, float width, bool always) {
  if ((line.width <= width && !always) || !line.count) return;
  const Piece first = pieces[line.first];
  const float dots = Atlas::Advance(first.face, cutHere, first.size) * scale;
  const auto last = [&]() -> Piece& { return pieces[line.first + line.count - 1]; };
  while (line.count > 1 && (line.width + dots > width || last().blank)) {
    line.width -= last().advance * scale;
    --line.count;
  }
  // The dots take the place of the piece behind the last one that is left. It is not seen any more: it was cut off just
  // now, or it is the blank or the end of the line.
  if (line.first + line.count == pieces.size()) pieces.emplace_back();
  Piece& end = pieces[line.first + line.count++];
  end = first;
  end.code = cutHere;
  end.advance = dots / scale;
  end.blank = false;
  line.width += dots;
}

// Below a full line a single word would look lost, so the lines share the words.
void TextLayout::Balance() {
  constexpr float lost = 0.4f, step = 0.95f;  // of the longest line
  const size_t count = lines.size();
  const float widest = Size().x;
  if (count < 2 || lines.back().width >= lost * widest) return;
  const auto fits = [&](float tried) {
    Break(tried);
    return lines.size() == count && Size().x <= tried;
  };
  float width = room.x;
  for (float tried = step * widest; fits(tried); tried *= step) width = tried;
  Break(width);
}

void TextLayout::CutBelow() {
  const size_t fit = std::max(size_t(1), size_t((room.y + overHigh) / lineHeight));
  if (lines.size() <= fit) return;
  lines.resize(fit);
  Cut(lines.back(), room.x, true);
}

void TextLayout::Set(const std::string& newWords, const TextLook& newLook, vec2 newRoom) {
  if (newRoom == room && newWords == words && newLook == look && setIn == language) return;
  words = newWords;
  look = newLook;
  room = newRoom;
  setIn = language;
  const TextStyle& style = TextStyle::Named(look.style);
  face = style.face;
  const float full = look.fontSize > 0 ? look.fontSize : style.size;
  letter = full;
  Parse();
  constexpr float step = 0.94f;  // in which words shrink until they fit
  for (scale = 1;; scale *= step) {
    letter = full * scale;
    lineHeight = style.line * letter / style.size;
    Break(room.x);
    float widest = 0;
    for (const Line& line : lines) widest = std::max(widest, line.width);
    const bool fits = widest <= room.x + overWide && (!look.wrap || Height() <= room.y + overHigh);
    if (fits || look.smallest <= 0 || letter * step < look.smallest) break;
  }
  if (look.wrap && look.alignX == AlignX::Centre) Balance();
  if (lines.size() > 1 && !language.font.empty()) {
    // Scripts with signs above and below their letters need more room than there is between the lines of a heading.
    constexpr float apart = 1.4f;  // from line to line, in sizes of a letter
    lineHeight = std::max(lineHeight, std::min(apart * letter, room.y / float(lines.size())));
  }
  if (!look.ellipsis) return;
  if (look.wrap) CutBelow();
  for (Line& line : lines) Cut(line, room.x + overWide, false);
}

vec2 TextLayout::Size() const {
  float widest = 0;
  for (const Line& line : lines) widest = std::max(widest, line.width);
  return {widest, Height()};
}

template <class F>
void TextLayout::EachPiece(F&& visit) const {
  const float usual = Atlas::Capitals(face, letter), height = Height();
  float top = look.alignY == AlignY::Top ? room.y : look.alignY == AlignY::Bottom ? height : (room.y + height) / 2;
  for (const Line& line : lines) {
    // Labels are centred on the height of their capitals, not on the line box.
    const float capitals = usual * line.tall, y = top - line.tall * lineHeight / 2 - capitals / 2;
    top -= line.tall * lineHeight;
    float x = (room.x - line.width) * ShareBefore(look.alignX);
    for (size_t k = line.first; k < line.first + line.count; ++k) {
      visit(pieces[k], vec2(x, y), capitals);
      x += pieces[k].advance * scale;
    }
  }
}

void TextLayout::Draw(const Brush& brush, vec2 low, Colour colour, Colour foot, float lower) const {
  EachPiece([&](const Piece& piece, vec2 place, float capitals) {
    const vec2 at = low + place - vec2(0, lower);
    const bool own = piece.colour && lower == 0;  // a lowered copy is the shadow, which has one colour
    const Colour upper = own ? piece.colour->WithAlpha(piece.colour->a * colour.a) : colour;
    if (!piece.blank)
      brush.Letter(at - vec2(0, piece.face == icons ? piece.size * scale * iconDrop : 0) + piece.shift * scale,
                   piece.face, piece.code, piece.size * scale, own ? upper : foot, upper);
    const auto line = [&](float from, float to) {  // heights above the foot, as shares of a capital
      brush.Box(at + vec2(0, capitals * from), at + vec2(piece.advance * scale, capitals * to), 0, upper);
    };
    if (piece.struck) line(0.42f, 0.52f);
    if (piece.link) line(-0.22f, -0.14f);
  });
}

std::string TextLayout::LinkAt(vec2 place) const {
  size_t found = 0;
  if (!links.empty())
    EachPiece([&](const Piece& piece, vec2 foot, float capitals) {
      const vec2 from = place - foot;
      if (from.x >= 0 && from.x < piece.advance * scale && std::abs(from.y - capitals / 2) <= lineHeight / 2)
        found = piece.link;
    });
  return found ? links[found - 1] : "";
}

}  // namespace engine
