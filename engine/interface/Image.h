#pragma once
#include "engine/draw/Texture.h"
#include "engine/interface/Theme.h"
#include "engine/interface/Widget.h"

namespace engine {

enum class Fill { Whole, Right, Up, Left, Down };  // direction in which a partly filled image grows

// Shows a rounded box, a picture or an icon of the theme, in one colour or with a vertical gradient.
class Image : public Widget {
 public:
  std::shared_ptr<Texture> picture;
  std::string icon;
  Tint colour;
  std::optional<Tint> lower;  // colour at the bottom; if empty, there is no gradient
  Tint border{Colour{1, 1, 1, 0}};
  float borderWidth = 1;
  float radius = 0;  // of the corners
  float shadow = 0;  // how far the shadow is shifted down
  float shadowBlur = 0;
  float shadowAlpha = 0;  // 0 = no shadow
  // Fraction that is shown, unless `fill` is Whole. Icons are always shown whole.
  float amount = 1;
  Fill fill = Fill::Whole;
  bool grey = false;
  bool keepShape = false;  // fits a picture into the rectangle instead of stretching it
  float slice = 0;         // width of the edges that aren't stretched (nine-slice), in pixels of the picture
  float perUnit = 1;       // pixels of the picture per canvas unit, in these edges
  float solidFrom = 0;     // lowest alpha at which the picture blocks the pointer; 0 = blocks it everywhere

  void Draw(const Brush& brush) override;
  bool SolidAt(vec2 position) const override;
  MEMBERS(Image, Widget, picture, icon, colour, lower, border, borderWidth, radius, shadow, shadowBlur, shadowAlpha,
          amount, fill, grey, keepShape, slice, perUnit, solidFrom)

 private:
  Box DrawnBox() const;
  void DrawPicture(const Brush& brush, vec2 low, vec2 high, vec2 from, vec2 to) const;
};

}  // namespace engine
