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
  std::optional<Tint> lower;  // colour at the bottom of the letters; if empty, there is no gradient
  AlignX alignX = AlignX::Left;
  AlignY alignY = AlignY::Middle;
  bool rich = true;                          // interprets tags
  bool wrap = false;                         // breaks lines that are too long
  bool ellipsis = false;                     // shortens a text that doesn't fit, with "…"
  float smallest = 0;                        // font size down to which the text shrinks to fit; 0 = never shrinks
  float fontSize = 0;                        // replaces the font size of the style; 0 = doesn't
  float shadow = 0;                          // how far the shadow is shifted down; 0 = no shadow
  bool fitWidth = false, fitHeight = false;  // resizes its rectangle to the text

  // Subclasses can translate the text here.
  virtual std::string Words() const { return words; }
  virtual void SetWords(const std::string& text) { words = text; }

  vec2 Preferred() const { return GetLayout().Size(); }  // the size that the text needs
  int Lines() const { return GetLayout().Lines(); }
  std::string LinkAt(vec2 pixel) const { return GetLayout().LinkAt(FromPixels(pixel)); }  // empty if there is none
  // Applies fitWidth and fitHeight. Called by the layout.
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

// Ignores null, since a screen may leave out this text.
inline void SetText(const Ref<Text>& text, const std::string& words) {
  if (text) text->SetWords(words);
}

}  // namespace engine
