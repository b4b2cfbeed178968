#include "game/driving/player/cars/CarPicture.h"

#include "game/shared/startup/bundles/AssetManager.h"

void ShowCarPicture(const CarDataInfo& car, const Ref<Image>& image) {
  if (image && AssetManager::Available()) image->picture = AssetManager::Instance()->LoadCarPreviewSprite(car);
}
