// Paints the sky of each outdoor environment, and the noise texture of roads and water.
#include "engine/assets/Content.h"
#include "engine/assets/Picture.h"
#include "engine/base/File.h"
#include "engine/base/Parallel.h"
#include "engine/draw/Environment.h"
#include "tools/Hash.h"
#include "tools/Tool.h"

using namespace engine;

namespace {

// Smooth random values from 0 to 1. If `period` is above 0, they repeat.
float Noise(float x, float y, int seed, int period = 0) {
  const int xi = int(std::floor(x)), yi = int(std::floor(y));
  const float fx = glm::smoothstep(0.f, 1.f, x - float(xi)), fy = glm::smoothstep(0.f, 1.f, y - float(yi));
  const auto at = [&](int a, int b) {
    if (period) {
      a %= period;
      b %= period;
    }
    return float(Hash(a + seed * 57, b + seed * 131) & 0xffff) / 65535.f;
  };
  return Lerp(Lerp(at(xi, yi), at(xi + 1, yi), fx), Lerp(at(xi, yi + 1), at(xi + 1, yi + 1), fx), fy);
}
float FractalNoise(float x, float y, int octaves, int seed) {
  float weight = 0.5f, sum = 0;
  for (int i = 0; i < octaves; ++i) {
    sum += weight * Noise(x, y, seed + i);
    x = x * 2.03f + 11.3f;
    y = y * 2.03f + 7.7f;
    weight *= 0.5f;
  }
  return sum;
}

float CloudAt(vec2 p) {
  const float coarseNoise = FractalNoise(p.x * 0.55f + 3, p.y * 0.55f, 3, 40);
  return glm::smoothstep(0.53f, 0.70f,
                         FractalNoise(p.x * 1.7f + coarseNoise * 1.3f, p.y * 1.7f, 6, 3) * 0.72f + coarseNoise * 0.42f);
}

// Adds a flat layer of clouds, lit from the side of the sun.
vec3 WithClouds(const Environment& e, vec3 sky, vec3 haze, vec3 direction, float towardsSun) {
  const vec2 sunFlat = glm::normalize(vec2(e.toSun.x, e.toSun.z));
  const vec2 p = vec2(direction.x, direction.z) / (direction.y + 0.16f) * 1.25f;
  const float cover = CloudAt(p);
  if (cover <= 0.003f) return sky;
  const float lit = Clamp01(1.15f - 0.55f * CloudAt(p + sunFlat * 0.10f) - 0.45f * CloudAt(p + sunFlat * 0.24f));
  const vec3 shade = glm::mix(vec3(0.64f, 0.70f, 0.88f), haze, 0.25f);
  const vec3 bright = glm::mix(vec3(1.55f, 1.42f, 1.32f), vec3(1.6f, 1.05f, 0.72f), towardsSun);
  const vec3 cloud = glm::mix(haze * 1.08f, glm::mix(shade, bright, lit), glm::smoothstep(0.03f, 0.30f, direction.y));
  return glm::mix(sky, cloud, cover * 0.92f * glm::smoothstep(0.015f, 0.13f, direction.y));
}

vec3 WithStars(const Environment& e, vec3 sky, vec3 direction, int x, int y) {
  const float k = 1 / (direction.y + 0.2f), veil = FractalNoise(direction.x * k * 1.2f, direction.z * k * 1.2f, 5, 9);
  sky += vec3(0.05f, 0.025f, 0.06f) * glm::smoothstep(0.45f, 0.75f, veil) * glm::smoothstep(0.0f, 0.2f, direction.y) *
         (1.2f - direction.y);
  const uint32_t random = Hash(x, y);
  if (random % 2600 == 0 && direction.y > 0.12f) sky += vec3(0.5f, 0.55f, 0.7f) * (float((random >> 12) % 100) / 100.f);
  const float moon = glm::dot(direction, e.toSun);
  return sky + vec3(0.9f, 0.95f, 1.1f) * glm::smoothstep(0.99955f, 0.9997f, moon) * 1.5f +
         vec3(0.10f, 0.11f, 0.2f) * std::pow(std::max(0.f, moon), 50.f);
}

// Maps the upper half of all directions onto a square: the centre is straight up, and the circle around it is the
// horizon. sky.glsl, water.glsl and car.glsl use the same mapping. If `toneMapped` is set, the picture has the colours
// of the screen. Otherwise it contains the square root of a quarter of the light, so that values above white fit in;
// water.glsl and car.glsl decode it.
Picture PaintSky(const Environment& e, int size, bool toneMapped) {
  Picture picture(size, size);
  const vec2 sunFlat = glm::normalize(vec2(e.toSun.x, e.toSun.z));
  ParallelFor(size, [&](int row) {
    const int y = size - 1 - row;  // pictures start with the top row
    for (int x = 0; x < size; ++x) {
      const vec2 q = (vec2(x, y) + 0.5f) / float(size) * 2.f - 1.f;
      const float r2 = glm::dot(q, q), up = std::max(0.f, (1 - r2) / (1 + r2));
      const vec3 direction = glm::normalize(vec3(q.x * (1 + up), up, q.y * (1 + up)));
      // To the fourth power, so that the haze is warm only near the sun.
      float towardsSun = std::max(0.f, direction.x * sunFlat.x + direction.z * sunFlat.y);
      towardsSun *= towardsSun;
      towardsSun *= towardsSun;
      const vec3 haze = glm::mix(e.hazeAway, e.hazeSun, towardsSun);
      vec3 light = glm::mix(haze, glm::mix(e.skyMiddle, haze, 0.25f * towardsSun), glm::smoothstep(0.0f, 0.22f, up));
      light = glm::mix(light, e.skyTop, glm::smoothstep(0.10f, 0.85f, up));
      if (e.lamps) {  // at night
        light = WithStars(e, light, direction, x, y);
      } else {
        const float s = std::max(0.f, glm::dot(direction, e.toSun));
        light += e.sunColour * (0.10f * std::pow(s, 8.f) + 0.22f * std::pow(s, 60.f) + std::pow(s, 900.f));
        light = WithClouds(e, light, haze, direction, towardsSun);
      }
      const float dither = (float(Hash(x * 7 + 1, y * 13 + 5) & 1023) / 1023.f - 0.5f) / 255.f;
      const vec3 colour = toneMapped ? ToneMapped(light, e.exposure) : glm::sqrt(glm::max(light, vec3(0)) * 0.25f);
      uint8_t* pixel = picture.At(x, row);
      for (int k = 0; k < 3; ++k) pixel[k] = uint8_t(std::lround(Clamp01(colour[k] + dither) * 255));
      pixel[3] = 255;
    }
  });
  return picture;
}

// A noise texture that tiles seamlessly: coarse in red, fine in green.
Picture PaintNoise(int size) {
  Picture picture(size, size);
  const auto layers = [&](int x, int y, int period, int seed, int octaves) {
    float sum = 0, weight = 0.5f;
    for (int i = 0; i < octaves; ++i, period *= 2, weight *= 0.5f)
      sum += weight *
             Noise(float(x) / float(size) * float(period), float(y) / float(size) * float(period), seed + i, period);
    return sum;
  };
  ParallelFor(size, [&](int y) {
    for (int x = 0; x < size; ++x) {
      uint8_t* pixel = picture.At(x, y);
      pixel[0] = uint8_t(255 * Clamp01((layers(x, y, 8, 1, 5) - 0.5f) * 1.3f + 0.5f));
      pixel[1] = uint8_t(255 * Clamp01((layers(x, y, 32, 5, 4) - 0.47f) * 1.2f + 0.5f));
      pixel[2] = 128;
      pixel[3] = 255;
    }
  });
  return picture;
}

}  // namespace

void MakeContent(const std::filesystem::path& content, const std::filesystem::path& out) {
  Content::SetFolder(content);
  const std::filesystem::path pictures = out / "pictures";
  for (const std::string& file : Content::List("environments", ".json")) {
    Environment environment = FromJsonOrThrow<Environment>(ParseJson(Content::ReadOrThrow(file), file), file);
    if (!environment.room.empty()) continue;
    environment.toSun = glm::normalize(environment.toSun);
    const std::string name = std::filesystem::path(file).stem();
    WriteFile(pictures / ("sky_" + name + ".webp"), PaintSky(environment, 2048, true).Webp());
    WriteFile(pictures / ("skylight_" + name + ".webp"), PaintSky(environment, 256, false).Webp());
  }
  WriteFile(pictures / "noise.webp", PaintNoise(512).Webp());
}
