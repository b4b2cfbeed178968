#include "game/cards/store/chests/RunningLamps.h"

REGISTER(RunningLamps)

void RunningLamps::Draw(const Brush& brush) {
  constexpr float dim = 0.25f;  // how bright a lamp is that is off
  constexpr float trail = 5;    // how fast the light fades behind
  const vec2 low = GetRect().Low(), sides = GetRect().Extent();
  const float round = 2 * (sides.x + sides.y);
  const int lamps = int(round / gap);
  const float run = float(std::fmod(Time::RealNow() * speed, 1.));
  for (int i = 0; i < lamps; ++i) {
    float way = round * float(i) / float(lamps);
    vec2 place = low;  // clockwise from the lower left
    if (way < sides.y)
      place += vec2(0, way);
    else if ((way -= sides.y) < sides.x)
      place += vec2(way, sides.y);
    else if ((way -= sides.x) < sides.y)
      place += vec2(sides.x, sides.y - way);
    else
      place += vec2(sides.x - (way - sides.y), 0);
    // Corners are round: a lamp there moves in.
    const vec2 fromEdge = glm::min(place - low, low + sides - place);
    const vec2 into = glm::max(vec2(radius) - fromEdge, vec2(0));
    if (into.x > 0 && into.y > 0) {
      const vec2 centre = glm::mix(low + radius, low + sides - radius, glm::step(low + sides * 0.5f, place));
      place = centre + glm::normalize(place - centre) * radius;
    }
    const float behind = std::fmod((run - float(i) / float(lamps) + 1) * float(lights), 1.f);
    const float bright = dim + (1 - dim) * std::exp(-trail * behind);
    Colour light = colour;
    light.a *= bright;
    const vec2 half(size * (0.4f + 0.3f * bright));
    brush.Box(place - half, place + half, half.x, light);
  }
}
