#include "game/driving/progression/crates/SoftLight.h"

REGISTER(SoftLight)

void SoftLight::Draw(const Brush& brush) {
  const vec2 low = GetRect().Low(), size = GetRect().Extent();
  const float fade = std::min(size.x, size.y) * 0.5f * share;
  brush.Shadow(low + fade, low + size - fade, std::min(size.x, size.y) * 0.5f - fade, fade * 2, colour);
}
