#include "engine/draw/Sprites.h"

#include "engine/base/Random.h"

namespace engine {

REGISTER(ParticleSystem)
REGISTER(GroundShadow)

namespace {

std::vector<ParticleSystem*> systems;
std::vector<GroundShadow*> groundShadows;

}  // namespace

void ParticleSystem::OnEnable() {
  systems.push_back(this);
  Burst(burst);
}
void ParticleSystem::OnDisable() {
  std::erase(systems, this);
  particles.clear();
}

void ParticleSystem::Burst(int count) {
  for (int i = 0; i < count; ++i) Emit();
}

void ParticleSystem::Emit() {
  if (int(particles.size()) >= most) return;
  const float tilt = glm::radians(cone) * std::sqrt(Random::Value()), turn = Random::Range(0.f, 2 * pi);
  const vec3 direction(std::sin(tilt) * std::cos(turn), std::sin(tilt) * std::sin(turn), std::cos(tilt));
  vec3 position = vec3(Random::Range(-1.f, 1.f), Random::Range(-1.f, 1.f), Random::Range(-1.f, 1.f)) * radius;
  if (thickness < 1) {
    const float angle = Random::Range(0.f, 2 * pi), ringRadius = radius * (1 - thickness * Random::Value());
    // Each half of the ring begins and ends half a gap away from the vertical.
    const float halfStart = angle < pi ? 0 : pi, gapAngle = glm::radians(gap);
    const float fromTop = halfStart + gapAngle / 2 + (angle - halfStart) * (1 - gapAngle / pi);
    position = {std::sin(fromTop) * ringRadius, std::cos(fromTop) * ringRadius, 0};
  }
  Particle p{position, direction * Random::Range(speed.x, speed.y), 0, Random::Range(life.x, life.y)};
  if (worldSpace) {
    p.position = transform->ToWorld(position);
    p.velocity = transform->WorldRotation() * p.velocity;
  }
  if (above > 0) p.ground = transform->WorldPosition().y - above;
  particles.push_back(p);
}

void ParticleSystem::OnLateUpdate() {
  const float dt = Time::delta;
  for (Particle& p : particles) {
    p.age += dt;
    p.velocity.y -= gravity * dt;
    p.velocity *= std::max(0.f, 1 - drag * dt);
    p.position += p.velocity * dt;
  }
  std::erase_if(particles, [](const Particle& p) { return p.age >= p.life; });
  pending = emitting ? pending + rate * dt : 0;
  for (; pending >= 1; --pending) Emit();
}

void ParticleSystem::Collect(std::vector<DrawInstance>& blended, std::vector<DrawInstance>& added) {
  for (const ParticleSystem* system : systems | std::views::filter(&Object::Alive))
    for (const Particle& p : system->particles) {
      const float t = p.age / p.life;
      const Colour c = Lerp(system->colour, system->endColour, t);
      const vec3 position = system->worldSpace ? p.position : system->transform->ToWorld(p.position);
      const vec3 along = system->worldSpace ? p.velocity : system->transform->WorldRotation() * p.velocity;
      const float radius = Lerp(system->size.x, system->size.y, t);
      std::vector<DrawInstance>& instances = system->additive ? added : blended;
      // Not a transform: particle.glsl reads position and size, colour, stretch and the ground from these rows.
      instances.push_back(
          {vec4(position, radius), {c.r, c.g, c.b, c.a}, vec4(along * system->stretch, p.ground), {}, {}});
    }
}

void GroundShadow::OnEnable() { groundShadows.push_back(this); }
void GroundShadow::OnDisable() { std::erase(groundShadows, this); }

void GroundShadow::Collect(vec3 eye, std::vector<DrawInstance>& shadows, std::vector<DrawInstance>& beams) {
  constexpr float maxDistance = 110;  // metres; beam.glsl shows the headlights up to 100
  for (const GroundShadow* s : groundShadows) {
    if (!s->Alive() || (s->body && s->body->hidden)) continue;
    if (glm::distance(eye, s->transform->WorldPosition()) > maxDistance) continue;
    const mat4 road = glm::translate(s->transform->World(), s->roadNormal * -(s->above + s->lift)) *
                      glm::mat4_cast(quat(vec3(0, 1, 0), s->roadNormal));
    shadows.push_back(DrawInstance::From(road, vec4(s->half, s->lift), s->cabin));
    const float lamps = s->body ? s->body->values0.w : 0;
    if (lamps > 0.05f) beams.push_back(DrawInstance::From(road, vec4(s->half.x, lamps, s->half.z, s->lift)));
  }
}

}  // namespace engine
