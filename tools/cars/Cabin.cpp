// What is seen through the panes. They are opaque: seats and the driver are painted onto them.
#include "tools/cars/Shape.h"

using namespace engine;

namespace bodywork {
namespace {

const vec3 seat = glass * 0.6f, sky = HexColour(0x4a5d70), face = HexColour(0x7e5844), hair = HexColour(0x2e1f18);

// `at`: from the middle of the head, as seen from there.
float Backrest(From from, vec2 at) {
  if (from != From::Side)
    return std::min(Box(at, {0.115f, 0.10f}, 0.05f), Box(at + vec2(0, 0.39f), {0.23f, 0.30f}, 0.09f));
  const vec2 leaning = at + vec2(0.15f - at.y * 0.2f, 0);  // behind who sits there
  return std::min(Box(leaning, {0.05f, 0.10f}, 0.04f), Box(leaning + vec2(0, 0.39f), {0.075f, 0.30f}, 0.06f));
}

// The shader leaves him out where nobody drives, and a seat remains.
std::optional<Finish> Driver(From from, vec2 at) {
  const auto part = [](vec3 colour, Coat coat = Coat::Fixed) { return Finish{colour, coat, 1, 0, 1}; };
  const bool side = from == From::Side;
  if (glm::length(at / vec2(side ? 0.100f : 0.088f, 0.118f)) < 1) {
    const bool hairy = from == From::Behind || at.y > (side ? 0.035f - at.x : 0.050f);
    return part(hairy ? hair : face);
  }
  if (from == From::Behind && Box(at + vec2(0, 0.60f), {0.155f, 0.30f}, 0.06f) < 0) return Solid(seat, 1);
  if (Box(at + vec2(0, 0.13f), {0.050f, 0.06f}, 0.02f) < 0) return part(face * 0.75f);
  const float trunk = Box(at + vec2(side ? 0.02f : 0, 0.41f), {side ? 0.13f : 0.205f, 0.25f}, 0.11f),
              arm = Box(at + vec2(-0.16f, 0.34f), {0.22f, 0.045f}, 0.04f);
  if (trunk < 0 || (side && arm < 0)) return part(vec3(glm::mix(0.3f, 0.6f, Clamp01((at.y + 0.45f) * 3))), Coat::Shirt);
  return {};
}

}  // namespace

Finish Pane(From from, vec2 at, float size, float light, std::initializer_list<Seat> seats) {
  for (const Seat& place : seats) {
    const vec2 off = (at - place.head) / size;
    if (place.driver)
      if (const auto driver = Driver(from, off)) return *driver;
    if (Backrest(from, off) < 0) return Solid(seat, 1);
  }
  return Solid(glm::mix(glass, sky, Clamp01(light)), 1);
}

float SeenFromAbove(vec3 place) {
  constexpr float steep = 0.25f;  // as a camera behind the next car looks down
  return place.y - std::abs(place.z) * steep;
}

}  // namespace bodywork
