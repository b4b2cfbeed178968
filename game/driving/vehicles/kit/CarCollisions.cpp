#include <glm/gtx/quaternion.hpp>

#include "engine/assets/MeshBuilder.h"
#include "engine/draw/MeshRenderer.h"
#include "engine/draw/Sprites.h"
#include "game/driving/player/ThisDrive.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/driving/vehicles/kit/VKX_SceneManager.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"
#include "game/driving/vehicles/sound/CarSounds.h"
#include "game/shared/core/RemoteValues.h"

// A body panel that has been hit, with its own copy of the mesh.
struct VKX_CarControllerV3::Dented {
  Ref<MeshRenderer> renderer;
  std::shared_ptr<Mesh> mesh;
  std::vector<Vertex> undamaged;
};

namespace {

constexpr float wallsUntil = 0.3f;  // of a normal's height

// A direction that depends only on the vertex, so that neighbours with the same place move together.
vec3 Jitter(vec3 p) {
  const vec3 v(std::sin(p.x * 127.1f + p.y * 311.7f), std::sin(p.y * 269.5f + p.z * 183.3f),
               std::sin(p.z * 419.2f + p.x * 371.9f));
  return glm::length(v) > 1e-4f ? glm::normalize(v) : vec3(0, 1, 0);
}

// Turns the normals as the panel has turned, so that a dent catches the light and the rest stays as smooth as it was.
void BendNormals(MeshData& panel, const std::vector<Vertex>& undamaged) {
  std::vector<vec3> before(undamaged.size(), vec3(0)), now = before;
  for (size_t i = 0; i + 2 < panel.indices.size(); i += 3) {
    const uint32_t* corner = &panel.indices[i];
    const auto face = [&](const std::vector<Vertex>& v) {
      const vec3 a = v[corner[0]].position;
      return glm::cross(v[corner[1]].position - a, v[corner[2]].position - a);
    };
    const vec3 was = face(undamaged), is = face(panel.vertices);
    if (was == is) continue;
    for (int c = 0; c < 3; ++c) {
      before[corner[c]] += was;
      now[corner[c]] += is;
    }
  }
  for (size_t i = 0; i < undamaged.size(); ++i) {
    if (glm::length(before[i]) < 1e-9f || glm::length(now[i]) < 1e-9f) continue;
    const vec3 bent = glm::rotation(glm::normalize(before[i]), glm::normalize(now[i])) * GetNormal(undamaged[i]);
    SetNormal(panel.vertices[i], bent);
  }
}

// Where a part of the body ends that a dent moves from `home` to `p`: the tyre around `wheel` holds it up.
vec3 HeldByTyre(vec3 home, vec3 p, vec3 wheel, float radius) {
  constexpr float halfWide = 0.25f, gap = 0.03f;  // metres
  if (std::abs(p.x - wheel.x) > halfWide) return p;
  const vec2 from(home.y - wheel.y, home.z - wheel.z), way(p.y - home.y, p.z - home.z);
  const float a = glm::dot(way, way), b = glm::dot(from, way),
              c = glm::dot(from, from) - (radius + gap) * (radius + gap);
  if (c <= 0) return home;
  if (b >= 0 || b * b < a * c) return p;
  return home + (p - home) * std::min((-b - std::sqrt(b * b - a * c)) / a, 1.f);
}

}  // namespace

bool VKX_CarControllerV3::IsHurtBy(const Collider& other) const {
  return useDamage && (damageFilter >> other.object->layer & 1);
}

void VKX_CarControllerV3::OnCollisionEnter(Collision& collision) {
  const float hit = glm::length(collision.relativeVelocity);
  if (!collision.count) return;
  GlanceOff(collision);
  if (hit < minimumCollisionForce) return;
  const VKX_SceneManager* manager = Find<VKX_SceneManager>();
  if (manager && manager->activePlayerVehicle == this) OnVKXPlayerCollision(this, collision);
  if (!IsHurtBy(*collision.other)) return;
  constexpr float least = 0.25f, hardest = 16;  // of the most that can fly; m/s into what is hit
  const vec3 normal = collision.contacts[0].normal;
  const float into = std::abs(glm::dot(collision.relativeVelocity, normal));
  Sparkle(collision.contacts[0], Lerp(least, 1, Clamp01(into / hardest)));

  // The vertical part of a landing does not count.
  const vec3 impact = collision.relativeVelocity * (1 - std::abs(glm::dot(transform->Up(), normal)));
  const float length = glm::length(impact), cosine = length > 1e-5f ? std::abs(glm::dot(normal, impact / length)) : 0;
  if (length * cosine < minimumCollisionForce) return;
  if (CarSounds* sounds = Get<CarSounds>()) sounds->Crash();
  if (!isGarageCar && !Remote().IsCarDeformationDisabled) DeformMesh(collision, impact, cosine);
  const bool racing = ThisDrive().gameState == GameState::IN_PLAYING;
  constexpr float leastHarm = 15, moreWhenHard = 35;  // of the health
  constexpr float hard = 15;                          // m/s
  if (useHealth && racing && !externalController) health -= leastHarm + moreWhenHard * Clamp01(cosine * length / hard);
}

// Who steers into a wall loses speed along it.
void VKX_CarControllerV3::Scrape(const Collision& collision) {
  constexpr float costs = 7, slowest = 14;      // m/s², m/s
  constexpr float glows = 5, eachStep = 0.02f;  // m/s; of the most that can fly
  const vec3 velocity = rigid->Velocity();
  const float pace = glm::length(velocity);
  if (!collision.count || std::abs(collision.contacts[0].normal.y) > wallsUntil) return;
  if (pace > glows) Sparkle(collision.contacts[0], eachStep);
  if (pace < slowest) return;
  rigid->SetVelocity(velocity * (1 - costs * Time::fixedStep / pace));
}

// Under nitro the player shoves a rival out of his way: behind him the flames would burn for nothing.
void VKX_CarControllerV3::OnCollisionStay(Collision& collision) {
  if (externalController) return;
  RigidBody* body = collision.other->Body();
  if (!body) Scrape(collision);
  if (!NitroPushes()) return;
  const VKX_CarControllerV3* rival = body ? body->Get<VKX_CarControllerV3>() : nullptr;
  const bool ofComputer = rival && rival->externalController && !rival->isMine.has_value();
  if (!ofComputer) return;
  constexpr float ahead = 2;                 // metres
  constexpr float onwards = 20, aside = 35;  // m/s²: more than his brakes and tyres hold
  const vec3 there = transform->FromWorld(rival->transform->WorldPosition());
  if (there.z < ahead) return;
  const vec3 way = transform->Forward() * onwards + transform->Right() * std::copysign(aside, there.x);
  body->SetVelocity(body->Velocity() + way * Time::fixedStep);
  body->SetAngularVelocity(body->AngularVelocity() * 0.5f);  // he must not end across the road
}

// For things that are tagged so. Those of the courses are not: they have sounds of their own.
void VKX_CarControllerV3::OnTriggerEnter(Collider& other) {
  if (other.object->tag != "GoesFlyingWhenHit" || !IsHurtBy(other)) return;
  if (CarSounds* sounds = Get<CarSounds>()) sounds->Crash();
}

// Sparks, splinters and dust: `share`, 0 to 1, of the most that can fly. None over the picture of the finish.
void VKX_CarControllerV3::Sparkle(const Contact& contact, float share) {
  if (VKX_Settings::Instance().dontUseAnyParticleEffects || ThisDrive().gameState != GameState::IN_PLAYING) return;
  if (!sparks) {
    const SceneObject* effect = Template::Load("vehicles/sparks");
    if (!effect) return;
    sparks = CopyObject(effect, object);
  }
  // They fly on with the car, or it would leave them behind before they are seen.
  const vec3 way = rigid->Velocity() + contact.normal * 8.f + vec3(0, 6, 0);
  const float speed = glm::length(way);
  sparks->transform->SetWorldPose(contact.point + contact.normal * 0.15f, LookRotation(way));
  for (ParticleSystem* part : sparks->AllInChildren<ParticleSystem>()) {
    part->speed = {0.7f * speed, 1.05f * speed};
    part->Burst(int(std::round(share * float(part->most) / 2)));  // the other half is for the next hit
  }
}

void VKX_CarControllerV3::DeformMesh(const Collision& collision, vec3 impact, float cosine) {
  if (dented.empty())
    for (MeshRenderer* renderer : object->AllInChildren<MeshRenderer>()) {
      if (renderer->object->name != "Body") continue;
      for (MeshLevel& level : renderer->levels) {
        if (level.until > finestUntil) continue;
        const auto copy = std::make_shared<Mesh>(level.mesh->Data());
        dented.push_back(std::make_shared<Dented>(Dented{renderer, copy, copy->Data().vertices}));
        level.mesh = copy;
      }
    }
  for (const auto& panel : dented) {
    if (!panel->renderer) continue;
    const Transform& place = *panel->renderer->transform;
    const vec3 dent = glm::inverse(place.WorldRotation()) * impact * (damageMultiplier / 50);  // 2 cm for each m/s
    std::vector<std::pair<vec3, float>> wheels;
    for (const auto& wheel : allWheelColliders)
      if (wheel && wheel->wheelModel)
        wheels.emplace_back(place.FromWorld(wheel->wheelModel->transform->WorldPosition()),
                            wheel->wheelCollider().radius);
    MeshData data = panel->mesh->Data();
    bool changed = false;
    for (int c = 0; c < collision.count; ++c) {
      const vec3 at = place.FromWorld(collision.contacts[c].point);
      for (size_t i = 0; i < data.vertices.size(); ++i) {
        vec3& p = data.vertices[i].position;
        const float depth = damageRadius - glm::distance(p, at);
        if (depth <= 0) continue;
        const vec3 home = panel->undamaged[i].position;
        p += dent * (depth / damageRadius * cosine) + Jitter(home) * (randomizeVertices / 500);
        if (maximumDamage > 0 && glm::distance(p, home) > maximumDamage)
          p = home + glm::normalize(p - home) * maximumDamage;
        for (const auto& [wheel, radius] : wheels) p = HeldByTyre(home, p, wheel, radius);
        changed = true;
      }
    }
    if (!changed) continue;
    BendNormals(data, panel->undamaged);
    panel->mesh->Set(std::move(data));
  }
}
