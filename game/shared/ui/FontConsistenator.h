#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// Not used so far: texts name a style of the theme themselves.

// How texts of one kind look on all screens. What a style does not name stays as the text has it.
struct FontStyleEntry {
  std::string name;
  std::string style;  // a text style of the theme: its face, and whether it is bold or slanted
  bool overrideFontSize = false;
  float fontSize = 36;
  bool overrideAutoSizeRange = false;  // it shrinks to fit
  float minFontSize = 18, maxFontSize = 72;
  bool overrideColor = false;
  Tint color;
};
FIELDS(FontStyleEntry, name, style, overrideFontSize, fontSize, overrideAutoSizeRange, minFontSize, maxFontSize,
       overrideColor, color)

// The table of these kinds: content resources/FontConsistenator.json.
class FontConsistenator {
 public:
  static const FontConsistenator& Instance();  // throws when there is no table
  static bool Available();

  std::string fallbackStyle;  // for texts whose style is not in the table, or names no face
  std::vector<FontStyleEntry> styles;

  const FontStyleEntry* GetStyle(const std::string& styleName) const;  // the first of that name, or none
  std::vector<std::string> GetStyleNames() const;
  void Apply(Text& text, const std::string& styleName) const;

 private:
  static const FontConsistenator* Load();
};
FIELDS(FontConsistenator, fallbackStyle, styles)

// Gives the text beside it one of these looks whenever it is switched on.
class FontStyleApplier : public Component {
 public:
  std::string styleName;
  bool ignore = false;

  void SetStyle(const std::string& name);
  void ApplyStyle();
  void OnEnable() override { ApplyStyle(); }
  MEMBERS(FontStyleApplier, Component, styleName, ignore, SetStyle)
};
