#include "game/driving/progression/crates/SoftLight.h"

REGISTER(SoftLight)

void SoftLight::Draw(const Brush& brush) {
  const vec2 low = GetRect().Low(), size = GetRect().Extent();
  const float radius = std::min(size.x, size.y) * 0.5f, fade = radius * share;
  brush.Shadow(low + fade, low + size - fade, radius - fade, fade * 2, colour);
}
