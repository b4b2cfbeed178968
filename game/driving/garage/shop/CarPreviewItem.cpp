#include "game/driving/garage/shop/CarPreviewItem.h"

#include "engine/base/Format.h"
#include "game/driving/garage/shop/CarSelection.h"
#include "game/driving/garage/shop/UpdateSelectedCar.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/CarPicture.h"
#include "game/shared/core/text/LocalizationManager.h"

REGISTER(CarPreviewItem)

void CarPreviewItem::OnStart() {
  updateSelectedCar = object->GetInParents<UpdateSelectedCar>(Inactive::Include);
  Tandrel::EventManager::Instance()->AddListener(this);
}

void CarPreviewItem::OnEnable() {
  Subscribe(Skins::SkinDb::OnSelectedSkinChanged, &CarPreviewItem::Refresh);
  Subscribe(LocalizationManager::OnLanguageChangedEvent, &CarPreviewItem::Refresh);  // the number format depends on it
  Refresh();
}

void CarPreviewItem::Refresh() {
  if (carId >= 0) UpdateCar(carId);
}

void CarPreviewItem::OnEventHappend(Tandrel::EventType eventType) {
  if (eventType == Tandrel::EventType::PlayerDataChanged) Refresh();
}

void CarPreviewItem::UpdateCar(int id) {
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(id);
  if (!car) return;
  carId = id;
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  const bool owned = player && player->OwnsCar(id);
  ShowCarPicture(*car, carImage, owned ? Skins::SkinDb::Instance()->GetSelectedSkinByCarID(id) : nullptr);
  SetText(carTierText, std::to_string(car->Tier + 1));
  ShowPart(nosIcon, car->UseNos);
  if (player) CarOwned(owned);
}

// Icons in the sprite sheet Currency_UI: 0 = diamond, 1 = star, 3 = coin.
void CarPreviewItem::CarOwned(bool owned) {
  const CarDataInfo* car = carId < 0 ? nullptr : CarDataManager::Instance()->GetCarData(carId);
  if (!car) return;
  const PlayerInfo& player = *PlayerInfo::Instance();
  const bool locked = !owned && player.carUpgradeTotal < car->UnlocksAt;
  const bool isForSale = car->Diamond >= 1 || car->Coin >= 1;
  constexpr float dim = 0.5f;
  if (carImage) carImage->colour = Colour{1, 1, 1, locked ? dim : 1};
  ShowPart(ownedPanel, owned);
  ShowPart(vipPanel, false);
  ShowPart(lockedPanel, locked);
  ShowPart(pricePanel, !owned && !locked && isForSale);
  SetText(lockedText, Format("<sprite=\"Currency_UI\" index=1>  {0:N0}", car->UnlocksAt));
  if (priceText && car->Diamond >= 1)
    priceText->SetWords(Format("<sprite=\"Currency_UI\" index=0>  {0:N0}", car->Diamond));
  else if (priceText && car->Coin >= 1)
    priceText->SetWords(Format("<sprite=\"Currency_UI\" index=3>  {0:N0}", car->Coin));

  const int copies = player.GetQuantityOfCarOwned(carId);
  ShowPart(quantityObject, copies >= 2);
  SetText(quantityText, std::to_string(copies));
}

void CarPreviewItem::ShowNewEffect(bool show) { ShowPart(newPanel, show); }

void CarPreviewItem::SelectedEffect(bool selected) {
  if (!face) return;
  face->border = Theme::ColourNamed(selected ? "text" : "line");
  face->borderWidth = selected ? 4 : 1;
}

void CarPreviewItem::OnButtonClick() {
  const bool isFirstClick = CarSelection::TryMarkClickThisFrame();
  if (isFirstClick && updateSelectedCar) updateSelectedCar->ChangeCarPage(carId, /*userInitiated*/ true);
}
