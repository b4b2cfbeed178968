#pragma once
#include "game/vehicles/kit/VKX_CarControllerV3.h"

// The tow behind other cars.
class SlipstreamController : public Component {
 public:
  Ref<SceneObject> slipstreamVFXPrefab;
  Event<float> OnSlipstreamStrengthChanged;

  static bool IsSlipstreamVFXEnabled();
  void Initialize(VKX_CarControllerV3* car);
  void SetTargets(const std::vector<Ref<VKX_CarControllerV3>>& cars);
  float CurrentBonus() const;
  float CurrentStrength() const;
  bool IsInSlipstream() const;
  MEMBERS(SlipstreamController, Component)
};
