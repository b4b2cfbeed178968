#include "game/cards/store/chests/RunningLamps.h"

REGISTER(RunningLamps)

void RunningLamps::Draw(const Brush& brush) {
  constexpr float dim = 0.25f;  // brightness of a lamp that is off
  constexpr float trail = 5;    // how quickly the trail behind each light fades; higher values make it shorter
  const vec2 low = GetRect().Low(), sides = GetRect().Extent();
  const float perimeter = 2 * (sides.x + sides.y);
  const int lamps = int(perimeter / gap);
  const float phase = float(std::fmod(Time::RealNow() * speed, 1.));
  for (int i = 0; i < lamps; ++i) {
    // How far the lamp is from the start of each side, clockwise from the lower left corner.
    const float alongLeft = perimeter * float(i) / float(lamps);
    const float alongTop = alongLeft - sides.y, alongRight = alongTop - sides.x, alongBottom = alongRight - sides.y;
    vec2 position = low;
    if (alongLeft < sides.y)
      position += vec2(0, alongLeft);
    else if (alongTop < sides.x)
      position += vec2(alongTop, sides.y);
    else if (alongRight < sides.y)
      position += vec2(sides.x, sides.y - alongRight);
    else
      position += vec2(sides.x - alongBottom, 0);
    // The corners are rounded, so lamps there move inwards.
    const vec2 fromEdge = glm::min(position - low, low + sides - position);
    if (fromEdge.x < radius && fromEdge.y < radius) {
      const vec2 centre = glm::mix(low + radius, low + sides - radius, glm::step(low + sides * 0.5f, position));
      position = centre + glm::normalize(position - centre) * radius;
    }
    const float behind = std::fmod((phase - float(i) / float(lamps) + 1) * float(lights), 1.f);  // 0: a light is here
    const float bright = dim + (1 - dim) * std::exp(-trail * behind);
    Colour light = colour;
    light.a *= bright;
    const vec2 half(size * (0.4f + 0.3f * bright));
    brush.Box(position - half, position + half, half.x, light);
  }
}
