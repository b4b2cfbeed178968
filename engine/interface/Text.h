#pragma once
#include "engine/interface/Canvas.h"

namespace engine {

enum class AlignX { Left, Centre, Right };
enum class AlignY { Bottom, Middle, Top };

// Words in a style of the theme. Rich tags: <b> <i> <s> <color=…> <size=…> <br> <nobr> <font=…> <style=…> and
// <sprite=NAME> for an icon; with `rich` off everything stands as it is, for what others typed.
class Text : public Widget {
 public:
  std::string style = "T2";
  Tint colour;
  std::optional<Tint> lower;  // colour at the foot of the letters
  AlignX alignX = AlignX::Left;
  AlignY alignY = AlignY::Middle;
  bool rich = true, wrap = false, ellipsis = false;
  float smallest = 0;  // shrinks to fit down to this size; 0: never
  float fontSize = 0;  // instead of the style's
  float shadow = 0;    // the same text behind it, this much lower

  // The words; a subclass may translate them on the way.
  virtual std::string Words() const { return words; }
  virtual void SetWords(const std::string& text);

  vec2 Preferred() const;  // the room it would like
  int Lines() const;

  void Draw(const Brush& brush) override;
  MEMBERS(Text, Widget, style, colour, lower, alignX, alignY, rich, wrap, ellipsis, smallest, fontSize, shadow, Words)

 protected:
  std::string words;

 private:
  struct Piece {  // one letter or icon
    uint32_t code;
    std::string face;
    float size, advance;
    Colour colour;
    bool ownColour, struck, blank, newLine, together;
  };
  struct Line {
    size_t first, count;
    float width;
  };
  struct Layout {
    std::vector<Piece> pieces;
    std::vector<Line> lines;
    float scale = 1, lineHeight = 0;
  };
  const Layout& GetLayout() const;
  std::vector<Piece> Parse() const;
  std::vector<Line> Break(std::vector<Piece>& pieces, float scale, float width) const;
  mutable Layout layout;
  mutable std::string laidOut;  // what the layout was made from
};

}  // namespace engine
