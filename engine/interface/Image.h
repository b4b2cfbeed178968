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
  std::optional<Tint> lower;  // at the bottom; if empty, there is no gradient
  Tint border{Colour{1, 1, 1, 0}};
  float borderWidth = 1, radius = 0;
  float shadow = 0, shadowBlur = 0, shadowAlpha = 0;  // `shadow`: how far it is shifted down
  float amount = 1;
  Fill fill = Fill::Whole;
  bool grey = false;
  bool keepShape = false;  // fits a picture into the rectangle instead of stretching it
  float slice = 0;         // pixels at the edges of the picture that aren't stretched
  float perUnit = 1;       // pixels of these edges per canvas unit
  float solidFrom = 0;     // the pointer passes through where the picture's alpha is lower

  void Draw(const Brush& brush) override;
  bool SolidAt(vec2 place) const override;
  MEMBERS(Image, Widget, picture, icon, colour, lower, border, borderWidth, radius, shadow, shadowBlur, shadowAlpha,
          amount, fill, grey, keepShape, slice, perUnit, solidFrom)

 private:
  Box DrawnBox() const;
  void DrawPicture(const Brush& brush, vec2 low, vec2 high, vec2 from, vec2 to) const;
};

}  // namespace engine
