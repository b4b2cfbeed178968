#include "game/driving/vehicles/kit/VKX_Chassis.h"

#include "engine/draw/Sprites.h"
#include "engine/scene/Layers.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"

REGISTER(VKX_Chassis)

void VKX_Chassis::OnCreate() { car = object->GetInParents<VKX_CarControllerV3>(Inactive::Include); }

void VKX_Chassis::OnFixedUpdate() {
  if (!car || !car->rigid) return;
  const vec3 velocity = car->rigid->Velocity(), change = velocity - lastVelocity;
  lastVelocity = velocity;
  const vec3 acceleration = glm::inverse(car->transform->WorldRotation()) * change / Time::fixedStep;
  constexpr float squatFactor = 2.2f;  // accelerating pitches the body this many times as far as braking
  const vec3 angles(-acceleration.z * pitchPerForce * (acceleration.z > 0 ? squatFactor : 1), 0,
                    acceleration.x * rollPerForce);
  targetLean = Lerp(targetLean, glm::clamp(angles, -most, most), 0.25f);  // single steps would jolt
}

void VKX_Chassis::OnUpdate() {
  lean = Lerp(lean, targetLean, Clamp01(9 * Time::delta));
  // No road is quite even, and the faster the car, the more its body moves on the springs.
  constexpr float roughestAt = 160, heave = 0.02f;  // km/h; metres
  constexpr vec3 sway(0.35f, 0, 0.5f);              // degrees
  const vec3 position = transform->WorldPosition();
  const float rough = Clamp01(std::abs(car ? car->speed : 0) / roughestAt), wavePosition = position.x + position.z;
  transform->SetAngles(lean + rough * sway * vec3(std::sin(wavePosition * 0.37f), 0, std::sin(wavePosition * 0.23f)));
  transform->SetPosition({0, rough * heave * std::sin(wavePosition * 0.59f), 0});
  PlaceShadow();
}

// The shadow lies where the tyres touch the road, even if the springs give way. In a jump, it falls onto what is below.
void VKX_Chassis::PlaceShadow() const {
  static const uint32_t ground = Layers::Mask({"Default", "Pedestrian"});
  GroundShadow* shadow = car ? car->Get<GroundShadow>() : nullptr;
  if (!shadow || !car->Enabled()) return;       // a model on display
  const bool isHeld = car->rigid->Kinematic();  // by a rewind, for example: the wheels don't feel the road
  const Transform& pose = *car->transform;
  vec3 point(0), normal = pose.Up();
  float touching = 0;
  for (const Ref<VKX_WheelCollider>& wheel : car->allWheelColliders) {
    if (isHeld || !wheel || !wheel->wheelCollider().Grounded()) continue;
    point += wheel->GroundHit().point;
    ++touching;
  }
  if (touching > 0) {
    point /= touching;
    // Even if the body leans on its springs, the wheels show how the road lies.
    const auto contact = [](const Ref<VKX_WheelCollider>& wheel) { return wheel->GroundHit().point; };
    if (touching == float(car->allWheelColliders.size()))
      normal = glm::normalize(glm::cross(contact(car->FrontRightWheelCollider) - contact(car->RearLeftWheelCollider),
                                         contact(car->RearRightWheelCollider) - contact(car->FrontLeftWheelCollider)));
  } else {
    const Hit road = Physics::Ray(pose.WorldPosition(), {0, -1, 0}, Physics::unlimited, ground);
    if (!road) return;
    point = road.point;
    normal = road.normal;
  }
  shadow->roadNormal = glm::inverse(pose.WorldRotation()) * normal;
  shadow->lift = glm::dot(pose.WorldPosition() - point, normal) - shadow->above;
}
