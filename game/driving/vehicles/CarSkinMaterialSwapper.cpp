#include "game/driving/vehicles/CarSkinMaterialSwapper.h"

REGISTER(CarSkinMaterialSwapper)

void CarSkinMaterialSwapper::OnCreate() {
  if (paint) SwitchSkin(paint);
}

void CarSkinMaterialSwapper::SwitchSkin(const std::shared_ptr<CarPaint>& newPaint) {
  if (skinSwapModels.empty() || !skinSwapModels.front())
    return LogWarning(
        "[CarSkinMaterialSwapper] Couldn't swap materials - models not assigned! skinSwapModels null: False, length: "
        "{}",
        skinSwapModels.size());
  if (!newPaint) return LogWarning("[CarSkinMaterialSwapper] Couldn't swap materials - newMat is null!");
  paint = newPaint;
  size_t slot = 0;
  for (const Ref<MeshRenderer>& model : skinSwapModels) {
    if (!model) continue;  // has no flag either
    if (slot < skinMaterialFlags.size() && skinMaterialFlags[slot]) paint->Cover(*model);
    ++slot;
  }
}
