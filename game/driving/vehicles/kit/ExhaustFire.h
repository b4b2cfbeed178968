#pragma once
#include "engine/draw/Sprites.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// Shows a car's nitro: a burst of fire at ignition, two flames while it burns, their light on the road and on the tail
// of the car, and two last spurts when they go out. Sits below the car, which creates it for its first burn.
class ExhaustFire : public Component {
 public:
  static constexpr int order = 10;  // after the car

  std::vector<Ref<ParticleSystem>> flames;  // left, right
  Ref<MeshRenderer> road, tail;

  void OnCreate() override;
  void OnLateUpdate() override;
  MEMBERS(ExhaustFire, Component, flames, road, tail)

 private:
  void Place();
  void CopyBody();      // makes the lit copy of the body, which may have been dented since the last burn
  bool UpdateFlames();  // returns whether they are visible now
  void ShowLight(float strength);

  Ref<VKX_CarControllerV3> car;
  Ref<MeshRenderer> body;
  vec2 life{0}, speed{0};  // of a flame without the burst
  float rate = 0;
  bool wasBurning = false;  // in the last frame
  double lastSwitch = -10;  // when the flames last went on or out
  float lightStrength = 0;
};
