#include "game/driving/player/cars/CarPicture.h"

#include "game/shared/startup/bundles/AssetManager.h"

void ShowCarPicture(const CarDataInfo& car, const Ref<Image>& image, const Skins::SkinInfo* skin) {
  if (!image || !AssetManager::Available()) return;
  // Default skins and downloaded skins have no thumbnail of their own.
  const Sprite painted = skin ? AssetManager::GetSprite("Playable Cars/Thumbnails/" + skin->guid) : nullptr;
  image->picture = painted ? painted : AssetManager::Instance()->LoadCarPreviewSprite(car);
}
