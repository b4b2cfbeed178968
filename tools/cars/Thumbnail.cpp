#include "tools/cars/Thumbnail.h"

#include "engine/draw/Environment.h"

using namespace engine;

namespace {

constexpr vec3 towardsCamera(0.62f, 0.30f, 0.80f);

// A photo studio: bright above, dark below, with two long lamps that paint and glass reflect.
vec3 Studio(vec3 ray) {
  const auto ramp = [](float from, float to, float x) { return Clamp01((x - from) / (to - from)); };
  vec3 light = glm::mix(vec3(0.10f, 0.11f, 0.13f), vec3(0.55f, 0.62f, 0.72f), ramp(-0.02f, 0.5f, ray.y));
  light = glm::mix(light, vec3(0.05f, 0.055f, 0.06f), ramp(0.02f, -0.15f, ray.y));
  if (ray.y < 0.05f) return light;
  const vec2 at = vec2(ray.x, ray.z) / ray.y;
  const float wide = ramp(0.5f, 0.4f, std::abs(at.x - 0.9f)), slim = ramp(0.3f, 0.22f, std::abs(at.x + 1.4f));
  return light + (wide + slim) * ramp(2.6f, 2.2f, std::abs(at.y)) * vec3(2.2f, 2.1f, 2);
}

float Most(vec3 c) { return std::max({c.r, c.g, c.b}); }

// On glass, `dark` is how dark it is there without a driver. Same as in common.glsl.
vec3 Driverless(vec3 skin, float dark) {
  constexpr vec3 sky(0.66f, 0.83f, 1);
  return dark < 0.5f ? skin : std::min(Most(skin / sky), 1 - dark) * sky;
}

// Tone mapping that keeps the hue of bright light, as in car.glsl.
vec3 PaintShown(vec3 light) {
  constexpr float exposure = 0.92f;
  const auto least = [](vec3 c) { return std::min({c.r, c.g, c.b}); };
  const vec3 shown = ToneMapped(light, exposure),
             hue = ToneMapped(light / std::max(Most(light) * exposure, 1.f), exposure);
  const float paler = (Most(shown) - least(shown)) / std::max(Most(hue) - least(hue), 0.0001f);
  return least(shown) + (hue - least(hue)) * paler;
}

vec4 Texel(const Picture& picture, vec2 uv) {
  const vec2 at =
      glm::clamp(uv * vec2(picture.width, picture.height) - 0.5f, vec2(0), vec2(picture.width - 2, picture.height - 2));
  const int x = int(at.x), y = int(at.y);
  const auto read = [&](int i, int j) {
    const uint8_t* p = picture.At(x + i, picture.height - 1 - y - j);
    return vec4(p[0], p[1], p[2], p[3]) / 255.f;
  };
  const float u = at.x - float(x), v = at.y - float(y);
  return glm::mix(glm::mix(read(0, 0), read(1, 0), u), glm::mix(read(0, 1), read(1, 1), u), v);
}

}  // namespace

Thumbnail::Thumbnail(const Bounds& subject) : subject(subject) {
  const vec3 middle = subject.Centre();
  eye = middle + glm::normalize(towardsCamera) * 14.f;
  const mat4 worldToClip = glm::perspectiveLH_NO(glm::radians(20.f), float(width) / height, 1.f, 40.f) *
                           glm::lookAtLH(eye, middle, {0, 1, 0});
  vec2 low(INFINITY), high(-INFINITY);
  for (int i = 0; i < 8; ++i) {
    const vec4 p = worldToClip * vec4(glm::mix(subject.low, subject.high, vec3(i & 1, i >> 1 & 1, i >> 2)), 1);
    low = glm::min(low, vec2(p) / p.w);
    high = glm::max(high, vec2(p) / p.w);
  }
  constexpr float filled = 1.88f;  // size of the car's longer side; the whole picture is 2 wide and 2 high here
  const float scale = filled / std::max(high.x - low.x, high.y - low.y);
  const mat4 fit =
      glm::translate(mat4(1), vec3(-(low + high) * scale / 2.f, 0)) * glm::scale(mat4(1), vec3(scale, scale, 1));
  const vec3 half(width * oversampling / 2.f, height * oversampling / 2.f, 1);
  view = glm::translate(mat4(1), half * vec3(1, 1, 0)) * glm::scale(mat4(1), half) * fit * worldToClip;
}

vec3 Thumbnail::Shade(vec3 position, vec3 n, vec3 colour, float gloss, float glow) const {
  const vec3 ray = glm::normalize(position - eye), mirrored = glm::reflect(ray, n);
  const float facing = std::max(-glm::dot(ray, n), 0.f), edge = std::pow(1 - facing, 5.f);
  const vec3 ambient = glm::mix(vec3(0.16f, 0.15f, 0.16f), vec3(0.46f, 0.50f, 0.58f), n.y * 0.5f + 0.5f);
  const vec3 lamp = vec3(1.5f, 1.42f, 1.3f) * std::max(glm::dot(n, glm::normalize(vec3(0.35f, 0.8f, 0.5f))), 0.f);
  const float reflectivity = (0.06f + 0.7f * edge) * gloss;
  const vec3 light =
      colour * (ambient + lamp) * (1 - reflectivity) + Studio(mirrored) * reflectivity + colour * glow * 1.2f;
  return PaintShown(light);
}

void Thumbnail::Draw(const MeshData& mesh, const mat4& place, const Look& look) {
  const int wide = width * oversampling, high = height * oversampling;
  for (size_t t = 0; t + 2 < mesh.indices.size(); t += 3) {
    const Vertex* v[3];
    vec3 world[3];
    vec4 p[3];
    for (size_t k = 0; k < 3; ++k) {
      v[k] = &mesh.vertices[mesh.indices[t + k]];
      world[k] = place * vec4(v[k]->position, 1);
      p[k] = view * vec4(world[k], 1);
      p[k] = vec4(vec3(p[k]) / p[k].w, 1 / p[k].w);
    }
    const vec2 e1 = vec2(p[1]) - vec2(p[0]), e2 = vec2(p[2]) - vec2(p[0]);
    const float area = e1.x * e2.y - e2.x * e1.y;
    if (area >= 0) continue;  // a back face
    const vec2 from = glm::min(vec2(p[0]), glm::min(vec2(p[1]), vec2(p[2]))),
               to = glm::max(vec2(p[0]), glm::max(vec2(p[1]), vec2(p[2])));
    for (int y = std::max(0, int(from.y)); y <= std::min(high - 1, int(to.y)); ++y)
      for (int x = std::max(0, int(from.x)); x <= std::min(wide - 1, int(to.x)); ++x) {
        const vec2 q = vec2(x, y) + 0.5f - vec2(p[0]);
        vec3 w(0, (q.x * e2.y - e2.x * q.y) / area, (e1.x * q.y - q.x * e1.y) / area);
        w.x = 1 - w.y - w.z;
        if (w.x < 0 || w.y < 0 || w.z < 0) continue;
        w *= vec3(p[0].w, p[1].w, p[2].w);  // perspective correction
        const float depth = 1 / (w.x + w.y + w.z);
        Sample& sample = samples[y * wide + x];
        if (depth >= sample.depth) continue;
        w *= depth;
        const auto blend = [&](auto&& of) { return of(0) * w.x + of(1) * w.y + of(2) * w.z; };
        const vec2 uv = blend([&](int k) { return v[k]->uv; });
        const vec3 normal = mat3(place) * blend([&](int k) { return GetNormal(*v[k]); });
        const vec3 tint = blend([&](int k) { return vec3(v[k]->colour[0], v[k]->colour[1], v[k]->colour[2]); }) / 255.f;
        const vec4 skin = Texel(look.skin, uv), surface = Texel(look.surface, uv);
        // The same mixture as in car.glsl, which draws the cars in the game.
        const vec3 paint = look.colours[0] + (look.colours[1] - look.colours[0]) * surface.z +
                           (look.colours[2] - look.colours[0]) * surface.w;
        const vec3 fixed = Driverless(vec3(skin), surface.z);
        const vec3 colour = tint * tint * (fixed * fixed + paint * paint * skin.w * skin.w);
        const float gloss = std::max(surface.x, blend([&](int k) { return float(v[k]->data[0]); }) / 255);
        sample = {depth,
                  Shade(blend([&](int k) { return world[k]; }), glm::normalize(normal), colour, gloss, surface.y)};
      }
  }
}

// A soft shadow under the car, on the ground that is visible in this sample.
float Thumbnail::Shadow(vec2 at) const {
  const mat4 toWorld = glm::inverse(view);
  const vec4 far = toWorld * vec4(at, 1, 1);
  const vec3 ray = vec3(far) / far.w - eye;
  if (ray.y >= 0) return 0;
  const vec3 ground = eye + ray * ((subject.low.y - eye.y) / ray.y), half = subject.Size() * 0.5f;
  const vec2 off = glm::abs(vec2(ground.x - subject.Centre().x, ground.z - subject.Centre().z)) -
                   vec2(half.x - 0.35f, half.z - 0.25f);
  const float outside = glm::length(glm::max(off, vec2(0))) + std::min(std::max(off.x, off.y), 0.f);
  return 0.75f * glm::smoothstep(0.f, 1.f, (0.42f - outside) / 0.8f);
}

Picture Thumbnail::Develop() const {
  Picture picture(width, height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      vec3 colour(0);
      float covered = 0;
      for (int j = 0; j < oversampling; ++j)
        for (int i = 0; i < oversampling; ++i) {
          const Sample& sample = samples[(y * oversampling + j) * width * oversampling + x * oversampling + i];
          if (std::isfinite(sample.depth)) {
            colour += sample.shown;
            covered += 1;
          }
        }
      covered /= oversampling * oversampling;
      const float shadow = covered < 1 ? Shadow((vec2(x, y) + 0.5f) * float(oversampling)) * (1 - covered) : 0;
      const float alpha = covered + shadow;
      if (alpha <= 0) continue;
      colour /= float(oversampling * oversampling) * alpha;
      uint8_t* pixel = picture.At(x, height - 1 - y);
      for (int k = 0; k < 3; ++k) pixel[k] = uint8_t(Clamp01(colour[k]) * 255 + 0.5f);
      pixel[3] = uint8_t(Clamp01(alpha) * 255 + 0.5f);
    }
  return picture;
}
