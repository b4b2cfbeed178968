// What is visible through the windows. They are opaque: seats and the driver are painted onto them.
#include "tools/cars/Shape.h"

using namespace engine;

namespace bodywork {
namespace {

const vec3 seat = HexColour(0x000000), sky = HexColour(0x4a5d70), face = HexColour(0x7e5844),
           darkHair = HexColour(0x231a17), fairHair = HexColour(0x54443a), eyes = HexColour(0x0e0b0a),
           mouth = HexColour(0x4a1d1c);

// Seen from the side, the driver is faint. From a corner of the car, the driver is already visible through the
// windscreen, and shouldn't appear twice.
constexpr float sideOpacity = 0.35f;

struct Person {
  vec3 skin = face, hair = darkHair;
  // The shaders hide the driver by darkening the window to the colour behind the driver. From the side that colour is
  // bright, so dark hair would remain visible.
  vec3 hairFromSide = fairHair;
};

// Returns the distance to the backrest, which is negative inside it. `at` is relative to the middle of the head. The
// seat is angular, otherwise an empty one would look like a person in the dark.
float Backrest(From from, vec2 at) {
  if (from != From::Side)
    return std::min(Box(at + vec2(0, 0.01f), {0.145f, 0.128f}, 0.035f),
                    Box(at + vec2(0, 0.47f), {0.235f, 0.30f}, 0.045f));
  const vec2 leaning = at + vec2(0.15f - at.y * 0.2f, 0);  // behind the person
  return std::min(Box(leaning, {0.05f, 0.10f}, 0.04f), Box(leaning + vec2(0, 0.39f), {0.075f, 0.30f}, 0.06f));
}

std::optional<Finish> Driver(From from, vec2 at, const Person& who = {}) {
  const auto part = [](vec3 colour, Coat coat = Coat::Fixed) { return Finish{colour, coat, 1}; };
  const bool side = from == From::Side;
  if (glm::length(at / vec2(side ? 0.100f : 0.088f, 0.118f)) < 1) {
    const bool hairy = from == From::Behind || at.y > (side ? 0.035f - at.x : 0.056f);
    if (from == From::Front && !hairy) {
      const vec2 half(std::abs(at.x) - 0.036f, at.y);  // faces are symmetrical
      if (glm::length((half - vec2(0, 0.006f)) / vec2(0.013f, 0.017f)) < 1) return part(eyes);
      if (Box(half - vec2(0, 0.038f), {0.021f, 0.006f}, 0.004f) < 0) return part(darkHair);
      if (Box(at + vec2(0, 0.058f), {0.030f, 0.008f}, 0.006f) < 0) return part(mouth);
    }
    if (!hairy) return part(who.skin);
    return part(side ? who.hairFromSide : who.hair);
  }
  if (from == From::Behind && Box(at + vec2(0, 0.60f), {0.155f, 0.30f}, 0.06f) < 0) return part(seat);
  if (Box(at + vec2(0, 0.13f), {0.050f, 0.06f}, 0.02f) < 0) return part(who.skin * 0.75f);
  const float torso = Box(at + vec2(side ? 0.02f : 0, 0.41f), {side ? 0.13f : 0.205f, 0.25f}, 0.11f),
              arm = Box(at + vec2(-0.16f, 0.34f), {0.22f, 0.045f}, 0.04f);
  if (torso < 0 || (side && arm < 0)) return part(vec3(glm::mix(0.3f, 0.6f, Clamp01((at.y + 0.45f) * 3))), Coat::Shirt);
  return {};
}

}  // namespace

Finish Pane(From from, vec2 at, float size, float light, std::initializer_list<Seat> seats) {
  constexpr float minLight = 0.04f;  // the driver is only drawn where `light` is above this
  Finish pane = Solid(glm::mix(glass, sky, Clamp01(light)), 1);
  std::optional<Finish> driver;
  std::optional<Finish::Sight> sight;
  for (const Seat& place : seats) {
    const vec2 off = (at - place.head) / size;
    if (Backrest(from, off) < 0) pane.colour = seat;
    if (!place.driver || light <= minLight) continue;
    driver = Driver(from, off);
    sight = {from, off, {}};
  }
  if (sight) sight->behind = pane.colour;
  const float emptyBrightness = std::max({pane.colour.r, pane.colour.g, pane.colour.b});
  if (driver && from == From::Side) driver->colour = glm::mix(pane.colour, driver->colour, sideOpacity);
  if (driver) pane = *driver;
  pane.emptyDarkness = 1 - emptyBrightness;
  pane.driver = sight;
  return pane;
}

Portrait::Portrait(const Picture& drawn) {
  const ivec2 step(drawn.width / size, drawn.height / size);
  for (int y = 0; y < step.y * size; ++y)
    for (int x = 0; x < step.x * size; ++x) {
      const uint8_t* p = drawn.At(x, y);
      const float alpha = float(p[3]) / 255;
      cells[y / step.y * size + x / step.x] +=
          vec4(vec3(p[0], p[1], p[2]) / 255.f * alpha, alpha) / float(step.x * step.y);
    }
  hair = Mean({0, 0}, {1, 0.27f});
  skin = Mean({0.4f, 0.5f}, {0.6f, 0.57f});
  clothes = Mean({0, 0.9f}, {1, 1});
}

vec3 Portrait::Mean(vec2 low, vec2 high) const {
  vec4 sum(0);
  for (int y = int(low.y * size); y < int(high.y * size); ++y)
    for (int x = int(low.x * size); x < int(high.x * size); ++x) sum += cells[y * size + x];
  return vec3(sum) / std::max(sum.a, 0.01f);
}

vec4 Portrait::At(vec2 position) const {
  constexpr vec2 head(0.5f, 0.42f);  // position in all portraits, as a fraction of the picture
  constexpr float width = 0.435f;    // of the whole picture, in metres
  const vec2 cell = (head + vec2(-position.x, -position.y) / width) * float(size) - 0.5f;
  const vec2 inside = glm::clamp(cell, vec2(0), vec2(size - 1.001f));
  if (inside.x != cell.x || cell.y < 0) return vec4(0);
  const ivec2 first(inside);
  const vec2 fraction = inside - vec2(first);
  const vec4* row = &cells[first.y * size + first.x];
  return glm::mix(glm::mix(row[0], row[1], fraction.x), glm::mix(row[size], row[size + 1], fraction.x), fraction.y);
}

vec3 Portrait::SeenThrough(const Finish::Sight& pane) const {
  constexpr float dim = 0.55f;  // as dark as other drivers behind glass
  if (pane.from == From::Front) {
    const vec4 seen = At(pane.at);
    return pane.behind * (1 - seen.a) + vec3(seen) * dim;
  }
  const std::optional<Finish> part = Driver(pane.from, pane.at, {skin * dim, hair * dim, hair * dim});
  if (!part) return pane.behind;
  const vec3 colour = part->coat == Coat::Shirt ? part->colour * clothes : part->colour;
  return glm::mix(pane.behind, colour, pane.from == From::Side ? sideOpacity : 1);
}

float SeenFromAbove(vec3 position) {
  constexpr float steep = 0.25f;  // slope at which a camera behind the car looks down
  return position.y - std::abs(position.z) * steep;
}

}  // namespace bodywork
