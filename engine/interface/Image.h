#pragma once
#include "engine/draw/Texture.h"
#include "engine/interface/Theme.h"
#include "engine/interface/Widget.h"

namespace engine {

enum class Fill { Whole, Right, Up, Left, Down };  // which way a partly filled image grows

// A box with rounded corners, a picture, or an icon of the theme; plain or running from one colour to another.
class Image : public Widget {
 public:
  std::shared_ptr<Texture> picture;
  std::string icon;
  Tint colour;
  std::optional<Tint> lower;  // at the bottom; none: one colour
  Tint border{Colour{1, 1, 1, 0}};
  float borderWidth = 1, radius = 0;
  float shadow = 0, shadowBlur = 0, shadowAlpha = 0;  // `shadow`: how much lower it lies
  float amount = 1;
  Fill fill = Fill::Whole;
  bool grey = false;
  bool keepShape = false;  // a picture is not stretched, but as large as fits
  float slice = 0;         // pixels at a picture's edges that are not stretched
  float perUnit = 1;       // how many of these pixels a unit of the canvas holds
  float solidFrom = 0;     // where a picture's alpha is lower, the pointer goes through

  void Draw(const Brush& brush) override;
  bool SolidAt(vec2 place) const override;
  MEMBERS(Image, Widget, picture, icon, colour, lower, border, borderWidth, radius, shadow, shadowBlur, shadowAlpha,
          amount, fill, grey, keepShape, slice, perUnit, solidFrom)

 private:
  Box Lying() const;
  void DrawPicture(const Brush& brush, vec2 low, vec2 high, vec2 from, vec2 to) const;
};

}  // namespace engine
