#pragma once
#include "engine/draw/MeshRenderer.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// A lamp of a car. It stands where its light comes from, while the glow itself is painted on the body.
class VKX_Light : public Component {
 public:
  enum class LightType { HeadLight, BrakeLight, ReverseLight, Indicator, ParkLight, HighBeamHeadLight, External };
  // How strong the lamps of all cars shine, those of traffic too. StrengthOf() in FrameBlock.cpp divides by the first
  // and the last.
  static constexpr float frontLamps = 3, highBeam = 6, rearLamps = 1.8f, brakeLamps = 4.5f;
  static constexpr float lampsChange = 20;  // in a second: a bulb needs a moment

  LightType lightType = LightType::HeadLight;
  Ref<MeshRenderer> body;

  void OnCreate() override;
  void OnLateUpdate() override;
  MEMBERS(VKX_Light, Component, lightType, body)

 private:
  Ref<VKX_CarControllerV3> car;
  float shown = 0;
};
