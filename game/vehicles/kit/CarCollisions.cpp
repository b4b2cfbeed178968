#include "engine/draw/MeshRenderer.h"
#include "game/vehicles/kit/VKX_CarControllerV3.h"
#include "game/vehicles/kit/VKX_SceneManager.h"
#include "game/vehicles/sound/CarSounds.h"

// A body panel that has been hit, with its own copy of the mesh.
struct VKX_CarControllerV3::Dented {
  Ref<MeshRenderer> renderer;
  std::shared_ptr<Mesh> mesh;
  std::vector<Vertex> undamaged;
};

namespace {

// A direction that depends only on the vertex, so that neighbours with the same place move together.
vec3 Jitter(vec3 p) {
  const vec3 v(std::sin(p.x * 127.1f + p.y * 311.7f), std::sin(p.y * 269.5f + p.z * 183.3f),
               std::sin(p.z * 419.2f + p.x * 371.9f));
  return glm::length(v) > 1e-4f ? glm::normalize(v) : vec3(0, 1, 0);
}

}  // namespace

void VKX_CarControllerV3::OnCollisionEnter(Collision& collision) {
  const float hit = glm::length(collision.relativeVelocity);
  if (!collision.count || hit < minimumCollisionForce) return;
  const VKX_SceneManager* manager = Find<VKX_SceneManager>();
  if (manager && manager->activePlayerVehicle == this) OnVKXPlayerCollision(this, collision);
  if (!useDamage) return;

  // The vertical part of a landing does not count.
  const vec3 normal = collision.contacts[0].normal;
  const vec3 impact = collision.relativeVelocity * (1 - std::abs(glm::dot(transform->Up(), normal)));
  const float length = glm::length(impact), cosine = length > 1e-5f ? std::abs(glm::dot(normal, impact / length)) : 0;
  if (length * cosine < minimumCollisionForce) return;
  if (CarSounds* sounds = Get<CarSounds>()) sounds->Crash();
  if (!isGarageCar) Deform(collision, impact, cosine);
}

void VKX_CarControllerV3::Deform(const Collision& collision, vec3 impact, float cosine) {
  if (dented.empty())
    for (MeshRenderer* renderer : object->AllInChildren<MeshRenderer>()) {
      if (renderer->object->name != "Body") continue;
      for (MeshLevel& level : renderer->levels) {
        if (level.until > 40) continue;  // too far away to be seen
        const auto copy = std::make_shared<Mesh>(level.mesh->Data());
        dented.push_back(std::make_shared<Dented>(Dented{renderer, copy, copy->Data().vertices}));
        level.mesh = copy;
      }
    }
  for (const auto& panel : dented) {
    if (!panel->renderer) continue;
    const Transform& place = *panel->renderer->transform;
    const vec3 dent = glm::inverse(place.WorldRotation()) * impact * (damageMultiplier / 50);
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
        changed = true;
      }
    }
    if (changed) panel->mesh->Set(std::move(data));
  }
}
