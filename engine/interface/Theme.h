#pragma once
#include "engine/base/Members.h"

namespace engine {

struct TextStyle {
  std::string face = "text";
  float size = 24, line = 34, spacing = 0;  // canvas units; spacing in em
  bool capitals = false;
  static const TextStyle& Named(const std::string& name);  // the plain one when unknown
};
FIELDS(TextStyle, face, size, line, spacing, capitals)

struct FontFace {
  std::string file;
  float size = 1, width = 1;    // drawn this much larger; and this much narrower or wider
  float bolder = 0, slant = 0;  // wider strokes, in em; how far a letter leans for its height
};
FIELDS(FontFace, file, size, width, bolder, slant)

// The letters of another script, or those that a language prefers.
struct Font {
  uint32_t first = 0;                          // letters before this code point are left to the style
  OrderedMap<std::string, std::string> faces;  // for each face of the styles, the one used instead
};
FIELDS(Font, first, faces)

// How one kind of button looks.
struct ButtonLook {
  Colour top, bottom, lip{0, 0, 0, 0}, border{1, 1, 1, 0.16f}, text;
  std::optional<Colour> held;                  // while pressed
  std::string chosen = "chosen", off = "off";  // the looks while chosen, and while it does not answer
  float borderWidth = 1, shadow = 6, blur = 16, shadowAlpha = 0.30f;
  static const ButtonLook& Named(const std::string& name);  // the plain one when unknown
};
FIELDS(ButtonLook, top, bottom, lip, border, text, held, chosen, off, borderWidth, shadow, blur, shadowAlpha)

// A sign inside a text, in its own colour if it has one.
struct Sign {
  std::string icon;
  std::optional<Colour> colour;
  uint32_t code = 0;  // of the icon; 0 when unknown
};
FIELDS(Sign, icon, colour)

// Colours, type and measures of the whole interface: content/theme/theme.json.
struct Theme {
  OrderedMap<std::string, Colour> colours;
  OrderedMap<std::string, FontFace> faces;
  OrderedMap<std::string, Colour> materials;  // tints of letters
  OrderedMap<std::string, Font> fonts;
  OrderedMap<std::string, TextStyle> styles;
  OrderedMap<std::string, ButtonLook> buttons;
  OrderedMap<std::string, std::string> icons;         // code points of the icon face, hexadecimal
  OrderedMap<std::string, Sign> signs;                // by the name that texts give, or "SHEET NUMBER"
  static constexpr uint32_t shadowColour = 0x040810;  // also of dark edges that show on something bright

  static const Theme& Get();
  static void AddFont(const std::string& name, const std::string& file);  // one face for everything
  static Colour ColourNamed(const std::string& name);                     // or "#RRGGBB"; throws when it is neither
  static std::optional<Colour> FindColour(const std::string& name);
  static std::string CodeOf(Colour colour);        // "#RRGGBB", as texts and ColourNamed read it
  static uint32_t Icon(const std::string& name);   // 0, and logged, when unknown
  static Sign SignNamed(const std::string& name);  // or an icon
};
FIELDS(Theme, colours, faces, materials, fonts, styles, buttons, icons, signs)

// A colour in the texts of the interface: a name of the theme, or a value.
struct Tint {
  Colour value{1, 1, 1, 1};
  Tint() = default;
  Tint(Colour value) : value(value) {}
  operator Colour() const { return value; }
  void ReadJson(const Json& json, ReadContext&);
  Json WriteJson() const { return WriteValue(value); }
};

}  // namespace engine
