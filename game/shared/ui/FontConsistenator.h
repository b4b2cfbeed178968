#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// How texts of one kind look on all screens. Text properties that a style doesn't override stay as they are.
// Not used so far: texts name a style of the theme themselves.
struct FontStyleEntry {
  std::string name;
  std::string style;  // text style of the theme, which sets the font, bold and italics
  bool overrideFontSize = false;
  float fontSize = 36;
  bool overrideAutoSizeRange = false;  // long texts shrink, at most to `minFontSize`
  float minFontSize = 18, maxFontSize = 72;
  bool overrideColor = false;
  Tint color;
};
FIELDS(FontStyleEntry, name, style, overrideFontSize, fontSize, overrideAutoSizeRange, minFontSize, maxFontSize,
       overrideColor, color)

// The list of these styles: content/resources/FontConsistenator.json.
class FontConsistenator {
 public:
  static const FontConsistenator& Instance();  // throws if there is no list
  static bool Available();

  std::string fallbackStyle;  // the text style if an entry is missing or names none
  std::vector<FontStyleEntry> styles;

  const FontStyleEntry* GetStyle(const std::string& styleName) const;  // the first one with this name, or null
  std::vector<std::string> GetStyleNames() const;
  void Apply(Text& text, const std::string& styleName) const;

 private:
  static const FontConsistenator* Load();
};
FIELDS(FontConsistenator, fallbackStyle, styles)

// Applies one of these styles to the text of its object whenever it is enabled.
class FontStyleApplier : public Component {
 public:
  std::string styleName;
  bool ignore = false;

  void SetStyle(const std::string& name);
  void ApplyStyle();
  void OnEnable() override { ApplyStyle(); }
  MEMBERS(FontStyleApplier, Component, styleName, ignore, SetStyle)
};
