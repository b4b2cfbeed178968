#pragma once
#include <optional>
#include <vector>

#include "engine/interface/Brush.h"
#include "engine/interface/Theme.h"

namespace engine {

enum class AlignX { Left, Centre, Right };
enum class AlignY { Bottom, Middle, Top };

// The fraction of the free space before the text: 0, 0.5 or 1. Relies on the order of both enums.
template <class Align>
constexpr float FractionBefore(Align align) {
  return float(align) / 2;
}

// How a text is laid out.
struct TextLook {
  std::string style = "T2";
  AlignX alignX = AlignX::Left;
  AlignY alignY = AlignY::Middle;
  bool rich = true, wrap = false, ellipsis = false;  // see Text
  float smallest = 0;                                // shrinks to fit, down to this size; 0 = never
  float fontSize = 0;                                // overrides that of the style
  bool operator==(const TextLook&) const = default;
};

// Settings for all texts that depend on the player's language.
struct LanguageLook {
  std::string font;  // of the theme, for the letters that it has
  bool bold = true;
  bool operator==(const LanguageLook&) const = default;
};

// Lays out a text and draws it. Supported tags: <b> <i> <s> <br> <nobr> <color=…> <size=…> <style=…> <font=…>
// <link=ADDRESS>, <sprite=NAME> for a sign of the theme, and <font=… material=…> for a tint of the theme.
class TextLayout {
 public:
  static inline LanguageLook language;

  void Set(const std::string& words, const TextLook& look, vec2 room);  // does nothing if nothing has changed
  vec2 Size() const;                                                    // of the laid-out text
  int Lines() const { return int(lines.size()); }
  std::string LinkAt(vec2 position) const;  // relative to the lower left of the room; empty if there is none
  // `low` is the lower left of the room, and `bottom` the colour at the bottom of the letters. If `shadowOffset` isn't
  // 0, draws the shadow instead: that many units lower, and without the colours of tags.
  void Draw(const Brush& brush, vec2 low, Colour colour, Colour bottom, float shadowOffset = 0) const;

 private:
  struct Piece {  // one letter or icon
    uint32_t code = 0;
    std::string face;
    float size = 0, advance = 0;
    std::optional<Colour> colour;
    bool struck = false, blank = false, newLine = false;
    bool noBreak = false;       // no line break here: <nobr>
    bool needsShaping = false;  // its shape may depend on its neighbours
    vec2 shift{0};
    size_t link = 0;  // index into `links`, starting at 1; 0 = none
  };
  struct Line {
    size_t first, count;
    float width, heightInLines = 1;
    std::optional<Piece> ellipsis = {};  // at its end
  };
  void Parse();
  void ShapeLetters();
  void Break(float width);
  float Height() const;  // of all lines
  void Trim(Line& line) const;
  void Shorten(Line& line, float width);  // with an ellipsis
  void Balance();
  void DropLines();  // removes lines that don't fit
  template <class F>
  void EachPiece(F&& visit) const;  // with the position of its baseline and the height of capitals

  std::string words;
  TextLook look;
  LanguageLook layoutLanguage;
  vec2 room{-1};
  std::vector<Piece> pieces;
  std::vector<Line> lines;
  std::vector<std::string> links;
  float scale = 1;  // by which the text shrinks to fit: `pieces` keep their full sizes, `lines` don't
  float letterSize = 0, lineHeight = 0;  // of normal letters, after shrinking
  std::string face;                      // of normal letters
};

}  // namespace engine
