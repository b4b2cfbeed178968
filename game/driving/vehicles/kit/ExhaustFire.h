#pragma once
#include "engine/draw/Sprites.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// What nitro shows behind a car: a burst of fire when it is lit, two flames while it burns, their light on the road and
// on the car's own tail, and a last spit when the tank is dry. Sits below the car, which makes it when it first burns.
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
  void CoverBody();  // with the light of the fire; the body may have got dents since
  bool Flames();     // whether they are seen now
  void Light(float strength);

  Ref<VKX_CarControllerV3> car;
  Ref<MeshRenderer> body;
  vec2 life{0}, speed{0};  // of a calm flame
  float rate = 0;
  bool burnt = false;    // when last looked
  double changed = -10;  // when it was lit, or the tank ran dry
  float light = 0;
};
