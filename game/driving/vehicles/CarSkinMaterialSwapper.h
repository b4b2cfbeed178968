#pragma once
#include "game/driving/player/cars/CarPaint.h"

// Applies a skin to a car's body.
class CarSkinMaterialSwapper : public Component {
 public:
  std::vector<Ref<MeshRenderer>> skinSwapModels;
  std::vector<bool> skinMaterialFlags;  // which of them a skin covers
  std::shared_ptr<CarPaint> paint;      // current paint; from the template until a skin is chosen

  void SwitchSkin(const std::shared_ptr<CarPaint>& newPaint);
  void OnCreate() override;
  MEMBERS(CarSkinMaterialSwapper, Component, skinSwapModels, skinMaterialFlags, paint)
};
