#include "engine/interface/Text.h"

#include "engine/interface/Atlas.h"

namespace engine {

REGISTER(Text)

namespace {

const TextStyle& StyleNamed(const std::string& name) {
  static const TextStyle plain;
  const auto found = Theme::Get().styles.find(name);
  return found == Theme::Get().styles.end() ? plain : found->second;
}

}  // namespace

void Text::SetWords(const std::string& text) { words = text; }

std::vector<Text::Piece> Text::Parse() const {
  struct Look {
    std::string tag;
    TextStyle style;
    Colour colour;
    bool own = false, struck = false, together = false;
  };
  const TextStyle& base = StyleNamed(style);
  std::vector<Look> looks{{"", base, colour}};
  if (fontSize > 0) looks[0].style.line *= fontSize / base.size, looks[0].style.size = fontSize;
  std::vector<Piece> pieces;
  const std::string text = Words();
  const auto add = [&](uint32_t code, const std::string& face, float letter, float spacing) {
    const Look& look = looks.back();
    pieces.push_back({code, face, letter, Atlas::Advance(face, code, letter) + spacing * letter, look.colour, look.own,
                      look.struck, code == ' ', false, look.together});
  };
  for (size_t at = 0; at < text.size();) {
    const size_t end = rich && text[at] == '<' ? text.find('>', at) : std::string::npos;
    if (end != std::string::npos) {
      std::string tag = text.substr(at + 1, end - at - 1), value;
      if (const size_t equals = tag.find('='); equals != std::string::npos) {
        value = tag.substr(equals + 1);
        tag.resize(equals);
        std::erase(value, '"');
      }
      Look look = looks.back();
      look.tag = tag;
      bool known = true, opens = true;
      if (tag == "b")
        look.style.face = "bold";
      else if (tag == "i")
        look.style.face = "display";
      else if (tag == "s")
        look.struck = true;
      else if (tag == "nobr")
        look.together = true;
      else if (tag == "color") {
        known = Guard("[Text]", [&] { look.colour = Theme::ColourNamed(value); });
        look.own = true;
      } else if (tag == "size")
        look.style.size =
            std::strtof(value.c_str(), nullptr) * (value.ends_with('%') ? looks.back().style.size / 100 : 1);
      else if (tag == "font")
        look.style.face = value;
      else if (tag == "style")
        look.style = StyleNamed(value);
      else if (tag == "br") {
        pieces.push_back({'\n', "", 0, 0, {}, false, false, true, true, false});
        opens = false;
      } else if (tag == "sprite") {
        if (const uint32_t code = Theme::Icon(value.substr(0, value.find(' '))))
          add(code, "icons", look.style.size * 1.1f, 0);
        opens = false;
      } else if (tag.starts_with('/')) {
        opens = false;
        known = looks.size() > 1 && looks.back().tag == tag.substr(1);
        if (known) looks.pop_back();
      } else
        known = false;
      if (known) {
        if (opens) looks.push_back(look);
        at = end + 1;
        continue;
      }
    }
    uint32_t code = NextCode(text, at);
    if (code == '\n') {
      pieces.push_back({'\n', "", 0, 0, {}, false, false, true, true, false});
      continue;
    }
    const TextStyle& s = looks.back().style;
    if (s.capitals && code < 128) code = uint32_t(std::toupper(int(code)));
    add(code, s.face, s.size, s.spacing);
  }
  return pieces;
}

std::vector<Text::Line> Text::Break(std::vector<Piece>& pieces, float scale, float width) const {
  std::vector<Line> lines{{0, 0, 0}};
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
    if (pieces[i].blank && !pieces[i].together) blank = i, blankWidth = line.width;
    if (wrap && line.width + advance > width && line.count && !pieces[i].blank && blank > line.first) {
      const size_t from = blank + 1;
      line.count = blank - line.first, line.width = blankWidth;
      float moved = 0;
      for (size_t k = from; k < i; ++k) moved += pieces[k].advance * scale;
      lines.push_back({from, i - from, moved});
      blank = 0;
    }
    lines.back().width += advance, ++lines.back().count;
  }
  return lines;
}

const Text::Layout& Text::GetLayout() const {
  const vec2 room = GetRect().Extent();
  std::string key = fmt::format("{}|{}|{}|{}|{}|{}|{}|{}|{}", Words(), style, fontSize, smallest, wrap, ellipsis, rich,
                                room.x, room.y);
  if (key == laidOut) return layout;
  laidOut = std::move(key);
  layout.pieces = Parse();
  const TextStyle& base = StyleNamed(style);
  const float letter = fontSize > 0 ? fontSize : base.size;
  for (layout.scale = 1;; layout.scale *= 0.94f) {
    layout.lineHeight = base.line * letter / base.size * layout.scale;
    layout.lines = Break(layout.pieces, layout.scale, room.x);
    float widest = 0;
    for (const Line& line : layout.lines) widest = std::max(widest, line.width);
    const bool fits =
        widest <= room.x + 0.5f && (!wrap || float(layout.lines.size()) * layout.lineHeight <= room.y + 1);
    if (fits || smallest <= 0 || letter * layout.scale * 0.94f < smallest) break;
  }
  if (ellipsis)
    for (Line& line : layout.lines) {
      if (line.width <= room.x || !line.count) continue;
      const Piece last = layout.pieces[line.first];
      const float dots = Atlas::Advance(last.face, 0x2026, last.size) * layout.scale;
      while (line.count && line.width + dots > room.x)
        line.width -= layout.pieces[line.first + --line.count].advance * layout.scale;
      layout.pieces[line.first + line.count].code = 0x2026, layout.pieces[line.first + line.count].blank = false;
      line.width += dots, ++line.count;
    }
  return layout;
}

vec2 Text::Preferred() const {
  const Layout& l = GetLayout();
  float widest = 0;
  for (const Line& line : l.lines) widest = std::max(widest, line.width);
  return {widest, float(l.lines.size()) * l.lineHeight};
}
int Text::Lines() const { return int(GetLayout().lines.size()); }

void Text::Draw(const Brush& brush) {
  const Layout& l = GetLayout();
  const vec2 low = GetRect().Low(), room = GetRect().Extent();
  const TextStyle& base = StyleNamed(style);
  const float letter = (fontSize > 0 ? fontSize : base.size) * l.scale,
              capitals = Atlas::Measure(base.face, letter).capitals;
  const float height = float(l.lines.size()) * l.lineHeight;
  const float top = alignY == AlignY::Top      ? low.y + room.y
                    : alignY == AlignY::Bottom ? low.y + height
                                               : low.y + (room.y + height) / 2;
  for (int pass = shadow > 0 ? 0 : 1; pass < 2; ++pass)
    for (size_t i = 0; i < l.lines.size(); ++i) {
      const Line& line = l.lines[i];
      // Labels are centred on the height of their capitals, not on the line box.
      const float y = top - (float(i) + 0.5f) * l.lineHeight - capitals / 2 - (pass ? 0 : shadow);
      float x = low.x + (alignX == AlignX::Left ? 0 : (room.x - line.width) * (alignX == AlignX::Centre ? 0.5f : 1));
      for (size_t k = line.first; k < line.first + line.count; ++k) {
        const Piece& piece = l.pieces[k];
        const Colour own = piece.ownColour ? piece.colour : Colour(colour);
        const Colour upper = pass ? own : Colour{0, 0, 0, own.a * 0.5f},
                     foot = pass && lower && !piece.ownColour ? Colour(*lower) : upper;
        if (!piece.blank)
          brush.Letter({x, y - (piece.face == "icons" ? piece.size * l.scale * 0.14f : 0)}, piece.face, piece.code,
                       piece.size * l.scale, foot, upper);
        if (piece.struck)
          brush.Box({x, y + capitals * 0.42f}, {x + piece.advance * l.scale, y + capitals * 0.52f}, 0, upper, upper);
        x += piece.advance * l.scale;
      }
    }
}

}  // namespace engine
