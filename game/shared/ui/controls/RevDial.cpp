#include "game/shared/ui/controls/RevDial.h"

REGISTER(RevDial)

void RevDial::Draw(const Brush& brush) {
  constexpr int bars = 36;
  constexpr float halfWidth = 0.055f, length = 0.16f;  // fractions of the radius
  const vec2 size = GetRect().Extent(), centre = GetRect().Low() + size * 0.5f;
  const float radius = std::min(size.x, size.y) * 0.5f;
  for (int i = 0; i < bars; ++i) {
    const float position = Lerp(first, last, float(i) / float(bars - 1));
    Brush turned = brush;
    turned.toPixels =
        glm::rotate(glm::translate(brush.toPixels, vec3(centre, 0)), glm::radians(180 - 360 * position), vec3(0, 0, 1));
    const Tint& litTint = position > highFrom ? high : lit;
    const Colour colour = position > amount ? dark : litTint;
    turned.Box({-halfWidth * radius, radius * (1 - length)}, {halfWidth * radius, radius}, halfWidth * radius, colour);
  }
}
