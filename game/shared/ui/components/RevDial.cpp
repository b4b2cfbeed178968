#include "game/shared/ui/components/RevDial.h"

REGISTER(RevDial)

void RevDial::Draw(const Brush& brush) {
  constexpr int bars = 36;
  constexpr float width = 0.055f, length = 0.16f;  // fractions of the radius
  const vec2 room = GetRect().Extent(), middle = GetRect().Low() + room * 0.5f;
  const float radius = std::min(room.x, room.y) * 0.5f;
  for (int i = 0; i < bars; ++i) {
    const float position = Lerp(first, last, float(i) / float(bars - 1));
    Brush turned = brush;
    turned.toPixels =
        glm::rotate(glm::translate(brush.toPixels, vec3(middle, 0)), glm::radians(180 - 360 * position), vec3(0, 0, 1));
    const Colour colour = position > amount ? dark : position > highFrom ? high : lit;
    turned.Box({-width * radius, radius * (1 - length)}, {width * radius, radius}, width * radius, colour);
  }
}
