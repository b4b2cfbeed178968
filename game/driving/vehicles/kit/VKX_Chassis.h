#pragma once
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// Makes the body of a car pitch under acceleration and braking, and roll in bends, and keeps its shadow on the road.
// This is only visual: it doesn't affect the wheels or the physics.
class VKX_Chassis : public Component {
 public:
  float pitchPerForce = 0.14f, rollPerForce = 0.12f;  // degrees per m/s²
  float most = 5;                                     // degrees

  void OnCreate() override;
  void OnFixedUpdate() override;
  void OnUpdate() override;
  MEMBERS(VKX_Chassis, Component, pitchPerForce, rollPerForce, most)

 private:
  void PlaceShadow() const;
  Ref<VKX_CarControllerV3> car;
  // The car's velocity in the last fixed step, and the target and current angles of its body, in degrees.
  vec3 lastVelocity{0}, targetLean{0}, lean{0};
};
