#include "engine/interface/CanvasParticles.h"

#include "engine/base/Random.h"

namespace engine {

REGISTER(CanvasParticles)

void CanvasParticles::OnEnable() {
  elapsed = 0;
  pending = 0;
  Burst(burst);
}

void CanvasParticles::Burst(int count) {
  const auto direction = [](float degrees) {
    return vec2(std::cos(glm::radians(degrees)), std::sin(glm::radians(degrees)));
  };
  const vec2 middle = GetRect().Low() + GetRect().Extent() * 0.5f;
  for (int i = 0; i < count; ++i) {
    const vec2 start = middle + direction(Random::Range(0.f, 360.f)) * radius * std::sqrt(Random::Value());
    const vec2 velocity = direction(heading + Random::Range(-spread, spread)) * Random::Range(speed.x, speed.y);
    // Uses up a random number even without `spin`, so that the following ones stay the same.
    const float rotation = Random::Range(-180.f, 180.f);
    particles.push_back({.position = start,
                         .velocity = velocity,
                         .rotation = spin == vec2(0) ? 0 : rotation,  // upright if they don't spin
                         .spin = Random::Range(spin.x, spin.y),
                         .age = 0,
                         .life = Random::Range(life.x, life.y)});
  }
}

void CanvasParticles::OnUpdate() {
  const float seconds = Time::delta;
  for (Particle& p : particles) {
    p.age += seconds;
    p.velocity.y -= gravity * seconds;
    p.velocity *= std::max(0.f, 1 - drag * seconds);
    p.position += p.velocity * seconds;
    p.rotation += p.spin * seconds;
  }
  std::erase_if(particles, [](const Particle& p) { return p.age >= p.life; });

  if (elapsed < duration) pending += rate * std::min(seconds, duration - elapsed);
  elapsed += seconds;
  const int due = int(pending);
  pending -= float(due);
  Burst(due);
}

void CanvasParticles::Draw(const Brush& brush) {
  const uint32_t iconCode = icon.empty() ? 0 : Theme::Icon(icon);
  const vec2 end = goal ? vec2(transform->FromWorld(goal->WorldPosition())) : vec2(0);
  // The icon is rendered at its largest size and scaled down, so that the atlas contains it only once.
  const float largest = std::max(size.x, size.y);
  for (const Particle& p : particles) {
    const float fraction = p.age / p.life, currentSize = Lerp(size.x, size.y, fraction);
    if (currentSize <= 0.1f) continue;
    const vec2 position = goal ? glm::mix(p.position, end, fraction * fraction * fraction) : p.position;
    const Colour start = colour, factor = Lerp(Colour{1, 1, 1, 1}, endColour, fraction);
    const Colour c{start.r * factor.r, start.g * factor.g, start.b * factor.b, start.a * factor.a};

    Brush particleBrush = brush;
    particleBrush.toPixels = glm::translate(particleBrush.toPixels, vec3(position, 0));
    particleBrush.toPixels = glm::rotate(particleBrush.toPixels, glm::radians(p.rotation), vec3(0, 0, 1));
    particleBrush.toPixels = glm::scale(particleBrush.toPixels, vec3(currentSize / largest));
    if (iconCode)
      particleBrush.Letter(vec2(-largest / 2), "icons", iconCode, largest, c);
    else
      particleBrush.Box(vec2(-largest / 2), vec2(largest / 2), largest / 2, c);
  }
}

}  // namespace engine
