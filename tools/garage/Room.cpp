#include "tools/garage/Room.h"

#include "engine/base/Parallel.h"

using namespace engine;

namespace {

const vec3 cyan(0.15f, 1, 0.95f), pink(1, 0.22f, 0.62f);  // the same as in content/shaders/roomfloor.glsl

// Rises smoothly from 0 to 1. Unlike in smoothstep(), `from` may be larger than `to`.
float Step(float from, float to, float x) { return glm::smoothstep(0.f, 1.f, (x - from) / (to - from)); }
// The distance from `x` to the middle of the period that it is in.
float FromMiddle(float x, float period) { return std::abs(x / period - std::floor(x / period) - 0.5f) * period; }

// How far a point is inside a rectangle with round corners, in metres. Negative outside.
float Inside(vec2 at, vec2 half, float round) {
  const vec2 over = glm::abs(at) - half + round;
  return round - glm::length(glm::max(over, vec2(0))) - std::min(std::max(over.x, over.y), 0.f);
}

// Long parallel lamps, as in a photo studio for cars: paint and glass reflect them as clean bands along every curve.
vec3 Ceiling(vec2 at) {
  constexpr float lampSpacing = 2.1f, lampsPerSide = 2;  // metres; the middle lamp is not counted
  constexpr vec2 lampHalf(6.6f, 0.16f);
  const float lamp = glm::clamp(std::round(at.y / lampSpacing), -lampsPerSide, lampsPerSide);
  const float inside = Inside(at - vec2(0, lamp * lampSpacing), lampHalf, lampHalf.y);
  const vec3 lit(2.75f, 2.75f, 2.9f);
  return vec3(0.012f, 0.016f, 0.030f) + lit * Step(-0.02f, 0.03f, inside) +
         vec3(0.10f, 0.13f, 0.20f) / (1 + 9 * std::max(-inside, 0.f));
}

// Dark, with the ring of light around the turntable that roomfloor.glsl draws.
vec3 Floor(vec2 at) {
  return vec3(0.020f, 0.022f, 0.032f) + vec3(0.05f, 0.35f, 0.40f) * Step(0.10f, 0, std::abs(glm::length(at) - 3.05f));
}

// The sky of content/art/garage/window.json, as car paint reflects it.
vec3 Evening(float up) {
  const vec3 town(0.16f, 0.08f, 0.20f), horizon(1.0f, 0.50f, 0.30f), middle(0.62f, 0.20f, 0.34f),
      high(0.10f, 0.09f, 0.26f);
  if (up < 0.16f) return town;
  return glm::mix(glm::mix(horizon, middle, Step(0.16f, 0.50f, up)), high, Step(0.42f, 1, up));
}

// Dark panels with vertical neon tubes every three metres, and one along the top. They are cyan on one side of the room
// and pink on the other.
vec3 Wall(vec3 p) {
  const bool outside =
      p.z < 0.03f - roomHalf.z && p.x > windowLow.x && p.x < windowHigh.x && p.y > windowLow.y && p.y < windowHigh.y;
  if (outside) return Evening((p.y - windowLow.y) / (windowHigh.y - windowLow.y));
  const bool onEndWall = std::abs(p.x) > roomHalf.x - 0.03f;
  const float along = onEndWall ? p.z : p.x, fromTube = 1.5f - FromMiddle(along, 3);
  vec3 light = vec3(0.020f, 0.026f, 0.055f) * (1.1f + 0.4f * p.y / roomHalf.y);
  const vec3 neon = glm::mix(cyan, pink, Step(-2, 2, onEndWall ? -p.x : -along));
  const float tube = Step(0.28f, 0.34f, p.y) * Step(3.9f, 3.84f, p.y), fromRail = std::abs(p.y - 4.15f);
  light += neon * (Step(0.034f, 0.020f, fromTube) * 2.2f + 0.10f / (0.25f + fromTube * fromTube * 7)) * tube;
  light += neon * (0.9f * Step(0.034f, 0, fromRail) + 0.05f / (0.10f + fromRail * 2));
  return light * (1 - 0.25f * Step(0.012f, 0, 0.75f - FromMiddle(along, 1.5f)));
}

}  // namespace

vec3 RoomLight(vec3 p) {
  if (p.y > roomHalf.y - 0.02f) return Ceiling({p.x, p.z});
  if (p.y < 0.02f) return Floor({p.x, p.z});
  return Wall(p);
}

Picture PaintRoom() {
  Picture picture(4096, 1024);
  const vec2 size(roomHalf.x * 2, roomHalf.z * 2);
  // Maps the picture to the room. roomLight() in content/shaders/common.glsl uses the same numbers.
  const auto toRoom = [&](vec2 uv) {
    if (uv.y >= 0.25f) {
      const bool floor = uv.x >= 0.25f;
      const vec2 at = (uv - vec2(floor ? 0.251f : 0.001f, 0.252f)) / vec2(0.248f, 0.496f);
      return vec3(at.x * size.x - roomHalf.x, floor ? 0 : roomHalf.y, at.y * size.y - roomHalf.z);
    }
    const float along = uv.x * 2 * (size.x + size.y);
    const float y = glm::clamp((uv.y - 0.001f) / 0.247f, 0.007f, 0.993f) * roomHalf.y;
    if (along < size.x) return vec3(along - roomHalf.x, y, roomHalf.z);
    if (along < size.x + size.y) return vec3(roomHalf.x, y, roomHalf.z - (along - size.x));
    if (along < 2 * size.x + size.y) return vec3(roomHalf.x - (along - size.x - size.y), y, -roomHalf.z);
    return vec3(-roomHalf.x, y, along - 2 * size.x - size.y - roomHalf.z);
  };
  ParallelFor(picture.height, [&](int row) {
    const int y = picture.height - 1 - row;
    if (y >= picture.height * 3 / 4) return;
    for (int x = 0; x < picture.width; ++x) {
      if (y >= picture.height / 4 && x >= picture.width / 2) break;
      vec3 light(0);
      for (const vec2 off : {vec2(0.25f, 0.25f), vec2(0.75f, 0.25f), vec2(0.25f, 0.75f), vec2(0.75f, 0.75f)})
        light += RoomLight(toRoom((vec2(x, y) + off) / vec2(picture.width, picture.height))) / 4.f;
      const vec3 shown = glm::sqrt(glm::clamp(light * 0.25f, 0.f, 1.f));  // roomLight() decodes it
      uint8_t* pixel = picture.At(x, row);
      for (int k = 0; k < 3; ++k) pixel[k] = uint8_t(shown[k] * 255 + 0.5f);
      pixel[3] = 255;
    }
  });
  return picture;
}
