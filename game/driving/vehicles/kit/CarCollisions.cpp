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

// A body panel with its own copy of the mesh, so that it can be dented.
struct VKX_CarControllerV3::DentedPanel {
  Ref<MeshRenderer> renderer;
  std::shared_ptr<Mesh> mesh;
  std::vector<Vertex> undamaged;
};

namespace {

constexpr float maxWallNormalY = 0.3f;  // the highest vertical component that the normal of a wall can have

// A direction that depends only on the position, so that vertices in the same place move together.
vec3 Jitter(vec3 p) {
  const vec3 v(std::sin(p.x * 127.1f + p.y * 311.7f), std::sin(p.y * 269.5f + p.z * 183.3f),
               std::sin(p.z * 419.2f + p.x * 371.9f));
  return glm::length(v) > 1e-4f ? glm::normalize(v) : vec3(0, 1, 0);
}

// Turns the normals with the panel, so that a dent catches the light and the rest stays as smooth as it was.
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

// A dent moves a vertex from `home` to `p`. Returns `p`, or the point at which the tyre around `wheel` stops it. Its
// sideways movement is kept, otherwise the trim around the wheel would tear.
vec3 StopAtTyre(vec3 home, vec3 p, vec3 wheel, float radius) {
  constexpr float halfWidth = 0.25f, gap = 0.03f;  // metres
  if (std::abs(p.x - wheel.x) > halfWidth) return p;
  const vec2 from(home.y - wheel.y, home.z - wheel.z), way(p.y - home.y, p.z - home.z);
  // The vertex meets the tyre where a t² + 2 b t + c = 0.
  const float a = glm::dot(way, way), b = glm::dot(from, way),
              c = glm::dot(from, from) - (radius + gap) * (radius + gap);
  if (c <= 0) return {p.x, home.y, home.z};
  if (b >= 0 || b * b < a * c) return p;
  const float t = std::min((-b - std::sqrt(b * b - a * c)) / a, 1.f);
  return {p.x, home.y + t * way.x, home.z + t * way.y};
}

}  // namespace

bool VKX_CarControllerV3::IsDamagedBy(const Collider& other) const {
  return useDamage && (damageFilter >> other.object->layer & 1);
}

void VKX_CarControllerV3::OnCollisionEnter(Collision& collision) {
  if (!collision.count) return;
  glances.OnCollisionEnter(collision);
  if (glm::length(collision.relativeVelocity) < minimumCollisionForce) return;
  const VKX_SceneManager* manager = Find<VKX_SceneManager>();
  if (manager && manager->activePlayerVehicle == this) OnVKXPlayerCollision(this, collision);
  if (!IsDamagedBy(*collision.other)) return;
  constexpr float minSparks = 0.25f;  // fraction of the sparks in the softest hit
  constexpr float fullSparksAt = 16;  // impact speed in m/s from which all of them fly
  const vec3 normal = collision.contacts[0].normal;
  const float into = std::abs(glm::dot(collision.relativeVelocity, normal));
  EmitSparks(collision.contacts[0], Lerp(minSparks, 1, Clamp01(into / fullSparksAt)));

  // The more vertical a hit is, the less it counts: landings do no damage.
  const vec3 impact = collision.relativeVelocity * (1 - std::abs(glm::dot(transform->Up(), normal)));
  const float hitSpeed = glm::length(impact);
  const float headOn = hitSpeed > 1e-5f ? std::abs(glm::dot(normal, impact / hitSpeed)) : 0;  // 1: at a right angle
  if (hitSpeed * headOn < minimumCollisionForce) return;
  if (CarSounds* sounds = Get<CarSounds>()) sounds->Crash();
  if (!isGarageCar && !Remote().IsCarDeformationDisabled) DeformMesh(collision, impact, headOn);
  const bool racing = ThisDrive().gameState == GameState::IN_PLAYING;
  constexpr float healthLoss = 15;       // health points lost in any crash
  constexpr float extraHealthLoss = 35;  // additional points lost in a hard one
  constexpr float hard = 15;             // m/s
  if (useHealth && racing && !externalController)
    health -= healthLoss + extraHealthLoss * Clamp01(headOn * hitSpeed / hard);
}

// A car that scrapes along a wall loses speed.
void VKX_CarControllerV3::Scrape(const Collision& collision) {
  constexpr float deceleration = 7;       // m/s²
  constexpr float minSpeed = 14;          // m/s
  constexpr float sparksFrom = 5;         // m/s
  constexpr float sparksPerStep = 0.02f;  // fraction of the sparks
  const vec3 velocity = rigid->Velocity();
  const float pace = glm::length(velocity);
  if (!collision.count || std::abs(collision.contacts[0].normal.y) > maxWallNormalY) return;
  if (pace > sparksFrom) EmitSparks(collision.contacts[0], sparksPerStep);
  if (pace < minSpeed) return;
  rigid->SetVelocity(velocity * (1 - deceleration * Time::fixedStep / pace));
}

// With nitro the player shoves rivals aside. Otherwise the nitro would be wasted behind them.
void VKX_CarControllerV3::OnCollisionStay(Collision& collision) {
  if (externalController) return;
  RigidBody* body = collision.other->Body();
  if (!body) Scrape(collision);
  if (!IsNitroPushing()) return;
  const VKX_CarControllerV3* rival = body ? body->Get<VKX_CarControllerV3>() : nullptr;
  const bool isComputerDriver = rival && rival->externalController && !rival->isMine.has_value();
  if (!isComputerDriver) return;
  constexpr float ahead = 2;  // metres
  // In m/s², forwards and to the side: more than the rival's brakes and tyres can hold.
  constexpr float onwards = 20, aside = 35;
  const vec3 rivalFromCar = transform->FromWorld(rival->transform->WorldPosition());
  if (rivalFromCar.z < ahead) return;
  const vec3 way = transform->Forward() * onwards + transform->Right() * std::copysign(aside, rivalFromCar.x);
  body->SetVelocity(body->Velocity() + way * Time::fixedStep);
  body->SetAngularVelocity(body->AngularVelocity() * 0.5f);  // it must not end up across the road
}

// For props that the car knocks away. So far no object has this tag: those on the courses have sounds of their own.
void VKX_CarControllerV3::OnTriggerEnter(Collider& other) {
  if (other.object->tag != "GoesFlyingWhenHit" || !IsDamagedBy(other)) return;
  if (CarSounds* sounds = Get<CarSounds>()) sounds->Crash();
}

// Emits sparks, splinters and dust, but only during a race: after the finish they would cover the picture.
void VKX_CarControllerV3::EmitSparks(const Contact& contact, float fraction) {
  if (VKX_Settings::Instance().dontUseAnyParticleEffects || ThisDrive().gameState != GameState::IN_PLAYING) return;
  if (!sparks) {
    const SceneObject* effect = Template::Load("vehicles/sparks");
    if (!effect) return;
    sparks = CopyObject(effect, object);
  }
  // They keep the speed of the car, otherwise it would leave them behind before they can be seen.
  const vec3 way = rigid->Velocity() + contact.normal * 8.f + vec3(0, 6, 0);
  const float speed = glm::length(way);
  sparks->transform->SetWorldPose(contact.point + contact.normal * 0.15f, LookRotation(way));
  for (ParticleSystem* part : sparks->AllInChildren<ParticleSystem>()) {
    part->speed = {0.7f * speed, 1.05f * speed};
    part->Burst(int(std::round(fraction * float(part->most) / 2)));  // the other half is left for the next hit
  }
}

void VKX_CarControllerV3::DeformMesh(const Collision& collision, vec3 impact, float headOn) {
  if (dentedPanels.empty())
    for (MeshRenderer* renderer : object->AllInChildren<MeshRenderer>()) {
      if (renderer->object->name != "Body") continue;
      for (MeshLevel& level : renderer->levels) {
        if (level.until > maxDetailDistance) continue;
        const auto copy = std::make_shared<Mesh>(level.mesh->Data());
        dentedPanels.push_back(std::make_shared<DentedPanel>(DentedPanel{renderer, copy, copy->Data().vertices}));
        level.mesh = copy;
      }
    }
  for (const auto& panel : dentedPanels) {
    if (!panel->renderer) continue;
    const Transform& place = *panel->renderer->transform;
    // 2 cm per m/s at a multiplier of 1
    const vec3 dent = glm::inverse(place.WorldRotation()) * impact * (damageMultiplier / 50);
    std::vector<std::pair<vec3, float>> wheels;
    for (const auto& wheel : allWheelColliders)
      if (wheel && wheel->wheelModel)
        wheels.emplace_back(place.FromWorld(wheel->wheelModel->transform->WorldPosition()),
                            wheel->wheelCollider().radius);
    MeshData data = panel->mesh->Data();
    bool changed = false;
    for (int c = 0; c < collision.count; ++c) {
      const vec3 contactInPanel = place.FromWorld(collision.contacts[c].point);
      for (size_t i = 0; i < data.vertices.size(); ++i) {
        vec3& p = data.vertices[i].position;
        const float depth = damageRadius - glm::distance(p, contactInPanel);
        if (depth <= 0) continue;
        const vec3 home = panel->undamaged[i].position;
        p += dent * (depth / damageRadius * headOn) + Jitter(home) * (randomizeVertices / 500);
        if (maximumDamage > 0 && glm::distance(p, home) > maximumDamage)
          p = home + glm::normalize(p - home) * maximumDamage;
        for (const auto& [wheel, radius] : wheels) p = StopAtTyre(home, p, wheel, radius);
        changed = true;
      }
    }
    if (!changed) continue;
    BendNormals(data, panel->undamaged);
    panel->mesh->Set(std::move(data));
  }
}
