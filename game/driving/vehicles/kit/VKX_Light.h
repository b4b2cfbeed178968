#pragma once
#include "engine/draw/MeshRenderer.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// A lamp of a car, placed where its light comes from. The glow itself is drawn on the body.
class VKX_Light : public Component {
 public:
  enum class LightType { HeadLight, BrakeLight, ReverseLight, Indicator, ParkLight, HighBeamHeadLight, External };
  // Brightness of the lamps of all cars, including traffic. StrengthOf() in FrameBlock.cpp repeats `frontLamps` and
  // `brakeLamps`.
  static constexpr float frontLamps = 3, highBeam = 6, rearLamps = 1.8f, brakeLamps = 4.5f;
  static constexpr float lampsChange = 20;  // per second: a bulb takes a moment

  // Only HeadLight and BrakeLight have an effect. A brake light is also the rear light.
  LightType lightType = LightType::HeadLight;
  Ref<MeshRenderer> body;

  void OnCreate() override;
  void OnLateUpdate() override;
  MEMBERS(VKX_Light, Component, lightType, body)

 private:
  Ref<VKX_CarControllerV3> car;
  float brightness = 0;
};
