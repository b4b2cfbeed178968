#pragma once
#include "engine/interface/TextLayout.h"
#include "engine/interface/Widget.h"

namespace engine {

// Words in a style of the theme; TextLayout lists the tags that they may hold. With `rich` off they are shown as they
// are, for what players typed.
class Text : public Widget {
 public:
  std::string style = "T2";
  Tint colour;
  std::optional<Tint> lower;  // colour at the foot of the letters
  AlignX alignX = AlignX::Left;
  AlignY alignY = AlignY::Middle;
  bool rich = true, wrap = false, ellipsis = false;
  float smallest = 0;                        // shrinks to fit down to this size; 0: never
  float fontSize = 0;                        // instead of the style's
  float shadow = 0;                          // the same text behind it, this much lower
  bool fitWidth = false, fitHeight = false;  // its rectangle follows the words

  // The words; a subclass may translate them on the way.
  virtual std::string Words() const { return words; }
  virtual void SetWords(const std::string& text) { words = text; }

  vec2 Preferred() const { return GetLayout().Size(); }  // the room it would like
  int Lines() const { return GetLayout().Lines(); }
  std::string LinkAt(vec2 pixel) const { return GetLayout().LinkAt(FromPixels(pixel)); }  // empty where there is none
  void Fit();

  void Draw(const Brush& brush) override;
  MEMBERS(Text, Widget, style, colour, lower, alignX, alignY, rich, wrap, ellipsis, smallest, fontSize, shadow,
          fitWidth, fitHeight, Words)

 protected:
  std::string words;

 private:
  const TextLayout& GetLayout() const;
  mutable TextLayout layout;
};

inline void Write(const Ref<Text>& text, const std::string& words) {  // a screen may do without this text
  if (text) text->SetWords(words);
}

}  // namespace engine
