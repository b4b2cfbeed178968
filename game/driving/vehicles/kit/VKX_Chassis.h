#pragma once
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// Lets the body of a car nod under gas and brake and lean out of bends. For the eye only: the wheels and the physics
// know nothing of it.
class VKX_Chassis : public Component {
 public:
  float pitchPerForce = 0.14f, rollPerForce = 0.12f;  // degrees for each m/s² of the car
  float most = 5;                                     // degrees

  void OnCreate() override;
  void OnFixedUpdate() override;
  void OnUpdate() override;
  MEMBERS(VKX_Chassis, Component, pitchPerForce, rollPerForce, most)

 private:
  Ref<VKX_CarControllerV3> car;
  vec3 velocity{0}, wanted{0}, lean{0};
};
