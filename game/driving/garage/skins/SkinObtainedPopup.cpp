#include "game/driving/garage/skins/SkinObtainedPopup.h"

#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/CarPicture.h"

REGISTER(SkinObtainedPopup)

void SkinObtainedPopup::Populate(const std::string& skinGuid) {
  const Skins::SkinDb& skins = *Skins::SkinDb::Instance();
  const Skins::SkinInfo* skin = skins.GetSkinByGuid(skinGuid);
  if (!skin) {
    skinPreviewItem->ClearPreview();
    skinCarImage->picture = nullptr;
    return;
  }
  skinPreviewItem->SetPreview(Skins::SkinDb::GeneratePreview(*skin));
  skinPreviewItem->SetQuality(skin->quality);
  skinPreviewItem->SetLocked(false);

  const int carId = skins.GetCarIdForSkin(*skin);
  if (carId == -1) return;
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(carId);
  if (!car) return LogError("Cannot find a car with id: {} in CarDataManager.", carId);
  ShowCarPicture(*car, skinCarImage, skin);
  skinCarImage->object->SetActive(bool(skinCarImage->picture));
}
