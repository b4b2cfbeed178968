#pragma once
#include "engine/interface/TextLayout.h"
#include "engine/interface/Widget.h"

namespace engine {

// Shows a text in a style of the theme. TextLayout lists the supported tags. Turn `rich` off for text that players have
// typed, to show tags as they are.
class Text : public Widget {
 public:
  std::string style = "T2";
  Tint colour;
  std::optional<Tint> lower;  // at the bottom of the letters
  AlignX alignX = AlignX::Left;
  AlignY alignY = AlignY::Middle;
  bool rich = true, wrap = false, ellipsis = false;
  float smallest = 0;                        // shrinks to fit, down to this size; 0 = never
  float fontSize = 0;                        // overrides that of the style
  float shadow = 0;                          // how far the shadow is shifted down
  bool fitWidth = false, fitHeight = false;  // resizes its rectangle to the text

  // Subclasses can translate the text here.
  virtual std::string Words() const { return words; }
  virtual void SetWords(const std::string& text) { words = text; }

  vec2 Preferred() const { return GetLayout().Size(); }  // the size that the text needs
  int Lines() const { return GetLayout().Lines(); }
  std::string LinkAt(vec2 pixel) const { return GetLayout().LinkAt(FromPixels(pixel)); }  // empty if there is none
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

inline void SetText(const Ref<Text>& text, const std::string& words) {  // a screen may do without this text
  if (text) text->SetWords(words);
}

}  // namespace engine
