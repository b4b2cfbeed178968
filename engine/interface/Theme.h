#pragma once
#include "engine/base/Members.h"

namespace engine {

struct TextStyle {
  std::string face = "text";
  float size = 24;    // canvas units
  float line = 34;    // height of a line in canvas units
  float spacing = 0;  // extra space between letters, in em
  bool capitals = false;
  static const TextStyle& Named(const std::string& name);  // the default style if unknown
};
FIELDS(TextStyle, face, size, line, spacing, capitals)

struct FontFace {
  std::string file;
  float size = 1;    // scales the letters
  float width = 1;   // scales only their width
  float bolder = 0;  // extra stroke width, in em
  float slant = 0;   // how far a letter leans, as a fraction of its height
};
FIELDS(FontFace, file, size, width, bolder, slant)

// A font for another script, or one that a language prefers.
struct Font {
  uint32_t first = 0;                          // letters below this code point use the font of the style
  OrderedMap<std::string, std::string> faces;  // for each face of the styles, the one used instead
};
FIELDS(Font, first, faces)

// The look of one kind of button.
struct ButtonLook {
  // `lip`: the edge that shows below a raised button; transparent = the button is flat.
  Colour top, bottom, lip{0, 0, 0, 0}, border{1, 1, 1, 0.16f}, text;
  std::optional<Colour> held;                  // while pressed
  std::string chosen = "chosen", off = "off";  // the looks while chosen and while disabled
  float borderWidth = 1;                       // canvas units
  float shadow = 6;                            // how far the shadow is below the button, in canvas units
  float blur = 16;                             // of the shadow, in canvas units
  float shadowAlpha = 0.30f;
  static const ButtonLook& Named(const std::string& name);  // the default look if unknown
};
FIELDS(ButtonLook, top, bottom, lip, border, text, held, chosen, off, borderWidth, shadow, blur, shadowAlpha)

// An icon inside a text, with its own colour if it has one.
struct Sign {
  std::string icon;
  std::optional<Colour> colour;
  uint32_t code = 0;  // code point of the icon; 0 if unknown
};
FIELDS(Sign, icon, colour)

// Colours, typography and measurements of the whole UI: content/theme/theme.json.
struct Theme {
  OrderedMap<std::string, Colour> colours;
  OrderedMap<std::string, FontFace> faces;
  OrderedMap<std::string, Colour> materials;  // tints for texts
  OrderedMap<std::string, Font> fonts;
  OrderedMap<std::string, TextStyle> styles;
  OrderedMap<std::string, ButtonLook> buttons;
  OrderedMap<std::string, std::string> icons;         // code points of the icon face, hexadecimal
  OrderedMap<std::string, Sign> signs;                // by the name in the text, or "SHEET NUMBER"
  static constexpr uint32_t shadowColour = 0x040810;  // also for dark edges that stay visible on bright backgrounds

  static const Theme& Get();
  static void AddFont(const std::string& name, const std::string& file);  // with a single face for all styles
  static Colour ColourNamed(const std::string& name);  // a name or "#RRGGBB"; throws if it is neither
  static std::optional<Colour> FindColour(const std::string& name);
  static std::string CodeOf(Colour colour);        // "#RRGGBB", as texts and ColourNamed() read it
  static uint32_t Icon(const std::string& name);   // 0 if unknown, which is logged
  static Sign SignNamed(const std::string& name);  // also finds icons
};
FIELDS(Theme, colours, faces, materials, fonts, styles, buttons, icons, signs)

// A colour in the JSON of the UI: a name of the theme, or a value.
struct Tint {
  Colour value{1, 1, 1, 1};
  Tint() = default;
  Tint(Colour value) : value(value) {}
  operator Colour() const { return value; }
  void ReadJson(const Json& json, ReadContext&);
  Json WriteJson() const { return WriteValue(value); }
};

}  // namespace engine
