#pragma once
#include "game/driving/player/cars/CarPaint.h"

// Covers a car's body with the paint of a skin.
class CarSkinMaterialSwapper : public Component {
 public:
  std::vector<Ref<MeshRenderer>> skinSwapModels;
  std::vector<bool> skinMaterialFlags;  // for each model, whether skins cover it
  std::shared_ptr<CarPaint> paint;      // current paint; from the template until a skin is chosen

  void SwitchSkin(const std::shared_ptr<CarPaint>& newPaint);
  void OnCreate() override;
  MEMBERS(CarSkinMaterialSwapper, Component, skinSwapModels, skinMaterialFlags, paint)
};
