#include "game/driving/progression/crates/SoftLight.h"

REGISTER(SoftLight)
REGISTER(LightBeams)

void SoftLight::Draw(const Brush& brush) {
  const vec2 low = GetRect().Low(), size = GetRect().Extent();
  const float fade = std::min(size.x, size.y) * 0.5f * share;
  brush.Shadow(low + fade, low + size - fade, std::min(size.x, size.y) * 0.5f - fade, fade * 2, colour);
}

void LightBeams::Draw(const Brush& brush) {
  const vec2 middle = GetRect().Low() + GetRect().Extent() * 0.5f;
  const float length = GetRect().Extent().x * 0.5f, turned = float(Time::RealNow()) * speed;
  const Colour tint = colour, gone{tint.r, tint.g, tint.b, 0};
  for (int i = 0; i < count; ++i) {
    Brush beam = brush;
    beam.toPixels = glm::translate(beam.toPixels, vec3(middle, 0));
    beam.toPixels = glm::rotate(beam.toPixels, glm::radians(turned + 360.f * float(i) / float(count)), vec3(0, 0, 1));
    const float width = length * (i % 2 ? 0.1f : 0.16f);
    // Each beam grows wider on its way out, in steps that the fading hides.
    constexpr int steps = 90;
    for (int step = 0; step < steps; ++step) {
      const float from = float(step) / steps, to = float(step + 1) / steps, half = width * (from + 0.15f);
      beam.Box({-half, from * length}, {half, to * length}, 0, Lerp(tint, gone, from), Lerp(tint, gone, to));
    }
  }
}
