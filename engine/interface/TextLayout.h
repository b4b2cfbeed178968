#pragma once
#include <optional>
#include <vector>

#include "engine/interface/Brush.h"
#include "engine/interface/Theme.h"

namespace engine {

enum class AlignX { Left, Centre, Right };
enum class AlignY { Bottom, Middle, Top };

// How much of the free room lies before the words: none, half or all of it. Both enums keep their order for it.
template <class Align>
constexpr float ShareBefore(Align align) {
  return float(align) / 2;
}

// How words are set.
struct TextLook {
  std::string style = "T2";
  AlignX alignX = AlignX::Left;
  AlignY alignY = AlignY::Middle;
  bool rich = true, wrap = false, ellipsis = false;
  float smallest = 0;  // shrinks to fit down to this size; 0: never
  float fontSize = 0;  // instead of the style's
  bool operator==(const TextLook&) const = default;
};

// What the player's language asks of all texts.
struct LanguageLook {
  std::string font;  // of the theme, for the letters that it has
  bool bold = true;
  bool operator==(const LanguageLook&) const = default;
};

// Words broken into lines for some room. Rich tags: <b> <i> <s> <color=…> <size=…> <br> <nobr> <font=…> <style=…>,
// <font=… material=…> for a tint of the theme, <link=ADDRESS>, and <sprite=NAME> for a sign of the theme.
class TextLayout {
 public:
  static inline LanguageLook language;

  void Set(const std::string& words, const TextLook& look, vec2 room);  // costs nothing when nothing changed
  vec2 Size() const;                                                    // that the words take
  int Lines() const { return int(lines.size()); }
  std::string LinkAt(vec2 place) const;  // from the lower left of the room; empty where there is none
  // Into the room that begins at `low`. `foot` is the colour at the foot of the letters. `lower` makes it the shadow:
  // so many units lower, and without the colours of tags.
  void Draw(const Brush& brush, vec2 low, Colour colour, Colour foot, float lower = 0) const;

 private:
  struct Piece {  // one letter or sign
    uint32_t code = 0;
    std::string face;
    float size = 0, advance = 0;
    std::optional<Colour> colour;
    bool struck = false, blank = false, newLine = false;
    bool together = false;  // a line does not end here: <nobr>
    bool joins = false;     // its shape may depend on its neighbours
    vec2 shift{0};
    size_t link = 0;  // 0: none
  };
  struct Line {
    size_t first, count;
    float width, tall = 1;  // its height, in usual lines
  };
  void Parse();
  void JoinLetters();
  void Break(float width);
  float Height() const;  // of all lines
  void Trim(Line& line) const;
  void Cut(Line& line, float width, bool always);  // ends it with dots
  void Balance();
  void CutBelow();  // lines for which there is no room
  template <class F>
  void EachPiece(F&& visit) const;  // with the place of its foot

  std::string words;
  TextLook look;
  LanguageLook setIn;
  vec2 room{-1};
  std::vector<Piece> pieces;
  std::vector<Line> lines;
  std::vector<std::string> links;
  float scale = 1;                   // by which the words shrink to fit: `pieces` keep their full sizes, `lines` don't
  float letter = 0, lineHeight = 0;  // shrunk, too: the size of a usual letter, and from line to line
  std::string face;
};

}  // namespace engine
